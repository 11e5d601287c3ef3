/*
 * Gathers the fonts below a folder and finds them by name and style. The constructor walks the
 * tree, reads a descriptor from each file, leaves out those without a font or a name, and sorts
 * the rest. Find's binary search relies on that order, so both must compare names alike.
 */
#include "core/exception.h"
#include "core/format.h"
#include "core/path.h"
#include "graphics/font.h"
#include "platform/files.h"

#include <algorithm>
#include <set>

namespace {

bool IsBefore(const YFontDescriptor& a, const YFontDescriptor& b)
{
    const int order = YString::CompareNoCase(a.name, b.name);
    // Plain is 0, italic 1, bold 2 and both 3, so the plainest face of a name comes first.
    const auto style = [](const YFontDescriptor& font) { return font.bold * 2 + font.italic; };
    return order != 0 ? order < 0 : style(a) < style(b);
}

// A folder that links reach twice is read once.
std::vector<YString> FindFiles(const YString& top)
{
    std::vector<YString> files;
    std::vector<YString> folders = {top};
    std::set<platform::FileIdentity> seen;
    while (!folders.empty()) {
        const YString folder = folders.back();
        folders.pop_back();
        const auto identity = platform::GetIdentity(folder);
        std::vector<platform::FolderEntry> entries;
        // A folder that can't be identified or read is passed over. As a known identity isn't
        // entered again, links that form a circle can't keep the walk going.
        if (!identity || !seen.insert(*identity).second || !platform::ReadFolder(folder, entries))
            continue;
        for (const auto& entry : entries) {
            const YString path = CombinePaths(folder, entry.name);
            if (entry.isFolder)
                folders.push_back(path);
            else if (platform::IsFile(path))
                files.push_back(path);
        }
    }
    return files;
}

} // namespace

YFontList::YFontList(const YString& folder)
{
    for (const YString& path : FindFiles(folder)) {
        const std::optional<YFontDescriptor> font = YFont::ReadDescriptor(path);
        if (font && !font->name.IsEmpty())
            fonts_.push_back(*font);
    }
    std::stable_sort(fonts_.begin(), fonts_.end(), IsBefore);
}

const YFontList& YFontList::GetSystemFonts()
{
    // Never deleted, so references to its descriptors stay valid even while the program ends.
    static const YFontList& fonts = *new YFontList(GetSystemPath(YSystemFolder::Fonts));
    return fonts;
}

const YFontDescriptor& YFontList::Find(const YString& name, bool bold, bool italic, bool allowOtherStyle) const
{
    // The projection gives the order of each font's name against the wanted one. The search stops
    // at the first that isn't below 0.
    const auto first = std::ranges::lower_bound(
        fonts_, 0, {}, [&](const YFontDescriptor& font) { return YString::CompareNoCase(font.name, name); });
    const auto hasName = [&](const YFontDescriptor& font) { return YString::CompareNoCase(font.name, name) == 0; };
    if (first == fonts_.end() || !hasName(*first))
        throw YException(Format(Translate("Font {0} was not found in the system."), name));
    for (auto font = first; font != fonts_.end() && hasName(*font); ++font) {
        if (font->bold == bold && font->italic == italic)
            return *font;
    }
    // By the sorting this is the plainest style there is.
    if (allowOtherStyle)
        return *first;
    throw YException(Format(Translate("Font {0} was not found in the system with correct styles."), name));
}
