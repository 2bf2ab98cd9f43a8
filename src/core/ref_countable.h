#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <utility>

namespace oldpack {

/// Base of objects that are shared by their holders and die with the last Release. Hold them in a VRef.
class IRefCountable {
public:
    void Retain() const { ++ref_count_; }
    void Release() const;

    [[nodiscard]] int32_t GetRefCount() const { return ref_count_; }

protected:
    /// A new object, also a copy, has one reference: its creator's.
    IRefCountable() = default;
    IRefCountable(const IRefCountable&) {}
    IRefCountable& operator=(const IRefCountable&) { return *this; }
    virtual ~IRefCountable() = default;

private:
    mutable int32_t ref_count_ = 1;
};

/// Owns one reference to an object that has `Retain()` and `Release()`, or nothing.
template <class T>
class VRef {
public:
    VRef() = default;
    VRef(std::nullptr_t) {}
    VRef(const VRef& other) : VRef(Share(other.object_)) {}
    VRef(VRef&& other) noexcept : object_(other.Detach()) {}
    template <class U>
    requires std::convertible_to<U*, T*> VRef(VRef<U> other) : object_(other.Detach()) {}
    ~VRef() {
        if (object_) object_->Release();
    }

    VRef& operator=(VRef other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    /// Takes over a reference that the caller holds, such as that of a new object.
    [[nodiscard]] static VRef Adopt(T* object) {
        VRef ref;
        ref.object_ = object;
        return ref;
    }

    /// Adds a reference to an object that somebody else holds.
    [[nodiscard]] static VRef Share(T* object) {
        if (object) object->Retain();
        return Adopt(object);
    }

    [[nodiscard]] T* Get() const { return object_; }
    T& operator*() const { return *object_; }
    T* operator->() const { return object_; }
    explicit operator bool() const { return object_ != nullptr; }
    bool operator==(const VRef&) const = default;

    /// Hands the reference to the caller.
    [[nodiscard]] T* Detach() { return std::exchange(object_, nullptr); }
    void Reset() { *this = nullptr; }

private:
    T* object_ = nullptr;
};

template <class T, class... Arguments>
[[nodiscard]] VRef<T> MakeRef(Arguments&&... arguments) {
    return VRef<T>::Adopt(new T(std::forward<Arguments>(arguments)...));
}

}  // namespace oldpack
