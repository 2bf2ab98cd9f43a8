// The painter's pictures and bit copies.
#include <algorithm>

#include "core/saturated.h"
#include "graphics/gdi/blending.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/host_picture_data.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/pictures/picture.h"
#include "host/engine/engine.h"
#include "metafile/player.h"

namespace oldpack {
namespace {

// Draws pictures and copies bits between painters. DrawPicture finds the picture's metafile, has
// GetPictureRects turn draw mode and scale into device rectangles, and hands them to a
// MetafilePlayer, which plays the metafile once or as tiles, directly or by way of a bitmap in
// memory. Host pictures branch off early and are drawn by the engine instead. CopyBits works on
// two painters and turns the transfer mode into a raster operation; a mode that has none, other
// than blending, copies nothing.
std::optional<DWORD> RasterOperationOf(TransferMode mode) {
    switch (mode) {
        case TransferMode::kCopy: return SRCCOPY;
        case TransferMode::kOr: return SRCPAINT;
        case TransferMode::kXor: return SRCINVERT;
        case TransferMode::kErase: return SRCERASE;
        case TransferMode::kNotCopy: return NOTSRCCOPY;
        case TransferMode::kOrNot: return MERGEPAINT;
        case TransferMode::kNor: return NOTSRCERASE;
        case TransferMode::kAnd: return SRCAND;
        default: return std::nullopt;
    }
}

PictureDrawMode DrawModeOf(const VPicture& picture) {
    const PictureDrawMode mode = picture.GetDrawMode();
    // Pictures may carry modes outside this range, which are treated as kTopLeft. The test relies
    // on the order of the enumeration, as does the clipping in DrawPicture.
    return mode >= PictureDrawMode::kTopLeft && mode <= PictureDrawMode::kFitCentered
               ? mode
               : PictureDrawMode::kTopLeft;
}

/// The picture's place in painter units: its corner as `scale` moves it, its size not yet enlarged.
VRect PlacePicture(VExtent own, const VRect& frame, PictureDrawMode mode, double scale) {
    VExtent size = mode == PictureDrawMode::kStretch ? frame.Size() : own;
    bool center_x = mode == PictureDrawMode::kCentered;
    bool center_y = center_x;
    if (mode == PictureDrawMode::kFit || mode == PictureDrawMode::kFitCentered) {
        // An empty picture has no ratio to its frame, and dividing by its size would fail.
        if (own.width <= 0 || own.height <= 0) return {frame.Position(), {}};
        const float ratio_x = static_cast<float>(frame.width) / own.width;
        const float ratio_y = static_cast<float>(frame.height) / own.height;
        // The smaller ratio makes both sides fit. A 200 by 100 picture in a 100 by 100 frame has
        // ratios 0.5 and 1, so it becomes 100 by 50, and room is left above and below; only that
        // direction can be centred.
        const float ratio = std::min(ratio_x, ratio_y);
        size = {TruncateToPixel(own.width * ratio), TruncateToPixel(own.height * ratio)};
        (ratio_y <= ratio_x ? center_x : center_y) = mode == PictureDrawMode::kFitCentered;
    }
    const auto margin = [&](int32_t room, int32_t length) {
        // The margin is scaled here because the caller enlarges sizes but not positions. With 50
        // units of spare room and a scale of 2, the margin is 25 * 2 = 50, which centres the
        // doubled picture in the doubled frame.
        return TruncateToPixel(HalfOf(SubtractPixels(room, length)) * scale);
    };
    return VRect::Signed(frame.left, frame.top, size.width, size.height)
        .MovedBy({center_x ? margin(frame.width, size.width) : 0,
                  center_y ? margin(frame.height, size.height) : 0});
}

// The casts are unchecked, so the kind a picture reports must match its class. Null tells
// DrawPicture that there is nothing to play.
HENHMETAFILE MetafileOf(const VImageData& data) {
    switch (data.GetImageKind()) {
        case ImageKind::kEmf: return static_cast<const VEmfData&>(data).GetHandle();
        case ImageKind::kPict: return static_cast<const VPictData&>(data).GetCachedMetafile().GetHandle();
        default: return nullptr;
    }
}

/// The size of so many tiles as are drawn at a time.
VExtent JoinTiles(VExtent tile, VExtent shown) {
    constexpr int32_t kEnough = 512;
    constexpr int32_t kLongest = 4096;
    // A tile this long is left single, as joining would only make its bitmap larger.
    if (std::max(tile.width, tile.height) > kLongest) return tile;
    const auto join = [&](int32_t length, int32_t room) {
        // Gives a whole number of tiles, at least one: a tile of 100 in a room of 800 gives 512 /
        // 100 = 5 tiles, or 500 pixels, and a tile of 600 stays 600. The length must not be zero.
        return length * std::max(std::min(room, kEnough) / length, 1);
    };
    return {join(tile.width, shown.width), join(tile.height, shown.height)};
}

/// Plays one metafile on one device, in device pixels.
struct MetafilePlayer {
    HDC dc;
    HENHMETAFILE metafile;
    bool transparent;
    bool avoid_flicker;

