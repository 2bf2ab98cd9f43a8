// A tool bar's resource, items and commands.

#include "views/bars/tool_bar.h"

#include "host/engine/engine.h"
#include "views/bars/bar_items.h"
#include "views/bars/bar_placement.h"
#include "views/bars/dock_view.h"
#include "views/bars/tool_bar_window.h"
#include "views/controls/drag_area.h"
#include "views/controls/push_button.h"
#include "views/input/click.h"
#include "views/toolkit_resources.h"

namespace oldpack {
namespace {

constexpr OSType kGroupItem = FourCC("XGRP");
constexpr OSType kButtonItem = FourCC("XBUT");
/// Stored for a bar that comes after the others of its side.
constexpr VPoint kNoPosition = {-10000, -10000};
constexpr int16_t kFloatingBarMenu = 9000;
constexpr int16_t kDockedBarMenu = 9001;

/// Puts the buttons that directly follow a group record into that group.
class ButtonGrouper {
public:
    // A button joins the group that is open, and is linked both ways with the button before it.
    // Any other record, or a button that could not be made, ends the run. After group 500, button
    // A, button B, a space and button C, A and B are linked and carry command 500, while C has no
    // group.
    void Add(const VBarItemRecord& record, VFrame* item) {
        if (record.type != kButtonItem || !item) {
            group_ = record.type == kGroupItem ? record.id : command_id::kNone;
            last_ = nullptr;
        } else if (group_ != command_id::kNone) {
            // The record's type vouches for the cast: an item made for a button record must be a
            // push button.
            auto* button = static_cast<VPushButton*>(item);
            button->SetGroupCommand(group_);
            button->SetPreviousInGroup(last_);
            if (last_) last_->SetNextInGroup(button);
            last_ = button;
        }
    }

private:
    CommandID group_ = command_id::kNone;
    VPushButton* last_ = nullptr;
};

}  // namespace

VToolBar::VToolBar(VView* parent) : VView(parent), process_(gEngine->GetCurrentProcess()) {}

VToolBar::VToolBar(VView* parent, VPainter& painter, VResourceFile_base& file, int16_t id)
    : VToolBar(parent) {
    SetID(id);
    VResourceReader resource(file, kBarType, id);
    const bool shown = ReadPlacement(resource);
    // A bar whose resource cannot be read never reaches the dock view.
    if (ReadItems(painter, file, resource)) JoinDock(shown);
}

bool VToolBar::ReadPlacement(VResourceReader& resource) {
    const VBarPlacement placement = ReadBarPlacement(resource);
    // The side comes first, as SetPosition depends on it. The call is qualified because a derived
    // class is not yet constructed when this runs from a constructor.
    VToolBar::SetSide(placement.side);
    // `own_row_` still has its default of false here, so the stored left is kept. Later,
    // SetPosition would turn it into 0, and JoinDock could not recognize `kNoPosition`.
    SetPosition(placement.left, placement.top, RedrawMode::kInvalidate);
    movable_ = placement.flags & VBarPlacement::kMovable;
    own_row_ = placement.flags & VBarPlacement::kOwnRow;
    if (const std::wstring title = resource.Text(); !title.empty()) SetTitle(title);
    return placement.flags & VBarPlacement::kShown;
}

bool VToolBar::ReadItems(VPainter& painter, VResourceFile_base& file, VResourceReader& resource) {
    const std::vector<VBarItemRecord> records = ReadBarItems(resource);
    // Asked only after the whole table has been read, so a damaged one yields no items at all
    // instead of the first few.
    if (resource.Ok()) {
        LoadItems(painter, file, records);
    } else {
        // The bar lies over the whole dock view, which does not know it.
        SetVisible(false);
    }
    return resource.Ok();
}

void VToolBar::JoinDock(bool shown) {
    // LoadItems adds the items with the layout suspended, so this is their first one.
    LayoutItems();
    SetVisible(shown);
    SetUserVisible(shown);
    if (VDockView* dock = GetDockView()) {
        std::optional<VPoint> position = GetPosition();
        // A bar without a stored place is docked with no position, not with the marker's
        // coordinates.
        if (position == kNoPosition) position.reset();
        dock->DockBar(*this, side_, position, VDockView::Relayout::kAtIdle);
    }
}

bool VToolBar::ShowsItems() const {
    return !GetDockView() || GetDockView()->CanBeSeen();
}

void VToolBar::LoadItems(VPainter& painter, VResourceFile_base& file,
                         std::span<const VBarItemRecord> records) {
    // AddSubFrame would otherwise lay out the whole bar again for each item.
    suspended_ = true;
    // The grip is made before the items because CopyFrom finds it as the first sub-frame.
    if (!grip_) grip_ = &MakeSubFrame<VDragArea>();
    grip_->SetVisible(movable_);

    VDockView* dock = GetDockView();
    ButtonGrouper grouper;
    for (const VBarItemRecord& record : records) {
        const VControlSource source{painter, &file, record.id};
        // The dock view is asked for whatever the standard maker does not supply. For a bar that
        // cannot be seen, that is every record except the groups, which are never passed on.
        VFrame* item = ShowsItems() ? MakeStandardBarItem(*this, record.type, source) : nullptr;
        if (!item && dock && record.type != kGroupItem)
            item = dock->CreateBarControl(*this, record.type, source);
        grouper.Add(record, item);
    }
    suspended_ = false;
}

VDockView* VToolBar::GetDockView() const {
    return dynamic_cast<VDockView*>(GetParent());
}

void VToolBar::SetFlat(bool flat) {
    SetControlsFlat(*this, flat);
}

void VToolBar::SetSide(DockSide side) {
    side_ = side;
    // Floating leaves the docked side as it was, so the bar knows where to return and SaveState
    // can store it.
    if (side != DockSide::kFloating) docked_side_ = side;
}

void VToolBar::SaveState(VResourceFile_rw& file) {
    const VDockView* dock = GetDockView();
    const VPoint position = dock ? dock->GetDockingPosition(*this) : GetPosition();
    ChangeBarPlacement(file, IsMenuToolBar() ? GetKind() : kBarType, GetResourceID(),
                       [&](VBarPlacement& placement) {
                           // The flags are carried over from the stored placement and only the
                           // shown flag is then changed, so the movable and own row flags survive.
                           placement = {GetDockedSide(), placement.flags, position.x, position.y};
                           placement.SetShown(IsUserVisible());
                       });
}

VFrame* VToolBar::Clone(VView* parent) const {
    return FillCopy(*new VToolBar(parent));
}

VToolBar* VToolBar::FillCopy(VToolBar& copy) const {
    copy.CopyFrom(*this);
    copy.LayoutItems();
    return &copy;
}

void VToolBar::CopyFrom(const VFrame& model) {
    // The model must be a tool bar, as nothing checks the cast.
    const auto& bar = static_cast<const VToolBar&>(model);
    // `movable_` is not copied: in a copy it stays false, and the size methods reserve no room for
    // a grip.
    side_ = bar.side_;
    docked_side_ = bar.docked_side_;
    own_row_ = bar.own_row_;
    listed_ = bar.listed_;

    suspended_ = true;
    VView::CopyFrom(model);
    // The grip is known by its place, so the copied sub-frames must keep the model's order.
    grip_ = bar.grip_ ? GetSubFrames().First() : nullptr;
    suspended_ = false;
}

void VToolBar::AddSubFrame(VFrame& frame) {
    VView::AddSubFrame(frame);
    if (!suspended_) LayoutItems();
}

void VToolBar::Draw(VPainter& painter) {
    DrawPart(painter, LookPart::kBackground);
    DrawPart(painter, LookPart::kRaisedBorder);
}

bool VToolBar::ContextMouseDown(VClic& click) {
    const bool floats = side_ == DockSide::kFloating;
    if (listed_ && (floats || movable_)) {
        PopUpMenu(gResourceChainFile, floats ? kFloatingBarMenu : kDockedBarMenu, click, false);
    }
    // The click counts as handled even when no menu is offered.
    return true;
}

bool VToolBar::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (code == notice::kDragBar) {
        VDockView* dock = movable_ ? GetDockView() : nullptr;
        if (!dock) return false;
        // Works on a copy, so that the sender's click keeps its own point.
        VClic click = *argument.As<VClic>();
        // Turns a point within the grip into one within the bar: (3, 5) in a grip at (2, 2)
        // becomes (5, 7).
        click.SetPoint(click + grip_->GetPosition());
        dock->DragBar(*this, click);
        return true;
    }
    // Both commands end the floating. They differ only in whether the docked bar then shows.
    if (window_ && (code == command_id::kHideBar || code == command_id::kDockBar)) {
        ReturnToDock(code == command_id::kDockBar);
        return true;
    }
    // The copy in a floating window has no `window_` of its own but is on the floating side, so
    // its command goes on to VView::Notify.
    if (code == command_id::kHideBar && side_ != DockSide::kFloating) {
        HideByUser();
        return true;
    }
    return VView::Notify(sender, code, argument);
}

void VToolBar::HideByUser() {
    if (VDockView* dock = GetDockView()) {
        SetVisible(false);
        SetUserVisible(false);
        dock->LayoutDockedViews();
    }
    Notify(this, notice::kBarsChanged);
}

void VToolBar::DispatchIdle(bool after_user_event) {
    if (suspended_) return;
    // Asks about the bar itself, as the override would answer for the window. A floating bar is
    // hidden, yet its Idle must run to fetch the window's messages.
    if (VFrame::IsVisible()) {
        VView::DispatchIdle(after_user_event);
    } else {
        Idle(after_user_event);
    }
}

}  // namespace oldpack
