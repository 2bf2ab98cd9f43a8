#pragma once

#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "model/formula/code/encoded_formula.h"
#include "sheet/undo/undo.h"

class tsCellData;

/// What a step has made of the sheet's formulas while it ran with former rows of the linked lists.
struct tsFormulaChanges {
    struct Formula {
        tsCellPosition cell;
        tsEncodedFormula code;
    };
    struct Change {
        Formula before;
        Formula after;
    };
    std::vector<Change> formulas;
    std::vector<tsListRows> lists_before;
    std::vector<tsListRows> lists_after;
};

/// Keeps formulas whole while a step that moves cells runs with former rows of the linked lists. On the way
/// to these and back, newer formulas may lose references. So each becomes what the step's moves make of it
/// where the cells are now. Once the step runs the other way, those that are still as it left them become
/// again what they were before.
class tsStepFormulas {
public:
    /// Before the step runs. `last` is what it did the other way, or null. The lists have grown by `growth`.
    tsStepFormulas(tsTessera& sheet, const tsFormulaChanges* last, const tsListGrowth& growth);

    /// The step has moved cells so, with the lists in these rows.
    void Follow(const tsSheetChange& move, const std::vector<tsListRows>& lists);
    /// The step itself gives this formula the references that it had.
    void LeaveToStep(const tsCellData* formula);
    /// Once the lists have their present rows again.
    [[nodiscard]] std::shared_ptr<const tsFormulaChanges> Finish();

private:
    using Formula = tsFormulaChanges::Formula;
    struct Present {
        Formula formula;
        bool is_left_to_step = false;
    };

    tsTessera& sheet_;
    tsListGrowth growth_;
    std::vector<tsListRows> lists_;  ///< Before the step.
    std::unordered_map<const tsCellData*, Present> formulas_;
    std::optional<tsSheetChanges> moves_{std::in_place};  ///< Nothing if nobody can tell.
    std::vector<Formula> former_;                         ///< What some become again, and
    std::vector<tsListRows> former_lists_;                ///< where the lists were then.
};
