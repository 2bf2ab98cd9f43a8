/*
 * A tool bar whose menu buttons act as the titles of a menu bar. A press on a title enters a loop
 * that pulls down one menu after another as the pointer moves across the titles, until a menu
 * closes without a successor. The same menus can also be lent to a native menu bar; the frames
 * that it replaces are hidden and remembered, and removing it shows them again. Titles are looked
 * up afresh among the visible sub-frames each time, so hiding one takes it out of both uses.
 */
#include "views/bars/menu_tool_bar.h"

#include <algorithm>

#include "graphics/painter/computing_painter.h"
#include "values/strings/text.h"
#include "views/controls/menu_button.h"
#include "views/controls/press_tracking.h"
#include "views/controls/push_button.h"
#include "views/input/click.h"
#include "views/menus/menu.h"
#include "views/menus/menu_bar.h"
#include "views/toolkit_resources.h"
#include "views/windows/native_window.h"
#include "views/windows/tip.h"

namespace oldpack {
namespace {

constexpr int16_t kMenuButtonID = 9054;
/// From the bar's top right corner.
constexpr VPoint kMenuButtonInset = {4, 3};

void ShowPressed(VMenuButton& title, bool pressed) {
    // A title without a command has nowhere to keep the pressed state and is left as it is.
    if (VCommand* command = title.GetCommand()) {
        command->SetValueLong(nullptr, pressed ? command_value::kPressed : command_value::kOff);
        DrawAtOnce(title);
    }
}

}  // namespace

VMenuToolBar::VMenuToolBar(VView* parent) : VToolBar(parent) {}

VMenuToolBar::VMenuToolBar(VView* parent, VPainter& painter, VResourceFile_base& file, int16_t id)
    : VToolBar(parent) {
    SetID(id);
    VResourceReader resource(file, kKind, id);
    const bool shown = ReadPlacement(resource);
    if (const VString* title = GetTitle()) SetTitle(RemovePercentPrefix(title->ToWide()));
    // In this kind of bar, the flag for a row of its own asks for the menu button.
    const bool has_menu_button = std::exchange(own_row_, true);
    // Two texts for the native menu bar, which has no use for them.
    resource.Skip(2 * VResourceReader::kTextFieldSize);
    // If the items can't be read, the bar gets no button and doesn't join the dock.
    if (!ReadItems(painter, file, resource)) return;
    if (has_menu_button && ShowsItems()) MakeMenuButton(painter);
    JoinDock(shown);
}

VMenuToolBar::~VMenuToolBar() = default;

void VMenuToolBar::Shutdown() {
    menu_bar_.reset();
    VToolBar::Shutdown();
}

void VMenuToolBar::MakeMenuButton(VPainter& painter) {
    auto& button = MakeSubFrame<VPushButton>(
        VControlSource{painter, gResourceChainFile, kMenuButtonID, command_id::kToggleExpansion});
    button.SetToolBarButton(true);
    menu_button_ = &button;
    LayoutItems();
}

void VMenuToolBar::SetMenuButtonShown(bool shown) {
    if (!shown) return DeleteFrame(menu_button_);
    VComputingPainter painter;
    if (!menu_button_) MakeMenuButton(painter);
}

VFrame* VMenuToolBar::Clone(VView* parent) const {
    return FillCopy(*new VMenuToolBar(parent));
}

void VMenuToolBar::CopyFrom(const VFrame& model) {
    VToolBar::CopyFrom(model);
    // The copy's button is found by its place: it has to be the last sub-frame, as it is when made
    // after the items.
    if (static_cast<const VMenuToolBar&>(model).menu_button_) menu_button_ = GetSubFrames().Last();
}

void VMenuToolBar::SetSide(DockSide side) {
    VToolBar::SetSide(side);
    if (menu_button_) menu_button_->SetVisible(HoldsRows(side));
    // The titles of a column take their width from the bar's.
    const int32_t width = std::exchange(width_, GetColumnWidth());
    for (VFrame* frame : GetSubFrames()) {
        if (auto* title = dynamic_cast<VMenuButton*>(frame)) title->SetSide(side);
    }
    width_ = width;
    LayoutItems();
}

void VMenuToolBar::LayoutItems() {
    VToolBar::LayoutItems();
    if (!menu_button_) return;
    // In a bar 400 wide, a button 16 wide goes to 400 - 16 - 4 = 380. The base layout runs first,
    // so that the width is current.
    menu_button_->SetPosition(GetWidth() - menu_button_->GetWidth() - kMenuButtonInset.x, kMenuButtonInset.y,
                              RedrawMode::kInvalidate);
}

// ---- Pulling menus down

std::vector<VMenuButton*> VMenuToolBar::Titles() const {
    std::vector<VMenuButton*> titles;
    for (VFrame* frame : GetSubFrames()) {
        auto* title = dynamic_cast<VMenuButton*>(frame);
        if (title && title->IsVisible()) titles.push_back(title);
    }
    return titles;
}

VMenuButton* VMenuToolBar::TitleAt(VPoint point) const {
    for (VMenuButton* title : Titles()) {
        if (title->IsMouseEnabled() && title->ContainsParentPoint(point)) return title;
    }
    return nullptr;
}

VMenuButton* VMenuToolBar::TitleUnderPointer() const {
    const VPoint pointer = GetPointerPosition();
    // A title covered by another window doesn't count, although the pointer is within its bounds.
    if (::WindowFromPoint({pointer.x, pointer.y}) != GetNativeWindow()) return nullptr;
    return TitleAt(MapWindowPoint(nullptr, GetNativeWindow(), pointer) - GetWindowOrigin());
}

bool VMenuToolBar::DispatchClick(VClic& click) {
    if (click.IsMouseUp() || click.IsContextClick()) return VToolBar::DispatchClick(click);
    // The note is used up by this click whatever it hits. A press that closed a title's menu
    // therefore doesn't open it again, but the next one does.
    const VMenuButton* just_closed = std::exchange(last_opened_, nullptr);
    VMenuButton* title = TitleAt(click);
    if (!title) {
        VToolBar::DispatchClick(click);
    } else if (title != just_closed) {
        TrackMenus(*title);
    }
    return true;
}

void VMenuToolBar::TrackMenus(VMenuButton& first) {
    // A command chosen from a menu may delete the bar, so it is checked before the bar is used
    // again.
    const VWeakRef<VMenuToolBar> self(this);
    for (VMenuButton* title = &first; title;) title = PullDown(*title);
    gTip->SetShowing(true);
    VFrame* under_mouse = nullptr;
    if (self) Notify(this, notice::kGetFrameUnderMouse, &under_mouse);
    // Whatever frame is now under the pointer is told that the mouse left.
    if (under_mouse) under_mouse->MouseLeave();
}

VMenuButton* VMenuToolBar::PullDown(VMenuButton& title) {
    const VWeakRef<VMenuButton> open(&title);
    const VWeakRef<VCommand> command(title.GetCommand());
    VWeakRef<VMenuButton> next;
    // Asking forgets the press that opens the menu, which would otherwise count as one that closes it.
    static_cast<void>(VSystem::IsLeftButtonDown());
    ShowPressed(title, true);
    if (VMenu* menu = title.GetMenu()) {
        // The menu is moved one pixel over the title, upwards in a row and to the left in a
        // column.
        const VPoint overlap = HoldsRows(GetSide()) ? VPoint{0, 1} : VPoint{1, 0};
        menu->TrackPopup(title.GetMenuPosition() - overlap, VMenu::Align::kLeft, [&] {
            // Answering true ends this menu, and the title found becomes the next one to open.
            if (open && TitleUnderPointer() != open) next = TitleUnderPointer();
            return next != nullptr;
        });
    }
    // The title was deleted while its menu was open. Its command may have survived and must not
    // stay pressed.
    if (!open) {
        if (command) command->SetValueLong(nullptr, command_value::kOff);
        return nullptr;
    }
    ShowPressed(title, false);
    // The button is down on this same title, so that press closed the menu. DispatchClick will
    // compare the title with this note and not reopen it.
    if (!next && VSystem::IsLeftButtonDown() && TitleUnderPointer() == &title) last_opened_ = &title;
    return next;
}

// ---- The native menu bar

VMenuBar& VMenuToolBar::BuildMenuBar() {
    if (menu_bar_) return *menu_bar_;
    menu_bar_ = std::make_unique<VMenuBar>(this);
    std::vector<VMenuButton*> titles = Titles();
    // The menus follow the titles' places on the bar, not the order of the sub-frames.
    std::ranges::stable_sort(titles, [](VFrame* a, VFrame* b) { return CompareByPosition(*a, *b) < 0; });
    for (VMenuButton* title : titles) {
        if (!title->GetMenu()) continue;
        title->GetMenu()->SetSmallFont(false);
        menu_bar_->AddMenu(*title->GetMenu());
    }

    // If the bar holds other visible controls, it stays and only its titles and menu button are
    // hidden. Otherwise the whole bar is hidden.
    const bool has_other_controls = std::ranges::any_of(Items(), [this](const VFrame* item) {
        return item->IsControl() && item->IsVisible() && item != menu_button_ &&
               !dynamic_cast<const VMenuButton*>(item);
    });
    if (has_other_controls) {
        hidden_frames_.assign(titles.begin(), titles.end());
        hidden_frames_.push_back(menu_button_);
    } else {
        hidden_frames_.emplace_back(this);
    }
    for (VFrame* frame : hidden_frames_) {
        // The list can hold a null, since the menu button is added whether or not there is one.
        if (frame) frame->SetVisible(false);
    }
    menu_bar_->Show();
    return *menu_bar_;
}

void VMenuToolBar::RemoveMenuBar() {
    menu_bar_.reset();
    // The frames must be visible again before the loop below, because Titles passes over hidden
    // ones and their menus would keep the large font. The exchange empties the list, so a second
    // call shows nothing twice.
    for (VFrame* frame : std::exchange(hidden_frames_, {})) {
        if (frame) frame->SetVisible(true);
    }
    for (VMenuButton* title : Titles()) {
        if (title->GetMenu()) title->GetMenu()->SetSmallFont(true);
    }
}

}  // namespace oldpack
