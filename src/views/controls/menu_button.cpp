/*
 * Builds a button from a resource that describes its menu, and makes that menu only when it is
 * first asked for. The constructor stores the description in `recipe_`, GetMenu has MakeMenu turn
 * it into a menu and keeps the result, and MouseDown opens it where GetMenuPosition says. The side
 * given to SetSide decides both how wide the button is and where the menu opens.
 */
#include "views/controls/menu_button.h"

#include "graphics/painter/painter.h"
#include "views/controls/control_resource.h"
#include "views/controls/press_tracking.h"
#include "views/frames/screen_places.h"
#include "views/menus/color_menu.h"
#include "views/menus/font_menu.h"
#include "views/menus/pattern_menu.h"
#include "views/menus/text_menu.h"

namespace oldpack {
namespace {

constexpr size_t kResourceSize = 62;
constexpr int32_t kSpacesAroundTitle = 4;
constexpr int32_t kExtraHeight = 2;
constexpr int32_t kColumnMargin = 8;

}  // namespace

VMenuButton::VMenuButton(VView* parent, const VControlSource& source) : VControl(parent) {
    // Without a resource the recipe keeps kind 0, for which MakeMenu gives no menu.
    const auto resource = BindToSource(*this, source, kKind, kResourceSize, GetBounds());
    if (!resource) return;

    const std::wstring title = RemovePercentPrefix(resource->Text());
    SetTitle(title);
    resource->Skip(sizeof(uint32_t));
    // Parts in braces are evaluated from left to right, so these reads follow the order of the
    // resource's fields and must not be rearranged.
    recipe_ = {.kind = resource->U32(),
               .command = resource->GetStoredCommandID(),
               .file = source.file,
               .id = resource->I16()};

    VPainter& painter = source.painter;
    painter.SetLook(GetLook());
    painter.SetLookFont(LookFont::kMenu);
    // With spaces 3 wide and a title of 40, this is 4 * 3 + 40 = 52.
    minimum_width_ = static_cast<int32_t>(kSpacesAroundTitle * painter.GetCharWidth(L' ')) +
                     static_cast<int32_t>(painter.GetStringWidth(title));
    SetBounds({0, 0, minimum_width_, painter.GetLineHeight() + kExtraHeight}, RedrawMode::kInvalidate);
}

void VMenuButton::CopyFrom(const VFrame& model) {
    VControl::CopyFrom(model);
    const auto& button = static_cast<const VMenuButton&>(model);
    // The menu is not copied, because it was made with a pointer to the model; the copy makes its
    // own from the recipe.
    recipe_ = button.recipe_;
    minimum_width_ = button.minimum_width_;
}

std::shared_ptr<VMenu> VMenuButton::MakeMenu() {
    switch (recipe_.kind) {
        case FourCC("TEXT"):
            return std::make_shared<VTextMenu>(this, recipe_.command, recipe_.file, recipe_.id);
        case FourCC("FONT"): return std::make_shared<VFontMenu>(this, recipe_.command, true);
        case FourCC("FNTT"): return std::make_shared<VFontMenu>(this, recipe_.command, false);
        case FourCC("HCOL"): return std::make_shared<VColorMenu>(this, recipe_.command);
        case FourCC("HPAT"): return std::make_shared<VPatternMenu>(this, recipe_.command);
        default: return nullptr;
    }
}

VMenu* VMenuButton::GetMenu() const {
    // A null result is not remembered, so an unknown kind is tried again at the next call.
    if (!menu_ && (menu_ = const_cast<VMenuButton*>(this)->MakeMenu())) {
        menu_->SetSmallFont(true);
        if (GetLook() > LookKind::kInherited) menu_->SetLook(GetLook());
    }
    return menu_.get();
}

void VMenuButton::SetLook(LookKind look) {
    VControl::SetLook(look);
    // A menu not made yet gets the look from GetMenu instead.
    if (menu_) menu_->SetLook(look);
}

bool VMenuButton::IsInColumn() const {
    // Before the first SetSide `side_` is empty and equals no side, so the button counts as lying
    // in a row.
    return side_ == DockSide::kFloating || side_ == DockSide::kLeft || side_ == DockSide::kRight;
}

void VMenuButton::SetSide(DockSide side) {
    if (side == side_) return;
    side_ = side;
    // In a column 100 wide the room is 92, and a button whose minimum is 52 becomes 92 wide. In a
    // row the room is 0, so the minimum wins.
    const int32_t room = IsInColumn() && GetParent() ? GetParent()->GetWidth() - kColumnMargin : 0;
    SetSize(std::max(room, minimum_width_), GetHeight(), RedrawMode::kInvalidate);
}

VPoint VMenuButton::GetMenuPosition() const {
    const VRect place = ToScreen(*this, GetLocalBounds());
    return IsInColumn() ? VPoint{place.Right(), place.top} : VPoint{place.left, place.Bottom()};
}

void VMenuButton::Draw(VPainter& painter) {
    const LookState state = IsFlat() ? LookState::kNormal : GetValueState();
    DrawPartInRect(painter, LookPart::kMenuButton, state, GetLocalBounds(), GetTitle());
}

bool VMenuButton::MouseDown(VClic&) {
    if (!GetCommand()) return true;
    // Weak references, since both the button and its command may be gone when the menu closes.
    const VWeakRef<VMenuButton> self(this);
    const VWeakRef<VCommand> command = GetCommand();
    command->SetValueLong(nullptr, command_value::kPressed);
    // Shows the pressed state before the menu takes over.
    DrawAtOnce(*this);
    // The chosen command may delete the button, and the menu must outlast that.
    if (GetMenu()) std::shared_ptr(menu_)->TrackPopup(GetMenuPosition());
    if (command) command->SetValueLong(nullptr, command_value::kOff);
    if (self) DrawAtOnce(*this);
    return true;
}

}  // namespace oldpack
