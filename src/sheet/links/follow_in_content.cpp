#include "sheet/links/follow_in_content.h"

#include "model/sheet_access.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

namespace {

/// A formula takes lines at the end of the grid for appended ones, which push nothing on. The grid had
/// another end when the content was in it.
void InsertInContent(tsTessera& sheet, tsCellData& content, tsCellPosition cell, tsLineSpan inserted) {
    if (inserted.Last() != sheet_access::GetExtent(sheet).last_cell[inserted.axis])
        return content.InsertLines(sheet, cell, inserted);
    const tsLineSpan spare{inserted.axis, inserted.first, 1};
    ++inserted.count;
    content.InsertLines(sheet, PositionBefore(cell, tsDeletion{spare}), inserted);
    content.DeleteLines(sheet, cell, spare);
}

}  // namespace

void FollowInContent(tsTessera& sheet, tsCellData& content, tsCellPosition cell,
                     const tsSheetChange& change) {
    if (const auto* insertion = std::get_if<tsInsertion>(&change)) {
        const StResizedList resized(sheet.Links(), insertion->list_start);
        InsertInContent(sheet, content, cell, insertion->lines);
    } else if (const auto* deletion = std::get_if<tsDeletion>(&change)) {
        const StResizedList resized(sheet.Links(), deletion->list_start);
        content.DeleteLines(sheet, cell, deletion->lines);
    }
}
