// What the editing operations say to the user. While a language command runs, they keep quiet.
#pragma once

#include "host/plugin_strings.h"

class tsTessera;

void AlertUser(const tsTessera& sheet, tsMessage message);
void AlertUser(const tsTessera& sheet, std::wstring_view text);

/// True when the user agrees, and when there is nobody to ask.
[[nodiscard]] bool UserAgrees(const tsTessera& sheet, tsMessage question);

/// A running language command learns from the host's status variable whether its dialog was confirmed.
void ReportDialogOutcome(const tsTessera& sheet, bool confirmed);
