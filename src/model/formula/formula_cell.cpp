/*
 * Keeps a cell's compiled formula with its outcome, and decides when that outcome has to be
 * computed again. Readers go through `Evaluate` or `Computed`, which run the evaluator if
 * `NeedsEvaluation` says so. An evaluation passes through `PrepareEvaluation` and
 * `BeginEvaluation` and finishes in one of the `EndWith` methods, or in `AbandonEvaluation` when
 * the formula is replaced or destroyed. Result, frame pointer and extras share one storage, and
 * `holds_` tells which of them is alive. Failures, token counts and other rarer state live in the
 * extras, which are allocated on demand and dropped when no longer needed.
 */
#include "model/formula/formula_cell.h"

#include "model/formula/calc_request.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/dependencies/missing_names.h"
#include "model/formula/evaluation/evaluator.h"
#include "model/formula/own_changes.h"
#include "model/formula/repeats.h"
#include "model/formula/syntax/compiler.h"
#include "model/formula/syntax/formula_text.h"
#include "model/formula/syntax/unknown_function.h"
#include "model/sheet_access.h"

namespace {

/// Touching new memory takes much of the time that filling a sheet does.
static_assert(sizeof(tsCellFormula) == 48);

// `Computed` returns a reference, so "no value" needs an object that outlives the call.
const tsHeldValue kNoValue;

/// Whether, besides cells, only names that turn up can end a failure.
bool ReadsOnlyCellsAndNames(const tsEncodedFormula& code) {
    for (const tsToken token : code.Tokens()) {
        const TSFormulaToken kind = token.Code();
        const bool is_name = kind == TSFormulaToken::kUnknownName || kind == TSFormulaToken::kCellName;
        // A qualified token or a volatile one that is not a name may change its value without a
        // cell or name changing, so waiting for those would not be enough.
        if (IsQualifiedToken(kind) || (IsVolatileToken(kind) && !is_name)) return false;
    }
    return true;
}

}  // namespace

const tsCellFormula::Extras tsCellFormula::kNoExtras;

// Takes over the code, the token counts and a syntax error with its text. Neither a computed
// result nor a runtime error is copied here.
tsCellFormula::tsCellFormula(const tsCellFormula& other) : tsCellFormula(other, other.code_) {
    SetTokenCounts(other.GetExtras().unresolved_count, other.GetExtras().volatile_count);
    if (other.HasSyntaxError()) KeepSyntaxError(other.GetSyntaxError(), other.KeptText());
}

// Abandoning comes first: it detaches the frame from this object and puts a result in place of a
// bare frame pointer. After it, just two alternatives of the shared storage are left to destroy.
tsCellFormula::~tsCellFormula() {
    AbandonEvaluation();
    if (HasExtras()) {
        std::destroy_at(&extras_);
    } else {
        std::destroy_at(&result_);
    }
}

// False means that the text did not compile; it is then kept as the cell's formula.
bool tsCellFormula::Compile(tsTessera& sheet, const VStringView& text, tsCellPosition position,
                            tsSyntax syntax, tsReferenceShift shift) {
    return Replace(sheet, position, CompileFormula(sheet, text, {syntax, position, shift}), text);
}

// The order matters. The evaluation is abandoned and the cell unregistered while `code_` is still
// the old code, and it is registered again only when the new code and its counts are in place.
bool tsCellFormula::Replace(tsTessera& sheet, tsCellPosition position, tsCompiledFormula formula,
                            const VStringView& text) {
    AbandonEvaluation();
    if (attached_) Unregister(sheet, position);
    code_ = std::move(formula.code);
    SetTokenCounts(formula.unresolved_count, formula.volatile_count);
    // Must precede `ForgetResult`, which spares the result of a syntax error because that is the
    // formula's text. Otherwise the old text would stay behind as a result.
    if (HasSyntaxError()) extras_->syntax_error = tsFormulaError::kNone;
    ForgetResult();
    if (!code_) KeepSyntaxError(formula.error, text);
    if (attached_) Register(sheet, position);
    return static_cast<bool>(code_);
}

