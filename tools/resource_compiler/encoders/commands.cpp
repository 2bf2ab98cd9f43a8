/*
 * Writes the contents of resources for command lists, keyboard shortcuts and menus. Each encoder
 * takes the entries of a statement's block, writes their count and then one record for each. The
 * helpers turn the words of the source into the codes of keys and menu items, and choose the text
 * that an item stores. As the records have no labels, the order of the writes is the format.
 */
#include "resource_compiler/encoders/encoders.h"
#include "views/input/key_codes.h"

namespace resource_compiler {
namespace {

namespace key = oldpack::key;

constexpr Symbol kCheckable = {"checkable", 0x80};
constexpr Symbol kToggle = {"toggle", 0x10};
/// Every modifier counts in a match, or C would match Ctrl+C.
constexpr uint8_t kAllModifiersSignificant = 0x0E;

// A key can be given as a number, which is used as it stands, as a text of one character, or as a
// word. The text "A" gives its character code, 65.
uint8_t KeyCodeOf(const Value& name) {
    if (name.kind == Value::Kind::kNumber) return name.U8();
    if (name.kind == Value::Kind::kText) {
        const std::string& text = name.Text(1);
        if (text.empty() || (text[0] >= 'a' && text[0] <= 'z'))
            name.Fail("a key is a digit or a capital letter");
        return text[0];
    }
    // Tries f1 up to f12, so the word f5 gives key::Function(5). Any other word goes on to the
    // table below.
    for (int number = 1; key::Function(number) <= key::kF12; ++number) {
        if (name.Word() == "f" + std::to_string(number)) return key::Function(number);
    }
    // clang-format off
    return name.Choice({
        {"tab", key::kTab},             {"return", key::kReturn},     {"space", key::kSpace},
        {"home", key::kHome},           {"end", key::kEnd},           {"page_up", key::kPageUp},
        {"page_down", key::kPageDown},  {"left", key::kLeft},         {"right", key::kRight},
        {"up", key::kUp},               {"down", key::kDown},         {"backspace", key::kBackspace},
        {"delete", key::kDelete},       {"enter", key::kEnter},       {"escape", key::kEscape},
        {"help", key::kHelp},
    });
    // clang-format on
}

OSType MenuItemKindOf(const Statement& entry) {
    const Value keyword{Value::Kind::kWord, 0, entry.Keyword(), entry.Where()};
    // clang-format off
    return keyword.Choice({
        {"text", FourCC("TEXT")},     {"name", FourCC("NAME")},   {"line", FourCC("LINE")},
        {"submenu", FourCC("HIER")},  {"colors", FourCC("HCOL")}, {"patterns", FourCC("HPAT")},
        {"fonts", FourCC("FONT")},    {"outline_fonts", FourCC("FNTT")},
    });
    // clang-format on
}

Value MenuItemTextOf(const Statement& entry, OSType kind) {
    // Lines and names keep this empty text. It carries the entry's location, so that a failure can
    // still point to the source.
    Value text{Value::Kind::kText, 0, {}, entry.Where()};
    if (kind == FourCC("HIER")) {
        // A submenu stores the number of its menu as decimal digits in the text field: 130 becomes
        // the text "130".
        text.text = std::to_string(entry.Argument(1).Number(1, INT16_MAX));
    } else if (kind != FourCC("LINE") && kind != FourCC("NAME")) {
        text = entry.Argument(1);
    }
    return text;
}

}  // namespace

void EncodeCommandList(const Statement& resource, Output& output) {
    const auto records = resource.Block();
    output.U16(records.size());
    for (const Statement& record : records) {
        const bool is_group = record.Keyword() == "group";
        if (!is_group && record.Keyword() != "command") record.Fail("expected command or group");
        // The sign marks a group, so the source may give only positive numbers. That also means
        // the negation can't overflow.
        const auto number = static_cast<int32_t>(record.Argument(0).Number(1, INT32_MAX));
        // Group 7 is stored as -7, and command 7 as 7.
        output.I32(is_group ? -number : number);
        output.CountedField(record.Argument(1), kTextFieldSize);
    }
}

void EncodeShortcuts(const Statement& resource, Output& output) {
    const auto shortcuts = resource.Block("key");
    output.U16(shortcuts.size());
    for (const Statement& shortcut : shortcuts) {
        output.U32(shortcut.Argument(0).U32());
        output.U8(KeyCodeOf(shortcut.Argument(1)));
        const uint32_t held =
            shortcut.Field("with", 0).Flags({{"control", 0x80}, {"alt", 0x40}, {"shift", 0x20}});
        // The three parts use different bits. Control and shift give 0xA0, the significance bits
        // make it 0xAE, and toggle makes it 0xBE.
        output.U8(held | kAllModifiersSignificant | shortcut.Field("flags", 0).Flags({kToggle}));
    }
}

void EncodeMenu(const Statement& resource, Output& output) {
    const auto entries = resource.Block();
    output.CountedField(resource.TextField("title"), kTextFieldSize);
    output.U32(resource.Field("command", 0).U32());
    output.U16(entries.size());
    for (const Statement& entry : entries) {
        const OSType kind = MenuItemKindOf(entry);
        // The kind decides which text is stored, so it is worked out first, although it is written
        // only after the command.
        output.CountedField(MenuItemTextOf(entry, kind), kTextFieldSize);
        output.U16(entry.Field("icon", 0).U16());
        output.U16(0);
        // A line triggers nothing and needs no argument, so none is asked for.
        output.U32(kind == FourCC("LINE") ? 0 : entry.Argument(0).U32());
        output.U32(kind);
        output.U8(entry.Field("flags", 0).Flags({kCheckable}));
        output.U8(0);
        output.U16(entry.Field("parameter", 0).U16());
    }
}

}  // namespace resource_compiler
