#include "model/formula/evaluation/evaluator.h"

#include <chrono>
#include <utility>

#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/evaluation/operand_tokens.h"
#include "model/formula/evaluation/range_walk.h"
#include "model/formula/evaluation/routine_table.h"
#include "model/formula/formula_cell.h"
#include "model/formula/long_texts.h"
#include "model/formula/repeats.h"
#include "model/formula/syntax/formula_cursor.h"
#include "model/host_syntax.h"
#include "model/sheet_access.h"
#include "values/strings/text.h"

namespace {

using Kind = tsOperand::Kind;

constexpr size_t kTypicalStackDepth = 8;
/// The memory of the last evaluator's stack. Long chains need much, and touching new memory is slow.
std::vector<tsOperand> gSpareStack;
/// The host waits for it. The rest is left to the next requests.
constexpr std::chrono::seconds kLongestSettling(2);

bool RefersToCells(tsToken token) {
    using enum TSFormulaToken;
    return token.ReferenceCount() > 0 || token.Code() == kCellName || token.Code() == kQualifiedName;
}

/// For a formula in a circle that refers to the cell. False when that has to be computed first: see the
/// call's interruption.
bool ReadCell(tsCall& call, tsCellRef reference, tsCellData* cell) {
    tsCellFormula* const formula = AsFormula(cell);
    if (!formula) return true;
    if (call.MustWaitFor(reference, *formula)) return !call.GetInterruption().awaited;
    if (formula->WillTryAgain()) call.NoteUntrackedInput();
    return true;
}

/// To what such a formula refers, and how far it has read that.
struct References : tsProgress {
    explicit References(tsTokenSequence tokens) : tokens(tokens) {}

    tsTokenSequence tokens;
    std::optional<tsRangeWalk> walk;
    bool is_waiting = false;
};

/// Those that another formula of the circle has read, and those that no longer change.
bool SkipReadCells(tsOpenCircles& circles, tsRangeWalk& walk, tsTessera* sheet) {
    if (const int32_t last_row = circles.NoteReading(sheet, walk.Stretch()); last_row > 0) {
        walk.SkipTo(last_row);
        return true;
    }
    tsTally ignored;
    if (!walk.Count(ignored)) return false;
    if (const tsRange cells = walk.Stretch(); !cells.IsEmpty()) circles.NoteReading(sheet, cells);
    return true;
}

/// Reads the rest of a range for a formula in a circle. False when a cell has to be computed first: see the
/// call's interruption.
bool ReadRest(tsCall& call, tsOpenCircles& circles, References& references) {
    tsRangeWalk& walk = *references.walk;
    for (; const std::optional<tsRangeWalk::Stop> stop = walk.Current(); walk.Advance()) {
        if (!std::exchange(references.is_waiting, false) &&
            SkipReadCells(circles, walk, stop->reference.sheet))
            continue;
        references.is_waiting = !ReadCell(call, stop->reference, stop->cell);
        if (references.is_waiting) return false;
    }
    return true;
}

/// Replaces the references among the arguments by their values. False when it was interrupted.
bool ResolveOperands(tsCall& call, tsArguments policy, bool last_to_first) {
    if (policy == tsArguments::kAsWritten) return true;
    for (int32_t index = 0; index < call.Count(); ++index) {
        tsOperand& operand = call[last_to_first ? call.Count() - 1 - index : index];
        if (!operand.Is(Kind::kCellRef)) continue;

        tsOperand value = call.Read(operand.AsCellRef());
        if (value.Is(Kind::kInterruption)) return false;
        const bool failed = value.Is(Kind::kFailure);
        operand = failed && policy == tsArguments::kValuesOrEmpty ? tsOperand() : std::move(value);
        if (operand.Is(Kind::kFailure)) break;
    }
    return true;
}

bool IsFieldReference(std::wstring_view name) {
    const tsFormulaCursor cursor(name);
    return cursor.Peek() == kFieldOpenMark || cursor.MatchesKeyword(gHostSyntax.table_open);
}

bool IsSameValue(const tsHeldValue& a, const tsHeldValue& b) {
    if (a.GetKind() != b.GetKind()) return false;
    if (const std::optional<double> number = a.GetReal()) return *number == b.GetReal();
    return !a || TextOf(*a.GetView()) == TextOf(*b.GetView());
}

/// What is wrong while the host knows no such function or field. Nothing of the formula is computed then, as
/// it may call methods.
tsFormulaError ErrorOfNames(const tsEncodedFormula& code) {
    for (const tsToken token : code.Tokens()) {
        if (token.Code() != TSFormulaToken::kUnknownName) continue;
        if (token.IsCalled()) return tsFormulaError::kOperatorExpected;
        if (IsFieldReference(token.Text())) return tsFormulaError::kUnreadable;
    }
    return tsFormulaError::kNone;
}

}  // namespace

