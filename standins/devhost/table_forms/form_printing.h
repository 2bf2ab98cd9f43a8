// Prints a table's form for the current record: a heading, and the area as tall as it wants to be. Both throw
// std::runtime_error when they cannot.
#pragma once

#include "devhost/table_forms/table_form.h"

namespace devhost {

/// Prints on as many pages as it takes; into `file`, if one is given, in place of the printer's port.
void PrintForm(Host& host, const TableForm& form, const std::wstring& file = {});
/// Prints into one picture, which is saved as a PNG file.
void PrintFormToPicture(Host& host, const TableForm& form, const std::wstring& file);

}  // namespace devhost
