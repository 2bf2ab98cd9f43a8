/*
 * Draws a cell's text beside an arrow and turns a click on the arrow into a menu for text, date or
 * time. A click on the arrow selects the row, opens the menu through Choose, and stores the answer
 * if the row still shows the same record. A click on the text starts editing or selects, as the
 * sheet's trigger says. The flag armed_ carries over from one click to the next, so that closing a
 * menu does not open it again.
 */
#include "sheet/controls/column_popups.h"

#include "graphics/painter/painter.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "sheet/controls/column_clicks.h"
#include "sheet/controls/date_menu.h"
#include "sheet/controls/text_menu.h"
#include "sheet/controls/time_menu.h"
#include "sheet/gate/user_messages.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/record_finder.h"
#include "sheet/tessera.h"
#include "values/date.h"
#include "values/hour.h"
#include "views/frames/screen_places.h"
#include "views/windows/native_window.h"

namespace {

constexpr int32_t kArrowSize = 14;
/// Between the arrow and the cell's right edge, and between the text and the arrow.
constexpr int32_t kArrowGap = 5;
constexpr int32_t kArrowRoom = 20;
/// A calendar opens on today rather than on an earlier date.
constexpr int16_t kEarliestYear = 1904;

VRect ArrowIn(VExtent cell) {
    // Relative to the cell, so drawing has to move it and hit testing does not. In a cell of 100
    // by 20 the arrow starts at 81, 3.
    return {cell.width - kArrowGap - kArrowSize, cell.height / 2 - kArrowSize / 2, kArrowSize, kArrowSize};
}

}  // namespace

void tsColumnPopup::DrawCell(const tsCellDrawing& drawing, const VText& text, bool) const {
    const VRect& cell = drawing.rect;
    const VRect arrow = ArrowIn(cell.Size());
    if (!IsPressed(drawing.position))
        drawing.painter.DrawPart(LookPart::kDropDownButton, LookState::kNormal,
                                 arrow.MovedBy(cell.Position()));
    // Here arrow.left serves as a width, as it counts from the cell's edge: 81 - 5 leaves 76 for
    // the text in a cell 100 wide.
    DrawLabel(drawing, text, {cell.left, cell.top, arrow.left - kArrowGap, cell.height - 1});
}

int32_t tsColumnPopup::GetCellWidth(const tsTessera& sheet, const VText& text, VPainter& painter,
                                    const tsCellStyle& style) const {
    return TruncateToPixel(GetLabelWidth(sheet, text, painter, style)) + kArrowRoom;
}

bool tsColumnPopup::HitTest(VPoint point, VExtent cell) const {
    return IsInOrOnEdge(ArrowIn(cell), point);
}

void tsColumnPopup::Click(const tsColumnClick& press) {
    if (!HitTest(press.PointInCell(), press.rect.Size())) return ClickText(press);
    press.sheet.SelectLines(Axis::kRows, press.cell.row, 1, SelectionChange::kReplace, press.cell,
                            RedrawMode::kNow);
    // A disarmed control swallows this one click and is armed again for the next.
    if (std::exchange(armed_, true)) OpenMenu(press);
}

void tsColumnPopup::ClickText(const tsColumnClick& press) {
    const int32_t trigger = GetTrigger(press.sheet);
    // With a trigger of 0 a double click is handled like a single one and selects. With a plain
    // trigger, a double click does neither: it matches no double click, and it must not start a
    // selection.
    const bool is_double = press.click.IsDoubleClick() && trigger != 0;
    if (is_double ? MatchesDoubleClick(press.click, trigger) : trigger == click_kind::kPlain) {
        press.sheet.RequestFocus();
        if (press.sheet.Editor().CanEditCell(press.cell)) press.sheet.Editor().EditCellAtClick(press.click);
    } else if (!is_double) {
        TrackSelection(press);
    }
}

void tsColumnPopup::OpenMenu(const tsColumnClick& press) {
    std::unique_ptr<VValue> current = GetPlainValue(press.sheet, press.cell);
    // From here on null alone means no value, which is what Choose expects.
    if (current && current->GetKind() == ValueKind::kEmpty) current.reset();
    if (!press.view) return;

    const VRect cell = ToScreen(*press.view, press.rect.MovedBy(VPoint{} - press.view->GetScrollOrigin()));
    // The corner lies at the arrow's lower edge: in a cell 20 high it is 3 above the bottom. In a
    // cell lower than the arrow, the 0 keeps it at the cell's bottom.
    const VPoint corner{cell.Right(), cell.Bottom() - std::max((cell.height - kArrowSize) / 2, 0)};
    // Taken before the menu opens, to have something to compare the row with afterwards.
    const VAnswer<tsKnownRecord> record = GetSeenRecord(press.sheet, press.cell);
    if (std::unique_ptr<VValue> chosen = Choose(press.sheet, current.get(), corner)) {
        // While the menu was open, the host may have put another record into the row.
        if (IsStillBehind(press.sheet, press.cell, record).Or(true)) {
            StorePressed(press, std::move(chosen));
        } else {
            AlertUser(press.sheet, tsMessage::kRecordsHaveMoved);
        }
    }
    // If the pointer is on the arrow now, the click that closed the menu may still arrive here,
    // and must not open it again.
    armed_ = !HitTest(GetPointerPosition() - cell.Position(), cell.Size());
}

tsColumnTextPopup::tsColumnTextPopup(const HostValue& array)
    : texts_(VEngine::IsArrayKind(array) ? std::max(VEngine::GetArraySize(array), 0) : 0) {
    int32_t index = 0;
    // The host counts array elements from 1, the vector from 0.
    for (VText& text : texts_) VEngine::GetArrayElementText(array, ++index, text);
}

std::unique_ptr<VValue> tsColumnTextPopup::Choose(tsTessera& sheet, const VValue* current,
                                                  VPoint corner) const {
    const VText shown = current ? TextOf(*current) : VText();
    tsTextMenu menu(&sheet, texts_, shown);
    menu.TrackPopup(corner, VMenu::Align::kRight);
    const VText& chosen = menu.GetChosenText();
    if (chosen.IsEmpty() || chosen.View() == shown.View()) return nullptr;
    return std::make_unique<VText>(chosen);
}

std::unique_ptr<VValue> tsColumnDatePopup::Choose(tsTessera& sheet, const VValue* current,
                                                  VPoint corner) const {
    const DateRecord old_date = current ? current->GetDate() : DateRecord();
    VDate shown(old_date);
    // This changes what the calendar opens on, not old_date. Today chosen for an empty cell
    // therefore still differs from the old date and is stored.
    if (old_date.year < kEarliestYear || !shown.IsValid()) shown.SetToday();

    tsDateMenu menu(&sheet, shown.GetDate());
    const std::optional<DateRecord> chosen = menu.Track(corner) ? menu.GetChosenDate() : std::nullopt;
    return chosen && *chosen != old_date ? std::make_unique<VDate>(*chosen) : nullptr;
}

std::unique_ptr<VValue> tsColumnTimePopup::Choose(tsTessera& sheet, const VValue* current,
                                                  VPoint corner) const {
    VHour shown(current ? current->GetHour() : 0);
    if (!current) shown.SetNow();

    tsTimeMenu menu(&sheet, shown.GetHour());
    const std::optional<int32_t> chosen = menu.Track(corner) ? menu.GetChosenTime() : std::nullopt;
    // Without a value the menu opens on the present time, and choosing just that time is a choice
    // too. With a value, the same time answers null.
    return chosen && (!current || *chosen != shown.GetHour()) ? std::make_unique<VHour>(*chosen) : nullptr;
}
