// Makes the styles from the tables and drawings in resources/look:
//
//     make_styles LOOK FONTS FOLDER
//
// ystyle.yrf is built into the library and has the fonts; Silver.yrf and Default.yrf hold only their own pictures.

#include "core/exception.h"
#include "resources/look_pictures.h"
#include "resources/package_writer.h"
#include "values/gui_names.h"

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <set>
#include <sstream>
#include <stdexcept>

namespace {

using Texts = std::map<std::string, std::string>;

std::string ReadFile(const std::filesystem::path& path)
{
    // Binary, since fonts pass through here too and their bytes must not change.
    std::ifstream file(path, std::ios::binary);
    std::ostringstream text;
    text << file.rdbuf();
    // A file that couldn't be opened shows here, after the copy. An empty file is no error and
    // gives an empty text.
    if (!file)
        throw std::runtime_error("can't read " + path.string());
    return text.str();
}

std::string Trim(const std::string& text)
{
    // Carriage returns count as blanks, so files with either kind of line end read alike. A text
    // of blanks alone becomes empty.
    const size_t first = text.find_first_not_of(" \t\r");
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(" \t\r") - first + 1);
}

struct Line {
    std::string name;
    std::string value;
    // File name and line number, as in "theme.txt:12".
    std::string place; // for messages
};

// "name: value", without comments and empty lines.
std::vector<Line> ReadLines(const std::filesystem::path& path, char divider)
{
    std::istringstream text(ReadFile(path));
    std::vector<Line> lines;
    int number = 0;
    for (std::string line; std::getline(text, line);) {
        // Skipped lines are counted as well, so that the number in a message fits the file.
        ++number;
        line = Trim(line);
        // The first divider splits the line, and later ones stay in the value. Lines without it
        // are passed over silently, which lets one file be read twice, once for '=' and once for
        // ':'.
        const size_t end = line.find(divider);
        if (!line.empty() && line[0] != '#' && end != std::string::npos)
            lines.push_back({Trim(line.substr(0, end)), Trim(line.substr(end + 1)),
                             path.filename().string() + ":" + std::to_string(number)});
    }
    return lines;
}

Texts ReadTexts(const std::filesystem::path& path)
{
    Texts texts;
    // When a name comes twice, the later line wins, unlike in ReadValues.
    for (const Line& line : ReadLines(path, ':'))
        texts[line.name] = line.value;
    return texts;
}

// Everything that styles read: a misspelt word would be ignored for ever.
constexpr std::string_view Elements =
    " root colors fonts contentrendering defaultcontrolsizes minimalcontrolsizes controlcheckbox radiobutton "
    "listcontrol "
    "splitter image selector valuebutton on off grayed locator item selecteditem vimage himage smallcaption "
    "normalcaption largecaption focused hl focusedhl clicked clickedhl disabled ";
// As in the other lists, a blank must stand on both sides of each word, at the ends too, or IsIn
// doesn't find it.
constexpr std::string_view RootKeys =
    " maincolor0 maincolor1 maincolor2 maincolor3 iconcolor ResizeX ResizeY inverticons invertbitmaps ";
constexpr std::string_view Keys =
    // image sets
    " minw minh hcorner vcorner hfill vfill fill changecolortomain0 changecolortomain1 changecolortomain2 "
    "changecolortomain3 colorizewithsaturation width height minimalsizebycorners cornersize op alpha color "
    "rectanglecolor rectangleborderx rectanglebordery Gradient changecontrast changebrightness changesaturation "
    "multiplysaturation normalalpha Focusedalpha HLalpha FocusedHLalpha Clickedalpha ClickedHLalpha Disabledalpha "
    "borderx bordery contentoffsetx contentoffsety "
    // captions
    "captiontextcolor captiontextop captionfont captionheight topborder captionimageheight contenttopborder "
    "contentbottomborder contentleftborder contentrightborder captiontextoffset backgroundundercaption centertext "
    // controls
    "contentmovex contentmovey selectoroverlay bordersize enablevaluebutton baseangle selectorratio arrowsize iconon "
    "iconoff icongrayed linecolor fillcolor parentcrossoffset "
    // fonts, colours, contents
    "id bold italic spacebetweenchars disabledalpha focusedalpha highlightedalpha clickedalpha invert "
    "textshadowalpha ";

bool IsIn(std::string_view words, const std::string& word)
{
    // The blanks around the word prevent matches inside longer ones: "on" isn't found in "iconon".
    return words.find(' ' + word + ' ') != std::string_view::npos;
}

