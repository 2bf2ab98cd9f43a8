/*
 * Gathers the amounts that an operation reports and, once the delay has passed, hands them to a
 * status bar, whose indicator goes away again with this object.
 */
#include "views/bars/status_bar_progress.h"

#include <utility>

#include "host/system/system.h"
#include "views/bars/status_bar.h"

namespace oldpack {

VStatusBarProgressIndicator::VStatusBarProgressIndicator(VStatusBar* bar, VResourceFile_base* file,
                                                         int16_t list, int16_t item, uint32_t maximum,
                                                         uint32_t delay_ticks)
    : bar_(bar && bar->IsVisible() ? bar : nullptr),
      file_(file),
      list_(list),
      item_(item),
      maximum_(maximum),
      start_ticks_(VSystem::GetTicks()),
      delay_ticks_(delay_ticks) {}

VStatusBarProgressIndicator::~VStatusBarProgressIndicator() {
    if (shown_ && bar_) bar_->HideProgress();
}

bool VStatusBarProgressIndicator::Progress(uint32_t amount) {
    unshown_amount_ += amount;
    // With a delay of 30, a report after 30 ticks is only added up, and one after 31 shows the
    // indicator.
    if (bar_ && !shown_ && VSystem::GetTicks() - start_ticks_ > delay_ticks_) {
        shown_ = true;
        bar_->ShowProgress(file_, list_, item_, maximum_);
    }
    // Reports of 5 and 5 during the delay and then 10 arrive as one step of 20.
    if (bar_ && shown_) bar_->SetProgress(std::exchange(unshown_amount_, 0));
    return false;
}

}  // namespace oldpack
