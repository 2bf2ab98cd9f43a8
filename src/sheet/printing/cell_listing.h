#pragma once

#include "core/may_run_host.h"

class tsTessera;

/// Prints a line for each formula, column by column, and then one for each cell name, on the sheet's session
/// for listings. The print dialog comes first and, the first time, the page set-up before that. Throws
/// `tsLanguageError` when the printer fails.
MAY_RUN_HOST void PrintCellListing(tsTessera& sheet);
