/*
 * Each record here holds one state of something in the sheet, such as contents, selection, names,
 * borders, styles or style lists, and its Swap exchanges that state with the present one. The same
 * object therefore serves Undo and then Redo. The constructors copy what is there at that moment,
 * so a record has to be made before the change it covers, as StoreInSheet does. Until a record
 * runs, Follow shifts its positions along with moved cells, and Spares takes away places that were
 * changed otherwise. For styles and style sheets, IsForbidden compares the kept locks with the
 * present ones before a run.
 */
#include "sheet/undo/content_records.h"

#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <utility>
#include <vector>

#include "core/is_between.h"
#include "model/cells/range_list.h"
#include "model/formula/formula_cell.h"
#include "sheet/content/open_document.h"
#include "sheet/content/put_back_cells.h"
#include "sheet/editing/edit_gate.h"
#include "sheet/events/area_command.h"
#include "sheet/tessera.h"
#include "sheet/undo/follow_change.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// A copy without the style; null for a position without content.
std::unique_ptr<tsCellData> CopyOfContent(const tsTessera& sheet, tsCellPosition cell) {
    const tsCellData* data = sheet.GetCellData(cell);
    // A cell that carries only a style gives null too, so null does not mean that the sheet has no
    // cell there.
    if (!data || !IsWorthRecording(sheet, *data)) return nullptr;
    std::unique_ptr<tsCellData> copy = data->Clone();
    // Only the clone loses its style. The cell in the sheet keeps it, and a tsUndoStyle record
    // looks after it.
    copy->SetStyleObject(nullptr);
    return copy;
}

std::vector<tsStyleCell> OwnStylesIn(const tsTessera& sheet, const VCellRangeList& ranges) {
    std::vector<tsStyleCell> styles;
    for (const tsRange& range : ranges)
        std::ranges::move(sheet.SaveCellStyles(range), std::back_inserter(styles));
    return styles;
}

/// The lines around one in a grid that ends with `end`, the nearest first. Of the distant ones in a large
/// grid only a few, as a step may have many contents that look for a cell.
std::vector<int32_t> LinesAround(int32_t line, int32_t end) {
    constexpr int32_t kSmallGrid = 32;
    constexpr int32_t kNear = 8;
    const int32_t all_within = end <= kSmallGrid ? end : kNear;
    // A kept position can lie beyond a grid that has shrunk since, so the search then starts from
    // the last line.
    line = std::min(line, end);
    std::vector<int32_t> lines{line};
    for (int32_t distance = 1; distance < end; distance += distance < all_within ? 1 : distance) {
        for (const int32_t other : {line + distance, line - distance}) {
            if (IsBetween(other, 1, end)) lines.push_back(other);
        }
    }
    return lines;
}

/// A blank cell that is neither linked nor locked, if possible in the same column.
std::optional<tsCellPosition> FindFreeCell(const tsTessera& sheet, tsCellPosition cell) {
    // The gate is asked as for a person, whoever runs the step.
    const tsEditGate gate(sheet, tsAsker::kPerson);
    const tsCellPosition end = sheet.GetGridEnd();
    const std::vector<int32_t> rows = LinesAround(cell.row, end.row);
    // Columns form the outer loop, so the rows of the cell's own column are tried before a
    // neighbouring column gets its turn.
    for (const int32_t column : LinesAround(cell.column, end.column)) {
        for (const int32_t row : rows) {
            const tsCellPosition place{column, row};
            const tsCellData* data = sheet.GetCellData(place);
            if (data && IsWorthRecording(sheet, *data)) continue;
            if (gate.WhyNotStore(tsRange::OfCell(place)) == tsObstacle::kNone) return place;
        }
    }
    // In a large grid this does not mean that it is full, as LinesAround skips most of the distant
    // lines.
    return std::nullopt;
}

// An entry counts as soon as it sets the flag, whether on or off.
bool KeepsTexts(const tsRangeStyleList& styles) {
    bool any = false;
    styles.GetEntries().ForEach(
        [&](const tsRangeStyle& entry) { any |= entry.style.formats.forced_text != tsFlag::kNotSet; });
    return any;
}

}  // namespace

// A cell control makes even an empty cell worth keeping.
bool IsWorthRecording(const tsTessera& sheet, const tsCellData& cell) {
    return !cell.IsEmpty() || cell.HasCellControl(sheet);
}

