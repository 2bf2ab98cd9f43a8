#pragma once

#include <bit>
#include <cstdint>
#include <memory>
#include <optional>
#include <utility>

#include "core/framework.h"
#include "values/numbers.h"

/// The value of a cell, or none, in one word. An ordinary real, which is what most cells hold, is that word
/// itself; any other value is an object that the word points to.
class tsHeldValue {
public:
    /// Stands for a `const VValue*`, and is valid while the held value stays the same.
    class View {
    public:
        View() = default;

        explicit operator bool() const { return real_ || object_; }
        const VValue& operator*() const [[clang::lifetimebound]] { return real_ ? *real_ : *object_; }
        const VValue* operator->() const [[clang::lifetimebound]] { return &**this; }

    private:
        friend class tsHeldValue;

        const VValue* object_ = nullptr;
        std::optional<VReal> real_;
    };

    tsHeldValue() = default;
    /// `value` may be null.
    tsHeldValue(std::unique_ptr<VValue> value);
    explicit tsHeldValue(double number);
    tsHeldValue(tsHeldValue&& other) noexcept : word_(std::exchange(other.word_, 0)) {}
    tsHeldValue& operator=(tsHeldValue other) noexcept {
        std::swap(word_, other.word_);
        return *this;
    }
    ~tsHeldValue() { delete Object(); }

    explicit operator bool() const { return word_ != 0; }

    /// The kind of the value; `ValueKind::kEmpty` without one.
    [[nodiscard]] ValueKind GetKind() const;
    /// The value if it is a real; else none.
    [[nodiscard]] std::optional<double> GetReal() const {
        if (IsInPlace()) return std::bit_cast<double>(~word_);
        return GetKind() == ValueKind::kReal ? std::optional(Object()->GetReal()) : std::nullopt;
    }
    [[nodiscard]] View GetView() const;
    /// A copy of the value, or null without one.
    [[nodiscard]] std::unique_ptr<VValue> GetCopy() const;

private:
    /// A real is held with its bits inverted. Only NaNs then fall below this, where all addresses lie.
    static constexpr uint64_t kAddressLimit = (uint64_t{1} << 52) - 1;

    [[nodiscard]] bool IsInPlace() const { return word_ >= kAddressLimit; }
    [[nodiscard]] VValue* Object() const { return IsInPlace() ? nullptr : std::bit_cast<VValue*>(word_); }

    uint64_t word_ = 0;
};
