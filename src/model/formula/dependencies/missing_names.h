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
    /// A formula of the sheet with this code has failed.
    static void Add(tsTessera& sheet, const tsEncodedFormula& code);
    /// For a change in the sheet, after which all that names something is computed again.
    static void Forget(const tsTessera& sheet);

    /// Another number as soon as one of them has turned up: looks them up, unless this request has. For
    /// searches.
    [[nodiscard]] static uint64_t GetRevision();
    /// For a failure that comes now: the last such number, or 0 when no name is missing.
    [[nodiscard]] static uint64_t GetLastRevision();
    /// Whether a failure that came at that revision is known to repeat itself only. False outside of a
    /// request, and when there are too many names to look up for a single formula.
    [[nodiscard]] static bool AreStillMissing(uint64_t revision);
};
