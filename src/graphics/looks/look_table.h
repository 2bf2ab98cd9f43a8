#pragma once

#include <optional>

#include "core/color_components.h"
#include "graphics/looks/look_handler.h"

namespace oldpack {

/// Make and delete one handler for each look kind; for `InitGraphics` and `TermGraphics`.
void CreateLookHandlers();
void DeleteLookHandlers();

/// A kind outside `kMac` to `kPrint` gives the system look. Only while graphics are started.
VLookHandler& LookHandlerForKind(LookKind kind);

/// The look that the host reports for its interface, asked anew at every call. Null while graphics are
/// not started.
VLookHandler* GetCurrentLookHandler();

/// Through the current look; without one, only the fixed colours are defined.
ColorRef GetLookColor(LookColor index);

inline VColorComponents SplitLookColor(LookColor index) {
    return SplitRGB(GetLookColor(index));
}

/// Through the current look; nothing without one.
std::optional<LookFontInfo> GetLookFont(HDC dc, LookFont kind);

}  // namespace oldpack
