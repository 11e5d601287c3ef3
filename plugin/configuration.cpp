/*
 * Keeps the settings that outlast an instance as attributes of one root item in each of two XML
 * files. Getters load the file anew and answer with a default when the attribute is absent;
 * setters pass a small edit to Change, which loads, edits and saves in one call. The tablet mode
 * also lives in memory, in EditorLink, so LoadTabletMode has to run before that copy reflects the
 * file.
 */
#include "plugin/configuration.h"

#include "core/data_folder.h"
#include "core/editor_link.h"
#include "core/format.h"
#include "core/path.h"
#include "core/scan.h"
#include "plugin/settings_files.h"
#include "values/audio_names.h"

namespace {

const char* const RootName = "Configuration";

YString GetSizeKey(YString pluginName)
{
    // The result names an XML attribute, which can't contain blanks: "My Plugin" gives
    // "DefaultSizeMyPlugin".
    pluginName.RemoveBlanks();
    return "DefaultSize" + pluginName;
}

bool GetFlag(const YString& name, bool missing)
{
    const YXMLItem item = YPluginConfiguration::Load(YPluginConfiguration::Shared);
    // GetCachedAttribute takes no name and relies on the HasAttribute just before it, so no other
    // lookup may come between them. Numbers other than 0 count as on.
    return item.HasAttribute(name) ? item.GetCachedAttribute().ToInteger() != 0 : missing;
}

void SetFlag(const YString& name, int value)
{
    YPluginConfiguration::Change(YPluginConfiguration::Shared,
                                 [&](YXMLItem& item) { item.SetAttributeInt(name, value); });
}

} // namespace

YString YPluginConfiguration::GetPath(File file)
{
    return file == Shared ? CombinePaths(GetSystemPath(YSystemFolder::UserData), "YPluginConfiguration.xml")
                          : GetDataFilePath("GlobalConfiguration.xml");
}

YXMLItem YPluginConfiguration::Load(File file)
{
    try {
        YXMLItem item = LoadSettingsFile(GetPath(file), RootName);
        item.SetName(RootName);
        return item;
    } catch (const YException&) {
        // An unreadable file gives an empty root item, with which the getters fall back to their
        // defaults instead of throwing.
        return YXMLItem(RootName);
    }
}

void YPluginConfiguration::Change(File file, const std::function<void(YXMLItem&)>& change)
{
    const YSettingsFile settings(GetPath(file), RootName, YSettingsFile::ReadsAsEmpty);
    settings.root->SetName(RootName);
    change(*settings.root);
    // Reached only when the change returned normally.
    settings.Save();
}

bool YPluginConfiguration::GetSurround()
{
    return GetFlag("Surround", false);
}

void YPluginConfiguration::SetSurround(bool on)
{
    SetFlag("Surround", on);
}

bool YPluginConfiguration::GetConfirmationEnabled()
{
    return GetFlag("ConfirmationEnabled", true);
}

void YPluginConfiguration::SetConfirmationEnabled(bool on)
{
    SetFlag("ConfirmationEnabled", on);
}

void YPluginConfiguration::LoadTabletMode()
{
    const YXMLItem item = Load(Shared);
    // Unlike the flags this has no default: without a stored value EditorLink keeps the mode it
    // has.
    if (item.HasAttribute("TabletMode"))
        EditorLink.tabletMode = static_cast<int>(item.GetCachedAttribute().ToInteger());
}

void YPluginConfiguration::SetTabletMode(bool on)
{
    // Saved first: if that throws, the running mode stays as it was, too.
    SetFlag("TabletMode", on);
    EditorLink.tabletMode = on;
}

bool YPluginConfiguration::GetOnlinePresetExchange()
{
    return GetFlag("OnlinePresetExchange", false);
}

void YPluginConfiguration::SetOnlinePresetExchange(bool on)
{
    SetFlag("OnlinePresetExchange", on);
}

int YPluginConfiguration::GetEditorMode(int missing)
{
    const YXMLItem item = Load(Own);
    return item.HasAttribute("EditorMode") ? ParseEditorModeName(item.GetCachedAttribute()) : missing;
}

void YPluginConfiguration::SetEditorMode(int mode)
{
    Change(Own, [&](YXMLItem& item) { item.SetAttribute("EditorMode", GetEditorModeName(mode)); });
}

YEditorSize YPluginConfiguration::GetDefaultSize(const YString& pluginName)
{
    const YString text = Load(Own).GetAttribute(GetSizeKey(pluginName));
    YEditorSize size;
    // Reads "800,600" as well as "800;600", while SaveDefaultSize writes only the comma. Text that
    // fits neither form ends in 0 x 0.
    for (const char* form : {"{0},{1}", "{0};{1}"}) {
        YTextScanPtr scan(form, text);
        if (scan.Count() == 2) {
            scan.ReadInteger(size.width).ReadInteger(size.height);
            return size;
        }
    }
    return {};
}

void YPluginConfiguration::SaveDefaultSize(const YString& pluginName, YEditorSize size)
{
    Change(Own, [&](YXMLItem& item) {
        item.SetAttribute(GetSizeKey(pluginName), Format("{0},{1}", size.width, size.height));
    });
}

void YPluginConfiguration::ClearDefaultSize(const YString& pluginName)
{
    Change(Own, [&](YXMLItem& item) { item.RemoveAttribute(GetSizeKey(pluginName)); });
}
