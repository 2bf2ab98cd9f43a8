/*
 * Draws parts with the pictures of the current Windows theme and leaves the rest to the Windows
 * look. DrawPart first asks whether the application is themed and the device can show a theme,
 * then wraps the request in a ThemedPart. That object sends backgrounds and marks to the theme in
 * device coordinates, and fills, titles and sort arrows to a PartPainter in the painter's own. The
 * state functions translate a LookState into the theme's number for one kind of part. GetMetric
 * answers with sizes that fit these pictures.
 */
#include "graphics/looks/themed_look.h"

#include <vssym32.h>

#include "graphics/gdi/gdi_objects.h"
#include "graphics/looks/part_painter.h"
#include "graphics/looks/themed_scroll_bar.h"

namespace oldpack {
namespace {

using enum LookState;

constexpr int32_t kSortArrowRows = 5;
/// Tool buttons take this code, which no control sends, for `kHot`.
constexpr LookState kHotAlias{-98};

// A pushed-in button that stays on has no theme state of its own and shows as pressed. kMixed
// shows as normal here; DrawPushButton tells it apart by its grey text.
int PushButtonState(LookState state) {
    switch (state) {
        case kPressed:
        case kPressedOn:
        case kOn: return PBS_PRESSED;
        case kHot:
        case kHotOn:
        case kHotMixed: return PBS_HOT;
        case kDisabled: return PBS_DISABLED;
        default: return PBS_NORMAL;
    }
}

int ToolButtonState(LookState state) {
    // The alias becomes kHot first, so that one case serves both.
    switch (state == kHotAlias ? kHot : state) {
        case kDisabled: return TS_DISABLED;
        case kPressed: return TS_PRESSED;
        case kOn: return TS_CHECKED;
        case kHot: return TS_HOT;
        case kHotOn: return TS_HOTCHECKED;
        default: return TS_NORMAL;
    }
}

/// Themes have no mixed radio button; it shows as an unchecked one.
int RadioButtonState(LookState state) {
    switch (state) {
        case kPressed:
        case kPressedMixed: return RBS_UNCHECKEDPRESSED;
        case kPressedOn: return RBS_CHECKEDPRESSED;
        case kDisabled:
        case kDisabledMixed: return RBS_UNCHECKEDDISABLED;
        case kDisabledOn: return RBS_CHECKEDDISABLED;
        case kOn: return RBS_CHECKEDNORMAL;
        default: return RBS_UNCHECKEDNORMAL;
    }
}

int CheckBoxState(LookState state) {
    switch (state) {
        case kPressed: return CBS_UNCHECKEDPRESSED;
        case kPressedOn: return CBS_CHECKEDPRESSED;
        case kPressedMixed: return CBS_MIXEDPRESSED;
        case kDisabled: return CBS_UNCHECKEDDISABLED;
        case kDisabledOn: return CBS_CHECKEDDISABLED;
        case kDisabledMixed: return CBS_MIXEDDISABLED;
        case kOn: return CBS_CHECKEDNORMAL;
        case kMixed: return CBS_MIXEDNORMAL;
        case kHot: return CBS_UNCHECKEDHOT;
        default: return CBS_UNCHECKEDNORMAL;
    }
}

constexpr ThemeElement ExpanderGlyph(bool expanded) {
    return {ThemeClass::kTreeView, TVP_GLYPH, expanded ? GLPS_OPENED : GLPS_CLOSED};
}

/// A theme's images have the screen's size and are blended in, so they get lost on paper and in recordings.
bool CanShowTheme(HDC dc) {
    // Both tests are needed. A recording's device context reports the technology of the device it
    // refers to, so only its object type gives it away, while a printer's has the type of an
    // ordinary context.
    return ::GetObjectType(dc) != OBJ_ENHMETADC && ::GetDeviceCaps(dc, TECHNOLOGY) != DT_RASPRINTER;
}

/// One part on its way to the device.
class ThemedPart {
public:
    ThemedPart(CXPTheme& theme, const PartPainter& draw, LookState state, const VRect& rect)
        : theme_(theme),
          draw_(draw),
          dc_(draw.Painter().GetDC()),
          state_(state),
          rect_(rect),
          device_rect_(draw.Painter().RectToDevice(rect)) {}

