#pragma once

#include <memory>
#include <optional>
#include <set>
#include <span>

#include "core/may_run_host.h"
#include "model/cells/cell_data.h"
#include "model/cells/range_list.h"
#include "model/cells/sheet_change.h"
#include "model/language_error.h"
#include "model/styles/document_styles.h"
#include "sheet/common_style_memo.h"
#include "sheet/host_event.h"
#include "sheet/persons_place.h"
#include "sheet/settings.h"
#include "sheet/sheet_types.h"
#include "sheet/turn.h"
#include "views/grid/cell_view.h"

class StReplacingDocument;
class tsAllowedNames;
class tsCellDragging;
class tsCellNameList;
class tsDependencyManager;
class tsEdgeList;
class tsHeader;
class tsPictureList;
class tsSheetOwner;
class tsSheetEditor;
class tsSheetLinks;
class tsSheetPrinting;
class tsUndoMgr;
struct HostField;
struct tsHeaderSettings;
struct tsHostHooks;
struct tsSheetDocument;
struct tsTextOverflow;

/// The spreadsheet: a grid with the document on top of it.
///
/// Each group of members below is defined in the file that its heading names. State that belongs to one topic
/// is an object of that topic. A new sheet has no cells: `ResetToNewDocument` or a document's reader follows.
class tsTessera : public VCellView {
public:
    static constexpr OSType kKind = FourCC("TESS");

    // ---- The sheet as a whole: tessera.cpp ----

    /// `area` is the plug-in area that shows it.
    explicit tsTessera(VView* area);
    ~tsTessera() override;
    MAY_RUN_HOST void Shutdown() override;
    [[nodiscard]] OSType GetKind() const override { return kKind; }

    /// Empties the sheet, down to no columns and rows. Default styles, settings and call-backs stay. Hold the
    /// answer until the new document is whole.
    [[nodiscard]] MAY_RUN_HOST StReplacingDocument ClearDocument();
    /// Gives an empty sheet the size and the look of a new document.
    MAY_RUN_HOST void ResetToNewDocument();
    /// Whether the sheet has ever been reset.
    [[nodiscard]] bool IsReady() const { return ready_; }

    [[nodiscard]] bool IsModified() const { return modified_; }
    void SetModified(bool modified = true) {
        modified_ = modified;
        ++change_count_;
    }
    /// Rises with each change of the document.
    [[nodiscard]] uint64_t GetChangeCount() const { return change_count_; }
    /// The area redraws the sheet at its next idle time.
    void RequestRedraw() { SetRedrawRequested(true); }
    /// Marks the sheet as modified, and has the area redraw it.
    void MarkChanged() {
        SetModified();
        RequestRedraw();
    }

    [[nodiscard]] tsSheetSettings& Settings() { return settings_; }
    [[nodiscard]] const tsSheetSettings& Settings() const { return settings_; }
    [[nodiscard]] tsDocumentStyles& Styles() { return styles_; }
    [[nodiscard]] const tsDocumentStyles& Styles() const { return styles_; }
    [[nodiscard]] tsSheetDocument& Document() const { return *document_; }
    [[nodiscard]] tsCellNameList& CellNames() const { return *cell_names_; }
    [[nodiscard]] tsEdgeList& Edges() const { return *edges_; }
    [[nodiscard]] tsAllowedNames& AllowedNames() const { return *allowed_names_; }
    [[nodiscard]] tsPictureList& Pictures() const { return *pictures_; }
    [[nodiscard]] tsSheetPrinting& Printing() const { return *printing_; }
    [[nodiscard]] tsCellDragging& Dragging() const { return *dragging_; }
    [[nodiscard]] tsUndoMgr& UndoMgr() const { return *undo_; }

    /// The last column and row.
    [[nodiscard]] tsCellPosition GetGridEnd() const { return {GetColumnCount(), GetRowCount()}; }
    /// The part of the range that lies in the grid.
    [[nodiscard]] tsRange ClipToGrid(const tsRange& range) const {
        return range.Intersection({1, 1, GetColumnCount(), GetRowCount()});
    }

