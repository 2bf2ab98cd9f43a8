/*
 * Keeps a floating picture, its place over the grid and, if it has one, the host source it is
 * fetched from. New data, whether given, read from a stream or fetched, goes through Show, which
 * also notes its natural size. Place and size are held unzoomed from an anchor cell; GetRect turns
 * them into a rectangle, and SetFromRect does the reverse. Draw works from that rectangle and
 * leaves the settings alone.
 */
#include "sheet/pictures/picture.h"

#include "graphics/geometry/units.h"
#include "graphics/graphics.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/pictures/host_picture_data.h"
#include "graphics/pictures/picture.h"
#include "host/engine/engine_object.h"
#include "model/stored_data.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"

namespace {

constexpr int16_t kVersion = 2;
/// How many pixels of a picture stay inside the grid.
constexpr double kPixelsKeptInside = 10;

// Lengths are stored in twips, so that they do not depend on the screen's resolution: 100 pixels
// at 96 dpi become 1500.
void WriteLengths(const PerAxis<double>& pixels, VStream& stream) {
    for (const Axis axis : kBothAxes)
        stream.PutLong(TruncateToPixel(pixels[axis] * kTwipsPerInch / gScreenDpiX));
}

PerAxis<double> ReadLengths(VStream& stream) {
    PerAxis<double> pixels;
    for (const Axis axis : kBothAxes) pixels[axis] = TruncateToPixel(PixelsFromTwips(stream.GetLong()));
    return pixels;
}

double FactorOf(const VGridGeometry& grid, Zoom zoom) {
    return zoom == Zoom::kZoomed ? grid.GetZoomFactor() : 1.0;
}

}  // namespace

// The size can be taken only after Show has set the natural one. Null data gives a size of 0 by 0.
tsPicture::tsPicture(tsCellPosition anchor, std::unique_ptr<VImageData> data) {
    settings_.anchor = anchor;
    Show(std::move(data));
    settings_.size = GetNaturalLengths();
}

tsPicture::tsPicture(tsCellPosition anchor, std::unique_ptr<VEngineObject> source, tsAsker chooser,
                     const tsAllowedNames& allowed)
    : source_(std::move(source)), source_chooser_(chooser) {
    settings_.anchor = anchor;
    RefreshFromSource(allowed);
}

// The order of reading must match WriteToStream step for step. The chooser is not stored, so a
// source that comes from a stream counts as chosen by the document.
tsPicture::tsPicture(VStream& stream) {
    ReadVersion(stream, kVersion);
    for (const Axis axis : kBothAxes) settings_.anchor[axis] = stream.GetLong();
    settings_.size = ReadLengths(stream);
    settings_.display_mode = stream.GetByte();
    // The stream has the flags in this order, which is not the one in which the struct declares
    // them.
    for (bool* flag : {&settings_.behind_cells, &settings_.keep_size, &settings_.locked})
        *flag = stream.GetByte() != 0;
    settings_.offset = ReadLengths(stream);

    const bool has_source = stream.GetLong() != 0;
    // The flag decides how the rest is read, so a failed stream must be noticed before it is used.
    CheckStream(stream);
    if (has_source) {
        source_ = std::make_shared<VEngineObject>(stream);
    } else {
        Show(stream.GetValue());
    }
    CheckStream(stream);
}

tsPicture::~tsPicture() = default;

void tsPicture::WriteToStream(VStream& stream) const {
    stream.PutWord(kVersion);
    for (const Axis axis : kBothAxes) stream.PutLong(settings_.anchor[axis]);
    WriteLengths(settings_.size, stream);
    stream.PutByte(static_cast<uint8_t>(settings_.display_mode));
    for (const bool flag : {settings_.behind_cells, settings_.keep_size, settings_.locked})
        stream.PutByte(flag);
    WriteLengths(settings_.offset, stream);

    // With a source, only the source is written and not the picture it gave last; that appears
    // again after RefreshFromSource. Without either, an empty value fills the place, which Show
    // takes for no picture.
    stream.PutLong(source_ ? 1 : 0);
    if (source_) {
        if (const VError error = source_->SaveToStream(stream)) stream.Fail(error);
    } else if (picture_) {
        WriteValue(*picture_->GetData(), stream);
    } else {
        stream.PutLong(static_cast<int32_t>(ValueKind::kEmpty));
    }
}

