#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <utility>

#include "core/framework.h"
#include "host/engine/incoming_call.h"

enum class tsActor : uint8_t {
    kPerson,
    kHostsMenu,    ///< A person too, whose choice from a menu of its own the host's program passes on.
    kAskedMethod,  ///< The host's program, as a person has asked a method of it for something.
    kProgram,      ///< The host's program by itself, or a method of it that answers an edit.
};

/// Why a method of the host runs.
enum class tsReason : uint8_t {
    kAsked,  ///< A person has asked the method for something.
    kEdit,   ///< The method answers an edit, and whatever it does is a part of that.
    kNews,   ///< The method hears of something, such as a key, for which it may run an area command.
};

/// What made a change in a sheet, and in answer to what.
struct tsOrigin {
    tsActor actor = tsActor::kPerson;  ///< Not `kHostsMenu`, which counts as the person or the method.
    /// The `StHostCall` of a person's event, for the edit and for all that methods do about it; else that of
    /// the program's command.
    uint64_t call = 0;

    [[nodiscard]] bool IsPersons() const { return actor == tsActor::kPerson; }
    /// Whether a change of this origin goes on with `edit`, and so belongs to its step of Undo: a method
    /// answers the edit, or does more of what it was asked for. What somebody asks for by a click is no part
    /// of the entry that the same click has ended.
    [[nodiscard]] bool GoesOnWith(const tsOrigin& edit) const {
        return !IsPersons() && call != 0 && call == edit.call &&
               (actor != tsActor::kAskedMethod || edit.actor == actor);
    }
};

/// Who acts on a sheet now: whoever came last, also in the midst of somebody else's turn.
///
/// Where locks hold, people are also shown messages, and the host's methods take the place of commands and
/// hear of changed cells. A program is free of all that.
///
///     What runs                                         | Locks hold | Whose step of Undo it is
///     --------------------------------------------------|------------|---------------------------------------
///     A person's event or dialog, also while a          | yes        | theirs
///     program's command waits for it                    |            |
///     `RunAreaCommand`: what a person chooses from a    | no         | theirs
///     menu of the host's                                |            |
///     `RunAreaCommand` to save, export or print         | no         | as of the program by itself: it
///                                                       |            | changes no cell, and ends no entry
///     A method that a person has asked for something,   | no         | theirs, as a whole
///     by a click, a command or a control                |            |
///     A method in answer to an edit                     | no         | a part of that; but what it writes
///                                                       |            | over the very entry stands apart
///     A method that only hears of something, such as    | no         | as of the program by itself
///     another current cell                              |            |
///     The host's program by itself, over their work     | no         | one for persons, with however many
///                                                       |            | commands
///     The program by itself, sorting or moving cells of | no         | it goes back with the one before it,
///     persons' steps                                    |            | and ends Redo
///     The program by itself, in all other cells         | no         | one for the program's own Undo only
///     The entry that a program's command has ended,     | yes, for   | that of whoever has typed it
///     while it is stored                                | the entry  |
///
/// A method is called within the call of the host that has led to it, and changes the sheet by calls of its
/// own. So whatever is done in another call than an entry, an edit or an Undo under way is a method's answer.
class tsTurn {
public:
    [[nodiscard]] bool IsPersons() const { return actor_ == tsActor::kPerson; }
    /// Whether locked cells and forbidden commands bind whoever acts now.
    [[nodiscard]] bool DoLocksHold() const { return IsPersons(); }
    /// Whether messages and questions are shown. If not, a command that cannot go on fails, or sets the
    /// host's status variable.
    [[nodiscard]] bool IsPersonTold() const { return IsPersons(); }
    /// Whether methods take the place of commands, and hear of changed cells.
    [[nodiscard]] bool AreMethodsCalled() const { return IsPersons(); }
    /// Whether the host's program passes on what a person has chosen from a menu of its own.
    [[nodiscard]] bool IsHostsMenus() const { return actor_ == tsActor::kHostsMenu; }
    /// Whether a person has chosen the present command from a menu of the host's. False for a command that a
    /// method runs by itself as it hears of a key or the like.
    [[nodiscard]] bool IsChosenByHostsMenu() const {
        return IsHostsMenus() && (!method_ || method_->reason == tsReason::kAsked);
    }
    /// Whether a person asks for what runs now, which ends what they are typing.
    [[nodiscard]] bool EndsTyping() const { return IsPersons() || IsChosenByHostsMenu(); }
    /// Whether a turn of `actor` has begun and not ended, even if it waits for somebody else's.
    [[nodiscard]] bool IsUnderWay(tsActor actor) const { return depths_[static_cast<size_t>(actor)] > 0; }

    /// Whether the host's program makes what changes now, and not a person whose entry it has stored.
    [[nodiscard]] bool IsProgramAtWork() const {
        return (actor_ == tsActor::kProgram || (IsHostsMenus() && method_)) && !IsStoringEntry();
    }
    /// Whether the host's program acts by a command of its own, and not in a method that an event has called.
    [[nodiscard]] bool IsProgramByItself() const { return actor_ == tsActor::kProgram && !method_; }
    /// The origin of whatever changes in the sheet now.
    [[nodiscard]] tsOrigin GetOrigin() const;

    /// Whether what somebody has typed goes into its cell just now.
    [[nodiscard]] bool IsStoringEntry() const { return entry_call_ == StHostCall::GetCurrent(); }
    /// Whether what somebody has typed is being stored, also while a method that hears of it runs.
    [[nodiscard]] bool IsEntryUnderWay() const { return entry_call_.has_value(); }

private:
    friend class StTurn;
    friend class StHostMethod;
    friend class StStoringEntry;

    struct Method {
        tsReason reason;
        uint64_t call;  ///< Of the event with which it deals.
    };

    int32_t& DepthOf(tsActor actor) { return depths_[static_cast<size_t>(actor)]; }

    tsActor actor_ = tsActor::kPerson;
    std::array<int32_t, 4> depths_ = {};
    std::optional<Method> method_;  ///< The one that runs now.
    std::optional<uint64_t> entry_call_;
};

/// What a method of the host does in this scope has one origin: the event that it deals with. If a person has
/// asked for it, it counts as theirs.
class StHostMethod {
public:
    StHostMethod(tsTurn& turn, tsReason reason);
    StHostMethod(const StHostMethod&) = delete;
    StHostMethod& operator=(const StHostMethod&) = delete;
    ~StHostMethod() { turn_.method_ = outer_; }

private:
    tsTurn& turn_;
    std::optional<tsTurn::Method> outer_;
};

/// What somebody has typed goes into its cell.
class StStoringEntry {
public:
    explicit StStoringEntry(tsTurn& turn)
        : turn_(turn), outer_(std::exchange(turn.entry_call_, StHostCall::GetCurrent())) {}
    StStoringEntry(const StStoringEntry&) = delete;
    StStoringEntry& operator=(const StStoringEntry&) = delete;
    ~StStoringEntry() { turn_.entry_call_ = outer_; }

private:
    tsTurn& turn_;
    std::optional<uint64_t> outer_;
};
