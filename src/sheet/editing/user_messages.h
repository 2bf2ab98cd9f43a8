// What the editing operations say to the user. While a language command runs, they keep quiet.
#pragma once

#include "host/plugin_strings.h"

class tsTessera;

void AlertUser(const tsTessera& sheet, tsMessage message);
void AlertUser(const tsTessera& sheet, std::wstring_view text);

/// A running language command learns from the host's status variable whether its dialog was confirmed.
void ReportDialogOutcome(const tsTessera& sheet, bool confirmed);