bool tsEvaluator::Evaluate(tsCellFormula& formula, tsCellRef place) {
    if (!tsEvaluator().Run(formula, place)) return false;
    // A method that is called meanwhile has to do with the older value. Nobody else sees it.
    if (running_ > 0) return true;
    if (!formula.IsOvertaken() && !StCalcRequest::HasLateChanges()) return true;
    return Settle(formula, place);
}

bool tsEvaluator::Settle(tsCellFormula& formula, tsCellRef place) {
    using std::chrono::steady_clock;
    for (const auto end = steady_clock::now() + kLongestSettling;;) {
        if (formula.IsOvertaken()) {
            StCalcRequest::BeginNext();
            if (!tsEvaluator().Run(formula, place)) return false;
        }
        if (steady_clock::now() > end) return true;
        // Some of what it has read may be from before a method's last change.
        StCalcRequest::TakeUpLateChanges();
        if (formula.HasOutcome()) return true;
        if (!tsEvaluator().Run(formula, place)) return false;
    }
}

tsEvaluator::tsEvaluator() : stack_(std::exchange(gSpareStack, {})) {
    ++running_;
    stack_.reserve(kTypicalStackDepth);
}

tsEvaluator::~tsEvaluator() {
    --running_;
    for (; !frames_.empty(); frames_.pop_back()) {
        if (tsCellFormula* formula = frames_.back().formula) formula->AbandonEvaluation();
    }
    stack_.clear();
    gSpareStack = std::move(stack_);
}

bool tsEvaluator::Run(tsCellFormula& formula, tsCellRef place) {
    Enter(formula, place);
    while (!frames_.empty()) {
        if (tsFrame& frame = frames_.back(); frame.formula) {
            circles_.Include(frame.depth) ? ReadOn(frame) : Step(frame);
        } else {
            Leave();
            abandoned_ = true;
            if (!frames_.empty()) frames_.back().may_wait = false;
        }
    }
    return !abandoned_;
}

void tsEvaluator::Enter(tsCellFormula& formula, tsCellRef place) {
    const bool is_second_try = formula.IsOvertaken();
    // In a circle, the readers of a formula are what it hangs on itself.
    const bool has_failed = formula.GetExtras().runtime_error != tsFormulaError::kNone && !is_second_try &&
                            !formula.GetExtras().circle && formula.GetExtras().hangs_on.empty();
    if (!formula.PrepareEvaluation(*place.sheet, place.position)) return;
    const tsUnderWay* const awaiting = frames_.empty() ? nullptr : &frames_.back().under_way;
    tsFrame& frame = frames_.emplace_back(&formula, place, circles_, static_cast<int32_t>(frames_.size()),
                                          static_cast<uint32_t>(stack_.size()));
    frame.unread_before = StUnreadData::Count();
    frame.has_failed = has_failed;
    frame.is_second_try = is_second_try;
    frame.under_way.Begin(awaiting);
    formula.BeginEvaluation(frame);
    if (formula.GetExtras().unresolved_count == 0) return;
    const tsFormulaError error = ErrorOfNames(formula.GetCode());
    if (error != tsFormulaError::kNone) Reject(frame, error);
}

void tsEvaluator::Leave() {
    const tsFrame& frame = frames_.back();
    circles_.Leave(frame.depth, frame.formula && frame.formula->GetExtras().failure_lasts);
    stack_.resize(frame.stack_base);
    frames_.pop_back();
    abandoned_ = false;
}

void tsEvaluator::Step(tsFrame& frame) {
    const tsEncodedFormula& code = frame.formula->GetCode();
    const tsProgramEntry entry = code.ProgramEntry(frame.program_position);
    if (entry == kProgramEnd) return EndProgram(frame, code.TokenAt(0));

    if (entry == kProgramJump) {
        frame.program_position += 1 + code.ProgramEntry(frame.program_position + 1);
    } else if (entry < 0) {
        frame.argument_count = CountOfMarker(entry);
        ++frame.program_position;
    } else if (const tsToken token = code.TokenAt(entry); token.Code() == TSFormulaToken::kEnd) {
        EndProgram(frame, token);
    } else if (IsValueToken(token.Code())) {
        RunValueToken(frame, token);
    } else {
        RunRoutine(frame, token);
    }
}

