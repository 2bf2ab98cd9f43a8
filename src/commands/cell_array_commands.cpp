// Copying between a host array and a run of cells.

#include "commands/area_locker.h"
#include "commands/command_groups.h"
#include "core/is_one_of.h"
#include "host/engine/engine.h"
#include "model/formula/calc_request.h"
#include "model/host_refusals.h"
#include "model/sheet_value.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/content/entered_text.h"
#include "sheet/content/work_limit.h"
#include "sheet/editing/fill_cells.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/host_element.h"
#include "values/arrays/array_value.h"

namespace {

/// The arrays that go both ways. Pictures go into cells only.
bool HoldsPlainValues(const HostValue& array) {
    constexpr std::array kKinds = {
        HostKind::kRealArray, HostKind::kIntegerArray, HostKind::kLongArray,
        HostKind::kDateArray, HostKind::kTimeArray,    HostKind::kBooleanArray,
        HostKind::kTextArray, HostKind::kStringArray,  HostKind::kUnicodeTextArray};
    return IsOneOf(array.kind, kKinds);
}

// Where a run begins and which way it goes. Its length is not kept here, so callers pass the count
// along themselves.
struct CellRun {
    Axis along;
    tsCellPosition start;
};

/// From arguments 2 to 4: whether the run goes down, and its first cell.
CellRun CheckedRun(const tsAreaLocker& sheet, const tsCommandCall& call, int32_t count) {
    // With the flag set, the row changes from cell to cell: 5 elements from column 2, row 3 take
    // rows 3 to 7 of column 2.
    const Axis along = call.Flag(2) ? Axis::kRows : Axis::kColumns;
    return {along, sheet.CheckedRun(call.Cell(3), along, count)};
}

/// The text of a number is the one that the function TEXT gives, not the one for editing. In other arrays, a
/// text counts as what it would be as an entry, so that "(12)" is no 12. False when the host does not take
/// the value.
bool StoreElement(HostValue& array, int32_t index, const VValue& value) {
    if (VEngine::IsTextArrayKind(array)) return gEngine->SetArrayElementText(array, index, GetTextOf(value));
    if (value.GetKind() != ValueKind::kString) return StoreArrayElement(array, index, value);
    const VText text(WithoutQuotes(VStringView(static_cast<const VString&>(value))));
    const std::unique_ptr<VValue> spelled = text.GuessValue();
    if (spelled) return StoreArrayElement(array, index, *spelled);
    // When no value can be guessed, a text that spells no number leaves the element as it is and
    // still counts as stored. Otherwise the text itself is passed on, and the outcome of storing
    // it is the answer.
    return !SpellsNumber(text) || StoreArrayElement(array, index, text);
}

void ArrayToCells(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    HostValue& array = call.Array(6);
    sheet.Require(HoldsPlainValues(array) || array.kind == HostKind::kPictureArray, kErrorBadArgumentData);
    const CellRun run = CheckedRun(sheet, call, VEngine::GetArraySize(array));
    const tsArrayFill fill{
        .start = run.start, .along = run.along, .entry = call.Flag(5) ? tsEntry::kAsTyped : tsEntry::kRaw};
    // Asks about the very cells that the fill covers, before any is written, so that a refusal
    // leaves the sheet as it was.
    RequireEdit(*sheet, tsEditGate(*sheet).WhyNotStore(CellsToFill(fill, VEngine::GetArraySize(array))));

    const std::unique_ptr<VValue> elements = gEngine->NewValueFromHostValue(array);
    // Tested before the cast below, which relies on the value being an array.
    sheet.Require(elements && elements->IsArray(), kErrorBadArgumentData);
    StWrittenCells written(*sheet, tsReport::kNo, tsFitRows::kNo);
    FillCellsFromArray(written, static_cast<const VArrayValue&>(*elements), fill);
}

void CellsToArray(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    HostValue& array = call.Array(5);
    const int32_t count = call.Long(6);
    sheet.Require(count >= 1, kErrorBadArraySize);
    const CellRun run = CheckedRun(sheet, call, count);
    sheet.Require(HoldsPlainValues(array), kErrorBadArgumentData);
    // Comes before the resize, so a count that is refused leaves the host's array untouched.
    RequireManageable(*sheet, count);
    // Shrinking to 0 first drops the old elements. Otherwise those whose cells have no value,
    // which the loop skips, would keep what they held before.
    sheet.Require(gEngine->ResizeArray(array, 0) && gEngine->ResizeArray(array, count), kErrorCommandFailed);

    // Must exist before the formulas are computed and the cells read, as the last check asks it
    // whether any data could not be had.
    const StUnreadData unread;
    const StCalcRequest request;
    const int32_t first = run.start[run.along];
    // Computes the formulas of the run before its values are read. From row 3, a count of 5 spans
    // rows 3 to 3 + 5 - 1 = 7. One range goes in, so the first one that comes back is the run.
    const tsRange cells =
        ComputeFormulas(*sheet, {tsRange::OfCell(run.start).WithSpan(run.along, first, first + count - 1)})
            .front();
    tsCellPosition cell = cells.TopLeft();
    // A reference into `cell`: each `++line` moves the cell one step along the run, while its
    // other coordinate stays.
    int32_t& line = cell[run.along];
    const StPrefetchedRows prefetched(*sheet, cells);
    const bool takes_texts = VEngine::IsTextArrayKind(array);
    bool is_stored = true;
    for (int32_t index = 1; index <= count; ++index, ++line) {
        const std::unique_ptr<VValue> value = sheet->GetCellValueCopy(cell);
        // Index and line still advance, so later values keep their places in the array.
        if (!value) continue;
        const bool is_text = value->GetKind() == ValueKind::kString;
        // `&=` does not cut the evaluation short, so the remaining elements are stored even after
        // one has failed. The error is raised once, after the loop.
        is_stored &= takes_texts && is_text
                         ? gEngine->SetArrayElementText(
                               array, index, VText(TextForPrograms(*sheet, cell, TextOf(*value).View())))
                         : StoreElement(array, index, *value);
    }
    sheet.Require(is_stored && !unread.Any(), kErrorCommandFailed);
}

}  // namespace

tsCommandGroup CellArrayCommands() {
    static constexpr tsCommandHandler kHandlers[] = {
        {"ArrayToCells", ArrayToCells},
        {"CellsToArray", CellsToArray},
    };
    return kHandlers;
}
