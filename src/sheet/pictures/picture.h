#pragma once

#include <memory>

#include "graphics/geometry/rect.h"
#include "model/allowed_names.h"
#include "model/cells/range.h"
#include "views/frames/weak_ref.h"
#include "views/grid/line_sizes.h"

namespace oldpack {
class VEngineObject;
class VGridGeometry;
class VImageData;
class VPainter;
class VPicture;
class VValue;
}  // namespace oldpack
class tsTessera;

/// Where a floating picture lies and how it behaves. Lengths are unzoomed pixels.
struct tsPictureSettings {
    static constexpr int32_t kFirstDisplayMode = 1;
    static constexpr int32_t kLastDisplayMode = 8;
    static constexpr int32_t kStandardDisplayMode = 5;

    tsCellPosition anchor;
    PerAxis<double> offset;  ///< From the anchor's top left corner.
    PerAxis<double> size;
    int32_t display_mode = kStandardDisplayMode;  ///< A `PictureDrawMode`.
    bool behind_cells = false;
    bool locked = false;     ///< Against a person, but for the dialog that takes the lock off.
    bool keep_size = false;  ///< When the picture is fetched from its source again.

    /// Places the picture at a rectangle: anchored to the cell under its corner, and with a few pixels inside
    /// the grid.
    void SetFromRect(const VGridGeometry& grid, const VRect& rect, Zoom zoom);

    friend bool operator==(const tsPictureSettings&, const tsPictureSettings&) = default;
};

/// What a picture that is fetched from its source again does to its size, unless that is to be kept.
enum class tsFetchedSize : bool {
    kNatural,  ///< It gets its natural size.
    kAsGiven,  ///< It stays as somebody has made it, until a picture of another natural size comes.
};

/// A picture that floats over the cells, anchored to one of them. It is either given, or fetched from a
/// field or variable of the host: its *source*.
class tsPicture : public VWeakTarget {
public:
    /// A given picture, at its natural size. `data` may be null.
    tsPicture(tsCellPosition anchor, std::unique_ptr<VImageData> data);
    /// A picture that is fetched from `source`. One that gives no picture leaves it without data.
    tsPicture(tsCellPosition anchor, std::unique_ptr<VEngineObject> source, tsAsker chooser,
              const tsAllowedNames& allowed);
    /// Reads what `WriteToStream` has written. The source is not asked yet. Throws `tsLanguageError` for a
    /// newer version or damaged data.
    explicit tsPicture(VStream& stream);
    ~tsPicture();

    void WriteToStream(VStream& stream) const;

    [[nodiscard]] tsPictureSettings& Settings() { return settings_; }
    [[nodiscard]] const tsPictureSettings& Settings() const { return settings_; }
    /// Whether the picture is selected. A locked one never is, so that nothing that is done to the selected
    /// ones changes it.
    [[nodiscard]] bool IsSelected() const { return selected_ && !settings_.locked; }
    void SetSelected(bool selected) { selected_ = selected; }

    /// What the picture shows; null for nothing.
    [[nodiscard]] VImageData* GetPictureData() const;
    [[nodiscard]] VExtent GetNaturalSize() const { return natural_size_; }
    [[nodiscard]] PerAxis<double> GetNaturalLengths() const;

    [[nodiscard]] VEngineObject* GetSource() const { return source_.get(); }
    /// A copy that shows what the source gave last, and has none.
    [[nodiscard]] std::unique_ptr<tsPicture> CopyWithoutSource() const;
    /// Has each of the two pictures show what the other one has shown.
    void ExchangeSource(tsPicture& other);
    /// Fetches the picture from its source, if whoever has chosen that may use it. A method of the host may
    /// delete the picture meanwhile.
    void RefreshFromSource(const tsAllowedNames& allowed, tsFetchedSize size = tsFetchedSize::kNatural);

    /// The place of the picture, in the coordinates of the sheet's content.
    [[nodiscard]] VRect GetRect(const VGridGeometry& grid, Zoom zoom) const;
    /// Raises `last` to the cell under the lower right corner, on each axis where the anchor does not lie
    /// beyond `limit`, which may be null.
    void ExtendExtent(const VGridGeometry& grid, tsCellPosition& last, const tsRange* limit) const;

    /// Draws the picture, or a placeholder when the sheet's settings ask for one.
    void Draw(const tsTessera& sheet, VPainter& painter, Zoom zoom) const;

private:
    void Show(std::unique_ptr<VValue> value);
    void DrawPlaceholder(VPainter& painter, const VRect& rect, bool with_name) const;

    tsPictureSettings settings_;
    std::unique_ptr<VPicture> picture_;
    VExtent natural_size_;
    /// Shared only while it is being asked.
    std::shared_ptr<VEngineObject> source_;
    tsAsker source_chooser_ = tsAsker::kDocument;
    bool selected_ = false;
};
