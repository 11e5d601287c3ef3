#include "core/clipboard.h"

#include "core/encoding.h"
#include "core/exception.h"
#include "core/format.h"
#include "platform/clipboard.h"
#include "streams/memory_stream.h"

namespace YClipboard {

uint32_t RegisterFormat(const YString& name)
{
    return platform::RegisterClipboardFormat(name);
}

void SetData(uint32_t format, const YSharedBufferPtr& data)
{
    if (data.Size() > 0)
        platform::SetClipboard(format, data);
}

void SetText(const YString& text)
{
    SetData(Text, text.ToWide(true));
}

void SetStream(uint32_t format, YMemoryStream& stream)
{
    stream.Compact();
    SetData(format, stream.GetSharedBuffer());
}

void GetData(uint32_t format, YSharedBufferPtr& data)
{
    if (!platform::GetClipboard(format, data))
        throw YException(Translate("No data present in clipboard."));
}

YString GetText()
{
    YSharedBufferPtr data;
    if (platform::GetClipboard(Text, data))
        return YEncoding::GetCodec("utf-16").Decode(data.Bytes());
    GetData(NarrowText, data);
    return YString::InitFromBytes(data.Bytes());
}

void GetStream(uint32_t format, YMemoryStream& stream)
{
    YSharedBufferPtr data;
    GetData(format, data);
    stream.AttachSharedBuffer(data);
}

} // namespace YClipboard
