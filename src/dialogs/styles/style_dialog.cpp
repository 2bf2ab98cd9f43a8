#include "dialogs/styles/style_dialog.h"

#include "host/plugin_strings.h"
#include "sheet/area_command.h"
#include "sheet/editing/line_looks.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// What a box marks for applying.
struct Attribute {
    VHostForm::Name box;
    void (*leave_out)(tsCellStyle&);
};

constexpr Attribute kAttributes[] = {
    {"chkStyle", [](tsCellStyle& style) { style.style_sheet = kIdNotSet; }},
    {"chkName", [](tsCellStyle& style) { style.font.id = kIdNotSet; }},
    {"chkSize", [](tsCellStyle& style) { style.font.size = kFontSizeNotSet; }},
    {"chkFace", [](tsCellStyle& style) { style.font.face = kFaceNotSet; }},
    {"chkTextColor", [](tsCellStyle& style) { style.font.text_color = {}; }},
    {"chkZeroColor", [](tsCellStyle& style) { style.font.zero_color = {}; }},
    {"chkMinusColor", [](tsCellStyle& style) { style.font.minus_color = {}; }},
    {"chkBackColor", [](tsCellStyle& style) { style.back_color = {}; }},
    {"chkHAlign", [](tsCellStyle& style) { style.placement.horizontal = tsHorizontalAlignment::kNotSet; }},
    {"chkVAlign", [](tsCellStyle& style) { style.placement.vertical = tsVerticalAlignment::kNotSet; }},
    {"chkRotation", [](tsCellStyle& style) { style.placement.rotation = tsRotation::kNotSet; }},
    {"chkNumericFormat", [](tsCellStyle& style) { style.formats.numeric = kIdNotSet; }},
    {"chkStringFormat", [](tsCellStyle& style) { style.formats.string = kIdNotSet; }},
    {"chkBooleanFormat", [](tsCellStyle& style) { style.formats.boolean = kIdNotSet; }},
    {"chkDateTimeFormat", [](tsCellStyle& style) { style.formats.date_time = kIdNotSet; }},
    {"chkPictureFormat", [](tsCellStyle& style) { style.formats.picture = kIdNotSet; }},
    {"chkInputFilter", [](tsCellStyle& style) { style.input_filter = kIdNotSet; }},
    {"chkAttributes",
     [](tsCellStyle& style) { style.hidden = style.locked = style.spell_check = tsFlag::kNotSet; }},
};

/// What the standard style replaces.
constexpr VHostForm::Name kStandardBoxes[] = {"chkName",      "chkSize",   "chkFace",   "chkTextColor",
                                              "chkBackColor", "chkHAlign", "chkVAlign", "chkRotation"};

}  // namespace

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
    ShowSelection();
    return true;
}

void tsStyleDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name == "chkForcedText") applies_forced_text_ = true;
    if (name == "chkReturn") applies_wrapping_ = true;
    if (pages_.Edit(name)) return;

    if (name == "arBaseStyles" || name == "chkStyle") {
        if (name == "arBaseStyles") SetObjectValue("chkStyle", 1);
        edited_.style_sheet = style_sheets_.IdAt(GetObjectValue("arBaseStyles")).value_or(kIdNotSet);
        ShowStyleSheet();
    } else if (name == "chkFace") {
        CompleteFace();
    } else if (name == "bRestore") {
        ShowSelection();
    } else if (name == "bStandard") {
        for (const Name box : kStandardBoxes) SetObjectValue(box, 1);
        applies_wrapping_ = true;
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

void tsStyleDialog::ShowSelection() {
    for (const Attribute& attribute : kAttributes) SetObjectValue(attribute.box, 0);
    applies_wrapping_ = applies_forced_text_ = false;
    ShowStyle(selection_style_);
}

void tsStyleDialog::ShowStyleSheet() {
    const tsDocumentStyles& styles = sheet_.Styles();
    tsCellStyle style = GetTickedAttributes();
    if (style.style_sheet == kIdNotSet) {
        MergeCellStyle(style, selection_style_);
    } else {
        style = styles.ResolveCellStyle(style, styles.default_cell);
        style.style_sheet = edited_.style_sheet;
    }
    ShowStyle(style);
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

tsCellStyle tsStyleDialog::GetTickedAttributes() const {
    tsCellStyle style = edited_;
    for (const Attribute& attribute : kAttributes) {
        if (GetObjectValue(attribute.box) == 0) attribute.leave_out(style);
    }
    if (!applies_wrapping_) style.wrap = tsFlag::kNotSet;
    if (!applies_forced_text_) style.formats.forced_text = tsFlag::kNotSet;
    style.grid_join = style.fifth_flag = tsFlag::kNotSet;
    return style;
}

void tsStyleDialog::ApplyStyle() {
    tsCellStyle style = GetTickedAttributes();
    sheet_.Editor().StoreEntryBeforeLock(style);
    const std::map<int32_t, int32_t> sized = FindSizedRows(sheet_);
    const StUndoGroup step(sheet_.UndoMgr());
    const StRecorded<tsUndoStyle> recorded(sheet_.UndoMgr());
    const VText* font = fonts_.FindById(style.font.id);
    style.font.id = font ? GetOrAddFont(sheet_, *font) : kIdNotSet;
    sheet_.ApplyStyleToSelection(style);
    FitRowsToStyle(sheet_, sized);
    sheet_.MarkChanged();
    sheet_.SetRepeatCommand({.command = area_command::kCellStyle, .style = style});
}