    // ---- Language errors: sheet_errors.cpp ----

    /// Keeps the code, notes the sheet's area as that of the last error, and throws `tsLanguageError`.
    [[noreturn]] void RaiseError(TSLanguageErrorKind error);
    /// Raises an error as `RaiseError` does, but only keeps `kErrorNone`.
    void SetError(TSLanguageErrorKind error);
    void KeepError(TSLanguageErrorKind error) { last_error_ = error; }
    [[nodiscard]] TSLanguageErrorKind GetError() const { return last_error_; }

    /// Raises `kErrorColumnOutside` or `kErrorRowOutside` for a line that the sheet does not have, but not
    /// for `kEndOfSheet`.
    void CheckLine(Axis axis, int32_t line);
    /// Raises `kErrorColumnOutside` or `kErrorRowOutside` for a cell that the sheet does not have.
    void CheckCellBounds(tsCellPosition cell);
    /// Raises `kErrorColumnOutside` or `kErrorRowOutside` for a range that reaches out of the sheet, but not
    /// for one to `kEndOfSheet`.
    void CheckRangeBounds(const tsRange& range);

    // ---- Reading cells: sheet_reading.cpp ----

    /// The stored cell, or null.
    [[nodiscard]] tsCellData* GetCellData(tsCellPosition cell) const {
        return static_cast<tsCellData*>(GetCell(cell));
    }
    /// `for (const auto [position, cell] : sheet.CellsIn(range))`
    [[nodiscard]] CellWalk<tsCellData> CellsIn(const tsRange& range) const { return {*this, range}; }
    [[nodiscard]] CellWalk<tsCellData> AllCells() const { return CellsIn(tsRange::WholeSheet()); }
    /// What the position shows: in the linked range its column's records, elsewhere the stored cell. May be
    /// null.
    [[nodiscard]] tsCellData* GetContent(tsCellPosition cell) const;
    /// Whether the cell shows the host's data: in the linked range, and in a bound cell.
    [[nodiscard]] bool ShowsHostData(tsCellPosition cell) const;

    [[nodiscard]] MAY_RUN_HOST ValueKind GetValueKindAt(tsCellPosition cell);
    /// A copy of the cell's value; null without one.
    [[nodiscard]] MAY_RUN_HOST std::unique_ptr<VValue> GetCellValueCopy(tsCellPosition cell);
    /// What the user would type to get this content: the text of a formula, else the value.
    [[nodiscard]] MAY_RUN_HOST std::unique_ptr<VValue> GetCellContentValue(tsCellPosition cell);
    [[nodiscard]] MAY_RUN_HOST std::optional<double> GetCellNumber(tsCellPosition cell);
    /// The text as it is shown.
    [[nodiscard]] MAY_RUN_HOST VText GetCellText(tsCellPosition cell);
    [[nodiscard]] MAY_RUN_HOST VText GetCellTextWithStyle(tsCellPosition cell, const tsCellStyle& style);
    /// The style in force at a cell or a header.
    [[nodiscard]] tsCellStyle GetCellStyle(tsCellPosition cell,
                                           tsStyleDefaults defaults = tsStyleDefaults::kWith) const;

    // ---- Writing cells: sheet_writing.cpp ----

    /// Enters a value, or none, with undo, host events, auto-fit and recalculation. A position that is bound
    /// to the host passes the value on. False when that is not allowed, or when a person has entered a text
    /// of the wrong kind for it.
    MAY_RUN_HOST bool SetCellValue(tsCellPosition cell, std::unique_ptr<VValue> value,
                                   tsEntry entry = tsEntry::kAsTyped);
    /// The cell that `SetCellValue` would store; null for no value and for an empty text.
    [[nodiscard]] std::unique_ptr<tsCellData> MakeCellFromValue(tsCellPosition cell,
                                                                std::unique_ptr<VValue> value,
                                                                tsEntry entry = tsEntry::kAsTyped);
    /// Replaces the content, even a bound one, by a prepared cell or none, with undo, auto-fit and
    /// recalculation. The position keeps its style.
    MAY_RUN_HOST void ReplaceContent(tsCellPosition cell, std::unique_ptr<tsCellData> content,
                                     tsReport report);

