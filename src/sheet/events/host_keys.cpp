/*
 * Translates key codes into the numbers that the host's programs expect, with 0 for a key in
 * neither table.
 */
#include "sheet/events/host_keys.h"

#include <array>

int32_t TranslateKeyForHost(KeyCode key) {
    constexpr std::array kFunctionKeys{122, 120, 99, 118, 96, 97, 98, 100, 101, 109, 103, 111};
    // The table starts at F1 and relies on consecutive key codes: F1 is entry 0 and gives -122,
    // F12 is entry 11 and gives -111.
    if (key >= key::kF1 && key <= key::kF12) return -kFunctionKeys[key - key::kF1];

    constexpr std::pair<KeyCode, int32_t> kOtherKeys[] = {
        {key::kTab, 9},       {key::kReturn, 13},   {key::kHome, 1},      {key::kEnd, 4},
        {key::kPageUp, 11},   {key::kPageDown, 12}, {key::kLeft, 28},     {key::kRight, 29},
        {key::kUp, 30},       {key::kDown, 31},     {key::kBackspace, 8}, {key::kDelete, 127},
        {key::kEnter, 3},     {key::kEscape, 27},   {key::kHelp, 5},      {key::kPrint, -5},
        {key::kCancel, -107}, {key::kPause, -113},
    };
    for (const auto& [known, host_code] : kOtherKeys) {
        if (known == key) return host_code;
    }
    return 0;
}
