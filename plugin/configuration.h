#pragma once

#include "plugin/editor.h"
#include "streams/xml_item.h"

#include <functional>

// What outlives the instances, in two files: one that all plug-ins of the maker share, and one of this plug-in. A file
// is read for every question and written as a whole; a missing one is empty. A damaged one reads as empty too, and the
// first write keeps a copy of it.
class YPluginConfiguration {
public:
    enum File { Shared, Own };

    static YString GetPath(File file);
    static YXMLItem Load(File file);
    // Loads, changes and saves in one go. Throws when the file can't be read or written; it stays as it was then.
    static void Change(File file, const std::function<void(YXMLItem&)>& change);

    // Applies to instances made later.
    static bool GetSurround();
    static void SetSurround(bool on);
    // Whether destructive commands ask first.
    static bool GetConfirmationEnabled();
    static void SetConfirmationEnabled(bool on);
    static void LoadTabletMode();
    static void SetTabletMode(bool on);
    static bool GetOnlinePresetExchange();
    static void SetOnlinePresetExchange(bool on);

    static int GetEditorMode(int missing);
    static void SetEditorMode(int mode);
    // 0 x 0 when none is stored.
    static YEditorSize GetDefaultSize(const YString& pluginName);
    static void SaveDefaultSize(const YString& pluginName, YEditorSize size);
    static void ClearDefaultSize(const YString& pluginName);
};
