#include "views/controls/check_radio_button.h"

#include <algorithm>

#include "core/value.h"
#include "graphics/painter/painter_guards.h"
#include "views/controls/control_resource.h"
#include "views/controls/press_tracking.h"

namespace oldpack {
namespace {

using command_value::kMixed;
using command_value::kOff;
using command_value::kOn;

constexpr size_t kResourceSize = 55;
constexpr uint8_t kTriStateFlag = 0x80;
constexpr VRect kDefaultBounds(0, 0, 120, 20);
/// For the box or circle in front of the title.
constexpr int32_t kMarkWidth = 24;

// By value: off, on, mixed.
constexpr LookState kPressedStates[] = {LookState::kPressed, LookState::kPressedOn, LookState::kPressedMixed};
constexpr LookState kDisabledStates[] = {LookState::kDisabled, LookState::kDisabledOn,
                                         LookState::kDisabledMixed};

int32_t KnownValue(int32_t value) {
    return value == kOn || value == kMixed ? value : kOff;
}

}  // namespace

VCheckRadioButton::VCheckRadioButton(VView* parent, LookPart part) : VControl(parent), part_(part) {
    SetTransparent(true);
}

VCheckRadioButton::VCheckRadioButton(VView* parent, LookPart part, const VControlSource& source)
    : VCheckRadioButton(parent, part) {
    const auto resource = BindToSource(*this, source, FourCC("XCHK"), kResourceSize, kDefaultBounds);
    if (!resource) return;

    const std::wstring title = resource->Text();
    resource->Skip(sizeof(uint16_t));
    tri_state_ = resource->U8() & kTriStateFlag;

    VRect bounds = resource->GetBounds();
    if (!title.empty()) {
        SetTitle(title);
        source.painter.SetLookFont(LookFont::kControl);
        const int32_t title_width = TruncateToPixel(source.painter.GetStringWidth(title));
        bounds.width = std::max(bounds.width, title_width + kMarkWidth);
    }
    if (bounds.width == 0) bounds.width = kDefaultBounds.width;
    if (bounds.height == 0) bounds.height = kDefaultBounds.height;
    SetBounds(bounds, RedrawMode::kInvalidate);
}

void VCheckRadioButton::CopyFrom(const VFrame& model) {
    VControl::CopyFrom(model);
    const auto& button = static_cast<const VCheckRadioButton&>(model);
    tri_state_ = button.tri_state_;
    part_ = button.part_;
}

void VCheckRadioButton::Draw(VPainter& painter) {
    const VCommand* command = GetCommand();
    const int32_t value = command ? command->GetValueLong() : kOff;
    const LookState state = command && IsEnabled() ? LookState{value} : kDisabledStates[KnownValue(value)];
    painter.DrawPart(part_, IsFlat() ? LookState::kNormal : state, GetLocalBounds(), GetTitle());
}

int32_t VCheckRadioButton::ValueAfterPress(int32_t value) const {
    if (value != kOn) return value == kMixed ? kOff : kOn;
    if (tri_state_) return kMixed;
    return StaysOnWhenPressed() ? kOn : kOff;
}

bool VCheckRadioButton::MouseDown(VClic&) {
    if (!IsEnabled() || !GetCommand()) return true;
    const int32_t value = KnownValue(GetValue()->GetLong());
    const int32_t new_value = ValueAfterPress(value);

    bool released_inside = false;
    LookKind look = LookKind::kDefault;
    if (const VDrawScope painter{*this}) {
        DismissHelpTag();
        look = painter->GetLook();
        released_inside = TrackPress(*painter, value, new_value);
    }
    if (!released_inside || new_value == value) return true;

    const VWeakRef<VFrame> self(this);
    GetCommand()->SetValueLong(this, new_value);
    SendCommand();
    // The mark of these looks reaches beyond the box, where drawing the empty box leaves it.
    const bool mark_lingers = look == LookKind::kCop || look == LookKind::kCop2;
    if (self && mark_lingers && new_value == kOff) Invalidate(RedrawMode::kNow);
    return true;
}

bool VCheckRadioButton::TrackPress(VPainter& painter, int32_t value, int32_t new_value) {
    const StClip clip(painter);
    ClipToVisibleRegion(painter, *this);
    bool inside = true;
    const auto show = [&] {
        DrawPart(painter, part_, inside ? kPressedStates[value] : LookState{value});
        VPainter::FlushGDI();
    };
    show();
    PollWhileMouseDown([&] {
        if (ContainsPoint(GetMousePosition()) == inside) return;
        inside = !inside;
        show();
    });
    if (inside) DrawPart(painter, part_, LookState{new_value});
    return inside;
}

}  // namespace oldpack
