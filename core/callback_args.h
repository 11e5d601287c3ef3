#pragma once

#include <cstdint>

// The arguments of a numbered request between modules and those who load them: up to four values, each with its kind.
struct YCallbackArgs {
    enum Kind : int32_t { None, Value };
    struct Argument {
        int32_t kind = None;
        void* value = nullptr;
    };

    YCallbackArgs() = default;
    explicit YCallbackArgs(const void* first, const void* second = nullptr, const void* third = nullptr,
                           const void* fourth = nullptr)
        : arguments{Make(first), Make(second), Make(third), Make(fourth)}
    {
    }
    template<class T>
    T* Pointer(int index) const
    {
        return static_cast<T*>(arguments[index].value);
    }
    int Integer(int index) const { return static_cast<int>(reinterpret_cast<intptr_t>(arguments[index].value)); }
    static const void* FromInteger(int value) { return reinterpret_cast<const void*>(static_cast<intptr_t>(value)); }

    Argument arguments[4];

private:
    static Argument Make(const void* value) { return {Value, const_cast<void*>(value)}; }
};