void tsEvaluator::RunValueToken(tsFrame& frame, tsToken token) {
    if (token.Code() == TSFormulaToken::kUnderscoreName)
        return Reject(frame, tsFormulaError::kUnderscoreName);
    if (token.Code() == TSFormulaToken::kUnknownName) {
        ++frame.program_position;  // It has no value, which whatever needs one will report.
        return;
    }
    tsCall call(frame, token, {});
    tsOperand value = EvalReading(frame, call);
    if (value.Is(Kind::kCellRange)) ++frame.whole_ranges;
    Accept(frame, call, std::move(value));
}

tsOperand tsEvaluator::EvalReading(tsFrame& frame, tsCall& call) {
    const tsToken token = call.Token();
    tsOperand value = EvalValueToken(call);
    if (!frame.formula) return value;

    // A cell that is missing now may come with a record or a larger grid. Of names, formulas are told.
    if (value.Is(Kind::kFailure) && token.Code() != TSFormulaToken::kCellName && !token.HasDeadReference())
        call.NoteUntrackedInput();
    if (frame.formula->watched_ && (value.Is(Kind::kCellRange) || value.Is(Kind::kCellRef))) {
        sheet_access::GetDependencies(*frame.place.sheet)
            .NoteReading(frame.place.position, token, value.AsCellRef().position);
    }
    return value;
}

tsFormulaError tsEvaluator::CheckArgumentCount(const tsFrame& frame, const tsRoutine& routine) const {
    if (!routine.run) return tsFormulaError::kUnexpectedToken;
    if (frame.argument_count == tsFrame::kNoMarker) return tsFormulaError::kIncomplete;
    if (frame.argument_count < routine.min_arguments) return tsFormulaError::kTooFewValues;
    if (frame.argument_count > routine.max_arguments) return tsFormulaError::kTooManyValues;
    const bool complete = static_cast<size_t>(frame.argument_count) <= stack_.size() - frame.stack_base;
    return complete ? tsFormulaError::kNone : tsFormulaError::kIncomplete;
}

void tsEvaluator::RunRoutine(tsFrame& frame, tsToken token) {
    const TSFormulaToken code = token.Code();
    const tsRoutine routine = RoutineOf(code);
    if (const tsFormulaError error = CheckArgumentCount(frame, routine); error != tsFormulaError::kNone) {
        const bool no_match = error == tsFormulaError::kIncomplete && FunctionOf(code) == tsFunction::kLookup;
        if (no_match) return Fail(frame, tsFormulaError::kOutOfDomain);
        // A syntax error would be saved with the formula, and keep a later version from computing it.
        return IsLaterFunction(code) ? Fail(frame, error) : Reject(frame, error);
    }

    tsCall call(frame, token, std::span(stack_).last(frame.argument_count));
    if (!ResolveOperands(call, routine.arguments, IsOperatorToken(code))) {
        return Interrupt(frame, call.GetInterruption());
    }
    if (!frame.formula) return;

    const uint64_t unread = StUnreadData::Count();
    frame.is_in_routine = true;
    tsOperand result = routine.run(call);
    frame.is_in_routine = false;
    if (!frame.formula && CallsHost(code)) tsRepeats::NoteLosingMethodEnded();
    // A method has seen to what it could not read, and need not run again and again for it.
    if (CallsHost(code)) frame.unread_before += StUnreadData::Count() - unread;
    const bool branches = FunctionOf(code) == tsFunction::kIf && result.Is(Kind::kBoolean);
    Accept(frame, call, std::move(result));
    if (branches) Branch(frame);
}

/// Puts a routine's result in the place of its arguments and goes on to the next entry.
void tsEvaluator::Accept(tsFrame& frame, const tsCall& call, tsOperand&& result) {
    if (!frame.formula) return;
    if (result.Is(Kind::kInterruption)) return Interrupt(frame, call.GetInterruption());
    if (result.Is(Kind::kFailure)) return Fail(frame, result.AsError());

    stack_.resize(stack_.size() - call.Count());
    stack_.push_back(std::move(result));
    frame.progress.reset();
    frame.argument_count = tsFrame::kNoMarker;
    frame.may_wait = true;
    ++frame.program_position;
}

