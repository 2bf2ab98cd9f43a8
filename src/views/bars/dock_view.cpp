// A dock view's bars and content.

#include "views/bars/dock_view.h"

#include <algorithm>

#include "values/arrays/number_arrays.h"
#include "values/arrays/string_array.h"
#include "views/bars/menu_tool_bar.h"
#include "views/bars/status_bar.h"
#include "views/bars/tool_bar_window.h"
#include "views/toolkit_resources.h"
#include "views/windows/task.h"

namespace oldpack {
namespace {

/// How far the separator above the status bar reaches beyond each side.
constexpr int32_t kSeparatorOverhang = 2;

/// Grows from the outer edge of the side inwards.
int64_t InwardPosition(const VFrame& bar, DockSide side) {
    // Right and bottom edges are negated so that a larger result means further inwards on each
    // side. On the right, a bar ending at 790 gives -790 and one ending at 760 gives -760, so the
    // second is the inner one. Widening first keeps the negation from overflowing.
    switch (side) {
        case DockSide::kLeft: return bar.GetLeft();
        case DockSide::kRight: return -int64_t{bar.GetRight()};
        case DockSide::kBottom: return -int64_t{bar.GetBottom()};
        default: return bar.GetTop();
    }
}

bool TakesRoom(const VToolBar* bar) {
    return bar && bar->GetSide() != DockSide::kFloating && bar->IsShown();
}

bool Contains(const auto& bars, const VToolBar& bar) {
    return std::count(bars.begin(), bars.end(), &bar) != 0;
}

/// The bars whose windows the task runs, in the order in which they were torn off. The task may be null.
std::vector<VToolBar*> BarsIn(const VFloaterTask* task) {
    std::vector<VToolBar*> bars;
    if (!task) return bars;
    for (const VWindow* window : task->GetWindows()) {
        // The cast relies on this task running no windows but those of tool bars.
        bars.push_back(static_cast<const VToolBarWindow*>(window)->GetBar());
    }
    return bars;
}

void PutOnSide(VToolBar& bar, DockSide side, VPoint corner) {
    bar.EndFloating();
    bar.SetSide(side);
    bar.SetSize(0, 0, RedrawMode::kInvalidate);
    bar.SetPosition(corner.x, corner.y, RedrawMode::kInvalidate);
}

void Replace(VWeakRef<VView>& held, VView* view) {
    // Setting the view that is already held must not delete it.
    if (held != view) DeleteFrame(held);
    held = view;
}

}  // namespace

VDockView::VDockView(VView* parent) : VView(parent) {}

VDockView::~VDockView() {
    EndFloaterTask();
}

// The task's process may be inside a floating window, which uses the bars and the commands.
void VDockView::Shutdown() {
    // GetBars answers a copy, so the loop doesn't depend on the task's window list while bars stop
    // floating.
    for (VToolBar* bar : GetBars(DockSide::kFloating)) bar->EndFloating();
    EndFloaterTask();
    VView::Shutdown();
}

void VDockView::LoadFromResource(VPainter& painter, VResourceFile_base& file, int16_t id) {
    SetID(id);
    VResourceReader resource(file, FourCC("XDOK"), id);
    const int16_t menu_bar = resource.I16();
    const int16_t status_bar = resource.I16();
    if (!resource.Ok()) return;
    if (menu_bar != 0) MakeSubFrame<VMenuToolBar>(painter, file, menu_bar);
    if (status_bar != 0) MakeSubFrame<VStatusBar>(painter, file, status_bar);
    // The ids follow their count, and each read moves the reader on by one.
    for (int32_t left = resource.RecordCount(sizeof(int16_t)); left > 0; --left) {
        MakeSubFrame<VToolBar>(painter, file, resource.I16());
    }
    LayoutDockedViews();
}

void VDockView::SetContentView(VView* view) {
    Replace(content_view_, view);
    PlaceContentView();
}

void VDockView::SetStatusBar(VView* bar) {
    Replace(status_bar_, bar);
    // The status bar's height goes into the bottom inset, so everything is laid out again. A new
    // content view changes no inset and is merely placed.
    LayoutDockedViews();
}

VToolBar* VDockView::GetMenuToolBar() const {
    const std::vector<VToolBar*> bars = GetAllBars();
    const auto found = std::ranges::find_if(bars, &VToolBar::IsMenuToolBar);
    return found == bars.end() ? nullptr : *found;
}

void VDockView::DockBar(VToolBar& bar, DockSide side, std::optional<VPoint> position, Relayout relayout) {
    // Floating leaves the bar's entry in the list of its docked side. A bar in no list is docked
    // first, so that it has a place to come back to.
    if (side == DockSide::kFloating) {
        // A bar that cannot float stays where it would return.
        if (!Contains(GetAllBars(), bar)) DockBar(bar, bar.GetDockedSide(), bar.GetPosition(), relayout);
        if (bar.MakeFloating(position.value_or(VPoint{}))) RequestLayout(relayout);
        return;
    }

    // This removes the bar's old entry, also when it moves within its side, and drops the entries
    // of deleted bars. The search below dereferences each entry and depends on that.
    Unlist(bar);
    PutOnSide(bar, side, position.value_or(VPoint{}));
    BarList& list = ListOf(side);
    // The bar goes before the first one that lies further inwards; equal positions keep the
    // newcomer behind. Among tops 0, 30 and 60, a bar dropped at 30 lands between 30 and 60.
    // Without a position nothing matches and it goes to the end.
    const auto place = std::ranges::find_if(list, [&](const VToolBar* other) {
        return position && InwardPosition(*other, side) > InwardPosition(bar, side);
    });
    list.insert(place, &bar);
    RequestLayout(relayout);
}

void VDockView::ReturnBar(VToolBar& bar, Relayout relayout) {
    // The lists stay untouched, which is how the bar gets its old place in the order back.
    PutOnSide(bar, bar.GetDockedSide(), bar.GetPosition());
    RequestLayout(relayout);
}

VPoint VDockView::GetDockingPosition(const VToolBar& bar) const {
    const DockSide side = bar.GetDockedSide();
    const BarList& list = ListOf(side);
    if (TakesRoom(&bar) || !Contains(list, bar)) return bar.GetPosition();

    int64_t inward = INT64_MIN;
    auto other = list.begin();
    // The loop needs no test for the end, since the bar was found in the list above. Hidden bars
    // count here as well; entries of deleted ones are skipped.
    for (; *other != &bar; ++other) {
        if (*other) inward = std::max(inward, InwardPosition(**other, side));
    }
    inward = std::max(inward, InwardPosition(bar, side));
    // The search starts at the bar itself, which can't match because it takes no room. With an
    // earlier bar at top 0, this one at 50 and the next shown one at 25, the result is first 50
    // and then 25.
    if (other = std::find_if(other, list.end(), TakesRoom); other != list.end()) {
        inward = std::min(inward, InwardPosition(**other, side));
    }
    const int32_t step = Saturated(inward - InwardPosition(bar, side));
    // Inwards means smaller coordinates on the right and at the bottom, so the step changes sign.
    // Going from -790 to -760 on the right is a step of 30 and a shift of -30.
    const int32_t shift = side == DockSide::kTop || side == DockSide::kLeft ? step : -step;
    return bar.GetPosition() + (HoldsRows(side) ? VPoint{0, shift} : VPoint{shift, 0});
}

void VDockView::RemoveBar(VToolBar& bar, Relayout relayout) {
    bar.Invalidate();
    bar.EndFloating();
    Unlist(bar);
    RequestLayout(relayout);
}

void VDockView::Unlist(const VToolBar& bar) {
    for (BarList& list : bars_) {
        // All sides are searched, so the caller needn't know where the bar was listed.
        std::erase_if(list, [&bar](const VToolBar* listed) { return !listed || listed == &bar; });
    }
}

void VDockView::RequestLayout(Relayout relayout) {
    // The flag is set even for an immediate layout. When the dock view is out of sight, that
    // layout returns early, and the flag lets the idle pass try again.
    layout_pending_ = true;
    if (relayout == Relayout::kNow) LayoutDockedViews();
}

std::vector<VToolBar*> VDockView::GetBars(DockSide side) const {
    if (side == DockSide::kFloating) return BarsIn(floater_task_.get());
    std::vector<VToolBar*> bars(ListOf(side).begin(), ListOf(side).end());
    // A floating bar is still in this list but reports another side, so it is left out here.
    std::erase_if(bars, [side](const VToolBar* bar) { return !bar || bar->GetSide() != side; });
    return bars;
}

std::vector<VToolBar*> VDockView::GetAllBars() const {
    using enum DockSide;
    std::vector<VToolBar*> bars;
    for (const DockSide side : {kTop, kBottom, kLeft, kRight}) {
        for (VToolBar* bar : ListOf(side)) {
            if (bar) bars.push_back(bar);
        }
    }
    return bars;
}

VToolBar* VDockView::FindBar(int16_t id) const {
    const std::vector<VToolBar*> bars = GetAllBars();
    const auto found = std::ranges::find(bars, id, &VToolBar::GetID);
    return found == bars.end() ? nullptr : *found;
}

bool VDockView::IsBarShown(int16_t id) const {
    const VToolBar* bar = FindBar(id);
    return bar && bar->IsUserVisible();
}

int32_t VDockView::CountBars() const {
    return static_cast<int32_t>(GetAllBars().size()) + (status_bar_ ? 1 : 0);
}

void VDockView::SetFlat(bool flat) {
    flat_ = flat;
    if (auto* status_bar = dynamic_cast<VStatusBar*>(status_bar_.Get())) status_bar->SetFlat(flat);
    for (VToolBar* bar : GetAllBars()) bar->SetFlat(flat);
}

void VDockView::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    // The layout reads the width and height, so the new size has to be stored before it.
    VView::SetSize(width, height, RedrawMode::kNone);
    LayoutDockedViews();
    Invalidate(mode);
}

