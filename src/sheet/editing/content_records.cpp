/*
 * Keeps what an edit replaces, so that Undo can bring it back: contents, selection, cell names,
 * borders, styles and style sheets. `StoreInSheet` records a content before it overwrites it,
 * while the other records take the former state when made and, through `NoteAfter`, the state that
 * the change has left. When a record runs, it first carries its positions through the line changes
 * made since, and then puts back only what is still as the change left it, so that later work
 * survives. What it replaces is recorded in turn, which has to happen before the sheet changes.
 */
#include "sheet/editing/content_records.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <tuple>
#include <utility>

#include "core/scope_exit.h"
#include "model/cells/cell_empty.h"
#include "sheet/area_command.h"
#include "sheet/content/follow_change.h"
#include "sheet/editing/grid_size.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/put_back_cells.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// What keeps persons from cells, and the command with which they take it off.
struct Lock {
    tsFlag tsCellStyle::*flag;
    CommandID opener;
};
// The place of a lock in this table is its index in the `std::array<bool, 2>` results below.
// Another lock needs larger arrays, and its flag in the early return of `FindChangedLocks`.
constexpr Lock kLocks[] = {{&tsCellStyle::locked, area_command::kUnlockCells},
                           {&tsCellStyle::hidden, area_command::kShowContents}};

// Zero stands for no content that counts. An unfilled cell still has a number if its author is
// `kOverPerson`: a program has emptied it over a person's work, and Undo must recognize that
// state.
uint32_t NumberOf(const tsTessera& sheet, const tsCellData* content) {
    const bool counts =
        content && (content->IsFilled(sheet) || content->GetAuthor() == tsAuthor::kOverPerson);
    return counts ? content->GetContentNumber() : 0;
}

/// A copy without the style; null for a position without content.
std::unique_ptr<tsCellData> CopyOfContent(const tsTessera& sheet, const tsCellData* data) {
    if (!data || !data->IsFilled(sheet)) return nullptr;
    std::unique_ptr<tsCellData> copy = data->Clone();
    // Styles are undone by `tsUndoStyle`. A content that brought its own along would mix the two
    // kinds of record.
    copy->SetStyleObject(nullptr);
    return copy;
}

/// Notes who enters a content. What a program writes again and again in the place of a person's work counts
/// as one content, so that the work comes back however often that was. For the same reason, what a method
/// writes in answer to an Undo counts as what that has put there.
void NoteAuthor(const tsTessera& sheet, const tsCellData* former, tsCellData& content) {
    // Outside an Undo an empty cell gets no author, and so has no number by which a record would
    // know it.
    if (content.IsEmpty() && !sheet.UndoMgr().IsRunning()) return;
    if (!sheet.UndoMgr().IsProgramAtWork()) return content.SetEnteredBy(tsAuthor::kPerson);
    const tsAuthor author = former ? former->GetAuthor() : tsAuthor::kOther;
    // Suppose a person enters A, and a program then writes B, with number 6, and C. B becomes
    // `kOverPerson`, as A was a person's. C finds that author and takes over the 6. The record
    // that keeps A expects 6 in the cell, and so A comes back although C stands there now.
    content.SetEnteredBy(author == tsAuthor::kOther ? tsAuthor::kOther : tsAuthor::kOverPerson);
    if (sheet.UndoMgr().IsRunning() || author == tsAuthor::kOverPerson)
        content.SetContentNumber(NumberOf(sheet, former));
}

std::vector<tsStyleCell> OwnStylesIn(const tsTessera& sheet, const VCellRangeList& ranges, tsOwnStyles own) {
    std::vector<tsStyleCell> styles;
    if (own == tsOwnStyles::kWithout) return styles;
    for (const tsRange& range : ranges)
        std::ranges::move(sheet.SaveCellStyles(range), std::back_inserter(styles));
    return styles;
}

// A flag that is explicitly off counts as well, since it may override one that is on. Only
// `kNotSet` leaves the reading of texts alone.
bool KeepsTexts(const tsRangeStyleList& styles) {
    bool any = false;
    styles.GetEntries().ForEach(
        [&](const tsRangeStyle& entry) { any |= entry.style.formats.forced_text != tsFlag::kNotSet; });
    return any;
}

