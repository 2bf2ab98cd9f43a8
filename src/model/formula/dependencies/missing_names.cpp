/*
 * Keeps one set of missing names for all sheets and a revision number that tells whether an
 * earlier failure still stands. `Add` fills the set, and `GetRevision` looks the names up at most
 * once per request and raises the number when some have gone. A caller keeps the number with its
 * failure and hands it to `AreStillMissing` later.
 */
#include "model/formula/dependencies/missing_names.h"

#include <set>
#include <string>

#include "model/cells/cell_names.h"
#include "model/formula/calc_request.h"
#include "model/formula/code/encoded_formula.h"
#include "model/formula/dependencies/dependency_manager.h"
#include "model/formula/syntax/lexer.h"
#include "model/sheet_access.h"
#include "values/strings/text.h"

namespace {

/// To look up more would take longer than to search a column for each request.
constexpr size_t kMostNames = 1000;
/// To look up more would take longer than to compute a formula.
constexpr size_t kFewNames = 16;

std::set<std::pair<tsTessera*, std::wstring>> gNames;
// Starts at 1, since 0 tells that no name is missing.
uint64_t gRevision = 1;
uint64_t gLastCheck = 0;  // The request.

bool IsMissing(tsTessera& sheet, const std::wstring& name) {
    return TokenizeFormula(sheet, L'=' + name, {.origin = {1, 1}}).unresolved_count != 0;
}

bool IsUnresolved(tsTessera& sheet, tsToken token) {
    return token.Code() == TSFormulaToken::kUnknownName ||
           (token.Code() == TSFormulaToken::kCellName &&
            !sheet_access::GetCellNames(sheet).FindCellByName(VText(token.Text())));
}

}  // namespace

void tsMissingNames::Add(tsTessera& sheet, const tsEncodedFormula& code) {
    const bool were_few = gNames.size() <= kMostNames;
    for (const tsToken token : code.Tokens()) {
        if (IsUnresolved(sheet, token)) gNames.emplace(&sheet, token.CalledText());
    }
    // Beyond the limit the lookups stop, so results from before must not pass as current. Going
    // from 998 names to 1003 raises the revision once; further names do not.
    if (were_few && gNames.size() > kMostNames) ++gRevision;
}

void tsMissingNames::Forget(const tsTessera& sheet) {
    if (gNames.empty()) return;
    std::erase_if(gNames, [&](const auto& name) { return name.first == &sheet; });
}

uint64_t tsMissingNames::GetRevision() {
    const uint64_t request = StCalcRequest::Current();
    if (request == 0 || gLastCheck == request || gNames.size() > kMostNames) return gRevision;
    gLastCheck = request;
    const size_t found = std::erase_if(gNames, [](const auto& name) {
        // The sheet must be known to be open before it is dereferenced. Names of closed sheets
        // count as found too.
        return !tsDependencyManager::IsSheetOpen(name.first) || !IsMissing(*name.first, name.second);
    });
    return found > 0 ? ++gRevision : gRevision;
}

uint64_t tsMissingNames::GetLastRevision() {
    return gNames.empty() ? 0 : gRevision;
}

bool tsMissingNames::AreStillMissing(uint64_t revision) {
    const uint64_t request = StCalcRequest::Current();
    if (request == 0 || gNames.size() > kMostNames) return false;
    // With 40 names, the answer is false until a search has looked them up in this request; with
    // 16, this call does so itself.
    return (gLastCheck == request || gNames.size() <= kFewNames) && GetRevision() == revision;
}
