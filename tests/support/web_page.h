#pragma once

#include "tests/support/temporary_folder.h"

// What an independent reader complains about; empty: the page is valid.
inline std::string CheckPage(const std::string& html)
{
    const TemporaryFolder folder;
    folder.Write("page.htm", html);
    const std::string path = folder.path.string();
    const std::string command = "tidy -e -q --drop-empty-elements no " + path + "/page.htm 2> " + path + "/answer";
    return std::system(command.c_str()) == 0 ? std::string() : folder.Read("answer") + '.';
}
