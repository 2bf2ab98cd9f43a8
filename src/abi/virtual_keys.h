// How the host's event records name the keys of a Windows keyboard.
#pragma once

#include <array>
#include <cstdint>

#include "abi/win32.h"

/// A key as the event record names it.
struct EventKey {
    uint8_t key_code;
    uint8_t character;
};

inline constexpr EventKey kKeypadEnter = {.key_code = 0x4C, .character = 3};

namespace virtual_keys {

inline constexpr UINT kVirtualKeyCount = 128;
inline constexpr EventKey kUnknownKey = {.key_code = 127, .character = 0};
inline constexpr uint8_t kFunctionKeyCharacter = 0x10;

struct SingleKey {
    UINT virtual_key;
    uint8_t character;
    uint8_t key_code;
};

// clang-format off
inline constexpr SingleKey kSingleKeys[] = {
    {VK_BACK, 0x08, 0x33},     {VK_TAB, 0x09, 0x30},     {VK_CLEAR, 0, 0x47},        {VK_RETURN, 0x0D, 0x24},
    {VK_SHIFT, 0, 0x38},       {VK_CONTROL, 0, 0x37},    {VK_MENU, 0, 0x3A},         {VK_PAUSE, 0, 0x71},
    {VK_CAPITAL, 0, 0x39},     {VK_ESCAPE, 0x1B, 0x35},  {VK_SPACE, ' ', 0x31},      {VK_SNAPSHOT, 0, 0x69},
    {VK_PRIOR, 0x0B, 0x74},    {VK_NEXT, 0x0C, 0x79},    {VK_END, 0x04, 0x77},       {VK_HOME, 0x01, 0x73},
    {VK_LEFT, 0x1C, 0x7B},     {VK_UP, 0x1E, 0x7E},      {VK_RIGHT, 0x1D, 0x7C},     {VK_DOWN, 0x1F, 0x7D},
    {VK_INSERT, 0x05, 0x72},   {VK_HELP, 0x05, 0x72},    {VK_DELETE, 0x7F, 0x75},    {VK_LWIN, 0, 0x3B},
    {VK_RWIN, 0, 0x3C},        {VK_MULTIPLY, '*', 0x43}, {VK_ADD, '+', 0x45},        {VK_SEPARATOR, 0x03, 0x4C},
    {VK_SUBTRACT, '-', 0x4E},  {VK_DECIMAL, '.', 0x41},  {VK_DIVIDE, '/', 0x4B},
};
// clang-format on

inline constexpr uint8_t kDigitCodes[] = {0x1D, 0x12, 0x13, 0x14, 0x15, 0x17, 0x16, 0x1A, 0x1C, 0x19};
inline constexpr uint8_t kKeypadDigitCodes[] = {0x52, 0x53, 0x54, 0x55, 0x56, 0x57, 0x58, 0x59, 0x5B, 0x5C};
inline constexpr uint8_t kLetterCodes[] = {0x00, 0x0B, 0x08, 0x02, 0x0E, 0x03, 0x05, 0x04, 0x22,
                                           0x26, 0x28, 0x25, 0x2E, 0x2D, 0x1F, 0x23, 0x0C, 0x0F,
                                           0x01, 0x11, 0x20, 0x09, 0x0D, 0x07, 0x10, 0x06};
inline constexpr uint8_t kFunctionKeyCodes[] = {0x7A, 0x78, 0x63, 0x76, 0x60, 0x61, 0x62, 0x64,
                                                0x65, 0x6D, 0x67, 0x6F, 0x69, 0x6B, 0x71};

inline constexpr auto kKeys = [] {
    std::array<EventKey, kVirtualKeyCount> keys = {};
    for (const SingleKey& key : kSingleKeys) keys[key.virtual_key] = {key.key_code, key.character};
    const auto add_run = [&](UINT virtual_key, const auto& codes, uint8_t character, int step) {
        for (uint8_t code : codes) {
            keys[virtual_key++] = {code, character};
            character += step;
        }
    };
    add_run('0', kDigitCodes, '0', 1);
    add_run('A', kLetterCodes, 'A', 1);
    add_run(VK_NUMPAD0, kKeypadDigitCodes, '0', 1);
    add_run(VK_F1, kFunctionKeyCodes, kFunctionKeyCharacter, 0);
    return keys;
}();

}  // namespace virtual_keys

/// The key code of a Windows virtual key, and the character that stands in when the key types none.
[[nodiscard]] constexpr EventKey KeyOfVirtualKey(UINT virtual_key) {
    using namespace virtual_keys;
    return virtual_key < kVirtualKeyCount ? kKeys[virtual_key] : kUnknownKey;
}
