#pragma once

#include <cstdint>

/// Formulas that wait for each other. One of them fails as it reads a formula that is still being evaluated,
/// and the others because of that one.
///
/// Had it begun elsewhere in the circle, some might have fared better. So their failures last, like any that
/// could only repeat itself, if none has come to anything else by the time the outermost of them ends.
struct tsCircle {
    int32_t outermost;       ///< The depth of the first of them that is being evaluated.
    bool is_broken = false;  ///< One has ended otherwise.
    bool lasts = false;
};
