#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <type_traits>
#include <vector>

#include "abi/win32.h"

namespace devhost {

/// The bytes of a picture, made ready to draw. The host understands enhanced metafiles, BMP files and PICT
/// pictures of pixels; anything else has no size and draws nothing.
class Rendering {
public:
    explicit Rendering(std::span<const uint8_t> bytes);

    /// The picture's size in pixels of the screen.
    SIZE Size() const { return size_; }

    /// Fills `frame` in one of the plug-in's draw modes; `zoom` is the device's pixels for one of the screen.
    /// With `transparent`, white leaves the device as it is.
    void Draw(HDC dc, const RECT& frame, int32_t mode, double zoom, bool transparent) const;

    /// A new metafile in one of two formats, which the caller owns. Null for a picture that the host doesn't
    /// understand.
    HENHMETAFILE NewEnhancedMetafile() const;
    HMETAFILE NewWindowsMetafile() const;

private:
    struct MetafileDeleter {
        void operator()(HENHMETAFILE metafile) const { ::DeleteEnhMetaFile(metafile); }
    };

    template <class Drawing>
    void Record(const RECT& frame, Drawing draw);
    void Adopt(std::span<const uint8_t> metafile);
    void RecordBitmap(std::span<const uint8_t> file);
    void Play(HDC dc, const RECT& place, bool transparent) const;

    std::unique_ptr<std::remove_pointer_t<HENHMETAFILE>, MetafileDeleter> metafile_;
    SIZE size_ = {};
};

/// The bytes of the metafile, as a file would hold them.
[[nodiscard]] std::vector<uint8_t> BitsOfMetafile(HENHMETAFILE metafile);

}  // namespace devhost
