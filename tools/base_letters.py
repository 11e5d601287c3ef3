#!/usr/bin/env python3
"""Writes core/base_letters.inc: every accented letter and the letter below its accents."""
import pathlib
import struct
import unicodedata
import zlib

EXCLUDED = [range(0xAC00, 0xD7A4), range(0x0344, 0x0345), range(0x1B00, 0x1B80)]


def pairs():
    for code in range(0xC0, 0x10000):
        if any(code in block for block in EXCLUDED):
            continue
        mapping = unicodedata.decomposition(chr(code))
        if mapping.startswith("<") or len(mapping.split()) < 2:
            continue
        yield code, ord(unicodedata.normalize("NFD", chr(code))[0])


table = list(pairs())
checksum = zlib.crc32(b"".join(struct.pack("<HH", *pair) for pair in table))
assert (len(table), checksum) == (988, 0x69CED85D), (len(table), f"{checksum:08X}")

lines = ["// Written by tools/base_letters.py."]
for start in range(0, len(table), 6):
    lines.append(" ".join(f"{{0x{ch:04X}, 0x{base:04X}}}," for ch, base in table[start:start + 6]))
path = pathlib.Path(__file__).parent.parent / "core" / "base_letters.inc"
path.write_text("\n".join(lines) + "\n")
