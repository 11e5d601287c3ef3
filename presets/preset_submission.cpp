/*
 * Asks for a name, e-mail, website and notes, and builds a note that carries the target's current
 * settings as an XML attachment. SendPreset runs the dialog. WriteNote, which overrides that of
 * the base dialog, takes the settings from the target at the time it is called, adds what was
 * entered through FillAuthor and WriteText, and returns the finished note.
 */
#include "presets/preset_submission.h"

#include "core/date_time.h"
#include "core/format.h"
#include "gui/band_layouts.h"
#include "gui/grid_layout.h"
#include "plugin/plugin_presets.h"
#include "streams/memory_stream.h"
#include "widgets/dialog_buttons.h"
#include "widgets/edit.h"
#include "widgets/value_rows.h"

YNoteWindowWithAttachement::YNoteWindowWithAttachement(YControl* owner, YPresetTarget& plugin, const YString& address)
    : YNoteDialog(
          owner, "SendPreset", Translate("Submit preset"),
          Translate("If you click Ok, current settings will be sent to Arbenlo. We can then make it public in the next "
                    "version or even create a template from it. You can specify info about you, which may be seen by "
                    "all users of the preset. Creators of good presets may be also awarded by software for free.")),
      plugin_(plugin), address_(address)
{
    YDialogButtons::CreateOkCancel(*this);
    AddLayout<YLayoutOccupyBorder>(0, 8, 0, 8);
    AddLayout<YLayoutGrid>(2, 0);
    name_ = &AddField("name", "Name", "Not required");
    email_ = &AddField("email", "E-mail");
    website_ = &AddField("www", "Website", "Not required");
    notes_ = &AddField("note", "Notes", "Not required");
    name_->SetFocus();
}

YEdit& YNoteWindowWithAttachement::AddField(const char* name, const char* label, const char* placeholder)
{
    YEdit& field = Add<YEdit>(name, "", true);
    field.placeholder = Translate(placeholder);
    AddLabeledControl(*this, {Translate(label), YTextLayout::OneLine}, field);
    return field;
}

YString YNoteWindowWithAttachement::WriteText() const
{
    YString text = "TESTING PRESET\n";
    const auto add = [&text](const char* label, const YEdit& field) {
        // A blank field leaves out its label as well. With the name Ann alone, the text is the
        // heading and the line "Name: Ann".
        if (!field.GetText().IsEmpty())
            text += label + field.GetText() + "\n";
    };
    add("Name: ", *name_);
    add("E-mail: ", *email_);
    add("WWW: ", *website_);
    add("Notes: ", *notes_);
    return text;
}

void YNoteWindowWithAttachement::FillAuthor(YXMLItem& item) const
{
    const auto set = [&item](const char* attribute, const YEdit& field) {
        if (!field.GetText().IsEmpty())
            item.SetAttribute(attribute, field.GetText());
    };
    set("Name", *name_);
    set("Email", *email_);
    set("WWW", *website_);
    // Set even when blank, unlike the attributes above.
    item.SetText(notes_->GetText());
}

YNote YNoteWindowWithAttachement::WriteNote()
{
    YXMLItem root("TESTINGPRESET");
    YXMLItem& preset = root.AddSubItem("preset");
    plugin_.StorePresetData(preset);
    // Set after the settings were stored, so it prevails over a name that may have come with them.
    preset.SetAttribute("name", "TEST " + name_->GetText());
    FillAuthor(root.AddSubItem("AUTHOR"));
    YMemoryStream document;
    // The document goes through memory into hex text; isAttachmentHex below has to agree with
    // that.
    root.Save(document);
    return {.address = address_,
            .subject = YString("YCrestura (preset)").ToUpper(),
            .text = WriteText(),
            .email = email_->GetText(),
            .attachmentName = "YCresturapresets" + YDateTime::Now().ToString() + ".xml",
            .attachment = document.ReadAllAsHex(true),
            .isAttachmentHex = true};
}

void SendPreset(YPresetTarget& plugin, YControl& owner, const YString& address)
{
    // The dialog is a temporary that ends with this statement, and it refers to plugin: Execute
    // has to be through with both when it returns.
    YNoteWindowWithAttachement(&owner, plugin, address)
        .Execute(owner, Translate("Your preset has successfully been submitted."));
}
