/*
 * Gives tests an X server of their own, optionally with a window manager, and plays the person in
 * front of it as well as other programs. Desktop starts the processes, sets DISPLAY, and sends
 * input or reads the screen through the connection in Person. Each ForeignWindow has its own
 * connection, so the server treats it as a separate client. Requests are only queued by xcb; most
 * methods therefore end with Synchronize, which waits for a reply and so for everything sent
 * before on that connection.
 */
#include "tests/support/desktop.h"

#include "graphics/bitmap.h"
#include "platform/files.h"
#include "tests/support/temporary_folder.h"

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <poll.h>
#include <stdexcept>
#include <string_view>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>
#include <xcb/xcb.h>
#include <xcb/xtest.h>
#include <xkbcommon/xkbcommon.h>

namespace {

using namespace std::chrono_literals;

// Replies from xcb are allocated with malloc and belong to the caller. A failed request gives
// null, which needs no freeing, so callers check for it where a window may be gone.
template<class T>
std::unique_ptr<T, void (*)(void*)> Own(T* reply)
{
    return {reply, std::free};
}

// Ends with the test program, however that ends.
pid_t Start(std::vector<const char*> command)
{
    // execvp needs a null pointer at the end. It is added before the fork, so the child doesn't
    // have to allocate memory.
    command.push_back(nullptr);
    const pid_t process = fork();
    if (process != 0)
        return process;
    // This setting survives the exec, so it holds for the started program too.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    if (!std::getenv("DESKTOP_NOISE")) {
        const int nowhere = open("/dev/null", O_WRONLY);
        dup2(nowhere, STDOUT_FILENO);
        dup2(nowhere, STDERR_FILENO);
    }
    unsetenv("XDG_DATA_DIRS"); // window managers don't start without their themes; tests hide what is installed
    execvp(command[0], const_cast<char**>(command.data()));
    // Reached only if the program could not be started. Unlike exit(), this neither runs the exit
    // handlers of the test program nor writes out its buffered output a second time.
    _exit(127);
}

void Run(std::vector<const char*> command)
{
    // Waits for the command to end, so its effect is there when the next step begins.
    waitpid(Start(std::move(command)), nullptr, 0);
}

void End(pid_t& process, int signal = SIGTERM)
{
    if (process <= 0)
        return;
    kill(process, signal);
    waitpid(process, nullptr, 0);
    // The caller's variable is cleared, so ending a process again does nothing, as when EndServer
    // is followed by the destructor.
    process = 0;
}

// The server chooses a free number and tells it.
std::string ReadLine(int pipe)
{
    std::string line;
    char letter;
    pollfd entry = {pipe, POLLIN, 0};
    // Waits up to 20 seconds for each letter. The end of the pipe or a timeout also stops the
    // loop, and what was read so far is returned, possibly nothing.
    while (poll(&entry, 1, 20000) > 0 && read(pipe, &letter, 1) == 1 && letter != '\n')
        line += letter;
    return line;
}

const xcb_screen_t& GetScreen(xcb_connection_t* server)
{
    return *xcb_setup_roots_iterator(xcb_get_setup(server)).data;
}

YRect GetScreenRect(xcb_connection_t* server, xcb_window_t window)
{
    const auto size = Own(xcb_get_geometry_reply(server, xcb_get_geometry(server, window), nullptr));
    // The geometry is relative to the parent, which may be a frame of the window manager, so the
    // place has to be translated to the root.
    const auto place = Own(xcb_translate_coordinates_reply(
        server, xcb_translate_coordinates(server, window, GetScreen(server).root, 0, 0), nullptr));
    if (!size || !place)
        return {};
    // Right and bottom are the last pixels inside: a window at 10 that is 100 wide ends at 109.
    return {place->dst_x, place->dst_y, place->dst_x + size->width - 1, place->dst_y + size->height - 1};
}

xcb_atom_t FindAtom(xcb_connection_t* server, std::string_view name)
{
    // The zero asks the server to create the name if it is unknown, so an atom comes back even if
    // no program has used it yet.
    const auto request = xcb_intern_atom(server, 0, static_cast<uint16_t>(name.size()), name.data());
    return Own(xcb_intern_atom_reply(server, request, nullptr))->atom;
}