bool MakeCurrent(tsTessera& sheet, tsCellPosition cell) {
    // The document has to be noted before the cell becomes current, because the host hears of that
    // and may open another one within the call.
    const tsOpenDocument document(sheet);
    sheet.SetCurrentCell(cell, ScrollIntoView::kYes, RedrawMode::kInvalidate);
    return document.IsStillOpen();
}

void StoreInSheet(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<tsCellData> content,
                  tsMakeCurrent make_current) {
    // When this returns true, nothing more is to be done, and the content passed in is dropped.
    if (StPutBackCells::KeepOrRecord(sheet, cell, content.get())) return;
    // The record copies what the cell holds now, so it has to come before SetCell. The other way
    // round it would keep the new content, and Undo would change nothing.
    sheet.UndoMgr().Add<tsUndoCellValue>(cell, make_current);
    sheet.SetCell(cell, std::move(content));
}

tsUndoCellValue::tsUndoCellValue(tsTessera& sheet, tsCellPosition cell, tsMakeCurrent make_current,
                                 tsReport report)
    : tsUndoSwap(tsUndoAction::kCellValue),
      cell_(cell),
      make_current_(make_current),
      report_(report),
      content_(CopyOfContent(sheet, cell)) {}

void tsUndoCellValue::Follow(tsTessera& sheet, const tsSheetChange& change) {
    // A deleted cell normally turns into kNoCell, and the content is let go with it. A record that
    // seeks a cell keeps its former position instead, as the point from which FindFreeCell starts.
    cell_ = PositionAfter(cell_, change).value_or(seeks_cell_ ? cell_ : kNoCell);
    if (!cell_.IsCell()) content_ = nullptr;
    // cell_ is already the position after the change here.
    if (content_) FollowInContent(sheet, *content_, cell_, change);
}

bool tsUndoCellValue::OutlastCell() {
    // This assigns the flag and returns it. A record without content, or with an empty cell that
    // has only a control, does not outlast its cell.
    return seeks_cell_ = content_ && !content_->IsEmpty();
}

const tsCellFormula* tsUndoCellValue::GetFormula() const {
    return AsFormula(content_.get());
}

tsCellPosition* tsUndoCellValue::GetPlainCell() {
    // The pointer leads into the record itself, so whoever writes through it moves the record.
    return GetFormula() ? nullptr : &cell_;
}

void tsUndoCellValue::Swap(tsTessera& sheet) {
    if (seeks_cell_) {
        const std::optional<tsCellPosition> free = FindFreeCell(sheet, cell_);
        // The record stays as it was, with its content and still seeking, so a later run can try
        // again.
        if (!free) return;
        cell_ = *free;
        // From now on the record belongs to the cell it has found, and the next run swaps there
        // instead of seeking again.
        seeks_cell_ = false;
        sheet.UndoMgr().NoteRescue(cell_);
    }
    if (make_current_ == tsMakeCurrent::kYes && !MakeCurrent(sheet, cell_)) return;
    // The host may have answered that by deleting the cell.
    if (!cell_.IsCell()) return;
    // The present content is copied before the kept one is handed over, and both happen before
    // ReplaceContent runs. With 5 in the record and 7 in the cell, the cell ends with 5 and the
    // record with 7.
    sheet.ReplaceContent(cell_, std::exchange(content_, CopyOfContent(sheet, cell_)), report_);
    sheet.RequestRedraw();
}

tsUndoSelection::tsUndoSelection(tsTessera& sheet, tsUndoAction action)
    : tsUndoSwap(action), ranges_(sheet.GetSelection()), current_(sheet.GetCurrentCell()) {}

void tsUndoSelection::Follow(tsTessera&, const tsSheetChange& change) {
    FollowInSelection(ranges_, change);
    // If the current cell has been deleted, its old position stays, as a selection needs some
    // current cell.
    current_ = PositionAfter(current_, change).value_or(current_);
}

void tsUndoSelection::Swap(tsTessera& sheet) {
    // Both present values are read before SetSelectionList replaces them: the current cell here,
    // the ranges while the arguments are worked out.
    const tsCellPosition current = std::exchange(current_, sheet.GetCurrentCell());
    sheet.SetSelectionList(std::exchange(ranges_, sheet.GetSelection()), SelectionChange::kReplace, current,
                           RedrawMode::kNow);
}

