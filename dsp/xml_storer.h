#pragma once

#include "streams/xml_item.h"

#include <cmath>
#include <cstdint>

// Writes settings into an item or reads them from it, with one list of them for both directions. A value that equals
// its default is not written, and an attribute that is missing reads as its default.
struct YXMLStorer {
    bool writing;
    YXMLItem& item;

    void Store(const YString& name, double& value, double defaultValue) const
    {
        if (!writing)
            value = item.HasAttribute(name) ? item.GetCachedAttribute().ToDouble() : defaultValue;
        else if (std::abs(value - defaultValue) >= 1e-50)
            item.SetAttributeDouble(name, value);
        else
            item.RemoveAttribute(name);
    }
    void Store(const YString& name, int& value, int defaultValue) const
    {
        if (!writing)
            value = item.HasAttribute(name) ? static_cast<int>(item.GetCachedAttribute().ToInteger()) : defaultValue;
        else if (value != defaultValue)
            item.SetAttributeInt(name, value);
        else
            item.RemoveAttribute(name);
    }
    void Store(const YString& name, bool& value, bool defaultValue) const
    {
        int number = value;
        Store(name, number, defaultValue);
        value = number != 0;
    }
};