// As window managers do.
void NameActiveWindow(xcb_connection_t* server, xcb_window_t window)
{
    xcb_change_property(server, XCB_PROP_MODE_REPLACE, GetScreen(server).root, FindAtom(server, "_NET_ACTIVE_WINDOW"),
                        XCB_ATOM_WINDOW, 32, 1, &window);
}

} // namespace

struct Desktop::Person {
    Person() : server(xcb_connect(nullptr, nullptr))
    {
        // xcb_connect returns an object even when it fails, so the error has to be asked for.
        if (xcb_connection_has_error(server))
            throw std::runtime_error("no X server");
        root = GetScreen(server).root;
    }
    ~Person() { xcb_disconnect(server); }

    // Everything before this has happened when it returns.
    void Synchronize() { Own(xcb_get_input_focus_reply(server, xcb_get_input_focus(server), nullptr)); }

    // The key that brings this symbol, and whether it needs Shift.
    std::pair<xcb_keycode_t, bool> FindKey(const char* name)
    {
        const xcb_keysym_t symbol = xkb_keysym_from_name(name, XKB_KEYSYM_NO_FLAGS);
        const xcb_setup_t& setup = *xcb_get_setup(server);
        const uint8_t count = setup.max_keycode - setup.min_keycode + 1;
        // The mapping is fetched for each search, so a layout set by SetKeyboard counts at once.
        const auto mapping = Own(xcb_get_keyboard_mapping_reply(
            server, xcb_get_keyboard_mapping(server, setup.min_keycode, count), nullptr));
        const xcb_keysym_t* const symbols = xcb_get_keyboard_mapping_keysyms(mapping.get());
        // The level is the outer loop, so a key that brings the symbol without Shift wins over one
        // that needs it. Each key has a row of keysyms_per_keycode symbols: with 7 per key, the
        // shifted symbol of the key at index 3 stands at 3 * 7 + 1 = 22.
        for (int level = 0; level < 2; ++level) {
            for (int key = 0; key < count; ++key) {
                if (symbols[key * mapping->keysyms_per_keycode + level] == symbol)
                    return {static_cast<xcb_keycode_t>(setup.min_keycode + key), level == 1};
            }
        }
        throw std::runtime_error(std::string("no key for ") + name);
    }

    xcb_connection_t* server;
    xcb_window_t root;
};

Desktop::Desktop(Manager manager, int depth)
{
    int ends[2];
    if (pipe(ends) != 0)
        throw std::runtime_error("no pipe");
    // The server inherits the writing end of the pipe under the same number, and -displayfd makes
    // it write its display number there.
    const std::string end = std::to_string(ends[1]);
    const std::string screen = std::to_string(Width) + 'x' + std::to_string(Height) + 'x' + std::to_string(depth);
    server_ = Start({"Xvfb", "-displayfd", end.c_str(), "-screen", "0", screen.c_str(), "-nolisten", "tcp"});
    // With this copy left open, the pipe would not end when the server dies, and ReadLine would
    // wait for its full time.
    close(ends[1]);
    const std::string number = ReadLine(ends[0]);
    close(ends[0]);
    // Has to come before Person connects and the window manager starts, since both find the server
    // through this variable.
    setenv("DISPLAY", (':' + number).c_str(), 1);
    person_ = std::make_unique<Person>();
    if (manager == Manager::None)
        return;
    // It forgets windows that appear while it still begins.
    const TemporaryFolder folder;
    const std::string begun = (folder.path / "begun").string();
    manager_ = Start({"openbox", "--startup", ("touch " + begun).c_str()});
    // Openbox runs the touch command once it has started. After 2000 * 5 ms, about ten seconds,
    // the test goes on without the file.
    for (int i = 0; i < 2000 && !std::filesystem::exists(begun); ++i)
        std::this_thread::sleep_for(5ms);
}

