// A frame's life, its place in the tree, its geometry and its state.

#include "views/frames/frame.h"

#include <cstdlib>
#include <tuple>

#include "core/value.h"
#include "graphics/looks/look_table.h"
#include "values/intl/intl_manager.h"
#include "values/strings/text.h"
#include "views/frames/view.h"
#include "views/windows/native_window.h"
#include "views/windows/window.h"

namespace oldpack {
namespace {

constexpr int32_t kMaxTitleLength = 255;
constexpr int32_t kSizeBoxTolerance = 2;

VRect FullBoundsOf(const VView* parent) {
    return parent ? parent->GetLocalBounds() : VRect();
}

}  // namespace

VFrame::VFrame(VView* parent) : VFrame(parent, FullBoundsOf(parent)) {}

// The bounds double as the window origin until `JoinParent` computes it from the parent; without a
// parent they stay.
VFrame::VFrame(VView* parent, const VRect& bounds)
    : left_(bounds.left),
      top_(bounds.top),
      width_(bounds.width),
      height_(bounds.height),
      window_x_(bounds.left),
      window_y_(bounds.top),
      parent_(parent) {
    JoinParent();
    Invalidate();
}

VFrame::~VFrame() {
    // Sent while the frame is still in the tree, since the notice climbs through the parent. The
    // calls are qualified because the derived parts are gone by now.
    VFrame::Notify(this, notice::kFrameLeaves);
    // After `DeleteFrame` this runs a second time, so `VFrame::Shutdown` must bear repeating.
    VFrame::Shutdown();
    if (parent_) parent_->RemoveSubFrame(*this);
}

void VFrame::Shutdown() {
    closing_ = true;
    if (has_focus_) CompleteComposition();
}

void DeleteFrame(VFrame* frame) {
    if (!frame) return;
    // The virtual call has to come before `delete`: the destructor reaches only
    // `VFrame::Shutdown`, not the overrides.
    frame->Shutdown();
    delete frame;
}

VFrame* VFrame::Clone(VView* parent) const {
    return CloneAs<VFrame>(parent);
}

void VFrame::CopyFrom(const VFrame& model) {
    left_ = model.left_;
    top_ = model.top_;
    width_ = model.width_;
    height_ = model.height_;
    window_x_ = model.window_x_;
    window_y_ = model.window_y_;
    // Replaces the model's window origin by one computed from the copy's parent. A copy without a
    // parent keeps the model's.
    UpdateWindowOrigin();
    cursor_ = model.cursor_;
    mouse_enabled_ = model.mouse_enabled_;
    SetFocusable(model.focusable_);
    look_ = model.look_;
    shown_ = model.shown_;
    user_visible_ = model.user_visible_;
    hidden_ = model.hidden_;
    if (model.title_) SetTitle(*model.title_);
}

void VFrame::JoinParent() {
    if (!parent_) return;
    parent_->AddSubFrame(*this);
    UpdateWindowOrigin();
}

void VFrame::SetParent(VView* parent) {
    if (parent == parent_) return;
    // The notice and the first redraw need the old parent, so both come before the move. The early
    // return above keeps a frame that stays put from being forgotten by the focus manager.
    Notify(this, notice::kFrameLeaves);
    if (parent_) Invalidate();
    VFrame::Reparent(parent);
    if (parent_) Invalidate();
}

void VFrame::Reparent(VView* parent) {
    if (parent == parent_) return;
    if (parent_) parent_->RemoveSubFrame(*this);
    parent_ = parent;
    JoinParent();
}

// This and the lookups below climb from parent to parent until an override answers; a frame
// without a parent gets null or false.
VWindow* VFrame::GetWindow() const {
    return parent_ ? parent_->GetWindow() : nullptr;
}

VCommand* VFrame::FindCommand(CommandID id) const {
    return parent_ ? parent_->FindCommand(id) : nullptr;
}

const VShortcut* VFrame::FindShortcut(CommandID id) const {
    return parent_ ? parent_->FindShortcut(id) : nullptr;
}

bool VFrame::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    return parent_ && parent_->Notify(sender, code, argument);
}

mac::Port VFrame::GetPort() const {
    const VWindow* window = GetWindow();
    return window ? window->GetPort() : nullptr;
}

HWND VFrame::GetNativeWindow() const {
    const VWindow* window = GetWindow();
    return window ? window->GetNativeWindow() : nullptr;
}

int32_t VFrame::GetRight() const {
    return AddPixels(left_, width_);
}

int32_t VFrame::GetBottom() const {
    return AddPixels(top_, height_);
}

VPoint VFrame::GetScreenOrigin() const {
    return MapWindowPoint(GetNativeWindow(), nullptr, GetWindowOrigin());
}

VPoint VFrame::GetTopLevelOrigin() const {
    const HWND window = GetNativeWindow();
    const HWND top_level = GetTopLevelWindow(window);
    // A frame 10 pixels below a menu bar 20 pixels high gets y = 30.
    return MapWindowPoint(window, top_level, GetWindowOrigin()) + VPoint{0, GetMenuBarHeight(top_level)};
}

