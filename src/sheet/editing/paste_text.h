#pragma once

#include <optional>
#include <string_view>

#include "core/may_run_host.h"
#include "host/plugin_strings.h"

class tsTessera;

/// Enters lines of tab-separated fields from the current cell on, for which the grid grows as it does for an
/// imported text. Empty fields are passed over. A cell that cannot be written ends it, and the answer tells
/// why; while undo is recording, nothing is written then. A method of the host that replaces the document
/// or closes its form ends it too.
MAY_RUN_HOST std::optional<tsMessage> PasteText(tsTessera& sheet, std::wstring_view text);