    /// Has the grid hold a cell, which takes over the old one's style unless it has its own, or none. Answers
    /// the old one, if any. Edits go through `StoreInSheet`.
    std::unique_ptr<tsCellData> SetCell(tsCellPosition cell, std::unique_ptr<tsCellData> data);

    /// Binds a cell to a field of the host, with undo and recalculation. False for a position of the linked
    /// range.
    MAY_RUN_HOST bool SetFieldCell(tsCellPosition cell, HostField field);
    /// Binds a cell to a variable of the host, with undo and recalculation. False for a position of the
    /// linked range.
    MAY_RUN_HOST bool SetVariableCell(tsCellPosition cell, const VStringView& name);

    /// Names a cell, with undo and recalculation. An empty name, or one that is taken, adds nothing.
    void AddCellName(tsCellPosition cell, const VStringView& name);

    // ---- Recalculation: sheet_recalculation.cpp ----

    /// The cell for a formula; null if the text is none. One that does not compile still makes a cell.
    [[nodiscard]] std::unique_ptr<tsCellData> MakeFormulaCell(tsCellPosition cell, const VString& text);
    /// Recalculates the volatile cells and those that depend on the range, or notes the range while
    /// recalculation is not automatic.
    void ContentChanged(const tsRange& range);
    /// Recalculates the volatile cells, among which are all formulas that use cell names.
    void RecalcVolatileCells();
    /// Recalculates the formulas that read the range, whether recalculation is automatic or not.
    void RecalcRangeDependents(const tsRange& range);
    /// Recalculates the formulas that read the lines, whether recalculation is automatic or not.
    void RecalcLineDependents(const tsLineSpan& lines);
    /// Recalculates the formulas that read the linked rows of these columns, whether recalculation is
    /// automatic or not, and the volatile cells, which may read them by a name or a text.
    void RecalcLinkedDependents(int32_t first_column, int32_t last_column);
    /// Lets the references of all formulas follow a block whose cells have been moved.
    void AdjustFormulasForMove(const tsBlockMove& move);

    void Recalculate(tsRecalculation what);
    [[nodiscard]] bool IsAutoRecalc() const { return auto_recalc_; }
    /// Switches automatic recalculation. To switch it on recalculates what waits.
    void SetAutoRecalc(bool automatic);
    /// Takes the setting over from a document, and recalculates nothing.
    void RestoreAutoRecalc(bool automatic) { auto_recalc_ = automatic; }

    [[nodiscard]] tsDependencyManager& Dependencies() const { return *dependencies_; }

    // ---- Styles and borders: sheet_styles.cpp, sheet_borders.cpp ----

    /// The attributes that all cells of the ranges, or all selected cells, have in common.
    [[nodiscard]] tsCellStyle GetCommonStyle(const VCellRangeList& ranges) const;
    [[nodiscard]] tsCellStyle GetSelectionStyle() const { return GetCommonStyle(GetSelection()); }

    /// The style with the id of a style sheet or one of the `kStyleId...` constants. Null for an unknown id.
    [[nodiscard]] const tsCellStyle* GetStyleSheetStyle(uint16_t id) const;
    void SetStyleSheetStyle(uint16_t id, const tsCellStyle& style);
    uint16_t GetOrAddStyleSheet(const VStringView& name);
    /// Fills the choices of the style-sheet pop-up.
    void UpdateStyleSheetCommand();

