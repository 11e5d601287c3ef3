#!/usr/bin/env python3
"""Writes core/code_pages.inc: the upper half of every single-byte code page."""
import pathlib
import struct
import zlib

CODECS = ["koi8_r", "koi8_u", *(f"iso8859_{part}" for part in (2, 3, 4, 5, 6, 7, 8, 9, 10, 13, 14, 16)),
          "cp850", "cp874", "cp866", *(f"cp{page}" for page in range(1250, 1259)), "mac_roman", "hp_roman8"]
UNDEFINED = 0xFFFD
# Where documents in the field differ from Python's tables.
DIFFERENCES = {
    "iso8859_7": {0xA4: UNDEFINED, 0xA5: UNDEFINED, 0xAA: UNDEFINED},
    "iso8859_8": {0xAF: 0x203E, 0xFD: UNDEFINED, 0xFE: UNDEFINED},
    "hp_roman8": {byte: UNDEFINED for byte in range(0x80, 0xA0)},
}


def character(codec, byte):
    different = DIFFERENCES.get(codec, {}).get(byte)
    return different or ord(bytes([byte]).decode(codec, "replace"))


pages = {codec: [character(codec, byte) for byte in range(0x80, 0x100)] for codec in CODECS}
words = [word for page in pages.values() for word in page]
checksum = zlib.crc32(struct.pack(f"<{len(words)}H", *words))
assert (words.count(UNDEFINED), checksum) == (239, 0x59064F42), (words.count(UNDEFINED), f"{checksum:08X}")

lines = ["// Written by tools/code_pages.py."]
for codec, page in pages.items():
    lines.append(f"{{ // {codec}")
    for start in range(0, 128, 16):
        lines.append("    " + " ".join(f"0x{word:04X}," for word in page[start:start + 16]))
    lines.append("},")
path = pathlib.Path(__file__).parent.parent / "core" / "code_pages.inc"
path.write_text("\n".join(lines) + "\n")
