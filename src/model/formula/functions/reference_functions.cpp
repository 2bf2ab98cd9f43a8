/*
 * Finds cells by value or by text, and turns references into texts and texts into references. The
 * two searches may have to wait for a cell that is not computed yet. They then answer an
 * interruption and keep their key and their place in the range as progress of the call, so that
 * the next run goes on at the same stop. The conversions need no such state: they resolve a text
 * relative to the cell of the formula, and check its kind and length before they scan it.
 */
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/evaluation/operand_tokens.h"
#include "model/formula/evaluation/range_walk.h"
#include "model/formula/formula_cell.h"
#include "model/formula/functions/functions.h"
#include "model/formula/syntax/reference_scanner.h"
#include "model/sheet_access.h"
#include "values/rounding.h"
#include "values/strings/text.h"
#include "views/grid/a1_notation.h"

namespace {

using enum tsOperand::Kind;

constexpr tsFormulaError kNoMatch = tsFormulaError::kOutOfDomain;

// The stages of a lookup: without a key nothing is read yet, with a key the walk is under way, and
// with a found position only the answer is left to read.
struct Lookup : tsProgress {
    std::unique_ptr<VValue> key;
    std::optional<tsRangeWalk> walk;
    std::optional<tsCellPosition> found;
};

// The walk is set last, once the key's text is at hand, and so tells whether the search has begun.
struct TextSearch : tsProgress {
    VText key;
    std::optional<tsRangeWalk> walk;
};

// Compares extents and not positions: A1:A5 and C11:C15 have the same shape.
bool HasSameShape(const tsRange& a, const tsRange& b) {
    return a.right - a.left == b.right - b.left && a.bottom - a.top == b.bottom - b.top;
}

// Cells of a linked column bring their value along with the stop, while others are read through
// the call and may interrupt it.
tsOperand ReadStop(tsCall& call, const tsRangeWalk::Stop& stop) {
    if (stop.section != tsRangeWalk::Section::kLinked)
        return call.Read(stop.reference, stop.cell, tsCall::Texts::kPlain);
    if (!stop.linked_value) return {};
    const std::optional<double> number = stop.linked_value->GetReal();
    return number ? tsOperand::Real(*number) : tsOperand::Adopt(stop.linked_value->GetCopy());
}

// May take the value out of the operand, which is not to be used afterwards.
bool IsNotBelow(tsOperand& value, const VValue& key) {
    if (value.Is(kReal)) return CompareNumbers(value.AsReal(), key.GetReal()) >= 0;
    return value.TakeValue()->CompareTo(key) >= 0;
}

/// The column or row of the only argument, or of the formula itself.
tsOperand LineOf(tsCall& call, Axis axis) {
    if (call.Count() == 0) return tsOperand::Real(call.Origin()[axis]);
    if (!call[0].Is(kCellRef) && !call[0].Is(kCellRange)) return tsFormulaError::kWrongKind;
    const tsRange bounds = call[0].AsCellRange().bounds;
    // A range has a column or row to tell only if it spans no more than one: B2:B9 has a column
    // but no single row.
    return bounds.First(axis) == bounds.Last(axis) ? tsOperand::Real(bounds.First(axis))
                                                   : tsFormulaError::kOutOfDomain;
}

// Answers kNone when the text may be scanned. A reference needs at least a letter and a digit,
// hence two characters.
tsFormulaError CheckReferenceText(const tsOperand& text) {
    constexpr int32_t kShortestReference = 2;
    if (!text.Is(kText)) return text.AsError();
    return text.AsText().GetLength() < kShortestReference ? tsFormulaError::kOutsideSheet
                                                          : tsFormulaError::kNone;
}

/// The reference with which the text begins.
std::optional<tsTokenCellRef> ScanReferenceText(const tsOperand& text, tsCellPosition origin) {
    const VStringView units(text.AsText());
    tsFormulaCursor cursor(units);
    // A text that is no reference is an ordinary case here, so the exception ends in this function
    // and the caller chooses the failure.
    try {
        return ScanCellReference(cursor, {.origin = origin});
    } catch (const tsEncodeError&) {
        return std::nullopt;
    }
}

}  // namespace

tsOperand EvalAreaReference(tsCall& call) {
    return tsOperand::Real(sheet_access::GetAreaReference(call.Sheet()));
}

