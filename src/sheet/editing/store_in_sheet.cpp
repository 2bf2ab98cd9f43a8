#include "sheet/editing/store_in_sheet.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <utility>

#include "model/cells/cell_empty.h"
#include "model/cells/cell_value.h"
#include "model/formula/own_changes.h"
#include "sheet/content/follow_change.h"
#include "sheet/editing/grid_size.h"
#include "sheet/gate/edit_gate.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/running_step.h"
#include "sheet/undo/undo_manager.h"

namespace {

/// The number by which the history knows a content; 0 for none.
uint32_t NumberOf(const tsTessera& sheet, const tsCellData* content) {
    const bool counts =
        content && (content->IsFilled(sheet) || content->GetAuthor() == tsAuthor::kOverPerson);
    return counts ? content->GetContentNumber() : 0;
}

/// A copy without the style; null for a position without content.
std::unique_ptr<tsCellData> CopyOfContent(const tsTessera& sheet, const tsCellData* data) {
    if (!data || !data->IsFilled(sheet)) return nullptr;
    std::unique_ptr<tsCellData> copy = data->Clone();
    copy->SetStyleObject(nullptr);
    return copy;
}

/// Gives a content its author and its number. What an Undo puts back has both, and stays what it was.
///
/// A program may write again and again in the place of a person's work. All that counts as one content, so
/// that the work can come back, but for what it writes without an Undo: none may destroy that. What a
/// method writes in answer to an Undo counts as what that has put there.
void Sign(tsCellData& content, const tsTessera& sheet, const tsCellData* former, bool is_recorded) {
    const tsUndoMgr& undo = sheet.UndoMgr();
    if (undo.IsRunning() && !undo.IsAnsweringUndo()) return;
    if (!sheet.Turn().IsProgramAtWork())
        return content.SetEnteredBy(content.IsEmpty() ? tsAuthor::kOther : tsAuthor::kPerson);
    const tsAuthor author = former ? former->GetAuthor() : tsAuthor::kOther;
    content.SetEnteredBy(author == tsAuthor::kOther ? tsAuthor::kOther : tsAuthor::kOverPerson);
    if (undo.IsAnsweringUndo() || (author == tsAuthor::kOverPerson && is_recorded))
        content.SetContentNumber(NumberOf(sheet, former));
}

struct FormerContent {
    tsCellPosition cell;
    uint32_t number_after;  ///< Of the content that the change has put there; 0 for none.
    bool clears;            ///< The change has put nothing there, or an empty cell that only has an author.
    bool was_locked;        ///< What got past a lock may be taken back past it.
    tsMakeCurrent make_current;
    std::unique_ptr<tsCellData> content;  ///< Kept as the cell itself, without its style.
};

class tsUndoContents final : public tsUndo {
public:
    tsUndoContents(tsTessera&, tsUndoAction action, FormerContent&& first)
        : tsUndo(action), extent_(tsRange::OfCell(first.cell)), first_(std::move(first)) {
        NoteWork(first_);
    }

    void Add(FormerContent former) {
        NoteWork(former);
        extent_ = extent_.Union(tsRange::OfCell(former.cell));
        others_.push_back(std::move(former));
    }
    uint32_t GetNewestReplacedWork() const override { return newest_work_; }
    VCellRangeList GetCells() const override { return {extent_}; }
    size_t GetSize() const override { return 1 + others_.size(); }

    /// One Undo gives a person back what a program has written over with many commands.
    bool TakeOver(tsUndo& next) override {
        const bool goes_on = newest_work_ > 0 && next.GetNewestReplacedWork() > 0 && IsPrograms() &&
                             next.IsPrograms() && GetBook() == next.GetBook();
        auto* const other = goes_on ? dynamic_cast<tsUndoContents*>(&next) : nullptr;
        if (!other) return false;
        Add(std::move(other->first_));
        for (FormerContent& former : other->others_) Add(std::move(former));
        return true;
    }

    std::optional<tsMessage> Run(tsTessera& sheet) override {
        // To ask for each cell takes longest.
        const auto is_in_the_way = [gate = tsEditGate(sheet)](const tsRange& cells) {
            return gate.WhyNotStore(cells) != tsObstacle::kNone;
        };
        may_be_locked_ = std::ranges::any_of(
            RangesAfter(VCellRangeList{extent_}, sheet.UndoMgr().ChangesSince(*this)), is_in_the_way);
        std::optional<tsMessage> why_not;
        const auto put_back = [&](FormerContent& former) {
            // Some have come back in an earlier round, while others had to wait.
            if (!former.cell.IsCell()) return;
            if (const std::optional<tsMessage> waits_for = PutBack(sheet, former)) {
                why_not = waits_for;
            } else {
                former.cell = kNoCell;
            }
        };
        std::ranges::for_each(others_ | std::views::reverse, put_back);
        put_back(first_);
        return why_not;
    }

private:
    void NoteWork(const FormerContent& former) {
        if (former.content && former.content->GetAuthor() == tsAuthor::kPerson)
            newest_work_ = std::max(newest_work_, former.content->GetContentNumber());
    }
    /// Where the changed cell is now. Nothing if its line has gone, and does not come back for the content.
    [[nodiscard]] std::optional<tsCellPosition> FindCell(tsTessera& sheet, const FormerContent& former);
    std::optional<tsMessage> PutBack(tsTessera& sheet, FormerContent& former);

