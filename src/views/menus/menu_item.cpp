#include "views/menus/menu_item.h"

#include <algorithm>

#include "graphics/painter/painter_guards.h"
#include "host/system/system.h"
#include "views/commands/shortcut.h"
#include "views/menus/color_menu.h"
#include "views/menus/font_menu.h"
#include "views/menus/pattern_menu.h"

namespace oldpack {
namespace {

constexpr VExtent kIconMargin = {4, 2};

/// How an entry is drawn now.
struct Appearance {
    bool enabled;
    bool hilited;
    bool embossed;

    [[nodiscard]] LookColor Background() const {
        if (hilited) return LookColor::kMenuSelection;
        return VSystem::GetSystemVersion() == SystemVersion::kXP ? LookColor::kWhite : LookColor::kMenu;
    }
    [[nodiscard]] LookColor TextColor() const {
        if (!enabled) return LookColor::kGrayText;
        return hilited ? LookColor::kMenuSelectedText : LookColor::kWindowText;
    }
    [[nodiscard]] IconMode MarkMode() const {
        if (hilited) return IconMode::kWhite;
        if (embossed) return IconMode::kEmbossed;
        return enabled ? IconMode::kNormal : IconMode::kGrayed;
    }
    [[nodiscard]] IconMode PictureMode() const {
        if (enabled) return IconMode::kNormal;
        return hilited ? IconMode::kGrayed : IconMode::kEmbossed;
    }
};

void DrawLabel(VPainter& painter, const std::wstring& text, VPoint start, const Appearance& appearance) {
    if (appearance.embossed) {
        painter.SetTextColor(LookColor::kHighlight);
        painter.MoveTo(start.x + 1, start.y + 1);
        painter.DrawString(text);
    }
    painter.SetTextColor(appearance.TextColor());
    painter.MoveTo(start.x, start.y);
    painter.DrawString(text);
}

int32_t WidthOf(VPainter& painter, const std::wstring& text) {
    return TruncateToPixel(painter.GetStringWidth(text));
}

}  // namespace

VMenuItem::VMenuItem(VMenu& menu, CommandID command)
    : VMenuObject(menu), command_(menu.FindCommand(command)) {}

CommandID VMenuItem::GetCommandID() const {
    return command_ ? command_->GetID() : command_id::kNone;
}

bool VMenuItem::IsEnabled() const {
    const VCommand* menu_command = GetMenu().GetCommand();
    return menu_command && menu_command->IsEnabled() && command_ && command_->IsEnabled();
}

MenuMark VMenuItem::GetMark() const {
    if (!command_) return MenuMark::kNone;
    const auto mark_for = [native = GetMenu().HasNativeMarks()](int32_t value, int32_t checked,
                                                                int32_t mixed) {
        if (value == mixed) return native ? MenuMark::kMixedCharacter : MenuMark::kMixed;
        if (value == checked) return native ? MenuMark::kCheckCharacter : MenuMark::kChecked;
        return MenuMark::kNone;
    };
    if (const VCommand* group = command_->GetGroup(); group && group->GetValue()) {
        return mark_for(group->GetValueLong(), command_->GetID(), command_value::kMixedGroup);
    }
    if (!checkable_) return MenuMark::kNone;
    return mark_for(command_->GetValueLong(), command_value::kOn, command_value::kMixed);
}

const VShortcut* VMenuItem::GetShortcut() const {
    return command_ ? GetMenu().FindShortcut(command_->GetID()) : nullptr;
}

VMenuColumns VMenuItem::Measure(VPainter&, int32_t line_height) {
    height_ = line_height;
    return {};
}

VMenuItemLine::VMenuItemLine(VMenu& menu) : VMenuItem(menu, command_id::kNone) {
    SetEnabledFlag(false);
}

VMenuColumns VMenuItemLine::Measure(VPainter&, int32_t line_height) {
    height_ = HalfOf(line_height);
    return {};
}

void VMenuItemLine::Draw(VPainter& painter, bool, int32_t width, const VMenuColumns&) {
    painter.DrawPart(LookPart::kMenuSeparator, LookState::kNormal, {0, height_ / 2, width, 0});
}

VMenuItemText::VMenuItemText(VMenu& menu, CommandID command, const VStringView& text)
    : VMenuItem(menu, command), text_(text.View()) {}

VMenuItemText::~VMenuItemText() = default;

void VMenuItemText::SetIcon(std::unique_ptr<VIcon> icon) {
    icon_ = std::move(icon);
}

int32_t VMenuItemText::IconOffset() const {
    return icon_ ? icon_->Width() + kIconMargin.width : 0;
}

VMenuColumns VMenuItemText::Measure(VPainter& painter, int32_t line_height) {
    height_ = icon_ ? std::max(line_height, icon_->Height() + kIconMargin.height) : line_height;
    const std::wstring text = GetText();
    VMenuColumns columns;
    columns.check = ::GetSystemMetrics(SM_CXMENUCHECK);
    columns.text = IconOffset() + (text.empty() ? GetCustomWidth(painter) : WidthOf(painter, text));
    if (const VShortcut* shortcut = GetShortcut()) {
        columns.key = WidthOf(painter, shortcut->GetKeyName());
        columns.modifiers = WidthOf(painter, shortcut->GetText()) - columns.key;
    }
    return columns;
}

void VMenuItemText::Draw(VPainter& painter, bool hilited, int32_t width, const VMenuColumns& columns) {
    const bool enabled = IsEnabledFlag() && GetCommand() && GetCommand()->IsEnabled();
    const Appearance appearance{enabled, hilited, GetLook() == LookKind::kWindows2 && !enabled && !hilited};

    painter.SetFillColor(appearance.Background());
    painter.PaintRect({0, 0, width, height_});
    painter.SetTextColor(appearance.TextColor());
    painter.SetLookFont(IsSmallFont() ? LookFont::kMenu : LookFont::kMenuTitle);
    const int32_t baseline = HalfOf(height_ - painter.GetLineHeight()) + painter.GetFontAscent() + 1;

    if (VIcon* mark = GetMarkPicture(GetMark())) DrawCentred(painter, *mark, 0, appearance.MarkMode());
    if (const std::wstring text = GetText(); text.empty()) {
        DrawCustom(painter, hilited, width, columns);
    } else {
        if (icon_) DrawCentred(painter, *icon_, columns.check, appearance.PictureMode());
        DrawLabel(painter, text, {columns.check + IconOffset(), baseline}, appearance);
    }
    if (const VShortcut* shortcut = GetShortcut()) {
        const int32_t x = columns.check + columns.text + VMenuColumns::kShortcutGap;
        DrawLabel(painter, shortcut->GetText(), {x, baseline}, appearance);
    }
}

void VMenuItemText::DrawCentred(VPainter& painter, VIcon& icon, int32_t x, IconMode mode) const {
    icon.SetPosition(x, (height_ - icon.Height()) / 2);
    painter.DrawIcon(icon, mode);
}

std::wstring VMenuItemName::GetText() const {
    return GetCommand() ? GetCommand()->GetTitle() : std::wstring();
}

void VMenuItemSub::SetLook(LookKind look) {
    VMenuItemText::SetLook(look);
    if (sub_menu_) sub_menu_->SetLook(look);
}

VMenu* VMenuItemSubColor::GetSubMenu(VPainter&) {
    return EnsureSubMenu<VColorMenu>();
}

VMenu* VMenuItemSubPattern::GetSubMenu(VPainter&) {
    return EnsureSubMenu<VPatternMenu>();
}

VMenu* VMenuItemSubFont::GetSubMenu(VPainter&) {
    return EnsureSubMenu<VFontMenu>(all_fonts_);
}

VMenuItemSubText::VMenuItemSubText(VMenu& menu, CommandID command, std::unique_ptr<VMenu> sub_menu)
    : VMenuItemSub(menu, command, L"") {
    SetSubMenu(std::move(sub_menu));
}

std::wstring VMenuItemSubText::GetText() const {
    return PeekSubMenu() ? PeekSubMenu()->GetTitle() : std::wstring();
}

}  // namespace oldpack
