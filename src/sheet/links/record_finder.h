#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "host/engine/answer.h"
#include "model/cells/range.h"
#include "sheet/links/sources/host_state.h"
#include "sheet/links/sources/linked_column.h"

class tsTessera;

/// What somebody knows of the record, the element of an array or the variable behind a cell.
struct tsKnownRecord {
    int32_t column = 0;     ///< In which its value has shown.
    int32_t number = 0;     ///< In the linked list then. 0 for what is behind a bound cell.
    uint32_t revision = 0;  ///< See `tsSheetLinks::GetRecordsRevision`.
    /// It may be another one, or others are the same: only its place tells, while the list stays as it is.
    bool is_in_doubt = false;
    tsHostState state;
};

/// Of a table, for a form that shows it. Has no state when there is none, or the host does not tell.
[[nodiscard]] tsKnownRecord ReadCurrentRecord(tsTessera& sheet, int16_t table);
/// Whether that is certainly the current one.
[[nodiscard]] bool IsStillCurrent(tsTessera& sheet, const tsKnownRecord& record);

/// Has no state when the host has nothing behind the cell.
MAY_RUN_HOST [[nodiscard]] tsKnownRecord ReadRecordBehind(tsTessera& sheet, tsCellPosition cell);
/// The same for what a person sees there, and will go by. Refused when the host does not tell.
MAY_RUN_HOST [[nodiscard]] VAnswer<tsKnownRecord> GetSeenRecord(tsTessera& sheet, tsCellPosition cell);
/// Whether that is still behind the cell, with the value that was seen unless it is a variable's. Refused
/// when the host does not tell, or has not told what was seen.
MAY_RUN_HOST [[nodiscard]] VAnswer<bool> IsStillBehind(tsTessera& sheet, tsCellPosition cell,
                                                       const VAnswer<tsKnownRecord>& seen);

/// Answers one question for all who write into the host's records: which one is this?
///
/// **It is the one in its place, if that agrees in all its fields; else the only one in the list that does;
/// else the one in its place all the same, while nobody has found or sorted others. Any other is in doubt,
/// and nothing is written.** The host has no number for a record that outlasts its selection, and a method
/// may sort the list whenever one is saved. Behind a bound cell, and under a form, there is only the current
/// record: it is the one that was known, or it is none.
///
/// It lives as long as the edit or the undo step that writes, and reads a list once for many records.
class tsRecordFinder {
public:
    explicit tsRecordFinder(tsTessera& sheet) : sheet_(sheet) {}
    /// For a command that writes into these cells, and into no others: each value is for the record that
    /// stands in the cell's row now.
    tsRecordFinder(tsTessera& sheet, const VCellRangeList& cells);
    /// That of the Undo or the Redo that is running.
    [[nodiscard]] static tsRecordFinder& OfStep(tsTessera& sheet);

    /// As it is now. The value may be another one in its place. Nothing when the record is in doubt, or does
    /// not show. `cell` is for what a bound cell shows.
    MAY_RUN_HOST [[nodiscard]] std::optional<tsKnownRecord> Find(const tsKnownRecord& known,
                                                                 tsCellPosition cell = kNoCell);
    /// Nothing also when that is beyond the rows of the list.
    MAY_RUN_HOST [[nodiscard]] std::optional<int32_t> FindRow(const tsKnownRecord& known);

    /// For a value that cannot be put back: nobody finds its record by what that held before. Another one may
    /// be so by now.
    void GiveUp(const tsHostState& former) { given_up_.push_back(former); }
    /// Where one of the command's cells is by now. Nothing when its record is in doubt.
    MAY_RUN_HOST [[nodiscard]] std::optional<tsCellPosition> FindCell(tsCellPosition cell);

    /// Before a value is stored in the record, and the host saves that.
    MAY_RUN_HOST void BeginSaving(const tsKnownRecord& record);
    /// Afterwards: `record` is what was to be saved, and then what that has become and where. `cell` is the
    /// one for which it was, as the command knows that.
    MAY_RUN_HOST void FollowSaved(tsKnownRecord& record, tsCellPosition cell);
    /// Whether another one may hold the same. After either of these.
    [[nodiscard]] bool MayHaveDouble(const tsKnownRecord& record) const;

private:
    /// Where the same field or array shows by now. 0 for nowhere.
    [[nodiscard]] int32_t FindColumn(const tsKnownRecord& known) const;
    /// Wherever it is in the list. Nothing for none, and for several.
    [[nodiscard]] std::optional<tsKnownRecord> Search(const tsKnownRecord& known, int32_t column);
    void ReadSaved(tsKnownRecord& record, tsCellPosition cell);
    /// Its number, by what has changed in the list since `BeginSaving`. 0 for nowhere.
    [[nodiscard]] int32_t FindSaved(const tsKnownRecord& saved);
    [[nodiscard]] bool HasWholeListOf(const tsKnownRecord& known) const;
    void Read(int32_t column, tsRecordSpan records, tsSharedFields fields);
    void ReadAll(int32_t column, const tsSharedFields& fields);

    tsTessera& sheet_;
    /// As they were when they were last read: all records or, of a long list, those around a saved one.
    std::vector<tsHostState> list_;
    int32_t first_ = 1;
    bool is_whole_ = false;
    bool has_saved_ = false;
    int64_t read_count_ = 0;
    std::vector<tsHostState> given_up_;

    std::map<int32_t, tsKnownRecord> rows_;  ///< Those of the command, by where they stood at first.
    /// The host has refused to tell of them, so that nobody could find them again.
    bool are_rows_untold_ = false;
};