Desktop::~Desktop()
{
    person_.reset();
    // SIGKILL also ends a manager that NameNoActiveWindow has stopped. SIGTERM would stay pending
    // there, and the wait in End would not return.
    End(manager_, SIGKILL); // busy ones may not hear of others
    End(server_);
    unsetenv("DISPLAY");
}

void Desktop::EndServer()
{
    End(server_);
    setenv("DISPLAY", ":65000", 1); // the next server anywhere may get its number
}

YRect Desktop::GetActiveWindow()
{
    const auto request = xcb_get_property(person_->server, 0, person_->root,
                                          FindAtom(person_->server, "_NET_ACTIVE_WINDOW"), XCB_ATOM_WINDOW, 0, 1);
    const auto active = Own(xcb_get_property_reply(person_->server, request, nullptr));
    // Without the property there is no active window and the rectangle is empty. The same comes
    // back if it names no window, as the queries in GetScreenRect then fail.
    if (!active || active->value_len != 1)
        return {};
    return GetScreenRect(person_->server, *static_cast<xcb_window_t*>(xcb_get_property_value(active.get())));
}

void Desktop::NameNoActiveWindow()
{
    // Nothing here lets the manager continue, so afterwards it reacts to no windows for the rest
    // of this desktop.
    if (manager_ > 0)
        kill(manager_, SIGSTOP); // a busy one may still be about to name another
    NameActiveWindow(person_->server, XCB_WINDOW_NONE);
    person_->Synchronize();
}

void Desktop::Input(uint8_t type, uint8_t detail, int x, int y)
{
    // The meaning of detail depends on the type: the key code, the button, or for movements
    // whether the coordinates are relative.
    xcb_test_fake_input(person_->server, type, detail, XCB_CURRENT_TIME, person_->root, static_cast<int16_t>(x),
                        static_cast<int16_t>(y), 0);
    person_->Synchronize();
}

void Desktop::MoveTo(int x, int y)
{
    Input(XCB_MOTION_NOTIFY, 0, x, y);
}

void Desktop::MoveBy(int x, int y)
{
    // Here true makes x and y a distance from the present place of the pointer.
    Input(XCB_MOTION_NOTIFY, true, x, y);
}

void Desktop::Press(int button)
{
    Input(XCB_BUTTON_PRESS, static_cast<uint8_t>(button));
}

void Desktop::Release(int button)
{
    Input(XCB_BUTTON_RELEASE, static_cast<uint8_t>(button));
}

void Desktop::Click(int x, int y, int button)
{
    // The pointer has to move first, because the server sends the press to the window below it.
    MoveTo(x, y);
    Press(button);
    Release(button);
}

void Desktop::HoldKey(const char* name)
{
    // Presses just the key, even if the symbol needs Shift; Type adds that.
    Input(XCB_KEY_PRESS, person_->FindKey(name).first);
}

void Desktop::ReleaseKey(const char* name)
{
    Input(XCB_KEY_RELEASE, person_->FindKey(name).first);
}

void Desktop::Type(const char* name)
{
    const bool needsShift = person_->FindKey(name).second;
    // Shift goes down before the key and up after it, so that both key events carry it.
    if (needsShift)
        HoldKey("Shift_L");
    HoldKey(name);
    ReleaseKey(name);
    if (needsShift)
        ReleaseKey("Shift_L");
}

void Desktop::SetKeyboard(const std::string& layout)
{
    Run({"setxkbmap", layout.c_str()});
}

void Desktop::SetResolution(int dotsPerInch)
{
    // Replaces the whole resource text. The resolution is not in the first line, so a program has
    // to search for its entry.
    const std::string resources = "Xcursor.size:\t24\nXft.dpi:\t" + std::to_string(dotsPerInch) + "\n";
    xcb_change_property(person_->server, XCB_PROP_MODE_REPLACE, person_->root, XCB_ATOM_RESOURCE_MANAGER,
                        XCB_ATOM_STRING, 8, static_cast<uint32_t>(resources.size()), resources.data());
    person_->Synchronize();
}

