// Sound data for the readers of a sheet, with every kind of record, in each byte order that they accept.
#pragma once

#include <string_view>
#include <vector>

#include "robustness/mutation.h"

inline constexpr std::string_view kTwoRanges = "SelectRange $s 1 1 1 4 0 \n SelectRange $s 3 1 4 4 1";

/// Documents of the present version and of the older layouts. They refer to a `SampleDatabase` and to the
/// array `list`.
[[nodiscard]] std::vector<Sample> SampleDocuments();
/// Blocks of cells: one of A1:D4 and one of `kTwoRanges`. They refer to a `SampleDatabase`.
[[nodiscard]] std::vector<Sample> SampleCellBlocks();
/// A sheet's print settings, in some followed by a print session.
[[nodiscard]] std::vector<Sample> SamplePrintSettings();
