#include "sheet/undo/formula_records.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "core/scope_exit.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "model/sheet_access.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/follow_change.h"
#include "sheet/undo/undo_manager.h"

namespace {

void HandBack(tsTessera& sheet, tsCellPosition cell, const tsRevivalList& revivals) {
    tsCellFormula* formula = AsFormula(sheet.GetCellData(cell));
    if (!formula) return;
    formula->SetPendingRevivals(revivals);
    sheet.Dependencies().NoteRevival(cell);
}

/// Cells have moved after a deletion or a move that has killed the references. False when nothing can
/// restore them any more.
bool Follow(tsTessera& sheet, tsRevivalList& revivals, const tsSheetChange& change) {
    const std::optional<tsCellPosition> from = PositionAfter(revivals.position, revivals.change);
    const std::optional<tsCellPosition> to = from ? PositionAfter(*from, change) : std::nullopt;
    if (!to) return false;
    // Only a formula that has moved reads other cells after a sort.
    if (std::holds_alternative<tsReordering>(change) && *from == *to) return true;
    auto* deletion = std::get_if<tsDeletion>(&revivals.change);
    tsSheetChanges beyond{change};
    if (deletion) {
        beyond = WithLines(change, deletion->lines);
    } else if (auto* move = std::get_if<tsBlockMove>(&revivals.change)) {
        std::optional<tsFollowingMove> after = MoveAfter(*move, change, tsWay::kUndo);
        if (!after) return false;
        *move = after->move;
        beyond = std::move(after->beyond);
    } else {
        return false;
    }
    // None of them are appended to the grid.
    tsSheetExtent extent = sheet_access::GetExtent(sheet);
    extent.last_cell = {kEndOfSheet, kEndOfSheet};
    revivals.adjusted = AdjustReferences(revivals.adjusted, *from, *to, change, extent).references;
    for (const tsSheetChange& before : beyond) {
        const tsCellPosition former = revivals.position;
        revivals.position = PositionAfter(former, before).value_or(kNoCell);
        revivals.references =
            AdjustReferences(revivals.references, former, revivals.position, before, extent).references;
        if (deletion) deletion->lines = SpanAfter(deletion->lines, before);
    }
    return true;
}

/// What a change is where `rows`, deleted before it, are still there. They follow it, and their list is now
/// at `new_start`. Nothing when it takes away what is on both sides of them.
std::optional<tsSheetChange> WithRows(tsSheetChange change, tsSheetChange& rows, int32_t new_start) {
    auto* deletion = std::get_if<tsDeletion>(&rows);
    if (!deletion) return std::nullopt;
    tsLineSpan& gone = deletion->lines;
    const int32_t list_start = std::exchange(deletion->list_start, new_start);
    const auto push_on = [&](int32_t& row) {
        if (row >= gone.first) row = MovedBound(row, gone.count);
    };
    if (auto* move = std::get_if<tsBlockMove>(&change)) {
        for (tsRange* range : move->GetRanges()) {
            push_on(range->top);
            push_on(range->bottom);
        }
        // The rows were the list's last, so their records stay as well.
        for (tsRange& range : move->linked) {
            if (list_start != 0 && range.bottom + 1 == gone.first) range.bottom += gone.count;
        }
    } else if (auto* insertion = std::get_if<tsInsertion>(&change)) {
        tsLineSpan& lines = insertion->lines;
        if (lines.axis == Axis::kColumns) return change;
        // Lines that come where an empty list begins may push it on.
        const bool is_above =
            lines.first < gone.first || (lines.first == gone.first && new_start != list_start);
        if (is_above) {
            gone.first += lines.count;
        } else {
            push_on(lines.first);
        }
    } else if (auto& lines = std::get<tsDeletion>(change).lines; lines.axis == Axis::kRows) {
        if (lines.first < gone.first && lines.Last() >= gone.first) return std::nullopt;
        if (lines.first < gone.first) {
            gone.first -= lines.count;
        } else {
            push_on(lines.first);
        }
    }
    return change;
}

/// What the references become that `rows` have left, when these come back.
tsReferenceList WithRowsBack(tsTessera& sheet, const tsRevivalList& revivals) {
    const auto& [rows, list_start] = std::get<tsDeletion>(revivals.change);
    tsSheetExtent extent = sheet_access::GetExtent(sheet);
    extent.last_cell.row += rows.count;
    const tsCellPosition from = PositionAfter(revivals.position, revivals.change).value_or(kNoCell);
    return AdjustReferences(revivals.adjusted, from, revivals.position, tsInsertion{rows, list_start}, extent)
        .references;
}

}  // namespace

void tsUndoInvalidateRefsInFormula::Follow(tsTessera& sheet, const tsSheetChange& change) {
    cell_ = PositionAfter(cell_, change).value_or(kNoCell);
    if (!::Follow(sheet, revivals_, change)) cell_ = kNoCell;
}