// The names are looked up through the member, since the parameter has been moved from by then.
// This relies on ranges_ being declared before names_.
tsUndoCellName::tsUndoCellName(tsTessera& sheet, VCellRangeList ranges)
    : tsUndoSwap(tsUndoAction::kCellName),
      ranges_(std::move(ranges)),
      names_(sheet.CellNames().GetNamesIn(ranges_)) {}

tsReach tsUndoCellName::GetReach() const {
    tsReach reach;
    for (const tsRange& range : ranges_) reach.Add(tsAspect::kNames, range);
    return reach;
}

// A sort leaves names where they are.
void tsUndoCellName::Follow(tsTessera&, const tsSheetChange& change) {
    if (std::holds_alternative<tsReordering>(change)) return;
    ranges_ = RangesAfter(ranges_, change);
    // A name whose cell has been deleted gets kNoCell and is dropped on the next line, so Swap
    // does not put it back anywhere.
    for (tsCellName& name : names_) name.cell = PositionAfter(name.cell, change).value_or(kNoCell);
    std::erase_if(names_, [](const tsCellName& name) { return !name.cell.IsCell(); });
}

void tsUndoCellName::Swap(tsTessera& sheet) {
    tsCellNameList& list = sheet.CellNames();
    const std::vector<tsCellName> restored = std::exchange(names_, list.GetNamesIn(ranges_));
    // The present names have to go before the former ones return. If a name has moved from one
    // cell of the ranges to another, the list would still find it at the new cell, and the check
    // below would keep it from going back.
    for (const tsCellName& name : names_) list.RemoveNamesOfCell(name.cell);
    for (const tsCellName& name : restored) {
        // Another cell may have taken the name while nothing was recorded.
        if (!list.FindCellByName(name.name)) list.Add(name);
    }
    sheet.RecalcVolatileCells();
    sheet.MarkChanged();
}

tsUndoBorder::tsUndoBorder(tsTessera& sheet, VCellRangeList ranges)
    : tsUndoSwap(tsUndoAction::kBorders), ranges_(std::move(ranges)), edges_(sheet.Edges()) {}

tsReach tsUndoBorder::GetReach() const {
    tsReach reach;
    for (const tsRange& range : ranges_) reach.Add(tsAspect::kBorders, WithClosingLines(range));
    return reach;
}

// False once no range is left. The kept edges need no trimming, as Swap copies only those within
// the ranges.
bool tsUndoBorder::Spares(const tsChangedPlaces& changes) {
    if (changes.Has(tsAspect::kBorders)) ranges_ = changes.LeftOf(tsAspect::kBorders, ranges_);
    return !ranges_.empty();
}

// Inserted cells go on with the lines around them. A sort leaves these where they are.
void tsUndoBorder::Follow(tsTessera& sheet, const tsSheetChange& change) {
    tsRangeList ranges(std::move(ranges_));
    FollowLines(ranges, change);
    FollowLines(edges_, change);
    ranges_ = ranges.GetRanges();
    const auto* move = std::get_if<tsBlockMove>(&change);
    if (!move) return;
    // A block move takes its lines along. Ranges and kept edges have to move alike, or Swap would
    // copy edges from places that do not belong to the ranges.
    ranges_ = RangesAfter(ranges_, change);
    edges_.MoveCells(move->source, move->destination.TopLeft(), KindOf(*move), sheet.GetGridEnd());
}

void tsUndoBorder::Swap(tsTessera& sheet) {
    // The whole present list becomes the kept one, but only the edges of the ranges are written
    // back. Lines elsewhere in the sheet stay as they are.
    const tsEdgeList former = edges_;
    edges_ = sheet.Edges();
    for (const tsRange& range : ranges_) sheet.Edges().CopyFrom(former, range);
    sheet.MarkChanged();
}

tsUndoStyle::tsUndoStyle(tsTessera& sheet) : tsUndoStyle(sheet, sheet.GetSelection()) {}

// The order of the members in the class matters here: MayOpen reads command_, which is still
// kNone, and OwnStylesIn reads ranges_ after the parameter has been moved into it.
tsUndoStyle::tsUndoStyle(tsTessera& sheet, VCellRangeList ranges)
    : tsUndoSwap(tsUndoAction::kStyle),
      // What persons lock themselves while they may not open cells is no lock that the program guards.
      guards_locks_(GetAsker(sheet) == tsAsker::kProgram || MayOpen(sheet, area_command::kUnlockCells)),
      guards_hidden_(GetAsker(sheet) == tsAsker::kProgram || MayOpen(sheet, area_command::kShowContents)),
      ranges_(std::move(ranges)),
      range_styles_(sheet.Styles().range_styles),
      cell_styles_(OwnStylesIn(sheet, ranges_)) {}

