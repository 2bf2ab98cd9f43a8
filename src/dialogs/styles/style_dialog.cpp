/*
 * Lets the user edit a copy of the selection's style and applies the ticked attributes to the
 * selected cells. `InitDialog` reads the style, and `ShowStyle` puts it into `edited_`, which the
 * pages change directly. Events go to the pages first; the dialog handles the names they do not
 * know. On "bOK", `GetTickedAttributes` reduces `edited_` to what is ticked, and `ApplyStyle` adds
 * the font and stores the result as one undo step.
 */
#include "dialogs/styles/style_dialog.h"

#include "host/plugin_strings.h"
#include "sheet/area_command.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

// `pages_` works on `edited_` and `fonts_` themselves, so both must be declared before it.
// `fonts_` is a copy, which keeps fonts that are merely tried out of the document.
tsStyleDialog::tsStyleDialog(tsTessera& sheet)
    : VDialOrbis(nullptr, "TSStyles"),
      sheet_(sheet),
      fonts_(sheet.Styles().fonts),
      pages_(*this, edited_, fonts_, sheet) {}

bool tsStyleDialog::PrepareDialog() {
    // The entry with id 0 must come first: `ShowStyle` falls back to item 1.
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
    // This is noted before the pages see the name, because the handler returns as soon as they
    // take it. Once set, the mark stays for the life of the dialog.
    if (name == "chkForcedText") applies_forced_text_ = true;
    if (pages_.Edit(name)) return;

    if (name == "arBaseStyles") {
        SetObjectValue("chkStyle", 1);
        // Where no item is selected, the style sheet becomes not set.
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
    // `ItemOfId` gives 0 for an id that is not listed, which is raised to item 1, "none". The id
    // in `edited_` is not changed by this.
    SetObjectValue("arBaseStyles", std::max(style_sheets_.ItemOfId(style.style_sheet), 1));
    pages_.ShowStyle();
}

void tsStyleDialog::CompleteFace() {
    const tsStyleFace& standard = sheet_.Styles().default_cell.font.face;
    tsStyleFace& face = edited_.font.face;
    // Traits that already have a value are kept; the loop needs bold to shadow to be consecutive
    // in the enumeration.
    for (size_t trait = kFaceBold; trait <= kFaceShadow; ++trait) {
        if (face[trait] == tsFlag::kNotSet) face[trait] = standard[trait];
    }
    // No width button is selected when the cells' width is mixed or open. The default's width is
    // then taken, but never both flags at once: if it has condensed and extended on, both become
    // off.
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
    const tsCellStyle nothing;
    tsCellStyle style = edited_;
    // An attribute whose box is not ticked is replaced by its "not set" value, so that applying
    // the style leaves it as it is in the cells.
    const auto drop_unless = [&](Name box, auto& attribute, const auto& not_set) {
        if (GetObjectValue(box) == 0) attribute = not_set;
    };
    drop_unless("chkStyle", style.style_sheet, kIdNotSet);
    drop_unless("chkSize", style.font.size, kFontSizeNotSet);
    drop_unless("chkFace", style.font.face, kFaceNotSet);
    drop_unless("chkTextColor", style.font.text_color, tsColorPair());
    drop_unless("chkZeroColor", style.font.zero_color, tsColorPair());
    drop_unless("chkMinusColor", style.font.minus_color, tsColorPair());
    drop_unless("chkBackColor", style.back_color, tsColorPair());
    drop_unless("chkHAlign", style.placement.horizontal, nothing.placement.horizontal);
    drop_unless("chkVAlign", style.placement.vertical, nothing.placement.vertical);
    drop_unless("chkRotation", style.placement.rotation, nothing.placement.rotation);
    drop_unless("chkNumericFormat", style.formats.numeric, kIdNotSet);
    drop_unless("chkStringFormat", style.formats.string, kIdNotSet);
    drop_unless("chkBooleanFormat", style.formats.boolean, kIdNotSet);
    drop_unless("chkDateTimeFormat", style.formats.date_time, kIdNotSet);
    drop_unless("chkPictureFormat", style.formats.picture, kIdNotSet);
    drop_unless("chkInputFilter", style.input_filter, kIdNotSet);
    // One box stands for all three flags.
    for (tsFlag* flag : {&style.hidden, &style.locked, &style.spell_check})
        drop_unless("chkAttributes", *flag, tsFlag::kNotSet);
    if (!applies_forced_text_) style.formats.forced_text = tsFlag::kNotSet;
    style.grid_join = style.fifth_flag = tsFlag::kNotSet;
    // Ids in `fonts_` may be unknown to the document, so the id is left out here and `ApplyStyle`
    // fills it in.
    style.font.id = kIdNotSet;
    return style;
}

void tsStyleDialog::ApplyStyle() {
    tsCellStyle style = GetTickedAttributes();
    sheet_.Editor().StoreEntryBeforeLock(style);
    // The group is opened before the font is added, so that adding it belongs to the same step as
    // the change of the cells. `recorded` is destroyed before `step`, while the group still
    // exists.
    const StUndoGroup step(sheet_.UndoMgr());
    const StRecorded<tsUndoStyle> recorded(sheet_.UndoMgr());
    // The dialog's id is used only to find the name; the id that is applied comes from the
    // document's own list.
    if (const VText* font = fonts_.FindById(edited_.font.id); font && GetObjectValue("chkName") != 0) {
        style.font.id = GetOrAddFont(sheet_, *font);
    }
    sheet_.ApplyStyleToSelection(style);
    // Rows are fitted after the style is applied, since their heights may depend on it.
    if (sheet_.LineOptions(Axis::kRows).auto_fit) sheet_.AutoFitSelectedRows();
    sheet_.MarkChanged();
    // The command keeps the reduced style with the document's font id, so a repeat applies the
    // same attributes.
    sheet_.SetRepeatCommand({.command = area_command::kCellStyle, .style = style});
}
