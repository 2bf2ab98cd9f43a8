#include "views/controls/choosers.h"

#include "graphics/painter/painter.h"
#include "host/plugin_strings.h"
#include "views/controls/press_tracking.h"
#include "views/menus/color_menu.h"
#include "views/menus/line_dash_menu.h"
#include "views/menus/pattern_menu.h"
#include "views/menus/text_menu.h"

namespace oldpack {
namespace {

constexpr int16_t kNoPatternText = 9016;
constexpr int32_t kNoPattern = 1;
/// Entries with this parameter or a higher one are not widths, and send their own commands.
constexpr int32_t kLineWidthLimit = 100;

template <typename Menu>
std::unique_ptr<VMenu> MakeSmallMenu(VControl& chooser) {
    auto menu = std::make_unique<Menu>(&chooser, chooser.GetCommandID());
    menu->SetSmallFont(true);
    return menu;
}

void StartAtOne(VCommand* command) {
    if (command && command->IsValueNull()) command->SetValueLong(nullptr, 1);
}

const VMenuItem* FindItemWithParameter(const VTextMenu& menu, int32_t parameter) {
    for (const VMenuItem* item : menu.GetItems()) {
        if (item->GetParameter() == parameter) return item;
    }
    return nullptr;
}

void UseBlackPen(VPainter& painter, int32_t size) {
    painter.SetPenSize(size);
    painter.SetPenColor(LookColor::kBlack);
}

bool IsMenu(const VObject* sender) {
    return dynamic_cast<const VMenu*>(sender) != nullptr;
}

}  // namespace

void VColorChooser::DrawSample(VPainter& painter, const VRect& rect) {
    const VCommand& command = *GetCommand();
    const auto value = static_cast<uint32_t>(command.GetValueLong());
    const auto choice = static_cast<int32_t>(value & kRGBMask);
    if (value > kRGBMask && command.GetChoiceList() && choice <= command.CountChoices()) {
        return DrawSampleText(painter, rect, command.GetChoiceText(choice));
    }
    painter.SetFillColorRGB(value);
    painter.PaintRect(rect);
}

std::unique_ptr<VMenu> VColorChooser::MakeMenu() {
    return MakeSmallMenu<VColorMenu>(*this);
}

void VPatternChooser::DrawSample(VPainter& painter, const VRect& rect) {
    const int32_t value = GetCommand()->GetValueLong();
    if (value == kNoPattern) return DrawSampleText(painter, rect, PlugInString(kNoPatternText, 0));
    const std::vector<PatternBits> patterns = LoadMenuPatterns();
    if (value < kNoPattern || value - kNoPattern > std::ssize(patterns)) return;

    painter.SetFillBackColor(LookColor::kWhite);
    painter.EraseRect(rect);
    painter.SetFillColor(LookColor::kBlack);
    painter.SetFillPatternBits(patterns[value - kNoPattern - 1]);
    UseBlackPen(painter, 1);
    painter.FrameAndPaintRect(rect);
    painter.SetFillPattern(Pattern::kSolid);
}

std::unique_ptr<VMenu> VPatternChooser::MakeMenu() {
    return MakeSmallMenu<VPatternMenu>(*this);
}

VLineWidthChooser::VLineWidthChooser(VView* parent, const VControlSource& source)
    : VMenuChooser(parent, source) {
    StartAtOne(GetCommand());
    const VTextMenu menu(this, command_id::kNone, menu_file_, menu_id_);
    if (const VMenuItem* none = FindItemWithParameter(menu, 0)) none_text_ = none->GetText();
}

void VLineWidthChooser::CopyFrom(const VFrame& model) {
    VMenuChooser::CopyFrom(model);
    none_text_ = static_cast<const VLineWidthChooser&>(model).none_text_;
}

void VLineWidthChooser::DrawSample(VPainter& painter, const VRect& rect) {
    const int32_t width = GetCommand()->GetValueLong();
    if (width < 1) return DrawSampleText(painter, rect, none_text_);
    UseBlackPen(painter, std::min(width, rect.height - 2));
    const int32_t y = rect.top + rect.height / 2;
    painter.DrawLine(rect.left, y, rect.Right() - 1, y);
    painter.SetPenSize(1);
}

std::unique_ptr<VMenu> VLineWidthChooser::MakeMenu() {
    auto menu = std::make_unique<VTextMenu>(this, command_id::kNone, menu_file_, menu_id_);
    if (!menu->GetCommand()) return nullptr;
    const VMenuItem* current = FindItemWithParameter(*menu, GetCommand()->GetValueLong());
    menu->GetCommand()->SetValueLong(nullptr, current ? current->GetCommandID() : command_id::kNone);
    return menu;
}

bool VLineWidthChooser::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (!IsMenu(sender) || !GetCommand() || argument.Number() >= kLineWidthLimit) {
        return VMenuChooser::Notify(sender, code, argument);
    }
    GetCommand()->SetValueLong(this, argument.Number());
    DrawAtOnce(*this);
    return VMenuChooser::Notify(this, GetCommandID());
}

VLineDashChooser::VLineDashChooser(VView* parent, const VControlSource& source)
    : VMenuChooser(parent, source) {
    StartAtOne(GetCommand());
}

void VLineDashChooser::DrawSample(VPainter& painter, const VRect& rect) {
    const int32_t value = GetCommand()->GetValueLong();
    if (value < 1 || value > std::ssize(GetDashTable())) return;
    UseBlackPen(painter, 1);
    VLineDashMenu::DrawDash(painter, rect, GetDashTable()[value - 1]);
}

std::unique_ptr<VMenu> VLineDashChooser::MakeMenu() {
    return std::make_unique<VLineDashMenu>(this, GetCommandID(), GetDashTable());
}

bool VLineDashChooser::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (!IsMenu(sender)) return VMenuChooser::Notify(sender, code, argument);
    DrawAtOnce(*this);
    return VMenuChooser::Notify(this, GetCommandID());
}

}  // namespace oldpack
