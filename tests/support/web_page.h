#pragma once

#include "tests/support/temporary_folder.h"

#include <string_view>

// What an independent reader complains about; empty: the page is valid.
inline std::string CheckPage(const std::string& html)
{
    const TemporaryFolder folder;
    folder.Write("page.htm", html);
    const std::string path = folder.path.string();
    const std::string command = "tidy -e -q --drop-empty-elements no " + path + "/page.htm 2> " + path + "/answer";
    return std::system(command.c_str()) == 0 ? std::string() : folder.Read("answer") + '.';
}

// The page as a person reads it who sees no pictures.
inline std::string RemovePictures(std::string html)
{
    constexpr std::string_view Start = " src=\"data:";
    for (size_t at = 0; (at = html.find(Start, at)) != std::string::npos;)
        html.erase(at, html.find('"', at + Start.size()) + 1 - at);
    return html;
}
