#pragma once

#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "core/may_run_host.h"
#include "host/engine/selection_request.h"
#include "model/cells/range.h"
#include "sheet/links/sources/linked_column.h"

/// What precedes a stored linked range. A document without one has 0 in its place.
inline constexpr OSType kLinkedRangeCode = FourCC("DYNR");

/// The values of a stretch of records: an array for each field column and call-back column that gave one.
struct tsRowBlock {
    tsRecordSpan records;
    VHostArraySet field_arrays;
    std::vector<std::shared_ptr<const VHostArraySet>> call_back_arrays;
    /// Descriptions of the arrays in these sets.
    std::map<const tsLinkedColumn*, HostValue> arrays;
};

/// Keeps the blocks of records that somebody looks at, a pane or a command, so that scrolling fetches only
/// what comes into view. Blocks do not overlap.
class tsRowCache {
public:
    /// The block that holds the record; null for none.
    [[nodiscard]] std::shared_ptr<tsRowBlock> Find(int32_t record) const;

    /// Notes what somebody looks at now, and drops the blocks at which nobody looks any more. Answers the
    /// stretches of the window that no block holds.
    std::vector<tsRecordSpan> MoveWindow(const void* viewer, tsRecordSpan window);
    /// Keeps a block, which must fill a stretch that `MoveWindow` has answered.
    void Add(std::shared_ptr<tsRowBlock> block);
    void Clear();

    /// A number that differs after every `Clear`.
    [[nodiscard]] uint32_t GetGeneration() const { return generation_; }

private:
    std::map<int32_t, std::shared_ptr<tsRowBlock>> blocks_;  ///< By their last record.
    std::map<const void*, tsRecordSpan> windows_;
    uint32_t generation_ = 0;
};

/// A block of rows in which some columns show data of the host, a record in each row: the records of a
/// table's selection or, without a table, the elements of arrays.
///
/// The rows are the document's, the records are the host's, and what the host has is true for a moment only.
/// A row without a record awaits one: it shows nothing in the linked columns, and keeps what stands beside
/// them.
///
/// This is the description and the values; `tsSheetLinks` keeps a sheet's rows and headers in step with it.
class tsLinkedRange final : public tsLinkedData {
public:
    explicit tsLinkedRange(int32_t first_row, int16_t table = 0);
    /// Reads what follows `kLinkedRangeCode`. Throws `tsLanguageError`.
    explicit tsLinkedRange(VStream& stream);
    tsLinkedRange(const tsLinkedRange&) = delete;
    tsLinkedRange& operator=(const tsLinkedRange&) = delete;

    /// A copy of the range and of its columns, which is not linked.
    [[nodiscard]] std::unique_ptr<tsLinkedRange> Clone() const;
    /// Writes the stored form, without `kLinkedRangeCode`.
    void Write(VStream& stream) const;

    // ---- Rows and records ----

    [[nodiscard]] int32_t GetFirstRow() const { return first_row_; }
    void SetFirstRow(int32_t row) { first_row_ = std::clamp(row, 1, kLastLinkableLine); }
    [[nodiscard]] int32_t GetRowCount() const { return row_count_; }
    /// Changes how many rows there are. With fewer than were filled, the records are counted again.
    void SetRowCount(int32_t count);
    /// The last row of the range; one before the first row when there are none.
    [[nodiscard]] int32_t GetLastRow() const { return first_row_ - 1 + row_count_; }
    [[nodiscard]] tsLineSpan GetRows() const { return {Axis::kRows, first_row_, row_count_}; }
    [[nodiscard]] bool HasRow(int32_t row) const { return row >= first_row_ && row <= GetLastRow(); }

    /// How many of the rows, from the first on, had a record at the last count since the sheet got the range.
    [[nodiscard]] int32_t GetFilledCount() const { return filled_count_; }
    /// Notes that rows have come or gone with records, which need no other count.
    void SetCounts(int32_t row_count, int32_t record_count);
    /// The number of records at the last recount; nothing while a recount is due.
    [[nodiscard]] std::optional<int32_t> GetRecordCount() const {
        return needs_recount_ ? std::nullopt : std::optional(filled_count_);
    }
    /// The last record that may exist: there may be one for each row while the host cannot tell.
    [[nodiscard]] int32_t GetLastRecord() const { return GetRecordCount().value_or(row_count_); }

    [[nodiscard]] int32_t RecordOfRow(int32_t row) const { return row - first_row_ + 1; }
    [[nodiscard]] int32_t RowOfRecord(int32_t number) const { return first_row_ + number - 1; }
    [[nodiscard]] bool HasRecordAt(int32_t row) const {
        return row >= first_row_ && RecordOfRow(row) <= GetLastRecord();
    }
    /// The records of these rows that may exist.
    [[nodiscard]] tsRecordSpan RecordsOfRows(const tsRange& rows) const;

    /// The table whose records show; 0 for none.
    [[nodiscard]] int16_t GetTable() const { return table_; }
    void SetTable(int16_t table);
    /// Shows only some records of the table's selection. 0 as the first shows all, and a negative count leads
    /// to the end.
    void SetRecordSpan(int32_t first, int32_t count);
    /// Where one of the range's records is in the selection.
    [[nodiscard]] int32_t PositionOf(int32_t record) const { return std::max(span_start_, 1) - 1 + record; }

    // ---- Columns ----

