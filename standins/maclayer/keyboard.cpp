#include "abi/mac_layer/keyboard.h"

#include <string_view>

#include "abi/event_record.h"

namespace mac {

// Key codes are made from Windows' virtual keys, which follow the keyboard layout already.
uint8_t KeyTranslate(uint16_t key_and_modifiers) {
    constexpr std::string_view kLetterOfKey = "asdfhgzxcv.bqweryt.............ou.ip.lj.k....nm";
    constexpr uint16_t kKeyMask = 0x7F;

    const size_t key = key_and_modifiers & kKeyMask;
    if (key >= kLetterOfKey.size() || kLetterOfKey[key] == '.') return 0;
    const bool capital = (key_and_modifiers & (kEventShiftKey | kEventCapsLock)) != 0;
    return static_cast<uint8_t>(kLetterOfKey[key] - 'a' + (capital ? 'A' : 'a'));
}

}  // namespace mac
