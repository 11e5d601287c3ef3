#pragma once

#include "streams/xml_item.h"

#include <functional>
#include <memory>
#include <optional>
#include <vector>

// The form of presets in their files: elements "preset" with a "name", in folders "Directory" with a "Name", plain or
// compressed. Everything else in a file is kept.

using YPresetItems = YArray<YXMLItem*>;

// In the order in which presets are counted: those of a folder before those of its subfolders.
void CollectPresetItems(const YXMLItem& folder, YPresetItems& presets);

// All that the folder holds, in its order, to give back what stays.
std::vector<std::unique_ptr<YXMLItem>> TakeItems(YXMLItem& folder);

// Unpacks the document of a compressed preset into the stream, but stops at the limit or a little behind it. Answers
// whether that was the whole.
bool UnpackPreset(const YXMLItem& preset, int64_t limit, YStream& document);
// The settings that a preset holds, in either form.
YXMLItem GetPresetContent(const YXMLItem& preset);
// A stranger's could hold the editor for seconds. It isn't read when it is compressed, and not taken from outside.
bool IsPresetTooLarge(const YXMLItem& preset);

// Answers how many were compressed. Stops at a preset without a name; one that is too large stays plain.
int CompressPresets(YXMLItem& root);

// Puts the settings in place of what the preset held. Its name and what the exchange knows it by stay.
void ReplacePresetSettings(YXMLItem& preset, const YXMLItem& settings);

// Where a folder or a preset stands, to find it again when the file is read next: others change it meanwhile.
class YPresetPlace {
public:
    enum Condition { Exists, HoldsTheSame };

    // A preset is always the one that holds the same.
    explicit YPresetPlace(const YXMLItem& item, Condition condition = Exists);
    // Null: it is gone, or isn't what it was.
    YXMLItem* Find(YXMLItem& root) const;

private:
    struct Folder {
        YString name;
        int number; // among its neighbours of that name
    };

    std::vector<Folder> folders_; // from the root down
    bool isPreset_;
    int number_ = 0; // among equal presets
    std::optional<YXMLItem> content_;
};

// Reads the file, changes it and writes it back, while nobody else can. Answers what it holds then. Nothing is written
// when the change answers false. Only a missing file counts as empty; whatever else fails is thrown, and the file stays
// as it was. The change runs under the lock of all settings files: no foreign code in there.
std::unique_ptr<YXMLItem> ChangePresetsFile(const YString& path, const YString& rootName,
                                            const std::function<bool(YXMLItem& root)>& change);

// Adds the presets and folders that the target lacks by name. The new ones get the exchange index. Answers their
// number.
int MergePresetTrees(YXMLItem& target, const YXMLItem& source, int64_t exchangeIndex);
int MergePresetsFile(const YString& targetPath, const YString& sourcePath, int exchangeIndex);