    void Play(HDC target, const VRect& rect) const { ::metafile::Play(target, metafile, rect.ToRECT()); }

    /// Draws the picture at `rect` on white; false when there is no bitmap to draw on.
    bool Render(const MemoryDC& sheet, VExtent size, const VRect& rect) const {
        if (!sheet.GetBitmap()) return false;
        ::SetStretchBltMode(sheet.Get(), COLORONCOLOR);
        ::PatBlt(sheet.Get(), 0, 0, size.width, size.height, WHITENESS);
        Play(sheet.Get(), rect);
        return true;
    }

    void Copy(const MemoryDC& sheet, const VRect& destination) const {
        if (transparent) return TransparentCopy(dc, destination, sheet.Get(), {}, avoid_flicker);
        // Source and destination have the same size, so nothing is stretched here.
        BlitRect(dc, destination, sheet.Get(), {{}, destination.Size()}, SRCCOPY);
    }

    void DrawOnce(const VRect& rect, VRect shown) const {
        if (shown.Intersect(rect).IsEmpty()) return;
        if (!transparent) return Play(dc, rect);
        // The sheet covers what shows rather than the whole picture, which may be enlarged far
        // beyond the device. The picture is shifted to match: with its left edge at 100 and the
        // visible part starting at 150, it is played at -50.
        const MemoryDC sheet(dc, shown.Size());
        if (Render(sheet, shown.Size(), rect.MovedBy(-shown.Position()))) {
            Copy(sheet, shown);
        } else {
            // Without a bitmap the picture still appears, but its white is not left out.
            Play(dc, rect);
        }
    }

    /// Fills the sheet, whose size is a multiple of the tile's, with copies of the tile in its corner.
    static void RepeatTile(const MemoryDC& sheet, VExtent size, VExtent tile) {
        // Each pass doubles what is filled, so few copies are needed: a tile of 100 in a sheet of
        // 500 grows to 200, 400 and then, with the last part cut to 100, to 500.
        for (int32_t done = tile.width; done < size.width; done *= 2) {
            const VExtent part = {std::min(done, size.width - done), tile.height};
            BlitRect(sheet.Get(), {{done, 0}, part}, sheet.Get(), {{}, part}, SRCCOPY);
        }
        // The top row is complete by now, so whole rows are copied downwards.
        for (int32_t done = tile.height; done < size.height; done *= 2) {
            const VExtent part = {size.width, std::min(done, size.height - done)};
            BlitRect(sheet.Get(), {{0, done}, part}, sheet.Get(), {{}, part}, SRCCOPY);
        }
    }

