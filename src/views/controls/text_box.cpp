#include "views/controls/text_box.h"

#include "graphics/painter/painter.h"
#include "views/controls/control_resource.h"

namespace oldpack {
namespace {

constexpr size_t kResourceSize = 24;
constexpr int32_t kLeftMargin = 5;
constexpr int32_t kBaselineFromBottom = 3;

}  // namespace

VTextBox::VTextBox(VView* parent, const VControlSource& source) : VControl(parent) {
    const auto resource = BindToSource(*this, source, FourCC("XTXT"), kResourceSize, kBoundsWithoutResource);
    if (!resource) return;

    SetBounds(resource->GetBounds(), RedrawMode::kInvalidate);
    resource->Skip(sizeof(uint16_t));
    column_width_ = resource->U16();
}

void VTextBox::CopyFrom(const VFrame& model) {
    VControl::CopyFrom(model);
    column_width_ = static_cast<const VTextBox&>(model).column_width_;
}

void VTextBox::Draw(VPainter& painter) {
    DrawPart(painter, LookPart::kBackground);
    DrawPart(painter, LookPart::kSunkenBorder);
    if (IsFlat() || !GetCommand()) return;

    painter.SetTextColor(IsEnabled() ? LookColor::kWindowText : LookColor::kGrayText);
    painter.SetLookFont(LookFont::kMenu);
    const std::wstring text = GetCommand()->GetValueText();
    double x = kLeftMargin;
    for (std::wstring_view rest = text; !rest.empty(); x += column_width_) {
        const std::wstring_view column = rest.substr(0, rest.find(L'\t'));
        painter.MoveTo(x, GetHeight() - kBaselineFromBottom);
        painter.DrawString(column);
        rest.remove_prefix(std::min(column.size() + 1, rest.size()));
    }
}

}  // namespace oldpack