void Desktop::SplitIntoMonitors()
{
    // Two monitors side by side, each 640 by 800 pixels and 170 by 210 mm. The second begins at x
    // = 640; only the first is tied to an output.
    Run({"xrandr", "--setmonitor", "left", "640/170x800/210+0+0", "screen"});
    Run({"xrandr", "--setmonitor", "right", "640/170x800/210+640+0", "none"});
}

uint32_t Desktop::GetPixel(int x, int y)
{
    const auto request = xcb_get_image(person_->server, XCB_IMAGE_FORMAT_Z_PIXMAP, person_->root,
                                       static_cast<int16_t>(x), static_cast<int16_t>(y), 1, 1, ~0u);
    const auto image = Own(xcb_get_image_reply(person_->server, request, nullptr));
    // A failed request is not told apart from a black pixel.
    if (!image)
        return 0;
    const uint32_t pixel = *reinterpret_cast<const uint32_t*>(xcb_get_image_data(image.get()));
    // The upper eight of each ten bits are kept. Red lies in bits 20 to 29, so shifting by 6
    // brings its upper eight to bits 16 to 23; green and blue move by 4 and 2.
    if (image->depth == 30) // ten for each colour
        return (pixel >> 6 & 0xFF0000) | (pixel >> 4 & 0xFF00) | (pixel >> 2 & 0xFF);
    return pixel & 0xFFFFFF;
}

YPoint Desktop::GetPointer()
{
    const auto pointer =
        Own(xcb_query_pointer_reply(person_->server, xcb_query_pointer(person_->server, person_->root), nullptr));
    // A place outside the screen stands for a failed query.
    return pointer ? YPoint{pointer->root_x, pointer->root_y} : YPoint{-1, -1};
}

std::vector<YRect> Desktop::GetWindows()
{
    std::vector<YRect> places;
    // Lists the direct children of the root, from the lowest to the topmost. Under a window
    // manager these are its frames and not the windows inside them.
    const auto tree =
        Own(xcb_query_tree_reply(person_->server, xcb_query_tree(person_->server, person_->root), nullptr));
    // A window may vanish between the list and the questions about it. Its replies are then null
    // and it is left out.
    for (int i = 0; tree && i < xcb_query_tree_children_length(tree.get()); ++i) {
        const xcb_window_t window = xcb_query_tree_children(tree.get())[i];
        const auto look = Own(xcb_get_window_attributes_reply(
            person_->server, xcb_get_window_attributes(person_->server, window), nullptr));
        const auto place =
            Own(xcb_get_geometry_reply(person_->server, xcb_get_geometry(person_->server, window), nullptr));
        const bool isShown = look && look->map_state == XCB_MAP_STATE_VIEWABLE;
        // Window managers keep some of their own beside the screen.
        if (isShown && look->_class == XCB_WINDOW_CLASS_INPUT_OUTPUT && place && place->x + place->width > 0)
            places.push_back({place->x, place->y, place->x + place->width - 1, place->y + place->height - 1});
    }
    return places;
}

bool Desktop::SavePicture(const std::string& pngFile)
{
    const auto request =
        xcb_get_image(person_->server, XCB_IMAGE_FORMAT_Z_PIXMAP, person_->root, 0, 0, Width, Height, ~0u);
    const auto image = Own(xcb_get_image_reply(person_->server, request, nullptr));
    if (!image)
        return false;
    YBitmap picture(Width, Height);
    // Copies the image as one block, which needs four bytes per pixel and rows without gaps on
    // both sides.
    std::memcpy(picture.GetRow(0), xcb_get_image_data(image.get()), size_t{4} * Width * Height);
    // The server doesn't fill the fourth byte with an opacity, so it is set before saving.
    picture.SetAlpha(255);
    picture.SavePNGFile(platform::FromFileName(pngFile));
    return true;
}

struct ForeignWindow::Program {
    Program() : server(xcb_connect(nullptr, nullptr)) {}
    ~Program()
    {
        xcb_destroy_window(server, window);
        Synchronize(); // nobody sees it any more
        xcb_disconnect(server);
    }

