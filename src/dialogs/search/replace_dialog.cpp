#include "dialogs/search/replace_dialog.h"

#include "host/system/system.h"
#include "sheet/tessera.h"

tsReplaceDialog::tsReplaceDialog(tsTessera& sheet)
    : tsCriteriaDialog("TSReplace", sheet, {"Search", 'x'}),
      replacement_pages_(*this, settings_.replacement.style, settings_.fonts, settings_.formats,
                         {"Replace", 'y'}) {}

bool tsReplaceDialog::PrepareDialog() {
    replacement_pages_.FillLists();
    return tsCriteriaDialog::PrepareDialog();
}

bool tsReplaceDialog::InitDialog() {
    SetObjectText("vReplaceBy", settings_.replacement.text);
    replacement_pages_.ShowStyle();
    return tsCriteriaDialog::InitDialog();
}

void tsReplaceDialog::HandleObjectEvent(const VObjectName& name, int16_t page) {
    if (replacement_pages_.Edit(name)) return TitlePages();
    tsCriteriaDialog::HandleObjectEvent(name, page);
}

void tsReplaceDialog::ReadSettings() {
    tsCriteriaDialog::ReadSettings();
    settings_.replacement.text = GetObjectText("vReplaceBy").View();
    settings_.has_replacement = true;
}

void tsReplaceDialog::ReplaceAgain(tsTessera& sheet) {
    const tsSearchSettings& stored = tsSearchSettings::Stored();
    if (HasCriteria() && stored.IsUsable() && ReplaceNext(sheet, stored))
        sheet.Recalculate(tsRecalculation::kAll);
}

bool tsReplaceDialog::ReplaceNext(tsTessera& sheet, const tsSearchSettings& settings) {
    sheet.EndEditing(tsEditEnd::kStore);
    const tsReplacement replacement = settings.MakeReplacement(sheet);
    const tsSearch search = settings.MakeSearch(sheet.Styles());
    return GoToMatch(sheet, Replace(sheet, search, replacement, sheet.GetCurrentCell()));
}

void tsReplaceDialog::ActOnAll() {
    sheet_.EndEditing(tsEditEnd::kStore);
    const tsReplacement replacement = settings_.MakeReplacement(sheet_);
    const auto [cells, ranges] = ReplaceAll(sheet_, settings_.MakeSearch(sheet_.Styles()), replacement);
    if (cells.empty() && ranges.empty()) return VSystem::Beep();
    const tsCellPosition last = cells.empty() ? ranges.back().TopLeft() : cells.back();
    sheet_.SelectCell(last, SelectionChange::kReplace, last, RedrawMode::kNone);
    sheet_.Invalidate(RedrawMode::kNow);
}
