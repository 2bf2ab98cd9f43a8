#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "abi/win32.h"
#include "graphics/geometry/rect.h"

namespace oldpack {

/// How lines and fills meet what is already drawn.
enum class PenMode : int16_t {
    kCopy = 0,
    kCombine = 1,      ///< white leaves the destination as it is
    kInvert = 2,       ///< black inverts the destination; drawing twice restores it
    kTransparent = 8,  ///< the same as `kCombine`
};

enum class TextMode : int16_t {
    kOpaque = 0,  ///< on the back colour
    kTransparent = 1,
};

enum class ClipMode : uint8_t { kReplace, kIntersect };

/// What becomes of an off-screen buffer once it has been copied to its window.
enum class AfterFlush : uint8_t { kEndBuffer, kKeepBuffer };

/// How `CopyBits` joins the source s with the destination d.
enum class TransferMode : int32_t {
    kCopy = 0,     ///< s
    kOr = 1,       ///< d OR s
    kXor = 2,      ///< d XOR s
    kErase = 3,    ///< s AND NOT d
    kNotCopy = 4,  ///< NOT s
    kOrNot = 5,    ///< d OR NOT s
    kNor = 7,      ///< NOT (d OR s)
    kAnd = 9,      ///< d AND s
    kBlend = 10,   ///< s over d, with the source painter's blend alpha
};

/// A place between pixels, in painter units.
struct TextPosition {
    double x = 0;
    double y = 0;
};

/// A text in lines, measured in the units of the painter that broke it. It has the same lines wherever it is
/// drawn.
struct TextBlock {
    struct Line {
        std::wstring text;
        int32_t width;
    };

    bool wrapped = false;
    int32_t line_height = 0;
    int32_t ascent = 0;
    std::vector<Line> lines = {};
};

/// Where a picture lands, in device pixels.
struct PictureRects {
    RECT draw;
    RECT frame;
};

/// Something that paints itself straight into a device context; see `VPainter::DrawView`.
class IDeviceDrawable {
public:
    virtual void PrepareToDraw(int32_t value) = 0;
    virtual void DrawInDevice(HDC dc, const VRect& device_rect, bool printing) = 0;

protected:
    ~IDeviceDrawable() = default;
};

}  // namespace oldpack
