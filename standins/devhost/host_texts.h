#pragma once

// The host's texts. A HostText record names its text by a number, so a copy of a record still finds the
// text after it was changed through another copy, and releasing a text twice is harmless.

#include <cstddef>
#include <string_view>

#include "abi/host_value.h"

namespace devhost {

[[nodiscard]] HostText NewText(std::wstring_view characters);
/// A cleared or released record gets a new text.
void SetText(HostText& text, std::wstring_view characters);
void DisposeText(const HostText& text);

/// Valid until the text changes; empty for a cleared or released record.
[[nodiscard]] std::wstring_view TextOf(const HostText& text);
/// The record with the text's present length and address.
[[nodiscard]] HostText Refreshed(const HostText& text);
[[nodiscard]] bool IsSameText(const HostText& first, const HostText& second);

/// For finding leaks.
[[nodiscard]] size_t CountLiveTexts();

}  // namespace devhost
