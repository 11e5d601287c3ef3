#pragma once

#include <random>

// The same throws for the same seed.
class Dice {
public:
    explicit Dice(unsigned seed) : engine_(seed) {}
    int operator()(int from, int to) { return std::uniform_int_distribution<int>(from, to)(engine_); }
    bool OneIn(int n) { return (*this)(1, n) == 1; }

private:
    std::mt19937 engine_;
};
