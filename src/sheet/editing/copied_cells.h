// Which cells a copy takes, and their text.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "model/cells/range.h"

class tsTessera;

/// False for a cell in a hidden column or row or with a hidden style, unless the sheet's settings ask for
/// those.
[[nodiscard]] bool IsCellCopied(const tsTessera& sheet, tsCellPosition cell);

/// Those parts of the ranges of which `IsCellCopied` holds, but for hidden contents.
[[nodiscard]] VCellRangeList PartsInShownLines(const tsTessera& sheet, const VCellRangeList& ranges);
/// Those parts of the ranges of which `IsCellCopied` holds.
[[nodiscard]] VCellRangeList CopiedParts(const tsTessera& sheet, const VCellRangeList& ranges);

/// The range without the unused columns and rows at its end. One without any content stays whole.
[[nodiscard]] tsRange TrimToUsedCells(const tsTessera& sheet, const tsRange& range);

/// The values with the separators of the sheet's settings, or nothing if that is more than other programs
/// take. None of them could tell a part from the whole.
[[nodiscard]] std::optional<std::wstring> TextOfCells(tsTessera& sheet, const tsRange& range);
