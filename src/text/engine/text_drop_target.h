#pragma once

#include "text/engine/text_host.h"

namespace oldpack {

/// Wraps the text services' own drop target. While `window` lacks the keyboard focus, what falls on it comes
/// from elsewhere: it is always copied, and its text is offered to the listener first.
[[nodiscard]] ComPtr<IDropTarget> MakeTextDropTarget(ComPtr<IDropTarget> wrapped, HWND window,
                                                     ITextHostListener& listener);

}  // namespace oldpack
