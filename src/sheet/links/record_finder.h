#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "core/may_run_host.h"
#include "host/engine/answer.h"
#include "model/cells/range.h"
#include "sheet/links/sources/host_state.h"
#include "sheet/links/sources/linked_column.h"

class tsTessera;

/// What somebody knows of the record, the element of an array or the variable behind a cell.
struct tsKnownRecord {
    int32_t column = 0;     ///< In which its value has shown.
    int32_t number = 0;     ///< In the linked list then. 0 for what is behind a bound cell.
    uint32_t revision = 0;  ///< Of the list or the selection: see `tsSheetLinks::GetRecordsRevision`.
    /// Whether other records may hold the same values. Then the record is only known by its place, and only
    /// while the list stays as it is.
    bool is_in_doubt = false;
    tsHostState state;
};

/// The current record of a table, for a form that shows it. Has no state when there is none, or the host does
/// not tell.
[[nodiscard]] tsKnownRecord ReadCurrentRecord(tsTessera& sheet, int16_t table);
/// Whether `record` is certainly still the current record of its table. False, too, when the host does not
/// tell.
[[nodiscard]] MAY_RUN_HOST bool IsStillCurrent(tsTessera& sheet, const tsKnownRecord& record);

/// What the host has behind a linked or bound cell now. Has no state when there is nothing, or the host does
/// not tell.
[[nodiscard]] MAY_RUN_HOST tsKnownRecord ReadRecordBehind(tsTessera& sheet, tsCellPosition cell);
/// What the host has behind a linked or bound cell, for a person who sees the cell and is going to edit it.
/// Also notes whether the record is in doubt. Refused when the host does not tell.
[[nodiscard]] MAY_RUN_HOST VAnswer<tsKnownRecord> GetSeenRecord(tsTessera& sheet, tsCellPosition cell);
/// Whether the record `seen` is still behind the cell and holds the same value; a variable may hold another
/// one. Refused when the host does not tell, or did not tell what was seen.
[[nodiscard]] MAY_RUN_HOST VAnswer<bool> IsStillBehind(tsTessera& sheet, tsCellPosition cell,
                                                       const VAnswer<tsKnownRecord>& seen);

/// Answers one question for all who write into the host's records: which one is this?
///
/// **It is the one in its place, if that agrees in all its fields; else the only one in the list that does;
/// else the one in its place all the same, while nobody has found or sorted others. Any other is in doubt,
/// and nothing is written.** The host has no number for a record that outlasts its selection, and a method
/// may sort the list whenever one is saved. Behind a bound cell, and under a form, there is only the current
/// record: it is the one that was known, or it is none.
///
/// A finder lives as long as the edit or the undo step that writes, and reads a list once for many records.
class tsRecordFinder {
public:
    explicit tsRecordFinder(tsTessera& sheet) : sheet_(sheet) {}
    /// For a command that writes into these cells, and into no others: each value is for the record that
    /// stands in the cell's row now.
    MAY_RUN_HOST tsRecordFinder(tsTessera& sheet, const VCellRangeList& cells);
    /// The finder of the Undo or Redo that is running, which there has to be.
    [[nodiscard]] static tsRecordFinder& OfStep(tsTessera& sheet);

    /// A known record with its present place and state, in which the value may have changed. Nothing when the
    /// record is in doubt, or its column is no longer shown. `cell` is needed for what is behind a bound
    /// cell.
    [[nodiscard]] MAY_RUN_HOST std::optional<tsKnownRecord> Find(const tsKnownRecord& known,
                                                                 tsCellPosition cell = kNoCell);
    /// The row in which a listed record stands now. Nothing when the record is in doubt, its column is no
    /// longer shown, or it is beyond the rows of the list.
    [[nodiscard]] MAY_RUN_HOST std::optional<int32_t> FindRow(const tsKnownRecord& known);

    /// After a value could not be put back: from now on, no record is found by the state `former`, as another
    /// one may hold the same by now.
    void GiveUp(const tsHostState& former) { given_up_.push_back(former); }
    /// Where a cell of the command's is by now: a cell goes along with its record. Nothing when that is in
    /// doubt.
    [[nodiscard]] MAY_RUN_HOST std::optional<tsCellPosition> FindCell(tsCellPosition cell);

    /// Reads the list around a record in which a value is about to be stored, so that `FollowSaved` can find
    /// it.
    MAY_RUN_HOST void BeginSaving(const tsKnownRecord& record);
    /// After the host has saved a record: turns `record` from what was to be saved into what the host has
    /// made of it, and where. If it cannot be found, it is marked as in doubt. `cell` is where the value was
    /// stored, as the command numbers its cells.
    MAY_RUN_HOST void FollowSaved(tsKnownRecord& record, tsCellPosition cell);
    /// Whether another record of the list may hold the same values. Call it after `BeginSaving` or
    /// `FollowSaved`.
    [[nodiscard]] bool MayHaveDouble(const tsKnownRecord& record) const;

private:
    /// The column that shows the record's field or array now; 0 for none.
    [[nodiscard]] MAY_RUN_HOST int32_t FindColumn(const tsKnownRecord& known) const;
    /// The only record in the list that agrees with `known` in all fields. Nothing for none, and for several.
    [[nodiscard]] MAY_RUN_HOST std::optional<tsKnownRecord> Search(const tsKnownRecord& known,
                                                                   int32_t column);
    MAY_RUN_HOST void ReadSaved(tsKnownRecord& record, tsCellPosition cell);
    /// The number that a saved record has now, by what has changed in the list since `BeginSaving`. 0 when it
    /// cannot be found.
    [[nodiscard]] MAY_RUN_HOST int32_t FindSaved(const tsKnownRecord& saved);
    [[nodiscard]] bool HasWholeListOf(const tsKnownRecord& known) const;
    MAY_RUN_HOST void Read(int32_t column, tsRecordSpan records, tsSharedFields fields);
    MAY_RUN_HOST void ReadAll(int32_t column, const tsSharedFields& fields);

    tsTessera& sheet_;
    /// The records as last read: all of them or, of a long list, those around a saved one.
    std::vector<tsHostState> list_;
    int32_t first_ = 1;
    bool is_whole_ = false;   ///< Whether `list_` has all records.
    bool has_saved_ = false;  ///< Whether a record has been saved, which may move others.
    int64_t read_count_ = 0;  ///< How many records have been read so far.
    std::vector<tsHostState> given_up_;

    std::map<int32_t, tsKnownRecord> rows_;  ///< The command's records, by their rows when it began.
    /// The host has refused to tell of the command's records, so that none of them could be found again.
    bool are_rows_untold_ = false;
};