void VDockView::SetHidden(bool hidden) {
    VView::SetHidden(hidden);
    // Only a layout that was put off is made up for; if the view is still out of sight, it is put
    // off again.
    if (layout_deferred_) LayoutDockedViews();
}

void VDockView::Draw(VPainter& painter) {
    if (flat_) return;
    DrawPart(painter, LookPart::kBackground);
    DrawPart(painter, LookPart::kSunkenBorder);
    if (CountBars() != 0) DrawPartInRect(painter, LookPart::kEditField, LookState::kNormal, GetContentRect());
    // The two differ only when bars at the bottom add to the inset. With a status bar of 20 and a
    // bar of 28 above it, the inset is 48, and the separator is drawn 20 above the lower edge.
    if (insets_.bottom != status_bar_height_) {
        const VRect line(0, GetHeight() - status_bar_height_, GetWidth(), 0);
        DrawPartInRect(painter, LookPart::kSeparator, LookState::kNormal,
                       line.InsetBy(-kSeparatorOverhang, 0));
    }
}

bool VDockView::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (code != command_id::kChooseBars) return VView::Notify(sender, code, argument);
    ChooseBars();
    return true;
}

void VDockView::ChooseBars() {
    using enum DockSide;
    // Weak references, because bars may be deleted while the user is being asked.
    BarList bars;
    VArrayBoolean shown;
    VArrayString titles;
    // GetBars leaves floating bars out of their docked sides, so each bar gets one row, the
    // floating ones last.
    for (const DockSide side : {kTop, kLeft, kRight, kBottom, kFloating}) {
        for (VToolBar* bar : GetBars(side)) {
            if (!bar->IsListed() || (bar->IsMenuToolBar() && !ListsMenuToolBar())) continue;
            bars.emplace_back(bar);
            shown.AppendByte(bar->IsUserVisible());
            titles.AppendText(bar->GetTitle() ? bar->GetTitle()->ToWide() : std::to_wstring(bar->GetID()));
        }
    }

    const VWeakRef<VDockView> self(this);
    if (!AskWhichBars(shown, titles) || !self) return;
    int32_t row = 0;
    for (VToolBar* bar : bars) {
        // The row advances before the test for a deleted bar, or the later flags would go to the
        // wrong bars. Rows count from 1.
        const bool wanted = shown.GetBoolean(++row);
        if (!bar) continue;
        bar->SetVisible(wanted);
        bar->SetUserVisible(wanted);
    }
    LayoutDockedViews();
    Notify(this, notice::kBarsChanged);
}

