// The built-in routines of the area commands, by topic.
#pragma once

#include <span>
#include <string>

#include "area/sheet_area.h"
#include "sheet/tessera.h"

/// One run of an area command.
struct tsAreaRequest {
    tsPlugIn& area;
    tsTessera& sheet;
    VObject* sender = nullptr;
    CommandID command = command_id::kNone;
    int32_t parameter = 0;

    // The command's value as its menu, button or pop-up has left it.
    int32_t number = 0;
    std::wstring text = {};
    int32_t choice = 0;  ///< The value's place among the command's choices, or 0.

    /// A routine clears this when the command does not apply.
    bool taken = true;
};

/// What a command leaves alone or needs, as bits.
enum tsRoutineFlags : uint8_t {
    /// The current cell stays, and so does the editor with what is being typed there. Before any other
    /// command, the entry is stored, and ends.
    kWhileTyping = 1,
    /// The command goes by no selection, or shows hidden lines again. Before any other, a person's selection
    /// that is hidden gives way to the current cell.
    kKeepsSelection = 2,
    kAtAnyTime = kWhileTyping | kKeepsSelection,
    /// The command changes, moves or replaces the selected cells. A person has to see some of them.
    kNeedsShownCells = 4,
    /// The command is for the entry itself, which so goes on also before a method that runs in its place.
    kForEntry = 8,
    /// The command writes or prints the sheet, and changes no cell. If `RunAreaCommand` runs it, an entry
    /// goes on: that may be a timer of the program, and not a person's choice.
    kLeavesEntry = 16,
    kForOutput = kLeavesEntry | kKeepsSelection,
};

struct tsAreaRoutine {
    CommandID command;
    void (*run)(tsAreaRequest& request);
    uint8_t flags = 0;
};

extern const std::span<const tsAreaRoutine> kDocumentRoutines;
extern const std::span<const tsAreaRoutine> kEditRoutines;
extern const std::span<const tsAreaRoutine> kLineRoutines;
extern const std::span<const tsAreaRoutine> kLinkRoutines;
extern const std::span<const tsAreaRoutine> kStyleRoutines;
extern const std::span<const tsAreaRoutine> kViewRoutines;
