#include "dialogs/styles/style_dialog.h"

#include "host/plugin_strings.h"
#include "sheet/area_command.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

tsStyleDialog::tsStyleDialog(tsTessera& sheet)
    : VDialOrbis(nullptr, "TSStyles"),
      sheet_(sheet),
      fonts_(sheet.Styles().fonts),
      pages_(*this, edited_, fonts_, sheet) {}

bool tsStyleDialog::PrepareDialog() {
    style_sheets_.Add(0, MessageText(tsMessage::kNone));
    style_sheets_.AddEntries(sheet_.Styles().style_sheets);
    SetArrayTexts("arBaseStyles", style_sheets_.GetTexts());
    pages_.FillLists();
    return true;
}

bool tsStyleDialog::InitDialog() {
    selection_style_ = sheet_.GetSelectionStyle();
    ShowStyle(selection_style_);
    return true;
}

void tsStyleDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name == "chkForcedText") applies_forced_text_ = true;
    if (pages_.Edit(name)) return;

    if (name == "arBaseStyles" || name == "chkStyle") {
        if (name == "arBaseStyles") SetObjectValue("chkStyle", 1);
        edited_.style_sheet = style_sheets_.IdAt(GetObjectValue("arBaseStyles")).value_or(kIdNotSet);
        pages_.DrawPreview();
    } else if (name == "chkFace") {
        CompleteFace();
    } else if (name == "bRestore") {
        ShowStyle(selection_style_);
    } else if (name == "bStandard") {
        SetObjectValue("chkFace", 1);
        ShowStyle(sheet_.Styles().default_cell);
    } else if (name == "bOK") {
        ApplyStyle();
    }
}

void tsStyleDialog::ShowStyle(const tsCellStyle& style) {
    edited_ = style;
    SetObjectValue("arBaseStyles", std::max(style_sheets_.ItemOfId(style.style_sheet), 1));
    pages_.ShowStyle();
}

void tsStyleDialog::CompleteFace() {
    const tsStyleFace& standard = sheet_.Styles().default_cell.font.face;
    tsStyleFace& face = edited_.font.face;
    for (size_t trait = kFaceBold; trait <= kFaceShadow; ++trait) {
        if (face[trait] == tsFlag::kNotSet) face[trait] = standard[trait];
    }
    if (GetObjectValue("x0") == 0 && GetObjectValue("x1") == 0 && GetObjectValue("x2") == 0) {
        const bool condensed = standard[kFaceCondense] == tsFlag::kOn;
        const bool extended = standard[kFaceExtend] == tsFlag::kOn;
        face[kFaceCondense] = ToFlag(condensed && !extended);
        face[kFaceExtend] = ToFlag(extended && !condensed);
    }
    pages_.ShowFace();
    pages_.DrawPreview();
}

// What nobody has touched is left out: it would stay with the cells when their style sheet or the default
// changes.
tsCellStyle tsStyleDialog::GetChosenAttributes() const {
    const tsCellStyle nothing;
    const tsCellStyle& shown = selection_style_;
    tsCellStyle style = edited_;
    const auto keep_if = [](bool is_chosen, auto& attribute, const auto& not_set) {
        if (!is_chosen) attribute = not_set;
    };
    const auto keep = [&](Name box, auto& attribute, const auto& former, const auto& not_set) {
        keep_if(GetObjectValue(box) != 0 && attribute != former, attribute, not_set);
    };
    keep("chkStyle", style.style_sheet, shown.style_sheet, kIdNotSet);
    keep("chkSize", style.font.size, shown.font.size, kFontSizeNotSet);
    keep("chkFace", style.font.face, shown.font.face, kFaceNotSet);
    keep("chkTextColor", style.font.text_color, shown.font.text_color, tsColorPair());
    keep("chkZeroColor", style.font.zero_color, shown.font.zero_color, tsColorPair());
    keep("chkMinusColor", style.font.minus_color, shown.font.minus_color, tsColorPair());
    keep("chkBackColor", style.back_color, shown.back_color, tsColorPair());
    keep("chkHAlign", style.placement.horizontal, shown.placement.horizontal, nothing.placement.horizontal);
    keep("chkVAlign", style.placement.vertical, shown.placement.vertical, nothing.placement.vertical);
    keep("chkRotation", style.placement.rotation, shown.placement.rotation, nothing.placement.rotation);
    keep("chkNumericFormat", style.formats.numeric, shown.formats.numeric, kIdNotSet);
    keep("chkStringFormat", style.formats.string, shown.formats.string, kIdNotSet);
    keep("chkBooleanFormat", style.formats.boolean, shown.formats.boolean, kIdNotSet);
    keep("chkDateTimeFormat", style.formats.date_time, shown.formats.date_time, kIdNotSet);
    keep("chkPictureFormat", style.formats.picture, shown.formats.picture, kIdNotSet);
    keep("chkInputFilter", style.input_filter, shown.input_filter, kIdNotSet);
    keep("chkAttributes", style.hidden, shown.hidden, tsFlag::kNotSet);
    keep("chkAttributes", style.locked, shown.locked, tsFlag::kNotSet);
    keep("chkAttributes", style.spell_check, shown.spell_check, tsFlag::kNotSet);
    keep_if(style.wrap != shown.wrap, style.wrap, tsFlag::kNotSet);
    keep_if(applies_forced_text_, style.formats.forced_text, tsFlag::kNotSet);
    style.grid_join = style.fifth_flag = tsFlag::kNotSet;
    style.font.id = kIdNotSet;
    return style;
}

void tsStyleDialog::ApplyStyle() {
    tsCellStyle style = GetChosenAttributes();
    sheet_.Editor().StoreEntryBeforeLock(style);
    const StUndoGroup step(sheet_.UndoMgr());
    const StRecorded<tsUndoStyle> recorded(sheet_.UndoMgr());
    const bool is_font_chosen = GetObjectValue("chkName") != 0 && edited_.font.id != selection_style_.font.id;
    if (const VText* font = fonts_.FindById(edited_.font.id); font && is_font_chosen)
        style.font.id = GetOrAddFont(sheet_, *font);
    sheet_.ApplyStyleToSelection(style);
    if (sheet_.LineOptions(Axis::kRows).auto_fit) sheet_.AutoFitSelectedRows();
    sheet_.MarkChanged();
    sheet_.SetRepeatCommand({.command = area_command::kCellStyle, .style = style});
}
