#pragma once

#include "core/buffer.h"
#include "core/string.h"

#include <cstdint>

class YMemoryStream;

namespace YClipboard {

enum Format : uint32_t { NarrowText = 1, Text = 13 };

uint32_t RegisterFormat(const YString& name);
// Empty data leave the clipboard as it is.
void SetData(uint32_t format, const YSharedBufferPtr& data);
void SetText(const YString& text);
void SetStream(uint32_t format, YMemoryStream& stream);

// These throw "No data present in clipboard.", and leave the target alone then.
void GetData(uint32_t format, YSharedBufferPtr& data);
YString GetText();
void GetStream(uint32_t format, YMemoryStream& stream);

} // namespace YClipboard
