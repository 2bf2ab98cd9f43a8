#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "values/intl/char_set.h"

namespace oldpack {

class VString;

/// The two tables of a character set; see `ConversionTables`.
struct CodePageTables {
    std::vector<uint8_t> to_uni;
    std::vector<uint8_t> from_uni;
};

struct CodePageOptions {
    /// A code page in place of the language's own.
    std::optional<uint32_t> code_page = {};
    /// Leaves out the characters that convert back to another.
    bool strict = false;
    /// For packed tables: the euro sign gets the byte that is usual in the West, and only one way.
    bool euro_by_rule = false;
    /// Receives a heading, and a line for each character that converts back to another.
    VString* dump = nullptr;
};

/// Derives the record tables of a language's Mac or ANSI set from Windows' conversions. None for a language
/// without a script group, and for a code page that Windows lacks.
[[nodiscard]] std::optional<CodePageTables> BuildCodePageTables(int32_t language, CharSet set,
                                                                const CodePageOptions& options = {});
/// Derives a language's packed tables from Windows' conversions, with corrections for characters that Windows
/// places otherwise than the host. None where `BuildCodePageTables` has none, and for a code page with
/// characters of more than two bytes.
[[nodiscard]] std::optional<CodePageTables> BuildPackedTables(int32_t language, CharSet set,
                                                              const CodePageOptions& options = {});

/// 0 for a code page without the euro sign.
[[nodiscard]] uint8_t EuroByteOfMacCodePage(uint32_t code_page);

}  // namespace oldpack