// Moves whatever the storage holds into new extras, be it a result or the pointer to a running
// frame. Pointers to the result in its old place are invalid afterwards.
tsCellFormula::Extras& tsCellFormula::MakeExtras() {
    if (HasExtras()) return *extras_;
    // Allocated before anything is moved, so that a failed allocation leaves the cell as it was.
    auto extras = std::make_unique<Extras>();
    if (holds_ == tsHolds::kEvaluation) {
        extras->evaluation = evaluation_;
    } else {
        extras->result = std::move(result_);
        std::destroy_at(&result_);
    }
    std::construct_at(&extras_, std::move(extras));
    holds_ = tsHolds::kExtras;
    return *extras_;
}

// A formula with both counts at 0 gets no extras just for that. Where extras exist, zeros must be
// written, since they may replace older counts.
void tsCellFormula::SetTokenCounts(uint32_t unresolved_count, uint32_t volatile_count) {
    if (!HasExtras() && unresolved_count == 0 && volatile_count == 0) return;
    Extras& extras = MakeExtras();
    extras.unresolved_count = unresolved_count;
    extras.volatile_count = volatile_count;
}

// Requires extras. The result is moved to a local first, because its final place is the storage
// that the extras pointer occupies until it is destroyed. References to the extras do not survive
// this call.
void tsCellFormula::DropNeedlessExtras() {
    if (extras_->AreNeeded() || extras_->repeats != 0) return;
    tsHeldValue result = std::move(extras_->result);
    std::destroy_at(&extras_);
    std::construct_at(&result_, std::move(result));
    holds_ = tsHolds::kResult;
}

// May free the extras at its end, so callers must fetch them again afterwards.
void tsCellFormula::ClearRuntimeError() {
    if (!HasExtras()) return;
    extras_->runtime_error = tsFormulaError::kNone;
    extras_->is_overtaken = false;
    extras_->lacks_data = false;
    extras_->hangs_on.clear();
    extras_->circle.reset();
    DropNeedlessExtras();
}

// The text takes the place of the result. Whoever reads the result has to ask `HasSyntaxError`
// first, or the formula's source would pass for its value.
void tsCellFormula::KeepSyntaxError(tsFormulaError error, const VStringView& text) {
    Extras& extras = MakeExtras();
    extras.result = tsHeldValue(std::make_unique<VText>(text.View()));
    extras.syntax_error = error;
}

VText tsCellFormula::KeptText() const {
    return TextOf(*GetResult().GetView());
}

// References are written as seen from `position`. With a syntax error there is no code to write
// out, so the kept text is returned as it was entered.
VText tsCellFormula::GetFormulaText(tsCellPosition position) const {
    if (HasSyntaxError()) return KeptText();
    return VText(FormulaToText(code_, {.origin = position}));
}

VText tsCellFormula::GetExportText(tsTessera& sheet, tsCellPosition position) const {
    if (HasSyntaxError()) return KeptText();
    return VText(
        FormulaToText(code_, {position, tsSyntax::kEnglish, sheet_access::GetExtent(sheet).linked_rows}));
}

bool tsCellFormula::HasDeadReferences() const {
    for (const tsToken token : code_.Tokens()) {
        if (token.HasDeadReference()) return true;
    }
    return false;
}

bool tsCellFormula::MayCallHost() const {
    for (const tsToken token : code_.Tokens()) {
        // An unknown name may be that of a method by the time when it is read.
        if (CallsHost(token.Code()) || token.Code() == TSFormulaToken::kUnknownName) return true;
    }
    return false;
}

// The loop merely rules out other causes. A formula without any volatile token passes it, too,
// which is why `IsVolatile` has the last word.
bool tsCellFormula::IsVolatileOnlyByNames() const {
    for (const tsToken token : code_.Tokens()) {
        const TSFormulaToken code = token.Code();
        if (IsQualifiedToken(code) || (IsVolatileToken(code) && code != TSFormulaToken::kCellName))
            return false;
    }
    return IsVolatile();
}

