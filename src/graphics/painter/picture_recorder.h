#pragma once

#include <memory>

#include "graphics/painter/painter.h"

namespace oldpack {

class VEmfData;

/// Records what is drawn as an enhanced metafile.
class VPictureRecorder : public VPainter {
public:
    /// Draws on `dc` and records nothing, but passes for a recorder.
    explicit VPictureRecorder(HDC dc);
    /// Records `bounds`, whose pixels have the size of `reference`'s. A null `reference` stands for the
    /// current port; `prefer_screen` then takes the screen when that is only the default port.
    VPictureRecorder(HDC reference, const VRect& bounds, bool prefer_screen = false);
    ~VPictureRecorder() override;

    bool IsPictureRecorder() const override { return true; }

    /// Ends the recording and hands the picture over, in one of three forms; null when nothing is being
    /// recorded.
    [[nodiscard]] HENHMETAFILE EndRecording();
    std::unique_ptr<VEmfData> GetPictureData();
    std::unique_ptr<VPicture> GetPicture();

private:
    void BeginRecording(HDC reference, const VRect& bounds);
    /// `EndRecording` with the picture as it was recorded, which takes no memory.
    HENHMETAFILE CloseRecording();

    bool recording_ = false;
    HPALETTE saved_palette_ = nullptr;
};

}  // namespace oldpack
