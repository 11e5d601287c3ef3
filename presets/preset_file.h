#pragma once

#include "streams/xml_item.h"

// The form of presets in their files: elements "preset" with a "name", in folders "Directory" with a "Name", plain or
// compressed. Everything else in a file is kept.

using YPresetItems = YArray<YXMLItem*>;

// In the order in which presets are counted: those of a folder before those of its subfolders.
void CollectPresetItems(const YXMLItem& folder, YPresetItems& presets);

// The settings that a preset holds, in either form.
YXMLItem GetPresetContent(const YXMLItem& preset);

// Answers how many were compressed. Stops at a preset without a name.
int CompressPresets(YXMLItem& root);

// Adds the presets and folders that the target lacks by name. The new ones get the exchange index. Answers their
// number.
int MergePresetTrees(YXMLItem& target, const YXMLItem& source, int exchangeIndex);
int MergePresetsFile(const YString& targetPath, const YString& sourcePath, int exchangeIndex);
