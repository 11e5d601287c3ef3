/*
 * Finds what tells the owner of a preset without unpacking all of it. HeadParser takes the first
 * element and at most the opening of one inside from the first 4,096 bytes; GetPresetContent steps
 * in when these are not enough.
 */
#include "presets/preset_head.h"

#include "core/exception.h"
#include "plugin/settings_kind.h"
#include "presets/preset_file.h"
#include "streams/markup_parser.h"
#include "streams/memory_stream.h"
#include "streams/text_reader.h"

namespace {

constexpr int64_t HeadSize = 4096;

class HeadParser final : public YMLParser {
public:
    bool isComplete = false;
    YXMLItem head;

private:
    bool OnElement(const YString& name, YAttributeList& attributes, bool closing) override
    {
        // The first element leaves isComplete false because head has no name yet; a second one, or
        // a closing one, sets it and ends the parsing.
        isComplete = closing || !head.GetName().IsEmpty();
        if (closing)
            return true;
        YXMLItem& item = isComplete ? head.AddSubItem(name) : head;
        item.SetName(name);
        item.TakeAttributes(std::move(attributes));
        return isComplete;
    }
};

} // namespace

YXMLItem GetPresetHead(const YXMLItem& preset)
{
    if (!preset.HasAttribute("compressed"))
        return preset;
    HeadParser parser;
    try {
        YMemoryStream document;
        UnpackPreset(preset, HeadSize, document);
        document.Seek(0, YStream::FromBeginning);
        YTextReader reader(document, "utf-8");
        YMLInput input(reader);
        parser.Parse(input);
    } catch (const YException&) {
        // It ends within a tag, or is damaged: the whole tells.
    }
    const bool tells = parser.isComplete && GetSettingsKind(parser.head) != YSettingsKind::Unknown;
    return tells ? parser.head : GetPresetContent(preset);
}
