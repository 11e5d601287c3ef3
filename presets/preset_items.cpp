/*
 * Makes the entries that show a presets document, a tree of folders and a list of presets, and
 * asks for the name of a new preset. The entries refer to elements of the document and don't own
 * them, so the document must outlive them. After another reading, BuildTree makes a new tree, and
 * TakeStates then carries over what was open in the old one.
 */
#include "presets/preset_items.h"

#include "core/exception.h"
#include "core/format.h"
#include "plugin/plugin_presets.h"
#include "streams/xml_item.h"
#include "widgets/dialog_link.h"

namespace {

// What people type is shown as it is.
YContentData MakeLabel(const YString& text)
{
    YContentData label;
    label.SetText(text);
    label.textFlags = YTextLayout::OneLine;
    label.alignment = YAlignment::Left;
    return label;
}

YContentData MakeFolderLabel(const YXMLItem& folder)
{
    if (folder.GetParent())
        return MakeLabel(folder.GetAttribute("Name"));
    YContentData label = MakeLabel(Translate("Default"));
    label.font = YStdFont::Italic;
    return label;
}

} // namespace

YPresetFolder::YPresetFolder(YXMLItem& element) : YTreeControlItem(MakeFolderLabel(element)), element(element)
{
}

std::unique_ptr<YPresetFolder> YPresetFolder::BuildTree(YXMLItem& root)
{
    auto folder = std::make_unique<YPresetFolder>(root);
    folder->AddSubfolders();
    return folder;
}

// Each folder learns its depth when it is added, so it comes before what it holds.
void YPresetFolder::AddSubfolders()
{
    YXMLItem::Iterator folders(element, "Directory");
    while (YXMLItem* const folder = folders.Next())
        Append<YPresetFolder>(*folder).AddSubfolders();
}

void YPresetFolder::TakeStates(const YPresetFolder& other)
{
    isOpen = other.isOpen;
    const Children& children = GetKnownChildren();
    const Children& others = other.GetKnownChildren();
    size_t next = 0;
    for (size_t i = 0; i < children.size(); ++i) {
        // With as many as before, one may have another name; otherwise some have come or gone.
        size_t match = children.size() == others.size() ? i : next;
        // next moves on only after a match. From A, B, C to A, C, the search for C starts at B and
        // ends at C; from A, B to A, X, B, X finds nothing and B still finds B. This needs the
        // folders to keep their order.
        while (match < others.size() && children.size() != others.size() &&
               others[match]->GetText() != children[i]->GetText())
            ++match;
        if (match == others.size())
            continue;
        static_cast<YPresetFolder&>(*children[i]).TakeStates(static_cast<const YPresetFolder&>(*others[match]));
        next = match + 1;
    }
}

YPresetFolder* YPresetFolder::Find(const YXMLItem& folder)
{
    // Elements are compared by address, so a folder from another reading is not found.
    if (&element == &folder)
        return this;
    for (const auto& child : GetKnownChildren()) {
        if (YPresetFolder* const found = static_cast<YPresetFolder&>(*child).Find(folder))
            return found;
    }
    return nullptr;
}

std::unique_ptr<YPresetListItem> YPresetListItem::Create(const YPresetTarget& target, const YXMLItem& preset)
{
    auto item = std::make_unique<YPresetListItem>(preset);
    if (target.HasNamedPresets()) {
        if (!preset.HasAttribute("name"))
            return nullptr;
        item->content = MakeLabel(target.GetPresetCaption(preset));
        return item;
    }
    if (!Guarded("YPresetTarget::DrawPresetPicture", false,
                 [&] { return target.DrawPresetPicture(preset, item->picture_); }))
        return nullptr;
    // The label points to the picture within the item, so the item has to stay as long as its
    // label is drawn.
    item->content.MakeUnique().image = &item->picture_;
    return item;
}

std::optional<YString> EnterPresetName(YControl& owner, int number)
{
    const YControlWatch control = &owner;
    std::optional<YString> name = Translate("Preset ") + YString::FromInteger(number);
    // The owner may go while the dialog is open, so control is asked before owner is used again.
    // An empty name opens the dialog once more.
    do
        name = DialogLink.enterText(owner, Translate("Enter name of the new preset"), *name);
    while (control && name && name->IsEmpty());
    return control ? name : std::nullopt;
}
