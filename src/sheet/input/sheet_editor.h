#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "model/cells/sheet_change.h"
#include "sheet/input/cell_entry.h"
#include "sheet/sheet_types.h"
#include "text/text_types.h"
#include "views/frames/weak_ref.h"

namespace oldpack {
class VCellScrolledView;
class VClic;
class VFrame;
class VKeySwitch;
class VSplittedPane;
class VValue;
}  // namespace oldpack
class tsEditBox;
class tsFrameTextEdit;
class tsInputEditor;
class tsTessera;

/// What an editor holds when it opens.
enum class tsEditStart : bool { kEmpty, kWithContent };

/// Editing the current cell by hand: in an editor over the cell, in the area's entry bar, or in both, which
/// then show the same text. Storing that is up to `tsCellEntry`.
///
/// What is being typed is in the editor, and nowhere else, until its person ends it: by whatever is no
/// typing. A program reads the cell as it was.
class tsSheetEditor {
public:
    explicit tsSheetEditor(tsTessera& sheet) : sheet_(sheet), entry_(sheet) {}

    // ---- The editors ----

    [[nodiscard]] bool IsOpen() const { return box_ || IsEntryBarEdited(); }
    /// The text or picture editor over the cell; null when none is open.
    [[nodiscard]] VFrame* GetInputBox() const { return box_; }
    /// The text editor over the cell; null when none is open.
    [[nodiscard]] tsEditBox* GetEditBox() const;
    /// Null unless the area has an entry bar and shows it.
    [[nodiscard]] tsInputEditor* GetEntryEditor() const;
    [[nodiscard]] bool IsEntryBarEdited() const;
    /// The entry bar's while that is edited, else the edit box, or null.
    [[nodiscard]] tsFrameTextEdit* GetActiveTextEditor() const;
    /// The selection in the text that is being edited; 0 to 0 without one.
    [[nodiscard]] TextRange GetEditSelection() const;
    void SetEditSelection(TextRange selection);
    /// An edit stays with the cell at which it began, wherever the host's program puts the current cell.
    [[nodiscard]] bool IsEditingCell(tsCellPosition cell) const;
    /// The cell for which the last editor has opened.
    [[nodiscard]] tsCellPosition GetCell() const { return cell_; }

    void SetEntryEditor(tsInputEditor& editor);

    // ---- Starting ----

    /// See `WhyNotType`. What the host refuses to tell shows when the entry is stored.
    MAY_RUN_HOST [[nodiscard]] bool CanEditCell(tsCellPosition cell);
    MAY_RUN_HOST [[nodiscard]] bool IsCurrentCellEditable();
    /// False in the frozen panes of a sheet that keeps editing out of them.
    [[nodiscard]] bool CanEditInPane(const VSplittedPane* pane) const;

    /// After a person has moved the current cell: loads its record, and opens the editor if arriving does.
    MAY_RUN_HOST void CurrentCellMoved();
    /// Opens an editor, whether the cell may be edited or not.
    MAY_RUN_HOST void StartEditingCurrentCell(tsEditStart start);
    /// Enter opens the editor with the cell's content; a character replaces that.
    void EditCellWithKey(VKeySwitch& key);
    /// Puts the caret at the click, which is in the sheet's content coordinates.
    void EditCellAtClick(const VClic& click);
    /// Opens the editor with a text that has just been emptied.
    void EditCellErased();
    /// The entry bar is about to take the focus.
    void BeginEntryBarEdit();
    /// When the focus returns to the sheet while an editor is open in a cell, as after a choice in a bar.
    void ResumeTyping();

    // ---- While it lasts ----

    /// Offers a key to the host's method. True when that leaves nothing to do for it.
    MAY_RUN_HOST [[nodiscard]] bool OfferKeyToHost(const VKeySwitch& key);
    /// Gives a key to the open editor. True when the editor has taken it, or a method that heard of the
    /// scrolling has ended the edit.
    [[nodiscard]] bool TypeKey(VKeySwitch& key);
    /// Whether the sheet's settings have this press of Return insert a line break.
    [[nodiscard]] bool BreaksLine(const VKeySwitch& return_key) const;
    /// Whether the sheet's settings keep the arrow keys along an axis from leaving a cell's editor.
    [[nodiscard]] bool KeepsArrows(Axis axis) const;

