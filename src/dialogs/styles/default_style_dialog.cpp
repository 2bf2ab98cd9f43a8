/*
 * Edits the default styles and the named style sheets on copies and writes them to the document
 * only on OK. One style at a time is in edited_, which the pages change in place; SaveEdited puts
 * it back before another is selected or everything is applied. The styles as given at the start
 * are kept beside the working copies, so that StoreStyles can tell what the user changed. The
 * whole change forms one undo group.
 */
#include "dialogs/styles/default_style_dialog.h"

#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "model/styles/styled_text.h"
#include "sheet/content/given_style.h"
#include "sheet/content/resize_lines.h"
#include "sheet/editing/line_looks.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/sheet_sizes.h"
#include "sheet/undo/undo_manager.h"

namespace {

constexpr int16_t kDefaultStyleNameList = 12267;
/// In the order of their names.
constexpr uint16_t kDefaultStyles[] = {kStyleIdDefaultCell, kStyleIdDefaultHeader, kStyleIdPrint};

/// Sizes the headers and the rows for the default fonts.
void FitToDefaultStyles(tsTessera& sheet) {
    SetHeaderSizes(sheet, sheet.GetHeaderSizes(sheet.GetZoomFactor()));

    const tsDocumentStyles& styles = sheet.Styles();
    // Rows must hold the taller of the two fonts: line heights of 12 and 15 give 15 plus
    // kRowPadding.
    const int32_t line_height = std::max(GetLineHeightOf(styles.default_cell.font, styles.fonts),
                                         GetLineHeightOf(styles.default_header.font, styles.fonts));
    const StResizeLines batch(sheet, Axis::kRows);
    tsLineResizer(sheet, Axis::kRows).Resize(0, line_height + kRowPadding);
    if (sheet.LineOptions(Axis::kRows).auto_fit) sheet.AutoFitSelectedRows();
}

}  // namespace

tsDefaultStyleDialog::tsDefaultStyleDialog(tsTessera& sheet)
    : VDialOrbis(nullptr, "TSDefaultStyles"),
      sheet_(sheet),
      given_style_sheets_(sheet.Styles().style_sheets),
      style_sheets_(given_style_sheets_),
      fonts_(sheet.Styles().fonts),
      pages_(*this, edited_, fonts_, sheet) {
    for (const uint16_t id : kDefaultStyles) given_defaults_[id] = *sheet.GetStyleSheetStyle(id);
    defaults_ = given_defaults_;
}

bool tsDefaultStyleDialog::PrepareDialog() {
    FillStyles();
    pages_.FillLists();
    return true;
}

bool tsDefaultStyleDialog::InitDialog() {
    Select(kStyleIdDefaultCell);
    return true;
}

void tsDefaultStyleDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (pages_.Edit(name)) return;
    if (name == "arStyles") {
        // Select overwrites edited_, so the edits have to be saved first.
        SaveEdited();
        Select(entries_.IdAt(GetObjectValue("arStyles")).value_or(kStyleIdDefaultCell));
    } else if (name == "bNewStyle") {
        NewStyleSheet();
    } else if (name == "bRenameStyle") {
        RenameStyleSheet();
    } else if (name == "bDelStyle") {
        DeleteStyleSheet();
    } else if (name == "bRestore") {
        Restore();
    } else if (name == "bOK") {
        Apply();
    }
}

void tsDefaultStyleDialog::FillStyles() {
    entries_ = {};
    for (int16_t item = 1; const uint16_t id : kDefaultStyles)
        entries_.Add(id, PlugInString(kDefaultStyleNameList, item++));
    entries_.AddEntries(style_sheets_, tsIdChoices::Order::kOfTexts);
    SetArrayTexts("arStyles", entries_.GetTexts());
    SetObjectValue("arStyles", entries_.ItemOfId(selected_));
}

void tsDefaultStyleDialog::Select(uint16_t id) {
    selected_ = id;
    const bool is_style_sheet = EditsStyleSheet();
    edited_ = is_style_sheet ? *style_sheets_.GetStyle(id) : defaults_[id];
    SetObjectValue("arStyles", entries_.ItemOfId(id));
    SetObjectEnabled("bRenameStyle", is_style_sheet);
    SetObjectEnabled("bDelStyle", is_style_sheet);
    SetObjectVisible("Inherit@", is_style_sheet);
    pages_.ShowStyle(is_style_sheet              ? tsDefaultStylePages::Kind::kStyleSheet
                     : id == kStyleIdDefaultCell ? tsDefaultStylePages::Kind::kCells
                                                 : tsDefaultStylePages::Kind::kHeaders);
}

void tsDefaultStyleDialog::SaveEdited() {
    if (EditsStyleSheet()) return style_sheets_.SetStyle(selected_, edited_);
    defaults_[selected_] = edited_;
}

void tsDefaultStyleDialog::Restore() {
    // A default goes back to what the sheet has now. For a style sheet Select is enough: it
    // reloads the working copy, which drops the edits since the last save.
    if (!EditsStyleSheet()) defaults_[selected_] = *sheet_.GetStyleSheetStyle(selected_);
    Select(selected_);
}

