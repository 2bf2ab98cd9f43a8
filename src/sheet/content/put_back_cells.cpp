#include "sheet/content/put_back_cells.h"

#include <algorithm>
#include <memory>

#include "model/formula/own_changes.h"
#include "sheet/content/open_document.h"
#include "sheet/tessera.h"
#include "sheet/undo/content_records.h"
#include "sheet/undo/undo_manager.h"

namespace {

bool HoldsContent(const tsTessera& sheet, tsCellPosition cell) {
    const tsCellData* data = sheet.GetCellData(cell);
    return data && IsWorthRecording(sheet, *data);
}

}  // namespace

StPutBackCells* StPutBackCells::Find(const tsTessera& sheet) {
    const auto found = std::ranges::find_if(
        GetListed(), [&sheet](const StPutBackCells* cells) { return &cells->sheet_ == &sheet; });
    return found == GetListed().end() ? nullptr : *found;
}

bool StPutBackCells::Add(const tsTessera& sheet, tsCellPosition cell) {
    StPutBackCells* const all = Find(sheet);
    // The host's program knows what it undoes.
    if (!all || all->told_.IsCell() || sheet.IsCommandRunning()) return false;
    all->added_.push_back({cell, all->moves_->GetCount()});
    return true;
}

bool StPutBackCells::Keep(const tsTessera& sheet, tsCellPosition cell) {
    StPutBackCells* const all = Find(sheet);
    if (!all || !all->told_.IsCell() || !sheet.IsCommandRunning() || StOwnChanges::AreUnderWay())
        return false;
    const std::optional<tsCellPosition> former = all->moves_->GoBack(cell);
    if (!former || former == all->told_) return false;
    if (!all->cells_.contains(*former)) return all->FindWriter(*former) == tsAsker::kPerson;
    return all->fit_together_ || all->FindWriter(*former) != tsAsker::kProgram;
}

std::optional<tsAsker> StPutBackCells::FindWriter(tsCellPosition cell) {
    if (!writers_) {
        writers_.emplace();
        const auto add = [this](tsCellPosition present, tsAsker writer) {
            const std::optional<tsCellPosition> former = moves_->GoBack(present);
            if (former)
                writers_->insert({*former, HoldsContent(sheet_, present) ? writer : tsAsker::kProgram});
        };
        for (const auto& [present, writer] : sheet_.UndoMgr().ListWriters()) add(present, writer);
        for (const tsCellPosition back : cells_) {
            const std::optional<tsCellPosition> present = moves_->Follow(back);
            if (present && !HoldsContent(sheet_, *present)) add(*present, tsAsker::kProgram);
        }
    }
    const auto writer = writers_->find(cell);
    return writer == writers_->end() ? std::nullopt : std::optional(writer->second);
}

void StPutBackCells::TellHost() {
    const tsOpenDocument document(sheet_);
    for (const tsCellPosition cell : cells_) {
        told_ = cell;
        const std::optional<tsCellPosition> present = moves_->Follow(cell);
        if (present) sheet_.CallHostAreaEvent(tsHostEvent::kCellChanged, *present);
        if (!document.IsStillOpen()) return;
    }
    // The methods may have changed what these read.
    sheet_.RecalcVolatileCells();
}

void StPutBackCells::TellHostLater() {
    if (added_.empty()) return;
    tsUndoMgr& undo = sheet_.UndoMgr();
    undo.CallWithPresentLists([&sheet = sheet_, added = std::move(added_), moves = moves_,
                               document = tsOpenDocument(sheet_), fit_together = !undo.RunsBesideOthers()] {
        if (!document.IsStillOpen()) return;
        StPutBackCells put_back(sheet);
        for (const auto& [cell, move_count] : added) {
            if (const std::optional<tsCellPosition> now = moves->Follow(cell, move_count))
                put_back.cells_.insert(*now);
        }
        put_back.fit_together_ = fit_together;
        put_back.TellHost();
    });
}