    void Synchronize() { Own(xcb_get_input_focus_reply(server, xcb_get_input_focus(server), nullptr)); }
    // With a time given, the server ignores the request if the keyboard focus has changed later
    // than that.
    void GiveKeyboard(xcb_window_t to, xcb_timestamp_t time = XCB_CURRENT_TIME)
    {
        xcb_set_input_focus(server, XCB_INPUT_FOCUS_PARENT, to, time);
        Synchronize();
    }
    void HandOnPress()
    {
        // Lets the pointer events held by the grab go on, so the press reaches the window it was
        // meant for. Without the grab, later presses go there directly. Nothing is sent yet; the
        // callers synchronize.
        xcb_allow_events(server, XCB_ALLOW_REPLAY_POINTER, XCB_CURRENT_TIME);
        xcb_ungrab_button(server, XCB_BUTTON_INDEX_ANY, window, XCB_MOD_MASK_ANY);
    }

    xcb_connection_t* server;
    xcb_window_t window = 0;
};

ForeignWindow::ForeignWindow(const YRect& rect, bool selectsKeys, const ForeignWindow* parent)
    : program_(std::make_unique<Program>())
{
    xcb_connection_t* const server = program_->server;
    const xcb_screen_t& screen = GetScreen(server);
    program_->window = xcb_generate_id(server);
    const uint32_t keys = selectsKeys ? XCB_EVENT_MASK_KEY_PRESS | XCB_EVENT_MASK_KEY_RELEASE : 0;
    // The values must stand in the order of their mask bits: the background first, then the
    // events.
    const uint32_t values[] = {screen.white_pixel, XCB_EVENT_MASK_BUTTON_PRESS | XCB_EVENT_MASK_BUTTON_RELEASE |
                                                       XCB_EVENT_MASK_POINTER_MOTION | keys};
    // Window numbers are valid across the whole server, so the parent may belong to another
    // connection.
    xcb_create_window(server, XCB_COPY_FROM_PARENT, program_->window, parent ? parent->program_->window : screen.root,
                      static_cast<int16_t>(rect.left), static_cast<int16_t>(rect.top),
                      static_cast<uint16_t>(rect.Width()), static_cast<uint16_t>(rect.Height()), 0,
                      XCB_WINDOW_CLASS_INPUT_OUTPUT, XCB_COPY_FROM_PARENT, XCB_CW_BACK_PIXEL | XCB_CW_EVENT_MASK,
                      values);
    // The place as the person asked for it: then window managers leave it there, and put their frame around it.
    constexpr uint32_t PlaceByUser = 1, SizeByUser = 2, StatesGravity = 512;
    // The first field tells which of the others count. StatesGravity makes the last one, at index
    // 17, valid.
    uint32_t hints[18] = {PlaceByUser | SizeByUser | StatesGravity};
    hints[17] = XCB_GRAVITY_STATIC;
    xcb_change_property(server, XCB_PROP_MODE_REPLACE, program_->window, XCB_ATOM_WM_NORMAL_HINTS,
                        XCB_ATOM_WM_SIZE_HINTS, 32, 18, hints);
    SetVisible(true);
}

ForeignWindow::~ForeignWindow() = default;

uintptr_t ForeignWindow::GetNumber() const
{
    return program_->window;
}

uintptr_t ForeignWindow::FindContent() const
{
    const auto tree =
        Own(xcb_query_tree_reply(program_->server, xcb_query_tree(program_->server, program_->window), nullptr));
    // The content is the one child that another program has put into this window. With no child or
    // several the answer is 0.
    return tree && tree->children_len == 1 ? *xcb_query_tree_children(tree.get()) : 0;
}

void ForeignWindow::SetVisible(bool visible)
{
    if (visible)
        xcb_map_window(program_->server, program_->window);
    else
        xcb_unmap_window(program_->server, program_->window);
    program_->Synchronize();
}

void ForeignWindow::StateManaged()
{
    const xcb_atom_t state = FindAtom(program_->server, "WM_STATE");
    // The state 1 means a normal, visible window, and there is no icon window. Window managers set
    // this on windows they manage, so the window looks managed even without one.
    const uint32_t normal[] = {1, XCB_WINDOW_NONE};
    xcb_change_property(program_->server, XCB_PROP_MODE_REPLACE, program_->window, state, state, 32, 2, normal);
    program_->Synchronize();
}

