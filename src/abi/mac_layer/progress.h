// The emulation layer's dialog that shows how far a long task is. There is one at a time.
#pragma once

#include "abi/counted_text.h"
#include "abi/mac_layer/api.h"

namespace mac {

/// Shows the dialog in the middle of the main screen, in front of all windows, with an empty bar.
MACLAYER_API bool OpenProgressDialog(CountedText255 message);
/// Fills that part of the bar, from 0 to 1, and lets the dialog handle its events. False once the user has
/// cancelled.
MACLAYER_API bool UpdateProgressDialog(double fraction);
MACLAYER_API void CloseProgressDialog();

}  // namespace mac
