#pragma once

#include <memory>
#include <optional>
#include <string>

#include "core/may_run_host.h"
#include "model/cells/range.h"
#include "model/cells/sheet_change.h"
#include "sheet/input/cell_entry.h"
#include "sheet/input/placed_entry.h"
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
    /// The entry bar's editor; null unless the area has the bar and shows it.
    [[nodiscard]] tsInputEditor* GetEntryEditor() const;
    [[nodiscard]] bool IsEntryBarEdited() const;
    /// The text editor that takes the keys: the entry bar's while that is edited, else the edit box, or null.
    [[nodiscard]] tsFrameTextEdit* GetActiveTextEditor() const;
    /// The selection in the text that is being edited; 0 to 0 without one.
    [[nodiscard]] TextRange GetEditSelection() const;
    void SetEditSelection(TextRange selection);
    /// Whether an editor is open for the cell, which need not be the current one: a program may move that.
    [[nodiscard]] bool IsEditingCell(tsCellPosition cell) const;
    /// The cell of the open editor, or of the last one.
    [[nodiscard]] tsCellPosition GetCell() const { return entry_.GetCell(); }

    void SetEntryEditor(tsInputEditor& editor);

    // ---- Starting ----

    /// Whether a person may type in the cell: see `WhyNotType`. True where the host does not tell; what it
    /// takes shows when the entry is stored.
    [[nodiscard]] MAY_RUN_HOST bool CanEditCell(tsCellPosition cell);
    [[nodiscard]] MAY_RUN_HOST bool IsCurrentCellEditable();
    /// Whether cells are edited in the pane: not in a frozen one if the sheet keeps editing out of those.
    [[nodiscard]] bool CanEditInPane(const VSplittedPane* pane) const;

    /// After a person has moved the current cell: loads its record, and opens an editor if the sheet's
    /// settings have arriving do so.
    MAY_RUN_HOST void CurrentCellMoved();
    /// Stores an open entry, and opens an editor for the current cell, whether that may be edited or not.
    MAY_RUN_HOST void StartEditingCurrentCell(tsEditStart start);
    /// Opens the editor with the cell's content for Enter, and with the typed character alone for any other
    /// key. If nobody may type there, the person is told why.
    MAY_RUN_HOST void EditCellWithKey(VKeySwitch& key);
    /// Opens the editor with its caret at the click, which is in the sheet's content coordinates.
    MAY_RUN_HOST void EditCellAtClick(const VClic& click);
    /// Opens the editor with the cell's content erased.
    MAY_RUN_HOST void EditCellErased();
    /// Begins an entry into the current cell, as the entry bar is about to take the focus.
    MAY_RUN_HOST void BeginEntryBarEdit();
    /// Gives an open editor over its cell the focus that has returned to the sheet, as after a choice in a
    /// bar.
    void ResumeTyping();

    // ---- While it lasts ----

    /// Offers a key to the host's method, unless it belongs to a word whose cell has gone: see
    /// `tsLostEntries`. True when that leaves nothing to do for it.
    [[nodiscard]] MAY_RUN_HOST bool OfferKeyToHost(const VKeySwitch& key);
    /// Gives a key to the open editor. True when the editor has taken it, or a method that heard of the
    /// scrolling has ended the edit.
    [[nodiscard]] bool TypeKey(VKeySwitch& key);
    /// Whether the sheet's settings have this press of Return insert a line break.
    [[nodiscard]] bool BreaksLine(const VKeySwitch& return_key) const;
    /// Whether the sheet's settings keep the arrow keys along an axis from leaving a cell's editor.
    [[nodiscard]] bool KeepsArrows(Axis axis) const;

    /// Shows what the user has made of one editor's text in the other one and in the panes.
    void EditedTextChanged(tsFrameTextEdit& source);
    /// Whether the edit box deals with the click that has opened it. Meanwhile the area takes no other event.
    [[nodiscard]] bool IsPassingClick() const { return act_ == Act::kPassingClick; }
    /// Whether a formula is being typed, so that a click on the grid inserts a reference.
    [[nodiscard]] bool IsPointing() const { return pointing_ && GetActiveTextEditor(); }
    /// The text that a pane draws in the edited cell; none where the editor itself shows, or without one.
    [[nodiscard]] std::optional<std::wstring> GetTextToDraw(const VFrame* pane) const;
    /// After the panes have scrolled: stores an entry whose cell has left the view, unless `IsPointing`.
    MAY_RUN_HOST void FollowScroll();

    // ---- Storing and ending ----

    /// Stores the open entry, and closes its editors. While its spelling is being checked, a person can only
    /// cancel it.
    MAY_RUN_HOST void FinishEntry() { End(Text::kStored); }
    /// Stores the open entry before a key or a click leads to the cell `next`, if to any. False if it must
    /// not lead there: the person has got the entry back, and would type it anew into the next record, or the
    /// record ahead cannot be found. See also `tsWayFromEntry`.
    [[nodiscard]] MAY_RUN_HOST bool FinishEntryBefore(StPlace& next);
    /// Stores a formula that is being typed before cells go to other places, whoever moves them: it would
    /// read others than its person sees. One that is not complete yet is given back.
    MAY_RUN_HOST void FinishFormula();
    /// For `StOutput`: has the cell hold the text so far. False if there is none, or the cell holds it
    /// already.
    [[nodiscard]] MAY_RUN_HOST bool PlaceEntry();
    /// Has the cell hold again what it did before that, if it does not yet.
    void TakeEntryBack() { placed_.reset(); }
    /// The same before something else is stored in `cell`, if that is the entry's.
    void TakeEntryBackFrom(tsCellPosition cell) {
        if (placed_ && placed_->GetCell() == cell) placed_.reset();
    }
    /// Has methods hear of the last entry, which has been finished in a program's turn.
    MAY_RUN_HOST void ReportStoredEntry();
    /// Stores the open entry before a person gives cells a style that locks or hides them: afterwards it
    /// could not be stored there.
    MAY_RUN_HOST void StoreEntryBeforeLock(const tsCellStyle& style);
    /// Closes the editors, and leaves the cell as it is.
    MAY_RUN_HOST void CancelEntry() { End(Text::kDropped); }
    /// Ends an entry into one of `cells`, which are about to go. Its person gets the whole word back once it
    /// is typed: see `tsLostEntries`.
    MAY_RUN_HOST void LoseEntryIn(const tsRange& cells);

    // ---- Following what happens ----

    /// Has the open entry go along with its cell.
    MAY_RUN_HOST void Follow(const tsSheetChange& change);
    /// Shows an editor that is open over its cell in the current pane.
    MAY_RUN_HOST void LayOverCell();
    /// A click in a cell: whoever cannot type there is told why once more.
    void ClickBegins();
    /// See `tsCellEntry::EventBegins`.
    void EventBegins();
    /// Shows the current cell's content in the entry bar, or what is being typed over the cell.
    MAY_RUN_HOST void UpdateEntryBar();
    /// Gives the edit box the new font of its cell.
    void SelectionStyleChanged();

