#pragma once

class tsStepList;
class tsTessera;

/// Leaves out of the next step what a lock keeps a person from putting back. Where that is all, it forgets
/// such steps if there are others beyond them. False when nothing can run now, and the person has been told;
/// `is_part` tells whether the step lacks a part.
[[nodiscard]] bool LeaveOutLocked(tsTessera& sheet, tsStepList& steps, bool& is_part);
