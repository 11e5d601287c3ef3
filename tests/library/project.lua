-- Runs inside Ardour: plays a project with both forms of the plug-in, saves it, and finds the values after loading.
io.stdout:setvbuf("no") -- from Ardour 8 on this program may abort as it ends, and what it has printed would be lost
local folder = os.getenv("PROJECT")
AudioEngine:set_backend("None (Dummy)", "", "")
local forms = { { "1497592435", ARDOUR.PluginType.LXVST, 0.25 },
                { "417262656E6C6F735943727359437273", ARDOUR.PluginType.VST3, 0.75 } }

local session = create_session(folder, "test", 48000)
local takesEmptyGroup, group = pcall(ARDOUR.RouteGroup) -- from Ardour 9 on it must be one, before it can't
local track = session:new_audio_track(2, 2, takesEmptyGroup and group or nil, 1, "Mix",
                                      ARDOUR.PresentationInfo.max_order, ARDOUR.TrackMode.Normal, true):front()
for i, form in ipairs(forms) do
  local plugin = ARDOUR.LuaAPI.new_plugin(session, form[1], form[2], "")
  assert(not plugin:isnil(), "not found: " .. form[1])
  assert(track:add_processor_by_index(plugin, i - 1, nil, true) == 0)
  assert(ARDOUR.LuaAPI.set_processor_param(plugin, 8, form[3]))
end
ARDOUR.LuaAPI.usleep(500000) -- the engine plays meanwhile
session:save_state("")
track, session = nil, nil
collectgarbage()
close_session()

track = load_session(folder, "test"):route_by_name("Mix")
for i, form in ipairs(forms) do
  assert(ARDOUR.LuaAPI.get_processor_param(track:nth_plugin(i - 1), 8, false) == form[3])
end
track = nil
collectgarbage()
close_session()
print("both forms played, saved and loaded")
quit()
