/*
 * Shows the settings of a whole sheet and applies them together. ShowSheet fills the form from the
 * sheet and ShowStandard from fixed values; neither touches the sheet, which changes only in
 * ApplyDialog, within one edit. grid_color_ holds the colour itself, as the pop-up can only tell
 * that it is some other one. shown_counts_ holds the line counts last read from the sheet, so that
 * a number left alone can be told from a typed one.
 */
#include "dialogs/preferences/prefs_dialog.h"

#include <algorithm>

#include "dialogs/popup_choices.h"
#include "files/resources/resource_file.h"
#include "host/system/system.h"
#include "sheet/area_command.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/grid_size.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

constexpr int32_t kMostTypedLines = 0x1000000;
constexpr ColorRef kStandardGridColor = 0xB3B3B3;

/// The form's objects for the columns or the rows.
struct LineObjects {
    VHostForm::Name count;
    VHostForm::Name scroll_bars;
    VHostForm::Name grid_lines;
    VHostForm::Name auto_fit;
    int32_t standard_count;
};

// Vertical grid lines stand between columns, so they go with the columns, as does the horizontal
// scroll bar.
constexpr PerAxis<LineObjects> kObjects = {{"vColCount", "chkHScroll", "chkVGrid", "chkHResize", 2048},
                                           {"vRowCount", "chkVScroll", "chkHGrid", "chkVResize", 65535}};

/// A box, and the command that does the same.
struct CommandBox {
    VHostForm::Name box;
    CommandID command;
};

// One command covers the grid lines of both directions, so both boxes are offered or withheld
// together.
constexpr CommandBox kCommandBoxes[] = {{"chkHScroll", area_command::kShowHorizontalScrollBars},
                                        {"chkVScroll", area_command::kShowVerticalScrollBars},
                                        {"chkHGrid", area_command::kShowGridLines},
                                        {"chkVGrid", area_command::kShowGridLines},
                                        {"chkShowGraphics", area_command::kShowPictures}};

/// Not where the host's program has forbidden the command, or put a method in its place.
bool IsBoxOffered(const tsTessera& sheet, CommandID command) {
    const tsSheetOwner* area = sheet.GetArea();
    // A sheet without an area has no callback, and then the permission alone decides.
    return sheet.IsAreaCommandAllowed(command) && !(area && area->HasCommandCallback(command));
}

}  // namespace

bool tsPrefsDialog::PrepareDialog() {
    SetArrayFromResource("arGridColor", kStringListResource, kColorChoiceList);
    ShowSheet();
    SetObjectEnabled("bDisplAbout", false);
    for (const auto& [box, command] : kCommandBoxes) {
        SetObjectEnabled(box, IsBoxOffered(sheet_, command));
    }
    return true;
}

void tsPrefsDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    for (const Axis axis : kBothAxes) {
        if (name == kObjects[axis].count) CorrectLineCount(axis);
    }
    if (name == "arGridColor") ChooseGridColor();
    if (name == "bRestore") ShowSheet();
    if (name == "bStandard") ShowStandard();
}

void tsPrefsDialog::ApplyDialog() {
    tsSheetSettings& settings = sheet_.Settings();
    // Found out before the edit begins, as the edit needs its kind at the start. If the columns
    // grow while the rows shrink, it counts as a deletion.
    const bool cuts = std::ranges::any_of(
        kBothAxes, [&](Axis axis) { return GetLineCount(axis) < sheet_.Lines(axis).GetCount(); });
    StEdit edit(sheet_);
    // Stands before the first change, so that a refused edit leaves the sheet as it was.
    if (!edit.Begin(tsObstacle::kNone, cuts ? tsUndoAction::kDelete : tsUndoAction::kInsert)) return;
    for (const Axis axis : kBothAxes) {
        const LineObjects& objects = kObjects[axis];
        sheet_.SetScrollBars(axis, GetObjectValue(objects.scroll_bars) != 0, Relayout::kYes);
        ApplyLineCount(axis);
        tsGridLines& lines = settings.grid_lines[axis];
        lines.shown = GetObjectValue(objects.grid_lines) != 0;
        // Both directions get the one colour that the dialog offers.
        lines.color = grid_color_;
        sheet_.LineOptions(axis).auto_fit = GetObjectValue(objects.auto_fit) != 0;
    }
    settings.pictures_shown = GetObjectValue("chkShowGraphics") != 0;
    sheet_.MarkChanged();
}

