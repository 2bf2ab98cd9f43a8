/*
 * Shows messages about edits and hands a dialog's outcome to the host, depending on whether a
 * language command is running.
 */
#include "sheet/editing/user_messages.h"

#include "host/engine/engine.h"
#include "host/scrap/clip_scrap.h"
#include "sheet/tessera.h"

void AlertUser(const tsTessera& sheet, tsMessage message) {
    AlertUser(sheet, MessageText(message));
}

void AlertUser(const tsTessera& sheet, std::wstring_view text) {
    if (!sheet.IsCommandRunning()) gEngine->Alert(text);
}

// If the alert cannot show the whole entry, it goes to the clipboard instead. Should that fail,
// the full text is shown all the same.
void GiveBackEntry(tsMessage reason, const VText& entry) {
    std::wstring text = MessageText(reason) + entry.ToWide();
    if (!VEngine::CanAlertShow(text) && gClipScrap->Clear() && gClipScrap->PutText(entry))
        text = MessageText(reason) + MessageText(tsMessage::kIsOnClipboard);
    gEngine->Alert(text);
}

void ReportDialogOutcome(const tsTessera& sheet, bool confirmed) {
    if (sheet.IsCommandRunning()) gEngine->SetStatusVariable(confirmed);
}
