#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "sheet/undo/undo.h"

/// Some of the contents that an edit has moved. If a program has moved the same cells since, to move them
/// back would only mix them up.
class tsPlacedContents {
public:
    /// The move is complete, and has brought them into this range.
    void Note(const tsTessera& sheet, const tsRange& range);
    /// Whether most of them are still where they were at the time of the record.
    [[nodiscard]] bool AreThere(const tsTessera& sheet, const tsUndo& record) const;

    /// The highest number of a person's content among them; 0 for none.
    [[nodiscard]] uint32_t GetPersons() const { return persons_; }

private:
    std::vector<std::pair<tsCellPosition, uint32_t>> contents_;  ///< With their numbers.
    uint32_t persons_ = 0;
};
