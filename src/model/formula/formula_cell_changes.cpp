#include <utility>

#include "model/formula/calc_request.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/evaluation/call.h"
#include "model/formula/formula_cell.h"
#include "model/formula/long_texts.h"
#include "model/formula/own_changes.h"
#include "model/formula/repeats.h"
#include "model/sheet_access.h"

namespace {

tsCalcStamp gLastStamp = 0;
/// The last pass over a change that no formula has made.
tsCalcStamp gLastOutsideStamp = 0;

/// When a formula has its outcome from one that has been dropped, passes up to this stamp no longer count as
/// having told all dependents.
tsCalcStamp gLastDoubtfulStamp = 0;

/// Whether the result can change although the references still designate the same cells.
bool ReadsPositions(const tsEncodedFormula& code) {
    for (const tsToken token : code.Tokens()) {
        const tsFunction function = FunctionOf(token.Code());
        if (function == tsFunction::kRow || function == tsFunction::kColumn) return true;
        for (int32_t index = 0; index < token.ReferenceCount(); ++index) {
            if (token.Reference(index).IsLinkedRow()) return true;
        }
    }
    return false;
}

bool CallsHost(const tsEncodedFormula& code) {
    for (const tsToken token : code.Tokens()) {
        if (CallsHost(token.Code())) return true;
    }
    return false;
}

bool ReadsOtherArea(const tsTessera& sheet, tsToken token) {
    return IsQualifiedToken(token.Code()) && sheet_access::FindSheetByAreaName(token.Text(), sheet) != &sheet;
}

bool ReadsOtherAreas(const tsTessera& sheet, const tsEncodedFormula& code) {
    for (const tsToken token : code.Tokens()) {
        if (ReadsOtherArea(sheet, token)) return true;
    }
    return false;
}

/// Has a formula that goes from one cell to another read the same cells of other areas there.
void KeepForeignReferences(const tsTessera& sheet, tsEncodedFormula& formula, tsCellPosition from,
                           tsCellPosition to) {
    formula = formula.Unshared();
    for (const tsToken token : formula.Tokens()) {
        if (!ReadsOtherArea(sheet, token)) continue;
        for (int32_t index = 0; index < token.ReferenceCount(); ++index) {
            tsTokenCellRef reference = token.Reference(index);
            for (const Axis axis : kBothAxes) {
                tsRefPart& part = reference[axis];
                if (part.IsPlain()) part.Designate(part.Designated(from[axis]), to[axis]);
            }
            formula.SetReference(token, index, reference);
        }
    }
}

}  // namespace

tsCalcStamp NextCalcStamp() {
    ++gLastStamp;
    if (!StOwnChanges::AreUnderWay()) {
        gLastOutsideStamp = gLastStamp;
        tsRepeats::BeginAnew();
        tsLongTexts::BeginAnew();
    }
    return gLastStamp;
}

tsCalcStamp LastDoubtfulStamp() {
    return gLastDoubtfulStamp;
}

void NoteDoubtfulStamp() {
    gLastDoubtfulStamp = gLastStamp;
}

void tsCellFormula::AttachToView(VCellView& grid, tsCellPosition position) {
    if (WillTryAgain()) ForgetResult();
    // The result may be from cells that were dropped before it came.
    if (GetOutcome().value) gLastDoubtfulStamp = gLastStamp;
    ClearRuntimeError();
    attached_ = true;
    dropped_ = false;
    Register(sheet_access::SheetOf(grid), position);
}

void tsCellFormula::DetachFromView(VCellView& grid, tsCellPosition position) {
    AbandonEvaluation();
    if (!attached_) return;
    attached_ = false;
    Unregister(sheet_access::SheetOf(grid), position);
}

void tsCellFormula::Register(tsTessera& sheet, tsCellPosition position) {
    read_depth_ = {};
    watched_ = sheet_access::GetDependencies(sheet).AddDependencies(position, *this);
}

void tsCellFormula::Unregister(tsTessera& sheet, tsCellPosition position) {
    watched_ = false;
    sheet_access::GetDependencies(sheet).RemoveDependencies(position, *this);
}

void tsCellFormula::Recalculate(tsTessera& sheet, tsCellPosition position, tsCalcStamp stamp) {
    sheet_access::GetDependencies(sheet).RecalcFormula(position, stamp);
}

bool tsCellFormula::DropResult(tsCalcStamp stamp) {
    const auto low_half = static_cast<uint32_t>(stamp);
    if (stamp_ == low_half || IsDropped()) return false;
    stamp_ = low_half;
    dropped_ = true;
    ForgetResult();
    return true;
}

