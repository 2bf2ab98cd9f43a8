/*
 * Gathers the cells whose contents an Undo or a Redo puts back, and later has the host hear of
 * them one by one. Add notes a position with the number of moves before it; TellHostLater hands
 * the list to a deferred call, which follows the later moves and fills a second object. While that
 * one is telling, what a method writes passes through Keep or KeepOrRecord. Its sets go by the
 * positions at which the telling began, so present ones are first traced back through moves_.
 */
#include "sheet/content/put_back_cells.h"

#include <algorithm>
#include <memory>

#include "model/formula/own_changes.h"
#include "sheet/content/open_document.h"
#include "sheet/events/event_method.h"
#include "sheet/links/sheet_links.h"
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
    all->added_.push_back({cell, all->moves_->GetCount(), all->is_persons_});
    return true;
}

StPutBackCells* StPutBackCells::FindAnswered(const tsTessera& sheet) {
    StPutBackCells* const all = Find(sheet);
    // While StOwnChanges are under way this finds nothing, so their writes are neither held back
    // nor noted.
    const bool is_answered =
        all && all->told_.IsCell() && sheet.IsCommandRunning() && !StOwnChanges::AreUnderWay();
    return is_answered ? all : nullptr;
}

bool StPutBackCells::Keep(const tsTessera& sheet, tsCellPosition cell) {
    StPutBackCells* const all = FindAnswered(sheet);
    const std::optional<tsCellPosition> former = all ? all->moves_->GoBack(cell) : std::nullopt;
    if (!former || former == all->told_) return false;
    // Say B2 and C2 came back together and the method hears of B2: it may write B2, but C2 is kept
    // while fit_together_ holds. D2, outside the step, is kept only if Written() marks it as a
    // person's.
    if (all->cells_.contains(*former)) return !all->MayReplace(*former);
    const auto written = all->Written().find(*former);
    return written != all->Written().end() && written->second;
}

bool StPutBackCells::KeepOrRecord(tsTessera& sheet, tsCellPosition cell, tsCellData* content) {
    if (Keep(sheet, cell)) return true;
    StPutBackCells* const all = FindAnswered(sheet);
    const std::optional<tsCellPosition> former = all ? all->moves_->GoBack(cell) : std::nullopt;
    if (!former) return false;
    const auto text_of = [&](tsCellData* data) {
        return data ? data->GetEditText(sheet, cell).value_or(VText()).ToWide() : std::wstring();
    };
    // A picture has none.
    const std::wstring text = text_of(content);
    if (!text.empty() && text == text_of(sheet.GetCellData(cell))) return false;
    if (former != all->told_ && !all->cells_.contains(*former)) {
        // What the method writes there again is its own.
        const bool is_first = all->Written().insert({*former, false}).second;
        // This comes before the command writes, while the sheet still holds the old content.
        if (is_first && HoldsContent(sheet, cell)) sheet.UndoMgr().KeepFromAnswer(cell);
    }
    // What it makes of a person's entry that it hears of, as when it rounds a price, is still theirs.
    if (former != all->told_ || !all->persons_.contains(*former)) sheet.UndoMgr().NoteAnswer(cell);
    return false;
}

std::map<tsCellPosition, bool>& StPutBackCells::Written() {
    if (!written_) {
        written_.emplace();
        // A cell that a person wrote but that is empty by now is entered as false, so the method
        // may fill it.
        for (const auto& [cell, is_persons] : sheet_.UndoMgr().FindWrittenCells()) {
            if (const std::optional<tsCellPosition> former = moves_->GoBack(cell))
                written_->insert({*former, is_persons && HoldsContent(sheet_, cell)});
        }
    }
    return *written_;
}

void StPutBackCells::TellHost() {
    const tsOpenDocument document(sheet_);
    for (const tsCellPosition cell : cells_) {
        // This stays the former position: if the method for row 3 inserts a row above, the cell of
        // row 7 is announced as row 8 but still compared as 7.
        told_ = cell;
        const std::optional<tsCellPosition> present = moves_->Follow(cell);
        if (present) sheet_.CallHostAreaEvent(tsHostEvent::kCellChanged, *present);
        if (!document.IsStillOpen()) return;
    }
    sheet_.Links().MethodsHaveAnswered();
    // The methods may have changed what these read.
    sheet_.RecalcVolatileCells();
}

bool StPutBackCells::MayReplace(tsCellPosition cell) {
    // The history goes by the places of now.
    if (fit_together_ || (!replaceable_ && !moves_->IsEmpty())) return false;
    // Once found, the set outlasts later moves, as it goes by former positions, but it can only be
    // found before the first move.
    if (!replaceable_) {
        replaceable_ = sheet_.UndoMgr().FindProgramsCells(cells_);
        for (const tsCellPosition other : cells_) {
            if (!HoldsContent(sheet_, other)) replaceable_->insert(other);
        }
    }
    return replaceable_->contains(cell);
}

void StPutBackCells::TellHostLater() {
    if (added_.empty()) return;
    tsUndoMgr& undo = sheet_.UndoMgr();
    // The call shares moves_, which therefore goes on noting moves after this object has gone.
    undo.CallWithPresentLists([&sheet = sheet_, added = std::move(added_), moves = moves_,
                               document = tsOpenDocument(sheet_), fit_together = !undo.RunsBesideOthers()] {
        if (!document.IsStillOpen()) return;
        // Sorting millions of cells for nobody would take a good part of an Undo.
        if (!FindEventMethod(sheet, tsHostEvent::kCellChanged)) return sheet.RecalcVolatileCells();
        StPutBackCells put_back(sheet);
        for (const auto& [cell, move_count, is_persons] : added) {
            // A cell added at row 5 after two moves follows only the third and later ones: a row
            // inserted above then makes it 6.
            const std::optional<tsCellPosition> now = moves->Follow(cell, move_count);
            if (!now) continue;
            put_back.cells_.insert(*now);
            if (is_persons) put_back.persons_.insert(*now);
        }
        put_back.fit_together_ = fit_together;
        put_back.TellHost();
    });
}
