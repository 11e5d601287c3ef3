#pragma once

#include "core/string.h"

#include <functional>

class YCharFilter;
class YXMLItem;

// Stores itself as one attribute of an item.
class YStorable {
public:
    virtual ~YStorable() = default;

    virtual YString GetString() const { return {}; }
    // Doesn't limit.
    virtual void SetString(const YString&) {}
    // Back to the default. Like all that change a value, it answers whether something changed.
    virtual bool Reset() { return false; }
    virtual void Store(YXMLItem& item) const;
    // Without the attribute, the default.
    virtual void Load(const YXMLItem& item);

    YString attributeName = "value";
};

// A setting that controls can show, step and type: it knows its range, its texts and its place between 0 and 1.
class YValue : public YStorable {
public:
    // Called with an empty text it answers the text to show, otherwise it takes the text over.
    using TextCallback = std::function<YString(YValue& value, const YString& text)>;

    // Range, default and format, from an element that describes the value.
    virtual void LoadDefinition(const YXMLItem& element);
    virtual const YCharFilter& GetCharFilter() const;

    // What the user reads and types, through the text callback when there is one.
    virtual YString GetDisplayString() const;
    virtual bool SetFromDisplayString(const YString& text);
    virtual YString FormatValue() const = 0;
    virtual bool ParseText(const YString& text) = 0;

    virtual void Clamp() = 0;
    // Steps grow by powers of two with the exponent.
    virtual bool StepByScaled(int count, int exponent) = 0;
    // The mouse wheel.
    virtual bool StepBy(int count) = 0;

    virtual double GetNormalized() const = 0;
    virtual bool SetNormalized(double position) = 0;
    // The text of the value at another position.
    virtual YString GetNormalizedContent(double position) const = 0;

    // The number of steps; 0 for a continuous value.
    virtual int GetCount() const { return 0; }
    virtual YString GetStepContent(int index) const;
    virtual bool SetIndex(int index);
    int GetStepIndex() const;

    TextCallback textCallback;
};