/// What of the ranges is outside these. They may overlap.
VCellRangeList PartsLeft(const VCellRangeList& ranges, const VCellRangeList& changed) {
    // Each range is cut by itself. Of rows 1 to 10 with row 4 changed, rows 1 to 3 and 5 to 10 are
    // left. An empty answer means that nothing of the step can be put back.
    VCellRangeList left;
    for (const tsRange& range : ranges)
        std::ranges::move(Difference({range}, changed), std::back_inserter(left));
    return left;
}

/// Has a list that a record keeps, and the cells that it speaks of, go by the present lines.
template <typename List>
void FollowSince(tsTessera& sheet, const tsUndo& record, VCellRangeList& ranges,
                 std::initializer_list<List*> lists) {
    // This moves the record's own data, so it may happen once per run: with two rows inserted
    // above, row 5 becomes row 7, and a second call would make it 9. It has to come before any
    // comparison with the sheet's lists, which go by the present lines.
    const tsSheetChanges& changes = sheet.UndoMgr().ChangesSince(record);
    ranges = RangesAfter(std::move(ranges), changes);
    for (const tsSheetChange& change : changes) {
        for (List* list : lists) FollowLines(*list, change);
    }
}

// A null `content` says that the cell had none. `cell` goes by the lines at the time of the
// record, and becomes `kNoCell` when the entry is done with.
struct FormerContent {
    tsCellPosition cell;
    uint32_t left;  ///< The number of the content that the change has left; 0 for none.
    tsMakeCurrent make_current;
    std::unique_ptr<tsCellData> content;  ///< Kept as the cell itself, without its style.
};

// All entries share one starting point for `ChangesSince`, so an entry may join only while the
// lines are still those of the first one.
class tsUndoContents final : public tsUndo {
public:
    tsUndoContents(tsTessera&, tsUndoAction action, FormerContent first) : tsUndo(action) {
        Add(std::move(first));
    }

    void Add(FormerContent former) {
        if (former.content && former.content->GetAuthor() == tsAuthor::kPerson)
            persons_ = std::max(persons_, former.content->GetContentNumber());
        const auto [column, row] = former.cell;
        // The extent starts inside out, so that the first cell alone defines it. Column 2, row 2
        // and then column 5, row 3 give columns 2 to 5 and rows 2 to 3.
        extent_ = {std::min(extent_.left, column), std::min(extent_.top, row),
                   std::max(extent_.right, column), std::max(extent_.bottom, row)};
        contents_.push_back(std::move(former));
    }
    uint32_t GetReplacedPersons() const override { return persons_; }
    size_t GetSize() const override { return contents_.size(); }

    std::optional<tsMessage> Run(tsTessera& sheet) override {
        // Also if there is no memory for all.
        const ScopeExit done([this] {
            // What remains are the entries that a lock has held back, or that were not reached.
            // Another run tries only these, and puts nothing back twice.
            std::erase_if(contents_, [](const FormerContent& former) { return !former.cell.IsCell(); });
        });
        // To ask for each cell takes longest.
        const auto is_in_the_way = [gate = tsEditGate(sheet)](const tsRange& cells) {
            return gate.WhyNotStore(cells) != tsObstacle::kNone;
        };
        // One question for the whole extent, moved to the present lines, spares `PutBack` the
        // question for each cell if nothing is in the way. Otherwise the cells are asked one by
        // one, as perhaps only some are locked.
        may_be_locked_ = std::ranges::any_of(
            RangesAfter(VCellRangeList{extent_}, sheet.UndoMgr().ChangesSince(*this)), is_in_the_way);
        std::optional<tsMessage> why_not;
        // Backwards, because a cell may occur more than once. If it went from A to B to C, the
        // last entry expects C and restores B, and the first then expects B and restores A.
        // Forwards, the first entry would meet C and give up.
        for (FormerContent& former : contents_ | std::views::reverse) {
            if (const std::optional<tsMessage> waits_for = PutBack(sheet, former)) {
                // A locked cell does not hold up the others. Its entry keeps its position and so
                // stays in the record.
                why_not = waits_for;
            } else {
                // Also reached when `PutBack` has given up on a cell that was changed since or
                // whose line has gone. Such an entry is not tried again.
                former.cell = kNoCell;
            }
        }
        return why_not;
    }

private:
    /// Where it is now. Nothing if its line has gone, and does not come back for it.
    [[nodiscard]] std::optional<tsCellPosition> FindCell(tsTessera& sheet, const FormerContent& former);
    std::optional<tsMessage> PutBack(tsTessera& sheet, FormerContent& former);

