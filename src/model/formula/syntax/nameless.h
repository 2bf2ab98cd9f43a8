// What a formula's text has for a field or a command that the host does not name just then, as when its
// structure is busy. It reads back as the same one, so that an edit beside it keeps it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "abi/database.h"
#include "model/formula/syntax/formula_cursor.h"

/// "[?1]?3", in the host's brackets.
[[nodiscard]] std::wstring TextOfNameless(HostField field);
/// The text for a command, as if that were a field of table 0. A function of a later version has a number
/// below those of the commands.
[[nodiscard]] inline std::wstring TextOfNameless(int16_t command) {
    return TextOfNameless(HostField{0, command});
}

/// Whether a formula's text has any of these.
[[nodiscard]] bool HasNameless(std::wstring_view formula);

/// Steps over the text for what has no name. Without one the cursor stays.
[[nodiscard]] std::optional<HostField> AcceptNameless(tsFormulaCursor& cursor);
