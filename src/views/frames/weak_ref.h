#pragma once

#include <memory>

namespace oldpack {

/// The base of objects that a `VWeakRef` can refer to. A copy is a new target.
class VWeakTarget {
public:
    VWeakTarget() = default;
    VWeakTarget(const VWeakTarget&) {}
    VWeakTarget& operator=(const VWeakTarget&) { return *this; }

    /// Expires when the object is destroyed.
    [[nodiscard]] std::weak_ptr<const void> Lifetime() const {
        if (!token_) token_ = std::make_shared<char>();
        return token_;
    }

protected:
    ~VWeakTarget() = default;

private:
    mutable std::shared_ptr<const void> token_;
};

/// A pointer that becomes null when its object is destroyed. Any handler may delete frames and
/// commands, so code that keeps one across a call to a handler keeps it this way.
template <typename T>
class VWeakRef {
public:
    VWeakRef() = default;
    VWeakRef(T* target) : target_(target) {
        if (target) lifetime_ = target->Lifetime();
    }

    [[nodiscard]] T* Get() const { return lifetime_.expired() ? nullptr : target_; }
    operator T*() const { return Get(); }
    T* operator->() const { return Get(); }

private:
    T* target_ = nullptr;
    std::weak_ptr<const void> lifetime_;
};

}  // namespace oldpack