// Late changes are taken up first, as they may make an outcome outdated that `NeedsEvaluation`
// would otherwise accept. If the evaluator returns false, the outcome has neither a value nor an
// error.
tsCellFormula::Outcome tsCellFormula::Evaluate(tsTessera& sheet, tsCellPosition position) {
    StCalcRequest::TakeUpLateChanges();
    if (NeedsEvaluation() && !tsEvaluator::Evaluate(*this, {&sheet, position})) return {};
    if (const tsHeldValue* assumed = ReadByMethod()) return {.value = assumed->GetView()};
    return GetOutcome();
}

// Null means that the reader should take the stored outcome. While this formula is being
// evaluated, a reading from elsewhere than the innermost evaluation marks the frame as read early
// and gets the assumed value, if there is one.
const tsHeldValue* tsCellFormula::ReadByMethod() const {
    NoteReading();
    tsFrame* const evaluation = GetEvaluation();
    if (!evaluation) return nullptr;
    if (evaluation->under_way.RefersToInnermost()) return nullptr;
    evaluation->is_read_early = true;
    return evaluation->assumed ? &*evaluation->assumed : nullptr;
}

// Without a running evaluation the extras must exist, since what the outcome hangs on is read from
// them unchecked.
void tsCellFormula::NoteEarlyReading() const {
    if (tsFrame* evaluation = GetEvaluation()) {
        evaluation->is_read_early |= StColumnMethod::IsRunning();
        evaluation->under_way.NoteReading();
    } else {
        tsUnderWay::NoteReading(extras_->hangs_on);
    }
}

tsCellFormula::Outcome tsCellFormula::GetOutcome() const {
    if (HasSyntaxError()) return {.error = GetSyntaxError()};
    return {GetResult().GetView(), GetExtras().runtime_error};
}

// The order of the tests counts: an overtaken formula will also try again, so it has to be
// recognized before `kFailing`.
tsFormulaState tsCellFormula::GetState() const {
    if (IsBeingEvaluated()) return tsFormulaState::kComputing;
    if (IsOvertaken()) return tsFormulaState::kOvertaken;
    if (HasLastingOutcome()) return tsFormulaState::kSettled;
    if (WillTryAgain()) return tsFormulaState::kFailing;
    if (rests_) return tsFormulaState::kResting;
    return IsDropped() ? tsFormulaState::kDropped : tsFormulaState::kFresh;
}

bool tsCellFormula::NeedsEvaluation() const {
    if (!code_ || IsBeingEvaluated() || HasLastingOutcome()) return false;
    // Whoever awaits an overtaken formula awaits its second try, too.
    if (!HasOutcome() || IsOvertaken()) return true;
    const Extras& extras = GetExtras();
    // An outcome that does not last is tried once per request. If it hangs on evaluations still
    // under way, whether it is good enough for now decides instead.
    return extras.hangs_on.empty() ? extras.last_request != StCalcRequest::Current()
                                   : !tsUnderWay::IsGoodEnough(extras.hangs_on);
}

// A runtime error alone means another try, unless it lasts. It lasts if changes will be reported
// and a circle, if there is one, lasts as well, or if the names that it lacks are still missing.
// So an error with `failure_lasts` and no circle waits, while one whose circle does not last is
// tried again.
bool tsCellFormula::WillTryAgain() const {
    const Extras& extras = GetExtras();
    const bool lasts = (extras.failure_lasts && (!extras.circle || extras.circle->Lasts())) ||
                       (extras.missing_names != 0 && tsMissingNames::AreStillMissing(extras.missing_names));
    return extras.is_overtaken || extras.lacks_data || !extras.hangs_on.empty() ||
           (extras.runtime_error != tsFormulaError::kNone && !lasts);
}

bool tsCellFormula::FollowsEveryChange() const {
    // No change ends a syntax error.
    if (HasSyntaxError()) return false;
    if (!HasExtras()) return false;
    // A circle may turn out later to last. Whether names are missing, nobody can tell between requests.
    const bool may_last = extras_->failure_lasts || extras_->missing_names != 0;
    if (!may_last && !HasLastingOutcome()) return false;
    return extras_->runtime_error != tsFormulaError::kNone || IsVolatileOnlyByNames();
}

