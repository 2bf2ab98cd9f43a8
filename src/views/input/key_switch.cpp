/*
 * Turns key events into a character, a host key and modifiers, and compares the result with
 * patterns. A double-byte character arrives as two events, so the object carries the first one
 * over to the next call of SetFromEvent. A lead event without a main event means that the
 * character is still incomplete; both together mean that it took two bytes.
 */
#include "views/input/key_switch.h"

#include "values/intl/intl_manager.h"
#include "views/toolkit_resources.h"

namespace oldpack {
namespace {

// The low 16 bits of a key event's message: the key code above the character.
constexpr uint16_t kControlBackspace = 0x337F;
constexpr uint16_t kBackspace = 0x3308;

constexpr uint8_t kFirstNonAsciiByte = 0x80;

uint8_t CharacterByteOf(const EventRecord& event) {
    return static_cast<uint8_t>(event.message);
}

bool IsControlCharacter(wchar_t character) {
    return character < 0x20 || (character >= 0x7F && character <= 0x9F);
}

bool IsLeadByte(const VIntlMgr& language, uint8_t byte) {
    // A byte that gives no character by itself is taken as the first half of one.
    return language.IsDoubleByte() && byte >= kFirstNonAsciiByte && language.MacByteToUnit(byte) == 0;
}

}  // namespace

VKeySwitch::VKeySwitch(const EventRecord& event, bool option) {
    SetFromEvent(event, option);
}

bool VKeySwitch::SetFromEvent(const EventRecord& event, bool option) {
    // Read before the reset below, which clears every field, the significant modifiers included.
    // Once event_ is set, lead_ belongs to a finished character and must not be joined to this
    // event.
    const std::optional<EventRecord> waiting_lead = event_ ? std::nullopt : lead_;
    *this = VKeySwitch();
    option_ = option;

    auto key_and_byte = static_cast<uint16_t>(event.message);
    uint16_t modifiers = event.modifiers;
    // Both values have key code 0x33, which is 51, backspace. Only the character byte changes,
    // from 0x7F to 8, and the command flag later reads as control.
    if (key_and_byte == kControlBackspace) {
        key_and_byte = kBackspace;
        modifiers |= kEventCommandKey;
    }

    const VRef<VIntlMgr> keyboard_language = GetCurrentIntlMgr();
    const VIntlMgr& language = keyboard_language ? *keyboard_language : GetDefaultIntlMgr();
    // After a waiting first byte, the next byte completes the character even if it could itself be
    // a first byte.
    if (!waiting_lead && IsLeadByte(language, LOBYTE(key_and_byte))) {
        lead_ = event;
        return false;
    }

    std::string bytes;
    if (waiting_lead) bytes += static_cast<char>(CharacterByteOf(*waiting_lead));
    bytes += static_cast<char>(key_and_byte);
    const std::wstring typed = language.MacToUni(bytes);
    if (!typed.empty() && !IsControlCharacter(typed.front())) character_ = typed.front();

    // The record is kept unaltered, so GetCharCode still answers 0x7F for a control-backspace.
    event_ = event;
    lead_ = waiting_lead;
    key_ = MacVirtualKeyToHostKey(HIBYTE(key_and_byte));
    modifiers_ = KeyModifiers::FromEvent(modifiers);
    return true;
}

uint8_t VKeySwitch::GetCharCode() const {
    if (event_) return CharacterByteOf(*event_);
    const std::string bytes = GetDefaultIntlMgr().UniToMac({&character_, 1});
    return bytes.empty() ? 0 : static_cast<uint8_t>(bytes.front());
}

std::wstring VKeySwitch::GetKeyName() const {
    if (const NamedKey named = HostKeyToKey(key_); named != NamedKey::kNone) {
        return GetKeyText(static_cast<int16_t>(named));
    }
    const bool is_keypad_digit = key_ >= key::kKeypad0 && key_ <= key::kKeypad9;
    // Host code 132 is keypad 4: 132 - 128 + '0' gives '4'. Digits and letters are already their
    // own characters.
    return {static_cast<wchar_t>(is_keypad_digit ? key_ - key::kKeypad0 + L'0' : key_)};
}

bool VKeySwitch::Matches(const VKeySwitch& other) const {
    for (const auto modifier : {&KeyModifiers::control, &KeyModifiers::alt, &KeyModifiers::shift}) {
        // It is enough that one side marks the modifier. The typed characters are not compared.
        const bool significant = significant_.*modifier || other.significant_.*modifier;
        if (significant && modifiers_.*modifier != other.modifiers_.*modifier) return false;
    }
    return key_ == other.key_;
}

}  // namespace oldpack
