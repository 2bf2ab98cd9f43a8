/*
 * Speaks to the person at the sheet, or finds another way when the sheet's turn says that no
 * person is told. A plain alert is then dropped, a reason for refusal is noted as a host refusal,
 * and a dialog's outcome goes into the status variable. Giving back an entry does not ask whose
 * turn it is and always alerts.
 */
#include "sheet/gate/user_messages.h"

#include <algorithm>

#include "host/engine/engine.h"
#include "host/scrap/clip_scrap.h"
#include "model/host_refusals.h"
#include "sheet/tessera.h"
#include "views/grid/a1_notation.h"

namespace {

/// If the clipboard does not take the text, it keeps the one that somebody has copied.
bool ReplaceClipboard(const VText& text) {
    // Has to be read before `Clear`, as this copy is what goes back if both attempts to put the
    // text fail.
    const std::optional<VText> copied = gClipScrap->GetText();
    if (!gClipScrap->Clear()) return false;
    // Another program may have had the clipboard open for a moment.
    if (gClipScrap->PutText(text) || gClipScrap->PutText(text)) return true;
    if (copied) gClipScrap->PutText(*copied);
    return false;
}

}  // namespace

void AlertUser(const tsTessera& sheet, tsMessage message) {
    AlertUser(sheet, MessageText(message));
}

void AlertUser(const tsTessera& sheet, std::wstring_view text) {
    if (sheet.Turn().IsPersonTold()) gEngine->Alert(text);
}

void TellWhyNot(const tsTessera& sheet, std::wstring_view reason) {
    sheet.Turn().IsPersonTold() ? gEngine->Alert(reason) : StHostRefusals::Note();
}

std::wstring NamesOf(const VCellRangeList& ranges) {
    constexpr size_t kMostNames = 5;
    std::wstring names;
    for (size_t index = 0; index < std::min(ranges.size(), kMostNames); ++index) {
        const tsRange& range = ranges[index];
        names += (index > 0 ? L", " : L"") + MakeCellName(range.TopLeft());
        if (!range.IsSingleCell()) names += L':' + MakeCellName(range.BottomRight());
    }
    // Five ranges are all named with nothing after them; of seven, the first five are named and
    // the dots follow.
    return ranges.size() > kMostNames ? names + L", ..." : names;
}

void GiveBackEntry(tsMessage reason, const VText& entry) {
    std::wstring text = MessageText(reason) + entry.ToWide();
    if (!VEngine::CanAlertShow(text)) {
        // The clipboard is replaced only here, once the reason and the entry do not fit into one
        // alert.
        text = MessageText(reason) + (ReplaceClipboard(entry)
                                          ? MessageText(tsMessage::kIsOnClipboard)
                                          : MessageText(tsMessage::kIsNotOnClipboard) + entry.ToWide());
    }
    gEngine->Alert(text);
}

void ReportDialogOutcome(const tsTessera& sheet, bool confirmed) {
    if (!sheet.Turn().IsPersonTold()) gEngine->SetStatusVariable(confirmed);
}
