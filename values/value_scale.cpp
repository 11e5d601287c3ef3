/*
 * Raises the shown place to the power on the way in and takes the matching root on the way out.
 */
#include "values/value_scale.h"

#include <algorithm>
#include <cmath>

template<int Power>
bool YValueScalePower<Power>::StepBy(int count)
{
    // With Power 2, one step from 0.5 to 0.501 takes the inner place from 0.25 to 0.251001.
    return SetNormalized(std::clamp(GetNormalized() + count * 0.001, 0.0, 1.0));
}

template<int Power>
double YValueScalePower<Power>::GetNormalized() const
{
    return std::pow(inner_->GetNormalized(), 1.0 / Power);
}

template<int Power>
bool YValueScalePower<Power>::SetNormalized(double position)
{
    return inner_->SetNormalized(std::pow(position, Power));
}

template<int Power>
YString YValueScalePower<Power>::GetNormalizedContent(double position) const
{
    return inner_->GetNormalizedContent(std::pow(position, Power));
}

template class YValueScalePower<2>;
template class YValueScalePower<4>;
