/*
 * Exchanges presets with a server: fetches what is new since the last index, offers the person's
 * own named presets, and merges the result into the presets file. Run works on a copy of the file
 * while it talks to the server and takes the file for changing only at the end. Presets stored in
 * between are therefore kept and recognised by comparing their compressed text. The root's index
 * says where the next exchange goes on, and its time says when one is due.
 */
#include "presets/preset_exchange.h"

#include "core/date_time.h"
#include "core/exception.h"
#include "core/format.h"
#include "core/thread.h"
#include "plugin/settings_files.h"
#include "presets/preset_file.h"
#include "streams/hex_stream.h"
#include "streams/http_stream.h"

#include <algorithm>
#include <atomic>
#include <string>
#include <unordered_set>

namespace {

// At the root, the first index that is still to be fetched. At a preset, the number it was
// received with, or 0 once it has been offered from here.
constexpr const char* Index = "ExchangeIndex";
constexpr const char* LastTime = "LastOnlineExchange";
constexpr int64_t SecondsPerDay = 86400;

std::atomic<bool> IsUnderWay = false;

// Lets one exchange run at a time in this process. The exchange answers the former value, so only
// the first caller sees false and owns the turn; the others must not clear the flag when they
// leave.
class Turn {
public:
    Turn() : isOurs(!IsUnderWay.exchange(true)) {}
    ~Turn()
    {
        if (isOurs)
            IsUnderWay = false;
    }
    Turn(const Turn&) = delete;
    Turn& operator=(const Turn&) = delete;

    const bool isOurs;
};

[[noreturn]] void ThrowNoAccess()
{
    throw YException(Translate("Could not access the preset exchange server."));
}

YHTTPStream::Fields MakeFields(const YString& ownerName, const char* command)
{
    YHTTPStream::Fields fields;
    fields.Add(std::make_unique<YAttribute>("id", ownerName));
    fields.Add(std::make_unique<YAttribute>("cmd", command));
    return fields;
}

// Answers an empty item when the server refuses the request, which Run treats like a failed
// connection.
YXMLItem Receive(const YPresetExchange& exchange, YShared<int>& step)
{
    const YHTTPStream::URL server = YHTTPStream::SplitURL(exchange.address);
    YHTTPStream stream;
    stream.Open(server.host, server.path, MakeFields(exchange.ownerName, "receive"), server.port);
    step = 1;
    YXMLItem received;
    if (!stream.SendRequest())
        return received;
    YMemoryStream bytes;
    YHexaStream(stream).CopyTo(bytes);
    // The copying left the position at the end; loading has to start at the beginning.
    bytes.Seek(0, YStream::FromBeginning);
    if (received.LoadMaybeCompressed(bytes) == YXMLItem::Extent::Beginning) // what is missing would count as known
        ThrowNoAccess();
    return received;
}

// Whatever goes wrong ends in the same exception: a broken connection, a refused request, which
// leaves the answer empty, or any answer but OK.
void Send(const YPresetExchange& exchange, const YXMLItem& offer)
{
    YMemoryStream bytes;
    offer.SaveCompressed(bytes);
    YHTTPStream::Fields fields = MakeFields(exchange.ownerName, "send");
    fields.Add(std::make_unique<YAttribute>("data", bytes.ReadAllAsHex(true)));
    const YHTTPStream::URL server = YHTTPStream::SplitURL(exchange.address);
    YHTTPStream stream;
    stream.Open(server.host, server.path, fields, server.port);
    YString answer;
    try {
        if (stream.SendRequest())
            answer = stream.ReadLineString();
    } catch (const YException&) {
        ThrowNoAccess();
    }
    answer.Trim();
    if (YString::CompareNoCase(answer, "OK") != 0)
        ThrowNoAccess();
}

// A server may count in milliseconds. What has more digits than that is no index: a sum or a file would lose it.
std::optional<int64_t> ReadIndex(const YXMLItem& item)
{
    constexpr int MostDigits = 15;
    const YString text = item.GetAttribute(Index);
    if (text.IsEmpty() || text.Length() > MostDigits)
        return std::nullopt;
    return text.ToInteger();
}

// Leaves what is new since the index, and answers the highest one. What has no name can't be offered to anybody.
int64_t TakeNewPresets(YXMLItem& folder, int64_t since)
{
    // Each item is taken out and goes back only if it is new; a folder goes back when something in
    // it is left. Items that are dropped still count for the highest index, so they aren't looked
    // at again next time.
    int64_t highest = 0;
    for (std::unique_ptr<YXMLItem>& item : TakeItems(folder)) {
        bool isNew = false;
        if (YString::CompareNoCase(item->GetName(), "Directory") == 0) {
            highest = std::max(highest, TakeNewPresets(*item, since));
            isNew = item->GetSubItemCount() > 0;
        } else if (YString::CompareNoCase(item->GetName(), "preset") == 0) {
            // Without a readable index a preset gets -1, which is below any start and so isn't
            // taken.
            const int64_t index = ReadIndex(*item).value_or(-1);
            highest = std::max(highest, index);
            isNew = index >= since && item->HasAttribute("name") && !IsPresetTooLarge(*item);
        }
        if (isNew)
            folder.AddSubItem(std::move(item));
    }
    return highest;
}

// Those with a name of the person's own that were never offered before.
bool IsOffered(const YXMLItem& preset)
{
    const YString name = preset.GetAttribute("name");
    // "Warm Bass" is offered, "Preset 3" is not. Any index, even 0, rules a preset out.
    return !preset.HasAttribute(Index) && !name.IsEmpty() && name.FindNoCase("preset") < 0;
}

// Answers whether there is anything. Names of other folders are nobody's business.
bool AddOffered(const YXMLItem& folder, YXMLItem& offer)
{
    YXMLItem::Iterator preset(folder, "preset");
    while (const YXMLItem* item = preset.Next()) {
        if (IsOffered(*item))
            offer.AddSubItem(std::make_unique<YXMLItem>(*item));
    }
    YXMLItem::Iterator subfolder(folder, "Directory");
    while (const YXMLItem* item = subfolder.Next()) {
        // The copy starts without contents and is added only if something below it is offered, so
        // no empty folders are sent.
        auto copy = std::make_unique<YXMLItem>(item->GetName());
        copy->SetAttribute("Name", item->GetAttribute("Name"));
        if (AddOffered(*item, *copy))
            offer.AddSubItem(std::move(copy));
    }
    return offer.GetSubItemCount() > 0;
}

// What was in the file when it was read won't be offered again; what was stored meanwhile will.
void MarkAsOffered(YXMLItem& root, const YXMLItem& whenRead)
{
    CompressPresets(root);
    // A multiset, because equal presets may occur more than once. If two were read and a third
    // equal one was stored meanwhile, two are marked and the third remains to be offered.
    std::unordered_multiset<std::string> known;
    YPresetItems presets;
    CollectPresetItems(whenRead, presets);
    for (const YXMLItem* preset : presets) {
        // Both sides are compressed before they are compared as text; otherwise the same preset
        // could look different.
        if (!preset->HasAttribute(Index))
            known.insert(preset->SaveToString().ToStdString());
    }
    presets.Clear();
    CollectPresetItems(root, presets);
    for (YXMLItem* preset : presets) {
        const auto found = preset->HasAttribute(Index) ? known.end() : known.find(preset->SaveToString().ToStdString());
        if (found == known.end())
            continue;
        known.erase(found);
        preset->SetAttribute(Index, "0");
    }
}

} // namespace