// own_item is the entry that may keep its name, or 0 for a new one. There is no answer when the
// request is cancelled, nor, after an alert, when the name is in use.
std::optional<std::wstring> tsDefaultStyleDialog::AskName(int32_t own_item) const {
    VText answer;
    if (!gEngine->Request(MessageText(tsMessage::kAskStyleName), answer)) return std::nullopt;
    // Cut before the lookup, so that names differing only beyond the limit count as the same.
    const std::wstring name(answer.View().substr(0, tsTextList::kLongestEntered));
    if (const int32_t item = entries_.ItemOfText(name); item == 0 || item == own_item) return name;
    gEngine->Alert(MessageText(tsMessage::kStyleNameInUse));
    return std::nullopt;
}

void tsDefaultStyleDialog::NewStyleSheet() {
    const std::optional<std::wstring> name = AskName(0);
    if (!name) return;
    SaveEdited();
    const uint16_t id = style_sheets_.GetOrAdd(*name);
    FillStyles();
    Select(id);
}

void tsDefaultStyleDialog::RenameStyleSheet() {
    const std::optional<std::wstring> name = AskName(entries_.ItemOfId(selected_));
    if (!name) return;
    style_sheets_.SetText(selected_, *name);
    FillStyles();
}

void tsDefaultStyleDialog::DeleteStyleSheet() {
    if (!gEngine->ConfirmResourceString(*gResourceChainFile, kMessageList,
                                        static_cast<int16_t>(tsMessage::kDeleteStyle)))
        return;
    // edited_ is not saved here, as its style sheet goes. The list is refilled while selected_
    // still has the old id, and Select then moves on to a default style.
    style_sheets_.RemoveById(selected_);
    FillStyles();
    Select(kStyleIdDefaultCell);
}

void tsDefaultStyleDialog::Apply() {
    SaveEdited();
    // The cell in which somebody types may get the lock from its style sheet or from the default.
    tsDocumentStyles styles;
    // Holds just the new style sheets, to work out the style that the current cell is about to
    // get. This has to come before StoreStyles, which may put the lock in force.
    styles.style_sheets = style_sheets_;
    sheet_.Editor().StoreEntryBeforeLock(styles.ResolveCellStyle(
        GetGivenStyle(sheet_, sheet_.GetCurrentCell()), defaults_[kStyleIdDefaultCell]));
    bool names_are_free = true;
    {
        const StUndoGroup step(sheet_.UndoMgr());
        const StRecorded<tsUndoStyleSheet> recorded(sheet_.UndoMgr());
        names_are_free = StoreStyles();
        sheet_.UpdateStyleSheetCommand();
        FitToDefaultStyles(sheet_);
        sheet_.MarkChanged();
    }
    // The host's program may run meanwhile, and open another document.
    if (!names_are_free) gEngine->Alert(MessageText(tsMessage::kStyleNameInUse));
}

// The host's program may have added fonts and style sheets while the dialog was open. Cells go by their ids.
bool tsDefaultStyleDialog::StoreStyles() {
    bool names_are_free = true;
    tsDocumentStyles& document = sheet_.Styles();
    const auto with_own_font = [&](tsCellStyle style) {
        const VText* name = fonts_.FindById(style.font.id);
        const VText* own = document.fonts.FindById(style.font.id);
        // An id is kept only if it names the same font in both lists. If id 7 has come to mean
        // another font in the document, the font is looked up or added there by name.
        if (name && !(own && own->View() == name->View())) style.font.id = GetOrAddFont(sheet_, *name);
        return style;
    };
    for (const auto& [id, style] : defaults_) {
        if (style != given_defaults_[id]) sheet_.SetStyleSheetStyle(id, with_own_font(style));
    }

    tsStyleSheetList& present = document.style_sheets;
    for (const auto& [id, name] : given_style_sheets_.GetEntries()) {
        // Only sheets that were there at the start are removed, so one added meanwhile survives.
        if (!style_sheets_.FindById(id)) present.RemoveById(id);
    }
    for (const auto& [id, name] : style_sheets_.GetEntries()) {
        const tsCellStyle& style = *style_sheets_.GetStyle(id);
        const VText* given = given_style_sheets_.FindById(id);
        // Untouched sheets are skipped, so that changes made to them in the document meanwhile
        // stand.
        if (given && given->View() == name.View() && *given_style_sheets_.GetStyle(id) == style) continue;
        // A new sheet's id may be taken in the document by now, so it is added by name.
        const uint16_t own_id = given ? id : present.GetOrAdd(name);
        const std::optional<uint16_t> namesake = present.FindByText(name.View());
        // Only a namesake added meanwhile blocks the name. One from the start gets its own turn:
        // with A and B swapped, sheet 1 becomes B while sheet 2 still is B, and sheet 2 then
        // becomes A.
        if (namesake && *namesake != own_id && !given_style_sheets_.FindById(*namesake)) {
            names_are_free = false;
        } else {
            present.SetText(own_id, name);
        }
        present.SetStyle(own_id, with_own_font(style));
    }
    return names_are_free;
}
