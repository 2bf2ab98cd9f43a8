#pragma once

#include <optional>
#include <utility>

namespace oldpack {

/// What the host has answered, unless it has refused. Unlike a `std::optional`, an answer cannot be compared:
/// for an optional, "nothing >= 1" is false, so that a refusal would pass for "no record".
template <typename T>
class [[nodiscard]] VAnswer {
public:
    VAnswer(T value) : value_(std::move(value)) {}
    VAnswer(std::nullopt_t) {}

    [[nodiscard]] bool IsRefused() const { return !value_; }
    [[nodiscard]] const T& operator*() const { return *value_; }
    /// The answer, or `harmless` after a refusal: for a caller whom a refusal cannot harm.
    [[nodiscard]] T Or(T harmless) && { return value_ ? std::move(*value_) : std::move(harmless); }
    /// The answer, or nothing after a refusal: for a caller that keeps the two apart itself.
    [[nodiscard]] std::optional<T> ToOptional() && { return std::move(value_); }

private:
    std::optional<T> value_;
};

}  // namespace oldpack