void tsUndoInvalidateRefsInFormula::Undo(tsTessera& sheet) {
    HandBack(sheet, cell_, revivals_);
}

tsLostReferences::Running tsLostReferences::running_;
std::vector<tsLostReferences*> tsLostReferences::waiting_;

void tsLostReferences::Run(tsTessera& sheet, const tsSheetChange& change, const std::function<void()>& make) {
    std::erase(waiting_, this);
    for (tsLostReferences* lost : waiting_) lost->DropReplaced(sheet);
    for (const Formula& lost : std::exchange(formulas_, {})) HandBack(sheet, lost.cell, lost.revivals);
    const std::vector<tsRevivalList> restored = std::exchange(unseen_, {});
    {
        const Running outer = std::exchange(running_, {&sheet, &formulas_});
        const ScopeExit restore([&] { running_ = outer; });
        make();
    }
    for (tsLostReferences* lost : waiting_) {
        if (lost->sheet_ == &sheet) lost->FollowRecord(sheet, change, *this, restored);
    }
}

void tsLostReferences::FollowStep(tsTessera& sheet, uint32_t list) {
    sheet_ = &sheet;
    list_ = list;
    for (auto& [cell, revivals, grows] : formulas_) {
        const tsReferenceList grown = WithRowsBack(sheet, revivals);
        for (size_t index = 0; index < grown.size(); ++index)
            grows.push_back(grown[index] == revivals.references[index]);
    }
    if (!formulas_.empty()) waiting_.push_back(this);
}

void tsLostReferences::DropReplaced(tsTessera& sheet) {
    if (sheet_ != &sheet) return;
    std::erase_if(formulas_, [&](const Formula& entry) {
        const tsCellFormula* formula = AsFormula(sheet.GetCellData(entry.cell));
        return !formula || GetReferences(formula->GetCode()) != entry.revivals.adjusted;
    });
}

void tsLostReferences::FollowRecord(tsTessera& sheet, const tsSheetChange& change, tsLostReferences& record,
                                    const std::vector<tsRevivalList>& restored) {
    const std::optional<tsLineSpan> list = sheet.Links().FindList(list_);
    if (!list) return formulas_.clear();
    std::erase_if(formulas_, [&](Formula& entry) {
        auto& [rows, position, references, adjusted] = entry.revivals;
        const std::optional<tsCellPosition> cell = PositionAfter(entry.cell, change);
        const tsCellFormula* formula = cell ? AsFormula(sheet.GetCellData(*cell)) : nullptr;
        // A method of the host may have put another formula there.
        const bool has_its_references =
            formula && GetReferences(formula->GetCode()).size() == entry.grows.size();
        const std::optional<tsSheetChange> full =
            has_its_references ? WithRows(change, rows, list->first) : std::nullopt;
        if (!full) return true;

        const tsLineSpan& gone = std::get<tsDeletion>(rows).lines;
        tsSheetExtent extent = sheet_access::GetExtent(sheet);
        extent.last_cell.row += gone.count;
        const tsCellPosition new_position = PositionBefore(*cell, rows);
        const auto killed = std::ranges::find_if(restored, [&](const tsRevivalList& revivals) {
            return revivals.IsUndoneBy(*full, new_position);
        });
        tsAdjustedReferences after = AdjustReferences(references, position, new_position, *full, extent,
                                                      killed == restored.end() ? nullptr : &*killed);
        if (after.irreversible) record.unseen_.push_back({*full, position, references, after.references});
        references = std::move(after.references);
        entry.cell = *cell;
        position = new_position;
        adjusted = GetReferences(formula->GetCode());
        const tsReferenceList grown = WithRowsBack(sheet, entry.revivals);
        for (size_t index = 0; index < grown.size(); ++index) {
            if (entry.grows[index]) references[index] = grown[index];
        }
        return false;
    });
}

void tsLostReferences::Follow(tsTessera& sheet, const tsSheetChange& change) {
    std::erase_if(formulas_, [&](Formula& entry) {
        entry.cell = PositionAfter(entry.cell, change).value_or(kNoCell);
        return !::Follow(sheet, entry.revivals, change);
    });
    std::erase_if(unseen_, [&](tsRevivalList& revivals) { return !::Follow(sheet, revivals, change); });
}

void tsLostReferences::Record(tsTessera& sheet, tsCellPosition cell, tsRevivalList revivals) {
    if (running_.sheet == &sheet) {
        running_.formulas->push_back({cell, std::move(revivals), {}});
    } else {
        sheet.UndoMgr().Add<tsUndoInvalidateRefsInFormula>(cell, std::move(revivals));
    }
}
