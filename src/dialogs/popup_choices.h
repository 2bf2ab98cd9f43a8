// What the items of the dialogs' colour and font-size pop-ups stand for. A choice counts from 1 among these
// items; 0 selects none, and stands for an attribute that is not set.
#pragma once

#include <cstdint>

/// Eight colours and an item for any other. The background's pop-up has "none" in front of them.
inline constexpr int16_t kColorChoiceList = 12265;
/// Seven sizes and an item for any other.
inline constexpr int16_t kFontSizeChoiceList = 12266;
/// The ways to show a picture, floating or in a cell, in the order of their numbers.
inline constexpr int16_t kPictureModeChoiceList = 12271;

// The last item asks the user, and the answer is false when they cancel. An unknown choice changes nothing.
bool ColorFromPopupChoice(int16_t choice, uint32_t& color);
bool BackColorFromPopupChoice(int16_t choice, uint32_t& color);
bool FontSizeFromPopupChoice(int16_t choice, int32_t& size);

[[nodiscard]] int32_t PopupChoiceFromColor(uint32_t color);
[[nodiscard]] int32_t PopupChoiceFromBackColor(uint32_t color);
[[nodiscard]] int32_t PopupChoiceFromFontSize(int32_t size);

/// The line style at a position, from 0, of the border menu; 255, not set, outside it.
[[nodiscard]] uint8_t BorderStyleFromMenuItem(int32_t position);
