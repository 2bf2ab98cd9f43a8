#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "values/intl/char_set.h"

namespace oldpack {

class VString;

/// The two record tables of a character set; see `ConversionTables`.
struct CodePageTables {
    std::vector<uint8_t> to_uni;
    std::vector<uint8_t> from_uni;
};

struct CodePageOptions {
    /// In place of the language's own.
    std::optional<uint32_t> code_page = {};
    /// Leaves out the characters that convert back to another.
    bool strict = false;
    /// Receives a heading and a line for each such character.
    VString* dump = nullptr;
};

/// Derives the tables of a language's Mac or ANSI set from Windows' conversions. None for a language without
/// a script group, and for a code page that Windows lacks.
[[nodiscard]] std::optional<CodePageTables> BuildCodePageTables(int32_t language, CharSet set,
                                                                const CodePageOptions& options = {});

}  // namespace oldpack