    std::vector<FormerContent> contents_;
    tsRange extent_{kEndOfSheet, kEndOfSheet, 0, 0};  ///< All of them lie in it.
    uint32_t persons_ = 0;
    bool may_be_locked_ = true;
};

std::optional<tsCellPosition> tsUndoContents::FindCell(tsTessera& sheet, const FormerContent& former) {
    tsUndoMgr& undo = sheet.UndoMgr();
    const std::optional<tsCellPosition> cell = PositionAfter(former.cell, undo.ChangesSince(*this));
    // Without a former content there is nothing to bring back, and so no reason to bring a lost
    // row back for it.
    if (cell || !former.content) return cell;
    const int64_t row = GetBook()->GetNumbers({Axis::kRows, former.cell.row, 1}).front().first;
    const std::optional<tsLineSpan> lost = undo.GetLines().FindLostByList(row);
    if (!lost) return std::nullopt;
    sheet.Links().GiveRowsBack(*lost);
    // `Run` asked about locks before this row was back, so its answer does not cover the cell. The
    // position, too, has to be worked out anew below, now that the lines have changed.
    may_be_locked_ = true;
    return PositionAfter(former.cell, undo.ChangesSince(*this));
}

// Answers a reason only for a locked cell, which may be tried again. An empty answer means either
// that the content is back or that the entry is void.
std::optional<tsMessage> tsUndoContents::PutBack(tsTessera& sheet, FormerContent& former) {
    const std::optional<tsCellPosition> cell = FindCell(sheet, former);
    if (!cell) return {};
    // A formula that has only followed other cells does so behind a lock too, and nobody hears of it.
    const bool follows = GetActionId() == tsUndoAction::kDeadReferences;
    if (may_be_locked_ && !follows &&
        tsEditGate(sheet).WhyNotStore(tsRange::OfCell(*cell)) == tsObstacle::kLockedCells)
        return tsMessage::kCellsAreLocked;
    // If the change left number 7 and the cell now holds 9, somebody has entered something since,
    // and that stays. A `left` of 0 matches only a cell that still has no content that counts.
    if (NumberOf(sheet, sheet.GetCellData(*cell)) != former.left) return {};
    if (former.content) {
        tsCellPosition place = former.cell;
        for (const tsSheetChange& change : sheet.UndoMgr().ChangesSince(*this)) {
            // The references in a formula are adjusted change by change, each time with the place
            // that the cell has right after that change. The final position alone would not do for
            // the steps between.
            place = *PositionAfter(place, change);
            FollowInContent(sheet, *former.content, place, change);
        }
        GrowGridToHold(sheet, *cell);
    }
    if (follows) {
        // Recorded before `SetCell` replaces the formula. This way leaves out `StoreInSheet`, so
        // neither the author nor the selection is touched.
        RecordFormula(sheet, *cell, CopyOfContent(sheet, sheet.GetCellData(*cell)));
        sheet.SetCell(*cell, std::move(former.content));
    } else {
        StPutBackCells& put_back = *StPutBackCells::Find(sheet);
        // Has to come before the store, which moves the content away and would leave null here.
        // The object must exist, so contents can only be put back within a running step.
        put_back.Add(*cell, former.content != nullptr);
        StoreInSheet(sheet, *cell, std::move(former.content), former.make_current);
        if (former.make_current == tsMakeCurrent::kYes) put_back.Show(*cell);
    }
    sheet.ContentChanged(tsRange::OfCell(*cell));
    return {};
}

void Record(tsTessera& sheet, tsUndoAction action, FormerContent former) {
    // A list that grows without end is copied again and again, to new memory.
    constexpr size_t kMostCells = 1000;
    tsUndoMgr& undo = sheet.UndoMgr();
    auto* last = dynamic_cast<tsUndoContents*>(undo.FindRecordToJoin(action));
    // With 2500 entries that may join, this makes records of 1000, 1000 and 500. The cast gives
    // null if there is no record to join or if it is of another kind.
    const bool joins = last && last->GetSize() < kMostCells;
    joins ? last->Add(std::move(former)) : undo.Add<tsUndoContents>(action, std::move(former));
}

}  // namespace

