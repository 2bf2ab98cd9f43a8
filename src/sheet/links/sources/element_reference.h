// "Prices{12}": how an element of a host array is named in one text.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// Whether the text names an element, and not a whole array.
[[nodiscard]] inline bool NamesElement(std::wstring_view reference) {
    return reference.find(L'{') != reference.npos;
}
/// The name of the array in a text, whose index goes into `element`. That stays as it is when the text has
/// none.
[[nodiscard]] std::wstring SplitElementReference(std::wstring_view reference, int32_t& element);
/// The text for an element of an array. Replaces the index that `name` may already have.
[[nodiscard]] std::wstring JoinElementReference(std::wstring_view name, int32_t element);
