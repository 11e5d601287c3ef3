#pragma once

#include <atomic>
#include <concepts>
#include <type_traits>

// Knobs and hosts write into the variables of a playing plug-in: who reads sees the old number or the new one.
template<class T>
T LoadShared(const T& variable)
{
    if constexpr (std::is_arithmetic_v<T>)
        return std::atomic_ref<T>(const_cast<T&>(variable)).load(std::memory_order_relaxed);
    else
        return variable;
}

template<class T>
void StoreShared(T& variable, std::type_identity_t<T> value)
{
    if constexpr (std::is_arithmetic_v<T>)
        std::atomic_ref<T>(variable).store(value, std::memory_order_relaxed);
    else
        variable = value;
}

// A number that several threads read and write. It is used like a plain one.
template<class T>
class YShared {
public:
    YShared(T value = {}) : value_(value) {}
    YShared(const YShared& other) : value_(other) {}
    YShared& operator=(const YShared& other) { return *this = static_cast<T>(other); }
    YShared& operator=(T value)
    {
        StoreShared(value_, value);
        return *this;
    }
    operator T() const { return LoadShared(value_); }
    // For what works on the number in place, through LoadShared and StoreShared.
    T* GetVariable() { return &value_; }

private:
    T value_;
};

// What a value or a control works on: a variable of its owner's, or one of its own.
template<class T>
class YValueRef {
public:
    YValueRef() = default;
    YValueRef(T value) : own_(value), hasValue_(true) {}
    YValueRef(std::same_as<T*> auto variable) : target_(variable) {}
    YValueRef(std::same_as<YShared<T>*> auto variable) : target_(variable->GetVariable()) {}
    // Any other pointer would be taken for the value "true".
    template<class Other>
    requires(!std::same_as<Other, T> && !std::same_as<Other, YShared<T>>) YValueRef(Other*)
    = delete;

    // The same variable, or none and the same value.
    bool operator==(const YValueRef& other) const
    {
        return target_ == other.target_ && (target_ || Get() == other.Get());
    }

    bool HasVariable() const { return target_ != nullptr; }
    T Get() const { return LoadShared(target_ ? *target_ : own_); }
    // Answers whether the value changed, like Bind.
    bool Set(T value)
    {
        const bool changed = Get() != value;
        StoreShared(target_ ? *target_ : own_, value);
        hasValue_ = true;
        return changed;
    }
    // Goes over to the other's variable. Without one, its value is taken; without a value, the own variable is used.
    bool Bind(const YValueRef& other)
    {
        if (!other.target_ && other.hasValue_)
            return Set(other.own_);
        const T before = Get();
        target_ = other.target_;
        return Get() != before;
    }

private:
    T own_{};
    T* target_ = nullptr;
    bool hasValue_ = false;
};
