/*
 * Wraps a value that it owns and hands most calls straight on, so storage, limits and text stay
 * with the inner object. The functions that take or return a normalized place bend it on the way
 * through, and StepBy builds on them.
 */
#pragma once

#include "values/value.h"

#include <memory>

// Gives the low end of another value more room on a control: the place of the inner value is the 2nd or 4th power of
// the place shown. Everything else is the inner value's.
template<int Power>
class YValueScalePower : public YValue {
public:
    // Takes ownership. The pointer must not be null, since the calls go through it unchecked.
    explicit YValueScalePower(std::unique_ptr<YValue> inner) : inner_(std::move(inner)) {}

    YString GetString() const override { return inner_->GetString(); }
    void SetString(const YString& text) override { inner_->SetString(text); }
    bool Reset() override { return inner_->Reset(); }
    void Store(YXMLItem& item) const override { inner_->Store(item); }
    void Load(const YXMLItem& item) override { inner_->Load(item); }
    void LoadDefinition(const YXMLItem& element) override { inner_->LoadDefinition(element); }
    const YCharFilter& GetCharFilter() const override { return inner_->GetCharFilter(); }
    YString GetDisplayString() const override { return inner_->GetDisplayString(); }
    bool SetFromDisplayString(const YString& text) override { return inner_->SetFromDisplayString(text); }
    // Goes to the inner display functions, as ParseText below does, so text written here can be
    // read back by the same object.
    YString FormatValue() const override { return inner_->GetDisplayString(); }
    bool ParseText(const YString& text) override { return inner_->SetFromDisplayString(text); }
    void Clamp() override { inner_->Clamp(); }
    // The count reaches the inner value unbent, while StepBy moves along the shown place.
    bool StepByScaled(int count, int exponent) override { return inner_->StepByScaled(count, exponent); }
    bool StepBy(int count) override;
    double GetNormalized() const override;
    bool SetNormalized(double position) override;
    YString GetNormalizedContent(double position) const override;
    int GetCount() const override { return inner_->GetCount(); }
    YString GetStepContent(int index) const override { return inner_->GetStepContent(index); }
    bool SetIndex(int index) override { return inner_->SetIndex(index); }

private:
    std::unique_ptr<YValue> inner_;
};

using YValueScaleSqr = YValueScalePower<2>;