    void DrawEditField() const {
        DrawBackground({ThemeClass::kEdit, EP_EDITTEXT, state_ == kDisabled ? ETS_DISABLED : ETS_NORMAL});
        // The fill must follow the theme's background, which would cover it, and come before the
        // text. It spares two pixels on the left and one at the top and bottom: a field of 100 by
        // 20 is filled over 98 by 18.
        draw_.Fill(FieldBackground(state_), Trimmed(rect_, 2, 1, 0, 1));
        draw_.FieldText(state_, Trimmed(rect_, 2, 0, 0, 0));
    }

    void DrawPushButton() const {
        // A theme's button can be partly transparent, as at rounded corners, and what was there
        // before would show through.
        draw_.Painter().EraseRect(rect_);
        DrawBackground({ThemeClass::kButton, BP_PUSHBUTTON, PushButtonState(state_)});
        const bool gray = state_ == kDisabled || state_ == kMixed;
        draw_.Label(gray ? LookColor::kGrayText : LookColor::kWindowText, HorizontalAlign::kCenter, rect_);
    }

    void DrawToolButton(ColorRef face) const {
        draw_.Painter().SetFillBackColorRGB(face);
        draw_.Painter().EraseRect(rect_);
        DrawBackground({ThemeClass::kToolBar, TP_BUTTON, ToolButtonState(state_)});
    }

    void DrawCheckOrRadio(int part, int state) const {
        const ThemeElement mark = {ThemeClass::kButton, part, state};
        // Without a size the mark is left out, but the title is still drawn.
        if (const auto size = theme_.GetDrawnSize(dc_, mark)) {
            // Each half is rounded down by itself: a mark of 13 in a height of 20 starts at 10 - 6
            // = 4, not at 3. It stays at the left end, in the space that MarkTitle keeps free.
            const VPoint offset = {0, device_rect_.height / 2 - size->height / 2};
            theme_.DrawElement(dc_, mark, {device_rect_.Position() + offset, *size});
        }
        draw_.MarkTitle(state_, rect_);
    }

    void DrawGripper() const {
        // The theme's names go by the direction of the bar, not of the gripper: the VERT picture
        // is the lying one. The same holds for the separators in DrawToolSeparator.
        const ThemeElement gripper = {ThemeClass::kRebar, IsUpright() ? RP_GRIPPER : RP_GRIPPERVERT, 1};
        const auto size = theme_.GetTrueSize(dc_, gripper, device_rect_);
        if (!size) return;
        VRect bar = device_rect_;
        // The gripper keeps the part's full length and takes only its thickness from the theme: in
        // 10 by 40, a picture 5 wide gives 5 by 40.
        bar.SetSize(IsUpright() ? size->width : bar.width, IsUpright() ? bar.height : size->height);
        theme_.DrawElement(dc_, gripper, bar);
    }

    void DrawToolSeparator() const {
        DrawBackground({ThemeClass::kToolBar, IsUpright() ? TP_SEPARATOR : TP_SEPARATORVERT, TS_NORMAL});
    }

    void DrawDropDownButton() const {
        DrawBackground(
            {ThemeClass::kComboBox, CP_DROPDOWNBUTTON, state_ == kDisabled ? CBXS_DISABLED : CBXS_NORMAL});
    }

    void DrawScrollBar(const LookScrollBarValues& values) const {
        DrawThemedScrollBar(theme_, dc_, state_, device_rect_, values);
    }

    void DrawHeaderItem(const LookExtra& extra) const {
        const int state = state_ == kPressed ? HIS_PRESSED : state_ == kHot ? HIS_HOT : HIS_NORMAL;
        DrawBackground({ThemeClass::kHeader, HP_HEADERITEM, state});
        // The arrow comes last, since the theme's background would cover it.
        draw_.SortArrow(extra, rect_, kSortArrowRows);
    }