/// Takes the condition of an IF off the stack. The frame stands at the distance to the "then" part.
void tsEvaluator::Branch(tsFrame& frame) {
    frame.program_position +=
        stack_.back().AsBoolean() ? frame.formula->GetCode().ProgramEntry(frame.program_position) : 1;
    stack_.pop_back();
}

void tsEvaluator::EndProgram(tsFrame& frame, tsToken token) {
    if (stack_.size() == frame.stack_base) return Reject(frame, tsFormulaError::kTooFewValues);
    if (stack_.size() > frame.stack_base + 1) return Reject(frame, tsFormulaError::kTooManyValues);

    tsCall call(frame, token, std::span(stack_).last(1));
    if (!ResolveOperands(call, tsArguments::kValues, false)) return Interrupt(frame, call.GetInterruption());
    if (!frame.formula) return;

    tsOperand& result = call[0];
    if (result.Is(Kind::kFailure) || result.Is(Kind::kCellRange)) return Fail(frame, result.AsError());
    if (result.Is(Kind::kText) && !tsLongTexts::AllowKept(result.AsText().GetLength()))
        return Fail(frame, tsFormulaError::kOutOfDomain);
    tsHeldValue value = result.TakeHeldValue();
    if (frame.is_read_early && !Prove(frame, value)) return;
    frame.formula->EndWithResult(frame, std::move(value));
    Leave();
}

bool tsEvaluator::Prove(tsFrame& frame, tsHeldValue& result) {
    // The result is not kept, as it lacks something anyway.
    if (!frame.under_way.HangsOn().empty()) return true;
    if (frame.doubted) {
        // A method that goes by the clock, say, answers differently each time, whatever it has read.
        if (!IsSameValue(*frame.doubted, result)) return true;
        Fail(frame, tsFormulaError::kCircular);
        return false;
    }
    if (!frame.assumed) {
        frame.assumed = std::move(result);
    } else if (IsSameValue(*frame.assumed, result)) {
        return true;
    } else {
        frame.doubted = std::exchange(frame.assumed, std::nullopt);
    }
    // What has been made of it so far hangs on something that has ended.
    frame.under_way.End();
    frame.under_way.Begin(frame.depth > 0 ? &std::next(frames_.rbegin())->under_way : nullptr);
    stack_.resize(frame.stack_base);
    frame.program_position = 0;
    frame.argument_count = tsFrame::kNoMarker;
    frame.may_wait = true;
    frame.whole_ranges = 0;
    frame.last_row_read = 0;
    frame.progress.reset();
    return false;
}

void tsEvaluator::Interrupt(tsFrame& frame, const tsCall::Interruption& interruption) {
    if (!frame.formula) return;
    if (interruption.awaited) return Enter(*interruption.awaited, interruption.place);
    if (!circles_.Include(frame.depth)) Fail(frame, interruption.error);
}

void tsEvaluator::ReadOn(tsFrame& frame) {
    if (!frame.is_reading_on) {
        frame.is_reading_on = true;
        frame.progress = std::make_unique<References>(frame.formula->GetCode().Tokens());
    }
    auto& references = static_cast<References&>(*frame.progress);
    std::optional<tsRangeWalk>& walk = references.walk;
    for (tsTokenSequence& tokens = references.tokens; tokens != tsTokenSequence::End();
         ++tokens, walk.reset()) {
        tsCall call(frame, *tokens, {});
        if (!walk) {
            if (!RefersToCells(*tokens)) continue;
            const tsOperand cells = EvalReading(frame, call);
            if (!frame.formula) return;
            if (cells.Is(Kind::kCellRef)) {
                const tsCellRef cell = cells.AsCellRef();
                if (ReadCell(call, cell, sheet_access::GetContent(*cell.sheet, cell.position))) continue;
                return Interrupt(frame, call.GetInterruption());
            }
            if (!cells.Is(Kind::kCellRange)) continue;
            walk.emplace(cells.AsCellRange(), tsRangeWalk::Linked::kAllAtOnce);
        }
        if (!ReadRest(call, circles_, references)) return Interrupt(frame, call.GetInterruption());
    }
    Fail(frame, tsFormulaError::kCircular);
}

void tsEvaluator::Reject(tsFrame& frame, tsFormulaError error) {
    frame.formula->EndWithSyntaxError(frame, error);
    Leave();
}

void tsEvaluator::Fail(tsFrame& frame, tsFormulaError error) {
    frame.formula->EndWithRuntimeError(frame, error, frame.inputs,
                                       circles_.Include(frame.depth) ? circles_.Innermost() : nullptr);
    Leave();
}
