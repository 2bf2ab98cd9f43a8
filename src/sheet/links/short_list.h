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
    /// Before any of them is saved. The column is one of the records' own, and known by these fields.
    tsShortList(tsTessera& sheet, int32_t column, tsSharedFields fields);

    /// Once a record has been saved that is certainly still in its place.
    void NoteKept(int32_t record);
    /// Once any other has been saved: where it is now. Nothing when others have changed as well.
    [[nodiscard]] std::optional<int32_t> FindSaved(int32_t former_place);
    /// The only one that holds all of this now, also in a long list.
    [[nodiscard]] std::optional<int32_t> FindAlike(const tsHostState& state);
    /// Whether none of them is like this now. False also for a long list.
    [[nodiscard]] bool HasNone(const tsHostState& state) const;

private:
    [[nodiscard]] std::vector<size_t> ReadAll();
    /// Where a block is pasted into a list that is sorted at each save, there is an end to reading.
    [[nodiscard]] bool MayRead(int32_t count);

    tsTessera& sheet_;
    int32_t column_;
    tsSharedFields fields_;
    int32_t read_count_ = 0;
    std::vector<size_t> records_;  ///< A hash of each. Empty for a long list.
};