tsUndoStyle::tsUndoStyle(tsTessera& sheet, CommandID command, const tsCellStyle& given) : tsUndoStyle(sheet) {
    command_ = command;
    locked_ = given.locked;
    hidden_ = given.hidden;
    // The delegated constructor has set the guards by the two single commands, as command_ was not
    // known yet. For a program both are already true. For a person who used the dialog, permission
    // for that one command decides both, and MayOpen needs command_ to be set for this.
    if (command != area_command::kCellStyle || GetAsker(sheet) == tsAsker::kProgram) return;
    guards_locks_ = guards_hidden_ = MayOpen(sheet, command);
}

bool tsUndoStyle::MayOpen(const tsTessera& sheet, CommandID opener) const {
    // The dialog sets both, and needs no other command for it.
    return sheet.IsAreaCommandAllowed(command_ == area_command::kCellStyle ? command_ : opener);
}

// One way takes off a lock, and what the other way locks nobody could open again. It may have come with a
// style sheet, or with copied or filled cells.
bool tsUndoStyle::IsForbidden(const tsTessera& sheet, tsWay) const {
    // Locks and hidden contents are judged apart, and one of them is enough to forbid the run. A
    // flag that the command itself set counts without a comparison, since one of the two ways
    // would undo it. If a program locked cells, for example, a person who may not unlock cells
    // can't take that back with Undo.
    return (guards_locks_ && !MayOpen(sheet, area_command::kUnlockCells) &&
            (locked_ != tsFlag::kNotSet || WouldChange(sheet, &tsCellStyle::locked))) ||
           (guards_hidden_ && !MayOpen(sheet, area_command::kShowContents) &&
            (hidden_ != tsFlag::kNotSet || WouldChange(sheet, &tsCellStyle::hidden)));
}

// Goes by the effect alone, whoever is allowed to bring it about.
bool tsUndoStyle::ChangesLocks(const tsTessera& sheet) const {
    return WouldChange(sheet, &tsCellStyle::locked) || WouldChange(sheet, &tsCellStyle::hidden);
}

// Compares the locks that the kept styles would give with those of the present ones, without
// changing the sheet. The first pass goes by range styles, the second by the cells that have a
// style of their own on either side.
bool tsUndoStyle::WouldChange(const tsTessera& sheet, tsFlag tsCellStyle::*lock) const {
    const tsDocumentStyles& styles = sheet.Styles();
    const auto is_on = [&](const tsCellStyle* range_style, const tsStyleObject* own = nullptr) {
        // The cell's own style lies over the range style, and the default cell fills in what both
        // leave open. The present default serves for both sides, so a change of the default itself
        // does not count here.
        tsCellStyle given = range_style ? *range_style : tsCellStyle();
        if (own) OverlayCellStyle(given, own->GetStyle());
        return styles.ResolveCellStyle(given, styles.default_cell).*lock == tsFlag::kOn;
    };
    // The outer walk goes through the parts of the kept list, and this one splits each of them by
    // the present list, so both styles are uniform in what is compared. If rows 1 to 10 were
    // locked as one part and rows 1 to 4 are open now, rows 1 to 4 form a part that differs.
    const auto differs = [&](const tsRange& part, const tsCellStyle* former) {
        return styles.range_styles.ForEachPart(part, [&](const tsRange&, const tsCellStyle* present) {
            return is_on(former) != is_on(present);
        });
    };
    for (const tsRange& range : ranges_) {
        if (range_styles_.ForEachPart(sheet.ClipToGrid(range), differs)) return true;
    }

    struct OwnStyles {
        const tsStyleObject* former = nullptr;
        const tsStyleObject* present = nullptr;
    };
    // Joins both sides by cell. A cell with its own style on one side only has null on the other,
    // where the range style alone decides. The pointers lead into cell_styles_ and present_styles,
    // which have to stay unchanged while the map is in use.
    std::map<tsCellPosition, OwnStyles> cells;
    const std::vector<tsStyleCell> present_styles = OwnStylesIn(sheet, ranges_);
    for (const auto& [cell, style] : cell_styles_) cells[cell].former = style.Get();
    for (const auto& [cell, style] : present_styles) cells[cell].present = style.Get();
    const auto is_on_at = [&](const tsRangeStyleList& list, tsCellPosition cell, const tsStyleObject* own) {
        const tsRangeStyle* covering = list.FindAt(cell);
        return is_on(covering ? &covering->style : nullptr, own);
    };
    return std::ranges::any_of(cells, [&](const auto& entry) {
        return is_on_at(range_styles_, entry.first, entry.second.former) !=
               is_on_at(styles.range_styles, entry.first, entry.second.present);
    });
}

