#pragma once

#include <cstdint>

#include "model/cells/range.h"
#include "model/cells/sheet_change.h"
#include "model/formula/code/token.h"

class tsTessera;

/// How long formulas that call the host are computed again over what their own methods change.
///
/// Methods that build on what others write come to an end: of n in a chain, each has to run n times at most,
/// and every time round changes a cell that none has changed before. So a formula may repeat as often as
/// there are such cells and such formulas, and a few times more. A method that writes something new into the
/// same cells each time is soon at rest, and so is one that always replaces or moves the formula that calls
/// it. Otherwise, a window that shows them would never rest.
///
/// All of this counts from the last change that formulas have not made themselves.
class tsRepeats {
public:
    /// Begins anew, for a change that formulas have not made themselves.
    static void BeginAnew() {
        if (has_notes_) Forget();
    }

    /// Formulas have changed these cells.
    static void NoteChange(const tsTessera& sheet, const tsRange& cells);
    /// One more formula is to be computed again over changes by formulas.
    static void NoteFormula();
    /// Whether a formula that has been computed again so many times may be so once more.
    [[nodiscard]] static bool AllowAnother(int32_t repeats);

    /// For a formula that is replaced, or moved from its place, while it runs the token's routine.
    static void NoteLostFormula(tsToken routine, const tsTessera& sheet, tsCellPosition place);
    static void NoteLosingMethodEnded();
    /// Cells have moved: wherever such a formula has gone, the routine may move it again.
    static void Follow(const tsTessera& sheet, const tsSheetChange& change);
    /// Whether the routine has replaced or moved the formula in that place again and again. It is not run any
    /// more then.
    [[nodiscard]] static bool LosesFormula(tsToken routine, const tsTessera& sheet, tsCellPosition place);

private:
    static void Forget();

    static inline bool has_notes_ = false;
};
