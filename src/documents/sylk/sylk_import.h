// Reading SYLK into a sheet, whose grid grows as far as the data needs. Both operations throw
// `tsLanguageError`, and leave the sheet alone when the data is no SYLK or names a cell that no sheet has.
#pragma once

#include <string_view>

#include "core/framework.h"
#include "model/cells/range.h"

namespace oldpack {
class VStream;
}
class tsTessera;

/// Replaces the document by a new one with the records from the open stream's position on.
void ImportSylk(tsTessera& sheet, VStream& stream);

struct tsSylkInsertion {
    tsCellPosition cell;  ///< Takes the data's first cell.
    bool with_formats = true;
    /// Makes room for all of the data's rows but the last, which falls on the row that had the cell.
    bool insert_rows = false;
    /// Starts a new document for the data.
    bool replace_document = false;
};

/// Clears the block that the data covers, fills it and selects it, as one undo step.
void InsertSylkAtCell(tsTessera& sheet, std::string_view data, const tsSylkInsertion& insertion);
