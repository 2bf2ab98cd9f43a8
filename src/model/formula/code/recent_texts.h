#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "model/formula/code/encoded_formula.h"

class tsTessera;

/// Remembers the text that was compiled last in each of some columns. The formulas down a column mostly
/// differ only in the rows that go along with them. They have the same code, and to compare them takes a
/// fraction of the time that reading them does.
class tsRecentTexts {
public:
    /// Holds no formula unless the text is like the one that is remembered. It has to be in the local syntax.
    [[nodiscard]] tsEncodedFormula Find(tsTessera& sheet, std::wstring_view text, tsCellPosition position);
    /// For the text and the column that were looked for last. Does nothing if the text has names, which may
    /// come to stand for something else.
    void Remember(const tsEncodedFormula& code);

private:
    /// A text that does not tell where its formula stands.
    struct Pattern {
        std::wstring text;               ///< With a zero in place of each row behind a letter.
        std::vector<int32_t> distances;  ///< Of those rows from the formula's own.

        void Set(std::wstring_view formula, int32_t row);
        friend bool operator==(const Pattern&, const Pattern&) = default;
    };
    struct Slot {
        Pattern pattern;
        tsEncodedFormula code;
    };

    Pattern sought_;
    size_t slot_ = 0;
    std::array<Slot, 16> slots_;
};
