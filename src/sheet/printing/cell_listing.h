#pragma once

class tsTessera;

/// Prints a line for each formula, column by column, and then one for each cell name, on the sheet's session
/// for listings. It begins with the print dialog and, the first time, the page set-up. Throws
/// `tsLanguageError` when the printer fails.
void PrintCellListing(tsTessera& sheet);
