#pragma once

#include <functional>
#include <optional>

#include "model/host_refusals.h"
#include "sheet/sheet_owner.h"

/// Events in which nobody does anything.
constexpr bool IsQuiet(AreaEvent code) {
    return code == AreaEvent::kIdle || code == AreaEvent::kUpdate;
}

/// One event of the host for an area. It is a person's turn, who may have changed something elsewhere before,
/// and is to hear in the end what was not stored.
class tsAreaTurn {
public:
    /// Hears first what the host has to report, for which a method may close the area.
    tsAreaTurn(tsSheetOwner& area, AreaEvent code);

    /// Whoever has done something is told of its error, such as an edit for which there is no memory.
    void Handle(const std::function<void()>& handle) const;
    /// Gives back what somebody has typed and is nowhere now, or tells that the host has not taken all.
    void TellOfLosses(tsTessera* sheet) const;

private:
    AreaEvent code_;
    bool is_back_;
    tsSheetOwner::Scope scope_;
    std::optional<StHostRefusals> refusals_;
};
