#include "sheet/content/put_back_cells.h"

#include <algorithm>
#include <memory>

#include "model/formula/own_changes.h"
#include "sheet/content/open_document.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// Where the cells are now, without those that have gone.
std::set<tsCellPosition> CellsAfter(const std::set<tsCellPosition>& cells, const StCellMoves& moves) {
    std::set<tsCellPosition> present;
    for (const tsCellPosition cell : cells) {
        if (const std::optional<tsCellPosition> now = moves.Follow(cell)) present.insert(*now);
    }
    return present;
}

}  // namespace

StPutBackCells* StPutBackCells::Find(const tsTessera& sheet) {
    const auto found = std::ranges::find_if(
        GetListed(), [&sheet](const StPutBackCells* cells) { return &cells->sheet_ == &sheet; });
    return found == GetListed().end() ? nullptr : *found;
}

bool StPutBackCells::Add(const tsTessera& sheet, tsCellPosition cell) {
    StPutBackCells* const all = Find(sheet);
    // The host's program knows what it undoes. And where a method has moved cells meanwhile, the others are
    // known by their former places.
    if (!all || all->told_.IsCell() || !all->moves_.IsEmpty() || sheet.IsCommandRunning()) return false;
    all->cells_.insert(cell);
    return true;
}

bool StPutBackCells::Keep(const tsTessera& sheet, tsCellPosition cell) {
    const StPutBackCells* const all = Find(sheet);
    return all && all->told_.IsCell() && all->told_ != cell && all->moves_.IsEmpty() &&
           all->cells_.contains(cell) && sheet.IsCommandRunning() && !StOwnChanges::AreUnderWay();
}

void StPutBackCells::TellHost() {
    if (cells_.empty()) return;
    if (sheet_.UndoMgr().HasFormerLists()) return TellHostLater();
    const tsOpenDocument document(sheet_);
    for (const tsCellPosition cell : cells_) {
        told_ = cell;
        const std::optional<tsCellPosition> present = moves_.Follow(cell);
        if (present) sheet_.CallHostAreaEvent(tsHostEvent::kCellChanged, *present);
        if (!document.IsStillOpen()) return;
    }
    // The methods may have changed what these read.
    sheet_.RecalcVolatileCells();
}

void StPutBackCells::TellHostLater() {
    sheet_.UndoMgr().CallWithPresentLists([&sheet = sheet_, cells = CellsAfter(cells_, moves_),
                                           moves = std::make_shared<const StCellMoves>(sheet_),
                                           document = tsOpenDocument(sheet_)] {
        if (!document.IsStillOpen()) return;
        StPutBackCells put_back(sheet);
        put_back.cells_ = CellsAfter(cells, *moves);
        put_back.TellHost();
    });
}