void VFrame::SetPosition(int32_t left, int32_t top, RedrawMode mode) {
    if (left == left_ && top == top_) return;
    // The old place must be marked before the coordinates change.
    if (parent_ && mode != RedrawMode::kNone) Invalidate();
    left_ = left;
    top_ = top;
    if (!parent_) {
        // Without a parent, a window is the origin of its own native window, while another frame
        // lies at its position in it. Moved to (30, 40), the first keeps (0, 0) and the second
        // gets (30, 40).
        window_x_ = IsWindow() ? 0 : left;
        window_y_ = IsWindow() ? 0 : top;
    }
    if (parent_ || !IsWindow()) UpdateWindowOrigin();
    if (parent_) Invalidate(mode);
    PlaceCompositionWindow();
}

void VFrame::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    if (width == width_ && height == height_) return;
    const bool redraws = VFrame::IsVisible() && mode != RedrawMode::kNone;
    // Marks the old area, which the later call cannot reach when the frame shrinks: from 100 to 60
    // wide, the strip between would keep its old pixels.
    if (redraws) Invalidate();
    width_ = width;
    height_ = height;
    if (redraws) Invalidate(mode);
}

void VFrame::SetBounds(const VRect& bounds, RedrawMode mode) {
    SetPosition(bounds.left, bounds.top, mode);
    SetSize(bounds.width, bounds.height, mode);
}

void VFrame::UpdateWindowOrigin() {
    if (!parent_) return;
    const VPoint scroll = parent_->HasScrolledContent() ? parent_->GetScrollOrigin() : VPoint{};
    // With the parent's origin at (10, 20), the frame at (5, 100) and the content scrolled by (0,
    // 60), the result is (15, 60).
    const VPoint origin = parent_->GetWindowOrigin() + (GetPosition() - scroll);
    window_x_ = origin.x;
    window_y_ = origin.y;
}

bool VFrame::ContainsPoint(const VPoint& point) const {
    return GetBounds().ContainsLocalPoint(point);
}

bool VFrame::ContainsParentPoint(const VPoint& point) const {
    return GetBounds().ContainsPoint(point);
}

bool VFrame::OverlapsFrame(const VFrame& sibling) const {
    return GetBounds().Overlaps(sibling.GetBounds());
}

bool VFrame::IsAtSizeBox() const {
    const VWindow* window = GetWindow();
    if (!window || !window->IsResizable()) return false;
    const VRect bounds = GetWindowBounds();
    // In a window 400 wide, right edges from 398 to 402 count. Subtracting in 64 bits keeps
    // extreme coordinates from overflowing.
    return std::abs(int64_t{bounds.Right()} - window->GetWidth()) <= kSizeBoxTolerance &&
           std::abs(int64_t{bounds.Bottom()} - window->GetHeight()) <= kSizeBoxTolerance;
}

int VFrame::CompareByPosition(const VFrame& a, const VFrame& b) {
    return CompareOrdered(std::tie(a.top_, a.left_), std::tie(b.top_, b.left_));
}

VPoint VFrame::ConvertPoint(const VFrame& from, const VFrame* to, const VPoint& point) {
    // Goes through the screen, so the frames may lie in different native windows. From a frame at
    // (100, 100) to one at (80, 70), the point (5, 5) becomes (25, 35).
    return point + (from.GetScreenOrigin() - (to ? to->GetScreenOrigin() : VPoint{}));
}

VRect VFrame::ConvertRect(const VFrame& from, const VFrame* to, const VRect& rect) {
    // Converting the zero point gives the distance between the two origins; the size stays as it
    // is.
    return rect.MovedBy(ConvertPoint(from, to, {}));
}

void VFrame::SetVisible(bool shown) {
    if (shown == shown_) return;
    shown_ = shown;
    // A frame shown under a hidden parent stays hidden, so `IsVisible` remains false until the
    // parent shows up too.
    SetHidden(!shown || (parent_ && parent_->IsHidden()));
    Invalidate();
}

bool VFrame::IsActive() const {
    return parent_ && parent_->IsActive();
}

void VFrame::SetTitle(const VStringView& title) {
    // The new text may be a view of the old title.
    title_ = std::make_unique<VText>(title.View().substr(0, kMaxTitleLength));
    if (VFrame::IsVisible()) Invalidate();
}

void VFrame::SetTitleCString(const char* title) {
    SetTitle(GetDefaultIntlMgr().AnsiToUni(title ? title : ""));
}

void VFrame::SetTitlePString(const uint8_t* title) {
    std::string_view text;
    // The first byte is the length: 3, 'a', 'b', 'c' gives "abc". Null sets an empty title, which
    // differs from having none.
    if (title) text = {reinterpret_cast<const char*>(title + 1), title[0]};
    SetTitle(GetDefaultIntlMgr().AnsiToUni(text));
}

LookKind VFrame::GetEffectiveLook() const {
    // The climb ends at the first frame with a look of its own, or at the top, whose look is
    // returned even if it is `kInherited`.
    return parent_ && look_ <= LookKind::kInherited ? parent_->GetEffectiveLook() : look_;
}

VLookHandler& VFrame::GetLookHandler() const {
    return LookHandlerForKind(GetEffectiveLook());
}

}  // namespace oldpack
