/*
 * Builds a web page about a control and what lies in it, and saves pictures of its window.
 * GenerateDocumentation lets Manual grow the page in one string: fixed pieces first, then a walk
 * down the tree of controls, then further pieces, and for an editor the types of controls that the
 * walk has gathered. Help markup goes through TitleReader for headings and ConvertSTMLToHTML for
 * the text, while screenshots become base64 inside the page.
 */
#include "richtext/documentation.h"

#include "core/data_folder.h"
#include "core/file.h"
#include "core/format.h"
#include "core/path.h"
#include "core/sorted_names.h"
#include "gui/caption_button.h"
#include "gui/control.h"
#include "gui/control_style.h"
#include "gui/forced_cursor.h"
#include "gui/style_drawer.h"
#include "gui/window_descriptor.h"
#include "platform/folders.h"
#include "platform/system_error.h"
#include "richtext/html.h"
#include "streams/markup_parser.h"
#include "streams/memory_stream.h"
#include "streams/replacing_file.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <optional>
#include <string>

namespace {

// Compared with the longer side: a panel of 300 by 4 can still be a section, one of 6 by 6 can't.
constexpr int LeastSectionSize = 8;
constexpr int LongestName = 56;

std::string EncodeBase64(const uint8_t* data, int64_t size)
{
    constexpr char Digits[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string text;
    text.reserve(static_cast<size_t>(size) * 4 / 3 + 4);
    for (int64_t i = 0; i < size; i += 3) {
        uint32_t bits = 0;
        for (int64_t k = i; k < i + 3; ++k)
            bits = bits << 8 | (k < size ? data[k] : 0);
        // Three bytes give four digits of six bits, and digits without a source byte become
        // padding. A single byte 0x41 gives the bits 0x410000, so the digits 16 and 16 and then
        // padding: QQ==.
        for (int k = 0; k < 4; ++k)
            text += i + k > size ? '=' : Digits[bits >> (18 - 6 * k) & 63];
    }
    return text;
}

// As an element of the page; nothing for an empty one.
std::string MakePicture(const YBitmap& bitmap, const char* style = "")
{
    if (bitmap.IsEmpty())
        return {};
    YBitmap opaque = bitmap;
    opaque.SetAlpha(255);
    YMemoryStream file;
    opaque.SavePNG(file);
    // Saving leaves the position behind the last byte, while the encoder needs the data from the
    // first one.
    file.Seek(0, YStream::FromBeginning);
    return std::string("<img") + style + " alt=\"\" src=\"data:image/png;base64," +
           EncodeBase64(file.GetCurrentData(), file.GetSize()) + "\" />";
}

// What stands between the first <name> and its end, without fonts and colours.
class TitleReader final : private YMLParser {
public:
    static YString Read(const YString& help, const YString& icon)
    {
        TitleReader reader(icon);
        YMLInput input(help);
        Guarded("Title", [&] { reader.Parse(input); });
        return reader.title_;
    }

private:
    explicit TitleReader(const YString& icon) : icon_(icon) {}

    bool OnElement(const YString& name, YAttributeList& attributes, bool closing) override
    {
        if (YString::CompareNoCase(name, "name") == 0)
            isInside_ = !closing;
        else if (isInside_ && YString::CompareNoCase(name, "img") == 0 && FindSortedByName(attributes, "icon") >= 0)
            title_ += icon_;
        // Turns true once a name has been closed with something in the title. An empty name leaves
        // it false, so a later one can still give the title.
        return !isInside_ && !title_.IsEmpty();
    }
    bool OnText(const YString& text) override
    {
        // Text is encoded but the icon is added as it is, so the result is HTML and must not be
        // encoded again.
        if (isInside_)
            title_ += EncodeEntities(text);
        return false;
    }

    const YString icon_;
    YString title_;
    bool isInside_ = false;
};

YControl& GetEditor(const YControl& control)
{
    return static_cast<YControl&>(control.GetWindow().GetDescriptor()->GetEditor()->GetRoot());
}

// The page, as it grows.
class Manual {
public:
    explicit Manual(YControl& top) : top_(top), isEditor_(&GetEditor(top) == &top.GetWindow()) {}

    // Meant for one call per object: the page is started anew, but types from an earlier walk
    // would stay. The reference answered lives as long as the object.
    const std::string& Write()
    {
        // Bring the window up to date first, as the screenshots below are to show its current
        // state.
        top_.UpdateWindowNow();
        html_ = "<!DOCTYPE html>\n<html lang=\"en\">\n<head>\n<meta charset=\"utf-8\" />\n"
                "<meta name=\"viewport\" content=\"width=device-width\" />\n<title>";
        html_ += EncodeEntities(GetEditor(top_).GetID()).ToStdString() + "</title>\n";
        AddPiece("DTAGS");
        html_ += "<style>\n";
        AddPiece("styles");
        html_ += "</style>\n</head>\n<body>\n";
        AddPiece("GENDOC_INTRO");
        AddPiece("DBEGIN");
        if (isEditor_ && !top_.GetParent())
            AddPiece("DBEGINMAIN");
        AddControl(top_);
        html_ += "\n\n";
        for (const YString& name : GetDataFolderNames().documentationInputs)
            AddPiece(name);
        for (int i = 1; i <= 9; ++i)
            AddPiece(Format("GENDOC_{0}", i));
        // Must follow AddControl, which fills the types on its way.
        if (isEditor_)
            AddTypes();
        AddPiece("DEND");
        AddPiece("GENDOC_OUTRO");
        html_ += "</body>\n</html>\n";
        return html_;
    }

private:
    void AddPiece(const YString& name)
    {
        const YString text = LoadDocumentation(name);
        if (!text.IsEmpty())
            html_ += text.ToStdString() + "\n";
    }

    // Depth first: a control's own help, the hints of its caption, its type, then its visible
    // children. A control that isn't documented leaves out its own help, yet its children are
    // still visited.
    void AddControl(YControl& control)
    {
        YXMLItem record;
        control.WriteHelpInfo(record);
        // GetCachedAttribute goes with the HasAttribute just before it, so no other query may come
        // between them.
        const auto get = [&record](const char* name) {
            return record.HasAttribute(name) ? record.GetCachedAttribute() : YString();
        };
        if (control.isDocumented)
            AddHelp(control, get("info"));
        if (control.GetCaptionType() != YCaptionType::None) {
            for (const YHintSource* const item : control.GetHintSources()) {
                if (item->IsVisible() && !item->GetHelpText().IsEmpty())
                    AddEntry(item->GetHelpText(), MakePicture(TakePicture(control, *item)));
            }
        }
        // The first control met of a type supplies picture and description for the whole type.
        if (const YString type = get("controlname"); isEditor_ && !type.IsEmpty() && !types_.contains(type))
            types_[type] = DescribeType(control, record, type, get("control"));

        for (YControl* const child : control.GetChildren()) {
            if (child->IsVisible() && child->GetControlType() != YControlType::CaptionButton)
                AddControl(*child);
        }
    }

    // Containers that are large enough become sections with a heading and a picture. Other
    // controls become entries, and only when they have help.
    void AddHelp(YControl& control, const YString& help)
    {
        const YControlType type = control.GetControlType();
        const YSize size = control.GetEffectiveSize();
        const bool isSection = (type == YControlType::Window || type == YControlType::Panel ||
                                type == YControlType::Control || control.isContainer) &&
                               std::max(size.width, size.height) >= LeastSectionSize;
        if (!isSection) {
            if (!help.IsEmpty())
                AddEntry(help, MakePicture(control.SaveScreenshot()));
            return;
        }
        // A container with neither title nor help adds nothing, but AddControl still goes on to
        // its children.
        const std::string title = GetSectionTitle(control, help).ToStdString();
        if (title.empty() && help.IsEmpty())
            return;
        const char* const heading = type == YControlType::Window ? "h1" : "h2";
        html_ += std::string("\n\n<") + heading + ">" + title + "</" + heading + ">\n" +
                 MakePicture(control.SaveScreenshot(), " class=\"section\"") + "\n";
        AddText(help);
    }

    // The editor itself goes by its ID. For others the first that isn't empty wins: the title
    // inside the help, the caption, then the ID if there is no parent. An inner control may end up
    // without a title.
    YString GetSectionTitle(const YControl& control, const YString& help) const
    {
        if (&control == &GetEditor(control))
            return EncodeEntities(control.GetID());
        const YString title = TitleReader::Read(help, "");
        if (!title.IsEmpty())
            return title;
        if (control.GetCaptionType() != YCaptionType::None && !control.GetCaption().IsEmpty())
            return EncodeEntities(control.GetCaption());
        return control.GetParent() ? YString() : EncodeEntities(control.GetID());
    }

    // Its picture stands in the place of the icon that the title names, else before the title.
    void AddEntry(const YString& help, const std::string& picture)
    {
        const YString icon = YString::FromUTF8(picture);
        const std::string title = TitleReader::Read(help, icon).ToStdString();
        // Angle brackets in the text of a title are encoded, so this finds the tag only where the
        // icon was put in. Without a picture there is nothing to set before the title either.
        const bool hasPicture = picture.empty() || title.find("<img") != std::string::npos;
        html_ += "\n\n<h3>" + (hasPicture ? "" : picture + "\n") + title + "</h3>";
        AddText(help);
    }

    void AddText(const YString& help)
    {
        if (!help.IsEmpty())
            html_ += "\n<div>\n" + ConvertSTMLToHTML(help).ToStdString() + "\n</div>";
    }

    // Prefers the button that the style answers for the item, else paints the content of a caption
    // button on a dark ground. Other items give an empty bitmap, which MakePicture turns into
    // nothing.
    static YBitmap TakePicture(const YControl& control, const YHintSource& item)
    {
        if (const YControl* const button = control.GetStyle().GetCaptionItemButton(control, item))
            return button->SaveScreenshot();
        const auto* const caption = dynamic_cast<const YCaptionButton*>(&item);
        if (!caption)
            return {};
        const YSize size = caption->content->Measure(*control.CreateDrawer());
        YBitmap picture(size.width, size.height);
        picture.Fill(control.GetColor(YStdColor::Dark));
        YDrawerUsingStyle drawer(control, control.GetStyle(), &picture);
        caption->content->Paint(drawer, picture.GetBounds());
        return picture;
    }

    // --- How the types of controls are used

    static std::string DescribeType(const YControl& control, const YXMLItem& record, const YString& name,
                                    const YString& description)
    {
        std::string html = "<h2>" + EncodeEntities(name).ToStdString() + "</h2>\n\n" +
                           MakePicture(control.SaveScreenshot(), " class=\"section\"") +
                           "\n\n<div class=\"controltypeinfo\">" + ConvertSTMLToHTML(description).ToStdString() +
                           "</div>\n\n";
        std::string lines;
        for (int i = 0; i < record.GetSubItemCount(); ++i) {
            if (const YXMLItem& item = record.GetSubItem(i); item.GetName() == "controlitem")
                lines += "<li>" + ConvertSTMLToHTML(item.GetText()).ToStdString() + "</li>\n";
        }
        return lines.empty() ? html : html + "<ul>" + lines + "</ul>";
    }

    void AddTypes()
    {
        html_ += "\n\n\n\n<br /><h1>Control specification</h1><br />\n\n";
        html_ += "<p>Here we will discuss the general properties of all application controls. Controls of one type are "
                 "used in the same way everywhere, so it is enough to read this once. Point at any control and press "
                 "F1 to see what it does and how it is used.</p>\n";
        for (const auto& [name, html] : types_)
            html_ += html + "\n\n\n";
    }

    // Types whose names differ just in case count as one, and AddTypes lists them in this order.
    struct ByName {
        bool operator()(const YString& a, const YString& b) const { return YString::CompareNoCase(a, b) < 0; }
    };

    YControl& top_;
    const bool isEditor_; // not one of its dialogs
    std::string html_;
    std::map<YString, std::string, ByName> types_;
};

} // namespace

void GenerateDocumentation(YControl& control, const YString& path)
{
    const YForcedCursor busy(YStdCursor::Wait);
    Manual manual(control);
    // Refers to a string inside manual, which must therefore live until the file is written.
    const std::string& html = manual.Write();
    // Opened once the page is complete, so a failure while it is built comes before the file is
    // touched. Commit then puts the new page in place.
    YReplacingFile file(path);
    file.Write(html.data(), static_cast<int>(html.size()));
    file.Commit();
}

void SaveEditorScreenshot(YControl& control)
{
    const YForcedCursor busy(YStdCursor::Wait);
    control.UpdateWindowNow();
    // The picture belongs to the window, so the whole window is saved, whichever control in it was
    // given.
    YBitmap picture = control.GetWindow().GetDescriptor()->picture;
    picture.SetAlpha(255);

    const std::optional<YString> folder = platform::GetUserFolder("XDG_PICTURES_DIR", "Pictures");
    if (!folder)
        ThrowSystemFailure(Translate("Could not retrieve system path."));
    YFile::CreatePath(*folder);
    const YString name = CombinePaths(*folder, GetDocumentationName(GetEditor(control)));
    YString path;
    int number = 0;
    // Counts up from 0 to the first name that isn't taken, so a number freed by deleting a picture
    // is used again.
    do {
        path = name + YString::FromInteger(number++, 10, 2, '0') + ".png";
    } while (PathExists(path));
    picture.SavePNGFile(path);
}

YString GetDocumentationName(const YControl& control)
{
    YString name = control.GetID();
    name.ReplaceAll("Arbenlo ", "");
    // A slash would be read as the start of another folder in the path.
    name.ReplaceCharacter('/', "");
    // Cut last, so that the removed parts don't count towards the length.
    return name.Mid(0, LongestName);
}
