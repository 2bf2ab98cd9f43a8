// What the text-edit frame and its engine have in common.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "graphics/color.h"
#include "views/input/key_codes.h"

namespace oldpack {

/// A set of the bits of `text_option`.
using TextOptions = uint32_t;

namespace text_option {

/// Switching it off also switches off the three options that follow, which need it.
inline constexpr TextOptions kMultiLine = 0x1;
inline constexpr TextOptions kVerticalScrollBar = 0x2;
inline constexpr TextOptions kAutoScrollVertically = 0x4;
inline constexpr TextOptions kHorizontalScrollBar = 0x8;
inline constexpr TextOptions kAutoScrollHorizontally = 0x10;
inline constexpr TextOptions kScrollBarOnLeft = 0x20;
inline constexpr TextOptions kTransparent = 0x40;
/// Return inserts a line break.
inline constexpr TextOptions kWantReturn = 0x80;
inline constexpr TextOptions kRightToLeft = 0x100;
inline constexpr TextOptions kPassword = 0x200;
inline constexpr TextOptions kReadOnly = 0x400;
inline constexpr TextOptions kSunkenBorder = 0x800;
/// Counts at creation only, and always reads as set.
inline constexpr TextOptions kVerticalWriting = 0x2000;
/// The selection shows also without the focus.
inline constexpr TextOptions kKeepSelectionVisible = 0x4000;
inline constexpr TextOptions kDetectLinks = 0x8000;
inline constexpr TextOptions kEnabled = 0x20000;
inline constexpr TextOptions kShown = 0x40000;
inline constexpr TextOptions kWordWrap = 0x80000;
inline constexpr TextOptions kRichText = 0x200000;
inline constexpr TextOptions kDragOut = 0x400000;
inline constexpr TextOptions kRedrawSuspended = 0x800000;
inline constexpr TextOptions kAcceptDrops = 0x1000000;
/// Includes 0x1000, 0x10000 and 0x100000, which are only kept for the caller.
inline constexpr TextOptions kAll = 0x1FFFFFF;

}  // namespace text_option

enum class TextScope : uint8_t { kWholeText, kSelection };

inline constexpr int32_t kEndOfText = -1;

/// The UTF-16 units from `start`, counted from 0, to just before `end`. The default is the whole text.
struct TextRange {
    int32_t start = 0;
    int32_t end = kEndOfText;

    [[nodiscard]] constexpr bool IsEmpty() const { return start == end; }
    /// Not for a range that ends at `kEndOfText`.
    [[nodiscard]] constexpr int32_t Length() const { return end - start; }
    bool operator==(const TextRange&) const = default;
};

enum class Justification : int32_t {
    kDefault = 0,
    kLeft = 1,
    kRight = 2,
    kCenter = 3,
    kMixed = 4,  ///< Only ever an answer.
    kJustified = 5,
};

/// The look of some characters. An absent part is left alone when the style is set, and differs among the
/// characters when it is read.
struct NativeTextStyle {
    std::optional<std::wstring> font_name = {};
    /// In pixels of the screen.
    std::optional<double> size = {};
    /// A Windows character set.
    std::optional<uint8_t> char_set = {};
    std::optional<bool> bold = {};
    std::optional<bool> italic = {};
    std::optional<bool> underline = {};
    std::optional<bool> strikeout = {};
    /// Automatic colours read as the system's.
    std::optional<ColorRef> color = {};
    std::optional<ColorRef> back_color = {};
    std::optional<Justification> justification = {};
};

struct TextInsets {
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;
};

/// In pixels.
struct TextMargins {
    int32_t left = 0;
    int32_t right = 0;
};

struct TextSearch {
    bool match_case = false;
    bool whole_word = false;
};

enum class TextScrollUnit : uint8_t { kLines, kPixels, kPages };

enum class DroppedTextKind : uint8_t { kRtf, kUtf16, kAnsi };

/// The events that an editor's owner cares about. All of them reach the host whatever it says: its one effect
/// is that, with `keyboard` and `key_down`, a typed character that is not among `keys` marks the editor
/// modified before the host sees it. Without keys nothing does.
struct TextEventFilter {
    struct Key {
        wchar_t character = 0;
        uint16_t virtual_key = 0;
        /// The key counts only with one of these held, or with any if there are none.
        KeyModifiers modifiers = {};

        bool operator==(const Key&) const = default;
    };

    bool mouse = true;
    bool mouse_down = true;
    bool mouse_up = true;
    bool mouse_move = true;
    bool keyboard = true;
    bool key_down = true;
    bool key_up = true;
    std::vector<Key> keys = {};

    /// Whether each kind of event that is on has at least one of its events.
    [[nodiscard]] bool IsValid() const {
        return (!mouse || mouse_down || mouse_up || mouse_move) && (!keyboard || key_down || key_up);
    }
    bool operator==(const TextEventFilter&) const = default;
};

/// The character codes by which key events name the keys that type nothing.
namespace char_code {

inline constexpr uint8_t kHome = 1;
inline constexpr uint8_t kEnd = 4;
inline constexpr uint8_t kHelp = 5;
inline constexpr uint8_t kBackspace = 8;
inline constexpr uint8_t kPageUp = 11;
inline constexpr uint8_t kPageDown = 12;
inline constexpr uint8_t kReturn = 13;
inline constexpr uint8_t kFunctionKey = 16;
inline constexpr uint8_t kEscape = 27;
inline constexpr uint8_t kLeft = 28;
inline constexpr uint8_t kRight = 29;
inline constexpr uint8_t kUp = 30;
inline constexpr uint8_t kDown = 31;
inline constexpr uint8_t kDelete = 127;

/// Whether the key only moves the caret.
constexpr bool IsNavigation(uint8_t code) {
    return code == kHome || code == kEnd || code == kPageUp || code == kPageDown ||
           (code >= kLeft && code <= kDown);
}

}  // namespace char_code

}  // namespace oldpack
