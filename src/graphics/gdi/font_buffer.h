#pragma once

#include <array>
#include <compare>
#include <memory>
#include <optional>
#include <string>

#include "graphics/font.h"
#include "graphics/gdi/gdi_objects.h"

namespace oldpack {

/// What tells apart devices on which one font measures differently.
struct DeviceClass {
    int32_t technology = 0;
    int32_t dpi_y = 0;
    bool metafile = false;

    static DeviceClass Of(HDC dc);
    auto operator<=>(const DeviceClass&) const = default;
};

struct FontDescription {
    int32_t height;      ///< of the characters, in device pixels
    int32_t escapement;  ///< in tenths of a degree
    FontStyle style;
    DeviceClass device;
    std::wstring name;

    auto operator<=>(const FontDescription&) const = default;
};

/// A GDI font with what has been measured of it, shared by all painters that ask for the same.
class VFontBuffer {
public:
    explicit VFontBuffer(const FontDescription& description);

    static std::shared_ptr<VFontBuffer> Get(const FontDescription& description);
    static void ClearCache();

    HFONT GetHandle() const { return font_.get(); }
    bool IsSymbolFont() const { return symbol_; }
    /// The same font without its angle.
    std::shared_ptr<VFontBuffer> Upright() const;

    /// Both measure in `dc`, into which the font must be selected, and keep the result.
    const TEXTMETRICW& GetMetrics(HDC dc);
    int32_t GetCharWidth(wchar_t unit, HDC dc);

private:
    static constexpr size_t kPageSize = 256;
    static constexpr int32_t kNotMeasured = -1;
    using WidthPage = std::array<int32_t, kPageSize>;

    FontDescription description_;
    OwnedGdiObject<HFONT> font_;
    bool symbol_ = false;
    std::optional<TEXTMETRICW> metrics_;
    std::array<std::unique_ptr<WidthPage>, kPageSize> widths_;
};

}  // namespace oldpack
