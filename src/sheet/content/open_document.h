// For whoever goes on after the host's program has had its turn.
#pragma once

#include <optional>
#include <span>

#include "core/listed_scope.h"
#include "sheet/content/follow_change.h"
#include "sheet/content/sheet_document.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"

/// Tells whether a sheet still has the document that it had when this was made. A method of the host may open
/// another document or close the form whenever it has its turn, and what has been begun before is not meant
/// for that.
class tsOpenDocument {
public:
    explicit tsOpenDocument(const tsTessera& sheet)
        : sheet_(sheet), number_(sheet.Document().serial_number) {}

    /// Whether the sheet still has the document, and its form is still open.
    [[nodiscard]] bool IsStillOpen() const {
        const tsSheetOwner* area = sheet_.GetArea();
        return IsStillInSheet() && !(area && area->HasClosed());
    }
    /// Whether the sheet still has the document, even if its form has closed, as it may in the midst of a
    /// command. Whoever saves or prints the document asks this, as it may lie nowhere else.
    [[nodiscard]] bool IsStillInSheet() const {
        return !sheet_.IsClosing() && sheet_.Document().serial_number == number_;
    }

protected:
    const tsTessera& sheet_;

private:
    uint32_t number_;
};

/// Tells where cells, lines and blocks of an open document have gone since this was made. Whoever holds
/// positions during a dialog or a method of the host, which may move the cells, has one.
class StCellMoves : public tsOpenDocument, public StListed<StCellMoves> {
public:
    using tsOpenDocument::tsOpenDocument;

    [[nodiscard]] bool IsEmpty() const { return changes_.empty(); }
    /// How often cells have moved so far.
    [[nodiscard]] size_t GetCount() const { return changes_.size(); }
    /// Where a cell is now that was at `former` as the scope began, or after its first `count` changes.
    /// Nothing if the cell has been deleted.
    [[nodiscard]] std::optional<tsCellPosition> Follow(tsCellPosition former, size_t count = 0) const {
        return PositionAfter(former, std::span(changes_).subspan(count));
    }

    /// Where the cells of these ranges are now, without cells that have come among them.
    [[nodiscard]] VCellRangeList Follow(VCellRangeList former) const {
        return RangesAfter(std::move(former), changes_);
    }

    /// Where these columns or rows are now, with lines that have come among them. The span is empty if all
    /// have been deleted.
    [[nodiscard]] tsLineSpan Follow(tsLineSpan former) const {
        for (const tsSheetChange& change : changes_) former = SpanAfter(former, change);
        return former;
    }

    /// Where a block is now. It follows lines that come or go, but no cells that are moved. A block that has
    /// all lines of the sheet keeps them.
    [[nodiscard]] tsRange Follow(tsRange former) const {
        for (const tsSheetChange& change : changes_) {
            const tsLineSpan* lines = LinesOf(change);
            if (lines && !former.IsWholeLines(Across(lines->axis))) former = BlockAfter(former, change);
        }
        return former;
    }

    /// Tells all `StCellMoves` of the sheet that its cells have moved.
    static void Note(const tsTessera& sheet, const tsSheetChange& change) {
        for (StCellMoves* moves : GetListed()) {
            if (&moves->sheet_ == &sheet) moves->changes_.push_back(change);
        }
    }

protected:
    [[nodiscard]] std::span<const tsSheetChange> GetChanges() const { return changes_; }

private:
    mutable tsSheetChanges changes_;
};

/// A cell that somebody means. Whoever goes on there after anything that may run a method of the host holds
/// it so: the method may have moved it, and its numbers would mean another one.
class StPlace : private StCellMoves {
public:
    StPlace(const tsTessera& sheet, tsCellPosition cell) : StCellMoves(sheet), cell_(cell) {}
    /// Means another cell from now on, by its present position.
    void Set(tsCellPosition cell) {
        cell_ = cell;
        since_ = GetCount();
    }

    /// Where the cell is now; `kNoCell` once it has been deleted, or its document is no longer open.
    [[nodiscard]] tsCellPosition Now() const {
        return IsStillOpen() ? Follow(cell_, since_).value_or(kNoCell) : kNoCell;
    }
    /// Where the cell is now or, if it has been deleted, the cell that has taken its place. `kNoCell` if its
    /// document is no longer open.
    [[nodiscard]] tsCellPosition NowOrNext() const {
        return IsStillOpen() ? PlaceAfter(cell_, GetChanges().subspan(since_)) : kNoCell;
    }

private:
    tsCellPosition cell_;
    size_t since_ = 0;
};