private:
    enum class Text : bool { kStored, kDropped };
    /// What the editor itself is in the midst of, while a program may ask for anything.
    enum class Act : uint8_t { kNone, kShowingCell, kPassingClick, kCheckingSpelling };

    /// Whether an editor may open in the current cell. If a program has hidden that, goes to the nearest one
    /// that shows.
    [[nodiscard]] MAY_RUN_HOST bool MayStartEditing();
    /// Asks `MayStartEditing` for a key that types or erases. If it may not, the person is told why, but only
    /// once for a word.
    [[nodiscard]] MAY_RUN_HOST bool MayType();
    /// Opens an editor for somebody who may go on from one to the next: before that, the rows of a list
    /// follow their records.
    MAY_RUN_HOST void EditNextCell();
    /// Whether a key ends the open entry, wherever the caret is.
    [[nodiscard]] bool FinishesEntry(const VKeySwitch& key) const;
    MAY_RUN_HOST void End(Text text);
    /// See `FinishEntryBefore`.
    MAY_RUN_HOST bool End(Text text, StPlace& next);
    void OpenPictBox(VCellScrolledView& view, const VValue* value);
    MAY_RUN_HOST void OpenEditBox(VCellScrolledView& view, const VValue* value);
    /// The editor whose text is to be stored; null when no text has changed.
    [[nodiscard]] tsFrameTextEdit* GetChangedTextEditor() const;
    /// Has the host correct the text. False if a program has ended the edit meanwhile, which leaves no use
    /// for that.
    bool CheckSpelling();
    /// The value that has been entered; null when the cell has it already.
    [[nodiscard]] MAY_RUN_HOST std::unique_ptr<VValue> GetEnteredValue();
    void CloseEditors();

    tsTessera& sheet_;
    /// The editor over the cell. The grid owns it, and deletes it with the cell.
    VWeakRef<VFrame> box_;
    VWeakRef<tsInputEditor> entry_editor_;
    tsCellEntry entry_;
    std::unique_ptr<tsPlacedEntry> placed_;  ///< Null unless the sheet is being written out.
    tsCellPosition refused_cell_ = kNoCell;  ///< Where a person was last told why they cannot type.
    bool pointing_ = false;                  ///< See `IsPointing`.
    Act act_ = Act::kNone;
};
