/*
 * Computes a stereo test piece sample by sample from the time and a noise generator with a fixed
 * seed. The position and the noise go on from one Fill to the next, so two calls of 100 samples
 * give the same as one of 200.
 */
#pragma once

#include <cmath>
#include <cstdint>

// A short piece with drums, a bass and a chord, always the same, with peaks near -3 dB.
class YTestMix {
public:
    explicit YTestMix(double sampleRate) : sampleRate_(sampleRate) {}

    void Fill(float* left, float* right, int count)
    {
        for (int i = 0; i < count; ++i) {
            // Counting whole samples keeps rounding errors from adding up.
            const double time = position_++ / sampleRate_;
            const double beat = time * 2; // 120 a minute
            // In seconds, from 0 to just under 0.5: at 0.75 s the beat is 1.5, so this is 0.25 and
            // the beat's number 1.
            const double sinceBeat = (beat - std::floor(beat)) / 2;
            const int number = static_cast<int>(beat) % 4;

            double middle = 0;
            if (number % 2 == 0) // a drum that falls from 160 to 50 Hz
                middle += 0.8 * std::exp(-9 * sinceBeat) * Sine(50 * sinceBeat + 4 * (1 - std::exp(-28 * sinceBeat)));
            else
                middle += 0.45 * std::exp(-18 * sinceBeat) * DrawNoise();
            // The bass swells from zero after each beat, so its change of pitch doesn't click. The
            // fourth beat has 82.5 Hz.
            middle += 0.3 * Saw(55.0 * (number == 3 ? 1.5 : 1) * time) * (1 - std::exp(-40 * sinceBeat));

            // Starts again every quarter second, which is twice a beat.
            const double hat = 0.12 * std::exp(-60 * std::fmod(sinceBeat, 0.25)) * DrawNoise();
            const double chord = 0.1 * (Sine(220 * time) + Sine(277.18 * time) + Sine(329.63 * time));
            const double echo = 0.1 * (Sine(220.7 * time) + Sine(276.6 * time) + Sine(330.4 * time));
            left[i] = Limit(middle + hat + chord);
            // The right channel gets the hat turned round and a slightly detuned chord, so the two
            // sides differ.
            right[i] = Limit(middle - 0.6 * hat + echo);
        }
    }

private:
    static double Sine(double turns) { return std::sin(2 * 3.141592653589793 * turns); }
    static double Saw(double turns) { return 2 * (turns - std::floor(turns)) - 1; }
    static float Limit(double sample) { return static_cast<float>(0.9 * std::tanh(sample)); }
    double DrawNoise()
    {
        // The multiplication wraps at 32 bits, as unsigned numbers may. The upper 16 bits, 0 to
        // 65535, become -1 to 1.
        noise_ = noise_ * 214013 + 2531011;
        return static_cast<double>(noise_ >> 16) / 32767.5 - 1;
    }

    double sampleRate_;
    int64_t position_ = 0;
    uint32_t noise_ = 1;
};
