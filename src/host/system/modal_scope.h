#pragma once

#include <vector>

#include "abi/win32.h"

namespace oldpack {

/// Goes around a modal dialog of the system, and keeps every other window of the program from input. The
/// host's loop stands still meanwhile: keys typed into another sheet would reach whichever has the keyboard
/// afterwards.
class StModalScope {
public:
    /// The dialog itself disables and enables its owner.
    explicit StModalScope(HWND owner);
    StModalScope(const StModalScope&) = delete;
    StModalScope& operator=(const StModalScope&) = delete;
    ~StModalScope();

private:
    HWND active_;
    std::vector<HWND> disabled_;
};

}  // namespace oldpack
