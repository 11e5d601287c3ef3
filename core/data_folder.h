#pragma once

#include "core/containers.h"
#include "core/string.h"

// Everything that the product keeps for a user lies in folders inside the maker's one. They are made when they are
// missing.

// The names of the running product's own folders; its module sets them at the start.
struct YDataFolderNames {
    YString data;
    YString documentation = "Doc";
    // Further texts that the manual takes in when they exist: see LoadDocumentation.
    YStringList documentationInputs = {};
};
YDataFolderNames& GetDataFolderNames();

// Without a home for user data these three answer the empty text.
YString GetDataPath(const YString& name);
YString GetDataFilePath();
YString GetDataFilePath(const YString& fileName);

// What all products share.
YString GetGlobalDataPath();
// Empty when there is no such text.
YString LoadDocumentation(const YString& pieceName);
// Where the user has no file for a piece.
void SetBuiltInDocumentation(YString (*get)(const YString& pieceName));
