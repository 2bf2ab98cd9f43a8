/*
 * Writes the contents of resources for bars and for the controls on them. Each encoder reads named
 * fields from a parsed statement and appends them to the output, so the order and width of the
 * calls are the binary layout. The order of the fields in the source doesn't matter. Lists are
 * written as a 16-bit count and then their entries, and constant zeros fill places for which the
 * source has no field.
 */
#include "resource_compiler/encoders/encoders.h"

namespace resource_compiler {
namespace {

/// What the resources of all controls begin with.
void EncodeControlHeader(const Statement& resource, Output& output) {
    // The order of these names is the order in the output: five numbers of 32 bits, or 20 bytes.
    // One that is left out becomes 0.
    for (const char* field : {"command", "left", "top", "width", "height"}) {
        output.U32(resource.Field(field, 0).U32());
    }
}

void EncodeInputFilter(const Statement& resource, Output& output) {
    const Value* filter = resource.FindField("filter");
    const uint32_t number = !filter ? 0
                                    : filter->Choice({{"integer", 1},
                                                      {"positive_integer", 2},
                                                      {"real", 3},
                                                      {"positive_real", 4},
                                                      {"integer_and_unit", 5}});
    // The number is stored negated in 16 bits: integer becomes 0xFFFF and integer_and_unit 0xFFFB,
    // while no filter stays 0.
    output.U16(static_cast<uint16_t>(-number));
}

// Reads a four-character code, or gives the caller's default when the source doesn't name one.
uint32_t CodeField(const Statement& resource, std::string_view name, OSType otherwise) {
    return resource.Field(name, otherwise).U32();
}

void EncodeBarItem(const Statement& item, Output& output) {
    // The general form states its type and number itself, for types that have no keyword below.
    if (item.Keyword() == "item") {
        output.U32(item.Argument(0).U32());
        output.U16(item.Argument(1).U16());
        return;
    }
    // The keyword is wrapped in a value so that Choice can look it up and knows the place in the
    // source.
    const Value keyword{Value::Kind::kWord, 0, item.Keyword(), item.Where()};
    const OSType type = keyword.Choice({{"button", FourCC("XBUT")},
                                        {"group", FourCC("XGRP")},
                                        {"separator", FourCC("XSPC")},
                                        {"gap", FourCC("XTSP")}});
    output.U32(type);
    // Separators and gaps refer to nothing, so their argument is not asked for. The 0 keeps their
    // entries at 6 bytes like the others.
    output.U16(type == FourCC("XBUT") || type == FourCC("XGRP") ? item.Argument(0).U16() : 0);
}

void EncodeBarItems(const Statement& resource, Output& output) {
    // No keyword is demanded here, as EncodeBarItem tells the kinds of item apart.
    const auto items = resource.Block();
    output.U16(items.size());
    for (const Statement& item : items) EncodeBarItem(item, output);
}

/// The kinds of bar differ in what their third flag means.
void EncodeBarPlacement(const Statement& resource, const char* third_flag, Output& output) {
    // Unlike the flags and the position, the side is given no default.
    output.U8(resource.Field("side").Choice(
        {{"floating", 0}, {"left", 1}, {"top", 2}, {"right", 3}, {"bottom", 4}}));
    // The flags share one byte: shown and movable together give 0xA0. Bit 0x10 is the one whose
    // name the caller chooses.
    output.U8(resource.Field("flags", 0).Flags({{"shown", 0x80}, {"movable", 0x20}, {third_flag, 0x10}}));
    output.U32(resource.Field("left", 0).U32());
    output.U32(resource.Field("top", 0).U32());
    output.CountedField(resource.TextField("title"), kTextFieldSize);
}

}  // namespace

void EncodeDock(const Statement& resource, Output& output) {
    const auto bars = resource.Block("bar");
    output.U16(resource.Field("menu_bar", 0).U16());
    output.U16(resource.Field("status_bar", 0).U16());
    // The count must equal the number of entries that follow, so both come from the same list.
    output.U16(bars.size());
    for (const Statement& bar : bars) output.U16(bar.Argument(0).U16());
}

void EncodeBar(const Statement& resource, Output& output) {
    EncodeBarPlacement(resource, "own_row", output);
    EncodeBarItems(resource, output);
}

void EncodeMenuToolBar(const Statement& resource, Output& output) {
    EncodeBarPlacement(resource, "menu_button", output);
    // Two empty text fields lie between the placement and the items. EncodeBar has none, so the
    // layouts differ from here on.
    output.Zeros(2 * kTextFieldSize);
    EncodeBarItems(resource, output);
}

void EncodeMenuBar(const Statement& resource, Output& output) {
    const auto menus = resource.Block("menu");
    // The same two empty fields as in a menu tool bar, but here they come first, as a menu bar has
    // no placement.
    output.Zeros(2 * kTextFieldSize);
    output.U16(menus.size());
    for (const Statement& menu : menus) output.U16(menu.Argument(0).U16());
}

void EncodeButton(const Statement& resource, Output& output) {
    EncodeControlHeader(resource, output);
    output.CountedField(resource.TextField("title"), kTextFieldSize);
    output.U16(resource.Field("icon", 0).U16());
    output.U16(0);
    // The flags take one byte, so toggle and icon_set give 0x48. The zero byte after them fills up
    // 16 bits.
    output.U8(resource.Field("flags", 0)
                  .Flags({{"auto_repeat", 0x80},
                          {"toggle", 0x40},
                          {"alternate_font", 0x20},
                          {"frameless", 0x10},
                          {"icon_set", 0x08}}));
    output.U8(0);
}

void EncodeCheckBox(const Statement& resource, Output& output) {
    EncodeControlHeader(resource, output);
    output.CountedField(resource.TextField("title"), kTextFieldSize);
    output.U16(0);
    // The tri_state bit has the same value as auto_repeat of a button, so the meaning of a flag
    // depends on the kind of control.
    output.U8(resource.Field("flags", 0).Flags({{"tri_state", 0x80}}));
    output.U8(0);
}

void EncodeTextBox(const Statement& resource, Output& output) {
    EncodeControlHeader(resource, output);
    output.U16(0);
    output.U16(resource.Field("column_width", 0).U16());
}

void EncodeMenuButton(const Statement& resource, Output& output) {
    EncodeControlHeader(resource, output);
    output.CountedField(resource.TextField("title"), kTextFieldSize);
    output.U32(0);
    // A menu button whose source names no kind gets the code TEXT.
    output.U32(CodeField(resource, "kind", FourCC("TEXT")));
    output.U16(resource.Field("menu", 0).U16());
}

void EncodeChooser(const Statement& resource, Output& output) {
    EncodeControlHeader(resource, output);
    // A chooser has no title, so this zero follows the common header directly.
    output.U16(0);
    output.U16(resource.Field("icon", 0).U16());
    output.U16(resource.Field("menu", 0).U16());
}

void EncodeIconControl(const Statement& resource, Output& output) {
    const auto entries = resource.Block("value");
    EncodeControlHeader(resource, output);
    output.U16(0);
    // The field is shorter by the two bytes of the zero before it, so that both together take the
    // space of one usual text field.
    output.CountedField(resource.TextField("title"), kTextFieldSize - sizeof(uint16_t));
    output.U16(0);
    output.U16(entries.size());
    for (const Statement& entry : entries) {
        // An entry is a value and its icon, 4 bytes in all. The icon has no default, so each value
        // has to name one.
        output.U16(entry.Argument(0).U16());
        output.U16(entry.Field("icon").U16());
    }
}

void EncodeKeyListener(const Statement& resource, Output& output) {
    EncodeControlHeader(resource, output);
    // Here the zero stands before the title, whereas an edit box has it after.
    output.U16(0);
    output.CountedField(resource.TextField("title"), kTextFieldSize);
}

void EncodeEditBox(const Statement& resource, Output& output) {
    EncodeControlHeader(resource, output);
    output.CountedField(resource.TextField("title"), kTextFieldSize);
    output.U16(0);
    // The filter lies between two zeros of 16 bits, and is written even when the source names
    // none.
    EncodeInputFilter(resource, output);
    output.U16(0);
}

void EncodeDropDown(const Statement& resource, Output& output) {
    // The texts of the items have a field size of their own, apart from that of the title.
    constexpr size_t kItemFieldSize = 64;
    const auto items = resource.Block();
    EncodeControlHeader(resource, output);
    output.CountedField(resource.TextField("title"), kTextFieldSize);
    output.U32(0);
    EncodeInputFilter(resource, output);
    output.U32(CodeField(resource, "source", FourCC("TEXT")));
    output.U8(resource.Field("rows", 0).U8());
    // An editable and sorted list gives 0x90.
    output.U8(resource.Field("flags", 0).Flags({{"editable", 0x80}, {"sorted", 0x10}}));
    output.U16(items.size());
    for (const Statement& item : items) {
        // Each item begins with 16 zero bits, which the count above does not include.
        output.U16(0);
        output.CountedField(item.Argument(0), kItemFieldSize);
    }
}

}  // namespace resource_compiler