// The runtime error goes in either case, but the text of a syntax error stays, being the sole copy
// of the formula.
void tsCellFormula::ForgetResult() {
    ClearRuntimeError();
    if (!HasSyntaxError() && GetResult()) SetResult({});
}

// The reference points into the cell, its frame or `kNoValue`. It must be used before the formula
// is evaluated or replaced again.
const tsHeldValue& tsCellFormula::Computed(tsTessera& sheet, tsCellPosition position) {
    StCalcRequest::TakeUpLateChanges();
    if (NeedsEvaluation() && !tsEvaluator::Evaluate(*this, {&sheet, position})) return kNoValue;
    if (const tsHeldValue* assumed = ReadByMethod()) return *assumed;
    return HasSyntaxError() ? kNoValue : GetResult();
}

ValueKind tsCellFormula::GetValueKind(tsTessera& sheet, tsCellPosition position) {
    return Computed(sheet, position).GetKind();
}

std::unique_ptr<VValue> tsCellFormula::GetValueCopy(tsTessera& sheet, tsCellPosition position) {
    return Computed(sheet, position).GetCopy();
}

std::optional<double> tsCellFormula::GetNumber(tsTessera& sheet, tsCellPosition position) {
    return Computed(sheet, position).GetReal();
}

// Computes nothing. A result that is due for another try is withheld, not passed off as current.
std::optional<double> tsCellFormula::PeekNumber() const {
    return WillTryAgain() ? std::nullopt : GetResult().GetReal();
}

// The formula's text is built just for the one error that may name an unknown function. No
// position is known here, so the references are written as from row 1, column 1.
VText tsCellFormula::GetErrorText(tsTessera& sheet, tsFormulaError error) const {
    VText text;
    // An unknown name counts as a value that "(" must not follow.
    const VText formula = error == tsFormulaError::kOperatorExpected ? GetFormulaText({1, 1}) : VText();
    FormatFormulaErrorText(text, error, FindUnknownFunction(sheet, formula.View()));
    return text;
}

VText tsCellFormula::GetDisplayText(tsTessera& sheet, tsCellPosition position, const tsCellStyle& style) {
    const auto [value, error] = Evaluate(sheet, position);
    VText text;
    if (error != tsFormulaError::kNone) text = GetErrorText(sheet, error);
    if (value) sheet_access::FormatValue(sheet, style.formats, *value, text);
    return text;
}

// Showing formulas needs no evaluation. Otherwise a value takes precedence over an error, and
// without either nothing is drawn.
void tsCellFormula::Draw(const tsCellDrawing& drawing) {
    if (drawing.show_names) return sheet_access::DrawCellText(drawing, GetFormulaText(drawing.position));

    const auto [value, error] = Evaluate(drawing.sheet, drawing.position);
    if (value) return sheet_access::DrawCellText(drawing, *value);
    if (error == tsFormulaError::kNone) return;

    tsCellStyle plain = drawing.style;
    // The cell's formats are meant for its value and must not be applied to the error text.
    plain.formats = {};
    sheet_access::DrawCellText(drawing.WithStyle(plain), GetErrorText(drawing.sheet, error));
}

// Code with unresolved names is compiled again, as they may have gained a meaning. Replacing it
// means registering anew, so that is done only if the code or one of the counts differs. False
// means that the new code has a syntax error.
bool tsCellFormula::PrepareEvaluation(tsTessera& sheet, tsCellPosition position) {
    ForgetResult();
    Undrop(sheet);
    const Extras& extras = GetExtras();
    if (extras.unresolved_count == 0) return true;
    tsCompiledFormula formula = CompileAgain(sheet, code_, position);
    const bool has_news = !formula.code.IsCopyOf(code_) ||
                          formula.unresolved_count != extras.unresolved_count ||
                          formula.volatile_count != extras.volatile_count;
    return !has_news || Replace(sheet, position, std::move(formula), GetFormulaText(position));
}

