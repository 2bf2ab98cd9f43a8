#pragma once

#include <deque>
#include <memory>

#include "sheet/undo/list_growth.h"
#include "sheet/undo/undo_step.h"

struct tsFormulaChanges;

/// The steps that Undo runs one after the other, or those of Redo.
///
/// Each goes by the positions to which those before it lead, and by the rows that the linked lists had then.
/// So the next one hears of all that changes without a record, and hands it on to those beyond it.
class tsStepList {
public:
    struct Entry {
        tsUndoStep step;
        /// What the linked lists have gained since the step ran or, if it was later, the one that runs before
        /// it.
        tsListGrowth list_growth = {};
        /// The same when it has just run, without the rows that are there again only for what it has put
        /// back.
        tsListGrowth idle_growth = {};
        bool is_rearrangement = false;  ///< See `tsUndoMgr::RearrangeAfterStep`.
        bool is_guest = false;          ///< It waits in the other list, while those beyond it run.
        bool is_entry = false;          ///< Of which the rest may follow.
        /// Null unless it last ran with former rows of the lists, and no cells have moved since.
        std::shared_ptr<const tsFormulaChanges> formulas = {};
        /// What has changed without a record, and the step would destroy if all that it has moved went back.
        /// A program may write into thousands of such cells, so this is dealt with once, when the step is
        /// next needed.
        tsChangedPlaces in_the_way = {};
        tsListPlaces lists_then = tsListPlaces({});  ///< Where the lists were as that changed.
    };

    explicit tsStepList(tsTessera& sheet) : sheet_(sheet) {}

    [[nodiscard]] bool IsEmpty() const { return entries_.empty(); }
    [[nodiscard]] size_t GetCount() const { return entries_.size(); }
    /// The one that runs next.
    [[nodiscard]] Entry& Next() { return *GetFirst(); }
    [[nodiscard]] const Entry& Next() const { return entries_.back(); }
    void Add(Entry entry);
    [[nodiscard]] Entry TakeNext();
    void ForgetOldest() { entries_.pop_front(); }
    void Clear() { entries_.clear(); }

    /// Forgets the next steps for which the changes have left nothing to do. True if there were any.
    bool ForgetIdle();
    /// Forgets the next one, which has done or would do nothing that those beyond it miss.
    void PassOver();
    /// Gives the next one to the other list without running it: as a guest there, or back home.
    void HandOver(tsStepList& other);
    /// The same for the next ones that are guests here, and so come home.
    void HandOverGuests(tsStepList& other);
    /// Has the next one, which cannot run now, wait as a guest of the others.
    void LetWait(tsStepList& others);
    /// Has the next ones that are guests here go along with what another step has just moved, so that they
    /// need not wait until that runs back.
    void TakeGuestsAlong(const tsUndoStep& ran);
    /// What the next step has moved stays, as far as it would take away cells that guests of the others are
    /// to change. Forgets it if nothing is left.
    void KeepCellsOfGuests(const tsStepList& others);
    /// Adds a part of a next step, of this list or the other, which goes by the same positions.
    void AddPart(Entry part);
    [[nodiscard]] bool HasGuests() const;
    /// For a next one that must not move cells. What it has moved stays, and those beyond it follow that.
    void LeaveMoves();
    /// Null when there are only rearrangements.
    [[nodiscard]] const tsUndoStep* FindStep() const;
    /// Whatever has been rearranged since is a part of the history like other steps.
    void KeepRearrangements();

    // What has changed without a record.

    void GrowLists(const tsListGrowth& growth);
    /// `move` is what it would have been when the next step was the last one.
    void Follow(tsFormerMove move);
    /// `lists` are where they were when the change lay at `range`.
    void Spare(tsAspect aspect, const tsRange& range, const tsListPlaces& lists);
    /// Takes over the changes that a step has spared. The lists have grown by `growth` since.
    void Spare(const tsChangedPlaces& changes, const tsListGrowth& growth);
    /// The same for whatever stands in these rows, which the step that has just run did not have.
    void SpareContents(const tsLineSpan& rows);

    /// Whether the next step has changed these cells, which are where it left them.
    [[nodiscard]] bool HasReached(tsAspect aspect, const tsRange& range) const;
    /// Calls `test(step, what the lists have gained since)`.
    template <typename Test>
    [[nodiscard]] bool AllOf(Test test) {
        tsListGrowth growth;
        return std::all_of(GetFirst(), entries_.rend(), [&](Entry& entry) {
            growth += entry.list_growth;
            return test(entry.step, growth);
        });
    }

private:
    using Iterator = std::deque<Entry>::reverse_iterator;

    /// The next step, once it has dealt with what is in its way.
    [[nodiscard]] Iterator GetFirst();
    /// What the step has moved stays as far as something is in the way, and those beyond it follow that.
    void LeaveMovesInTheWay(Iterator next);
    /// The cells that guests are to change, where they are now.
    [[nodiscard]] tsChangedPlaces FindCellsOfGuests() const;

    // For `next` and those beyond it. The lists have grown by `growth` between them and the change.

    void Follow(Iterator next, tsFormerMove move);
    void Spare(Iterator next, tsAspect aspect, const tsRange& range, const tsListPlaces& lists,
               tsListGrowth growth);

    tsTessera& sheet_;
    std::deque<Entry> entries_;  ///< The next one comes last.
};

/// Where these cells of a step are now, without those that have gone. The lists have grown by `growth` since.
[[nodiscard]] VCellRangeList FindNow(const tsTessera& sheet, const tsListGrowth& growth,
                                     VCellRangeList cells);
