#include "maclayer/color_icons.h"

#include <cstring>

#include "abi/color_icon.h"

namespace mac {
namespace {

BitMapRecord<uint64_t> Widen(BitMapRecord<uint32_t> map) {
    return {0, map.row_bytes, map.bounds};
}

}  // namespace

void WidenColorIcon(Handle icon) {
    StoredColorIconHeader stored;
    const uint32_t size = GetHandleSize(icon);
    if (size < sizeof stored) return;
    std::memcpy(&stored, *icon, sizeof stored);
    const WideColorIconHeader wide = {Widen(stored.pixels), stored.format,       0, stored.reserved,
                                      Widen(stored.mask),   Widen(stored.image), 0};

    const uint32_t body_size = size - sizeof stored;
    UnlockHandle(icon);
    if (!SetHandleSize(icon, sizeof wide + body_size)) return;
    std::memmove(*icon + sizeof wide, *icon + sizeof stored, body_size);
    std::memcpy(*icon, &wide, sizeof wide);
}

}  // namespace mac
