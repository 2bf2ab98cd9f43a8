// A tool bar's resource, items and commands.

#include "views/bars/tool_bar.h"

#include <cstring>

#include "views/bars/bar_items.h"
#include "views/bars/dock_view.h"
#include "views/controls/drag_area.h"
#include "views/controls/push_button.h"
#include "views/input/click.h"
#include "views/toolkit_resources.h"

namespace oldpack {
namespace {

constexpr OSType kBarType = FourCC("XBAR");
constexpr OSType kGroupItem = FourCC("XGRP");
constexpr OSType kButtonItem = FourCC("XBUT");
constexpr int16_t kFloatingBarMenu = 9000;
constexpr int16_t kDockedBarMenu = 9001;

constexpr uint8_t kShownFlag = 0x80;
constexpr uint8_t kMovableFlag = 0x20;
constexpr uint8_t kOwnRowFlag = 0x10;

/// How a bar's resource begins.
struct [[gnu::packed]] Placement {
    DockSide side;
    uint8_t flags;
    int32_t left;
    int32_t top;
};
static_assert(sizeof(Placement) == 10);

/// Puts the buttons that directly follow a group record into that group.
class ButtonGrouper {
public:
    void Add(const VBarItemRecord& record, VFrame* item) {
        if (record.type != kButtonItem) {
            group_ = record.type == kGroupItem ? record.id : command_id::kNone;
            last_ = nullptr;
        } else if (group_ != command_id::kNone) {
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

VToolBar::VToolBar(VView* parent, VPainter& painter, VResourceFile_base& file, int16_t id) : VView(parent) {
    SetID(id);
    VResourceReader resource(file, kBarType, id);
    const bool shown = ReadPlacement(resource);
    const VPoint position = GetPosition();
    const std::vector<VBarItemRecord> records = ReadBarItems(resource);
    if (!resource.Ok()) {
        // It lies over the whole dock view, which does not know it.
        SetVisible(false);
        return;
    }

    LoadItems(painter, file, records);
    LayoutItems();
    SetVisible(shown);
    SetUserVisible(shown);
    if (VDockView* dock = GetDockView()) dock->DockBar(*this, side_, position, VDockView::Relayout::kAtIdle);
}

bool VToolBar::ReadPlacement(VResourceReader& resource) {
    const uint8_t side = resource.U8();
    const uint8_t flags = resource.U8();
    const VPoint position{resource.I32(), resource.I32()};
    const std::wstring title = resource.Text();

    side_ = side < kDockSideCount ? DockSide{side} : DockSide::kTop;
    SetPosition(position.x, position.y, RedrawMode::kInvalidate);
    movable_ = flags & kMovableFlag;
    own_row_ = flags & kOwnRowFlag;
    if (!title.empty()) SetTitle(title);
    return flags & kShownFlag;
}

void VToolBar::LoadItems(VPainter& painter, VResourceFile_base& file,
                         std::span<const VBarItemRecord> records) {
    suspended_ = true;
    if (!grip_) grip_ = &MakeSubFrame<VDragArea>();
    grip_->SetVisible(movable_);

    VDockView* dock = GetDockView();
    ButtonGrouper grouper;
    for (const VBarItemRecord& record : records) {
        const VControlSource source{painter, &file, record.id};
        VFrame* item = MakeStandardBarItem(*this, record.type, source);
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
    suspended_ = flat;
    for (VFrame* frame : GetSubFrames()) {
        if (frame->IsControl()) static_cast<VControl*>(frame)->SetFlat(flat);
    }
}

void VToolBar::SetSide(DockSide side) {
    if (side == DockSide::kFloating) previous_position_ = GetPosition();
    previous_side_ = side_;
    side_ = side;
}

void VToolBar::SaveState(VResourceFile_rw& file) {
    const VLockedResource resource(file, kBarType, GetResourceID());
    if (resource.Bytes().size() < sizeof(Placement)) return;
    Placement placement;
    std::memcpy(&placement, resource.Bytes().data(), sizeof placement);

    const bool floats = side_ == DockSide::kFloating;
    const VPoint position = floats ? previous_position_ : GetPosition();
    placement.side = floats ? previous_side_ : side_;
    placement.flags = (placement.flags & ~kShownFlag) | (IsUserVisible() ? kShownFlag : 0);
    placement.left = position.x;
    placement.top = position.y;
    std::memcpy(resource.Bytes().data(), &placement, sizeof placement);
    file.WriteResource(resource.GetHandle());
}

VFrame* VToolBar::Clone(VView* parent) const {
    auto* copy = new VToolBar(parent);
    copy->CopyFrom(*this);
    copy->suspended_ = false;
    copy->LayoutItems();
    return copy;
}

void VToolBar::CopyFrom(const VFrame& model) {
    const auto& bar = static_cast<const VToolBar&>(model);
    side_ = bar.side_;
    previous_side_ = bar.previous_side_;
    previous_position_ = bar.previous_position_;
    own_row_ = bar.own_row_;
    listed_ = bar.listed_;

    suspended_ = true;
    VView::CopyFrom(model);
    grip_ = bar.grip_ ? GetSubFrames().First() : nullptr;
    suspended_ = bar.suspended_;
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
    return true;
}

bool VToolBar::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    // TODO: a press on the grip of a movable bar drags the bar to another side or into a floating window.
    if (code == notice::kDragBar) return false;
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
    if (VFrame::IsVisible()) {
        VView::DispatchIdle(after_user_event);
    } else {
        Idle(after_user_event);
    }
}

}  // namespace oldpack
