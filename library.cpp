// The one file that sees every folder: it connects them, and holds all that hosts call by name. exports.map lists it;
// exports-vst3.map, what of it the VST 3 form has.

#include "core/data_folder.h"
#include "core/dynamic_library.h"
#include "core/editor_link.h"
#include "core/library_life.h"
#include "core/module.h"
#include "core/module_user.h"
#include "dialogs/custom_editor.h"
#include "dialogs/dialogs.h"
#include "gui/windows.h"
#include "gui/xml_loader.h"
#include "hosts/vst2/vst2_adapter.h"
#include "hosts/vst3/vst3_factory.h"
#include "platform/event_loop.h"
#include "plugin/crestura_plugin.h"
#include "plugin/module.h"
#include "presets/preset_manager.h"
#include "resources/built_in_help.h"
#include "resources/built_in_package.h"
#include "resources/built_in_style.h"
#include "richtext/stml.h"
#include "styles/chosen_style.h"
#include "styles/style_files.h"
#include "widgets/help_viewer.h"
#include "widgets/widget_library.h"

namespace {

// The package and the style are fetched right here, but the makers of styles, modules, presets and
// editors are handed over as functions, which run only when somebody calls them.
void Connect()
{
    RegisterGlobalResourcePackage(GetBuiltInPackage());
    SetBuiltInStyle(GetBuiltInStyle());
    SetBuiltInDocumentation(GetBuiltInHelp);
    YWindows::SetStyleMaker(MakeChosenStyle);
    SetModuleMaker([] { return std::unique_ptr<YModule>(new Module); });
    SetPluginPresetsMaker(MakePluginPresets);
    YXmlLoader::AddGuiElements();
    AddRichText();
    AddWidgets();
    AddHelpViewer();
    AddDialogs();
    SetPluginEditorMaker(MakePluginEditor);
    EditorLink.isLoopServed = [] { return platform::EventLoop::Get().IsServed(); };
    EditorLink.windowSystem = [] { return static_cast<void*>(YWindows::Get()); };
    // The pointer crosses as void*, so this cast holds only for one that was a YWindows* before,
    // as windowSystem above gives it.
    EditorLink.adoptWindowSystem = [](void* windows) { YWindows::Adopt(static_cast<YWindows*>(windows)); };
}

// Constructed while the library loads, so Connect is handed over before a host can call an entry
// below.
const LibraryLife libraryLife(Connect);

} // namespace

#pragma GCC visibility push(default)
extern "C" {

vst2::Effect* VSTPluginMain(vst2::HostCallback host)
{
    return YAudioPluginVSTAdapter::Create(host, CresturaIdentity);
}

// Old hosts look for "main", a name that C++ keeps for programs.
vst2::Effect* SecondEntry(vst2::HostCallback host) __asm__("main");
// The declaration above has to come first: its label makes the symbol "main", where C linkage
// alone would give "SecondEntry".
vst2::Effect* SecondEntry(vst2::HostCallback host)
{
    return VSTPluginMain(host);
}

// The host has to release the reference it gets with each call.
vst3::IPluginFactory* GetPluginFactory()
{
    return GetVST3Factory(CresturaIdentity);
}

// VST 3 hosts on Linux call this after loading, and give the library up when it answers false. The
// handle isn't needed.
bool ModuleEntry(void* /*library*/)
{
    return true;
}

bool ModuleExit()
{
    return true;
}

// With ExitDll, the pair that VST 3 hosts call on Windows in place of ModuleEntry and ModuleExit.
bool InitDll()
{
    return true;
}

bool ExitDll()
{
    return true;
}

YModule* YLibraryDLLInitialize(const YLibraryArguments* arguments)
{
    return InitializeForLibrary(arguments);
}

} // extern "C"
#pragma GCC visibility pop
