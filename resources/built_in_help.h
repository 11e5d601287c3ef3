#pragma once

#include "core/string.h"

// The help texts that lie inside the library, by the names of their files; empty: there is none.
YString GetBuiltInHelp(const YString& name);