void tsPrefsDialog::ApplyLineCount(Axis axis) {
    const int32_t count = GetLineCount(axis);
    const int32_t present = sheet_.Lines(axis).GetCount();
    // From 100 lines to 120, this inserts 20 lines at 101; down to 80, the other branch deletes 20
    // lines from 81 on.
    if (count > present) {
        // Undo takes them back as well. It would else bring back the lines that go, and leave these.
        InsertLinesAsEdit(sheet_, {axis, present + 1, count - present}, AdjustSelection::kYes);
    } else if (count < present) {
        DeleteLinesAsEdit(sheet_, {axis, count + 1, present - count});
    }
}

void tsPrefsDialog::ShowSheet() {
    for (const Axis axis : kBothAxes) {
        const LineObjects& objects = kObjects[axis];
        SetObjectValue(objects.scroll_bars, sheet_.HasScrollBars(axis));
        shown_counts_[axis] = sheet_.Lines(axis).GetCount();
        SetObjectValue(objects.count, shown_counts_[axis]);
        SetObjectValue(objects.grid_lines, sheet_.Settings().grid_lines[axis].shown);
        SetObjectValue(objects.auto_fit, sheet_.LineOptions(axis).auto_fit);
    }
    SetObjectValue("chkShowGraphics", sheet_.Settings().pictures_shown);
    // The form has one colour for both directions, and the rows' colour stands for both.
    grid_color_ = sheet_.Settings().grid_lines[Axis::kRows].color;
    ShowGridColor();
}

void tsPrefsDialog::ShowStandard() {
    for (const Axis axis : kBothAxes) {
        const LineObjects& objects = kObjects[axis];
        SetObjectValue(objects.count, objects.standard_count);
        SetObjectValue(objects.auto_fit, 1);
    }
    for (const auto& [box, command] : kCommandBoxes) {
        // A box that is not offered keeps its value; ApplyDialog reads it all the same, and would
        // otherwise change what the command may not.
        if (IsBoxOffered(sheet_, command)) SetObjectValue(box, 1);
    }
    grid_color_ = kStandardGridColor;
    ShowGridColor();
}

void tsPrefsDialog::ShowGridColor() {
    SetObjectValue("arGridColor", PopupChoiceFromColor(grid_color_));
}

void tsPrefsDialog::ChooseGridColor() {
    const auto choice = static_cast<int16_t>(GetObjectValue("arGridColor"));
    // After a cancel the pop-up goes back to the colour that is still held.
    if (!ColorFromPopupChoice(choice, grid_color_)) ShowGridColor();
}

int32_t tsPrefsDialog::GetLineCount(Axis axis) const {
    const int32_t typed = GetObjectValue(kObjects[axis].count);
    const int32_t present = sheet_.Lines(axis).GetCount();
    // The host's program may have made the grid larger than a user can, also while the dialog is open.
    if (typed < 1 || typed == present || typed == shown_counts_[axis]) return present;
    // Lines are deleted with all they hold by commands that say so.
    return std::clamp(typed, std::min(std::max(GetLastUsedLine(sheet_, axis), 1), kMostTypedLines),
                      kMostTypedLines);
}

void tsPrefsDialog::CorrectLineCount(Axis axis) {
    const int32_t count = GetLineCount(axis);
    // Only an entry that GetLineCount would not take as it stands is replaced, with a beep, so the
    // box shows what will be applied.
    if (count == GetObjectValue(kObjects[axis].count)) return;
    SetObjectValue(kObjects[axis].count, count);
    VSystem::Beep();
}