    /// Gives the range a style that cells may share, without undo. A few cells take it themselves; more get a
    /// range style.
    void ApplyStyleToRange(const tsRange& range, const tsStyleRef& style,
                           tsStyleSource source = tsStyleSource::kEdit);
    /// Gives the range a style, without undo.
    void ApplyStyle(const tsRange& range, const tsCellStyle& style);
    /// Gives the selected cells a style, without undo. Selected columns and rows leave their frozen titles
    /// out, also from then on.
    void ApplyStyleToSelection(const tsCellStyle& style);
    /// Removes attributes, as bits of `kStyleMaskAll`, from the range styles of these cells, without undo.
    void RemoveRangeStyles(const tsRange& range, uint32_t mask = kStyleMaskAll);
    /// Removes the range styles and the cells' own, without undo.
    void ClearStyles(const tsRange& range);
    /// Gives the position its own style, or none, making or dropping an empty cell as needed.
    void SetCellStyleObject(tsCellPosition cell, tsStyleRef style);

    /// The cells of the range that have a style of their own, in column, then row order.
    [[nodiscard]] std::vector<tsStyleCell> SaveCellStyles(const tsRange& range = tsRange::WholeSheet()) const;
    /// Lets row and cell styles follow a sort of the rows from `first_row` on, as far as the settings ask.
    /// `old_places[i]` counts from 1 and has become i + 1.
    void ReorderStylesAfterSort(int32_t first_row, std::span<const int32_t> old_places);

    /// Gives the selection these borders, with undo, and makes them the current ones.
    void ApplyBordersToSelection(const tsBorders& borders);
    /// Gives the range these borders, without undo.
    void ApplyBordersToRange(const tsRange& range, const tsBorders& borders);
    [[nodiscard]] tsBorders GetSelectionBorders() const;

    // ---- Columns and rows: editing/edit_lines.cpp, sheet_headers.cpp, sheet_sizes.cpp ----

    /// Inserts columns or rows, without undo. Everything that the document keeps by position follows. The new
    /// lines take the styles of the line they push on.
    MAY_RUN_HOST void InsertLines(Axis axis, int32_t before, int32_t count, AdjustSelection adjust) override;
    /// Inserts rows for the linked range, which continue the row above them.
    MAY_RUN_HOST void InsertRowsLikeAbove(int32_t before, int32_t count);
    /// Deletes columns or rows, with undo, as what goes could not come back else.
    MAY_RUN_HOST void DeleteLines(Axis axis, int32_t first, int32_t count, AdjustSelection adjust) override;

    /// What the line has of its own; null for nothing.
    [[nodiscard]] tsHeader* GetHeader(Axis axis, int32_t line) const;
    [[nodiscard]] tsHeaderSettings GetHeaderSettings(Axis axis, int32_t line) const;
    void SetHeaderSettings(Axis axis, int32_t line, tsHeaderSettings settings);
    /// The line's title: its own, or else a column's letters or a row's number.
    [[nodiscard]] VText GetLineTitle(Axis axis, int32_t line) const;
    /// Gives the line a title, or none for null. `own_title` is for columns: see `tsHeaderSettings`.
    void SetLineTitle(Axis axis, int32_t line, const VString* title, bool own_title = false);
    [[nodiscard]] bool HasPageBreak(Axis axis, int32_t line) const;

