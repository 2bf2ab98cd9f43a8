#pragma once

/// What clearing, cutting and pasting act on.
struct tsContentFlags {
    /// Constants and the linked range's values. Pasting also takes bound cells, and formulas as their
    /// results.
    bool values = true;
    /// Formulas. Clearing also takes bound cells.
    bool other_contents = true;
    bool styles = true;
    bool borders = true;
};
