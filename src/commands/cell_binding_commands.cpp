// Binding single cells to the host's variables and fields.

#include "commands/area_locker.h"
#include "commands/command_groups.h"
#include "core/is_one_of.h"
#include "host/engine/engine.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/array_column.h"
#include "sheet/links/sources/cell_field.h"
#include "sheet/links/sources/cell_variable.h"
#include "sheet/links/sources/element_reference.h"
#include "sheet/links/sources/field_column.h"

namespace {

constexpr int32_t kLongestNameGiven = 255;
// Applies to the whole answer, including any prefix and element number.
constexpr size_t kLongestNameAnswered = 40;

// `SetCellField` refuses a field of any other type with `kErrorBadFieldType`.
constexpr std::array kBindableFieldTypes = {
    HostKind::kAlpha,        HostKind::kText,    HostKind::kString, HostKind::kReal,
    HostKind::kPictureField, HostKind::kPicture, HostKind::kDate,   HostKind::kBoolean,
    HostKind::kInteger,      HostKind::kLong,    HostKind::kTime,
};

/// Null unless the cell lies in a linked column of that class.
template <typename Column>
const Column* LinkedColumnAt(const tsTessera& sheet, tsCellPosition cell) {
    // The link covers certain rows only, so a cell above or below them belongs to no linked column
    // even when its column has one.
    if (!sheet.IsLinkedRow(cell.row)) return nullptr;
    // The cast gives null both for a missing column and for one of another class, so callers need
    // a single test.
    return dynamic_cast<const Column*>(sheet.Links().GetColumn(cell.column).get());
}

/// The prefix is the one that programs write, whatever the host shows.
std::wstring NameWithPrefix(const tsVariableName& name) {
    return (name.scope == VariableScope::kInterprocess ? L"<>" : L"") + name.bare.ToWide();
}

std::wstring VariableNameAt(const tsTessera& sheet, tsCellPosition cell) {
    // A binding of the cell's own is looked for first, and the linked column only when there is
    // none.
    if (const auto* bound = dynamic_cast<const tsCellVariable*>(sheet.GetCellData(cell))) {
        return NameWithPrefix(bound->GetName());
    }
    const auto* column = LinkedColumnAt<tsLinkedArrayColumn>(sheet, cell);
    if (!column) return {};
    // Elements count from 1: when the linked range starts at row 5, row 7 shows element 7 - 5 + 1
    // = 3, and the name ends in "{3}".
    const int32_t element = cell.row - sheet.Links().GetRange()->GetFirstRow() + 1;
    return NameWithPrefix(column->GetName()) + L"{" + std::to_wstring(element) + L"}";
}

HostField FieldAt(const tsTessera& sheet, tsCellPosition cell) {
    if (const auto* bound = dynamic_cast<const tsCellField*>(sheet.GetCellData(cell)))
        return bound->GetField();
    const auto* column = LinkedColumnAt<tsLinkedFieldColumn>(sheet, cell);
    // A default `HostField` tells the caller that the cell shows no field.
    return column ? column->GetField() : HostField();
}

void SetCellVariable(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // Checks the cell before the name is looked at, so a cell that is outside or linked is the
    // error reported when both are bad.
    const tsCellPosition cell = sheet.CheckedUnlinkedCell(call.Cell(2));
    const VText name = call.Text(4, kLongestNameGiven);
    // An entry would go to a variable of that very name, and the array would stay as it is.
    sheet.Require(!NamesElement(name.View()), kErrorNoSuchVariable);
    sheet->SetVariableCell(cell, name);
    sheet.Refresh();
}

void GetCellVariable(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    call.ReturnText(
        VariableNameAt(*sheet, sheet.CheckedCellOrEnd(call.Cell(2))).substr(0, kLongestNameAnswered));
}

void SetCellField(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsCellPosition cell = sheet.CheckedUnlinkedCell(call.Cell(2));
    const HostField field{call.Integer(4), call.Integer(5)};
    const std::optional<HostKind> type = gEngine->GetFieldType(field);
    // Has to come before the next check, which reads `*type` and needs it to hold a value.
    sheet.Require(type.has_value(), kErrorNoSuchField);
    sheet.Require(IsOneOf(*type, kBindableFieldTypes), kErrorBadFieldType);
    sheet->SetFieldCell(cell, field);
    sheet.Refresh();
}

void GetCellField(tsCommandCall& call) {
    // Runs twice: once with an empty field and once with the one found, so arguments 4 and 5 are
    // set on every path.
    const auto answer = [&call](HostField field) {
        call.SetInteger(4, field.table);
        call.SetInteger(5, field.field);
    };
    answer({});  // What a failure leaves.
    // Made only after the first answer, because the constructor itself throws when the area does
    // not exist.
    const tsAreaLocker sheet(call);
    answer(FieldAt(*sheet, sheet.CheckedCellOrEnd(call.Cell(2))));
}

}  // namespace

tsCommandGroup CellBindingCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"SetCellVariable", SetCellVariable},
        {"GetCellVariable", GetCellVariable},
        {"SetCellField", SetCellField},
        {"GetCellField", GetCellField},
    };
    return kHandlers;
}
