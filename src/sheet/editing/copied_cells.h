// Which cells a copy takes, and their text.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "core/may_run_host.h"
#include "model/cells/range.h"

class tsTessera;

/// Whether a copy takes the cell. Not in a hidden column or row or with a hidden style, unless the sheet's
/// settings ask for those.
[[nodiscard]] bool IsCellCopied(const tsTessera& sheet, tsCellPosition cell);

/// The parts of the ranges that `IsCellCopied` would take if no style hid any contents.
[[nodiscard]] VCellRangeList PartsInShownLines(const tsTessera& sheet, const VCellRangeList& ranges);
/// The parts of the ranges that a copy takes: see `IsCellCopied`.
[[nodiscard]] VCellRangeList CopiedParts(const tsTessera& sheet, const VCellRangeList& ranges);

/// The range without the unused columns and rows at its end. One without any content stays whole.
[[nodiscard]] tsRange TrimToUsedCells(const tsTessera& sheet, const tsRange& range);

/// The values of the cells with the separators of the sheet's settings, or nothing if that is more than other
/// programs take: none of them could tell a part from the whole.
[[nodiscard]] MAY_RUN_HOST std::optional<std::wstring> TextOfCells(tsTessera& sheet, const tsRange& range);
