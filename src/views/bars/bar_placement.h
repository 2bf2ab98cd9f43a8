#pragma once

#include <cstdint>
#include <functional>

#include "abi/four_cc.h"
#include "views/bars/dock_side.h"

namespace oldpack {

class VResourceFile_rw;
class VResourceReader;

inline constexpr OSType kBarType = FourCC("XBAR");

/// How the resource of a bar of any kind begins.
struct [[gnu::packed]] VBarPlacement {
    static constexpr uint8_t kShown = 0x80;
    static constexpr uint8_t kMovable = 0x20;
    static constexpr uint8_t kOwnRow = 0x10;

    void SetShown(bool shown) { flags = (flags & ~kShown) | (shown ? kShown : 0); }

    DockSide side;
    uint8_t flags;
    int32_t left;
    int32_t top;
};
static_assert(sizeof(VBarPlacement) == 10);

/// A side that does not exist becomes the top.
[[nodiscard]] VBarPlacement ReadBarPlacement(VResourceReader& resource);
/// Does nothing without the resource.
void ChangeBarPlacement(VResourceFile_rw& file, OSType type, int16_t id,
                        const std::function<void(VBarPlacement&)>& change);

}  // namespace oldpack
