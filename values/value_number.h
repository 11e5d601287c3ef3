#pragma once

#include "values/value.h"
#include "values/value_ref.h"

#include <cstdint>
#include <type_traits>

// A number with a range, for double, float, int, int16_t and int64_t.
template<class T>
class YValueNumber : public YValue {
public:
    YValueNumber(const YValueRef<T>& reference, T min, T max);
    YValueNumber() : YValueNumber(T(0), 0, 100) {}
    YValueNumber(const YValueNumber&) = delete;
    YValueNumber& operator=(const YValueNumber&) = delete;

    T Get() const { return reference.Get(); }

    YString GetString() const override;
    void SetString(const YString& text) override;
    bool Reset() override;
    void Store(YXMLItem& item) const override;
    void Load(const YXMLItem& item) override;
    void LoadDefinition(const YXMLItem& element) override;
    const YCharFilter& GetCharFilter() const override;
    bool SetFromDisplayString(const YString& text) override;
    YString FormatValue() const override;
    bool ParseText(const YString& text) override;
    void Clamp() override;
    bool StepByScaled(int count, int exponent) override;
    bool StepBy(int count) override;
    double GetNormalized() const override;
    bool SetNormalized(double position) override;
    YString GetNormalizedContent(double position) const override;
    int GetCount() const override;

    // Who changes the limits calls Clamp afterwards.
    YValueRef<T> reference;
    T min;
    T max;
    T inc;
    T maxinc;
    T defaultValue;
    YString format = "{0}";

protected:
    static constexpr bool IsInteger = std::is_integral_v<T>;

    // Stores within the limits; answers whether the value was another one.
    bool Change(T value);
    // Answers whether the value is another one in the end.
    virtual bool Step(long double distance);

    // The nearest value that is allowed.
    virtual T Limit(T value) const;
    // What units replace.
    virtual T FromNormalized(double position) const;
    virtual YString FormatNumber(T value) const;
    // False when the text holds no number.
    virtual bool ParseNumber(const YString& text, T& value) const;
};