std::optional<int> YPresetExchange::Run(YShared<int>& step) const
{
    const Turn turn;
    if (!turn.isOurs)
        return std::nullopt;
    const YString rootName = ownerName + "presets";
    const YString now = YDateTime::Now().ToString();
    YXMLItem ours = LoadSettingsFile(filePath, rootName);
    CompressPresets(ours); // as they will be found again

    YXMLItem received;
    try {
        received = Receive(*this, step);
    } catch (const YException&) {
        received.Clear();
    }
    // Stands for a failed request as well as for an empty answer. A server with nothing new still
    // has to send at least an attribute.
    if (received.GetAttributes().Count() == 0 && received.GetSubItemCount() == 0) {
        if (!YThread::MustStop()) { // then it wasn't the server's fault
            // The time is noted although nothing came, so that the next attempt waits for its
            // turn. After a stop it isn't noted, and the exchange remains due.
            ChangePresetsFile(filePath, rootName, [&](YXMLItem& root) {
                root.SetAttribute(LastTime, now);
                return true;
            });
        }
        ThrowNoAccess();
    }
    step = 2;
    // One above the highest index received: after 41 the root stores 42, and next time 41 is left
    // out and 42 is taken.
    const int64_t newIndex = TakeNewPresets(received, ReadIndex(ours).value_or(0)) + 1;
    CompressPresets(received); // not while others wait for the file
    step = 3;
    YXMLItem offer(ours.GetName());
    offer.SetAttribute(LastTime, now);
    if (ours.HasAttribute(Index))
        offer.SetAttribute(Index, ours.GetCachedAttribute());
    const bool hasOffer = AddOffered(ours, offer);
    step = 4;
    // Before the file is changed: if this throws, index and time stay as they were, and the next
    // exchange fetches and offers the same again.
    if (hasOffer)
        Send(*this, offer);

    int added = 0;
    // The root is read anew here and may hold more than ours does, so marks and received presets
    // go into this one.
    ChangePresetsFile(filePath, rootName, [&](YXMLItem& root) {
        if (hasOffer)
            MarkAsOffered(root, ours);
        added = MergePresetTrees(root, received, newIndex);
        root.SetAttribute(LastTime, now);
        root.SetAttributeInt(Index, newIndex);
        return true;
    });
    step = StepCount;
    return added;
}

bool IsPresetExchangeDue(const YXMLItem& root, int days)
{
    const YString last = root.GetAttribute(LastTime);
    if (last.Find(' ') < 0) // never, or unreadable
        return true;
    const auto passed = YDateTime::Now().ToSeconds() - ParseDateTime(last).ToSeconds();
    // With 7 days it is due after more than 604800 seconds. A time in the future gives a negative
    // difference and is due at once, or a wrong clock could put off the exchange for years.
    return passed < 0 || passed > days * SecondsPerDay; // the clock may have been wrong
}
