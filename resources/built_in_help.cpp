/*
 * Compares the name with the entries of a compiled-in table, front to back, and returns the first
 * match.
 */
#include "resources/built_in_help.h"

namespace {

constexpr struct {
    const char* name;
    const char* text;
} Pieces[] = {
#include "built_in_help.inc"
};

} // namespace

YString GetBuiltInHelp(const YString& name)
{
    for (const auto& piece : Pieces) {
        if (name == piece.name)
            return piece.text;
    }
    return {};
}
