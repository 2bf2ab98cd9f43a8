/*
 * Translates between key numberings by searching small tables of runs: Windows virtual keys and
 * Mac key codes become host key codes, and host codes or Mac characters become named keys. The
 * tables share one lookup, which answers 0 for a miss, and 0 is the "none" value of both result
 * types. Mac keys reach their names in two steps, through the host code.
 */
#include "views/input/key_codes.h"

#include <span>

#include "abi/event_record.h"
#include "abi/mac_layer/keyboard.h"
#include "core/ascii.h"
#include "host/system/system.h"

namespace oldpack {
namespace {

/// `count` consecutive codes from `from` stand for as many from `to`.
struct KeyRun {
    // A code matches when it lies in [from, from + count); its distance from the start is added to
    // the target.
    int32_t from;
    int32_t to;
    int32_t count = 1;
};

constexpr int32_t Number(NamedKey key) {
    return static_cast<int32_t>(key);
}

// clang-format off
constexpr KeyRun kFromVirtualKey[] = {
    {VK_CANCEL, key::kCancel},     {VK_BACK, key::kBackspace},   {VK_TAB, key::kTab},
    {VK_CLEAR, key::kDelete},      {VK_RETURN, key::kReturn},    {VK_PAUSE, key::kPause},
    {VK_SHIFT, key::kShift},       {VK_LSHIFT, key::kShift},     {VK_RSHIFT, key::kShift},
    {VK_CONTROL, key::kControl},   {VK_LCONTROL, key::kControl}, {VK_RCONTROL, key::kControl},
    {VK_ESCAPE, key::kEscape},     {VK_SPACE, key::kSpace},      {VK_PRIOR, key::kPageUp},
    {VK_NEXT, key::kPageDown},     {VK_END, key::kEnd},          {VK_HOME, key::kHome},
    {VK_LEFT, key::kLeft},         {VK_UP, key::kUp},            {VK_RIGHT, key::kRight},
    {VK_DOWN, key::kDown},         {VK_PRINT, key::kPrint},      {VK_EXECUTE, key::kEnter},
    {VK_INSERT, key::kInsert},     {VK_DELETE, key::kDelete},    {VK_HELP, key::kHelp},
    {VK_MULTIPLY, '*'},            {VK_ADD, '+'},                {VK_SUBTRACT, '-'},
    {VK_DECIMAL, '.'},             {VK_DIVIDE, '/'},
    {'0', '0', 10},                {'A', 'A', 26},
    {VK_NUMPAD0, key::kKeypad0, 10},
    {VK_F1, key::kF1, 12},
};

// Codes 18 to 21 are the digits 1 to 4, but 22 is 6 and 23 is 5, so those need entries of their
// own. The keypad digits take two runs because code 90 lies between 7 (89) and 8 (91).
constexpr KeyRun kFromMacKey[] = {
    {18, '1', 4}, {22, '6'}, {23, '5'}, {25, '9'}, {26, '7'}, {28, '8'}, {29, '0'}, {44, '='},
    {36, key::kReturn},      {48, key::kTab},         {49, key::kSpace},       {51, key::kBackspace},
    {52, key::kEnter},       {76, key::kEnter},       {53, key::kEscape},
    {65, '.'}, {67, '*'}, {69, '+'}, {75, '/'}, {78, '-'},
    {82, key::kKeypad0, 8},  {91, key::kKeypad0 + 8, 2},
    {122, key::Function(1)}, {120, key::Function(2)},  {99, key::Function(3)},   {118, key::Function(4)},
    {96, key::Function(5)},  {97, key::Function(6)},   {98, key::Function(7)},   {100, key::Function(8)},
    {101, key::Function(9)}, {109, key::Function(10)}, {103, key::Function(11)}, {111, key::Function(12)},
    {105, key::kPrint},      {107, key::kCancel},      {113, key::kPause},       {114, key::kHelp},
    {115, key::kHome},       {119, key::kEnd},         {116, key::kPageUp},      {121, key::kPageDown},
    {117, key::kDelete},     {123, key::kLeft},        {124, key::kRight},       {126, key::kUp},
    {125, key::kDown},
};

// The longer runs hold only while the host codes and the enum list the same keys in the same
// order. The run of 8 from Home covers 138 to 145, so kDown, 145, becomes 22 + 7 = 29,
// NamedKey::kDown.
constexpr KeyRun kNamedKeys[] = {
    {key::kTab, Number(NamedKey::kTab)},             {key::kReturn, Number(NamedKey::kReturn)},
    {key::kSpace, Number(NamedKey::kSpace)},         {key::kHome, Number(NamedKey::kHome), 8},
    {key::kBackspace, Number(NamedKey::kBackspace)}, {key::kDelete, Number(NamedKey::kForwardDelete)},
    {key::kEnter, Number(NamedKey::kEnter)},         {key::kEscape, Number(NamedKey::kEscape)},
    {key::kHelp, Number(NamedKey::kHelp)},           {key::kPrint, Number(NamedKey::kF13), 3},
    {key::kF1, Number(NamedKey::kF1), 12},
};

// The run of 4 maps the characters 28 to 31 to left, right, up and down, in the enum's order.
constexpr KeyRun kNamedCharacters[] = {
    {3, Number(NamedKey::kEnter)},     {'\b', Number(NamedKey::kBackspace)}, {'\t', Number(NamedKey::kTab)},
    {'\r', Number(NamedKey::kReturn)}, {27, Number(NamedKey::kEscape)},      {28, Number(NamedKey::kLeft), 4},
    {' ', Number(NamedKey::kSpace)},
};
// clang-format on

constexpr uint16_t kMacKeyMask = 0x7F;

/// 0 for a code that no run holds.
template <typename Result>
Result LookUp(std::span<const KeyRun> runs, int64_t code) {
    // The first run that holds the code wins. The code is 64 bits wide, so a large unsigned
    // virtual key can't turn negative in the comparison.
    for (const KeyRun& run : runs) {
        if (code >= run.from && code < run.from + run.count) {
            return static_cast<Result>(run.to + code - run.from);
        }
    }
    return Result{};
}

}  // namespace

KeyModifiers KeyModifiers::FromEvent(uint16_t modifiers) {
    // The event's command key counts as control here; its control key is not read.
    return {.control = (modifiers & kEventCommandKey) != 0,
            .alt = (modifiers & kEventOptionKey) != 0,
            .shift = (modifiers & kEventShiftKey) != 0};
}

KeyModifiers KeyModifiers::Current() {
    return {VSystem::IsControlKeyDown(), VSystem::IsAltKeyDown(), VSystem::IsShiftKeyDown()};
}

KeyCode TranslateVirtualKey(uint32_t virtual_key) {
    // Left and right variants of shift and control fall together with the plain key. VK_F5 is 4
    // past VK_F1 and gives 158 + 4 = 162.
    return LookUp<KeyCode>(kFromVirtualKey, virtual_key);
}

KeyCode MacVirtualKeyToHostKey(uint16_t mac_key) {
    mac_key &= kMacKeyMask;
    // Keys in the table don't depend on the keyboard layout; the rest are asked of the layout
    // below.
    if (const auto known = LookUp<KeyCode>(kFromMacKey, mac_key)) return known;
    // Shift makes letters come out as capitals, which is how host codes write them. Other
    // characters than capitals and digits are turned down.
    const uint8_t typed = mac::KeyTranslate(mac_key | kEventShiftKey);
    return IsAsciiDigit(typed) || IsAsciiUpper(typed) ? typed : key::kNone;
}

NamedKey HostKeyToKey(int32_t key_code) {
    return LookUp<NamedKey>(kNamedKeys, key_code);
}

NamedKey MacVirtualKeyToKey(uint8_t mac_key) {
    // Code 126 becomes the host's kUp, 144, and then NamedKey::kUp. The layout is not consulted,
    // so a letter key gives kNone.
    return HostKeyToKey(LookUp<KeyCode>(kFromMacKey, mac_key));
}

NamedKey MacCharToKey(uint8_t mac_character) {
    return LookUp<NamedKey>(kNamedCharacters, mac_character);
}

}  // namespace oldpack