bool StoreInSheet(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<tsCellData> content,
                  tsMakeCurrent make_current, tsOwnRecord record) {
    // False means that the cell is as it was: the running step keeps it, and the content handed
    // over is dropped.
    if (StPutBackCells::Keeps(sheet, cell)) return false;
    sheet.Editor().GiveWay(tsRange::OfCell(cell));
    tsUndoMgr& undo = sheet.UndoMgr();
    // Valid only until `SetCell` below. Author, number, style and copy of the former content must
    // all be taken before.
    const tsCellData* const former = sheet.GetCellData(cell);
    std::optional<StUndoRecording> recorded;
    // What has just been entered is recorded even if the caller has not asked for it, as this both
    // switches recording on and makes `is_step` true. It lasts to the end of the method.
    if (undo.HasJustBeenEntered(former)) recorded.emplace(undo);
    // What a running step puts back has its author. While one runs, nothing else is recorded.
    const bool answers_undo = undo.IsRunning() && !undo.IsRecording();
    // Null can carry neither a style nor an author and number. An empty cell takes its place where
    // the former one has a style of its own, or where a method empties a cell in answer to an
    // Undo.
    if (!content && (answers_undo || OwnStyleOf(former))) content = std::make_unique<tsCellEmpty>();
    if (content && (answers_undo || !undo.IsRunning())) NoteAuthor(sheet, former, *content);
    const bool is_step = recorded || record == tsOwnRecord::kYes || undo.IsAnswer();
    if (is_step && undo.IsRecording()) {
        // The number is read after `NoteAuthor`, which may have exchanged it for that of the
        // former content. Read earlier, it would not match the cell when the record runs.
        Record(sheet, tsUndoAction::kCellValue,
               {cell, NumberOf(sheet, content.get()), make_current, CopyOfContent(sheet, former)});
    }
    sheet.SetCell(cell, std::move(content));
    return true;
}

// `former` must not be null. Its own number is also noted as the one left, because a formula that
// merely follows other cells goes on counting as the same content.
void RecordFormula(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<tsCellData> former) {
    const uint32_t number = former->GetContentNumber();
    Record(sheet, tsUndoAction::kDeadReferences, {cell, number, tsMakeCurrent::kNo, std::move(former)});
}

tsUndoSelection::tsUndoSelection(tsTessera& sheet, tsUndoAction action)
    : tsUndo(action), ranges_(sheet.GetSelection()), current_(sheet.GetCurrentCell()) {
    // The lines of the step have already moved what is selected now.
    if (const auto* step = StPutBackCells::Find(sheet))
        std::tie(ranges_, current_) = step->GetFormerSelection();
}

std::optional<tsMessage> tsUndoSelection::Run(tsTessera& sheet) {
    // The opposite record comes first, while the selection is still that from before the step.
    sheet.UndoMgr().Add<tsUndoSelection>(GetActionId());
    const tsSheetChanges& changes = sheet.UndoMgr().ChangesSince(*this);
    const tsCellPosition current = PositionAfter(current_, changes).value_or(kNoCell);
    VCellRangeList ranges = RangesAfter(std::move(ranges_), changes);
    // If the current cell or all the ranges have gone with their lines, the selection stays as it
    // is. `ranges_` has been moved from by now, so the record is used up.
    if (!ranges.empty() && current.IsCell()) StPutBackCells::Find(sheet)->Select(std::move(ranges), current);
    return {};
}

// `former_` is read from the member, as the parameter has been moved from. The class must
// therefore declare `ranges_` before it.
tsUndoCellName::tsUndoCellName(tsTessera& sheet, VCellRangeList ranges)
    : tsUndo(tsUndoAction::kCellName),
      ranges_(std::move(ranges)),
      former_(sheet.CellNames().GetNamesIn(ranges_)) {}

void tsUndoCellName::NoteAfter(tsTessera& sheet) {
    left_ = sheet.CellNames().GetNamesIn(ranges_);
}

