#pragma once

#include <cstdint>
#include <map>

#include "core/framework.h"
#include "host/engine/engine_callback.h"

/// What a sheet reports to the host methods that are registered for it.
enum class tsHostEvent : int32_t {
    kFocusGained = 0,
    kFocusLost = 1,
    kClick = 2,
    kContextClick = 3,
    kDoubleClick = 4,
    kScrolled = 5,  ///< In place of a cell, the pane's column and row.
    kKeyDown = 6,
    kSelectionChanged = 7,
    kCurrentCellChanged = 8,
    kCellChanged = 9,
    kDragStarted = 10,
    kDropped = 11,
    kColumnsResized = 12,
    kRowsResized = 13,
    kSorted = 14,
    kContextClickEnded = 15,
};

/// Host methods by number: of a `tsHostEvent`, or of the area command in whose place they run.
class tsCallbackTable {
public:
    /// Registers a method under a number. An empty name removes the one that is there.
    void Set(int32_t number, const VStringView& method) {
        if (method.IsEmpty()) {
            callbacks_.erase(number);
        } else {
            callbacks_[number].SetMethodName(method);
        }
    }
    /// The method registered under a number; null without one.
    [[nodiscard]] VEngineCallback* Find(int32_t number) {
        const auto found = callbacks_.find(number);
        return found != callbacks_.end() ? &found->second : nullptr;
    }

private:
    std::map<int32_t, VEngineCallback> callbacks_;
};
