#include "sheet/gate/user_messages.h"

#include "host/engine/engine.h"
#include "host/scrap/clip_scrap.h"
#include "model/host_refusals.h"
#include "sheet/tessera.h"

namespace {

/// If the clipboard does not take the text, it keeps the one that somebody has copied.
bool ReplaceClipboard(const VText& text) {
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
    if (sheet.IsPersonTold()) gEngine->Alert(text);
}

void TellWhyNot(const tsTessera& sheet, std::wstring_view reason) {
    sheet.IsPersonTold() ? gEngine->Alert(reason) : StHostRefusals::Note();
}

void GiveBackEntry(tsMessage reason, const VText& entry) {
    std::wstring text = MessageText(reason) + entry.ToWide();
    if (!VEngine::CanAlertShow(text)) {
        text = MessageText(reason) + (ReplaceClipboard(entry)
                                          ? MessageText(tsMessage::kIsOnClipboard)
                                          : MessageText(tsMessage::kIsNotOnClipboard) + entry.ToWide());
    }
    gEngine->Alert(text);
}

void ReportDialogOutcome(const tsTessera& sheet, bool confirmed) {
    if (!sheet.IsPersonTold()) gEngine->SetStatusVariable(confirmed);
}
