#pragma once

#include <cstdint>

class tsStepList;
class tsTessera;

/// How much of a step a person may run.
enum class tsRunnable : uint8_t { kAll, kPart, kNothing };

/// Leaves out of the next step what a lock keeps a person from putting back. Where that is all, it forgets
/// such steps if there are others beyond them, and tells the person why nothing runs now.
[[nodiscard]] tsRunnable LeaveOutLocked(tsTessera& sheet, tsStepList& steps);
