#include "plugin/editor.h"
#include "plugin/plugin_presets.h"

#include <atomic>

// What later folders provide. Set while the library is loaded, before any plug-in exists.
namespace {

std::atomic<YPluginEditorMaker> editorMaker = nullptr;
std::atomic<YPluginPresetsMaker> presetsMaker = nullptr;

} // namespace

void SetPluginEditorMaker(YPluginEditorMaker maker)
{
    editorMaker = maker;
}

YPluginEditorMaker GetPluginEditorMaker()
{
    return editorMaker;
}

void SetPluginPresetsMaker(YPluginPresetsMaker maker)
{
    presetsMaker = maker;
}

YPluginPresetsMaker GetPluginPresetsMaker()
{
    return presetsMaker;
}
