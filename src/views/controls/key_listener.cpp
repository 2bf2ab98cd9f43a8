/*
 * Shows whether Caps Lock or Num Lock is on. The resource's command number tells which key to
 * watch, and shown_on_ holds the state last drawn or noticed. DispatchIdle compares the two and
 * asks for a redraw when they differ.
 */
#include "views/controls/key_listener.h"

#include "graphics/painter/painter.h"
#include "host/system/system.h"
#include "views/controls/control_resource.h"

namespace oldpack {
namespace {

constexpr size_t kResourceSize = 54;

}  // namespace

VKeyListener::VKeyListener(VView* parent, const VControlSource& source) : VControl(parent) {
    SetID(source.id);
    const auto resource = BindToSource(*this, source, FourCC("XKLI"), kResourceSize, kBoundsWithoutResource);
    if (!resource) return;

    // The stored number is taken, not the one in effect, so that a command given by the source
    // does not change the key.
    key_ = resource->GetStoredCommandID();
    shown_on_ = IsKeyOn();
    resource->Skip(sizeof(uint16_t));
    const std::wstring title = resource->Text();
    SetTitle(title);

    source.painter.SetLookFont(LookFont::kField);
    VRect bounds = resource->GetBounds();
    bounds.width = std::max(bounds.width, static_cast<int32_t>(source.painter.GetStringWidth(title)));
    bounds.height = std::max(bounds.height, source.painter.GetLineHeight());
    SetBounds(bounds, RedrawMode::kInvalidate);
}

void VKeyListener::CopyFrom(const VFrame& model) {
    VControl::CopyFrom(model);
    key_ = static_cast<const VKeyListener&>(model).key_;
}

bool VKeyListener::IsKeyOn() const {
    // For another number this is false, so such a control neither draws nor asks for redraws.
    return key_ == kCapsLock ? VSystem::IsCapsLockOn() : key_ == kNumLock && VSystem::IsNumLockOn();
}

void VKeyListener::Draw(VPainter& painter) {
    shown_on_ = IsKeyOn();
    if (key_ != kCapsLock && key_ != kNumLock) return;
    DrawPartInRect(painter, LookPart::kIndicator, shown_on_ ? LookState::kNormal : LookState::kDisabled,
                   GetLocalBounds(), GetTitle());
}

void VKeyListener::DispatchIdle(bool) {
    if (IsKeyOn() == shown_on_) return;
    // Flipped here and not left to Draw, so that idle calls before the redraw do not ask for it
    // again.
    shown_on_ = !shown_on_;
    Invalidate();
}

}  // namespace oldpack
