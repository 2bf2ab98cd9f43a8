#include "views/commands/shortcut.h"

#include <algorithm>

#include "views/toolkit_resources.h"

namespace oldpack {
namespace {

// Items of the list of key names.
constexpr int16_t kControlName = 2;
constexpr int16_t kAltName = 3;
constexpr int16_t kShiftName = 4;

constexpr size_t kRecordSize = 6;
// A record's flags: the modifiers in the high nibble, which of them count in the low one.
constexpr int kModifiersShift = 4;
constexpr uint8_t kControlBit = 0x08;
constexpr uint8_t kAltBit = 0x04;
constexpr uint8_t kShiftBit = 0x02;
constexpr uint8_t kFourthSwitch = 0x10;

KeyModifiers ModifiersOf(int nibble) {
    return {(nibble & kControlBit) != 0, (nibble & kAltBit) != 0, (nibble & kShiftBit) != 0};
}

}  // namespace

std::wstring VShortcut::GetText() const {
    std::wstring text;
    const auto add_modifier = [&text](bool held, int16_t name) {
        if (held) text += GetKeyText(name) + L'+';
    };
    add_modifier(IsControlKeyDown(), kControlName);
    add_modifier(IsAltKeyDown(), kAltName);
    add_modifier(IsShiftKeyDown(), kShiftName);
    return text + GetKeyName();
}

const VShortcut* VShortcutList::FindByCommand(CommandID command) const {
    const auto found = std::ranges::find(shortcuts_, command, &VShortcut::GetCommandID);
    return found == shortcuts_.end() ? nullptr : &*found;
}

const VShortcut* VShortcutList::FindByKey(const VKeySwitch& key) const {
    const auto found =
        std::ranges::find_if(shortcuts_, [&key](const VShortcut& shortcut) { return shortcut.Matches(key); });
    return found == shortcuts_.end() ? nullptr : &*found;
}

VShortcutList LoadShortcutList(VResourceFile_base& file, int16_t id) {
    VShortcutList list;
    VResourceReader resource(file, FourCC("XKEY"), id);
    for (int32_t left = resource.RecordCount(kRecordSize); left > 0; --left) {
        const CommandID command = resource.I32();
        const KeyCode key = resource.U8();
        const uint8_t flags = resource.U8();
        VShortcut shortcut(command, key, ModifiersOf(flags >> kModifiersShift), (flags & kFourthSwitch) != 0);
        shortcut.SetSignificant(ModifiersOf(flags));
        list.Add(shortcut);
    }
    return list;
}

}  // namespace oldpack
