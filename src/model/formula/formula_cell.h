#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "model/cells/cell_data.h"
#include "model/cells/held_value.h"
#include "model/formula/calc_request.h"
#include "model/formula/code/encoded_formula.h"
#include "model/formula/dependencies/read_depth.h"
#include "model/formula/formula_state.h"
#include "model/formula/reference_adjustment.h"
#include "model/formula/syntax/syntax.h"
#include "model/formula/under_way.h"

class tsCircle;
struct tsCompiledFormula;
struct tsFrame;

/// A stamp that no pass of recalculation has had yet.
[[nodiscard]] tsCalcStamp NextCalcStamp();
/// The last pass of recalculation that, like those before it, does not count as having told all dependents.
[[nodiscard]] tsCalcStamp LastDoubtfulStamp();
/// Notes that a formula keeps what it has got from others that are dropped now.
void NoteDoubtfulStamp();

/// A cell that holds a formula. It computes when it is asked for its value: `formula_state.h` tells how long
/// it keeps the outcome. A syntax error stays, with the formula's text, until the cell is compiled again.
///
/// While the cell is in a sheet, it is registered with that sheet's `tsDependencyManager` under the position
/// at which it was attached.
class tsCellFormula final : public tsCellData {
public:
    struct Outcome {
        tsHeldValue::View value;  ///< The cell's own; null after an error and during the evaluation.
        tsFormulaError error = tsFormulaError::kNone;
    };

    /// Holds no formula, and so no value.
    tsCellFormula() {}
    /// Reads what follows the kind's code. Throws `tsLanguageError`.
    tsCellFormula(tsCellPosition position, VStream& stream);
    /// The copy has no result yet.
    tsCellFormula(const tsCellFormula& other);
    ~tsCellFormula() override;

    std::unique_ptr<tsCellData> Clone() const override { return std::make_unique<tsCellFormula>(*this); }
    bool IsFormula() const override { return true; }
    void WriteToStream(VStream& stream) const override;

    // The formula and its text. Relative references count from `position`.

    /// Takes the formula with that text. False when it does not compile; the cell then keeps it, with the
    /// syntax error.
    bool Compile(tsTessera& sheet, const VStringView& text, tsCellPosition position, tsSyntax syntax,
                 tsReferenceShift shift = {});
    bool SetText(tsTessera& sheet, const VStringView& text, tsCellPosition position) {
        return Compile(sheet, text, position, tsSyntax::kLocal);
    }

    /// In the local syntax. After a syntax error, these three answer the text that was kept.
    [[nodiscard]] VText GetFormulaText(tsCellPosition position) const;
    std::optional<VText> GetEditText(tsTessera&, tsCellPosition position) override {
        return GetFormulaText(position);
    }
    /// The formula's text in the English syntax.
    [[nodiscard]] VText GetExportText(tsTessera& sheet, tsCellPosition position) const;

    [[nodiscard]] const tsEncodedFormula& GetCode() const { return code_; }
    [[nodiscard]] tsFormulaError GetSyntaxError() const { return GetExtras().syntax_error; }
    /// Whether computing it may have the host run something. Such a formula is volatile.
    [[nodiscard]] bool MayCallHost() const;
    [[nodiscard]] bool IsVolatile() const { return GetExtras().volatile_count != 0; }
    /// Whether cell names are all that makes it volatile, and it reads no other area.
    [[nodiscard]] bool IsVolatileOnlyByNames() const;
    /// Whether cells that it read have been deleted.
    [[nodiscard]] bool HasDeadReferences() const;

    // The result. A formula that calls the host may have the cell deleted while it computes; it then has no
    // value, and the caller must look the cell up again.

    /// Computes the formula unless it has a result or is being computed.
    Outcome Evaluate(tsTessera& sheet, tsCellPosition position);
    /// What the last evaluation left.
    [[nodiscard]] Outcome GetOutcome() const;
    [[nodiscard]] tsFormulaState GetState() const;
    [[nodiscard]] bool NeedsEvaluation() const;
    /// Whether the next request computes it again although nothing has changed: it has failed, is overtaken
    /// or lacks data.
    [[nodiscard]] bool WillTryAgain() const;
    /// Whether its result or failure may be from before a change: see `tsFormulaState`.
    [[nodiscard]] bool IsOvertaken() const { return GetExtras().is_overtaken; }
    /// Whether it has a result or a failure that lasts until something that it reads changes.
    [[nodiscard]] bool HasLastingOutcome() const {
        return holds_ == tsHolds::kResult ? static_cast<bool>(result_) : HasOutcome() && !WillTryAgain();
    }
    /// Whether its outcome gives way to a change even while recalculation is not automatic: it is a failure,
    /// or depends on cell names.
    [[nodiscard]] bool FollowsEveryChange() const;
    [[nodiscard]] bool IsBeingEvaluated() const { return GetEvaluation() != nullptr; }
    /// The next request computes the formula again. Neither the dependents nor the sheet's memos are told.
    void ForgetResult();

