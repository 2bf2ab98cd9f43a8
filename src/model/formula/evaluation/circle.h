#pragma once

#include <cstdint>

/// Formulas that wait for each other. One of them fails as it reads a formula that is still being evaluated,
/// and the others because of that one, whatever they would come to without it: that would depend on which of
/// them was read first.
struct tsCircle {
    int32_t outermost;       ///< The depth of the first of them that is being evaluated.
    int32_t reading_on = 0;  ///< How often one has gone on to read the rest of a range.
    bool lasts = false;      ///< Until one of them is told of a change.
};