bool IsIn(const YNameList& names, const std::string& word)
{
    return std::ranges::find(names.GetNames(), word) != names.GetNames().end();
}

bool IsKnownElement(const std::string& name)
{
    return IsIn(Elements, name) || IsIn(FontStyleNames, name) || IsIn(ControlTypeNames, name);
}

// Some elements have keys of their own. For pictures the element is empty, so the common list
// alone decides.
bool IsKnownKey(const std::string& key, const std::string& element)
{
    if (element == "root")
        return IsIn(RootKeys, key) || IsIn(StyleMetricNames, key);
    if (element == "defaultcontrolsizes" || element == "minimalcontrolsizes") {
        // The key is a control type with x or y behind it, or just x or y. It must not be empty,
        // which ForEachAttribute ensures.
        const std::string type = key.substr(0, key.size() - 1);
        return (key.back() == 'x' || key.back() == 'y') && (type.empty() || IsIn(ControlTypeNames, type));
    }
    return IsIn(Keys, key) || (element == "colors" && IsIn(StdColorNames, key));
}

// Builds one style in memory. The constructor reads the tables and completes the element tree in
// the index of the package; AddPictures and AddFonts then add the data, and Save writes what is
// there at that moment.
class Theme {
public:
    // The steps build on each other: colours need the values, pictures need the colours and icons,
    // and elements are checked against the pictures. Without a file of changes, the theme is what
    // theme.txt says.
    explicit Theme(const std::filesystem::path& look, const char* changes)
        : icons_(ReadTexts(look / "icons.txt")), cursors_(ReadTexts(look / "cursors.txt"))
    {
        // What a theme changes counts for the whole table.
        if (changes)
            ReadValues(look / changes);
        // Values already set by the changes stay, because ReadValues doesn't replace any.
        ReadValues(look / "theme.txt");
        colors_ = {GetColor("accent"), GetColor("text"),      GetColor("shape"),
                   GetColor("ink"),    GetColor("trackedge"), {0x2F, 0x55, 0x6C}};
        pictures_ = DrawControlPictures(colors_, icons_);
        // Here the order is the other way round: the changes come second, so they work on the
        // elements that theme.txt has made.
        ReadElements(look / "theme.txt");
        if (changes)
            ReadElements(look / changes);
        // Last, because only now is it certain which elements have a gradient of their own.
        MakeFlat(package_.GetIndex());
    }

    void AddPictures()
    {
        for (const auto& [name, picture] : pictures_)
            Add(name, picture);
        for (const int scale : {1, 2}) {
            const std::string suffix = scale == 1 ? "" : "@2";
            // Each name must have a sign in icons.txt, or at() throws. Icons are 16 points wide,
            // so the second round draws them in 32 pixels.
            for (const char* const name : StdIconNames.GetNames()) {
                YBitmap icon(16 * scale, 16 * scale);
                icon.Fill({});
                DrawSign(icon, icons_.at(name), {.scale = double(scale), .color = colors_.text, .edge = {}});
                Add(std::string("icon") + name + suffix, icon);
            }
            // The position in this list picks the sign in DrawMessageBitmap, so both must have the
            // same order, and there may be no more than five names.
            for (int i = 0; i < MessageTypeNames.Count(); ++i)
                Add("bitmap" + MessageTypeNames.GetName(i).ToStdString() + suffix,
                    DrawMessageBitmap(i, colors_, scale));
        }
        AddCursors();
    }

    void AddFonts(const std::filesystem::path& fonts)
    {
        package_.Add("resource", "sans", ReadFile(fonts / "DejaVuSans.ttf"));
        package_.Add("resource", "sansbold", ReadFile(fonts / "DejaVuSans-Bold.ttf"));
    }

    void Save(const std::filesystem::path& path)
    {
        std::ofstream file(path, std::ios::binary);
        file << package_.GetBytes();
        // Flushing here brings out a failed write while it can still be reported; the destructor
        // of the stream would swallow it.
        if (!file.flush())
            throw std::runtime_error("can't write " + path.string());
    }

private:
    void ReadValues(const std::filesystem::path& path)
    {
        for (const Line& line : ReadLines(path, '=')) {
            // Element lines may contain '=' too, for copies. Their part before it has a colon or a
            // blank, so they aren't taken for values.
            if (line.name.find_first_of(" :") == std::string::npos)
                values_.insert({line.name, line.value});
        }
    }

    YColor GetColor(const char* name) const { return ParseHexColor(YString::FromUTF8(values_.at(name))); }

