// Who changes a sheet, and for which event. What one Undo takes back, and for whom, follows from that:
// `docs/architecture.md` has the rule as a table.
#pragma once

#include <cstdint>
#include <optional>

class tsTessera;

/// Who makes a change.
enum class tsMaker : uint8_t {
    kPerson,
    kAskedMethod,  ///< The host's program, as a person has asked a method of it for something.
    kProgram,      ///< The host's program by itself.
};

/// Where a change comes from.
struct tsChangeOrigin {
    tsMaker maker = tsMaker::kPerson;
    /// The `StHostCall` of a person's event, for the edit and for all that methods do about it; else that of
    /// the program's command.
    uint64_t call = 0;

    [[nodiscard]] bool IsPersons() const { return maker == tsMaker::kPerson; }
    /// Whether the program makes the change in the call in which that edit was made.
    [[nodiscard]] bool IsInCallOf(const tsChangeOrigin& edit) const {
        return !IsPersons() && call != 0 && call == edit.call;
    }
    /// Whether a method makes it in answer to that edit. A program's own command may have ended an entry in
    /// its call, and does not answer that.
    [[nodiscard]] bool Answers(const tsChangeOrigin& edit) const;
};

/// Knows the origin of what changes in a sheet now.
class tsPresentOrigin {
public:
    explicit tsPresentOrigin(const tsTessera& sheet) : sheet_(sheet) {}

    [[nodiscard]] tsChangeOrigin Get() const;
    /// Whether the host's program makes the change, and not a person whose entry it has stored.
    [[nodiscard]] bool IsPrograms() const;

private:
    friend class StMethodStep;

    const tsTessera& sheet_;
    std::optional<tsChangeOrigin> method_;  ///< Of what the method does that runs now.
};

/// What methods of the host do in this scope has one origin: the event that they deal with. If a person has
/// asked for it, it counts as theirs.
class StMethodStep {
public:
    /// Does nothing without a sheet.
    StMethodStep(tsTessera* sheet, bool is_asked);
    StMethodStep(const StMethodStep&) = delete;
    StMethodStep& operator=(const StMethodStep&) = delete;
    ~StMethodStep();

private:
    tsPresentOrigin* present_;
    std::optional<tsChangeOrigin> outer_;
};