    /// Gives a line another size, without undo. Line 0 is the default size.
    MAY_RUN_HOST void ResizeLine(Axis axis, int32_t line, int32_t size,
                                 tsFrozenLayout layout = tsFrozenLayout::kUpdate);
    /// Makes a shown row as tall as its content in these columns needs, but never lower. Without undo, and
    /// without laying out the frozen area.
    MAY_RUN_HOST void GrowRowToFit(int32_t row, int32_t first_column, int32_t last_column);
    /// Whether a program has hidden the row by giving it no height. It stays so whatever its cells get, until
    /// somebody sets or fits the height itself.
    [[nodiscard]] bool HasNoHeight(int32_t row) const;
    MAY_RUN_HOST void ShowLine(Axis axis, int32_t line, bool shown,
                               tsFrozenLayout layout = tsFrozenLayout::kUpdate);
    /// After cells have gone to other positions: tells all that keeps positions for a while.
    MAY_RUN_HOST void CellsHaveMoved(const tsSheetChange& change);
    /// Shows or hides the headers that title the columns, or the rows.
    MAY_RUN_HOST void ShowHeaders(Axis axis, bool show, bool force, tsFrozenLayout layout);
    /// Gives all selected columns or rows a size, as one undo step. That becomes the command to repeat.
    MAY_RUN_HOST void SetSelectedLinesSize(Axis axis, int32_t size);
    /// Fits the heights of the selected rows to their contents, as one undo step.
    MAY_RUN_HOST void AutoFitSelectedRows();

    // ---- Measures and extents: sheet_sizes.cpp, sheet_extents.cpp ----

    /// The unzoomed width that the column's content in these rows needs.
    [[nodiscard]] MAY_RUN_HOST int32_t GetDefaultColumnWidth(int32_t column, int32_t first_row,
                                                             int32_t last_row) override;
    /// The unzoomed height that the row's content in these columns needs.
    [[nodiscard]] MAY_RUN_HOST int32_t GetDefaultRowHeight(int32_t row, int32_t first_column,
                                                           int32_t last_column) override;
    /// The width of the row headers and the height of the column headers, in the default header font.
    [[nodiscard]] VExtent GetHeaderSizes(double zoom = 1.0) const;
    /// The width that the column needs for its own title and the first records that it shows.
    [[nodiscard]] MAY_RUN_HOST int32_t GetNeededHeaderWidth(int32_t column, VPainter& painter);
    /// Widens a cell's rectangle over the free cells into which its text runs.
    [[nodiscard]] VRect ExtendTextRect(tsCellPosition cell, VRect rect, const tsTextOverflow& overflow,
                                       Zoom zoom) const;

    /// The last column and row with content in the range, or in the linked range; 0 without any.
    [[nodiscard]] tsCellPosition GetUsedExtent(const tsRange& range = tsRange::WholeSheet()) const;
    /// The first column and row with content; `kEndOfSheet` without any.
    [[nodiscard]] tsCellPosition GetFirstUsedCell() const;
    /// The used extent with pictures and borders. Nothing when no range is given and there is nothing to
    /// draw.
    [[nodiscard]] std::optional<tsCellPosition> GetContentExtent(const tsRange* range = nullptr) const;
    /// The smallest range around the values of the range; empty without any.
    [[nodiscard]] MAY_RUN_HOST tsRange GetValueBounds(const tsRange& range);
    /// The next position from the current cell that holds no cell, wrapping around; `kNoCell` when there is
    /// none.
    [[nodiscard]] tsCellPosition FindNextEmptyCell(Axis axis, int32_t step) const;

    // ---- The selection ----

    /// Whether more than a single cell is selected and some of it lies in the linked rows.
    [[nodiscard]] bool SelectionTouchesLinkedRange() const;
    /// Whether any range has several columns, and whether any has several rows.
    [[nodiscard]] PerAxis<bool> GetSelectionSpans() const;
    [[nodiscard]] tsRangeList& SavedSelection() { return saved_selection_; }
    void SaveSelection() { saved_selection_ = tsRangeList(GetSelection()); }
    MAY_RUN_HOST void RestoreSelection() { SelectRanges(saved_selection_); }
    /// Replaces the selection and scrolls to it.
    MAY_RUN_HOST void SelectRanges(const tsRangeList& ranges);

    // ---- Host data: sheet_reading.cpp ----

    /// The bound cells and the linked range.
    [[nodiscard]] tsSheetLinks& Links() const { return *links_; }

