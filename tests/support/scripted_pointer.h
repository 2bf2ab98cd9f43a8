#pragma once

#include <vector>

#include "devhost/person/area_user.h"

/// For as long as it lives, this program's code that polls the pointer and its left button sees those of a
/// script. So a drag takes no time, and needs neither a screen nor a window that is shown.
class ScriptedPointer {
public:
    ScriptedPointer();
    ScriptedPointer(const ScriptedPointer&) = delete;
    ScriptedPointer& operator=(const ScriptedPointer&) = delete;
    ~ScriptedPointer();

    /// Presses at the first point of the window, moves through the others and releases at the last. The
    /// modifiers are those of a click.
    static void Drag(devhost::AreaUser& user, const std::vector<POINT>& path, uint16_t modifiers = 0);
};
