#pragma once

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "core/may_run_host.h"
#include "sheet/links/last_row.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/record_finder.h"
#include "sheet/links/sources/linked_range.h"

class tsBoundCell;

/// What a sheet's linked range shows.
enum class tsLinkedSource : int16_t { kNothing = 0, kRecords = 1, kArrays = 2 };

/// A sheet's ties to the data of the host: its bound cells, and its linked range, to whose records it fits
/// the sheet's rows. Only `DeleteColumns` records undo. The history follows the rows that come and go with
/// records and with links, and what is linked changes nothing that the sheet itself holds.
///
/// When records go, the list loses its last rows, as far as those are not in use (`CountRowsInUse`). What is
/// stored in a row belongs to the row, and does not go with a record. The rows that stay await other records,
/// and nobody writes in their linked columns.
class tsSheetLinks {
public:
    explicit tsSheetLinks(tsTessera& sheet);
    ~tsSheetLinks();

    // ---- Bound cells ----

    /// The cells that are bound to the host's data; the one that was stored last comes first.
    [[nodiscard]] std::vector<tsBoundCell*> GetBoundCells() const;
    /// Bound cells call these as they come into the sheet and leave it.
    void AddBoundCell(tsBoundCell& cell);
    void RemoveBoundCell(const tsBoundCell& cell);

    // ---- Looking at the linked range ----

    /// The linked range; null when the sheet has none.
    [[nodiscard]] const std::shared_ptr<tsLinkedRange>& GetRange() const { return range_; }
    /// The link of a column; null when the column is not linked.
    [[nodiscard]] std::shared_ptr<tsLinkedColumn> GetColumn(int32_t column) const;
    /// What the linked range shows, by its first linked column.
    [[nodiscard]] tsLinkedSource GetSource() const;
    /// The one content that stands for every cell of the linked range.
    [[nodiscard]] tsLinkedContent& GetContent() { return content_; }

    /// Has the whole sheet read what somebody is typing as if the host had it, or nothing any more: see
    /// `StOutput`.
    void ShowEntry(tsHostState entry);
    [[nodiscard]] const tsHostState& GetShownEntry() const { return shown_entry_; }
    /// The row in which a linked column shows that entry; 0 for none.
    [[nodiscard]] MAY_RUN_HOST int32_t FindShownRow(int32_t column) const;

    /// The record of the list that has taken what somebody has typed, until that is followed.
    [[nodiscard]] tsKnownRecord& TakerOfEntry() { return taker_of_entry_; }

    // ---- Changing it ----

    /// Links each column in place of the one that its column of the sheet may have, and refreshes.
    /// `first_row` and `table` (0 for arrays) are for a sheet that has no range, or no table, yet.
    MAY_RUN_HOST void AttachColumns(int32_t first_row, int16_t table, const tsLinkedColumns& columns);
    /// Unlinks these columns and refreshes; the links after them move up to close the gap, and cells stay
    /// where they are. With the last column go the range and its rows.
    MAY_RUN_HOST void CloseUpLinkedColumns(int32_t first, int32_t count);
    /// Puts a range without columns in the place of the present one. It takes over the rows, of which the
    /// next `Refresh` leaves those that are in use or have a record.
    void SucceedRange(int16_t table);
    /// Unlinks all columns, and deletes the last rows of the list that are not in use.
    MAY_RUN_HOST void LeaveRange();

    /// Makes a range, or none, the sheet's and answers the former one, unlinked. No row comes or goes: those
    /// of the new range are there, and await their records until the next `Refresh`.
    std::shared_ptr<tsLinkedRange> ExchangeRange(std::shared_ptr<tsLinkedRange> range);
    /// Takes over a range that was read from a document, whose rows the sheet has, and refreshes: the last
    /// step of reading, since that may insert rows and call the host. Columns outside the grid are dropped,
    /// as cells are.
    MAY_RUN_HOST void AdoptStoredRange(std::shared_ptr<tsLinkedRange> range);

    /// Shows a part of the table's selection: see `tsLinkedRange::SetRecordSpan`.
    MAY_RUN_HOST void SetLinkedWindow(int32_t first, int32_t count);
    /// Makes the record of the cell's row the current one of the range's table, if it has one. Not for a
    /// bound cell or a control beside the list: what somebody enters there is for the record that shows.
    MAY_RUN_HOST void LoadRecordOf(tsCellPosition cell);
    /// Before a record of the list is looked for: saves what bound cells have entered elsewhere, which may
    /// sort the list. The elements of arrays stay in their places.
    MAY_RUN_HOST void SaveOtherEntries();
    /// Whether the sheet may make another record of the table current. Never while the area's own form shows
    /// the present one, with which the form is going to save what it holds, the sheet's document included.
    [[nodiscard]] bool MayChooseRecord(int16_t table) const;

    // ---- Following the sheet ----

    /// The first row of the list while rows come or go at its end; else 0.
    [[nodiscard]] int32_t GetResizedListStart() const { return resized_list_start_; }
    /// Call this before rows are deleted. If these are all that the list has, the next ones will look like
    /// the last, and belong to the same `areas`.
    void RowsLeave(const tsLineSpan& deleted, std::vector<tsRangeList*> areas);
    /// The last row that a list without rows has had, if it would be among these cells: a part of whole
    /// columns, or of a block that reaches over the list. Else null.
    [[nodiscard]] tsLastRow* FindLastRowIn(const tsRange& cells) const;
    /// Call this after the grid has inserted lines. The range follows those that come or go before it.
    void LinesInserted(const tsLineSpan& inserted);
    /// Unlinks columns that are about to be deleted. The first thing in the undo step that does so.
    MAY_RUN_HOST void DeleteColumns(const tsLineSpan& deleted);
    /// Call this after the grid has deleted lines. Rows that await a record may go for good; in place of
    /// others the range takes in as many from below.
    void LinesDeleted(const tsLineSpan& deleted);

