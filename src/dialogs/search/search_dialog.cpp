#include "dialogs/search/search_dialog.h"

#include "sheet/gate/user_messages.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

void tsSearchDialog::FindAgain(tsTessera& sheet) {
    if (tsSearchSettings::Stored().IsUsable()) Find(sheet, tsSearchSettings::Stored());
}

bool tsSearchDialog::Find(tsTessera& sheet, const tsSearchSettings& settings) {
    const tsSearch search = settings.MakeSearch(sheet.Styles());
    return GoToMatch(sheet, FindNext(sheet, search, sheet.GetCurrentCell(), /*wrap=*/true),
                     tsMessage::kNothingFound);
}

void tsSearchDialog::ActOnAll() {
    if (!SelectMatches(sheet_, Search(sheet_, settings_.MakeSearch(sheet_.Styles()))))
        return AlertUser(sheet_, tsMessage::kNothingFound);
    sheet_.Invalidate(RedrawMode::kNow);
    sheet_.Links().LoadRecordOf(sheet_.GetCurrentCell());
}
