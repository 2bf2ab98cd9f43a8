#pragma once

#include <cstdint>

class tsStepList;
class tsTessera;

/// How much of a step a person may run.
enum class tsRunnable : uint8_t { kAll, kPart, kNothing };

/// Leaves out of the next step what a lock keeps a person from putting back. That waits until it is unlocked,
/// as a guest of the other list while the rest runs. Where it is all, the person is told why nothing runs
/// now, and gets to the steps beyond it by asking again.
[[nodiscard]] tsRunnable LeaveOutLocked(tsTessera& sheet, tsStepList& steps, tsStepList& others);