    /// Shows what the user has made of one editor's text in the other one and in the panes.
    void EditedTextChanged(tsFrameTextEdit& source);
    /// Whether the box deals with a click on its cell. Until then the area takes no other event.
    [[nodiscard]] bool IsPassingClick() const { return is_passing_click_; }
    /// A formula is being typed, so a click on the grid inserts a reference.
    [[nodiscard]] bool IsPointing() const { return pointing_ && GetActiveTextEditor(); }
    /// The text that stands for the edited cell in a pane; none where the editor itself shows.
    [[nodiscard]] std::optional<std::wstring> GetTextToDraw(const VFrame* pane) const;
    /// Ends an entry whose cell has left the view, unless references are being pointed.
    void FollowScroll();

    // ---- Storing and ending ----

    /// While the spelling is being checked, a person can only cancel it.
    MAY_RUN_HOST void FinishEntry() { End(Text::kStored); }
    /// Stores the open entry before a key or a click leads to the cell `next`, if to any. False if it must
    /// not lead there, as the entry has been given back and would be typed anew into the next record. See
    /// also `tsWayFromEntry`.
    MAY_RUN_HOST [[nodiscard]] bool FinishEntryBefore(StPlace& next);
    /// Before cells go to other places, whoever moves them: a formula would read others than its person sees,
    /// so it ends. One that is not complete yet is given back.
    MAY_RUN_HOST void FinishFormula();
    /// For a document that is written in the midst of typing: meanwhile the cell holds the text so far.
    /// Nobody hears of it.
    void WriteWithEntry(const std::function<void()>& write);
    /// Methods hear of the last entry, which has been finished in a program's turn.
    MAY_RUN_HOST void ReportStoredEntry();
    /// Before a person gives cells a style. If that locks or hides them, it means the open entry too, which
    /// could not be stored there any more.
    void StoreEntryBeforeLock(const tsCellStyle& style);
    void CancelEntry() { End(Text::kDropped); }
    /// Ends an entry into one of these cells, which are about to go. Its person gets the text back, to copy.
    void LoseEntryIn(const tsRange& cells);

    // ---- Following what happens ----

    /// Cells have moved.
    void Follow(const tsSheetChange& change);
    /// Shows an editor that is open over its cell in the current pane.
    void LayOverCell();
    void ClickBegins();
    /// A person's event.
    void EventBegins();
    void UpdateEntryBar();
    /// The edit box takes the cell's new font.
    void SelectionStyleChanged();

private:
    enum class Text : bool { kStored, kDropped };

    [[nodiscard]] bool MayStartEditing();
    /// Whether a key that types or erases may open an editor in the current cell. If not, a person is told
    /// why, but only once for a word.
    [[nodiscard]] bool MayType();
    /// Whether a key ends the open entry, wherever the caret is.
    [[nodiscard]] bool FinishesEntry(const VKeySwitch& key) const;
    void End(Text text);
    /// See `FinishEntryBefore`.
    bool End(Text text, StPlace& next);
    [[nodiscard]] VFrame* OpenPictBox(VCellScrolledView& view, const VValue* value);
    [[nodiscard]] VFrame* OpenEditBox(VCellScrolledView& view, const VValue* value);
    /// The editor whose text is to be stored; null when no text has changed.
    [[nodiscard]] tsFrameTextEdit* GetChangedTextEditor() const;
    /// False if a program has ended the edit meanwhile. Then the correction comes too late.
    bool CheckSpelling();
    /// The value that has been entered; null when the cell has it already.
    [[nodiscard]] std::unique_ptr<VValue> GetEnteredValue();
    void CloseEditors();

    tsTessera& sheet_;
    /// The grid owns it, and deletes it with the cell that it lies over.
    VWeakRef<VFrame> box_;
    VWeakRef<tsInputEditor> entry_editor_;
    tsCellPosition cell_;  ///< See `GetCell`.
    tsCellEntry entry_;
    tsCellPosition refused_cell_ = kNoCell;  ///< Where a person was last told why they cannot type.
    bool pointing_ = false;
    bool checking_spelling_ = false;
    bool is_passing_click_ = false;
    bool is_showing_cell_ = false;
};
