// "Prices{12}": how an element of a host array is named in one text.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

[[nodiscard]] inline bool NamesElement(std::wstring_view reference) {
    return reference.find(L'{') != reference.npos;
}
/// Answers the name. `element` stays as it is when the text names none.
[[nodiscard]] std::wstring SplitElementReference(std::wstring_view reference, int32_t& element);
/// Replaces an element that `name` already has.
[[nodiscard]] std::wstring JoinElementReference(std::wstring_view name, int32_t element);
