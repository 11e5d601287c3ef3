/*
 * Compares interface identifiers and counts references: copying a Pointer adds one, moving hands
 * it over, destruction releases it.
 */
#pragma once

#include "platform/vst3/interfaces.h"

#include <cstring>
#include <utility>

namespace vst3 {

inline bool IsSame(const uint8_t* a, const ID& b)
{
    return std::memcmp(a, b, sizeof(ID)) == 0;
}

// Holds a reference on an object of the host.
template<class Interface>
class Pointer {
public:
    Pointer() = default;
    // For a borrowed object; the caller's own reference stays the caller's.
    explicit Pointer(Interface* object) : object_(object)
    {
        if (object_)
            object_->addRef();
    }
    Pointer(const Pointer& other) : Pointer(other.object_) {}
    Pointer(Pointer&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    // Taken by value, so the swap leaves the old object to `other`, which releases it on return.
    Pointer& operator=(Pointer other) noexcept
    {
        std::swap(object_, other.object_);
        return *this;
    }
    ~Pointer()
    {
        if (object_)
            object_->release();
    }

    // Null when the object doesn't have that interface.
    static Pointer Ask(FUnknown* object)
    {
        Pointer found;
        void* answer = nullptr;
        // queryInterface has already added the reference, so the answer goes straight into
        // object_; the constructor would add a second one.
        if (object && object->queryInterface(Interface::Identifier, &answer) == Ok)
            found.object_ = static_cast<Interface*>(answer);
        return found;
    }

    Interface* operator->() const { return object_; }
    Interface* get() const { return object_; }
    explicit operator bool() const { return object_ != nullptr; }

private:
    Interface* object_ = nullptr;
};

} // namespace vst3
