#pragma once

#include "core/exception.h"

#include <string>

// What the body throws, as "256 Could not load a line from stream.", or "nothing".
template<class Body>
std::string FailureOf(Body&& body)
{
    try {
        body();
    } catch (const YException& exception) {
        return std::to_string(exception.code) + " " + exception.message.ToStdString();
    }
    return "nothing";
}