    ValueKind GetValueKind(tsTessera& sheet, tsCellPosition position) override;
    std::unique_ptr<VValue> GetValueCopy(tsTessera& sheet, tsCellPosition position) override;
    /// The result if it is a real; else none.
    std::optional<double> GetNumber(tsTessera& sheet, tsCellPosition position) override;
    std::optional<double> PeekNumber() const override;
    VText GetDisplayText(tsTessera& sheet, tsCellPosition position, const tsCellStyle& style) override;
    void Draw(const tsCellDrawing& drawing) override;

    // Following changes: formula_cell_changes.cpp.

    void AttachToView(VCellView& grid, tsCellPosition position) override;
    void DetachFromView(VCellView& grid, tsCellPosition position) override;

    /// Drops the result, here and in all that depends on it, unless this pass has been here.
    void Recalculate(tsTessera& sheet, tsCellPosition position, tsCalcStamp stamp) override;

    /// Keeps the references on their cells. One that has moved with a block has been detached, and attached
    /// at `position`. After all cells, the sheet calls `tsDependencyManager::RecalcAdjustedFormulas`.
    void Follow(tsTessera& sheet, tsCellPosition position, const tsSheetChange& change) override;

private:
    friend class tsCall;
    friend class tsDependencyManager;
    friend class tsEvaluator;

    /// What most formulas do not need.
    struct Extras {
        tsHeldValue result;  ///< After a syntax error: the formula's text.
        tsFormulaError syntax_error = tsFormulaError::kNone;
        uint32_t unresolved_count = 0;
        uint32_t volatile_count = 0;
        tsFormulaError runtime_error = tsFormulaError::kNone;
        uint64_t last_request = 0;     ///< The one that has computed the formula.
        bool is_overtaken = false;     ///< A change came meanwhile.
        bool lacks_data = false;       ///< The host has refused some of what the result is made of.
        bool failure_lasts = false;    ///< Until something that the formula reads changes.
        int32_t repeats = 0;           ///< See `MayRepeat`.
        tsUnderWay::Numbers hangs_on;  ///< What it has read too early.
        uint64_t missing_names = 0;    ///< The revision of those at its failure; 0 for none.
        tsCalcStamp repeats_since = 0;
        std::shared_ptr<const tsCircle> circle;  ///< In which it has failed. It has to last, too.
        tsFrame* evaluation = nullptr;

        [[nodiscard]] bool AreNeeded() const {
            return syntax_error != tsFormulaError::kNone || unresolved_count != 0 || volatile_count != 0 ||
                   runtime_error != tsFormulaError::kNone || is_overtaken || lacks_data ||
                   !hangs_on.empty() || evaluation;
        }
    };
    static const Extras kNoExtras;

    /// A copy begins with these. Once they are there, the destructor runs even if the rest fails.
    tsCellFormula(const tsCellData& style, const tsEncodedFormula& code) : tsCellData(style), code_(code) {}

    [[nodiscard]] const tsHeldValue& GetResult() const {
        return holds_ == tsHolds::kResult ? result_ : GetExtras().result;
    }
    /// Keeps the result once the evaluation has ended.
    void SetResult(tsHeldValue result) { (HasExtras() ? extras_->result : result_) = std::move(result); }
    [[nodiscard]] bool HasSyntaxError() const { return GetSyntaxError() != tsFormulaError::kNone; }

    [[nodiscard]] bool HasExtras() const { return holds_ == tsHolds::kExtras; }
    [[nodiscard]] const Extras& GetExtras() const { return HasExtras() ? *extras_ : kNoExtras; }
    Extras& MakeExtras();
    void DropNeedlessExtras();
    void SetTokenCounts(uint32_t unresolved_count, uint32_t volatile_count);
    void ClearRuntimeError();
    [[nodiscard]] bool HasOutcome() const {
        return GetResult() || GetExtras().runtime_error != tsFormulaError::kNone;
    }