// The picture and its source

void tsPicture::Show(std::unique_ptr<VValue> value) {
    picture_.reset();
    const auto* kept = dynamic_cast<const CKIT_VPictureData*>(value.get());
    // A picture field without a handle holds no image and counts as none, just as null or a value
    // of another kind does.
    const bool is_empty_field = kept && !kept->GetHandle();
    if (value && value->GetKind() == ValueKind::kPicture && !is_empty_field)
        picture_ = std::make_unique<VPicture>(
            std::unique_ptr<VImageData>(static_cast<VImageData*>(value.release())));
    // This is kept apart from the picture's own bounds, because Draw overwrites those.
    natural_size_ = picture_ ? picture_->Bounds().Size() : VExtent{};
}

VImageData* tsPicture::GetPictureData() const {
    return picture_ ? picture_->GetData() : nullptr;
}

PerAxis<double> tsPicture::GetNaturalLengths() const {
    return {static_cast<double>(natural_size_.width), static_cast<double>(natural_size_.height)};
}

// Only the anchor and the data come along. The size in the copy's settings was set before there
// was data and stays 0 by 0.
std::unique_ptr<tsPicture> tsPicture::CopyWithoutSource() const {
    auto copy = std::make_unique<tsPicture>(settings_.anchor, nullptr);
    if (picture_) copy->Show(picture_->GetData()->Clone());
    return copy;
}

// The settings stay with each picture, so place and size do not change. The natural size must go
// along with the picture it belongs to.
void tsPicture::ExchangeSource(tsPicture& other) {
    std::swap(source_, other.source_);
    std::swap(source_chooser_, other.source_chooser_);
    std::swap(picture_, other.picture_);
    std::swap(natural_size_, other.natural_size_);
}

void tsPicture::RefreshFromSource(const tsAllowedNames& allowed, tsFetchedSize size) {
    // This reference keeps the source alive while it is asked, even if a host method deletes the
    // picture. No member may be touched afterwards until `self` has been checked.
    const std::shared_ptr<VEngineObject> source = source_;
    if (!source || !allowed.AllowsSource(source_chooser_, *source)) return;
    const VWeakRef<tsPicture> self(this);
    std::unique_ptr<VValue> value = allowed.GetValueOf(source_chooser_, *source);
    if (!self) return;
    const VExtent former_size = natural_size_;
    Show(std::move(value));
    // With kAsGiven, a picture of 100 by 50 that was stretched to 200 by 100 stays so while 100 by
    // 50 comes again; one of 80 by 80 sets the size to 80 by 80. `keep_size` overrules both ways.
    const bool stays = size == tsFetchedSize::kAsGiven && natural_size_ == former_size;
    if (!settings_.keep_size && !stays) settings_.size = GetNaturalLengths();
}

// The place

VRect tsPicture::GetRect(const VGridGeometry& grid, Zoom zoom) const {
    const double factor = FactorOf(grid, zoom);
    VRect rect;
    for (const Axis axis : kBothAxes) {
        // The line's start is already zoomed, but offset and size are not: at a factor of 2, an
        // offset of 10 and a size of 50 become 20 and 100.
        const double start =
            grid.Lines(axis).GetStart(settings_.anchor[axis], zoom) + settings_.offset[axis] * factor;
        rect = WithSpan(rect, axis, TruncateToPixel(start), TruncateToPixel(settings_.size[axis] * factor));
    }
    return rect;
}

