#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "sheet/links/sources/linked_column.h"

class tsTessera;

/// What each record of the linked list holds, unless these are many. The host has no lasting number for a
/// record, and a method may change one and sort the list as the host saves it. But while the others stay as
/// they are, it is the only one that was not there before.
class tsShortList {
public:
    /// The host may have to fetch the values from afar. A block needs them more than a single entry does:
    /// what is yet to be stored in a record has to find that.
    static constexpr int32_t kMostValuesForEntry = 5'000;
    static constexpr int32_t kMostValuesForBlock = 50'000;

    /// Before any of them is saved. The column is one of the records' own, and known by these fields. A list
    /// with more values is long.
    tsShortList(tsTessera& sheet, int32_t column, tsSharedFields fields, int32_t most_values);

    /// Once a record has been saved that is certainly still in its place.
    void NoteKept(int32_t record);
    /// Once any other has been saved: where it may be now. These are several where a method has added
    /// records, and none when others have changed as well.
    [[nodiscard]] std::vector<int32_t> FindSaved(int32_t former_place);
    /// The only one that holds all of this now, also in a long list.
    [[nodiscard]] std::optional<int32_t> FindAlike(const tsHostState& state);
    /// Whether one of them may be like this now. True also for a long list.
    [[nodiscard]] bool MayHave(const tsHostState& state) const;

private:
    [[nodiscard]] std::vector<size_t> ReadAll();
    /// Where a block is pasted into a list that is sorted at each save, there is an end to reading.
    [[nodiscard]] bool MayRead(int32_t count);

    tsTessera& sheet_;
    int32_t column_;
    tsSharedFields fields_;
    int32_t most_values_;
    int32_t read_count_ = 0;
    std::vector<size_t> records_;  ///< A hash of each. Empty for a long list.
};
