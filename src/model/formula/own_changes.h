#pragma once

#include <cstdint>
#include <utility>

/// Marks what changes in its scope as the work of formulas themselves: of the methods that they have the host
/// run.
///
/// People have not made such a change, so it is no step of Undo. And since a method may change something each
/// time, `tsRepeats` decides how often formulas are computed again for it.
class StOwnChanges {
public:
    StOwnChanges() { ++depth_; }
    ~StOwnChanges() { --depth_; }
    StOwnChanges(const StOwnChanges&) = delete;
    StOwnChanges& operator=(const StOwnChanges&) = delete;

    [[nodiscard]] static bool AreUnderWay() { return depth_ > 0; }

    /// For a formula that has the host run something. The host tells only later what that has changed.
    static void NoteHostRun() { has_host_run_ = true; }
    /// Whether a formula has had the host run something since the last call.
    [[nodiscard]] static bool HasHostRun() { return std::exchange(has_host_run_, false); }

private:
    static inline int32_t depth_ = 0;
    static inline bool has_host_run_ = false;
};

/// Marks what changes in its scope as the work of a linked column's method. Formulas that read the column may
/// have that run again.
class StColumnMethod {
public:
    StColumnMethod() { ++depth_; }
    ~StColumnMethod() { --depth_; }
    StColumnMethod(const StColumnMethod&) = delete;
    StColumnMethod& operator=(const StColumnMethod&) = delete;

    [[nodiscard]] static bool IsRunning() { return depth_ > 0; }

private:
    const StOwnChanges own_;
    static inline int32_t depth_ = 0;
};
