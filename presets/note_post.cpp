/*
 * Posts a note as form fields over HTTP and turns the server's answer into success or an
 * exception. An empty answer means that the note was taken; other text is the reason why not and
 * becomes the message. The step counter moves on as the work proceeds, for whoever shows the
 * progress.
 */
#include "presets/note_post.h"

#include "core/date_time.h"
#include "core/exception.h"
#include "core/format.h"
#include "core/maker.h"
#include "streams/hash_stream.h"
#include "streams/http_stream.h"

#include <string>

namespace {

constexpr size_t LongestAnswer = 1000;

YString Sign(const YNote& note)
{
    // The order check, subject, email is part of the signature: the server has to join them in the
    // same way to get the same digest.
    const YSharedBufferPtr bytes = (note.check + note.subject + note.email).ToNarrow(false);
    YMD5Stream digest;
    digest.Write(bytes.Data(), bytes.Size());
    digest.Finish();
    return digest.GetDigestHex();
}

YHTTPStream::Fields MakeFields(const YNote& note)
{
    YHTTPStream::Fields fields;
    const auto add = [&fields](const char* name, const YString& value) {
        fields.Add(std::make_unique<YAttribute>(name, value));
    };
    add("email", note.email);
    add("text", note.text);
    add("subject", note.subject);
    add("hash", Sign(note));
    if (!note.attachmentName.IsEmpty()) {
        add("attachementname", note.attachmentName);
        add(note.isAttachmentHex ? "attachementhex" : "attachement", note.attachment);
    }
    return fields;
}

// No more than people would read.
YString ReadAnswer(YStream& stream)
{
    std::string answer(LongestAnswer, 0);
    size_t length = 0;
    while (length < answer.size()) {
        // One read may bring less than was asked for, so it goes on until the end, an error or a
        // full buffer.
        const int count = stream.Read(answer.data() + length, static_cast<int>(answer.size() - length));
        if (count <= 0)
            break;
        length += static_cast<size_t>(count);
    }
    return YString::FromUTF8(answer.substr(0, length));
}

} // namespace

YString MakeFormHash()
{
    return YString::FromInteger(YDateTime::NowUTC().year * NoteCheckConstant);
}

void PostNoteForm(const YNote& note, YShared<int>& step)
{
    const YHTTPStream::URL server = YHTTPStream::SplitURL(note.address);
    YHTTPStream stream;
    stream.Open(server.host, server.path, MakeFields(note), server.port);
    step = 1;
    if (!stream.SendRequest())
        throw YException(Format(Translate("The server did not accept the message: {0} {1}."), stream.GetStatus(),
                                stream.GetReason()));
    const YString answer = ReadAnswer(stream);
    // Set before the answer is judged, so the steps are complete for a refused note, too.
    step = NotePostSteps;
    if (answer.IsEmpty())
        return;
    // A network that wants people to sign in first answers with a page of its own.
    if (answer.Find('<') >= 0)
        throw YException(Translate("Couldn't connect to Arbenlo server. Please check your internet connection."));
    throw YException(answer);
}
