// A locator's two look-ups for those who seek a text editor: any other frame answers null.
#pragma once

#include "text/frame_text_edit.h"
#include "views/dragging/dragger.h"

namespace oldpack {

[[nodiscard]] inline VFrameTextEdit* FindTextEdit(VDropFrameLocator& locator, HWND window,
                                                  const VPoint& point) {
    return dynamic_cast<VFrameTextEdit*>(locator.FindFrame(window, point));
}

[[nodiscard]] inline VFrameTextEdit* FindDropTextEdit(VDropFrameLocator& locator, VDragDropDragger& drag,
                                                      HWND window, const VPoint& point) {
    return dynamic_cast<VFrameTextEdit*>(locator.FindDropFrame(drag, window, point));
}

}  // namespace oldpack
