// Putting values and formulas into single cells, and reading them back.

#include "commands/area_locker.h"
#include "commands/command_groups.h"
#include "core/is_one_of.h"
#include "graphics/pictures/image_data.h"
#include "model/cells/cell_value.h"
#include "model/formula/formula_cell.h"
#include "model/host_refusals.h"
#include "model/sheet_value.h"
#include "sheet/content/entered_text.h"
#include "sheet/links/sources/host_element.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/numbers.h"

namespace {

/// In the order of the codes by which programs know them.
constexpr std::array kValueTypes = {ValueKind::kEmpty,   ValueKind::kReal,   ValueKind::kString,
                                    ValueKind::kHour,    ValueKind::kDate,   ValueKind::kLong8,
                                    ValueKind::kBoolean, ValueKind::kPicture};

// Setting

/// Whether a whole number or a time of the host that the cell shows can hold the value.
bool HasRoomBehind(tsTessera& sheet, tsCellPosition cell, const VValue& value) {
    if (!sheet.ShowsHostData(cell)) return true;
    const ValueKind kind = sheet.GetValueKindAt(cell);
    // A variable that holds a time becomes a number.
    return (kind == ValueKind::kHour && !sheet.GetContent(cell)->IsField()) || HasRoomFor(value, kind);
}

/// For any value but a text.
void Store(const tsAreaLocker& sheet, tsCellPosition cell, std::unique_ptr<VValue> value) {
    sheet.Require(!value || HasRoomBehind(*sheet, cell, *value), kErrorBadFormula);
    sheet->SetCellValue(cell, std::move(value));
}

void SetValue(const tsCommandCall& call, std::unique_ptr<VValue> value) {
    const tsAreaLocker sheet(call);
    Store(sheet, sheet.CheckedUnlinkedCell(call.Cell(2)), std::move(value));
    sheet.Refresh();
}

void EnterText(const tsAreaLocker& sheet, tsCellPosition cell, VText text) {
    sheet.Require(sheet->SetCellValue(cell, std::make_unique<VText>(std::move(text))), kErrorBadFormula);
    sheet.Refresh();
}

void SetCellText(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsCellPosition cell = sheet.CheckedUnlinkedCell(call.Cell(2));
    EnterText(sheet, cell, call.Text(4));
}

void SetCellFormula(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsCellPosition cell = sheet.CheckedUnlinkedCell(call.Cell(2));
    VText text = call.Text(4);
    sheet.Require(text.View().starts_with(L'='), kErrorBadFormula);
    const tsCellData* content = sheet->GetContent(cell);
    if (content && content->ShowsHostData()) return EnterText(sheet, cell, std::move(text));
    // A cell that keeps entries as text gets the formula, too.
    sheet->ReplaceContent(cell, sheet->MakeFormulaCell(cell, text), tsReport::kYes);
    sheet.Refresh();
}

void SetCellReal(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsCellPosition cell = sheet.CheckedUnlinkedCell(call.Cell(2));
    const double number = call.Real(4);
    if (sheet->ShowsHostData(cell)) {
        Store(sheet, cell, std::make_unique<VReal>(number));
    } else {
        // Most cells are filled so, and hold the number without an object for it.
        sheet->ReplaceContent(cell, std::make_unique<tsCellValue>(number), tsReport::kYes);
    }
    sheet.Refresh();
}

/// A day that exists, or the host's empty date.
VDate CheckedDate(const tsCommandCall& call, int argument) {
    VDate date(call.Date(argument));
    if (date.GetDate() == DateRecord()) return date;
    date.Normalize();
    RequireDirectly(date.GetDate() == call.Date(argument), kErrorBadChoice);
    return date;
}

void SetCellDate(tsCommandCall& call) {
    SetValue(call, std::make_unique<VDate>(CheckedDate(call, 4)));
}

void SetCellTime(tsCommandCall& call) {
    SetValue(call, std::make_unique<VHour>(call.Long(4)));
}

void SetCellDateTime(tsCommandCall& call) {
    SetValue(call, std::make_unique<VLong8>(CheckedDate(call, 4).GetSeconds() + call.Long(5)));
}

void SetCellBoolean(tsCommandCall& call) {
    SetValue(call, std::make_unique<VBoolean>(call.Flag(4)));
}

void SetCellPicture(tsCommandCall& call) {
    SetValue(call, call.Picture(4));
}

// Reading. No value is converted: one of another kind reads as zero or as empty.

/// Null when the cell shows none. What the host does not give now is not empty.
std::unique_ptr<VValue> ReadValue(const tsAreaLocker& sheet, tsCellPosition cell) {
    const StUnreadData unread;
    std::unique_ptr<VValue> value = sheet->GetCellValueCopy(cell);
    sheet.Require(!unread.Any(), kErrorCommandFailed);
    return value;
}

std::unique_ptr<VValue> ShownValue(const tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    sheet->CheckCellBounds(call.Cell(2));
    return ReadValue(sheet, call.Cell(2));
}

ValueKind KindOf(const std::unique_ptr<VValue>& value) {
    return value ? value->GetKind() : ValueKind::kEmpty;
}

DateRecord DateOf(const std::unique_ptr<VValue>& value) {
    const ValueKind kind = KindOf(value);
    return kind == ValueKind::kDate || kind == ValueKind::kLong8 ? GetDateOf(*value) : DateRecord();
}

int32_t TimeOf(const std::unique_ptr<VValue>& value) {
    const ValueKind kind = KindOf(value);
    return kind == ValueKind::kHour || kind == ValueKind::kLong8 ? GetTimeOf(*value) : 0;
}

void GetCellValueType(tsCommandCall& call) {
    const auto type = std::ranges::find(kValueTypes, KindOf(ShownValue(call)));
    call.ReturnLong(type == kValueTypes.end() ? 0 : static_cast<int32_t>(type - kValueTypes.begin()));
}

void GetCellText(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsCellPosition cell = call.Cell(2);
    sheet->CheckCellBounds(cell);
    const std::unique_ptr<VValue> value = ReadValue(sheet, cell);
    const bool is_text = KindOf(value) == ValueKind::kString;
    call.ReturnText(is_text ? VText(TextForPrograms(*sheet, cell, TextOf(*value).View())) : VText());
}

void GetCellReal(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsCellPosition cell = call.Cell(2);
    sheet->CheckCellBounds(cell);
    // Most cells that are read so hold a real, which needs no copy.
    const tsCellData* content = sheet->GetContent(cell);
    if (const auto number = content ? content->PeekNumber() : std::nullopt) return call.ReturnReal(*number);

    const auto value = ReadValue(sheet, cell);
    using enum ValueKind;
    // A cell bound to one of the host's integers shows a kWord.
    const bool is_number = IsOneOf(KindOf(value), {kReal, kWord, kLong, kLong8});
    call.ReturnReal(is_number ? value->GetReal() : 0);
}

void GetCellDate(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    call.ReturnDate(DateOf(ReadValue(sheet, sheet.CheckedCellOrEnd(call.Cell(2)))));
}

void GetCellTime(tsCommandCall& call) {
    call.ReturnLong(TimeOf(ShownValue(call)));
}

void GetCellDateTime(tsCommandCall& call) {
    // A failure leaves them empty.
    call.SetDate(4, {});
    call.SetLong(5, 0);
    const auto value = ShownValue(call);
    call.SetDate(4, DateOf(value));
    call.SetLong(5, TimeOf(value));
}

void GetCellBoolean(tsCommandCall& call) {
    const auto value = ShownValue(call);
    call.ReturnLong(KindOf(value) == ValueKind::kBoolean && value->GetBoolean());
}

void GetCellPicture(tsCommandCall& call) {
    const auto value = ShownValue(call);
    if (const auto* picture = dynamic_cast<const VImageData*>(value.get())) call.ReturnPicture(picture);
}

void GetCellFormula(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsCellPosition cell = call.Cell(2);
    sheet->CheckCellBounds(cell);
    const tsCellFormula* formula = AsFormula(sheet->GetCellData(cell));
    call.ReturnText(formula ? formula->GetFormulaText(cell) : VText());
}

}  // namespace

tsCommandGroup CellValueCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"GetCellValueType", GetCellValueType}, {"SetCellString", SetCellText},
        {"GetCellString", GetCellText},         {"SetCellText", SetCellText},
        {"GetCellText", GetCellText},           {"SetCellReal", SetCellReal},
        {"GetCellReal", GetCellReal},           {"SetCellDate", SetCellDate},
        {"GetCellDate", GetCellDate},           {"SetCellTime", SetCellTime},
        {"GetCellTime", GetCellTime},           {"SetCellDateTime", SetCellDateTime},
        {"GetCellDateTime", GetCellDateTime},   {"SetCellBoolean", SetCellBoolean},
        {"GetCellBoolean", GetCellBoolean},     {"SetCellPicture", SetCellPicture},
        {"GetCellPicture", GetCellPicture},     {"SetCellFormula", SetCellFormula},
        {"GetCellFormula", GetCellFormula},
    };
    return kHandlers;
}
