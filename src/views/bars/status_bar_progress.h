#pragma once

#include "views/controls/progress_call_back.h"
#include "views/frames/weak_ref.h"

namespace oldpack {

class VResourceFile_base;
class VStatusBar;

/// Shows an operation's progress in a status bar, from a delay on and for as long as it lives. It never asks
/// the operation to stop.
class VStatusBarProgressIndicator : public VProgressCallBack {
public:
    /// The title is an item of a string list. With a missing or hidden bar nothing shows.
    VStatusBarProgressIndicator(VStatusBar* bar, VResourceFile_base* file, int16_t list, int16_t item,
                                uint32_t maximum, uint32_t delay_ticks);
    VStatusBarProgressIndicator(const VStatusBarProgressIndicator&) = delete;
    VStatusBarProgressIndicator& operator=(const VStatusBarProgressIndicator&) = delete;
    ~VStatusBarProgressIndicator() override;

    bool Progress(uint32_t amount) override;

private:
    VWeakRef<VStatusBar> bar_;
    VResourceFile_base* file_;
    int16_t list_;
    int16_t item_;
    uint32_t maximum_;
    uint32_t start_ticks_;
    uint32_t delay_ticks_;
    uint32_t unshown_amount_ = 0;
    bool shown_ = false;
};

}  // namespace oldpack
