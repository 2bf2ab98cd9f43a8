#include "sheet/editing/user_messages.h"

#include "host/engine/engine.h"
#include "sheet/tessera.h"

void AlertUser(const tsTessera& sheet, tsMessage message) {
    AlertUser(sheet, MessageText(message));
}

void AlertUser(const tsTessera& sheet, std::wstring_view text) {
    if (!sheet.IsCommandRunning()) gEngine->Alert(text);
}

void ReportDialogOutcome(const tsTessera& sheet, bool confirmed) {
    if (sheet.IsCommandRunning()) gEngine->SetStatusVariable(confirmed);
}