    /// The columns, in the order in which they were added.
    [[nodiscard]] const tsLinkedColumns& GetColumns() const { return columns_; }
    [[nodiscard]] bool IsEmpty() const { return columns_.empty(); }
    /// The first and the last linked column of the sheet; `kEndOfSheet` and 0 without any.
    [[nodiscard]] int32_t GetFirstColumn() const;
    [[nodiscard]] int32_t GetLastColumn() const;
    void AddColumn(std::shared_ptr<tsLinkedColumn> column);
    void RemoveColumn(const tsLinkedColumn& column);
    /// Adds `delta` to the columns from `from` on.
    void ShiftColumns(int32_t from, int32_t delta);

    // ---- Following the host ----

    [[nodiscard]] bool CanRefreshAtOnce() const;
    void SetNeedsRecount() { needs_recount_ = are_values_old_ = true; }
    /// Links the selection, and tells whether a recount is due.
    bool Update(tsTessera& sheet);
    /// Forgets all values and counts the records. Nothing when the host cannot tell, as of an array that is
    /// not there yet or that the sheet may not use; the recount then stays due.
    [[nodiscard]] MAY_RUN_HOST std::optional<int32_t> Recount(tsTessera& sheet);
    /// Whether the host tells now how many records it has, after a recount to which it did not. It reports
    /// only what changes, and not that.
    [[nodiscard]] MAY_RUN_HOST bool CanCountAgain(tsTessera& sheet) const {
        return is_count_missing_ && CountRecords(sheet).has_value();
    }
    /// How many records the host has now; the range stays as it is. Nothing when the host cannot tell.
    [[nodiscard]] MAY_RUN_HOST std::optional<int32_t> CountRecords(tsTessera& sheet) const;
    /// Unlinks the selection and the columns, and forgets all values.
    void Detach();

    // ---- The values of field and call-back columns ----

    /// The value of a record in a field or call-back column; nothing when the host fails. Fetches what is
    /// missing: for a pane all the records that it shows, which are kept; else this one.
    [[nodiscard]] MAY_RUN_HOST std::optional<tsHostElement> FetchElement(tsTessera& sheet,
                                                                         const tsLinkedColumn& column,
                                                                         int32_t record, const VView* pane);
    /// Puts a value that has been written to the host into the records that are kept.
    void UpdateCachedValue(const tsLinkedColumn& column, int32_t record, const VValue& value);
    /// Has what is read from now on fetched anew, also by formulas. Call this when the host may have changed
    /// any record, as when it saves one.
    void RecordsMayHaveChanged(tsTessera& sheet);
    /// Does so if the host has told of changes, while the rows have to stay as they are.
    MAY_RUN_HOST void RefreshWithinRows(tsTessera& sheet);
    /// Has formulas read the list anew. While somebody is typing and a record lacks its row, they wait for
    /// that: a total would be of some records only.
    void RecalcReaders(tsTessera& sheet) const;
    void ForgetValues();
    /// Fetches an array of values for each field; nothing when the host fails. The table's current record
    /// stays what it is.
    [[nodiscard]] MAY_RUN_HOST std::optional<VHostArraySet> FetchFields(const std::vector<HostField>& fields,
                                                                        tsRecordSpan records);

    /// Fetches those of these records at once that are missing, and keeps all until the viewer looks at
    /// others.
    MAY_RUN_HOST void FetchWindow(tsTessera& sheet, const void* viewer, tsRecordSpan records);
    void DropWindow(const void* viewer) { cache_.MoveWindow(viewer, {}); }

    /// Makes the record at a position of the selection current, without the host reporting that as a change.
    MAY_RUN_HOST void GoToPosition(int32_t position) const;

private:
    /// The host tells when the table has another selection.
    bool RegisterLink(const HostLink& link) override;
    void HostDataChanged(tsTessera& sheet) override;
    bool IsShown() const override { return !IsEmpty(); }

    void ColumnsChanged();
    void NumberFieldColumns();
    /// Fetches the values of one column or, for null, of all. Null when the host fails.
    [[nodiscard]] MAY_RUN_HOST std::shared_ptr<tsRowBlock> FetchBlock(tsTessera& sheet, tsRecordSpan records,
                                                                      const tsLinkedColumn* only);
    /// Fetches a record for a formula, where many read their own ones in turn: more and more at once, which
    /// are kept for as long as the host's data cannot have changed. Null when the host fails.
    [[nodiscard]] MAY_RUN_HOST std::shared_ptr<tsRowBlock> FetchInTurn(tsTessera& sheet,
                                                                       const tsLinkedColumn& column,
                                                                       int32_t record);

    int32_t first_row_ = 1;
    int32_t row_count_ = 0;
    int32_t filled_count_ = 0;
    bool needs_recount_ = true;
    bool are_values_old_ = true;     ///< Those that are kept, or that formulas have read.
    bool lacks_rows_ = false;        ///< For some records, which wait until nobody types.
    bool is_count_missing_ = false;  ///< As of the last recount.
    int16_t table_ = 0;
    int32_t span_start_ = 0;
    int32_t span_count_ = 0;
    tsLinkedColumns columns_;
    tsRowCache cache_;
    /// By column, as of `moment_`.
    std::map<const tsLinkedColumn*, std::shared_ptr<tsRowBlock>> in_turn_;
    uint64_t moment_ = 0;
};
