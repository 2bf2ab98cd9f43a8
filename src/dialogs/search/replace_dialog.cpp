/*
 * Adds a replacement to the shared criteria and carries it out on the next match or on all. Button
 * events run through the base class, which reads the form and then calls ActOnNext or ActOnAll.
 * The last single replacement is remembered beyond the dialog, with what it left in the cell, so
 * that repeating it moves on instead of changing the same cell again.
 */
#include "dialogs/search/replace_dialog.h"

#include "model/cells/cell_move.h"
#include "sheet/content/sheet_document.h"
#include "sheet/gate/user_messages.h"
#include "sheet/tessera.h"

namespace {

/// A replacement, and what it has left in a cell.
struct Outcome {
    tsSearchText text;
    tsSearchStyle style;
    tsReplacement replacement;
    uint32_t document;
    tsCellPosition cell;
    std::wstring shown_text;
    tsCellStyle shown_style;

    friend bool operator==(const Outcome&, const Outcome&) = default;
};

std::optional<Outcome> gLastOutcome;

Outcome OutcomeIn(tsTessera& sheet, tsCellPosition cell, const tsSearchSettings& settings) {
    return {.text = settings.text,
            .style = settings.style,
            .replacement = settings.replacement,
            .document = sheet.Document().serial_number,
            .cell = cell,
            .shown_text = sheet.GetCellText(cell).ToWide(),
            .shown_style = sheet.GetCellStyle(cell)};
}

}  // namespace

tsReplaceDialog::tsReplaceDialog(tsTessera& sheet)
    : tsCriteriaDialog("TSReplace", sheet, {"Search", 'x'}),
      replacement_pages_(*this, settings_.replacement.style, settings_.fonts, settings_.formats,
                         {"Replace", 'y'}) {}

bool tsReplaceDialog::PrepareDialog() {
    replacement_pages_.FillLists();
    return tsCriteriaDialog::PrepareDialog();
}

bool tsReplaceDialog::InitDialog() {
    SetObjectLongText("vReplaceBy", settings_.replacement.text);
    replacement_pages_.ShowStyle();
    return tsCriteriaDialog::InitDialog();
}

void tsReplaceDialog::HandleObjectEvent(const VObjectName& name, int16_t page) {
    if (replacement_pages_.Edit(name)) return;
    // The base may let the replacement follow a change of the searched style, so its pop-ups are
    // shown again if it differs afterwards.
    const tsCellStyle before = settings_.replacement.style;
    tsCriteriaDialog::HandleObjectEvent(name, page);
    if (settings_.replacement.style != before) replacement_pages_.ShowStyle();
}

void tsReplaceDialog::ReadSettings() {
    tsCriteriaDialog::ReadSettings();
    settings_.replacement.text = GetObjectLongText("vReplaceBy").View();
    settings_.has_replacement = true;
}

void tsReplaceDialog::ReplaceAgain(tsTessera& sheet) {
    const tsSearchSettings& stored = tsSearchSettings::Stored();
    if (HasCriteria() && stored.IsUsable() && ReplaceNext(sheet, stored))
        sheet.Recalculate(tsRecalculation::kAll);
}

bool tsReplaceDialog::ReplaceNext(tsTessera& sheet, const tsSearchSettings& settings) {
    // The replacement comes first, as it adds its fonts and formats to the document. The search
    // then works from the completed lists, so an id made up for a text they lack is not one that
    // the replacement adds later.
    const tsReplacement replacement = settings.MakeReplacement(sheet);
    const tsSearch search = settings.MakeSearch(sheet.Styles());
    tsCellPosition from = sheet.GetCurrentCell();
    // The cell that has just been changed may match again, as "Co" does in "Co Ltd".
    const bool is_done =
        gLastOutcome && gLastOutcome->cell == from && *gLastOutcome == OutcomeIn(sheet, from, settings);
    // Moves on only while the document, the settings and the cell's text and style are as the last
    // replacement left them. After a change to the cell it is tried again.
    if (is_done) from = MovedCell(from, {0, 1});
    const std::optional<tsCellPosition> replaced = Replace(sheet, search, replacement, from);
    if (replaced) gLastOutcome = OutcomeIn(sheet, *replaced, settings);
    return GoToMatch(sheet, replaced, tsMessage::kNothingToReplace);
}

void tsReplaceDialog::ActOnAll() {
    const tsReplacement replacement = settings_.MakeReplacement(sheet_);
    const auto [cells, ranges] = ReplaceAll(sheet_, settings_.MakeSearch(sheet_.Styles()), replacement);
    if (cells.empty() && ranges.empty()) return AlertUser(sheet_, tsMessage::kNothingToReplace);
    // The last single cell is selected; the last range stands in with its top left cell when there
    // is none.
    const tsCellPosition last = cells.empty() ? ranges.back().TopLeft() : cells.back();
    sheet_.SelectCell(last, SelectionChange::kReplace, last, RedrawMode::kNone);
    sheet_.Invalidate(RedrawMode::kNow);
}
