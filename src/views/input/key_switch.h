#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "abi/event_record.h"
#include "views/input/key_codes.h"

namespace oldpack {

/// One key press, or a pattern that presses are matched against.
class VKeySwitch {
public:
    VKeySwitch() = default;
    VKeySwitch(wchar_t character, KeyCode key, KeyModifiers modifiers = {})
        : character_(character), key_(key), modifiers_(modifiers) {}
    VKeySwitch(const EventRecord& event, bool option);

    /// False when the event holds only the first byte of a double-byte character: the switch is
    /// then empty until the next event completes it.
    bool SetFromEvent(const EventRecord& event, bool option);
    [[nodiscard]] bool HasEvent() const { return event_.has_value(); }
    [[nodiscard]] const std::optional<EventRecord>& GetEventRecord() const { return event_; }
    /// The event of the first byte, when the character took two.
    [[nodiscard]] const std::optional<EventRecord>& GetLeadEvent() const { return lead_; }
    [[nodiscard]] bool IsDoubleByte() const { return event_ && lead_; }
    /// The flag that came with the event.
    [[nodiscard]] bool GetOption() const { return option_; }

    /// 0 for a control character.
    [[nodiscard]] wchar_t GetCharacter() const { return character_; }
    /// The event's character byte or, without an event, the character in Mac Roman.
    [[nodiscard]] uint8_t GetCharCode() const;
    [[nodiscard]] KeyCode GetKey() const { return key_; }
    [[nodiscard]] std::wstring GetKeyName() const;
    [[nodiscard]] KeyModifiers GetModifiers() const { return modifiers_; }
    [[nodiscard]] bool IsControlKeyDown() const { return modifiers_.control; }
    [[nodiscard]] bool IsAltKeyDown() const { return modifiers_.alt; }
    [[nodiscard]] bool IsShiftKeyDown() const { return modifiers_.shift; }
    void SetCharacter(wchar_t character) { character_ = character; }
    void SetKey(KeyCode key) { key_ = key; }
    void SetModifiers(KeyModifiers modifiers) { modifiers_ = modifiers; }

    /// Which modifiers `Matches` compares; none at first.
    void SetSignificant(KeyModifiers significant) { significant_ = significant; }
    /// Whether both are the same key, with the same state of each modifier that is significant to either
    /// side.
    [[nodiscard]] bool Matches(const VKeySwitch& other) const;
    [[nodiscard]] bool DiffersFrom(const VKeySwitch& other) const { return !Matches(other); }

private:
    std::optional<EventRecord> event_;
    std::optional<EventRecord> lead_;
    bool option_ = false;
    wchar_t character_ = 0;
    KeyCode key_ = key::kNone;
    KeyModifiers modifiers_;
    KeyModifiers significant_;
};

}  // namespace oldpack