bool tsCellFormula::MayRepeat() {
    // Whoever reads a linked column has its method run, and they take turns.
    const bool runs_column = StColumnMethod::IsRunning() && (IsBeingEvaluated() || GetExtras().repeats != 0);
    const bool may_run_methods = runs_column || (IsVolatile() && CallsHost(code_));
    if (IsDropped() || !may_run_methods) return true;
    Extras& extras = MakeExtras();
    const tsFrame* evaluation = GetEvaluation();
    // A method that again changes what its formula reads may count something up.
    const bool counts_up = evaluation && evaluation->is_in_routine && evaluation->is_second_try;
    if (std::exchange(extras.repeats_since, gLastOutsideStamp) != gLastOutsideStamp) {
        extras.repeats = 0;
        tsRepeats::NoteFormula();
    }
    if (!counts_up && tsRepeats::AllowAnother(extras.repeats)) {
        ++extras.repeats;
        return true;
    }
    NoteDoubtfulStamp();
    return false;
}

/// After four billion passes, some that have been dropped no longer count as such, which only costs time.
bool tsCellFormula::IsDropped() const {
    return dropped_ && stamp_ > gLastDoubtfulStamp;
}

void tsCellFormula::Undrop(tsTessera& sheet) {
    if (!dropped_) return;
    dropped_ = false;
    sheet_access::GetDependencies(sheet).Wake(*this);
}

void tsCellFormula::EndEvaluation(const tsFrame& frame) {
    // Whoever was told of a change since the evaluation began counts as dropped. It may have read before that
    // what the change has dropped.
    if (dropped_) gLastDoubtfulStamp = gLastStamp;
    const auto& [sheet, position] = frame.place;
    const bool told = dropped_ && !HasSyntaxError();
    const bool told_again = told && frame.is_second_try;
    if (told || HasExtras() || !frame.under_way.HangsOn().empty()) {
        Extras& extras = MakeExtras();
        extras.is_overtaken = told && !told_again;
        extras.last_request = StCalcRequest::Current();
        if (!HasSyntaxError()) extras.hangs_on = frame.under_way.HangsOn();
    }
    if (told) sheet_access::InvalidateCell(*sheet, position);
    if (told_again && attached_) StCalcRequest::NoteLateChange(*sheet, position);
    ForgetEvaluation();
}

void tsCellFormula::ReportOutcome(const tsFrame& frame, tsInputs inputs, tsReadDepth depth) {
    const auto& [sheet, position] = frame.place;
    Undrop(*sheet);
    tsDependencyManager& dependencies = sheet_access::GetDependencies(*sheet);
    if (watched_) dependencies.NoteEvaluated(position, *this, inputs);
    if (!attached_) return;
    dependencies.NoteOutcome(position, *this);
    const bool is_told = !watched_ && inputs == tsInputs::kTracked;
    dependencies.SetReadDepth(position, *this, is_told ? depth : tsReadDepth());
}

void tsCellFormula::Follow(tsTessera& sheet, tsCellPosition position, const tsSheetChange& change) {
    if (!code_) return;

    const tsCellPosition old_position = PositionBefore(position, change);
    const tsReferenceList before = GetReferences(code_);
    const tsAdjustedReferences after =
        AdjustReferences(before, old_position, position, change, sheet_access::GetExtent(sheet));
    // A row that comes back at the edge of what is left of a range would stay outside.
    const bool loses_cells = after.damaged || (after.stale && std::holds_alternative<tsDeletion>(change));
    if (loses_cells && attached_) sheet_access::RecordForUndo(sheet, old_position, *this);

    // The grid moves whole lines without telling the cells, but a block cell by cell.
    const tsCellPosition registered_at =
        std::holds_alternative<tsBlockMove>(change) ? position : old_position;
    const bool has_foreign = position != old_position && ReadsOtherAreas(sheet, code_);
    if (registered_at != position || after.references != before || has_foreign) {
        AbandonEvaluation();
        if (attached_) Unregister(sheet, registered_at);
        if (after.references != before) SetReferences(code_, after.references);
        if (has_foreign) KeepForeignReferences(sheet, code_, old_position, position);
        if (attached_) Register(sheet, position);
    }

    if (after.stale || watched_ || ReadsPositions(code_)) {
        Undrop(sheet);
        sheet_access::GetDependencies(sheet).NoteAdjusted(position);
    }
}
