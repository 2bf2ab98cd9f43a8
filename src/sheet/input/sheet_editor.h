#pragma once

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
/// What becomes of it:
/// |                 | Who calls                                | The text          | Editor | Keyboard  |
/// |-----------------|------------------------------------------|-------------------|--------|-----------|
/// | `FinishEntry`   | who leads on, or closes the form         | is stored         | closes | the sheet |
/// | `StoreSoFar`    | who reads the cells between two keys     | is stored so far  | stays  | stays     |
/// | `StoreEntry`    | a person's edit or command, from any menu| as `FinishEntry`  |        |           |
/// |                 | a program's                              | as `StoreSoFar`   |        |           |
/// | `CancelEntry`   | Escape                                   | is dropped        | closes | the sheet |
/// | `GiveBackEntry` | who takes away the cell, or its document | is shown, to copy | closes | the sheet |
///
/// What the cell does not take is given back, too.
class tsSheetEditor {
public:
    explicit tsSheetEditor(tsTessera& sheet) : sheet_(sheet), entry_(sheet) {}

    // ---- The editors ----

    [[nodiscard]] bool IsOpen() const { return box_ || IsEntryBarEdited(); }
    /// The text or picture editor over the cell; null when none is open.
    [[nodiscard]] VFrame* GetInputBox() const { return box_; }
    /// The same when it is a text editor.
    [[nodiscard]] tsEditBox* GetEditBox() const;
    /// Null unless the area has an entry bar and shows it.
    [[nodiscard]] tsInputEditor* GetEntryEditor() const;
    [[nodiscard]] bool IsEntryBarEdited() const;
    /// The entry bar's while that is edited, else the edit box, or null.
    [[nodiscard]] tsFrameTextEdit* GetActiveTextEditor() const;
    /// In the text that is being edited; 0 to 0 without one.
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
    /// The entry bar is about to give the focus to another bar. After a choice there, typing goes on in the
    /// cell.
    void GoOnInCell();
    /// When the focus returns to the sheet while an editor is open in a cell, as after a choice in a bar.
    void ResumeTyping();

    // ---- While it lasts ----

    /// Offers a key to the host's method. True when that leaves nothing to do for it.
    MAY_RUN_HOST [[nodiscard]] bool OfferKeyToHost(const VKeySwitch& key);
    /// After a host's method. One that has led away from the edited cell, if that was the current one before,
    /// means the next entry.
    MAY_RUN_HOST void MethodHasRun(bool was_current);
    /// What the edited cell holds by now, if it is the current one. Its look may change, and a formula's
    /// result.
    MAY_RUN_HOST [[nodiscard]] std::optional<std::wstring> GetStoredText();
    /// The same after a method for a command, with the stored text from before it. One for Save may also file
    /// what has been stored so far, and empty the form or go to another record. The entry is over then.
    MAY_RUN_HOST void CommandMethodHasRun(const std::optional<std::wstring>& stored_text);
    /// True when it was for the open editor, or a method that heard of the scrolling has ended the edit.
    [[nodiscard]] bool TypeKey(VKeySwitch& key);
    /// Whether the sheet's settings have this press of Return insert a line break.
    [[nodiscard]] bool BreaksLine(const VKeySwitch& return_key) const;
    /// Whether they keep the arrow keys along an axis from leaving a cell's editor.
    [[nodiscard]] bool KeepsArrows(Axis axis) const;

    /// Shows what the user has made of one editor's text in the other one and in the panes.
    void EditedTextChanged(tsFrameTextEdit& source);
    /// Whether the box deals with a click on its cell. Until then the area takes no other event.
    [[nodiscard]] bool IsPassingClick() const { return is_passing_click_; }
    /// A formula is being typed, so a click on the grid inserts a reference.
    [[nodiscard]] bool IsPointing() const { return pointing_ && GetActiveTextEditor(); }
    /// The text that stands for the edited cell in a pane; none where the editor itself shows.
    [[nodiscard]] std::optional<std::wstring> GetTextToDraw(const VFrame* pane) const;
    /// The cell may have left the view. The next key brings it back.
    void FollowScroll();

    // ---- Storing and ending: see the table ----

    /// What is typed next is another entry. While the spelling is being checked, a person can only cancel it.
    MAY_RUN_HOST void FinishEntry() { End(Text::kStored); }
    /// The same before a key or a click leads to another cell, if to any. False if it must not lead there:
    /// whoever gets the entry back types it anew, which would go into the next record. See also
    /// `tsWayFromEntry`.
    MAY_RUN_HOST [[nodiscard]] bool FinishEntryBefore(StPlace& next);
    /// Whoever is typing goes on, but a picture's editor closes.
    MAY_RUN_HOST void StoreSoFar();
    MAY_RUN_HOST void StoreEntry();
    /// Methods hear of what a program's `StoreEntry` has stored.
    MAY_RUN_HOST void ReportStoredEntry();
    /// Before a person gives cells a style. If that locks or hides them, it means the open entry too, which
    /// could not be stored there any more.
    void StoreEntryBeforeLock(const tsCellStyle& style);
    /// The cell is as it was before, whatever has been stored so far. Without a history that stays.
    void CancelEntry();
    /// If it is in one of these cells.
    void GiveBackEntry(const tsRange& cells);
    /// Before a person's Undo from a menu of the host's. What has been stored already is no new step.
    void FinishEntryBeforeUndo();
    /// The sheet is saved, with what is stored so far. Nobody needs that back.
    void NoteSaved() { entry_.NoteSaved(); }

    // ---- Following what happens ----

    /// A program has given the cell another content. What somebody is typing there will replace that.
    void CellIsReplaced(tsCellPosition cell);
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

    /// A click or a key in this sheet ends an entry in another window.
    void FinishElsewhere();
    [[nodiscard]] bool MayStartEditing();
    /// The same for a key that types or erases. A person is told why not, but once for a word.
    [[nodiscard]] bool MayType();
    /// Whether it leaves an open entry for good, wherever the caret is.
    [[nodiscard]] bool FinishesEntry(const VKeySwitch& key) const;
    void End(Text text);
    /// See `FinishEntryBefore`.
    bool End(Text text, StPlace& next);
    [[nodiscard]] VFrame* OpenPictBox(VCellScrolledView& view, const VValue* value);
    [[nodiscard]] VFrame* OpenEditBox(VCellScrolledView& view, const VValue* value);
    /// The one whose text is to be stored; null when no text has changed.
    [[nodiscard]] tsFrameTextEdit* GetChangedTextEditor() const;
    /// False if a program has ended the edit meanwhile. Then the correction comes too late.
    bool CheckSpelling();
    /// Null when the cell has it already.
    [[nodiscard]] std::unique_ptr<VValue> GetEnteredValue();
    void CloseEditors();

    tsTessera& sheet_;
    /// The grid owns it, and deletes it with the cell that it lies over.
    VWeakRef<VFrame> box_;
    VWeakRef<tsInputEditor> entry_editor_;
    tsCellPosition cell_;  ///< See `GetCell`.
    tsCellEntry entry_;
    tsCellPosition refused_cell_ = kNoCell;  ///< Of which they have been told, and have not gone on since.
    /// A method has heard of a part and deleted its line. The rest is for no other cell.
    bool is_cut_off_ = false;
    bool pointing_ = false;
    bool checking_spelling_ = false;
    bool is_passing_click_ = false;
};
