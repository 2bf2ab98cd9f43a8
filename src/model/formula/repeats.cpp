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

using Place = std::tuple<const tsTessera*, tsCellPosition, std::wstring>;

struct Notes {
    std::set<std::pair<const tsTessera*, tsCellPosition>> changed_cells = {};  ///< Their top left corners.
    std::map<Place, int32_t> lost_formulas = {};  ///< With the method that they have called.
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

void tsRepeats::NoteLostFormula(tsToken routine, const tsTessera* sheet, tsCellPosition place) {
    if (!CallsHost(routine.Code())) return;
    has_notes_ = true;
    ++gNotes.lost_formulas[{sheet, place, std::wstring(MethodOf(routine))}];
}

bool tsRepeats::LosesFormula(tsToken routine, const tsTessera& sheet, tsCellPosition place) {
    if (gNotes.lost_formulas.empty()) return false;
    const std::wstring method(MethodOf(routine));
    const auto is_lost = [&](const Place& at) {
        const auto lost = gNotes.lost_formulas.find(at);
        return lost != gNotes.lost_formulas.end() && lost->second > kAlwaysAllowed;
    };
    return is_lost({&sheet, place, method}) || is_lost({nullptr, {}, method});
}