tsOperand EvalLookup(tsCall& call) {
    if (!call[0].Is(kCellRef) || !call[1].Is(kCellRange) || !call[2].Is(kCellRange)) {
        return tsFormulaError::kWrongKind;
    }
    const tsCellRange searched = call[1].AsCellRange();
    const tsCellRange answers = call[2].AsCellRange();

    Lookup& lookup = call.Progress<Lookup>();
    if (!lookup.key) {
        tsOperand key = call.Read(call[0].AsCellRef(), tsCall::Texts::kPlain);
        if (key.Is(kInterruption)) return key;
        // Checked once, before the walk begins. With the same shape, a position found in the one
        // range has its counterpart in the other.
        if (key.Is(kFailure) || key.Is(kEmpty) || !HasSameShape(searched.bounds, answers.bounds))
            return kNoMatch;
        lookup.key = key.TakeValue();
        lookup.walk.emplace(searched, tsRangeWalk::Linked::kEachCell);
    }
    // An interruption returns without advancing, so the next run reads the same stop again. Once a
    // position is found, later runs pass over the loop and go straight to the answer.
    for (; !lookup.found; lookup.walk->Advance()) {
        const std::optional<tsRangeWalk::Stop> stop = lookup.walk->Current();
        if (!stop) return kNoMatch;
        if (stop->section == tsRangeWalk::Section::kLinked) call.NoteUntrackedInput();
        // Passes over several values at once where it can, or names the match itself. If it does
        // neither, the cell at the stop has to be read and compared.
        const auto [skipped, match] = lookup.walk->SkipValuesBelow(*lookup.key);
        if (skipped) continue;
        if (!match) {
            tsOperand value = ReadStop(call, *stop);
            if (value.Is(kInterruption)) return value;
            if (!IsNotBelow(value, *lookup.key)) continue;
        }
        lookup.found = match.value_or(stop->reference.position);
    }
    const auto [column, row] = *lookup.found;
    // The same offset from the top left corner: a match in A3 of A1:A5 leads to C13 in C11:C15.
    const tsCellPosition answer{answers.bounds.left + (column - searched.bounds.left),
                                answers.bounds.top + (row - searched.bounds.top)};
    tsOperand value = call.Read({answers.sheet, answer});
    // In a single column, the result depends on nothing below the match or the answer, so the
    // lower of the two rows is noted: 13 for A3 and C13. An interrupted read has no result yet,
    // and notes nothing.
    if (!value.Is(kInterruption) && searched.bounds.left == searched.bounds.right)
        call.NoteLastRowRead(2, std::max(row, answer.row));
    return value;
}

tsOperand EvalFindText(tsCall& call) {
    if (!call[0].Is(kCellRef) || !call[1].Is(kCellRange)) return tsFormulaError::kWrongKind;

    TextSearch& search = call.Progress<TextSearch>();
    if (!search.walk) {
        const tsCellRef key = call[0].AsCellRef();
        if (!tsDependencyManager::IsSheetOpen(key.sheet)) return tsFormulaError::kUnknownArea;
        // Where no cell is stored, the key keeps its initial text and the search goes on with
        // that.
        if (tsCellData* cell = sheet_access::GetContent(*key.sheet, key.position)) {
            if (call.MustWaitFor(key, *cell)) return tsOperand::Interruption();
            // A cell that is not settled even now may change without word to its readers, so this
            // formula must not count on being told.
            if (!IsSettled(*cell)) call.NoteUntrackedInput();
            sheet_access::GetCellText(*key.sheet, key.position, search.key);
        }
        search.walk.emplace(call[1].AsCellRange(), tsRangeWalk::Linked::kIgnore);
    }
    VText text;
    for (; const std::optional<tsRangeWalk::Stop> stop = search.walk->Current(); search.walk->Advance()) {
        // Spares the cells passed over here from being waited for and compared one by one.
        if (search.walk->SkipTextsOtherThan(search.key)) continue;
        if (call.MustWaitFor(stop->reference, *stop->cell)) return tsOperand::Interruption();
        if (!IsSettled(*stop->cell)) call.NoteUntrackedInput();
        sheet_access::GetCellText(*stop->reference.sheet, stop->reference.position, text);
        // The answer is the reference and not the text, so that it can serve where a cell is
        // expected.
        if (text.CompareText(search.key) == 0) return stop->reference;
    }
    return kNoMatch;
}

tsOperand EvalColumnName(tsCall& call) {
    const tsOperand column = LineOf(call, Axis::kColumns);
    return column.Is(kReal) ? tsOperand::Text(MakeColumnName(column.AsLong())) : column.AsError();
}

tsOperand EvalRowText(tsCall& call) {
    const tsOperand row = LineOf(call, Axis::kRows);
    return row.Is(kReal) ? tsOperand::Text(std::to_wstring(row.AsLong())) : row.AsError();
}

tsOperand EvalCellFromText(tsCall& call) {
    if (const tsFormulaError error = CheckReferenceText(call[0]); error != tsFormulaError::kNone)
        return error;
    const std::optional<tsTokenCellRef> reference = ScanReferenceText(call[0], call.Origin());
    if (!reference) return tsFormulaError::kOutsideSheet;
    return CellOperand(call.Sheet(), call.Origin(), *reference);
}

tsOperand EvalRangeFromText(tsCall& call) {
    for (int32_t index = 0; index < call.Count(); ++index) {
        // Both texts are checked before either is scanned, so the first unfit one decides the
        // failure.
        const tsFormulaError error = CheckReferenceText(call[index]);
        if (error != tsFormulaError::kNone) return error;
    }
    const std::optional<tsTokenCellRef> first = ScanReferenceText(call[0], call.Origin());
    const std::optional<tsTokenCellRef> second = ScanReferenceText(call[1], call.Origin());
    // Unlike in EvalCellFromText, a text that cannot be scanned is kWrongKind here.
    if (!first || !second) return tsFormulaError::kWrongKind;
    return RangeOperand(call.Sheet(), call.Origin(), *first, *second);
}
