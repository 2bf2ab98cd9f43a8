// What the readers of foreign and older formats have in common.
#pragma once

#include <vector>

#include "model/cells/range.h"
#include "sheet/content/replacing_document.h"

/// The bytes that the open stream has left. Throws `kErrorFileAccess` when it fails.
[[nodiscard]] std::vector<uint8_t> ReadRest(VStream& stream);

/// Replaces the document by a new, empty one that has the cell: see `ClearDocument`. The sheet stays as it is
/// when that throws.
[[nodiscard]] StReplacingDocument StartImportedDocument(tsTessera& sheet, tsCellPosition last_cell = {});

/// Styles and borders of ranges that cross cut each other to pieces. A few bytes could ask for millions of
/// them, or for the same thousands again and again, so an import leaves out what goes too far.
class tsStylingLimit {
public:
    explicit tsStylingLimit(const tsTessera& sheet) : sheet_(sheet) {}

    /// Whether the range may be styled. It then counts as styled.
    [[nodiscard]] bool Allows(const tsRange& range);

private:
    const tsTessera& sheet_;
    size_t pieces_met_ = 0;
};

/// Selects the ranges that a document keeps as selected, as far as they lie in the grid.
void SelectStoredRanges(tsTessera& sheet, std::vector<tsRange> ranges, tsCellPosition current);
