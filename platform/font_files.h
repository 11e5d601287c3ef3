#pragma once

#include <string>
#include <vector>

// Every regular file in the folder and below, as the system names them. What can't be read is left out, and a folder
// that links reach twice is read once.
std::vector<std::string> FindFontFiles(const std::string& folder);
