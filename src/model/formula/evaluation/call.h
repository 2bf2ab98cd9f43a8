#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>

#include "model/formula/calc_request.h"
#include "model/formula/code/token.h"
#include "model/formula/dependencies/read_depth.h"
#include "model/formula/evaluation/circle.h"
#include "model/formula/evaluation/operand.h"
#include "model/formula/under_way.h"
#include "model/host_refusals.h"

class tsCellData;
class tsCellFormula;

/// What a routine has done so far, kept while it waits for another formula.
class tsProgress {
public:
    virtual ~tsProgress() = default;
};

/// One formula that is being evaluated.
struct tsFrame {
    static constexpr int32_t kNoMarker = -1;

    /// Becomes null when a call into the host replaces, moves or deletes the cell.
    tsCellFormula* formula = nullptr;
    tsCellRef place;
    tsOpenCircles& circles;  ///< The evaluator's.
    int32_t depth = 0;       ///< Among the formulas of one evaluator.
    uint32_t stack_base = 0;
    int32_t program_position = 0;
    int32_t argument_count = kNoMarker;
    uint64_t unread_before = 0;  ///< `StUnreadData::Count` as it began.
    /// False after the awaited formula was taken away, which another try could only repeat.
    bool may_wait = true;
    tsInputs inputs = tsInputs::kTracked;
    bool lacks_data = false;     ///< It has read a result that lacks some: see `tsFormulaState`.
    bool has_failed = false;     ///< In an earlier request, and nothing has changed since.
    bool is_second_try = false;  ///< Of a formula that was overtaken.
    bool is_in_routine = false;  ///< What changes now, the formula's own method has changed.
    bool is_reading_on = false;  ///< See `tsEvaluator::ReadOn`.
    /// A method has read this formula, and what that method is for may be computed from it.
    bool is_read_early = false;
    int32_t whole_ranges = 0;   ///< How many ranges may have been read to their ends.
    int32_t last_row_read = 0;  ///< In the others; 0 without any.
    std::unique_ptr<tsProgress> progress;
    tsUnderWay under_way;
    /// What such methods are given in a second run, which has to come to the same.
    std::optional<tsHeldValue> assumed = {};
    /// The first result, once the second run has come to another. A third one, like the first, tells whether
    /// that was for what the methods were given.
    std::optional<tsHeldValue> doubted = {};

    [[nodiscard]] bool LacksData() const { return lacks_data || StUnreadData::Count() != unread_before; }
    [[nodiscard]] tsReadDepth ReadDepth() const {
        return whole_ranges == 0 && last_row_read > 0 ? tsReadDepth::DownTo(last_row_read) : tsReadDepth();
    }
};

/// What the routine of an operator or function is given: its arguments, and a way to read cells.
///
/// Evaluation never nests. A routine that meets a formula without a result is interrupted; the evaluator
/// computes that formula and then calls the routine again, which finds its place in `Progress`.
class tsCall {
public:
    enum class Texts : uint8_t {
        kRead,
        kAsEmpty,
        /// Without the apostrophe that some cells hand out, and formulas such as `=A1` pass on: see
        /// `tsOperand::HasApostrophe`.
        kPlain,
    };

    /// `arguments` as they lie on the stack: the first one last.
    tsCall(tsFrame& frame, tsToken token, std::span<tsOperand> arguments)
        : frame_(frame), token_(token), arguments_(arguments) {}

    /// The token's words must not be read after a call into the host.
    [[nodiscard]] tsToken Token() const { return token_; }
    [[nodiscard]] tsTessera& Sheet() const { return *frame_.place.sheet; }
    [[nodiscard]] tsCellPosition Origin() const { return frame_.place.position; }

    [[nodiscard]] int32_t Count() const { return static_cast<int32_t>(arguments_.size()); }
    tsOperand& operator[](int32_t index) const { return arguments_[arguments_.size() - 1 - index]; }

    /// The cell's value, or the failure of the formula there. An interruption must be returned as the
    /// routine's result.
    [[nodiscard]] tsOperand Read(tsCellRef reference, Texts texts = Texts::kRead);
    /// Reads `cell`, which is what `reference` refers to, or null for an empty cell. Answers as the other
    /// `Read` does.
    [[nodiscard]] tsOperand Read(tsCellRef reference, tsCellData* cell, Texts texts = Texts::kRead);
    /// Whether the routine has to return an interruption before it can ask for the text that `cell` shows.
    /// The formula's own cell shows none yet.
    [[nodiscard]] bool MustWaitFor(tsCellRef reference, tsCellData& cell);

    /// For a routine that reads what can change without the formula being told.
    void NoteUntrackedInput() { frame_.inputs = tsInputs::kUntracked; }
    /// For a routine whose answer depends on none of the cells further down in `ranges` of its arguments.
    void NoteLastRowRead(int32_t ranges, int32_t row) {
        frame_.whole_ranges -= ranges;
        frame_.last_row_read = std::max(frame_.last_row_read, row);
    }

    /// Whether the routine has made its `Progress`, and goes on after an interruption.
    [[nodiscard]] bool IsResumed() const { return frame_.progress != nullptr; }
    /// Made at the routine's first call, and the same object until it answers.
    template <typename State>
    State& Progress() {
        if (!frame_.progress) frame_.progress = std::make_unique<State>();
        return static_cast<State&>(*frame_.progress);
    }

    /// After an interruption: the formula to compute first, or else the error that ends this one, unless it
    /// is in a circle.
    struct Interruption {
        tsCellFormula* awaited = nullptr;
        tsCellRef place;
        tsFormulaError error = tsFormulaError::kNone;
    };
    [[nodiscard]] const Interruption& GetInterruption() const { return interruption_; }

private:
    tsOperand ReadFormula(tsCellRef reference, tsCellFormula& formula, Texts texts);
    tsOperand Abort(tsFormulaError error);
    /// Whether the formula has yet to be computed, or is in a circle with this one.
    [[nodiscard]] bool IsInterruptedBy(tsCellRef reference, tsCellFormula& formula);

    tsFrame& frame_;
    tsToken token_;
    std::span<tsOperand> arguments_;
    Interruption interruption_;
};

/// What becomes of the arguments that are cell references before a routine sees them.
enum class tsArguments : uint8_t {
    /// The values of the references. The first one in error is a failure, and those behind it are left as
    /// they are.
    kValues,
    kValuesOrEmpty,  ///< Their values, with the empty value for a cell in error.
    kAsWritten,
};

/// An operator, a built-in function or a call into the host.
struct tsRoutine {
    tsOperand (*run)(tsCall& call) = nullptr;
    int32_t min_arguments = 0;
    int32_t max_arguments = 0;
    tsArguments arguments = tsArguments::kValues;
};

inline constexpr int32_t kMaxArguments = 1000;
