#include "devhost/window/input_events.h"

namespace {

// The second of two quick clicks would else seem to come before the first, and be no double click.
TEST(InputEvents, AClickKeepsItsTimeHoweverLateItIsTranslated) {
    const DWORD start = ::GetTickCount();
    const DWORD between_ticks = start / 50 * 50 - 1;
    const MSG click = {nullptr, WM_LBUTTONDOWN, 0, 0, between_ticks, {}};
    const uint32_t when = devhost::TranslateInput({click, click})->when;
    while (::GetTickCount() - start < 50) ASSERT_EQ(devhost::TranslateInput({click, click})->when, when);
}

}  // namespace
