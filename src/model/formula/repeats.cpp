#include "model/formula/repeats.h"

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <tuple>
#include <utility>

namespace {

constexpr int32_t kAlwaysAllowed = 3;
/// For all formulas together: what takes that long is unlikely to end.
constexpr int32_t kMostInAll = 100'000;
/// Of cells, in all. A method that also writes such formulas would find a new one to move each time.
constexpr int32_t kMostMoves = 1000;

using Place = std::tuple<const tsTessera*, tsCellPosition, std::wstring>;

struct Notes {
    std::set<std::pair<const tsTessera*, tsCellPosition>> changed_cells = {};  ///< Their top left corners.
    std::map<Place, int32_t> lost_formulas = {};  ///< With the method that they have called.
    int32_t losing_methods = 0;                   ///< Those that still run.
    int32_t moves = 0;
    int32_t formulas = 0;
    int32_t repeats = 0;
};

Notes gNotes;

/// Empty for a statement.
std::wstring_view MethodOf(tsToken routine) {
    const TSFormulaToken code = routine.Code();
    const bool is_method = code == TSFormulaToken::kMethod || code == TSFormulaToken::kMarkedMethod;
    return is_method ? routine.Text() : std::wstring_view();
}

}  // namespace

void tsRepeats::Forget() {
    has_notes_ = false;
    gNotes = {};
}

void tsRepeats::NoteChange(const tsTessera& sheet, const tsRange& cells) {
    has_notes_ = true;
    // No more of them would count.
    if (gNotes.changed_cells.size() <= static_cast<size_t>(gNotes.formulas))
        gNotes.changed_cells.emplace(&sheet, cells.TopLeft());
}

void tsRepeats::NoteFormula() {
    has_notes_ = true;
    ++gNotes.formulas;
}

bool tsRepeats::AllowAnother(int32_t repeats) {
    const int32_t needed = std::min(gNotes.formulas, static_cast<int32_t>(gNotes.changed_cells.size()));
    return repeats < kAlwaysAllowed + needed && gNotes.repeats++ < kMostInAll;
}

void tsRepeats::NoteLostFormula(tsToken routine, const tsTessera& sheet, tsCellPosition place) {
    if (!CallsHost(routine.Code())) return;
    has_notes_ = true;
    ++gNotes.lost_formulas[{&sheet, place, std::wstring(MethodOf(routine))}];
    ++gNotes.losing_methods;
}

void tsRepeats::NoteLosingMethodEnded() {
    --gNotes.losing_methods;
}

void tsRepeats::Follow(const tsTessera& sheet, const tsSheetChange& change) {
    if (gNotes.lost_formulas.empty()) return;
    ++gNotes.moves;
    for (auto& [place, count] : std::exchange(gNotes.lost_formulas, {})) {
        auto [at, position, method] = place;
        // What takes the place of a deleted formula may be the same again.
        if (at == &sheet) position = PositionAfter(position, change).value_or(position);
        int32_t& kept = gNotes.lost_formulas[{at, position, method}];
        kept = std::max(kept, count);
    }
}

bool tsRepeats::LosesFormula(tsToken routine, const tsTessera& sheet, tsCellPosition place) {
    if (gNotes.lost_formulas.empty()) return false;
    // Whoever cuts a formula and pastes it may be called again by the paste.
    if (gNotes.losing_methods > kAlwaysAllowed || gNotes.moves > kMostMoves) return true;
    const auto lost = gNotes.lost_formulas.find({&sheet, place, std::wstring(MethodOf(routine))});
    return lost != gNotes.lost_formulas.end() && lost->second > kAlwaysAllowed;
}
