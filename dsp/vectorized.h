#pragma once

// Runs a loop with the widest registers that this processor has: RunVectorized<Body>(arguments...). Body is a function
// over plain arrays; it is compiled three times, each time together with everything that it calls. Other processors
// than x86 have registers of one width only.
#ifdef __x86_64__
template<auto Body, class... Arguments>
[[gnu::target("arch=x86-64-v4"), gnu::flatten, gnu::noinline]] auto RunWidest(Arguments... arguments)
{
    return Body(arguments...);
}

template<auto Body, class... Arguments>
[[gnu::target("arch=x86-64-v3"), gnu::flatten, gnu::noinline]] auto RunWide(Arguments... arguments)
{
    return Body(arguments...);
}

template<auto Body, class... Arguments>
[[gnu::flatten, gnu::noinline]] auto RunBaseline(Arguments... arguments)
{
    return Body(arguments...);
}

inline bool HasWideRegisters()
{
    return __builtin_cpu_supports("avx2") && __builtin_cpu_supports("fma") && __builtin_cpu_supports("bmi2");
}

// The first processors with registers of 512 bits lower their clock when these are used; those that also know "vbmi2"
// don't.
inline bool HasWidestRegisters()
{
    return HasWideRegisters() && __builtin_cpu_supports("avx512vl") && __builtin_cpu_supports("avx512bw") &&
           __builtin_cpu_supports("avx512dq") && __builtin_cpu_supports("avx512vbmi2");
}

template<auto Body, class... Arguments>
auto RunVectorized(Arguments... arguments)
{
    if (HasWidestRegisters())
        return RunWidest<Body>(arguments...);
    if (HasWideRegisters())
        return RunWide<Body>(arguments...);
    return RunBaseline<Body>(arguments...);
}
#else
template<auto Body, class... Arguments>
auto RunVectorized(Arguments... arguments)
{
    return Body(arguments...);
}
#endif