void ForeignWindow::TakeKeyboard()
{
    program_->GiveKeyboard(program_->window);
}

void ForeignWindow::GiveKeyboardToContent()
{
    // Without a single child this passes 0, and the server then drops key presses until the focus
    // is set again.
    program_->GiveKeyboard(static_cast<xcb_window_t>(FindContent()));
}

void ForeignWindow::SetSize(int width, int height)
{
    const uint32_t values[] = {static_cast<uint32_t>(width), static_cast<uint32_t>(height)};
    // With a window manager running, the request for a top-level window goes to the manager.
    // Returning from here then doesn't mean that the size has changed.
    xcb_configure_window(program_->server, program_->window, XCB_CONFIG_WINDOW_WIDTH | XCB_CONFIG_WINDOW_HEIGHT,
                         values);
    program_->Synchronize();
}

YRect ForeignWindow::GetScreenRect()
{
    return ::GetScreenRect(program_->server, program_->window);
}

void ForeignWindow::HoldBackPress()
{
    // The synchronous pointer mode freezes the pointer at the next press of any button, with any
    // modifiers, until HandOnPress lets it go. The keyboard continues meanwhile.
    xcb_grab_button(program_->server, 0, program_->window, XCB_EVENT_MASK_BUTTON_PRESS, XCB_GRAB_MODE_SYNC,
                    XCB_GRAB_MODE_ASYNC, XCB_WINDOW_NONE, XCB_CURSOR_NONE, XCB_BUTTON_INDEX_ANY, XCB_MOD_MASK_ANY);
    program_->Synchronize();
}

void ForeignWindow::ActivateAndHandOnPress()
{
    // The server handles these in order, so the window is named active before the program below
    // receives the press.
    NameActiveWindow(program_->server, program_->window);
    program_->HandOnPress();
    program_->Synchronize();
}

void ForeignWindow::HandOnPressAndTakeKeyboard()
{
    xcb_timestamp_t time = XCB_CURRENT_TIME;
    // Brings the held press into the queue, so that the loop finds it.
    program_->Synchronize();
    while (const auto event = Own(xcb_poll_for_event(program_->server))) {
        if (event->response_type == XCB_BUTTON_PRESS)
            time = reinterpret_cast<const xcb_button_press_event_t&>(*event).time;
    }
    program_->HandOnPress();
    // Uses the time of the press, as a program does that answers a click. If another one has taken
    // the keyboard with a later time, it keeps it.
    program_->GiveKeyboard(program_->window, time);
}

void ForeignWindow::Destroy()
{
    // The destructor asks for this again. The server then answers with an error that merely waits
    // in the queue unread.
    xcb_destroy_window(program_->server, program_->window);
    program_->Synchronize();
}

std::string ForeignWindow::TakeEvents()
{
    // Brings all events caused so far into the queue; the loop then empties it, so the next call
    // reports only what is new.
    program_->Synchronize();
    std::string events;
    while (const auto event = Own(xcb_poll_for_event(program_->server))) {
        // Button and key events share one layout, so detail and event can be read through either
        // type.
        const auto& input = reinterpret_cast<const xcb_button_press_event_t&>(*event);
        const char* name = nullptr;
        // The top bit marks events sent by other programs and is masked out. Errors have type 0
        // and end up in the default branch.
        switch (event->response_type & 0x7F) {
        case XCB_BUTTON_PRESS:
            name = "press ";
            break;
        case XCB_BUTTON_RELEASE:
            name = "release ";
            break;
        case XCB_KEY_PRESS:
            name = "key ";
            break;
        case XCB_KEY_RELEASE:
            name = "up ";
            break;
        case XCB_MOTION_NOTIFY:
            events += "move, ";
            break;
        default:
            break;
        }
        // A click with the first button gives "press 1, release 1, ". Movements are listed without
        // a place and aren't tied to the window.
        if (name && input.event == program_->window)
            events += name + std::to_string(input.detail) + ", ";
    }
    return events;
}