    void DrawTreeExpander(bool expanded) const {
        const ThemeElement glyph = ExpanderGlyph(expanded);
        const auto size = theme_.GetDrawnSize(dc_, glyph);
        if (!size) return;
        // Centres the glyph both ways: 9 pixels in 16 start at 3.
        const VPoint offset = {(device_rect_.width - size->width) / 2,
                               (device_rect_.height - size->height) / 2};
        theme_.DrawElement(dc_, glyph, {device_rect_.Position() + offset, *size});
    }

private:
    // A square counts as upright.
    bool IsUpright() const { return device_rect_.width <= device_rect_.height; }
    void DrawBackground(ThemeElement element) const { theme_.DrawElement(dc_, element, device_rect_); }

    CXPTheme& theme_;
    // A copy, because DrawPart passes a temporary that is gone before the first drawing call.
    PartPainter draw_;
    HDC dc_;
    LookState state_;
    // The same area twice: this one is for `draw_`, and `device_rect_` is for `theme_`. Exchanging
    // them misplaces the drawing wherever the painter's coordinates differ from the device's.
    VRect rect_;
    VRect device_rect_;
};

}  // namespace

bool VXPLookHandler::DrawPart(VPainter& painter, LookPart part, LookState state, const VRect& rect,
                              const VString* text, const LookExtra& extra) {
    // Asked for each part, so a change of theming shows at the next drawing. A missing theme
    // library answers FALSE and ends up here too.
    if (!CXPTheme::IsAppThemed() || !CanShowTheme(painter.GetDC()))
        return VWinLookHandler::DrawPart(painter, part, state, rect, text, extra);
    const ThemedPart themed(theme_, {painter, *this, text}, state, rect);
    switch (part) {
        case LookPart::kEditField: themed.DrawEditField(); break;
        case LookPart::kPushButton: themed.DrawPushButton(); break;
        case LookPart::kToolButton: themed.DrawToolButton(GetColor(LookColor::kFace)); break;
        case LookPart::kRadioButton: themed.DrawCheckOrRadio(BP_RADIOBUTTON, RadioButtonState(state)); break;
        case LookPart::kCheckBox: themed.DrawCheckOrRadio(BP_CHECKBOX, CheckBoxState(state)); break;
        case LookPart::kGripper: themed.DrawGripper(); break;
        case LookPart::kToolSeparator: themed.DrawToolSeparator(); break;
        case LookPart::kDropDownButton: themed.DrawDropDownButton(); break;
        case LookPart::kScrollBar: themed.DrawScrollBar(extra.scroll_bar); break;
        case LookPart::kHeaderItem:
        case LookPart::kHeaderItemLeft:
        case LookPart::kHeaderItemRight: themed.DrawHeaderItem(extra); break;
        case LookPart::kTreeExpander: themed.DrawTreeExpander(extra.expanded); break;
        default: return VWinLookHandler::DrawPart(painter, part, state, rect, text, extra);
    }
    return true;
}

int32_t VXPLookHandler::GetMetric(LookMetric index) const {
    if (!CXPTheme::IsAppThemed()) return VWinLookHandler::GetMetric(index);
    switch (index) {
        case LookMetric::kThemed: return 1;
        case LookMetric::kSpare11: return 14;
        case LookMetric::kSpare12: return 20;
        case LookMetric::kExpanderHeight: return GetExpanderSize().height;
        case LookMetric::kExpanderWidth: return GetExpanderSize().width;
        default: return VWinLookHandler::GetMetric(index);
    }
}

VExtent VXPLookHandler::GetExpanderSize() const {
    // Measured at the first request and then kept, so width and height come from the same
    // measurement. The opened glyph stands for the closed one as well.
    if (!expander_size_) {
        // The base class is named because a plain GetMetric call would come back to this method
        // before the size is set, and never end.
        const VExtent classic = {VWinLookHandler::GetMetric(LookMetric::kExpanderWidth),
                                 VWinLookHandler::GetMetric(LookMetric::kExpanderHeight)};
        expander_size_ = theme_.GetDrawnSize(ScreenDC().Get(), ExpanderGlyph(true)).value_or(classic);
    }
    return *expander_size_;
}

}  // namespace oldpack