    // $name is replaced by its value; what follows stays.
    std::string Fill(std::string text, const Line& line) const
    {
        // One value is filled in per text: a second $ would stay as it is.
        const size_t sign = text.find('$');
        if (sign == std::string::npos)
            return text;
        std::string found;
        for (const auto& [name, value] : values_) {
            // The longest fitting name wins. With values named dark and darker, "$darker" takes
            // the second, not the first with "er" behind it.
            if (text.compare(sign + 1, name.size(), name) == 0 && name.size() > found.size())
                found = name;
        }
        if (found.empty())
            throw std::runtime_error(line.place + ": no value for " + text);
        return text.replace(sign, found.size() + 1, values_.at(found));
    }

    // Walks down the names in the path and creates elements that aren't there yet. An unknown name
    // throws, with the place of the line.
    YXMLItem& FindElement(const std::string& path, const Line& line)
    {
        YXMLItem* item = &package_.GetIndex();
        std::istringstream names(path);
        for (std::string name; names >> name;) {
            if (!IsKnownElement(name))
                throw std::runtime_error(line.place + ": there is no element \"" + name + '"');
            // The index itself is the root, so this word adds no level.
            if (name != "root")
                item = &item->GetOrCreateSubItem(YString::FromUTF8(name));
        }
        return *item;
    }

    void ReadElements(const std::filesystem::path& path)
    {
        for (const Line& line : ReadLines(path, ':')) {
            // Without a blank, find gives npos and the whole name is the first word.
            const std::string first = line.name.substr(0, line.name.find(' '));
            if (first == "picture")
                ReadPicture(line);
            else if (line.name.ends_with(" *"))
                ReadElementOfEachType(line, first);
            else
                ReadElement(line, first);
        }
    }

    template<class Take>
    static void ForEachAttribute(const std::string& text, Take take)
    {
        std::istringstream attributes(text);
        // Commas divide the attributes, so a value can't contain one. "width 12, bold" gives width
        // with 12, and bold with an empty value.
        for (std::string attribute; std::getline(attributes, attribute, ',');) {
            attribute = Trim(attribute);
            const size_t end = attribute.find(' ');
            if (!attribute.empty())
                take(attribute.substr(0, end), end == std::string::npos ? "" : Trim(attribute.substr(end)));
        }
    }

    // What every use of the picture says of it.
    void ReadPicture(const Line& line)
    {
        const std::string name = Trim(line.name.substr(line.name.find(' ')));
        CheckPicture(name, line);
        ForEachAttribute(line.value, [&](const std::string& key, const std::string& value) {
            CheckKey(key, "", line);
            // Kept until an element uses the picture. AddImage copies what is known by then, so
            // the picture's line has to come before the elements that show it.
            pictureKeys_[name][key] = value;
        });
    }

    // The line is taken by value because its name is rewritten for each type; its place stays, so
    // messages still point to the line with the star.
    void ReadElementOfEachType(Line line, const std::string& first)
    {
        for (const char* type : ControlTypeNames.GetNames()) {
            line.name = first + ' ' + type;
            ReadElement(line, first);
        }
    }

    void ReadElement(const Line& line, const std::string& first)
    {
        YXMLItem& item = FindElement(line.name, line);
        ForEachAttribute(line.value, [&](const std::string& key, const std::string& value) {
            // "= path" makes the element a copy of another one. It replaces what the element had,
            // so it belongs before the other attributes of the line, and it takes the other
            // element as read so far.
            if (key == "=") {
                // The assignment below overwrites the name as well, so it is saved here and put
                // back.
                const YString name = item.GetName();
                // A separate copy, because the source may lie inside the element that is about to
                // be replaced.
                const YXMLItem copy = FindElement(value, line);
                item = copy;
                item.SetName(name);
                return;
            }
            // An image becomes an element below this one instead of an attribute, so a line can
            // name several, and they keep their order.
            if (key == "image")
                return AddImage(item, value, line);
            CheckKey(key, first, line);
            // The values of these keys are names of pictures, so they are checked like those of
            // images.
            if (key == "iconon" || key == "iconoff" || key == "icongrayed")
                CheckPicture(value, line);
            item.SetAttribute(YString::FromUTF8(key), YString::FromUTF8(Fill(value, line)));
        });
    }

    void AddImage(YXMLItem& state, const std::string& name, const Line& line)
    {
        CheckPicture(name, line);
        YXMLItem& image = state.AddSubItem("image");
        image.SetAttribute("id", YString::FromUTF8(name));
        // A picture without a line of its own gets an empty set of keys here, and the image then
        // has its id alone.
        for (const auto& [key, value] : pictureKeys_[name])
            image.SetAttribute(YString::FromUTF8(key), YString::FromUTF8(value));
    }

