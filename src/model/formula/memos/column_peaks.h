#pragma once

#include <deque>
#include <optional>

#include "model/cells/held_value.h"
#include "model/formula/memos/column_runs.h"
#include "model/sheet_access.h"

/// Remembers the peaks of a column from some row down: the values that are above all those before them. The
/// first value that is not below a key is always one of them, whether the column is sorted or not.
///
/// A run of peaks goes on while the values are at hand and of one kind, and up to a text that ends in the
/// wildcard, which has no place in the order of the others. Texts are those of `tsCall::Texts::kPlain`. It
/// computes nothing and calls nobody. Every change of a cell or of its result must be told to `Forget`.
class tsColumnPeaks {
public:
    explicit tsColumnPeaks(tsTessera& sheet) : sheet_(sheet) {}

    struct Below {
        int32_t last_row;            ///< Down to it, all stored cells are below the key.
        bool ends_at_match = false;  ///< The next row holds a value that is not.
    };
    /// How far down `cells`, which lie in one column, all are below the key. `last_row` is the row above them
    /// when nothing is known.
    [[nodiscard]] Below FindBelow(const tsRange& cells, const VValue& key);

    void Forget(tsCellPosition cell) { runs_.Forget(cell); }
    void Clear() { runs_.Clear(); }

private:
    struct Peak {
        tsHeldValue value;
        int32_t row;
    };
    struct Run {
        int32_t top;
        int32_t last_row;
        std::deque<Peak> peaks = {};  ///< No vector, which touches its memory again as it grows.

        void Forget(int32_t row);
        // `Add` answers false for a value that has no place in the order of the others.
        bool Add(double number, int32_t row);
        bool Add(std::unique_ptr<VValue> value, int32_t row);
    };

    /// Ends at the first peak that is not below the key, or shortly after it.
    void Extend(Run& run, const tsRange& cells, const VValue& key) const;
    /// None when the run does not tell where the match in `cells` is.
    [[nodiscard]] static std::optional<Below> Search(const Run& run, const tsRange& cells, const VValue& key);

    tsTessera& sheet_;
    tsColumnRuns<Run> runs_;
};
