#pragma once

class tsTessera;

enum class tsPrintMode : bool { kAtOnce, kWithDialog };

/// Prints the print area on the sheet's session. The first use of that begins with the page set-up, unless
/// the host is printing. A cancelled dialog ends it quietly; all else throws `tsLanguageError`.
void PrintSheet(tsTessera& sheet, tsPrintMode mode = tsPrintMode::kAtOnce);
