/*
 * Translates pop-up choices into colours, font sizes and border styles, and colours and sizes back
 * into choices. Both directions use the same constant tables, whose order must match the items of
 * the pop-ups. The item just after a table's end stands for any other value: choosing it asks the
 * user, and a value that the table lacks leads back to it.
 */
#include "dialogs/popup_choices.h"

#include <algorithm>
#include <array>

#include "graphics/looks/look_table.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "host/system/system.h"
#include "model/styles/cell_style.h"
#include "values/strings/text.h"
#include "values/strings/text_parsing.h"

namespace {

constexpr std::array kColors = {LookColor::kBlack,  LookColor::kBlue, LookColor::kGreen,
                                LookColor::kCyan,   LookColor::kRed,  LookColor::kMagenta,
                                LookColor::kYellow, LookColor::kWhite};
constexpr std::array kFontSizes = {9, 10, 12, 14, 18, 24, 36};
constexpr std::array<uint8_t, 15> kBorderStyles = {0, 13, 14, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};

constexpr int32_t kNoChoice = 0;
constexpr int32_t kNoBackgroundChoice = 1;
// Marks both a font size and a border style as not set.
constexpr uint8_t kNotSet = 255;

/// An answer without a size is a Cancel: text of size 0 would vanish.
bool AskFontSize(int32_t& size) {
    VText answer;
    if (!gEngine->Request(MessageText(tsMessage::kAskFontSize), answer) || answer.IsEmpty()) return false;
    const int32_t typed = ParseSize(answer.View());
    // Too large a size beeps but is still taken, cut to the largest; one below 1 beeps and counts
    // as a cancel.
    if (typed < 1 || typed > kLargestUserFontSize) VSystem::Beep();
    if (typed < 1) return false;
    size = std::min(typed, kLargestUserFontSize);
    return true;
}

}  // namespace

bool ColorFromPopupChoice(int16_t choice, uint32_t& color) {
    // With eight colours in the table, choice 9 opens the colour chooser.
    if (choice == std::ssize(kColors) + 1) return gEngine->ChooseColor(color);
    if (choice >= 1 && choice <= std::ssize(kColors)) color = GetLookColor(kColors[choice - 1]);
    return true;
}

bool BackColorFromPopupChoice(int16_t choice, uint32_t& color) {
    if (choice == kNoBackgroundChoice) color = kTransparentColor;
    // Choices 0 and 1 end here. The others move down by one, so that choice 2 becomes 1, black.
    return choice <= kNoBackgroundChoice ||
           ColorFromPopupChoice(static_cast<int16_t>(choice - kNoBackgroundChoice), color);
}

bool FontSizeFromPopupChoice(int16_t choice, int32_t& size) {
    if (choice == std::ssize(kFontSizes) + 1) return AskFontSize(size);
    if (choice >= 1 && choice <= std::ssize(kFontSizes)) size = kFontSizes[choice - 1];
    return true;
}

int32_t PopupChoiceFromColor(uint32_t color) {
    if (color == kUndefinedColor) return kNoChoice;
    // A colour outside the table is found at the end, index 8, and gives 9, the item for any
    // other.
    return static_cast<int32_t>(std::ranges::find(kColors, color, GetLookColor) - kColors.begin()) + 1;
}

int32_t PopupChoiceFromBackColor(uint32_t color) {
    if (color == kUndefinedColor) return kNoChoice;
    // Blue is choice 2 among the colours and 3 here. Transparent is tested first, or it would be
    // taken for some other colour.
    return kNoBackgroundChoice + (color == kTransparentColor ? 0 : PopupChoiceFromColor(color));
}

int32_t PopupChoiceFromFontSize(int32_t size) {
    if (size == kNotSet) return kNoChoice;
    // 12 has index 2 and gives choice 3; 11 is not in the table and gives 8.
    return static_cast<int32_t>(std::ranges::find(kFontSizes, size) - kFontSizes.begin()) + 1;
}

uint8_t BorderStyleFromMenuItem(int32_t position) {
    // Position 3 gives style 1, as the menu's order differs from the styles' numbers.
    return position >= 0 && position < std::ssize(kBorderStyles) ? kBorderStyles[position] : kNotSet;
}