    void CheckPicture(const std::string& name, const Line& line) const
    {
        // Knows the pictures of DrawControlPictures. Icons, message bitmaps and pointers go
        // straight into the package and can't be named in the tables.
        if (!pictures_.count(name))
            throw std::runtime_error(line.place + ": there is no picture \"" + name + '"');
    }

    static void CheckKey(const std::string& key, const std::string& element, const Line& line)
    {
        if (!IsKnownKey(key, element))
            throw std::runtime_error(line.place + ": there is no key \"" + key + '"');
    }

    // Without a word of theirs, surfaces have no gradient.
    static void MakeFlat(YXMLItem& item)
    {
        // An element with a "normal" state below it counts as a surface, except for the fonts. A
        // gradient that a table has set is kept.
        if (item.HasSubItem("normal") && !item.HasAttribute("Gradient") &&
            YString::CompareNoCase(item.GetName(), "fonts") != 0)
            item.SetAttribute("Gradient", "0");
        // Surfaces can lie at any depth, so the whole tree is walked.
        for (int i = 0; i < item.GetSubItemCount(); ++i)
            MakeFlat(item.GetSubItem(i));
    }

    void Add(const std::string& id, const YBitmap& picture)
    {
        package_.Add("resource", YString::FromUTF8(id), picture, PackageWriter::Rows::FromTop);
    }

    void AddCursors()
    {
        for (int i = 0; i < StdCursorNames.Count(); ++i) {
            const std::string name = StdCursorNames.GetName(i).ToStdString();
            // The hot spot stands behind the name.
            const auto found = std::find_if(cursors_.begin(), cursors_.end(), [&name](const auto& cursor) {
                // The blank is part of the comparison, so a name doesn't match a longer one that
                // merely begins with it.
                return cursor.first.compare(0, name.size() + 1, name + ' ') == 0;
            });
            if (found == cursors_.end())
                throw std::runtime_error("no pointer \"" + name + '"');
            // From a key such as "arrow 3,2" this leaves "3,2", which gives 3 for hotx and 2 for
            // hoty below.
            const std::string spot = found->first.substr(name.size() + 1);
            YBitmap picture(32, 32);
            picture.Fill({});
            // Without a scale, a point is a pixel. The edge in ink goes one pixel beyond the
            // strokes, which keeps a light pointer visible on a light ground.
            DrawSign(picture, found->second, {.width = 2, .color = YColor(0xF6, 0xF4, 0xEC), .edge = colors_.ink});
            YXMLItem& item =
                package_.Add("resource", YString::FromUTF8("cursor" + name), picture, PackageWriter::Rows::FromTop);
            item.SetAttribute("hotx", YString::FromUTF8(spot.substr(0, spot.find(','))));
            item.SetAttribute("hoty", YString::FromUTF8(spot.substr(spot.find(',') + 1)));
            item.SetAttributeInt("minalpha", 128);
        }
    }

    Texts icons_;
    Texts cursors_;
    // Names and values from the lines with '='; colours and the $ names in attributes are looked
    // up here.
    Texts values_;
    LookColors colors_;
    // Also the list of names that elements may use, so it has to be filled before they are read.
    std::map<std::string, YBitmap> pictures_;
    // For each picture, the attributes that its images receive.
    std::map<std::string, Texts> pictureKeys_;
    // Its index is the tree of elements, which the constructor fills before any picture is added.
    PackageWriter package_{"style", PackageWriter::Form::Compressed};
};

} // namespace

int main(int argumentCount, char** arguments)
try {
    if (argumentCount != 4)
        throw std::runtime_error("make_styles LOOK FONTS FOLDER");
    const std::filesystem::path look = arguments[1];
    const std::filesystem::path folder = arguments[3];
    Theme silver(look, nullptr);
    silver.AddPictures();
    // Saved before the fonts are added. The same theme then gets them and is written again as
    // ystyle.yrf, so the two files differ in the fonts alone.
    silver.Save(folder / "Silver.yrf");
    silver.AddFonts(arguments[2]);
    silver.Save(folder / "ystyle.yrf");
    // A theme of its own, read from the start, since the changes must be known before colours and
    // pictures are made.
    Theme plain(look, "default.txt");
    plain.AddPictures();
    plain.Save(folder / "Default.yrf");
    return 0;
} catch (const YException& exception) {
    // Any error ends the run with its message and 1. Files saved before it stay in the folder.
    std::cerr << exception.message.ToStdString() << '\n';
    return 1;
} catch (const std::exception& exception) {
    std::cerr << exception.what() << '\n';
    return 1;
}
