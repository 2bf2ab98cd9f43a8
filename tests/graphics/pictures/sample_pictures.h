/*
 * Paints one flag as an enhanced metafile or as a PICT, so that tests can compare the formats by
 * the same content.
 */
#pragma once

#include "graphics/painter/picture_recorder.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/pict_data.h"
#include "support/canvas.h"

namespace oldpack {

using Bytes = std::vector<uint8_t>;

// The bytes are copied while the lock is still held, so the result stays valid after it.
inline Bytes BytesOf(VHandle handle) {
    const VHandleLock lock(handle);
    return {lock.Bytes().begin(), lock.Bytes().end()};
}

/// Red on the left half, white on the right, with a black bottom row.
inline void PaintFlag(VPainter& painter, VExtent size) {
    painter.EraseRect({{}, size});
    painter.SetFillColorRGB(kRedRGB);
    painter.PaintRect({0, 0, size.width / 2, size.height});
    // Drawn last, because it crosses the red half. With a width of 9, red fills 4 columns.
    painter.DrawLine(0, size.height - 1, size.width - 1, size.height - 1);
}

inline std::unique_ptr<VEmfData> FlagMetafile(VExtent size) {
    VPictureRecorder recorder(nullptr, {{}, size});
    PaintFlag(recorder, size);
    return recorder.GetPictureData();
}

inline std::unique_ptr<VPictData> FlagPict(VExtent size, int16_t depth = 32) {
    VOffscreenPainter painter(size.width, size.height, depth);
    PaintFlag(painter, size);
    return painter.GetPICTData();
}

}  // namespace oldpack
