#pragma once

class tsTessera;

/// What a program of the host has changed in its records is reported after it has ended. If one of its
/// commands reads records of a list meanwhile, the host forgets that. So the sheet takes for granted that
/// there was something to report, and the formulas over its list are computed anew.
///
/// That is done once after the program, and not with each of its commands, which may read thousands of cells.
class tsForgottenChanges {
public:
    /// Not for those of formulas' methods, with which a window would never come to rest.
    static void NoteCommand();
    /// The sheet has the host forget what it may have yet to report of the list's records.
    static void NoteForgotten(tsTessera& sheet);
    /// For the next event.
    static void TakeUp();
};

/// For a method that hears of an event. It runs with each key, and formulas over thousands of records would
/// hold up who is typing or scrolling. So its commands do not count.
class StHearingMethod {
public:
    StHearingMethod();
    ~StHearingMethod();
    StHearingMethod(const StHearingMethod&) = delete;
    StHearingMethod& operator=(const StHearingMethod&) = delete;

    [[nodiscard]] static bool IsRunning();
};