void tsUndoStyle::ForgetOthers() {
    const tsRangeStyleList all = std::exchange(range_styles_, {});
    // With only these parts kept, the list no longer fits the rest of the sheet. The flag set
    // below makes Swap take the surroundings from the present list.
    for (const tsRange& range : ranges_) range_styles_.CopyFrom(all, range);
    others_changed_ = true;
}

void tsUndoStyle::LeaveOut(const tsRange& cells) {
    ranges_ = Difference(std::move(ranges_), {cells});
    std::erase_if(cell_styles_, [&](const tsStyleCell& entry) { return cells.Contains(entry.cell); });
}

tsReach tsUndoStyle::GetReach() const {
    tsReach reach;
    for (const tsRange& range : ranges_) {
        // A style may also lock or hide cells, so the ranges are claimed under the lock aspects as
        // well.
        for (const tsAspect aspect :
             {tsAspect::kStyles, tsAspect::kLocks, tsAspect::kNewLocks, tsAspect::kLockChanges})
            reach.Add(aspect, range);
    }
    return reach;
}

bool tsUndoStyle::Spares(const tsChangedPlaces& changes) {
    if (!changes.Has(tsAspect::kStyles)) return true;
    // The places taken out here have to keep their present look, so Swap must no longer exchange
    // the whole list.
    others_changed_ = true;
    ranges_ = changes.LeftOf(tsAspect::kStyles, ranges_);
    std::erase_if(cell_styles_, [&](const tsStyleCell& entry) {
        return changes.Meet(tsAspect::kStyles, tsRange::OfCell(entry.cell));
    });
    return !ranges_.empty();
}

// It leaves inserted lines as they look.
void tsUndoStyle::Follow(tsTessera&, const tsSheetChange& change) {
    ranges_ = RangesAfter(ranges_, change);
    // After a shift, the kept list may differ from the sheet's outside the ranges, so Swap has to
    // restrict itself to them.
    others_changed_ = true;
    FollowLines(range_styles_, change);
    // When no whole lines are inserted or deleted, each entry is rebuilt from the parts into which
    // the change splits its range.
    if (!LinesOf(change)) {
        const tsRangeStyleList former = std::exchange(range_styles_, {});
        former.GetEntries().ForEach([&](const tsRangeStyle& entry) {
            for (const tsRange& part : RangesAfter({entry.range}, change))
                range_styles_.Add({part, entry.style});
        });
    }
    for (tsStyleCell& entry : cell_styles_) entry.cell = PositionAfter(entry.cell, change).value_or(kNoCell);
    std::erase_if(cell_styles_, [](const tsStyleCell& entry) { return !entry.cell.IsCell(); });
}

void tsUndoStyle::Swap(tsTessera& sheet) {
    tsRangeStyleList& present = sheet.Styles().range_styles;
    std::swap(range_styles_, present);
    // After the swap above, range_styles_ holds the sheet's list and present holds the kept one.
    // If places outside the ranges have changed, the sheet gets its own list back, and only the
    // ranges are filled from the kept one. Both lists then agree outside the ranges, so the flag
    // can be cleared, and the next run may exchange them whole.
    if (std::exchange(others_changed_, false)) {
        const tsRangeStyleList former = std::exchange(present, range_styles_);
        for (const tsRange& range : ranges_) present.CopyFrom(former, range);
    }
    const std::vector<tsStyleCell> restored = std::exchange(cell_styles_, OwnStylesIn(sheet, ranges_));
    // Clearing comes first. A cell that has its own style now but had none before ends without
    // one, and the loop after this does not lose what it restores.
    for (const auto& [cell, style] : cell_styles_) sheet.SetCellStyleObject(cell, nullptr);
    for (const auto& [cell, style] : restored) sheet.SetCellStyleObject(cell, style);
    // Formulas read some texts otherwise in cells that keep entries as texts.
    if (KeepsTexts(range_styles_) || KeepsTexts(sheet.Styles().range_styles)) {
        for (const tsRange& range : ranges_) sheet.ContentChanged(range);
    }
    sheet.MarkChanged();
}