std::optional<tsMessage> tsUndoCellName::Run(tsTessera& sheet) {
    const tsSheetChanges& changes = sheet.UndoMgr().ChangesSince(*this);
    ranges_ = RangesAfter(std::move(ranges_), changes);
    // Both lists have to follow the lines, because `is_in` compares cells as well as names. A name
    // whose line has gone gets `kNoCell` and is not put back.
    for (std::vector<tsCellName>* names : {&former_, &left_}) {
        for (tsCellName& name : *names) name.cell = PositionAfter(name.cell, changes).value_or(kNoCell);
    }
    const StRecorded<tsUndoCellName> recorded(sheet.UndoMgr(), ranges_);
    const auto is_in = [](const std::vector<tsCellName>& names, const tsCellName& name) {
        return std::ranges::any_of(names, [&](const tsCellName& other) {
            return other.cell == name.cell && other.name == name.name.View();
        });
    };
    tsCellNameList& list = sheet.CellNames();
    std::vector<tsCellName> names = list.GetNamesIn(ranges_);
    // All names come off before any is added. If two cells had exchanged their names, each name
    // would otherwise still be found in the other cell, and would not be added.
    for (const tsCellName& name : names) list.RemoveNamesOfCell(name.cell);
    // Suppose A1 was called "rate", the change made it "tax", and A2 has been called "sum" since.
    // "tax" goes as the change brought it, "sum" stays as it is in neither list, and "rate" is
    // added below.
    std::erase_if(names, [&](const tsCellName& name) { return is_in(left_, name) && !is_in(former_, name); });
    for (const tsCellName& name : former_) {
        if (name.cell.IsCell() && !is_in(left_, name)) names.push_back(name);
    }
    for (tsCellName& name : names) {
        // A program may have given it to another cell since.
        if (!list.FindCellByName(name.name)) list.Add(std::move(name));
    }
    sheet.RecalcVolatileCells();
    sheet.MarkChanged();
    return {};
}

// The whole list of edges is copied, not just the part in the ranges, so that `Run` can compare
// and restore it as a whole.
tsUndoBorder::tsUndoBorder(tsTessera& sheet, VCellRangeList ranges)
    : tsUndo(tsUndoAction::kBorders), ranges_(std::move(ranges)), former_(sheet.Edges()) {}

void tsUndoBorder::NoteAfter(tsTessera& sheet) {
    left_ = sheet.Edges();
}

std::optional<tsMessage> tsUndoBorder::Run(tsTessera& sheet) {
    FollowSince(sheet, *this, ranges_, {&former_, &left_});
    const VCellRangeList changed = sheet.Edges().FindDifferences(left_);
    const VCellRangeList ranges = PartsLeft(ranges_, changed);
    if (ranges.empty()) return {};
    const StRecorded<tsUndoBorder> recorded(sheet.UndoMgr(), ranges_);
    // With no difference anywhere, the present list equals `left_`, and the former one can replace
    // it whole. This relies on the change having touched nothing outside `ranges_`. Otherwise only
    // the parts that nobody has changed since are copied.
    if (changed.empty()) {
        sheet.Edges() = former_;
    } else {
        for (const tsRange& range : ranges) sheet.Edges().CopyFrom(former_, range);
    }
    sheet.MarkChanged();
    return {};
}

tsUndoStyle::tsUndoStyle(tsTessera& sheet) : tsUndoStyle(sheet, sheet.GetSelection()) {}

tsUndoStyle::tsUndoStyle(tsTessera& sheet, VCellRangeList ranges, tsOwnStyles own)
    : tsUndo(tsUndoAction::kStyle),
      ranges_(std::move(ranges)),
      own_(own),
      former_(sheet.Styles().range_styles),
      former_own_(OwnStylesIn(sheet, ranges_, own)) {
    // Notes for each lock whether whoever makes this change could also take it off. `IsGuarded`
    // compares that with what is allowed when the record runs.
    const bool is_program = sheet.IsCommandRunning();
    for (const Lock& lock : kLocks)
        guards_[&lock - kLocks] = is_program || sheet.IsAreaCommandAllowed(lock.opener);
}

