// What the editing operations say to the user. While a language command runs, they keep quiet.
#pragma once

#include "host/plugin_strings.h"
#include "model/cells/range.h"
#include "values/strings/text.h"

class tsTessera;

void AlertUser(const tsTessera& sheet, tsMessage message);
void AlertUser(const tsTessera& sheet, std::wstring_view text);
/// Nothing has been done, or not all: a language command fails then.
void TellWhyNot(const tsTessera& sheet, std::wstring_view reason);
/// "B1:B2, D7", with the first few ranges.
[[nodiscard]] std::wstring NamesOf(const VCellRangeList& ranges);
/// Tells why an entry is not stored. Nobody has it any more once the alert has gone, so one that it cannot
/// show is put on the clipboard. If that does not take it, the alert says so, and shows what it can.
void GiveBackEntry(tsMessage reason, const VText& entry);

/// A running language command learns from the host's status variable whether its dialog was confirmed.
void ReportDialogOutcome(const tsTessera& sheet, bool confirmed);