void tsPictureSettings::SetFromRect(const VGridGeometry& grid, const VRect& rect, Zoom zoom) {
    const double factor = FactorOf(grid, zoom);
    for (const Axis axis : kBothAxes) {
        const VGridLines& lines = grid.Lines(axis);
        const int32_t line = std::max(lines.LineAtClamped(StartOf(rect, axis), zoom), 1);
        anchor[axis] = line;
        size[axis] = SizeOf(rect, axis) / factor;
        offset[axis] = SubtractPixels(StartOf(rect, axis), lines.GetStart(line, zoom)) / factor;
        // A picture 50 wide may start at -40 at the least, which leaves 10 pixels in the grid.
        if (line == 1) offset[axis] = std::max(offset[axis], kPixelsKeptInside - size[axis]);
        if (line == lines.GetShownCount())
            offset[axis] = std::min(offset[axis], lines.GetSize(line, Zoom::kUnzoomed) - kPixelsKeptInside);
    }
}

void tsPicture::ExtendExtent(const VGridGeometry& grid, tsCellPosition& last, const tsRange* limit) const {
    const VRect rect = GetRect(grid, Zoom::kUnzoomed);
    for (const Axis axis : kBothAxes) {
        // Each axis is judged alone: a picture anchored below the limit can still widen the extent
        // to the right.
        if (limit && settings_.anchor[axis] > limit->Last(axis)) continue;
        last[axis] = std::max(last[axis], grid.Lines(axis).LineAtClamped(EndOf(rect, axis), Zoom::kUnzoomed));
    }
}

// Drawing

void tsPicture::Draw(const tsTessera& sheet, VPainter& painter, Zoom zoom) const {
    // Without data nothing is drawn, not even a placeholder.
    if (!picture_) return;
    const VRect rect = GetRect(sheet, zoom);
    const bool with_name = source_ && sheet.Settings().references_shown;
    // A request for references wins over shown pictures, but only for a picture with a source.
    if (with_name || !sheet.Settings().pictures_shown) return DrawPlaceholder(painter, rect, with_name);

    const StClip clip(painter, rect);
    const auto mode = static_cast<PictureDrawMode>(settings_.display_mode);
    const bool centered = mode == PictureDrawMode::kCentered;
    VRect place = rect;
    // A painter draws a picture of its own size without the zoom, so that size is asked for by stretching.
    const bool at_own_size = centered || (mode == PictureDrawMode::kTopLeft && zoom == Zoom::kZoomed);
    if (at_own_size) {
        // At its own size the picture may leave part of the rectangle uncovered. If it is larger,
        // the clip cuts it off.
        painter.EraseRect(rect);
        const double factor = FactorOf(sheet, zoom);
        for (const Axis axis : kBothAxes) {
            const double natural = Along(natural_size_, axis);
            // With a size of 200, a natural size of 100 and a factor of 2, the shift is 100 and
            // the picture 200 wide, centered in 400.
            const int32_t shift =
                centered ? TruncateToPixel((settings_.size[axis] - natural) * factor / 2) : 0;
            place = WithSpan(place, axis, AddPixels(StartOf(rect, axis), shift),
                             TruncateToPixel(natural * factor));
        }
    }
    // Bounds and mode are set anew for each drawing, since zoom and settings may have changed
    // since the last one.
    picture_->SetBoundsFrom(place);
    picture_->SetDrawMode(at_own_size ? PictureDrawMode::kStretch : mode);
    painter.DrawPicture(*picture_);
}

// `with_name` may be true only if there is a source, whose text is read below.
void tsPicture::DrawPlaceholder(VPainter& painter, const VRect& rect, bool with_name) const {
    painter.SetPenMode(PenMode::kCopy);
    if (with_name) {
        painter.SetFillPattern(Pattern::kSolid);
        painter.SetFillColor(LookColor::kLight);
        painter.PaintRect(rect);
    }
    painter.SetPenSize(1);
    painter.SetPenPattern(Pattern::kSolid);
    painter.SetPenColor(LookColor::kBlack);
    painter.FrameRect(rect);
    painter.DrawLine(rect.left, rect.top, rect.Right() - 1, rect.Bottom() - 1);
    painter.DrawLine(rect.left, rect.Bottom() - 1, rect.Right() - 1, rect.top);
    if (!with_name) return;
    painter.SetLookFont(LookFont::kField);
    painter.SetTextColor(LookColor::kBlack);
    painter.DrawTextBox(source_->GetText(), HorizontalAlign::kCenter, VerticalAlign::kCenter, rect,
                        TextFit::kWrap);
}