// Without extras the frame pointer takes the place of the result, which is lost. With extras the
// two exist side by side.
void tsCellFormula::BeginEvaluation(tsFrame& frame) {
    if (HasExtras()) {
        extras_->evaluation = &frame;
    } else {
        std::destroy_at(&result_);
        evaluation_ = &frame;
        holds_ = tsHolds::kEvaluation;
    }
}

// `code_` has to be the code that the frame was running, because the token noted as lost is looked
// up in it. Clearing `frame.formula` keeps the evaluator from reaching a formula that is gone.
void tsCellFormula::AbandonEvaluation() {
    if (!IsBeingEvaluated()) return;
    tsFrame& frame = *GetEvaluation();
    if (frame.is_in_routine) {
        tsRepeats::NoteLostFormula(code_.TokenAt(code_.ProgramEntry(frame.program_position)),
                                   *frame.place.sheet, frame.place.position);
    }
    frame.formula = nullptr;
    ForgetEvaluation();
}

// Extras that nothing needs are freed here, so a failure that is to be kept must have been entered
// in them before.
void tsCellFormula::ForgetEvaluation() {
    if (HasExtras()) {
        extras_->evaluation = nullptr;
        DropNeedlessExtras();
    } else {
        std::construct_at(&result_);
        holds_ = tsHolds::kResult;
    }
}

void tsCellFormula::EndWithResult(const tsFrame& frame, tsHeldValue result) {
    // Some readers may have passed over the failure, as a sum does.
    if (attached_ && frame.has_failed)
        sheet_access::GetDependencies(*frame.place.sheet).NoteRecovery(frame.place.position);
    // Extras made now take over the frame pointer as well, so the evaluation can still be ended in
    // the ordinary way.
    if (frame.LacksData()) MakeExtras().lacks_data = true;
    EndEvaluation(frame);
    // The result can go in only after the evaluation has ended, since the storage may hold the
    // frame pointer until then.
    SetResult(std::move(result));
    ReportOutcome(frame, frame.inputs, frame.ReadDepth());
}

// Records the failure and what could end it, so that `WillTryAgain` can tell whether to wait or to
// repeat. Here `inputs` covers the failure, while `frame.inputs` covers the evaluation as a whole.
void tsCellFormula::EndWithRuntimeError(const tsFrame& frame, tsFormulaError error, tsInputs inputs,
                                        std::shared_ptr<const tsCircle> circle) {
    Extras& extras = MakeExtras();
    extras.runtime_error = error;
    const bool reads_no_more =
        frame.inputs == tsInputs::kTracked && attached_ && !circle && ReadsOnlyCellsAndNames(code_);
    if (reads_no_more && extras.unresolved_count != 0) tsMissingNames::Add(*frame.place.sheet, code_);
    // 0 stands for not waiting for names. With another revision, `failure_lasts` stays false and
    // the failure lasts as long as the names are missing.
    extras.missing_names = reads_no_more ? tsMissingNames::GetLastRevision() : 0;

    const bool is_told = inputs == tsInputs::kTracked && attached_ && extras.missing_names == 0 &&
                         (!watched_ || IsVolatileOnlyByNames());
    extras.failure_lasts = is_told;
    extras.circle = std::move(circle);
    EndEvaluation(frame);
    ReportOutcome(frame, inputs);
}

// With unresolved names the error is treated as a runtime error with untracked inputs, so it does
// not count as lasting and a later try can compile the formula again. Otherwise it becomes final,
// and the text written from the code is kept with it.
void tsCellFormula::EndWithSyntaxError(const tsFrame& frame, tsFormulaError error) {
    // A name that stands for nothing yet may be what is missing.
    if (GetExtras().unresolved_count != 0) return EndWithRuntimeError(frame, error, tsInputs::kUntracked);
    KeepSyntaxError(error, GetFormulaText(frame.place.position));
    EndEvaluation(frame);
    ReportOutcome(frame, tsInputs::kUntracked);
}

// A cell that is neither empty, a value nor a formula does not count as settled. The test for a
// formula must come before the cast.
bool IsSettled(const tsCellData& cell) {
    return cell.IsEmpty() || cell.IsValue() ||
           (cell.IsFormula() && static_cast<const tsCellFormula&>(cell).HasLastingOutcome());
}
