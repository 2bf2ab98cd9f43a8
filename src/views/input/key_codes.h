#pragma once

#include <cstdint>

namespace oldpack {

/// The host's number of a physical key. Digits, capital letters and the keypad's operators are
/// their characters; 0 is a key that the toolkit does not know.
using KeyCode = int16_t;

namespace key {

inline constexpr KeyCode kNone = 0;
inline constexpr KeyCode kTab = 9;
inline constexpr KeyCode kReturn = 13;
inline constexpr KeyCode kSpace = 32;
inline constexpr KeyCode kKeypad0 = 128;
inline constexpr KeyCode kKeypad9 = 137;
inline constexpr KeyCode kHome = 138;
inline constexpr KeyCode kEnd = 139;
inline constexpr KeyCode kPageUp = 140;
inline constexpr KeyCode kPageDown = 141;
inline constexpr KeyCode kLeft = 142;
inline constexpr KeyCode kRight = 143;
inline constexpr KeyCode kUp = 144;
inline constexpr KeyCode kDown = 145;
inline constexpr KeyCode kControl = 146;
inline constexpr KeyCode kShift = 148;
inline constexpr KeyCode kBackspace = 149;
inline constexpr KeyCode kDelete = 150;
inline constexpr KeyCode kInsert = 151;
inline constexpr KeyCode kEnter = 152;
inline constexpr KeyCode kEscape = 153;
inline constexpr KeyCode kHelp = 154;
inline constexpr KeyCode kPrint = 155;   ///< The same key as F13.
inline constexpr KeyCode kCancel = 156;  ///< The same key as F14.
inline constexpr KeyCode kPause = 157;   ///< The same key as F15.
inline constexpr KeyCode kF1 = 158;
inline constexpr KeyCode kF12 = 169;

/// The function key F1 to F12.
constexpr KeyCode Function(int number) {
    return static_cast<KeyCode>(kF1 + number - 1);
}

}  // namespace key

/// The keys that have a name. The value is the name's item in the list of key names.
enum class NamedKey : int16_t {
    kNone = 0,
    kF1 = 5,
    kF13 = 17,
    kF14,
    kF15,
    kHelp,
    kForwardDelete,
    kHome,
    kEnd,
    kPageUp,
    kPageDown,
    kLeft,
    kRight,
    kUp,
    kDown,
    kTab,
    kSpace,
    kBackspace = 33,
    kEnter,
    kEscape,
    kReturn = 37,
};

/// What became of a key press.
enum class KeyResult : int32_t {
    kHandled = 0,
    kNotHandled = 1,
    kFocusNext = 2,      ///< The host's focus should move to the next object of its form.
    kFocusPrevious = 3,  ///< ... to the previous object.
};

struct KeyModifiers {
    bool control = false;
    bool alt = false;
    bool shift = false;

    /// From the modifier word of an event record.
    [[nodiscard]] static KeyModifiers FromEvent(uint16_t modifiers);
    /// The keys that are held now.
    [[nodiscard]] static KeyModifiers Current();

    bool operator==(const KeyModifiers&) const = default;
};

/// From a Windows virtual key.
[[nodiscard]] KeyCode TranslateVirtualKey(uint32_t virtual_key);

/// From the key code in a key event, of which the low 7 bits count. Letters follow the current
/// keyboard layout.
[[nodiscard]] KeyCode MacVirtualKeyToHostKey(uint16_t mac_key);

[[nodiscard]] NamedKey HostKeyToKey(int32_t key_code);
[[nodiscard]] NamedKey MacVirtualKeyToKey(uint8_t mac_key);
[[nodiscard]] NamedKey MacCharToKey(uint8_t mac_character);

}  // namespace oldpack
