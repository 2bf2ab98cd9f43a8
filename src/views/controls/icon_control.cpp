/*
 * Shows one of several icons, picked by the value of the bound command, with an optional title.
 * The constructor reads a table of values and icon numbers from the resource and sizes the control
 * to its content. Measuring and drawing both get the icon from CurrentIcon, which looks the value
 * up each time but keeps the loaded icon until the number changes.
 */
#include "views/controls/icon_control.h"

#include <algorithm>

#include "core/value.h"
#include "graphics/painter/painter.h"
#include "values/strings/string.h"
#include "views/controls/control_resource.h"

namespace oldpack {
namespace {

constexpr size_t kResourceSize = 56;
constexpr size_t kTitleFieldSize = 30;
constexpr int32_t kPadding = 4;
constexpr int32_t kTitlePadding = 16;
constexpr int32_t kEmptySide = 16;

int32_t FitSide(int32_t content, int32_t minimum) {
    const int32_t side = std::max(content, minimum);
    // Only a side with neither content nor a minimum gets kEmptySide: 36 and 20 give 36, while 0
    // and 0 give 16.
    return side != 0 ? side : kEmptySide;
}

}  // namespace

VIconControl::VIconControl(VView* parent, const VControlSource& source)
    : VControl(parent), file_(source.file) {
    const auto resource = BindToSource(*this, source, FourCC("XICO"), kResourceSize, kBoundsWithoutResource);
    if (!resource) return;

    resource->Skip(sizeof(uint16_t));
    const std::wstring title = file_->ResolveStringRef(resource->Bytes(kTitleFieldSize));
    if (!title.empty()) SetTitle(title);
    resource->Skip(sizeof(uint16_t));
    entries_.resize(resource->RecordCount(sizeof(Entry)));
    // Braces evaluate from left to right, so the value is read before the icon's number, as they
    // are stored.
    for (Entry& entry : entries_) entry = {resource->I16(), resource->I16()};

    const VRect& least = resource->GetBounds();
    // Measured last, because it needs the command, the title and the entries. The size fits the
    // icon of the value at this moment; a later icon does not resize the control.
    const VExtent content = MeasureContent(source.painter);
    SetBounds(
        {least.Position(), {FitSide(content.width, least.width), FitSide(content.height, least.height)}},
        RedrawMode::kInvalidate);
}

VExtent VIconControl::MeasureContent(VPainter& painter) {
    VExtent size = {};
    if (const VIcon* icon = CurrentIcon()) size = {icon->Width() + kPadding, icon->Height() + kPadding};
    painter.SetLookFont(LookFont::kControl);
    // An icon 32 wide and a title 50 wide make 32 + 4 + 50 + 16 = 102.
    if (GetTitle()) size.width += static_cast<int32_t>(painter.GetStringWidth(*GetTitle())) + kTitlePadding;
    size.height = std::max(size.height, painter.GetLineHeight() + kPadding);
    return size;
}

void VIconControl::CopyFrom(const VFrame& model) {
    VControl::CopyFrom(model);
    const auto& control = static_cast<const VIconControl&>(model);
    // The loaded icon is not copied, as each control owns its own; the copy loads one when it
    // first needs it. The file is shared and must outlive both.
    entries_ = control.entries_;
    file_ = control.file_;
}

int16_t VIconControl::CurrentIconID() const {
    const VValue* value = GetCommand() ? GetCommand()->GetValue() : nullptr;
    if (!value) return 0;
    // If a value is listed twice, the first entry counts.
    const auto entry = std::ranges::find(entries_, value->GetWord(), &Entry::value);
    return entry != entries_.end() ? entry->icon_id : int16_t{0};
}

VIcon* VIconControl::CurrentIcon() {
    // Both start out empty, with number 0 and no icon, so a value without an entry loads nothing.
    if (const int16_t id = CurrentIconID(); id != icon_id_) {
        icon_id_ = id;
        icon_ = id != 0 ? std::make_unique<VIcon>(file_, id) : nullptr;
    }
    return icon_.get();
}

void VIconControl::Draw(VPainter& painter) {
    const LookState state = IsFlat() ? LookState::kNormal : GetValueState();
    DrawPartInRect(painter, LookPart::kBackground, state, GetLocalBounds(), IsFlat() ? nullptr : GetTitle());
    if (!IsFlat()) DrawPart(painter, LookPart::kSunkenBorder);
    VIcon* icon = CurrentIcon();
    if (!icon) return;

    const bool centred = !GetTitle() && !IsFlat();
    // In a control 60 wide, a lone icon of 32 stands at 14. Beside a title or in a flat control it
    // stands at 0, and the label begins at 36.
    icon->SetPosition(centred ? (GetWidth() - icon->Width()) / 2 : 0, (GetHeight() - icon->Height()) / 2);
    if (state == LookState::kMixed) painter.DrawIconEmbossed(*icon);
    painter.DrawIcon(*icon, state == LookState::kDisabled ? IconMode::kGrayed : IconMode::kNormal);
    if (!GetTitle()) return;
    const int32_t left = icon->Width() + kPadding;
    painter.DrawPart(LookPart::kButtonLabel, state, {left, 0, GetWidth() - left, GetHeight()}, GetTitle());
}

}  // namespace oldpack
