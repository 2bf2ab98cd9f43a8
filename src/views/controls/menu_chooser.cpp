/*
 * Draws a button with an optional icon and a sample of its command's value, and opens a menu when
 * it is pressed. Derived classes supply the sample through DrawSample and the menu through
 * MakeMenu. Draw and MouseDown check for a command before they reach either, so those need not
 * check again.
 */
#include "views/controls/menu_chooser.h"

#include "graphics/painter/painter.h"
#include "views/controls/control_resource.h"
#include "views/frames/screen_places.h"
#include "views/menus/menu.h"

namespace oldpack {
namespace {

constexpr size_t kResourceSize = 26;
constexpr VRect kSquareBounds(0, 0, 20, 20);
constexpr int32_t kIconMargin = 2;
constexpr int32_t kSampleMargin = 3;

}  // namespace

VMenuChooser::VMenuChooser(VView* parent, const VControlSource& source) : VControl(parent) {
    const auto resource = BindToSource(*this, source, FourCC("XCCH"), kResourceSize, kSquareBounds);
    if (!resource) return;

    VRect bounds = resource->GetBounds();
    resource->Skip(sizeof(uint16_t));
    if (const int16_t icon_id = resource->I16()) {
        icon_.emplace(source.file, icon_id);
        // An icon 16 wide and 16 high gives a width of 2 * (16 + 3) = 38 where the resource has
        // none. The height comes from the icon in either case: 16 + 2 * 2 = 20.
        if (bounds.width == 0) bounds.width = 2 * (icon_->Width() + kSampleMargin);
        bounds.height = icon_->Height() + 2 * kIconMargin;
    }
    menu_file_ = source.file;
    // Read whether or not there is an icon, as this number follows the icon's in the resource.
    menu_id_ = resource->I16();
    SetBounds(bounds, RedrawMode::kInvalidate);
}

void VMenuChooser::CopyFrom(const VFrame& model) {
    VControl::CopyFrom(model);
    const auto& chooser = static_cast<const VMenuChooser&>(model);
    // The copy gets an icon object of its own, because Draw moves the icon.
    if (chooser.icon_) icon_.emplace(*chooser.icon_);
    menu_file_ = chooser.menu_file_;
    menu_id_ = chooser.menu_id_;
}

void VMenuChooser::Draw(VPainter& painter) {
    DrawPart(painter, LookPart::kPushButton);
    if (!GetCommand()) return;
    VRect sample = GetLocalBounds().InsetBy(kSampleMargin, kSampleMargin);
    if (!icon_) return DrawSampleOrChecker(painter, sample);

    icon_->SetPosition(kIconMargin, kIconMargin);
    painter.DrawIcon(*icon_, IsEnabled() ? IconMode::kNormal : IconMode::kGrayed);
    // The left edge moves past the icon and the width shrinks by as much, so the right edge stays
    // in place.
    sample.left += icon_->Bounds().Right();
    sample.width -= icon_->Bounds().Right();
    DrawSampleOrChecker(painter, sample);
    // Comes after the sample, which would otherwise paint over the border.
    painter.DrawPart(LookPart::kSunkenBorder, LookState::kNormal, sample);
}

void VMenuChooser::DrawSampleOrChecker(VPainter& painter, const VRect& rect) {
    if (GetCommand()->IsValueNull()) {
        painter.PaintCheckerRect(rect);
    } else {
        DrawSample(painter, rect);
    }
}

void VMenuChooser::DrawSampleText(VPainter& painter, const VRect& rect, const VStringView& text) {
    painter.SetLookFont(LookFont::kField);
    painter.SetTextColor(LookColor::kBlack);
    painter.DrawTextBox(text, HorizontalAlign::kLeft, VerticalAlign::kCenter, rect, TextFit::kWrap);
}

bool VMenuChooser::MouseDown(VClic&) {
    // The press counts as handled even when it opens nothing.
    if (!GetCommand() || !IsEnabled()) return true;
    DismissHelpTag();
    // The menu is made anew for each press and lives until tracking ends.
    if (const std::unique_ptr<VMenu> menu = MakeMenu()) {
        const VRect place = ToScreen(*this, GetLocalBounds());
        menu->TrackPopup({place.left, place.Bottom()});
    }
    return true;
}

}  // namespace oldpack
