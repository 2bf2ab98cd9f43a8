#pragma once

#include <algorithm>
#include <initializer_list>
#include <iterator>

namespace oldpack {

/// `choices` is a container, an array or a list in braces.
template <class Value, class Choices = std::initializer_list<Value>>
[[nodiscard]] constexpr bool IsOneOf(Value value, const Choices& choices) {
    return std::find(std::begin(choices), std::end(choices), value) != std::end(choices);
}

}  // namespace oldpack
