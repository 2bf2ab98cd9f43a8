/*
 * Finds the next match or selects them all, with the dialog's settings or, for FindAgain, with the
 * stored ones. The search for the next match starts at the current cell and wraps round.
 */
#include "dialogs/search/search_dialog.h"

#include "host/plugin_strings.h"
#include "sheet/gate/user_actions.h"
#include "sheet/gate/user_messages.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "views/grid/a1_notation.h"

void tsSearchDialog::FindAgain(tsTessera& sheet) {
    if (tsSearchSettings::Stored().IsUsable()) Find(sheet, tsSearchSettings::Stored());
}

bool tsSearchDialog::Find(tsTessera& sheet, const tsSearchSettings& settings) {
    const tsSearch search = settings.MakeSearch(sheet.Styles());
    const auto match = FindNext(sheet, search, sheet.GetCurrentCell(), /*wrap=*/true);
    const bool passes_hidden = sheet.Turn().DoLocksHold() && !settings.text.text.IsEmpty();
    // While locks hold, a text match for which FindShownNear gives another cell is only named to
    // the user. The selection stays, yet the answer is true, so the dialog is accepted.
    if (match && passes_hidden && FindShownNear(sheet, *match) != *match) {
        AlertUser(sheet, MessageText(tsMessage::kFoundUnseen) + MakeCellName(*match));
        return true;
    }
    return GoToMatch(sheet, match, tsMessage::kNothingFound);
}

void tsSearchDialog::ActOnAll() {
    if (!SelectMatches(sheet_, Search(sheet_, settings_.MakeSearch(sheet_.Styles()))))
        return AlertUser(sheet_, tsMessage::kNothingFound);
    sheet_.Invalidate(RedrawMode::kNow);
    sheet_.Links().LoadRecordOf(sheet_.GetCurrentCell());
}
