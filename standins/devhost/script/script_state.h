#pragma once

#include <memory>

#include "devhost/script/script.h"

namespace devhost {

class ScriptedPerson;
class ServiceTable;
class SideWindows;

/// What a script shares with the methods that scripts have defined, which outlive them.
struct ScriptState {
    /// A script, or a call of a method while none runs.
    struct Run {
        ScriptListener& listener;
        ScriptOutcome outcome = ScriptOutcome::kSuccess;
    };

    void AddServices(ServiceTable&) {}

    /// The innermost run; null while none is under way.
    Run* run = nullptr;
    int running_methods = 0;
    /// Hears the methods that are called while no script runs. Without one, the console does.
    std::unique_ptr<ScriptListener> idle_listener;
    /// The windows beside the main one; null without a main window.
    SideWindows* side_windows = nullptr;
    /// The person whose part the script plays; null without a main window.
    ScriptedPerson* person = nullptr;
};

}  // namespace devhost
