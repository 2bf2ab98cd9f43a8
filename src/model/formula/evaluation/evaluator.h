#pragma once

#include <cstdint>
#include <list>
#include <vector>

#include "model/formula/calc_request.h"
#include "model/formula/evaluation/call.h"

/// Computes a formula and the formulas it needs. These wait in a list of frames, not on the call stack, so a
/// chain of references may be as long as memory allows.
class tsEvaluator {
public:
    /// Leaves the result or the error in the cell. False when a call into the host took the cell away: it may
    /// then no longer exist.
    static bool Evaluate(tsCellFormula& formula, tsCellRef place);

private:
    tsEvaluator();
    ~tsEvaluator();

    /// Computes a formula again over what its methods have changed, until they change nothing more that it
    /// reads.
    static bool Settle(tsCellFormula& formula, tsCellRef place);

    bool Run(tsCellFormula& formula, tsCellRef place);
    void Enter(tsCellFormula& formula, tsCellRef place);
    void Leave();

    void Step(tsFrame& frame);
    void RunValueToken(tsFrame& frame, tsToken token);
    void RunRoutine(tsFrame& frame, tsToken token);
    [[nodiscard]] tsFormulaError CheckArgumentCount(const tsFrame& frame, const tsRoutine& routine) const;
    void Accept(tsFrame& frame, const tsCall& call, tsOperand&& result);
    void Branch(tsFrame& frame);
    void EndProgram(tsFrame& frame, tsToken token);
    /// For a result that may depend on itself by way of a linked column. False if the formula has to be run
    /// again first, or has failed.
    bool Prove(tsFrame& frame, tsHeldValue& result);
    void Interrupt(tsFrame& frame, const tsCall::Interruption& interruption);
    /// The operand of a token that stands for cells or for a value.
    static tsOperand EvalReading(tsFrame& frame, tsCall& call);
    /// For a formula in a circle. It fails, whatever else it refers to, but that may be in the circle as
    /// well.
    void ReadOn(tsFrame& frame);

    // `Reject` and `Fail` end the frame: with an error in the formula itself, or in what it read.
    void Reject(tsFrame& frame, tsFormulaError error);
    void Fail(tsFrame& frame, tsFormulaError error);

    static inline int32_t running_ = 0;  ///< More than one when a method reads a sheet.

    StCalcRequest request_;
    std::list<tsFrame> frames_;  // Cells point at their frames, which therefore must not move.
    std::vector<tsOperand> stack_;
    tsOpenCircles circles_;
    bool abandoned_ = false;  // Whether the frame that was left last had lost its cell.
};
