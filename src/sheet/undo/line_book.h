#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "core/ref_countable.h"
#include "sheet/content/follow_change.h"

/// Some columns or rows, by their lasting numbers.
struct tsNumberedLines {
    int64_t first;
    int64_t count;
};

/// The columns and rows that a sheet has had since its history began, in their order. Each has a lasting
/// number. One that is deleted keeps its place among the others, and comes back there.
///
/// Whoever keeps the book of a former state can tell what has become of its lines. When these are scattered,
/// `Insert` and `Delete` number them anew in all books of the history at once, without those that no book
/// has any more. So keep a book, and not its numbers.
class tsLineBook final : public IRefCountable {
public:
    tsLineBook() { books_->insert(this); }
    /// Copies a book of which somebody keeps the state, for the next change.
    explicit tsLineBook(const tsLineBook& former);
    ~tsLineBook() override { books_->erase(this); }

    /// Whether no line has come or gone yet.
    [[nodiscard]] bool IsNew() const { return runs_.horizontal.size() + runs_.vertical.size() == 2; }

    /// Notes that lines have been inserted. Rows that come to the end of the linked list that starts in
    /// `list_start`, or 0, get the numbers of those that the list has lost.
    void Insert(const tsLineSpan& lines, int32_t list_start);
    /// Notes that lines have been deleted. `are_lists` tells that they went with the records of a linked
    /// list.
    void Delete(const tsLineSpan& lines, bool are_lists);
    /// Notes that deleted lines have been inserted again, at their place.
    void BringBack(Axis axis, const tsNumberedLines& lines);

    /// The lasting numbers of lines.
    [[nodiscard]] std::vector<tsNumberedLines> GetNumbers(const tsLineSpan& lines) const;
    /// Where the numbered lines are now, from the first to the last, without those that have been deleted.
    [[nodiscard]] std::vector<tsLineSpan> Find(Axis axis, const std::vector<tsNumberedLines>& lines) const;

    struct Gone {
        tsNumberedLines lines;
        int32_t place;  ///< Where they would come back.
    };
    /// Which of the numbered lines have been deleted, from the last to the first.
    [[nodiscard]] std::vector<Gone> FindGone(Axis axis, const std::vector<tsNumberedLines>& lines) const;
    /// The rows with which a linked list would get a deleted row back. None if no list has lost the row.
    [[nodiscard]] std::optional<tsLineSpan> FindLostByList(int64_t row) const;

    /// Which lines have come and gone between two states of a book, without those that have gone and come
    /// back. The linked list starts in the row `list_start` now; 0 for none.
    [[nodiscard]] static tsSheetChanges Between(const tsLineBook& then, const tsLineBook& now,
                                                int32_t list_start);

private:
    struct Run {
        int64_t first;
        int64_t count;
        bool is_here = true;
        bool is_lists = false;  ///< Whether they have come or gone with the records of a linked list.
    };
    using Runs = std::vector<Run>;

    /// Calls `visit(place, run)` for the parts of the runs that have these numbers.
    template <typename Visitor>
    void ForEachPart(Axis axis, const std::vector<tsNumberedLines>& lines, Visitor visit) const;
    /// Parts the runs so that one begins with this line, and answers its index.
    size_t SplitBefore(Runs& runs, int64_t line);
    void SplitAtNumber(Runs& runs, int64_t number);
    static void Join(Runs& runs);
    /// After a change: numbers the lines anew, in their order, if there are many runs.
    void RenumberIfScattered(Axis axis);

    static constexpr size_t kFewRuns = 200;
    static constexpr int64_t kFirstNew = int64_t{1} << 32;  ///< More than any sheet has from the start.

    PerAxis<Runs> runs_{Runs{{1, kFirstNew - 1}}, Runs{{1, kFirstNew - 1}}};
    int64_t next_new_ = kFirstNew;
    /// All books of this history. This one is the last, or none of its lines comes or goes any more.
    std::shared_ptr<std::set<tsLineBook*>> books_ = std::make_shared<std::set<tsLineBook*>>();
    size_t most_runs_ = kFewRuns;
};