tsUndoFontName::tsUndoFontName(tsTessera& sheet)
    : tsUndoSwap(tsUndoAction::kNone), fonts_(sheet.Styles().fonts) {}

void tsUndoFontName::Swap(tsTessera& sheet) {
    std::swap(fonts_, sheet.Styles().fonts);
    sheet.MarkChanged();
}

tsUndoCustomFormat::tsUndoCustomFormat(tsTessera& sheet)
    : tsUndoSwap(tsUndoAction::kNone), formats_(sheet.Styles().custom_formats) {}

void tsUndoCustomFormat::Swap(tsTessera& sheet) {
    std::swap(formats_, sheet.Styles().custom_formats);
    sheet.MarkChanged();
}

tsUndoStyleSheet::tsUndoStyleSheet(tsTessera& sheet)
    : tsUndoSwap(tsUndoAction::kStyleSheets),
      formats_(sheet.Styles().custom_formats),
      fonts_(sheet.Styles().fonts),
      filters_(sheet.Styles().input_filters),
      style_sheets_(sheet.Styles().style_sheets) {
    for (const uint16_t id : {kStyleIdDefaultCell, kStyleIdDefaultHeader, kStyleIdPrint}) {
        // An id without a style gets no entry, and Swap goes through the entries only.
        if (const tsCellStyle* style = sheet.GetStyleSheetStyle(id)) default_styles_[id] = *style;
    }
}

// Covers the lists of tsUndoCustomFormat and tsUndoFontName too, as Swap exchanges these along
// with the style sheets.
tsReach tsUndoStyleSheet::GetReach() const {
    tsReach reach(tsAspect::kStyleLists);
    reach.Add(tsReach(tsAspect::kFontNames));
    return reach;
}

// Whoever may not open the dialog gets round no lock by a change of it from before, nor loses open cells.
bool tsUndoStyleSheet::IsForbidden(const tsTessera& sheet, tsWay) const {
    using namespace area_command;
    if (sheet.IsAreaCommandAllowed(kDefaultStyles)) return false;
    const tsDocumentStyles& present = sheet.Styles();
    const auto would_change = [&](tsFlag tsCellStyle::*lock) {
        const auto flag_of = [lock](const tsStyleSheetList& list, uint16_t id) {
            const tsCellStyle* style = list.GetStyle(id);
            // A style sheet missing from one list counts as one that leaves the lock open.
            return style ? style->*lock : tsFlag::kNotSet;
        };
        const auto differs = [&](const auto& entry) {
            return flag_of(style_sheets_, entry.first) != flag_of(present.style_sheets, entry.first);
        };
        // Both lists are walked, because a style sheet may exist in only one of them. One that
        // locks cells and was added since is found only through the present list, where kOn meets
        // kNotSet.
        return default_styles_.at(kStyleIdDefaultCell).*lock != present.default_cell.*lock ||
               std::ranges::any_of(style_sheets_.GetEntries(), differs) ||
               std::ranges::any_of(present.style_sheets.GetEntries(), differs);
    };
    return (!sheet.IsAreaCommandAllowed(kUnlockCells) && would_change(&tsCellStyle::locked)) ||
           (!sheet.IsAreaCommandAllowed(kShowContents) && would_change(&tsCellStyle::hidden));
}

void tsUndoStyleSheet::Swap(tsTessera& sheet) {
    for (auto& [id, style] : default_styles_) {
        // The present style is copied into the record before the former one is set.
        sheet.SetStyleSheetStyle(id, std::exchange(style, *sheet.GetStyleSheetStyle(id)));
    }
    tsDocumentStyles& styles = sheet.Styles();
    std::swap(formats_, styles.custom_formats);
    std::swap(fonts_, styles.fonts);
    std::swap(filters_, styles.input_filters);
    std::swap(style_sheets_, styles.style_sheets);
    // New ones make no step, so nothing else would bring them back.
    styles.custom_formats.TakeNewEntries(formats_);
    styles.input_filters.TakeNewEntries(filters_);
    sheet.UpdateStyleSheetCommand();
    sheet.MarkChanged();
}
