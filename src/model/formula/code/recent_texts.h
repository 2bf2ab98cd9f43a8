#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "model/formula/code/encoded_formula.h"

class tsTessera;

/// Remembers the text that was compiled last in each of some columns. The formulas down a column mostly
/// differ only in the rows that go along with them. They have the same code, and to compare them takes a
/// fraction of the time that reading them does.
class tsRecentTexts {
public:
    /// The code for the text. Holds no formula unless the text is like the one that is remembered. Texts are
    /// in the local syntax.
    [[nodiscard]] tsEncodedFormula Find(tsTessera& sheet, std::wstring_view text,
                                        tsCellPosition position) const;
    /// Remembers the text with its code, unless it has names, which may come to stand for something else.
    void Remember(tsTessera& sheet, std::wstring_view text, tsCellPosition position,
                  const tsEncodedFormula& code);

private:
    struct Slot {
        std::wstring text;
        tsCellPosition origin;  ///< The formula's own cell.
        tsSheetExtent extent;
        tsEncodedFormula code;
    };

    std::array<Slot, 16> slots_;
};
