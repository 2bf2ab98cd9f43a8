#pragma once

#include <string>

/// The host's keywords, of at most four characters each, and the user's separators: what formulas and
/// display formats need of both. A keyword that the host lacks is empty.
struct tsHostSyntax {
    std::wstring interprocess_prefix;
    std::wstring formula_prefix;
    std::wstring table_open;
    std::wstring table_close;
    std::wstring index_open;
    std::wstring index_close;
    wchar_t decimal_separator = L'.';
    wchar_t thousands_separator = L',';
};

/// Filled by the package when it starts.
inline tsHostSyntax gHostSyntax;