void VDockView::DispatchIdle(bool after_user_event) {
    const VWeakRef<VDockView> self(this);
    VView::DispatchIdle(after_user_event);
    // The base class's idle work may delete this view, hence the check before the flag is read.
    if (self && layout_pending_) LayoutDockedViews();
}

VFloaterTask* VDockView::GetFloaterTask() {
    if (!floater_task_ && CanBeSeen()) {
        auto task = std::make_unique<VFloaterTask>(*this);
        // A task that fails to start is dropped, so the next call tries again.
        if (task->Start()) floater_task_ = std::move(task);
    }
    return floater_task_.get();
}

void VDockView::EndFloaterTask() {
    // Taking the task out of the member first means that a nested call finds none and returns. The
    // local keeps it alive until its messages are read.
    const std::unique_ptr<VFloaterTask> task = std::move(floater_task_);
    if (!task) return;
    const VWeakRef<VView> parent(GetParent());
    task->Stop();
    while (const std::unique_ptr<VMessage> message = task->PopMessage()) {
        // Messages still queued are passed on to the parent rather than lost, except requests to
        // close. A handler may delete the parent, so it is checked each time.
        if (parent && message->GetCode() != notice::kClose) {
            parent->Notify(message->GetSender(), message->GetCode(), message->GetData());
        }
    }
}

void VDockView::Idle(bool) {
    if (floater_task_ && floater_task_->CountWindows() == 0) EndFloaterTask();
}

void VDockView::SetVisible(bool shown) {
    // The comparison needs the old state, so it comes before the base class changes it.
    if (floater_task_ && shown != IsShown()) floater_task_->ShowWindows(shown);
    VView::SetVisible(shown);
}

}  // namespace oldpack
