#pragma once

#include "streams/xml_item.h"
#include "values/parameters/parameter_info.h"
#include "values/value_ref.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <type_traits>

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
            value = item.HasAttribute(name) ? ToInt(item.GetCachedAttribute()) : defaultValue;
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

    // What other threads use meanwhile changes only when it is read.
    template<class T>
    void Store(const YString& name, YShared<T>& variable, std::type_identity_t<T> defaultValue) const
    {
        T value = variable;
        Store(name, value, defaultValue);
        if (!writing)
            variable = value;
    }
    void Store(const YString& name, YShared<int>& variable, int defaultValue, int lowest, int highest) const
    {
        int value = variable;
        Store(name, value, defaultValue);
        if (!writing)
            variable = std::clamp(value, lowest, highest);
    }
    void Store(const YString& name, YPluginParameterInfo& info, double defaultValue) const
    {
        double value = info.GetValue();
        Store(name, value, defaultValue);
        if (!writing)
            info.SetLimitedValue(value);
    }

    // The nearest one: documents hold any number.
    static int ToInt(const YString& text)
    {
        using Limits = std::numeric_limits<int>;
        return static_cast<int>(std::clamp<int64_t>(text.ToInteger(), Limits::min(), Limits::max()));
    }
};

// Numbered values, such as the steps "Item0" to "Item31". Older documents have children in place of the attributes.
// A 0 of the integers isn't written, and is the lowest of them.
void StoreIndexedFloats(const YXMLStorer& storer, const YString& prefix, float* values, int count, double lowest,
                        double highest);
void StoreIndexedValues(const YXMLStorer& storer, const YString& prefix, int8_t* values, int count, int highest);