    /// `shown` lies right of and below the corner of `first`.
    void DrawTiles(const VRect& first, const VRect& shown) const {
        if (shown.IsEmpty()) return;
        // A tile may be of any size: one that is larger than what shows is not rendered whole, and very small
        // ones are drawn many at a time.
        const bool is_small = int64_t{first.width} * first.height <= int64_t{shown.width} * shown.height;
        // A large tile gets a sheet of one pixel, which is never drawn on; DrawOnce makes its own
        // for the visible part.
        const VExtent joined = is_small ? JoinTiles(first.Size(), shown.Size()) : VExtent{1, 1};
        const MemoryDC sheet(dc, joined);
        const bool rendered = is_small && Render(sheet, joined, {{}, first.Size()});
        if (rendered) RepeatTile(sheet, joined, first.Size());
        const VExtent size = rendered ? joined : first.Size();
        // Starts at the last tile edge at or before the visible part: with the first tile at 10, a
        // width of 100 and the visible part from 250, 240 % 100 = 40 gives 210. Were the visible
        // part to begin before the first tile, the remainder would be negative and the start too
        // far right.
        const int64_t left = shown.left - (int64_t{shown.left} - first.left) % first.width;
        const int64_t top = shown.top - (int64_t{shown.top} - first.top) % first.height;
        // Counting in 64 bits keeps the last step from overflowing near the end of the coordinate
        // range.
        for (int64_t x = left; x < shown.Right(); x += size.width) {
            for (int64_t y = top; y < shown.Bottom(); y += size.height) {
                const VRect tile({Saturated(x), Saturated(y)}, size);
                if (rendered) {
                    // The sheet is copied whole even where it reaches past the visible part; the
                    // clip set by DrawPicture cuts it off.
                    Copy(sheet, tile);
                } else {
                    DrawOnce(tile, shown);
                }
            }
        }
    }
};

}  // namespace

PictureRects VPainter::GetPictureRects(const VPicture& picture, double scale) const {
    const ScaleFactors factors = transform_.Factors();
    const auto to_device = [&](const VRect& rect) {
        const VPoint corner = transform_.MapPoint(rect.Position());
        // The scale enlarges the size from the mapped corner and leaves the corner in place.
        return RECT{corner.x, corner.y, TruncateToPixel(corner.x + rect.width * factors.x * scale),
                    TruncateToPixel(corner.y + rect.height * factors.y * scale)};
    };
    const VImageData* data = picture.GetData();
    const VRect place =
        data ? PlacePicture(data->GetSize(), picture.Bounds(), DrawModeOf(picture), scale) : VRect();
    return {.draw = to_device(place), .frame = to_device(picture.Bounds())};
}

void VPainter::DrawPicture(const VPicture& picture, double scale) {
    const VImageData* data = picture.GetData();
    if (!data) return;
    if (data->GetImageKind() == ImageKind::kHostPicture) return DrawHostPicture(picture, scale);
    const MetafilePlayer player = {.dc = dc_,
                                   .metafile = MetafileOf(*data),
                                   .transparent = picture.GetDrawOption() == PictureDrawOption::kTransparent,
                                   .avoid_flicker = !IsBuffered() && !IsPrinter() && !IsPictureRecorder()};
    const PictureRects rects = GetPictureRects(picture, scale);
    // Covers kinds without a metafile, and sizes that shrink to nothing; the tile arithmetic
    // divides by the width and height.
    if (!player.metafile || ::IsRectEmpty(&rects.draw)) return;

    const StClip clip(*this);
    const PictureDrawMode mode = DrawModeOf(picture);
    // Only modes up to kTiled are held to the frame; later ones are limited by the clip already in
    // force.
    if (mode <= PictureDrawMode::kTiled) Clip(rects.frame, ClipMode::kIntersect);
    const StMonochromeColors colors(dc_, kBlackRGB, kWhiteRGB);
    if (mode == PictureDrawMode::kTiled) {
        // A tiled picture gets no margin, so it shares its corner with the frame. Cutting to the
        // frame thus gives DrawTiles a visible part that starts at or after the first tile.
        player.DrawTiles(VRect(rects.draw), GetDeviceClipBounds().Intersect(VRect(rects.frame)));
    } else {
        player.DrawOnce(VRect(rects.draw), GetDeviceClipBounds());
    }
}

// The host takes a printer's rectangle in painter units, and scales it itself.
void VPainter::DrawHostPicture(const VPicture& picture, double scale) {
    VRect rect = picture.Bounds();
    rect.SetSize(TruncateToPixel(rect.width * scale), TruncateToPixel(rect.height * scale));
    const StClip clip(*this, rect);
    const VPoint origin = transform_.Origin();
    const ScaleFactors device = IsPrinter() ? transform_.Scale() : ScaleFactors();
    // On a printer the origin is brought back to painter units, since the host will scale the
    // result: an origin of 300 pixels at a scale of 3 moves the rectangle by 100.
    rect.MoveBy(TruncateToPixel(origin.x / device.x), TruncateToPixel(origin.y / device.y));
    // The engine draws on the device context itself and may leave other settings there, so the
    // next drawing has to write them again.
    draw_mode_ = DrawMode::kNone;
    // The host has more modes than the painter.
    gEngine->DrawPicture(static_cast<const CKIT_VPictureData&>(*picture.GetData()).GetHandle(), dc_, rect,
                         static_cast<int32_t>(picture.GetDrawMode()),
                         static_cast<int16_t>(picture.GetDrawOption()), IsPrinter());
}

void VPainter::CopyBits(const VRect& source, VPainter& target, const VRect& destination, TransferMode mode) {
    // Both rectangles are moved by their own painter's origin and are not zoomed or scaled.
    const VRect from = source.MovedBy(transform_.Origin());
    const VRect to = destination.MovedBy(target.transform_.Origin());
    // The colours come from this painter, the source, but are set on the target's device. The
    // blend alpha below is the source's too.
    const StMonochromeColors colors(target.dc_, ink_.copy_fore_color, ink_.copy_back_color);
    FlushGDI();
    if (mode == TransferMode::kBlend) {
        BlendBits(target.dc_, to, dc_, from, blend_alpha_);
    } else if (const std::optional<DWORD> operation = RasterOperationOf(mode)) {
        BlitRect(target.dc_, to, dc_, from, *operation);
    }
    FlushGDI();
}

}  // namespace oldpack
