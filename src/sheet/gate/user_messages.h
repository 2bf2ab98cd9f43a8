// What the editing operations say to the user. While a language command runs, they keep quiet.
#pragma once

#include "core/may_run_host.h"
#include "host/plugin_strings.h"
#include "model/cells/range.h"
#include "values/strings/text.h"

class tsTessera;

MAY_RUN_HOST void AlertUser(const tsTessera& sheet, tsMessage message);
MAY_RUN_HOST void AlertUser(const tsTessera& sheet, std::wstring_view text);
/// Tells a person why nothing has been done, or not all. A language command fails in place of that.
MAY_RUN_HOST void TellWhyNot(const tsTessera& sheet, std::wstring_view reason);
/// The names of the first few ranges, such as "B1:B2, D7".
[[nodiscard]] std::wstring NamesOf(const VCellRangeList& ranges);
/// Tells a person why their entry is not stored. Nobody has it any more once the alert has gone, so one that
/// the alert cannot show is put on the clipboard. If that does not take it, the alert says so, and shows what
/// it can.
MAY_RUN_HOST void GiveBackEntry(tsMessage reason, const VText& entry);

/// Sets the host's status variable for a running language command: whether its dialog was confirmed.
void ReportDialogOutcome(const tsTessera& sheet, bool confirmed);