    /// Takes the formula. When it has an error, the cell keeps `text`, and the answer is false.
    bool Replace(tsTessera& sheet, tsCellPosition position, tsCompiledFormula formula,
                 const VStringView& text);
    /// Evaluates the formula if need be, and answers only its value. That is empty when the formula has an
    /// error.
    const tsHeldValue& Computed(tsTessera& sheet, tsCellPosition position);
    [[nodiscard]] VText GetErrorText(tsTessera& sheet, tsFormulaError error) const;
    [[nodiscard]] VText KeptText() const;
    void KeepSyntaxError(tsFormulaError error, const VStringView& text);

    // For the evaluator.

    /// Whoever reads the formula now may hang on it, or on what it hangs on: see `tsUnderWay`.
    void NoteReading() const {
        if (holds_ != tsHolds::kResult) NoteEarlyReading();
    }
    void NoteEarlyReading() const;
    /// A method of the host reads the formula: notes that as `NoteReading` does. While the formula is being
    /// computed, answers the value that the method has to take for its result; else null.
    const tsHeldValue* ReadByMethod() const;
    /// Looks up names that were unknown. False when no program is left to run.
    bool PrepareEvaluation(tsTessera& sheet, tsCellPosition position);
    /// The frame loses its formula if the evaluation has to be abandoned.
    void BeginEvaluation(tsFrame& frame);
    /// The frame of the evaluation; null while there is none.
    [[nodiscard]] tsFrame* GetEvaluation() const {
        return holds_ == tsHolds::kEvaluation ? evaluation_ : GetExtras().evaluation;
    }
    void AbandonEvaluation();
    void ForgetEvaluation();
    void EndWithResult(const tsFrame& frame, tsHeldValue result);
    void EndWithRuntimeError(const tsFrame& frame, tsFormulaError error, tsInputs inputs,
                             std::shared_ptr<const tsCircle> circle = nullptr);
    void EndWithSyntaxError(const tsFrame& frame, tsFormulaError error);
    // `EndEvaluation` and `ReportOutcome` come one after the other, the result between them. No cell that
    // lies deeper in the formula's ranges than `depth` has a say in that.
    void EndEvaluation(const tsFrame& frame);
    void ReportOutcome(const tsFrame& frame, tsInputs inputs, tsReadDepth depth = {});

    // For the dependency manager.

    /// Drops the result. False when the readers need not be told, as the formula was dropped by this pass or
    /// before.
    bool DropResult(tsCalcStamp stamp);
    [[nodiscard]] bool IsDropped() const;
    /// Asked before the formula is dropped by a change that formulas have made: false for one that calls the
    /// host, once `tsRepeats` allows no more. It then keeps its outcome until something else changes.
    [[nodiscard]] bool MayRepeat();
    /// The formula is about to be computed, or has been: the next change of what it reads counts again.
    void Undrop(tsTessera& sheet);

    void Register(tsTessera& sheet, tsCellPosition position);
    void Unregister(tsTessera& sheet, tsCellPosition position);

    /// What the last word of the formula is.
    enum class tsHolds : uint8_t { kResult, kEvaluation, kExtras };

    // A sheet may hold millions of these, so the small members stand together.
    // See `tsFormulaState` for what they come to.
    bool attached_ : 1 = false;
    bool watched_ : 1 = false;      // Volatile, or a reader of another area, and so on lists.
    bool dropped_ : 1 = false;      // `IsDropped` tells whether that still counts.
    bool is_follower_ : 1 = false;  // `tsDependencyManager` keeps these four: where it lists the formula.
    bool is_alike_ : 1 = false;
    bool rests_ : 1 = false;
    tsHolds holds_ : 2 = tsHolds::kResult;
    tsReadDepth read_depth_;
    uint32_t stamp_ = 0;  // The low half of that of the pass which has dropped it last.
    tsEncodedFormula code_;
    // Few formulas have extras, and these hold the rest then.
    union {
        tsHeldValue result_ = {};
        tsFrame* evaluation_;
        std::unique_ptr<Extras> extras_;
    };
};

/// The cell as a formula. Null for no cell, and for one of another kind.
[[nodiscard]] inline tsCellFormula* AsFormula(tsCellData* cell) {
    return cell && cell->IsFormula() ? static_cast<tsCellFormula*>(cell) : nullptr;
}

/// Whether asking for the cell's value computes nothing and calls nobody: it is empty, a constant, or a
/// formula whose result or failure lasts until something that it reads changes.
[[nodiscard]] bool IsSettled(const tsCellData& cell);