void tsUndoStyle::NoteAfter(tsTessera& sheet) {
    left_ = sheet.Styles().range_styles;
    left_own_ = OwnStylesIn(sheet, ranges_, own_);
    // Last, as it compares the former lists with the two that have just been filled.
    changed_locks_ = FindChangedLocks(sheet);
}

// Answers for each lock whether it is on before the change and off after it, or the reverse, in
// some cell. The style sheets are those of the moment of the call, so the same record may answer
// differently later.
std::array<bool, 2> tsUndoStyle::FindChangedLocks(const tsTessera& sheet) const {
    const tsDocumentStyles& styles = sheet.Styles();
    const tsCellStyle no_style;
    std::array<bool, 2> changed{};
    const auto compare = [&](const tsCellStyle* former, const tsCellStyle* left) {
        const tsCellStyle& one = former ? *former : no_style;
        const tsCellStyle& other = left ? *left : no_style;
        if (one.locked == other.locked && one.hidden == other.hidden && one.style_sheet == other.style_sheet)
            return;
        // What counts is the resolved flag. If the default style is locked, a cell that goes from
        // `kNotSet` to `kOn` was locked all along, and nothing has changed.
        const tsCellStyle shown = styles.ResolveCellStyle(one, styles.default_cell);
        const tsCellStyle shown_after = styles.ResolveCellStyle(other, styles.default_cell);
        for (const Lock& lock : kLocks)
            changed[&lock - kLocks] |=
                (shown.*lock.flag == tsFlag::kOn) != (shown_after.*lock.flag == tsFlag::kOn);
    };
    for (const tsRange& range : ranges_) {
        // The outer call cuts the range where the former style changes, and the inner one cuts
        // each part again where the later style does. So each pair compared holds for a whole
        // piece.
        former_.ForEachPart(range, [&](const tsRange& part, const tsCellStyle* former) {
            return left_.ForEachPart(part, [&](const tsRange&, const tsCellStyle* left) {
                compare(former, left);
                return false;
            });
        });
    }
    // Pairs the own styles by cell, the former at index 0 and the later at 1. A cell may have had
    // one on one side only, and the range's style then fills the gap.
    std::map<tsCellPosition, std::array<const tsCellStyle*, 2>> cells;
    const auto note = [&](size_t side, const std::vector<tsStyleCell>& own) {
        for (const auto& [cell, style] : own) cells[cell][side] = &style->GetStyle();
    };
    note(0, former_own_);
    note(1, left_own_);
    // A cell without a style of its own has that of its range.
    for (auto& [cell, own] : cells) {
        for (const size_t side : {0, 1}) {
            if (own[side]) continue;
            const tsRangeStyle* beneath = (side == 0 ? former_ : left_).FindAt(cell);
            if (beneath) own[side] = &beneath->style;
        }
        compare(own[0], own[1]);
    }
    return changed;
}

bool tsUndoStyle::IsGuarded(const tsTessera& sheet) const {
    if (sheet.IsCommandRunning()) return false;
    const std::array<bool, 2> changed = FindChangedLocks(sheet);
    return std::ranges::any_of(kLocks, [&](const Lock& lock) {
        const size_t index = &lock - kLocks;
        // A program may have locked a style sheet since that the cells have got.
        return changed[index] && (IsPrograms() || !changed_locks_[index] ||
                                  (guards_[index] && !sheet.IsAreaCommandAllowed(lock.opener)));
    });
}

