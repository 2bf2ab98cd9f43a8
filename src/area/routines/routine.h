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
    int32_t choice = 0;  ///< Its place among the command's choices, or 0.

    /// A routine clears this when the command does not apply.
    bool taken = true;
};

struct tsAreaRoutine {
    CommandID command;
    void (*run)(tsAreaRequest& request);
};

/// Those of a topic.
struct tsAreaRoutines {
    /// These leave the current cell where it is, and what is being typed there in the editor.
    std::span<const tsAreaRoutine> while_typing = {};
    /// Before all others, what is being typed is stored, and ends. These go by no selection.
    std::span<const tsAreaRoutine> reading = {};
    std::span<const tsAreaRoutine> after_typing = {};
};

extern const tsAreaRoutines kDocumentRoutines;
extern const tsAreaRoutines kEditRoutines;
extern const tsAreaRoutines kLineRoutines;
extern const tsAreaRoutines kLinkRoutines;
extern const tsAreaRoutines kStyleRoutines;
extern const tsAreaRoutines kViewRoutines;
