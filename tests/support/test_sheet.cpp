/*
 * Lets tests name cells as a user does and read or change a sheet that has no area. Every cell
 * name goes through `At`, and ranges are built from it by `Block`; the sheet itself then does the
 * work.
 */
#include "support/test_sheet.h"

#include "sheet/content/replacing_document.h"
#include "sheet/shared_state.h"
#include "views/grid/a1_notation.h"

tsCellPosition At(std::wstring_view name) {
    return ParseCellName(name).value();
}

// "B3:D4" is split at index 2 into "B3" and "D4"; a name without a colon gives a range of that one
// cell.
tsRange Block(std::wstring_view name) {
    const size_t colon = name.find(L':');
    if (colon == name.npos) return tsRange::OfCell(At(name));
    return tsRange::Between(At(name.substr(0, colon)), At(name.substr(colon + 1)));
}

void StartNewDocument(tsTessera& sheet) {
    // Kept until the function returns, so that the replacement is still under way while the new
    // document is set up.
    const StReplacingDocument replacing = sheet.ClearDocument();
    sheet.ResetToNewDocument();
}

TestSheet::TestSheet() : sheet_(new tsTessera(nullptr)) {
    // Without an area, no event tells what the tests before have lost.
    std::ignore = tsSharedState::Get().LostEntries().Take();
    sheet_->SetSize(800, 600, RedrawMode::kNone);
    sheet_->ResetToNewDocument();
}

void TestSheet::Enter(std::wstring_view cell, std::wstring_view text) const {
    sheet_->SetCellValue(At(cell), std::make_unique<VText>(text));
}

std::wstring TestSheet::Shown(std::wstring_view cell) const {
    return sheet_->GetCellText(At(cell)).ToWide();
}

std::wstring TestSheet::Typed(std::wstring_view cell) const {
    tsCellData* content = sheet_->GetContent(At(cell));
    // A cell without content, or one whose content offers no text for editing, gives an empty
    // string.
    return content ? content->GetEditText(*sheet_, At(cell)).value_or(VText()).ToWide() : L"";
}

void TestSheet::Select(const tsRange& range) const {
    sheet_->SetSelection(range, SelectionChange::kReplace, range.TopLeft(), RedrawMode::kNone);
}

namespace oldpack {

// Stands in the namespace of the printed type, where GoogleTest finds it by argument-dependent
// lookup.
void PrintTo(VCellPosition cell, std::ostream* out) {
    *out << "(" << cell.column << ", " << cell.row << ")";
}

void PrintTo(const VCellRange& range, std::ostream* out) {
    *out << "(" << range.left << ", " << range.top << ", " << range.right << ", " << range.bottom << ")";
}

}  // namespace oldpack