std::optional<tsMessage> tsUndoStyle::Run(tsTessera& sheet) {
    // Asked before anything is moved, so that a refused record is unchanged and can run later. The
    // lists need not follow the lines for this, as they are compared only with each other.
    if (IsGuarded(sheet)) return tsMessage::kCellsAreLocked;
    FollowSince(sheet, *this, ranges_, {&former_, &left_});
    for (std::vector<tsStyleCell>* styles : {&former_own_, &left_own_}) {
        for (tsStyleCell& entry : *styles)
            entry.cell = PositionAfter(entry.cell, sheet.UndoMgr().ChangesSince(*this)).value_or(kNoCell);
        std::erase_if(*styles, [](const tsStyleCell& entry) { return !entry.cell.IsCell(); });
    }
    tsRangeStyleList& present = sheet.Styles().range_styles;
    VCellRangeList changed = present.FindDifferences(left_);
    // A cell counts as changed if either its range style or its own style differs from what the
    // step left. Both kinds are then left alone there.
    std::ranges::move(FindChangedOwnStyles(sheet), std::back_inserter(changed));
    const VCellRangeList ranges = PartsLeft(ranges_, changed);
    if (ranges.empty()) return {};
    const StRecorded<tsUndoStyle> recorded(sheet.UndoMgr(), ranges_, own_);
    if (changed.empty()) {
        present = former_;
    } else {
        for (const tsRange& range : ranges) present.CopyFrom(former_, range);
    }
    const auto is_as_left = [&](tsCellPosition cell) {
        return std::ranges::none_of(changed, [&](const tsRange& range) { return range.Contains(cell); });
    };
    // The own styles that the step left go first, and the former ones come after. The other way
    // round, a cell that is in both lists would lose the style just restored.
    for (const auto& [cell, style] : left_own_) {
        if (is_as_left(cell)) sheet.SetCellStyleObject(cell, nullptr);
    }
    for (const auto& [cell, style] : former_own_) {
        if (is_as_left(cell)) sheet.SetCellStyleObject(cell, style);
    }
    // Formulas read some texts otherwise in cells that keep entries as texts.
    if (KeepsTexts(former_) || KeepsTexts(left_)) {
        for (const tsRange& range : ranges) sheet.ContentChanged(range);
    }
    sheet.MarkChanged();
    return {};
}

// Styles are compared by value, as an equal one may be held by another object. If the step left
// styles on A1 and A2, and now A2 has the same and A3 a new one, then A3 is found in the loop, and
// A1 remains in `left` as a cell that has lost its own.
VCellRangeList tsUndoStyle::FindChangedOwnStyles(const tsTessera& sheet) const {
    std::map<tsCellPosition, const tsStyleObject*> left;
    for (const auto& [cell, style] : left_own_) left[cell] = style.Get();
    const std::vector<tsStyleCell> present = OwnStylesIn(sheet, ranges_, own_);
    VCellRangeList changed;
    for (const auto& [cell, style] : present) {
        const auto then = left.find(cell);
        const bool is_as_left = then != left.end() && then->second->GetStyle() == style->GetStyle();
        if (!is_as_left) changed.push_back(tsRange::OfCell(cell));
        if (then != left.end()) left.erase(then);
    }
    for (const auto& [cell, style] : left) changed.push_back(tsRange::OfCell(cell));
    return changed;
}

tsUndoStyleSheet::Lists::Lists(const tsTessera& sheet)
    : formats(sheet.Styles().custom_formats),
      filters(sheet.Styles().input_filters),
      style_sheets(sheet.Styles().style_sheets) {
    for (const uint16_t id : {kStyleIdDefaultCell, kStyleIdDefaultHeader, kStyleIdPrint})
        defaults[id] = *sheet.GetStyleSheetStyle(id);
}

std::optional<tsMessage> tsUndoStyleSheet::Run(tsTessera& sheet) {
    using namespace area_command;
    // Whoever may not open the dialog gets round no lock by a change of it from before.
    if (!sheet.IsCommandRunning() && !sheet.IsAreaCommandAllowed(kDefaultStyles))
        return tsMessage::kCellsAreLocked;
    const StRecorded<tsUndoStyleSheet> recorded(sheet.UndoMgr());
    for (const auto& [id, style] : former_.defaults) {
        // Each default style is judged by itself: one that was changed again since stays, and the
        // others still go back.
        if (*sheet.GetStyleSheetStyle(id) == left_.defaults[id]) sheet.SetStyleSheetStyle(id, style);
    }
    // New fonts, formats and filters stay: they cost nobody anything, and cells may use them by now.
    tsDocumentStyles& styles = sheet.Styles();
    styles.custom_formats.TakeBack(former_.formats, left_.formats, false);
    styles.input_filters.TakeBack(former_.filters, left_.filters, false);
    styles.style_sheets.TakeBack(former_.style_sheets, left_.style_sheets, true);
    sheet.UpdateStyleSheetCommand();
    sheet.MarkChanged();
    return {};
}
