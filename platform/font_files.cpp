/*
 * Walks a folder tree with a list of folders still to read instead of recursion, and collects the
 * paths of regular files.
 */
#include "platform/font_files.h"

#include <filesystem>
#include <set>

namespace fs = std::filesystem;

std::vector<std::string> FindFontFiles(const std::string& folder)
{
    std::vector<std::string> files;
    std::vector<fs::path> pending = {folder};
    std::set<fs::path> seen;
    while (!pending.empty()) {
        const fs::path current = std::move(pending.back());
        pending.pop_back();
        std::error_code error;
        // The canonical path is the same through whichever link a folder is reached, so circles of
        // links end here, too.
        if (!seen.insert(fs::canonical(current, error)).second || error)
            continue;
        for (fs::directory_iterator entry(current, error), end; !error && entry != end; entry.increment(error)) {
            std::error_code unreadable;
            if (entry->is_directory(unreadable))
                pending.push_back(entry->path());
            else if (entry->is_regular_file(unreadable))
                files.push_back(entry->path().string());
        }
    }
    return files;
}
