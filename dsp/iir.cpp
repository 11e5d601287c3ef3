#include "dsp/iir.h"

#include <algorithm>

namespace YAudioFilters {
namespace {

// The difference equation written with the memory as its only feedback: y = b0·x + first. That leaves one product and
// one sum between a sample and the next, half as many as the usual order.
struct Section {
    Section(const Filter<double>& filter, const IIRState& state)
        : b0(filter.b0), toFirst(filter.b1 + filter.feedback1 * filter.b0),
          toSecond(filter.b2 + filter.feedback2 * filter.b0), feedback1(filter.feedback1), feedback2(filter.feedback2),
          state(state)
    {
    }
    double Run(double x)
    {
        const double y = b0 * x + state.first;
        const double first = state.first;
        state.first = (toFirst * x + state.second) + feedback1 * first;
        state.second = toSecond * x + feedback2 * first;
        return y + Silence;
    }

    double b0;
    double toFirst;
    double toSecond;
    double feedback1;
    double feedback2;
    IIRState state;
};

template<class Sample>
void RunCascade(const Filter<double>* filters, IIRState* states, int filterCount, const Sample* in, Sample* out,
                int count)
{
    int i = 0;
    // Two sections in one pass keep the processor busy while each waits for its own last result.
    for (; i + 2 <= filterCount; i += 2, in = out) {
        Section a(filters[i], states[i]);
        Section b(filters[i + 1], states[i + 1]);
        for (int k = 0; k < count; ++k)
            out[k] = static_cast<Sample>(b.Run(a.Run(in[k])));
        states[i] = a.state;
        states[i + 1] = b.state;
    }
    if (i < filterCount) {
        Section a(filters[i], states[i]);
        for (int k = 0; k < count; ++k)
            out[k] = static_cast<Sample>(a.Run(in[k]));
        states[i] = a.state;
    }
}

} // namespace

void RunFilters(const Filter<double>* filters, IIRState* states, int filterCount, const float* in, float* out,
                int count)
{
    RunCascade(filters, states, filterCount, in, out, count);
}

void RunFilters(const Filter<double>* filters, IIRState* states, int filterCount, const double* in, double* out,
                int count)
{
    RunCascade(filters, states, filterCount, in, out, count);
}

const double* GetButterworthQs(int sections)
{
    // 1 / (2 cos((2 (d - i) - 1) π / 4d)) for section i of d.
    static constexpr double qs[10][10] = {
        {0.7071067812},
        {1.3065629649, 0.5411961001},
        {1.9318516526, 0.7071067812, 0.5176380902},
        {2.5629154477, 0.8999762231, 0.6013448869, 0.5097955791},
        {3.1962266107, 1.1013446323, 0.7071067812, 0.5611631188, 0.5062325629},
        {3.8306487878, 1.3065629649, 0.8213398159, 0.6302362070, 0.5411961001, 0.5043144803},
        {4.4657021352, 1.5138713215, 0.9397929600, 0.7071067812, 0.5905110548, 0.5297264863, 0.5031637883},
        {5.1011486187, 1.7224470982, 1.0606776860, 0.7881546235, 0.6468217834, 0.5669440348, 0.5224986149,
         0.5024192862},
        {5.7368566228, 1.9318516526, 1.1831007916, 0.8717233978, 0.7071067812, 0.6103872944, 0.5516889595, 0.5176380902,
         0.5019099188},
        {6.3727474216, 2.1418287849, 1.3065629649, 0.9569404277, 0.7698845216, 0.6575434999, 0.5864138483, 0.5411961001,
         0.5142075968, 0.5015460992},
    };
    return qs[std::clamp(sections, 1, 10) - 1];
}

} // namespace YAudioFilters
