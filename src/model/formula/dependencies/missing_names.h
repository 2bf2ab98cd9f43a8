#pragma once

#include <cstdint>

class tsEncodedFormula;
class tsTessera;

/// The names in formulas that nothing has yet, in all sheets.
///
/// A formula that has failed over one would fail again for as long as they are missing. While they are few,
/// they are looked up once in a request, in place of computing each such formula again. Of many, only a
/// search of a column does so.
class tsMissingNames {
public:
    /// Adds the missing names of a formula that has failed in the sheet.
    static void Add(tsTessera& sheet, const tsEncodedFormula& code);
    /// Forgets the names of the sheet, for a change after which all that names something is computed again.
    static void Forget(const tsTessera& sheet);

    /// The revision for searches. It is another one as soon as a missing name has turned up: looks them up,
    /// unless this request has.
    [[nodiscard]] static uint64_t GetRevision();
    /// The last revision, for a failure that comes now; 0 when no name is missing.
    [[nodiscard]] static uint64_t GetLastRevision();
    /// Whether a failure that came at that revision is known to repeat itself only. False outside of a
    /// request, and when there are too many names to look up for a single formula.
    [[nodiscard]] static bool AreStillMissing(uint64_t revision);
};
