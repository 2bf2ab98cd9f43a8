/*
 * Turns the cells of a test sheet into short texts that a test can compare, and carries out the
 * edits that those tests need. A reading takes the cell's value through Describe; where there is
 * no value, the formula's outcome supplies an error, which a table turns into a name. Inserting
 * and deleting lines is left to the sheet, whereas a block move is done here cell by cell, in an
 * order that matters.
 */
#include "model/formula/formula_sheet.h"

#include <algorithm>
#include <iomanip>
#include <sstream>

namespace {

constexpr std::pair<tsFormulaError, const char*> kErrorNames[] = {
    {tsFormulaError::kTooFewValues, "too-few-values"},
    {tsFormulaError::kTooManyValues, "too-many-values"},
    {tsFormulaError::kIncomplete, "incomplete"},
    {tsFormulaError::kUnderscoreName, "underscore-name"},
    {tsFormulaError::kWrongKind, "wrong-kind"},
    {tsFormulaError::kOutsideSheet, "outside-sheet"},
    {tsFormulaError::kDivisionByZero, "division-by-zero"},
    {tsFormulaError::kOutOfDomain, "out-of-domain"},
    {tsFormulaError::kNoSolution, "no-solution"},
    {tsFormulaError::kCircular, "circular"},
    {tsFormulaError::kInvalidReference, "invalid-reference"},
    {tsFormulaError::kNotAllowed, "not-allowed"},
};

// An error that the table lacks shows as its number, which is how the tests see the errors of the
// host: "#1" or "#17".
std::string NameOf(tsFormulaError error) {
    const auto* found = std::ranges::find(kErrorNames, error, &std::pair<tsFormulaError, const char*>::first);
    return found == std::end(kErrorNames) ? std::to_string(static_cast<uint32_t>(error)) : found->second;
}

}  // namespace

std::string Describe(const VValue& value) {
    std::ostringstream text;
    const DateRecord date = value.GetDate();
    switch (value.GetKind()) {
        using enum ValueKind;
        case kEmpty: text << "empty"; break;
        case kBoolean: text << std::boolalpha << value.GetBoolean(); break;
        // Twelve significant digits hide the noise of binary fractions: 0.1+0.2 shows as 0.3. A
        // difference beyond them needs a comparison within the formula.
        case kReal: text << std::setprecision(12) << value.GetReal(); break;
        case kLong: text << "long " << value.GetLong(); break;
        case kLong8: text << "long8 " << value.GetLong8(); break;
        case kHour: text << "time " << value.GetHour(); break;
        case kDate: text << date.year << '-' << date.month << '-' << date.day; break;
        case kString: text << '\'' << TextOf(value).ToBytes(CharSet::kUtf8) << '\''; break;
        default: text << "kind " << static_cast<int32_t>(value.GetKind());
    }
    return text.str();
}

void FormulaSheet::Set(Cell cell, const std::wstring& text) const {
    (*this)->SetCellValue(cell, std::make_unique<VText>(text));
}

void FormulaSheet::Put(Cell cell, const VValue& value) const {
    (*this)->SetCellValue(cell, value.Clone(), tsEntry::kRaw);
}

std::string FormulaSheet::Value(Cell cell) const {
    if (const std::unique_ptr<VValue> value = (*this)->GetCellValueCopy(cell)) return Describe(*value);
    const tsCellFormula* formula = AsFormula((*this)->GetCellData(cell));
    return formula ? "#" + NameOf(formula->GetOutcome().error) : "none";
}

std::string FormulaSheet::Values(std::initializer_list<Cell> cells) const {
    std::string values;
    // Value gives at least one character for each cell, so an empty text means that this is the
    // first.
    for (const Cell cell : cells) values += (values.empty() ? "" : " ") + Value(cell);
    return values;
}

std::string FormulaSheet::Eval(const std::wstring& formula) const {
    // Each call replaces what Z99 held, so the formula must not refer to that cell.
    Set("Z99", formula);
    return Value("Z99");
}

std::wstring FormulaSheet::Text(Cell cell) const {
    // The cell must have data. A missing edit text becomes an empty one.
    return (*this)->GetCellData(cell)->GetEditText(**this, cell).value_or(VText()).ToWide();
}

void FormulaSheet::Insert(const tsLineSpan& lines) const {
    (*this)->InsertLines(lines.axis, lines.first, lines.count, AdjustSelection::kYes);
}

void FormulaSheet::Delete(const tsLineSpan& lines) const {
    (*this)->DeleteLines(lines.axis, lines.first, lines.count, AdjustSelection::kYes);
}

void FormulaSheet::Move(const tsBlockMove& move) const {
    tsTessera& sheet = **this;
    sheet.Recalculate(tsRecalculation::kPending);
    // Dependents are looked up while formulas still refer to the old places.
    sheet.RecalcRangeDependents(move.source);
    sheet.RecalcRangeDependents(move.destination);
    // Emptying the destination first would destroy source cells if the two blocks overlapped.
    for (const auto [position, cell] : sheet.CellsIn(sheet.ClipToGrid(move.destination)))
        sheet.SetCell(position, nullptr);
    for (const auto [from, cell] : sheet.CellsIn(move.source)) {
        // From a source at column 2, row 1 to a destination at column 4, row 3, the cell {3, 1}
        // goes to {5, 3}.
        const tsCellPosition to{from.column + move.destination.left - move.source.left,
                                from.row + move.destination.top - move.source.top};
        std::unique_ptr<tsCellData> taken = sheet.SetCell(from, nullptr);
        // A cell that would land off the sheet is destroyed with its owner at the end of this
        // pass.
        if (to.IsCell()) sheet.SetCell(to, std::move(taken));
    }
    sheet.AdjustFormulasForMove(move);
}
