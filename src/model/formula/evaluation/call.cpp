/*
 * Turns the content of a cell into an operand for a routine, or into an interruption when the
 * formula there has no usable result yet. Formulas pass through `IsInterruptedBy`, which records
 * in `interruption_` either the formula to compute first or a circular error. The evaluator
 * computes an awaited formula and calls the routine again, so nothing may be made of an
 * interrupted read. On the way, the shared frame collects what the reading means for the result:
 * untracked inputs, missing data and circles.
 */
#include "model/formula/evaluation/call.h"

#include "model/cells/cell_value.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "model/sheet_access.h"

tsOperand tsCall::Read(tsCellRef reference, Texts texts) {
    if (!tsDependencyManager::IsSheetOpen(reference.sheet)) return Abort(tsFormulaError::kUnknownArea);
    return Read(reference, sheet_access::GetContent(*reference.sheet, reference.position), texts);
}

tsOperand tsCall::Read(tsCellRef reference, tsCellData* cell, Texts texts) {
    auto [sheet, position] = reference;
    if (!cell) return {};
    if (tsCellFormula* formula = AsFormula(cell)) return ReadFormula(reference, *formula, texts);
    if (const std::optional<double> number = cell->PeekNumber()) return tsOperand::Real(*number);
    if (!cell->IsValue() && !cell->IsEmpty()) NoteUntrackedInput();
    if (texts != Texts::kRead && cell->IsValue() &&
        cell->GetValueKind(*sheet, position) == ValueKind::kString) {
        return texts == Texts::kAsEmpty ? tsOperand() : tsOperand::CopyOf(*ConstantIn(cell));
    }
    tsOperand value = tsOperand::Adopt(cell->GetValueCopy(*sheet, position));
    // Text from a cell that is no constant gets past the branch above, so `kAsEmpty` is applied
    // here once more.
    return texts == Texts::kAsEmpty && value.Is(tsOperand::Kind::kText) ? tsOperand() : std::move(value);
}

tsOperand tsCall::ReadFormula(tsCellRef reference, tsCellFormula& formula, Texts texts) {
    if (IsInterruptedBy(reference, formula)) return tsOperand::Interruption();
    // Between two evaluators runs a method of the host. That of the formula itself finds no value here.
    const tsFrame* evaluation = formula.GetEvaluation();
    if (evaluation && evaluation->assumed && !frame_.under_way.IsAskedForBy(evaluation->under_way))
        return *evaluation->assumed ? tsOperand::CopyOf(*evaluation->assumed->GetView()) : tsOperand();
    // With `may_wait` false, a formula that still needs evaluation gets past `IsInterruptedBy` and
    // ends here instead of being awaited again.
    if (formula.IsBeingEvaluated() || formula.NeedsEvaluation()) return Abort(tsFormulaError::kCircular);

    if (formula.WillTryAgain()) NoteUntrackedInput();
    const auto [value, error] = formula.GetOutcome();
    if (error != tsFormulaError::kNone) return error;
    if (!value || (texts == Texts::kAsEmpty && value->GetKind() == ValueKind::kString)) return {};
    tsOperand result = tsOperand::CopyOf(*value);
    // Only the copy loses it; the formula's own result keeps the apostrophe for readers that ask
    // with `kRead`.
    if (texts == Texts::kPlain) result.DropApostrophe();
    return result;
}

bool tsCall::MustWaitFor(tsCellRef reference, tsCellData& cell) {
    tsCellFormula* formula = AsFormula(&cell);
    // Without the test for its own frame, the formula could join a circle with itself.
    return formula && formula->GetEvaluation() != &frame_ && IsInterruptedBy(reference, *formula);
}

bool tsCall::IsInterruptedBy(tsCellRef reference, tsCellFormula& formula) {
    if (frame_.may_wait && formula.NeedsEvaluation()) {
        interruption_ = {.awaited = &formula, .place = reference};
        return true;
    }
    const auto& extras = formula.GetExtras();
    frame_.lacks_data |= extras.lacks_data;
    tsOpenCircles& circles = frame_.circles;
    const tsFrame* evaluation = formula.GetEvaluation();
    if (evaluation && &evaluation->circles == &circles) {
        // The other formula is on this evaluator's own stack, so the frames from its depth up to
        // this one are in one circle.
        circles.Join(frame_.depth, evaluation->depth);
    } else {
        formula.NoteReading();
        if (!extras.circle || !circles.Join(frame_.depth, *extras.circle)) return false;
    }
    // As `awaited` stays null, the evaluator hands a frame in a circle to `ReadOn` rather than
    // failing it at once.
    interruption_ = {.error = tsFormulaError::kCircular};
    return true;
}

tsOperand tsCall::Abort(tsFormulaError error) {
    NoteUntrackedInput();
    interruption_ = {.error = error};
    return tsOperand::Interruption();
}
