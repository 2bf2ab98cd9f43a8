/*
 * Mixes two colours channel by channel.
 */
#include "graphics/color.h"

namespace oldpack {

ColorRef BlendColors(ColorRef over, ColorRef under, uint8_t alpha, bool keep_white) {
    if (keep_white && (under & kRGBMask) == kWhiteRGB) return over;
    constexpr float kOpaque = UINT8_MAX;
    const auto blend = [&](uint8_t (*channel)(ColorRef)) {
        const float mixed = channel(over) * alpha / kOpaque + channel(under) * ((kOpaque - alpha) / kOpaque);
        // The fraction is cut off: 200 over 100 at alpha 128 gives about 150.2, hence 150.
        return static_cast<uint8_t>(static_cast<int32_t>(mixed));
    };
    return MakeRGB(blend(RedOf), blend(GreenOf), blend(BlueOf));
}

}  // namespace oldpack
