// The commands that give the selection a style or borders.

#include <algorithm>
#include <optional>

#include "area/routines/routine.h"
#include "core/may_run_host.h"
#include "dialogs/borders/cell_border_dialog.h"
#include "dialogs/styles/default_style_dialog.h"
#include "dialogs/styles/style_dialog.h"
#include "host/system/system.h"
#include "model/styles/cell_style.h"
#include "sheet/editing/repeat_command.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/gate/user_messages.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/undo/undo_manager.h"

namespace {

using namespace area_command;
using Request = tsAreaRequest;

constexpr uint8_t kBorderFrame = kBorderTop | kBorderLeft | kBorderBottom | kBorderRight;
/// The sides that take the current line, for each preset but the last, which removes all lines.
constexpr uint8_t kPresetSides[] = {
    kBorderBottom,   kBorderFrame, kBorderFrame | kBorderInnerVertical, kBorderFrame | kBorderInnerHorizontal,
    kBorderAllSides,
};
// The table has five entries, so the last preset must be the first plus 5. The presets before it
// give the indexes 0 to 4. The last would index past the end, and so has a routine of its own
// below.
static_assert(std::size(kPresetSides) == kLastBorderPreset - kFirstBorderPreset);

MAY_RUN_HOST void ApplyStyle(Request& request, const tsCellStyle& style) {
    // Callers fill in just the attributes they mean to change and leave the others at their
    // defaults. The running command goes along with the style.
    StyleSelection(request.sheet, request.command, style);
}

/// One undo step for a change of fonts, at whose end the rows follow it.
template <typename Change>
MAY_RUN_HOST void ChangeFonts(tsTessera& sheet, Change change) {
    // The group ends when this function returns, also by the early return, so the new row heights
    // belong to the same step as the fonts.
    const StUndoGroup step(sheet.UndoMgr(), tsUndoAction::kStyle);
    change();
    if (!sheet.LineOptions(Axis::kRows).auto_fit) return;
    sheet.AutoFitSelectedRows();
    // An open editor has shrunk with its row, which knows nothing of its text yet.
    sheet.Editor().SelectionStyleChanged();
}

MAY_RUN_HOST void SetAlignment(Request& request) {
    // The parameter can be any number, so its range is checked before the cast. The difference
    // counts from kAlignStandard, which gives 0.
    request.taken = request.parameter >= kAlignStandard && request.parameter <= kAlignRight;
    if (!request.taken) return;
    const auto alignment = static_cast<tsHorizontalAlignment>(request.parameter - kAlignStandard);
    ApplyStyle(request, {.placement = {.horizontal = alignment}});
}

MAY_RUN_HOST void SetFormatOfButton(Request& request) {
    const auto button = std::ranges::find(kFormatButtons, request.parameter, &FormatButton::command);
    // A parameter that belongs to no button still applies a style, with kIdNotSet as its format.
    const uint16_t format = button == std::end(kFormatButtons) ? kIdNotSet : button->format;
    ApplyStyle(request, {.formats = {.numeric = format}});
}

MAY_RUN_HOST void SetChosenFormat(Request& request) {
    tsTextList& formats = request.sheet.Styles().custom_formats;
    // A choice from the list wins over the text. With choice 3 and some text, the format is 3;
    // with choice 0, the text is looked up or added; with neither, the format is kNoFormat.
    const bool is_typed = request.choice <= 0 && !request.text.empty();
    // The length is checked before GetOrAdd, so a text that is too long does not get into the
    // document's list.
    if (is_typed && request.text.size() > formats.GetLongestText()) return VSystem::Beep();
    const uint16_t format = is_typed             ? formats.GetOrAdd(request.text)
                            : request.choice > 0 ? static_cast<uint16_t>(request.choice)
                                                 : kNoFormat;
    ApplyStyle(request, {.formats = {.numeric = format}});
}

MAY_RUN_HOST void SetFontName(Request& request) {
    ChangeFonts(request.sheet, [&]() MAY_RUN_HOST {
        // Looking up the font may add it to the sheet, and this happens within the undo group.
        ApplyStyle(request, {.font = {.id = GetOrAddFont(request.sheet, request.text)}});
    });
}

MAY_RUN_HOST void SetFontSize(Request& request) {
    // The test on the full number also protects the cast below to 16 bits, where 65546 would turn
    // into 10.
    if (request.number < 1 || request.number > kLargestUserFontSize) return VSystem::Beep();
    ChangeFonts(request.sheet, [&]() MAY_RUN_HOST {
        ApplyStyle(request, {.font = {.size = static_cast<uint16_t>(request.number)}});
    });
}

/// A name that no style sheet has removes the selection's range styles. The cells keep their own.
MAY_RUN_HOST void SetStyleSheet(Request& request) {
    tsTessera& sheet = request.sheet;
    // The whole selection is judged before anything is recorded or removed, so a refusal leaves no
    // undo step behind.
    if (!MayEdit(sheet, tsEditGate(sheet).WhyNotGiveStyleSheet(sheet.GetSelection()))) return;
    const auto id = sheet.Styles().style_sheets.FindByText(request.text);
    ChangeFonts(sheet, [&]() MAY_RUN_HOST {
        if (!id) {
            // The recording ends with this block, before ApplyStyle does its own work. Both lie in
            // the group of ChangeFonts, so one undo brings back the range styles together with the
            // rest.
            const StRecorded<tsUndoStyle> recorded(sheet.UndoMgr());
            for (const tsRange& range : sheet.GetSelection()) sheet.RemoveRangeStyles(range);
        }
        ApplyStyle(request, {.style_sheet = id.value_or(kIdNotSet)});
    });
}

template <tsFaceTrait kTrait>
MAY_RUN_HOST void SetFace(Request& request) {
    tsCellStyle style;
    // Zero switches the trait off and any other number switches it on. The other traits keep the
    // default of a new style, so making cells bold says nothing about italic.
    style.font.face[kTrait] = ToFlag(request.number != 0);
    ApplyStyle(request, style);
}

template <tsFlag tsCellStyle::*kAttribute, bool kOn>
MAY_RUN_HOST void SetProtection(Request& request) {
    tsCellStyle style;
    style.*kAttribute = ToFlag(kOn);
    ApplyStyle(request, style);
    // The current cell may be among those just hidden or locked, so the entry bar is brought up to
    // date.
    request.sheet.UpdateEntryBar();
}

void ApplyLine(tsTessera& sheet, uint8_t sides, const tsBorderLine& line) {
    tsBorders borders;
    for (const tsBorderSide side : kBorderSides) {
        // Sides outside the mask keep the default of a new tsBorders. With kBorderBottom as the
        // mask, just the bottom side takes the line.
        if ((sides & side) != 0) borders[side] = line;
    }
    sheet.ApplyBordersToSelection(borders);
}

void ApplyBorderPreset(Request& request) {
    // The command's distance from the first preset is the index, so the first one takes entry 0,
    // kBorderBottom. This holds only while the commands are numbered in the order of the table.
    ApplyLine(request.sheet, kPresetSides[request.command - kFirstBorderPreset],
              request.sheet.Settings().current_border_line);
}

void SetBorderLineStyle(Request& request) {
    // Values out of range are ignored before the cast to 8 bits could change them, and taken stays
    // true. A valid one alters the line for later presets, not the borders that cells already
    // have.
    if (request.parameter < kBorderNone || request.parameter > kBorderLastStyle) return;
    request.sheet.Settings().current_border_line.style = static_cast<uint8_t>(request.parameter);
}

void SetBorderColor(Request& request) {
    // As with the line style, this sets the colour for later presets and applies nothing to the
    // selection.
    SetBorderLineColor(request.sheet.Settings().current_border_line, static_cast<uint32_t>(request.number));
}

void AskBorders(Request& request) {
    tsTessera& sheet = request.sheet;
    const tsBorders borders = sheet.GetSelectionBorders();
    tsCellBorderDialog dialog(borders, sheet.GetSelectionSpans());
    // Accepting the dialog with the borders it started from applies nothing.
    if (request.area.RunDialog(dialog) && dialog.GetBorders() != borders)
        sheet.ApplyBordersToSelection(dialog.GetBorders());
}

// Every row has kWhileTyping, so an open editor stays while its cell gets a new look; that is why
// ChangeFonts has to tell the editor. None has kKeepsSelection, as each of them works on the
// selection or prepares a line for it: a person's hidden selection first gives way to the current
// cell.
constexpr tsAreaRoutine kRoutines[] = {
    {kAlignment, SetAlignment, kWhileTyping},
    {kNumberFormat, SetFormatOfButton, kWhileTyping},
    {kDisplayFormat, SetChosenFormat, kWhileTyping},
    {kFontName, SetFontName, kWhileTyping},
    {kFontSize, SetFontSize, kWhileTyping},
    {kStyleSheet, SetStyleSheet, kWhileTyping},
    {kBold, SetFace<kFaceBold>, kWhileTyping},
    {kItalic, SetFace<kFaceItalic>, kWhileTyping},
    {kUnderline, SetFace<kFaceUnderline>, kWhileTyping},
    {kHideContents, SetProtection<&tsCellStyle::hidden, true>, kWhileTyping},
    {kShowContents, SetProtection<&tsCellStyle::hidden, false>, kWhileTyping},
    {kLockCells, SetProtection<&tsCellStyle::locked, true>, kWhileTyping},
    {kUnlockCells, SetProtection<&tsCellStyle::locked, false>, kWhileTyping},

    {kBordersBottom, ApplyBorderPreset, kWhileTyping},
    {kBordersFrame, ApplyBorderPreset, kWhileTyping},
    {kBordersFrameAndColumns, ApplyBorderPreset, kWhileTyping},
    {kBordersFrameAndRows, ApplyBorderPreset, kWhileTyping},
    {kBordersGrid, ApplyBorderPreset, kWhileTyping},
    {kBordersNone,
     [](Request& r) {
         // The user's current line plays no part here: a line of style kBorderNone goes to all the
         // sides.
         ApplyLine(r.sheet, kBorderAllSides, {kBorderNone, 0, 0, 0});
     },
     kWhileTyping},
    {kBorderLineStyle, SetBorderLineStyle, kWhileTyping},
    {kBorderLineColor, SetBorderColor, kWhileTyping},

    {kCellStyle, [](Request& r) { r.area.RunDialog(tsStyleDialog(r.sheet)); }, kWhileTyping},
    {kDefaultStyles, [](Request& r) { r.area.RunDialog(tsDefaultStyleDialog(r.sheet)); }, kWhileTyping},
    {kCellBorders, AskBorders, kWhileTyping},
};

}  // namespace

// The header declares this span without a size, so rows can be added to the table without a change
// there.
const std::span<const tsAreaRoutine> kStyleRoutines = kRoutines;