    [[nodiscard]] bool IsLinkedRow(int32_t row) const;
    [[nodiscard]] bool IsLinkedColumn(int32_t column) const;
    /// What the linked column shows and edits at this position; null outside the linked range.
    [[nodiscard]] tsCellData* GetLinkedContent(tsCellPosition cell) const;
    [[nodiscard]] bool IsLinkedCell(tsCellPosition cell) const { return GetLinkedContent(cell) != nullptr; }
    /// The rows of the records, from the first to the last linked column. Without records its bottom is 0;
    /// without a linked range all its bounds are.
    [[nodiscard]] tsRange GetLinkedExtent() const;
    /// The rows of the linked records; none without records.
    [[nodiscard]] tsLineSpan GetRecordRows() const;
    [[nodiscard]] bool HasLinkedCellsIn(const tsRange& cells) const;
    /// Whether the next rows of a list that has none now will be locked somewhere in these whole columns.
    [[nodiscard]] bool AreNextRowsLocked(const tsRange& columns) const;

    // ---- Reporting to the host: sheet_host_events.cpp ----

    /// The area that shows the sheet; null without one.
    [[nodiscard]] tsSheetOwner* GetArea() const { return area_; }
    [[nodiscard]] tsHostHooks& HostHooks() const { return *host_hooks_; }
    /// The number by which the host's programs know the sheet's area; 0 without an area.
    [[nodiscard]] uint32_t GetAreaReference() const;
    /// Who acts on the sheet now, and what follows from that.
    [[nodiscard]] tsTurn& Turn() const { return *turn_; }
    /// Calls the host method registered for the event. True when that says it has handled it.
    /// `detail` is a key's character or a sort's order; `key` is for `tsHostEvent::kKeyDown`.
    MAY_RUN_HOST bool CallHostAreaEvent(tsHostEvent event, tsCellPosition cell = kNoCell, uint16_t detail = 0,
                                        KeyCode key = key::kNone);
    /// Notes a changed cell for the host, unless its own program makes the change.
    void NoteChangedCell(tsCellPosition cell);
    /// Reports the noted changes, in column, then row order. Answers whether a method has heard of them.
    MAY_RUN_HOST bool SendCellChangedEvents();

    /// Allows an area command, or has it stay disabled. Nothing changes for one that the area does not have.
    void SetAreaCommandAllowed(CommandID command, bool allowed);
    [[nodiscard]] bool IsAreaCommandAllowed(CommandID command) const;

    /// Selects a range, or takes it off the selection, as far as the selection mode lets a person. Deselects
    /// the pictures, and tells the host.
    MAY_RUN_HOST void SetSelection(const VCellRange& range, SelectionChange change, VCellPosition current,
                                   RedrawMode mode) override;
    /// Selects several ranges, or takes them off the selection, as `SetSelection` does with one.
    MAY_RUN_HOST void SetSelectionList(VCellRangeList ranges, SelectionChange change, VCellPosition current,
                                       RedrawMode mode) override;

    // ---- Panes and zoom: sheet_panes.cpp, sheet_freezing.cpp ----

    MAY_RUN_HOST bool CreateSplit(Axis axis, int32_t index, int32_t offset,
                                  VSplitOptions options = {}) override;
    /// Removing the last split of frozen panes unfreezes them.
    MAY_RUN_HOST void RemoveSplit(Axis axis, int32_t index) override;
    void SetCurrentPane(VSplittedPane& pane) override;
    MAY_RUN_HOST void ScrollPanes(VPoint step, VPaneIndex index, RedrawMode mode,
                                  PerAxis<bool> constrain = {true, true}) override;

    /// Whether there are more than four panes, which cannot be frozen.
    [[nodiscard]] bool HasMoreThanFourPanes() const;
    /// Keeps the lines that show before the splits in place, like titles. With `restrict_editing`, cells are
    /// edited in the last pane only. Frozen panes only take the new option.
    MAY_RUN_HOST void FreezePanes(bool restrict_editing);
    MAY_RUN_HOST void UnfreezePanes();
    /// Lays the frozen columns or rows out again after their sizes have changed.
    MAY_RUN_HOST void UpdateFrozenArea(Axis axis);

