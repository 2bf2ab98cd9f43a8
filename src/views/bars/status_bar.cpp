/*
 * Fills a strip with controls from a resource, in two groups that LayoutItems sets against its
 * left and right ends. The constructor builds the groups and sizes the bar, and each SetSize
 * places the items anew. While an operation runs, ShowProgress hides the left group and puts an
 * indicator at its front, SetProgress advances it, and HideProgress restores the controls. The
 * groups hold bare pointers to sub-frames, so a frame that leaves the bar must leave them too.
 */
#include "views/bars/status_bar.h"

#include <algorithm>

#include "core/is_one_of.h"
#include "graphics/painter/painter.h"
#include "views/bars/bar_items.h"
#include "views/bars/bar_placement.h"
#include "views/bars/dock_view.h"
#include "views/controls/progress_indicator.h"
#include "views/toolkit_resources.h"

namespace oldpack {
namespace {

constexpr OSType kTabItem = FourCC("XTAB");
constexpr OSType kRefusedItems[] = {FourCC("XPCH"), FourCC("XLCH")};

constexpr int32_t kDefaultRowHeight = 21;
constexpr int32_t kVerticalMargins = 5;
constexpr int32_t kTopMargin = 3;
constexpr int32_t kGap = 4;
constexpr int32_t kSizeBoxMargin = 20;

}  // namespace

VStatusBar::VStatusBar(VView* parent, VPainter& painter, VResourceFile_base& file, int16_t id)
    : VView(parent) {
    SetID(id);
    VResourceReader resource(file, kBarType, id);
    const VBarPlacement placement = ReadBarPlacement(resource);
    resource.Skip(VResourceReader::kTextFieldSize);
    std::vector<VFrame*>* group = &left_group_;
    for (const VBarItemRecord& record : ReadBarItems(resource)) {
        // The group changes before the item is made, so whatever the tab record itself yields
        // already belongs to the right group.
        if (record.type == kTabItem) group = &right_group_;
        if (IsOneOf(record.type, kRefusedItems)) continue;
        if (VFrame* item = MakeStandardBarItem(*this, record.type, {painter, &file, record.id})) {
            group->push_back(item);
        }
    }
    if (resource.Ok()) SetVisible(placement.flags & VBarPlacement::kShown);
    // A tallest control of 18 gives a bar of 18 + 5 = 23. Without a usable resource the height is
    // 21 + 5 = 26.
    const int32_t height = (resource.Ok() ? RowHeight() : kDefaultRowHeight) + kVerticalMargins;
    VStatusBar::SetSize(GetWidth(), height, RedrawMode::kInvalidate);
    if (auto* dock = dynamic_cast<VDockView*>(parent)) dock->SetStatusBar(this);
}

void VStatusBar::SetFlat(bool flat) {
    SetControlsFlat(*this, flat);
}

void VStatusBar::SaveState(VResourceFile_rw& file) {
    ChangeBarPlacement(file, kBarType, static_cast<int16_t>(GetID()),
                       [this](VBarPlacement& placement) { placement.SetShown(IsShown()); });
}

int32_t VStatusBar::RowHeight() const {
    int32_t tallest = 0;
    for (const VFrame* item : GetSubFrames()) tallest = std::max(tallest, item->GetHeight());
    return tallest;
}

void VStatusBar::LayoutItems() {
    const int32_t row_height = RowHeight();
    const auto place = [row_height](VFrame& item, int32_t left) {
        // Centres the item in the row: one of 14 in a row of 20 gets the top (20 - 14) / 2 + 3 =
        // 6.
        item.SetPosition(left, (row_height - item.GetHeight()) / 2 + kTopMargin, RedrawMode::kInvalidate);
    };
    // `limit` is the right edge still free. In a bar 300 wide, away from the size box, it starts
    // at 296. A right item of 50 goes to 246, and the next must end at 242.
    int32_t limit = GetWidth() - (IsAtSizeBox() ? kSizeBoxMargin : kGap);
    for (VFrame* item : right_group_) {
        limit = SubtractPixels(limit, item->GetWidth());
        // Leaves `limit` below the left margin, so the left group finds no room either.
        if (limit < kGap) break;
        place(*item, limit);
        limit -= kGap;
    }
    int32_t x = kGap;
    for (VFrame* item : left_group_) {
        if (AddPixels(x, item->GetWidth()) > limit) break;
        place(*item, x);
        x = item->GetRight() + kGap;
    }
}

void VStatusBar::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    VView::SetSize(width, height, RedrawMode::kNone);
    LayoutItems();
    Invalidate(mode);
}

void VStatusBar::RemoveSubFrame(VFrame& frame) {
    VView::RemoveSubFrame(frame);
    // LayoutItems and the progress methods go through both groups, and would otherwise reach a
    // frame that is gone.
    std::erase(left_group_, &frame);
    std::erase(right_group_, &frame);
}

void VStatusBar::Draw(VPainter& painter) {
    DrawPart(painter, LookPart::kBackground);
    painter.SetPenColor(LookColor::kShadow);
    painter.DrawLine(-1, 0, GetWidth() + 1, 0);
}

void VStatusBar::ShowProgress(VResourceFile_base* file, int16_t list, int16_t item, int32_t total) {
    // A second indicator would otherwise replace the first in `indicator_`, and nothing could
    // remove the first one.
    HideProgress();
    // Without a painter the controls stay visible and `indicator_` stays null, so SetProgress and
    // HideProgress do nothing.
    if (const VDrawScope painter{*this}) {
        for (VFrame* control : left_group_) control->SetVisible(false);
        indicator_ = &MakeSubFrame<VProgressIndicator>(*painter, file, list, item, total);
        // LayoutItems counts hidden controls as well, so the indicator must be the first to get
        // the place at the left margin.
        left_group_.insert(left_group_.begin(), indicator_);
    }
    LayoutItems();
}

void VStatusBar::SetProgress(int32_t increment) {
    if (indicator_) indicator_->Advance(increment);
}

void VStatusBar::HideProgress() {
    if (!indicator_) return;
    indicator_->Fill();
    DeleteFrame(indicator_);
    // The indicator must have left the group by now, which is the work of RemoveSubFrame.
    for (VFrame* control : left_group_) control->SetVisible(true);
    LayoutItems();
    Invalidate();
}

}  // namespace oldpack
