#pragma once

#include "values/value.h"
#include "values/value_ref.h"

#include <span>

class YNameList;
class YStringList;

// One of several names; the value is its index. Names belong to somebody else and outlive the value.
class YValueList : public YValue {
public:
    YValueList(const YValueRef<int>& reference, std::span<const char* const> names);
    YValueList(const YValueRef<int>& reference, const YStringList& names);
    YValueList(const YValueList&) = delete;
    YValueList& operator=(const YValueList&) = delete;

    int Get() const { return reference.Get(); }

    // Stored by name, so that a list may change its order.
    YString GetString() const override { return FormatValue(); }
    void SetString(const YString& text) override { ParseText(text); }
    bool Reset() override { return Change(defaultIndex); }
    void Load(const YXMLItem& item) override;
    YString FormatValue() const override { return GetStepContent(Get()); }
    bool ParseText(const YString& text) override;
    void Clamp() override;
    bool StepByScaled(int count, int) override { return StepBy(count); }
    bool StepBy(int count) override;
    double GetNormalized() const override;
    bool SetNormalized(double position) override;
    YString GetNormalizedContent(double position) const override;
    int GetCount() const override;
    // Empty outside the list.
    YString GetStepContent(int index) const override;
    // Doesn't limit.
    bool SetIndex(int index) override;

    YValueRef<int> reference;
    int defaultIndex;

private:
    int Limit(int index) const;
    bool Change(int index);
    int FromNormalized(double position) const;

    std::span<const char* const> names_;
    const YStringList* list_ = nullptr; // in place of the names
};

// A list whose names are also those of descriptions.
class YValueEnum : public YValueList {
public:
    YValueEnum(const YValueRef<int>& reference, const YNameList& names);

    // Stored as it is shown, also when the owner has texts of its own.
    YString GetString() const override { return GetDisplayString(); }
    void SetString(const YString& text) override { SetFromDisplayString(text); }
    // Unknown names choose what the list has for them.
    void LoadDefinition(const YXMLItem& element) override;

private:
    const YNameList& nameList_;
};