    /// Zooms the sheet to a size from 25 to 1000 percent. Others become the nearest of these.
    MAY_RUN_HOST void SetZoom(int32_t percent);
    [[nodiscard]] int32_t GetZoomPercent() const;
    /// Sets how many columns and rows are laid out. Those beyond keep their cells.
    void SetGridSize(int32_t columns, int32_t rows);

    // ---- Drawing: sheet_cell_text.cpp ----

    /// Draws a value as a cell shows it or, with `show_names`, as a plain text.
    void DrawCellText(const tsCellDrawing& drawing, const VValue& value);

    // ---- Editing by hand, and the focus: sheet_keys.cpp ----

    [[nodiscard]] tsSheetEditor& Editor() const { return *editor_; }
    [[nodiscard]] tsPersonsPlace& PersonsPlace() { return persons_place_; }
    [[nodiscard]] bool IsEditing() const;
    /// The cell in which somebody is typing; `kNoCell` if nobody is.
    [[nodiscard]] tsCellPosition GetEditedCell() const;
    /// Whether the sheet has the keyboard, as only one of the areas in a form does.
    [[nodiscard]] bool HasKeyboard() const;
    /// Stores what is being typed if a person asks for what follows. A program comes between any two keys of
    /// somebody who is typing. `tsSheetEditor` has other ways to end an entry.
    MAY_RUN_HOST void StoreEntry();
    MAY_RUN_HOST void FinishFormula();
    /// Lets the entry bar show the current cell.
    MAY_RUN_HOST void UpdateEntryBar();

    MAY_RUN_HOST void GainFocus() override;
    MAY_RUN_HOST void LoseFocus(VFrame* next) override;
    void FocusChanged(VFrame* previous, VFrame* next) override;
    MAY_RUN_HOST void ActivateChanged(bool active) override;

    // ---- The edit commands: editing/edit_commands.cpp, editing/repeat_command.cpp ----

    /// Runs an edit command, unless the cell's editor or a host method takes it.
    MAY_RUN_HOST bool Notify(VObject* sender, int32_t code, VNoticeArgument argument = {}) override;
    [[nodiscard]] bool TakesEditCommands() const override { return true; }
    [[nodiscard]] EditFlags GetEditFlags() override;
    [[nodiscard]] bool AcceptsScrapKind(OSType kind) override;
    [[nodiscard]] std::wstring GetUndoText() override;
    [[nodiscard]] std::wstring GetRedoText() override;

    [[nodiscard]] const tsRepeatCommand& GetRepeatCommand() const { return repeat_; }
    void SetRepeatCommand(const tsRepeatCommand& repeat) { repeat_ = repeat; }

    // ---- Keys and the mouse: sheet_keys.cpp, sheet_clicks.cpp ----

    MAY_RUN_HOST KeyResult KeyDown(VKeySwitch& key) override;
    MAY_RUN_HOST void ClickCell(VCellScrolledView& view, VCellPosition cell, VClic& click) override;

protected:
    // sheet_host_events.cpp
    MAY_RUN_HOST void StoreCurrentCell(VCellPosition cell) override;
    // sheet_panes.cpp
    void ChoosePaneOfCurrentCell() override;
    [[nodiscard]] CursorID GetCellAreaCursor(VCellScrolledView& view, VPoint point) override;

    // sheet_headers.cpp
    [[nodiscard]] std::unique_ptr<VCell> CreateCell() override;
    [[nodiscard]] std::unique_ptr<VCell> CreateColumnData() override;
    [[nodiscard]] std::unique_ptr<VCell> CreateColumnFooterData() override;
    [[nodiscard]] std::unique_ptr<VCell> CreateRowData() override;

