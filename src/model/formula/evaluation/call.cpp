#include "model/formula/evaluation/call.h"

#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/formula_cell.h"
#include "model/sheet_access.h"

tsOperand tsCall::Read(tsCellRef reference) {
    if (!tsDependencyManager::IsSheetOpen(reference.sheet)) return Abort(tsFormulaError::kUnknownArea);
    return Read(reference, sheet_access::GetContent(*reference.sheet, reference.position));
}

tsOperand tsCall::Read(tsCellRef reference, tsCellData* cell, Texts texts) {
    auto [sheet, position] = reference;
    if (!cell) return {};
    if (tsCellFormula* formula = AsFormula(cell)) return ReadFormula(reference, *formula, texts);
    if (const std::optional<double> number = cell->PeekNumber()) return tsOperand::Real(*number);
    if (!cell->IsValue() && !cell->IsEmpty()) NoteUntrackedInput();
    if (texts == Texts::kAsEmpty && cell->IsValue() &&
        cell->GetValueKind(*sheet, position) == ValueKind::kString) {
        return {};
    }
    tsOperand value = tsOperand::Adopt(cell->GetValueCopy(*sheet, position));
    return texts == Texts::kAsEmpty && value.Is(tsOperand::Kind::kText) ? tsOperand() : std::move(value);
}

tsOperand tsCall::ReadFormula(tsCellRef reference, tsCellFormula& formula, Texts texts) {
    if (MustWaitFor(reference, formula)) return tsOperand::Interruption();
    if (const tsFrame* evaluation = formula.GetEvaluation()) return FailInCircle(*evaluation);
    if (formula.NeedsEvaluation()) return Abort(tsFormulaError::kCircular);

    const auto [value, error] = formula.GetOutcome();
    const bool is_in_circle = formula.HasFailedIn(frame_.open_circle.get());
    frame_.in_circle |= is_in_circle;
    if (is_in_circle ? !formula.GetExtras().failure_lasts : formula.WillTryAgain()) NoteUntrackedInput();
    if (error != tsFormulaError::kNone) return error;
    if (!value || (texts == Texts::kAsEmpty && value->GetKind() == ValueKind::kString)) return {};
    return tsOperand::CopyOf(*value);
}

bool tsCall::MustWaitFor(tsCellRef reference, tsCellData& cell) {
    tsCellFormula* formula = AsFormula(&cell);
    if (!formula) return false;
    if (!frame_.may_wait || !formula->NeedsEvaluation()) {
        frame_.lacks_data |= formula->GetExtras().lacks_data;
        return false;
    }
    interruption_ = {.awaited = formula, .place = reference};
    return true;
}

tsOperand tsCall::FailInCircle(const tsFrame& awaited) {
    interruption_ = {.error = tsFormulaError::kCircular};
    // One that reads itself is in no other circle for that.
    if (&awaited == &frame_) return tsOperand::Interruption();
    // Between two evaluators runs a method of the host.
    if (&awaited.open_circle != &frame_.open_circle) return Abort(tsFormulaError::kCircular);
    std::shared_ptr<tsCircle>& circle = frame_.open_circle;
    if (!circle) circle = std::make_shared<tsCircle>(awaited.depth);
    circle->outermost = std::min(circle->outermost, awaited.depth);
    frame_.in_circle = true;
    // The rest of a range may be in the circle too. In a long one, each formula would read all others.
    constexpr int32_t kMostThatReadOn = 100;
    if (frame_.is_in_routine && circle->reading_on < kMostThatReadOn) {
        ++circle->reading_on;
        return tsFormulaError::kCircular;
    }
    return tsOperand::Interruption();
}

tsOperand tsCall::Abort(tsFormulaError error) {
    NoteUntrackedInput();
    interruption_ = {.error = error};
    return tsOperand::Interruption();
}
