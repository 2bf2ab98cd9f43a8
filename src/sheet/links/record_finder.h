#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <vector>

#include "model/cells/range.h"
#include "sheet/links/known_record.h"
#include "sheet/links/sources/linked_column.h"

class tsTessera;

/// Answers one question for all who write into the host's lists: which record is this?
///
/// **It is in its place, or it is the only one in the list that agrees in all its fields, or it is in doubt.
/// Then nothing is written.** The host has no number for a record that outlasts its selection, and a method
/// may sort the list whenever one is saved.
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
    [[nodiscard]] std::optional<tsKnownRecord> Find(const tsKnownRecord& known,
                                                    tsCellPosition cell = kNoCell);
    /// Nothing also when that is beyond the rows of the list.
    [[nodiscard]] std::optional<int32_t> FindRow(const tsKnownRecord& known);
    /// Where one of the command's cells is by now. Nothing when its record is in doubt.
    [[nodiscard]] std::optional<tsCellPosition> FindCell(tsCellPosition cell);

    /// Before a value is stored in the record, and the host saves that.
    /// `record` is what it is to be.
    void BeginSaving(tsKnownRecord& record);
    /// Afterwards `record` is what that has become and where, if it is not in doubt. `cell` is the one for
    /// which it was, as the command knows that.
    void FollowSaved(tsKnownRecord& record, tsCellPosition cell);
    /// For a value that cannot be put back: nobody finds its record by what that held before. Another one may
    /// be so by now.
    void GiveUp(const tsHostState& former) { given_up_.push_back(former); }

private:
    /// Where the same field or array shows by now. 0 for nowhere.
    [[nodiscard]] int32_t FindColumn(const tsKnownRecord& known) const;
    // 0 when it is in doubt. `present` is what stands in its place.
    [[nodiscard]] int32_t FindNumber(const tsKnownRecord& known, const tsHostState& present, bool has_stayed);
    [[nodiscard]] int32_t FindSaved(const tsKnownRecord& saved, const tsHostState& present);
    /// The only one that agrees in all its fields. 0 for none, and nothing for several.
    [[nodiscard]] std::optional<int32_t> Search(const tsKnownRecord& known);
    [[nodiscard]] bool HaveNeighboursStayed(const tsKnownRecord& saved) const;
    [[nodiscard]] bool HasListOf(const tsKnownRecord& known) const;
    void ReadAll(const tsKnownRecord& known);

    tsTessera& sheet_;
    std::vector<tsHostState> list_;  ///< All records, as they were when they were last read.
    int64_t read_count_ = 0;
    // Before a record was saved.
    size_t neighbours_ = 0;
    bool can_search_ = false;  ///< There was none like it, so one that is so afterwards is this.
    std::vector<tsHostState> given_up_;

    std::map<int32_t, tsKnownRecord> rows_;  ///< Those of the command, by where they stood at first.
    /// The host has refused to tell of them, so that nobody could find them again.
    bool are_rows_untold_ = false;
};