    // sheet_clicks.cpp
    MAY_RUN_HOST void ClickColumnHeader(VCellScrolledView& view, VCellPosition cell, VClic& click) override;
    MAY_RUN_HOST void ClickRowHeader(VCellScrolledView& view, VCellPosition cell, VClic& click) override;

    // sheet_drawing.cpp
    void BeginDrawCellArea(const VDrawPass& pass, const VRect& bounds) override;
    void DrawCellFrame(const VDrawPass& pass, VCellPosition cell, const VRect& rect) override;
    void BeginDrawBand(const VDrawPass& pass, PanePart band, const VRect& bounds) override;
    void DrawColumnTitle(const VDrawPass& pass, int32_t column, const VRect& rect) override;
    void DrawRowTitle(const VDrawPass& pass, int32_t row, const VRect& rect) override;
    void DrawSelectionHighlight(VCellScrolledView& view, VPainter& painter, const VCellRangeList& ranges,
                                const VRegion& region) override;
    void DrawCurrentCellFrame(VPainter& painter, VCellPosition cell, const VRect& rect) override;

private:
    // tessera.cpp
    void ResetDefaultStyles();
    void ResetPresentation();

    // sheet_recalculation.cpp
    void RecalculatePending();
    void RecalculateAll();

    // sheet_styles.cpp
    void ApplyStyleToCell(tsCellPosition cell, tsCellStyle style, tsStyleSource source,
                          tsStyleSharer& sharer);
    void YieldCellStylesTo(const tsRange& range, const tsCellStyle& style);

    // editing/edit_lines.cpp
    void MoveLooksApart(const tsLineSpan& inserted);
    MAY_RUN_HOST void MoveCellsApart(const tsLineSpan& inserted, AdjustSelection adjust);
    void SpreadCellStyles(const tsLineSpan& inserted, int32_t model_line);

    // sheet_panes.cpp, sheet_freezing.cpp
    MAY_RUN_HOST void PaneHasMoved(VPaneIndex index);
    MAY_RUN_HOST void FollowRemovedSplit(Axis axis);

    // sheet_drawing.cpp
    void DrawSelectionTint(const VDrawPass& pass, const VRect& bounds);
    [[nodiscard]] bool MayShowSelection() const;

    tsSheetOwner* const area_;  ///< A sheet is made in its area and never leaves it.
    const std::shared_ptr<tsTurn> turn_;
    tsSheetSettings settings_;
    tsDocumentStyles styles_;
    mutable tsCommonStyleMemo common_style_;
    std::unique_ptr<tsSheetDocument> document_;
    std::unique_ptr<tsCellNameList> cell_names_;
    std::unique_ptr<tsEdgeList> edges_;
    std::unique_ptr<tsAllowedNames> allowed_names_;
    std::unique_ptr<tsDependencyManager> dependencies_;
    std::unique_ptr<tsPictureList> pictures_;
    std::unique_ptr<tsSheetPrinting> printing_;
    std::unique_ptr<tsCellDragging> dragging_;
    std::unique_ptr<tsSheetLinks> links_;
    std::unique_ptr<tsUndoMgr> undo_;
    std::unique_ptr<tsHostHooks> host_hooks_;
    tsPersonsPlace persons_place_;
    tsRepeatCommand repeat_;

    std::unique_ptr<tsSheetEditor> editor_;
    tsRangeList saved_selection_;
    std::set<tsCellPosition> changed_cells_;
    TSLanguageErrorKind last_error_ = kErrorNone;
    bool modified_ = false;
    uint64_t change_count_ = 0;
    bool auto_recalc_ = true;
    bool ready_ = false;
    /// The focus is with an editor of the same area, so the sheet still counts as having it.
    bool focus_kept_ = false;
};

/// The error for a column or a row that the sheet does not have.
[[nodiscard]] constexpr TSLanguageErrorKind OutsideErrorOf(Axis axis) {
    return axis == Axis::kColumns ? kErrorColumnOutside : kErrorRowOutside;
}