    /// The rows of the linked range, of which there may be none. Nothing without a range.
    [[nodiscard]] std::optional<tsLineSpan> GetRows() const {
        return range_ ? std::optional(range_->GetRows()) : std::nullopt;
    }

    // ---- For the history ----

    /// Changes with every change of the links that no undo step has made.
    [[nodiscard]] uint32_t GetRevision() const { return revision_; }

    /// Puts the linked range where it stood, for an undo step that has moved lines.
    void PutBackRows(const tsLineSpan& rows);
    /// Gives a list the rows back that it has lost at its end, for an undo step.
    void GiveRowsBack(const tsLineSpan& lost);

    // ---- Following the host ----

    /// Takes up what has changed: recounts, fits the rows, and recalculates.
    MAY_RUN_HOST void Refresh();
    /// Takes up that the host has other data, or that the sheet may use other names. Does what `Refresh`
    /// does, recalculates what formulas have read of the host by themselves, and fetches the floating
    /// pictures.
    MAY_RUN_HOST void Refetch();
    /// Call this after the methods that hear of changed cells, which may change any record.
    void MethodsHaveAnswered();
    /// Notes that the rows are going to show other records.
    void RecordsReplaced();
    /// While it is the same, each row shows the record that it did.
    [[nodiscard]] uint32_t GetRecordsRevision() const { return records_revision_; }
    /// While it is the same, each record of the table is in its place in the selection. That is watched from
    /// the first time on.
    [[nodiscard]] uint32_t GetSelectionRevision(int16_t table);
    /// A list that has no columns just now may report one that nobody watches.
    void SelectionReplaced(int16_t table) {
        if (const auto watched = watched_.find(table); watched != watched_.end())
            watched->second.revision = ++last_selection_;
    }
    /// Runs a method before what a person does takes effect. The host tells only afterwards of what the
    /// method has found and sorted.
    MAY_RUN_HOST void NoteMovesDuring(const std::function<void()>& method);
    /// Stops watching selections, for another document.
    void ForgetSelections() { watched_.clear(); }
    /// Ends a report of changes: refreshes, or leaves that to `RefreshIfDue` while the host is not ready or
    /// somebody is typing. Formulas wait for the latter only where a record lacks its row.
    MAY_RUN_HOST void HostChangesReported();
    void RefreshLater() { refresh_due_ = true; }
    /// Does what `RefreshLater` has put off, in the area's idle time.
    MAY_RUN_HOST void RefreshIfDue();

    /// Whether the method of a call-back column is running. The area ignores update and idle events then.
    [[nodiscard]] bool IsCallingHost() const { return call_back_depth_ > 0; }
    void BeginCallBack() { ++call_back_depth_; }
    void EndCallBack() { --call_back_depth_; }

private:
    struct Selection {
        explicit Selection(int16_t table) : link(1, table) {}

        tsLinkedRange link;  ///< Without columns.
        uint32_t revision = 0;
    };

    [[nodiscard]] tsLinkedColumns GetColumnsIn(int32_t first, int32_t last) const;
    void SetHeaderLink(int32_t column, std::shared_ptr<tsLinkedColumn> link);
    /// Takes a column out of the range. The caller holds it.
    void Unlink(tsLinkedColumn& column);
    /// Ends the linked range for a step that records this, without telling the host.
    MAY_RUN_HOST void EndRange();
    [[nodiscard]] int32_t CountRowsFor(const tsLinkedRange& range, int32_t record_count) const;
    void FitRows(tsLinkedRange& range, int32_t record_count);
    MAY_RUN_HOST void ResizeRows(const tsLineSpan& list, int32_t count);
    /// Call this when the list has got rows otherwise, or has ended.
    void ForgetLastRow();
    /// Call this before all rows from `first` on go. True if the current cell was there and has been left:
    /// then the host has heard of that, and may have done anything. A person finds the current cell in the
    /// row `next`.
    [[nodiscard]] bool LeaveRowsFrom(int32_t first, int32_t next);
    /// Calls `change`, by which rows come or go with the host's data. That makes no undo step, and modifies
    /// no document that could not be read.
    void ChangeRowsForHost(const std::function<void()>& change);

    tsTessera& sheet_;
    std::map<uint32_t, tsBoundCell*> cells_;  ///< By link id.
    std::shared_ptr<tsLinkedRange> range_;
    std::unique_ptr<tsLastRow> last_row_;   ///< While the range has no rows, if it has had any.
    std::map<int16_t, Selection> watched_;  ///< By table.
    uint32_t last_selection_ = 0;
    uint32_t revision_ = 0;
    uint32_t records_revision_ = 0;
    tsLinkedContent content_;
    tsKnownRecord taker_of_entry_;
    tsHostState shown_entry_;
    int32_t call_back_depth_ = 0;
    bool refresh_due_ = false;
    int32_t resized_list_start_ = 0;  ///< See `GetResizedListStart`.
    /// How many rows a document has with which it is just opening. The host may only be about to have their
    /// records.
    int32_t opened_row_count_ = 0;
};

/// In this scope, the linked cells in the rows of a block are read from one fetch, not from one each.
class StPrefetchedRows {
public:
    MAY_RUN_HOST StPrefetchedRows(tsTessera& sheet, const tsRange& block);
    StPrefetchedRows(const StPrefetchedRows&) = delete;
    StPrefetchedRows& operator=(const StPrefetchedRows&) = delete;
    ~StPrefetchedRows();

private:
    std::shared_ptr<tsLinkedRange> range_;
};
