#pragma once

#include "values/value.h"

#include <memory>

// The value that an element of a window's description asks for in its attribute "type", with its definition. Null for
// an unknown type; throws without the attribute.
std::unique_ptr<YValue> CreateValue(const YXMLItem& element);