    tsRange extent_;       ///< Around all changed cells.
    FormerContent first_;  ///< Mostly there is no other.
    std::vector<FormerContent> others_;
    uint32_t newest_work_ = 0;
    bool may_be_locked_ = true;
};

std::optional<tsCellPosition> tsUndoContents::FindCell(tsTessera& sheet, const FormerContent& former) {
    tsUndoMgr& undo = sheet.UndoMgr();
    const std::optional<tsCellPosition> cell = PositionAfter(former.cell, undo.ChangesSince(*this));
    if (cell || !former.content) return cell;
    const int64_t row = GetBook()->GetNumbers({Axis::kRows, former.cell.row, 1}).front().first;
    const std::optional<tsLineSpan> lost = undo.GetLines()->FindLostByList(row);
    if (!lost) return std::nullopt;
    sheet.Links().GiveRowsBack(*lost);
    may_be_locked_ = true;
    return PositionAfter(former.cell, undo.ChangesSince(*this));
}

std::optional<tsMessage> tsUndoContents::PutBack(tsTessera& sheet, FormerContent& former) {
    const std::optional<tsCellPosition> cell = FindCell(sheet, former);
    if (!cell) return {};
    // A formula that has only followed other cells does so behind a lock too, and nobody hears of it.
    const bool follows = GetActionId() == tsUndoAction::kDeadReferences;
    // First, as what waits for a lock stays in reach whatever the cell holds meanwhile.
    if (may_be_locked_ && !follows && !former.was_locked &&
        tsEditGate(sheet).WhyNotStore(tsRange::OfCell(*cell)) == tsObstacle::kLockedCells)
        return tsMessage::kCellsAreLocked;
    const tsCellData* const present = sheet.GetCellData(*cell);
    const uint32_t number = NumberOf(sheet, present);
    if (number != former.number_after && !(number == 0 && former.clears)) return {};
    if (follows && !present->IsFormula()) return {};
    if (former.content) {
        tsCellPosition place = former.cell;
        for (const tsSheetChange& change : sheet.UndoMgr().ChangesSince(*this)) {
            place = *PositionAfter(place, change);
            FollowInContent(sheet, *former.content, place, change);
        }
        GrowGridToHold(sheet, *cell);
    }
    // `StRunningStep` sees to the rest once all is back.
    StWrittenCells written(sheet, tsReport::kNo, tsFitRows::kNo);
    written.Add(tsRange::OfCell(*cell));
    if (follows) {
        RecordFormula(sheet, *cell, CopyOfContent(sheet, present));
        sheet.SetCell(*cell, std::move(former.content));
    } else {
        StRunningStep& put_back = *sheet.UndoMgr().GetRunningStep();
        put_back.Add(*cell, former.content != nullptr);
        StoreInSheet(written, *cell, std::move(former.content), former.make_current);
        if (former.make_current == tsMakeCurrent::kYes) put_back.Show(*cell);
    }
    return {};
}

/// Whether a content that a command puts into a cell is recorded. `own` tells whether the command can be
/// undone by itself.
bool IsRecorded(const tsTessera& sheet, tsOwnUndo own) {
    const tsUndoMgr& undo = sheet.UndoMgr();
    if (undo.IsAnsweringEdit()) return undo.GetDepth() > 0 && !undo.IsAnsweringUndo();
    if (own == tsOwnUndo::kYes) return undo.IsRecording();
    // Whoever asks a method for something gets all of it back, whichever commands it uses. The methods of
    // formulas that it has computed are no part of that.
    const bool is_asked =
        sheet.Turn().GetOrigin().actor == tsActor::kAskedMethod && !StOwnChanges::AreUnderWay();
    return is_asked && undo.IsRecording();
}

void Record(tsTessera& sheet, tsUndoAction action, FormerContent former) {
    // A list that grows without end is copied again and again, to new memory.
    constexpr size_t kMostCells = 1000;
    tsUndoMgr& undo = sheet.UndoMgr();
    auto* last = dynamic_cast<tsUndoContents*>(undo.FindUndoToJoin(action));
    const bool joins = last && last->GetSize() < kMostCells;
    joins ? last->Add(std::move(former)) : undo.Add<tsUndoContents>(action, std::move(former));
}

}  // namespace

bool StoreInSheet(StWrittenCells& written, tsCellPosition cell, std::unique_ptr<tsCellData> content,
                  tsMakeCurrent make_current, tsOwnUndo own) {
    tsTessera& sheet = written.GetSheet();
    tsUndoMgr& undo = sheet.UndoMgr();
    if (undo.IsAnsweringUndo() && undo.GetRunningStep()->Keeps(cell)) return false;
    sheet.Editor().TakeEntryBackFrom(cell);
    const tsCellData* const former = sheet.GetCellData(cell);
    // An empty cell keeps the style and the author. One without either does not stay.
    if (!content && former) content = std::make_unique<tsCellEmpty>();
    const bool clears = !content || !content->IsFilled(sheet);
    // Whoever clears a blank form has nothing to undo.
    const bool is_recorded = (!clears || NumberOf(sheet, former) != 0) && IsRecorded(sheet, own);
    if (content) Sign(*content, sheet, former, is_recorded);
    if (is_recorded) {
        const StUndoRecording recorded(undo);
        // An Undo leads to what the person has changed.
        if (make_current == tsMakeCurrent::kYes && undo.IsAnsweringEdit()) make_current = tsMakeCurrent::kNo;
        Record(sheet, tsUndoAction::kCellValue,
               {cell, NumberOf(sheet, content.get()), clears, undo.GoesPastLock(cell), make_current,
                CopyOfContent(sheet, former)});
    }
    sheet.SetCell(cell, std::move(content));
    written.AddStored(cell);
    return true;
}

void RecordFormula(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<tsCellData> former) {
    const uint32_t number = former->GetContentNumber();
    Record(sheet, tsUndoAction::kDeadReferences,
           {cell, number, false, false, tsMakeCurrent::kNo, std::move(former)});
}
