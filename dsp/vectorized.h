#pragma once

// Runs a loop with the widest registers that this processor has: RunVectorized<Body>(arguments...). Body is a function
// marked [[gnu::always_inline]], over plain arrays, that calls nothing but other such functions: it is compiled twice,
// and anything that it shares with the rest of the program would stop older processors.
template<auto Body, class... Arguments>
[[gnu::target("arch=x86-64-v3"), gnu::noinline]] void RunWide(Arguments... arguments)
{
    Body(arguments...);
}

template<auto Body, class... Arguments>
[[gnu::noinline]] void RunBaseline(Arguments... arguments)
{
    Body(arguments...);
}

template<auto Body, class... Arguments>
void RunVectorized(Arguments... arguments)
{
    if (__builtin_cpu_supports("x86-64-v3"))
        RunWide<Body>(arguments...);
    else
        RunBaseline<Body>(arguments...);
}
