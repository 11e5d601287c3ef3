#pragma once

#include "streams/resource_container.h"

#include <memory>
#include <span>

// Which definitions of styles there are.

// The one that is part of the library, handed over while it is loaded. The bytes must outlive everything.
void SetBuiltInStyle(std::span<const uint8_t> package);
// Read once and kept: what other packages lack comes from it. Null when there is none.
const YResourceContainer* GetBuiltInStylePackage();
// A copy that can take a configuration. Throws "No style definition has been found.".
std::shared_ptr<YResourceContainer> LoadBuiltInStyle();

// The file "ystyle.yrf" beside the library, when there is one; else the built-in style.
std::shared_ptr<YResourceContainer> LoadDefaultStyle();

constexpr const char* StyleFileExtension = "yrf";
constexpr const char* BuiltInStyleName = "Silver";

// The folders in which styles lie, the person's own first.
YStringList GetStyleFolders();
// Empty when there is none of that name.
YString FindStyleFile(const YString& name);
// In place of one that is missing: "Default", else the first; empty when there is none at all.
YString FindOtherStyleFile();
// The built-in one and what the folders hold, each once, sorted.
YStringList ListStyles();
