/*
 * Works out what one change to a sheet becomes when another change is put before or after it, so
 * that undo and redo can still apply it. ChangesBefore and ChangeAcross carry recorded changes
 * back past lists that have grown, while MoveAfter and PartsAfter carry a move forward past a
 * later change. The rest takes ranges, selections, formulas and references along. Moves are cut
 * until a piece lies wholly on one side of a bound, then sorted by InOrder and, in many places,
 * joined again by AddChange. An empty optional means that no equivalent change was found, while an
 * empty list means that nothing remains to be done.
 */
#include "sheet/undo/follow_change.h"

#include <algorithm>
#include <array>
#include <memory>
#include <numeric>
#include <ranges>
#include <span>
#include <utility>

#include "model/cells/cell_move.h"
#include "model/cells/range_list.h"
#include "model/formula/formula_cell.h"
#include "model/sheet_access.h"

namespace {

/// A program may insert rows by the thousand, and each change would take longer than the one before.
constexpr size_t kMostParts = 64;

/// That of a sorted line that has gone.
constexpr int32_t kNoPlace = -1;

// A span whose last line is one before its first counts as zero lines; BlockAfter and MoveAcross
// use such spans for blocks that are gone.
int32_t CountLines(Axis axis, const tsRange& block) {
    return block.Last(axis) - block.First(axis) + 1;
}

// Just the top left corners of `from` and `to` count, not their sizes, so PartsAfter can pass a
// single cell as the target.
tsRange MovedBy(tsRange range, const tsRange& from, const tsRange& to) {
    range.Offset(to.left - from.left, to.top - from.top);
    return range;
}

bool AnyMeets(const VCellRangeList& ranges, const tsRange& cells) {
    return std::ranges::any_of(ranges, [&](const tsRange& range) { return range.Intersects(cells); });
}

// Compares line numbers without looking at the axis, so callers check that first. Rows 3 to 7 and
// 6 to 10 share min(7, 10) - max(3, 6) + 1 = 2 rows; for spans that lie apart the sum is zero or
// less and is raised to 0.
int32_t CountCommon(const tsLineSpan& lines, const tsLineSpan& others) {
    return std::max(std::min(lines.Last(), others.Last()) - std::max(lines.first, others.first) + 1, 0);
}

/// A formula takes lines at the end of the grid for appended ones, which push nothing on. The grid had
/// another end when the content was in it.
void InsertInContent(tsTessera& sheet, tsCellData& content, tsCellPosition cell, tsLineSpan inserted) {
    if (inserted.Last() != sheet_access::GetExtent(sheet).last_cell[inserted.axis])
        return content.InsertLines(sheet, cell, inserted);
    // One line too many goes in and is taken out again, so that the inserted span no longer ends
    // on the last line. With 10 rows, inserting rows 8 to 10 becomes inserting rows 8 to 11 and
    // then deleting row 8, which also leaves three new rows.
    const tsLineSpan spare{inserted.axis, inserted.first, 1};
    ++inserted.count;
    // The content passes through a state with the spare line still there, so this step needs the
    // position that the cell has in that state, not its final one.
    content.InsertLines(sheet, PositionBefore(cell, tsDeletion{spare}), inserted);
    content.DeleteLines(sheet, cell, spare);
}

// Cuts the range at the first hole and hands every remainder on with the other holes, so what
// reaches the end of the list lies outside all of them.
void AddOutside(const tsRange& range, std::span<const tsRange> holes, VCellRangeList& parts) {
    if (holes.empty()) return parts.push_back(range);
    for (const tsRange& part : PartsOutside(range, holes.front())) AddOutside(part, holes.subspan(1), parts);
}

/// Of lines that have changed places, neighbours stay together.
void AddReordered(const tsRange& range, const tsReordering& change, VCellRangeList& parts) {
    const auto& [axis, reordered, places] = change;
    const tsRange inside = range.Intersection(reordered);
    if (inside.IsEmpty()) return;
    const bool are_all =
        inside.First(axis) == reordered.First(axis) && inside.Last(axis) == reordered.Last(axis);
    // If the range spans every sorted line and none is lost, the same set of lines is covered
    // afterwards, whatever their order, and the block can stay in one piece.
    if (are_all && !LosesLines(change)) return parts.push_back(inside);
    std::vector<int32_t> lines;
    for (int32_t line = inside.First(axis); line <= inside.Last(axis); ++line) {
        // Places count from zero at the start of the sorted range, and a negative one marks a line
        // that is lost, which adds nothing to the result.
        const int32_t place = (*places)[line - reordered.First(axis)];
        if (place >= 0) lines.push_back(reordered.First(axis) + place);
    }
    std::ranges::sort(lines);
    // A run goes on while line numbers rise in step with their index. In a sort from row 5 with
    // places 2, 0, 1, rows 5 and 6 go to rows 7 and 5 and give two parts, while rows 6 and 7 go to
    // rows 5 and 6 and give one.
    for (auto first = lines.begin(), next = first; first != lines.end(); first = next) {
        while (next != lines.end() && *next - *first == next - first) ++next;
        parts.push_back(inside.WithSpan(axis, *first, *std::prev(next)));
    }
}

/// The parts of a shift that closes a gap run over it as blocks.
std::optional<Axis> ShiftOfParts(const tsBlockMove& move) {
    // Without a shift, KindOf treats the part as a plain block.
    return move.overwritten.IsEmpty() ? move.shift : std::nullopt;
}

/// What a change would have been with or without the lines that `lines` brings or takes away. Nothing if they
/// come or go among those that it changes.
std::optional<tsSheetChanges> BesideLines(tsSheetChange change, const tsSheetChange& lines) {
    // `lines` has to be an insertion or a deletion, since LinesOf gives null for anything else and
    // the result is used unchecked.
    const Axis axis = LinesOf(lines)->axis;
    auto* sort = std::get_if<tsReordering>(&change);
    auto* move = std::get_if<tsBlockMove>(&change);
    if (!sort && !move) {
        auto* insertion = std::get_if<tsInsertion>(&change);
        tsLineSpan& changed = insertion ? insertion->lines : std::get<tsDeletion>(change).lines;
        // The span is replaced and its former length compared with the new one: a change of length
        // means that the lines came or went inside it. On another axis SpanAfter alters nothing,
        // so the change passes as it is.
        const int32_t count = std::exchange(changed, SpanAfter(changed, lines)).count;
        return changed.count == count ? std::optional(tsSheetChanges{change}) : std::nullopt;
    }
    for (tsRange* range : sort ? std::vector{&sort->range} : move->GetRanges()) {
        if (range->IsEmpty()) continue;
        const tsRange former = std::exchange(*range, BlockAfter(*range, lines));
        // A block that has grown or shrunk was hit inside. Two rows inserted at row 5 turn rows 4
        // to 6 into rows 4 to 8, which gives nothing, but inserted at row 4 they push the block on
        // whole.
        if (CountLines(axis, *range) != CountLines(axis, former)) return std::nullopt;
    }
    return std::vector{change};
}

/// Where cells that move take the whole block, or leave it. Nothing if they part it or run over it.
std::optional<tsRange> WholeBlockAfter(const tsRange& block, const tsSheetChange& change) {
    const auto* move = std::get_if<tsBlockMove>(&change);
    // This has to be asked before the test for cells in the way, because the source of a move is
    // itself among the cells that CellsMovedBy gives.
    if (move && move->source.ContainsRange(block)) return MovedBy(block, move->source, move->destination);
    return AnyMeets(CellsMovedBy(change), block) ? std::nullopt : std::optional(block);
}

/// Two blocks as one, if that would do the same.
std::optional<tsBlockMove> Joined(const tsBlockMove& block, const tsBlockMove& next) {
    const auto is_plain = [](const tsBlockMove& move) {
        return move.overwritten.IsEmpty() && move.linked.empty() && move.others.empty();
    };
    const bool go_alike = block.shift == next.shift && block.is_of_lines == next.is_of_lines &&
                          MovedBy(next.source, block.source, block.destination) == next.destination;
    // If the first block lands on cells that the second then picks up, those cells travel twice,
    // which a single move could not do.
    if (!is_plain(block) || !is_plain(next) || !go_alike || block.destination.Intersects(next.source))
        return std::nullopt;
    const tsRange source = block.source.Union(next.source);
    // The union may hold nothing but the two sources. A1:A2 and A3 make A1:A3 and leave just A3
    // outside the first, but A1 and B2 make A1:B2, which would also carry A2 and B1.
    if (PartsOutside(source, block.source) != std::vector{next.source}) return std::nullopt;
    tsBlockMove both = block;
    both.source = source;
    both.destination = block.destination.Union(next.destination);
    return both;
}

/// Puts them into an order in which none runs over one that comes later.
std::vector<tsBlockMove> InOrder(std::vector<tsBlockMove> moves) {
    for (auto next = moves.begin(); next != moves.end(); ++next) {
        const auto is_free = [&](const tsBlockMove& move) {
            return std::none_of(next, moves.end(), [&](const tsBlockMove& other) {
                // A move may overlap itself, as a shift by less than its own length does, so its
                // own source is left out.
                return &other != &move && other.source.Intersects(move.destination);
            });
        };
        const auto free = std::find_if(next, moves.end(), is_free);
        if (free != moves.end()) std::iter_swap(next, free);
    }
    return moves;
}

/// Cuts a range where it crosses the bounds of others.
VCellRangeList CutAt(std::span<const tsRange> others, const tsRange& range) {
    VCellRangeList parts{range};
    for (const tsRange& other : others) {
        // The old list is taken out before the loop, because the loop fills `parts` anew while it
        // reads the old pieces.
        for (const tsRange& part : std::exchange(parts, {})) {
            std::ranges::copy(PartsOutside(part, other), std::back_inserter(parts));
            if (part.Intersects(other)) parts.push_back(part.Intersection(other));
        }
    }
    return parts;
}

/// Cuts a move in the same way, on both sides of it.
std::vector<tsBlockMove> CutAt(std::span<const tsRange> others, const tsBlockMove& move) {
    std::vector<tsBlockMove> parts;
    for (const tsRange& source : CutAt(others, move.source)) {
        // The source pieces are cut a second time at the place where they land, and the result is
        // carried back by the same distance. Both sides of a part are then free of bounds, so one
        // test on a side holds for all its cells.
        for (const tsRange& part : CutAt(others, MovedBy(source, move.source, move.destination)))
            parts.push_back({MovedBy(part, move.destination, move.source),
                             part,
                             {},
                             ShiftOfParts(move),
                             {},
                             {},
                             move.is_of_lines});
    }
    return parts;
}

/// What a move would have been with or without the lines that `lines` brings or takes away: in parts, of
/// which none runs over the next. What has gone to lines that were not there would have gone on to where it
/// has taken their own cells. Nothing for a block if others of those have gone over older ones, or if it has
/// been parted before.
std::optional<tsSheetChanges> MoveAcross(const tsBlockMove& move, const tsSheetChange& lines) {
    if (!move.others.empty()) return std::nullopt;
    const tsLineSpan& span = *LinesOf(lines);
    const Axis axis = span.axis;
    const bool were_there = std::holds_alternative<tsInsertion>(lines);
    // An insertion pushes on everything from its first line, so a cut there is enough. For a
    // deletion the bound behind the lines matters too, since the cells beyond it survive.
    const tsRange cut = tsRange::OfLines(axis, span.first, were_there ? kEndOfSheet : span.Last());
    std::vector<tsBlockMove> parts;
    tsBlockMove beyond{move.source.WithSpan(axis, 1, 0), move.destination.WithSpan(axis, 1, 0), {}};
    // After a deletion one side of a part may be empty. A part with just its source left had gone
    // to the vanished lines, and one with just its destination left had come from them; a part
    // with neither drops out.
    for (tsBlockMove& part : CutAt(std::span(&cut, 1), move)) {
        for (tsRange* block : {&part.source, &part.destination}) *block = BlockAfter(*block, lines);
        if (!part.source.IsEmpty() && !part.destination.IsEmpty()) {
            parts.push_back(part);
        } else if (!part.source.IsEmpty()) {
            beyond.source = part.source;
        } else if (!part.destination.IsEmpty()) {
            beyond.destination = part.destination;
        }
    }
    const int32_t come = CountLines(axis, beyond.destination);
    const int32_t gone_on = std::min(CountLines(axis, beyond.source), come);
    // More cells have come out of the vanished lines than older ones have gone in, so without a
    // shift some places would have nothing to fill them.
    if (!move.shift && come > gone_on) return std::nullopt;
    // Both blocks are cut to the same length from their ends. If nothing has gone on, they become
    // empty here and are not added.
    for (tsRange* block : {&beyond.source, &beyond.destination})
        block->First(axis) = block->Last(axis) - gone_on + 1;
    beyond.shift = ShiftOfParts(move);
    beyond.is_of_lines = move.is_of_lines;
    if (gone_on > 0) parts.push_back(beyond);
    tsSheetChanges changes;
    // The order comes first, as AddChange joins a move just with the one directly before it.
    for (const tsBlockMove& part : InOrder(std::move(parts))) AddChange(changes, part);
    return changes;
}

/// The same for a sort. What has gone to lines that were not there is lost, as something else may have come
/// from these to its place.
tsSheetChanges SortAcross(tsReordering sort, const tsSheetChange& lines) {
    const auto& [axis, line, count] = *LinesOf(lines);
    const tsRange present = std::exchange(sort.range, BlockAfter(sort.range, lines));
    if (sort.range.IsEmpty()) return {};
    // Lines across the sort alter the width of its range but not the order of what is sorted.
    if (axis != sort.axis) return {sort};
    const int32_t first = line - present.First(axis);
    const std::vector<int32_t>& places = *sort.places;
    std::vector<int32_t> former;
    if (std::holds_alternative<tsInsertion>(lines)) {
        former = PlacesAround(places, first, count);
    } else {
        // Can be less than `count`, since the deleted lines may reach beyond the sorted range;
        // places behind them move up by just those that lay within it.
        const int32_t new_count = CountLines(axis, present) - CountLines(axis, sort.range);
        const auto is_new = [&](int32_t place) { return place >= first && place - first < count; };
        for (int32_t place = 0; place < std::ssize(places); ++place) {
            if (is_new(place)) continue;
            const int32_t next = places[place];
            // With places 2, 0, 1 and the middle line new, the first line goes to 2 - 1 = 1 and
            // the last, which went to the new line, is lost, giving 1, -1. A line that was lost
            // before stays negative.
            former.push_back(is_new(next) ? kNoPlace : next < first ? next : next - new_count);
        }
    }
    // The list of places is shared and constant, so a new one replaces it and other holders keep
    // theirs.
    sort.places = std::make_shared<const std::vector<int32_t>>(std::move(former));
    return {sort};
}

/// The same for any change. Nothing for lines that are among those that were not there.
std::optional<tsSheetChanges> ChangeAcross(const tsSheetChange& change, const tsSheetChange& lines) {
    if (const auto beside = BesideLines(change, lines)) return beside;
    // Insertions and deletions that were not beside the lines end here, which leaves a sort or a
    // block move for the calls below.
    if (LinesOf(change)) return std::nullopt;
    if (const auto* sort = std::get_if<tsReordering>(&change)) return SortAcross(*sort, lines);
    return MoveAcross(std::get<tsBlockMove>(change), lines);
}

/// What a single change would have been before the lists have grown so.
std::optional<tsSheetChanges> ChangeBefore(const tsSheetChange& change, tsListPlaces lists,
                                           const tsListGrowth& growth) {
    tsSheetChanges parts{change};
    // A change may fall into several parts at one step, and each of these is then carried past the
    // next step. One part without an equivalent makes the whole change fail.
    for (const tsSheetChange& back : TakeBack(growth, std::move(lists))) {
        for (const tsSheetChange& part : std::exchange(parts, {})) {
            const std::optional<tsSheetChanges> former = ChangeAcross(part, back);
            if (!former) return std::nullopt;
            for (const tsSheetChange& each : *former) AddChange(parts, each);
        }
    }
    return parts;
}

/// What a move would have been with the cells at `from` still at `to`.
tsSheetChanges MoveInParts(const tsBlockMove& move, const tsRange& from, const tsRange& to) {
    const tsRange both[] = {from, to};
    // After this cut a part lies wholly inside or outside `from` and `to` on both of its sides,
    // which the tests below depend on.
    std::vector<tsBlockMove> parts = CutAt(both, move);
    // There is nothing where they would go.
    std::erase_if(parts, [&](const tsBlockMove& part) {
        return std::ranges::any_of(std::array{part.source, part.destination}, [&](const tsRange& range) {
            return to.ContainsRange(range) && !from.ContainsRange(range);
        });
    });
    for (tsBlockMove& part : parts) {
        // One that would have gone elsewhere does not shift along its line any more.
        if (from.ContainsRange(part.source) != from.ContainsRange(part.destination)) part.shift.reset();
        // Each side is handled by itself. If A1:A3 is still at A5:A7, a move from A2 to C2 becomes
        // one from A6 to C2.
        for (tsRange* range : {&part.source, &part.destination}) {
            if (from.ContainsRange(*range)) *range = MovedBy(*range, from, to);
        }
    }
    parts = InOrder(std::move(parts));
    return {parts.begin(), parts.end()};
}

/// What a change that only moves cells within `from` is once they are at `to`. Nothing for any other change.
std::optional<tsSheetChange> ChangeWithin(tsSheetChange change, const tsRange& from, const tsRange& to) {
    auto* sort = std::get_if<tsReordering>(&change);
    auto* move = std::get_if<tsBlockMove>(&change);
    if (!sort && (!move || !move->linked.empty())) return std::nullopt;
    for (tsRange* range : sort ? std::vector{&sort->range} : move->GetRanges()) {
        if (range->IsEmpty()) continue;
        // The ranges are altered in a copy, so giving up after some have been moved leaves the
        // caller's change untouched.
        if (!from.ContainsRange(*range)) return std::nullopt;
        *range = MovedBy(*range, from, to);
    }
    return change;
}

/// Lines that come or go among cells which have closed a gap: with the gap open, they would have done so
/// further on there than beside these cells. Nothing for any other change.
std::optional<tsFollowingMove> MoveAfterLinesAmong(const tsBlockMove& move, const tsSheetChange& change) {
    const tsLineSpan* lines = LinesOf(change);
    if (!lines || move.overwritten.IsEmpty()) return std::nullopt;
    tsFollowingMove after{move, {change}};
    const Axis axis = lines->axis;
    if (move.shift != axis) {
        // The gap becomes as wide as the cells.
        for (tsRange* block : after.move.GetRanges()) *block = BlockAfter(*block, change);
        return after;
    }
    const int32_t first = move.destination.First(axis);
    const int32_t gap = move.source.First(axis) - first;
    const bool have_come = std::holds_alternative<tsInsertion>(change);
    // For an insertion this is the line just before the new ones, so lines that come right ahead
    // of the cells do not count as among them, while lines right behind the last cell do.
    const int32_t last = have_come ? lines->first - 1 : lines->Last();
    if (last < first || last > move.destination.Last(axis)) return std::nullopt;
    for (tsRange* block : {&after.move.source, &after.move.destination}) {
        // A deletion may begin ahead of the cells, and then what is left of them starts at its
        // first line.
        block->First(axis) += std::min(lines->first - first, 0);
        block->Last(axis) += have_come ? lines->count : -lines->count;
    }
    // As many cells as the gap had stay on the other side of the lines.
    const int32_t held = std::max(lines->first, first);
    // Say A2:A3 was deleted and A4:A10 closed up to A2:A8, then row 5 was inserted. With the gap
    // open, the new cell belongs after A6, but inserting row 5 pushes A5:A6 to A6:A7. So A6:A7
    // goes back to A5:A6, and the blank cell ends up at A7.
    const tsRange before = move.source.WithSpan(axis, held, held + gap - 1);
    const tsRange behind = move.source.WithSpan(axis, lines->first + lines->count, lines->Last() + gap);
    tsBlockMove held_back{have_come ? behind : before, have_come ? before : behind, {}};
    held_back.is_of_lines = true;
    // After an insertion the cells are brought back, so this move comes last. Before a deletion
    // they must step aside first, or the deletion would take them instead of the cells behind.
    after.beyond.insert(have_come ? after.beyond.end() : after.beyond.begin(), held_back);
    return after;
}

/// Other cells have moved, or some of the same ones. Nothing if the move would run over what has come into
/// its way.
std::optional<tsFollowingMove> MoveAfterCells(const tsBlockMove& move, const tsSheetChange& change,
                                              tsWay way) {
    tsBlockMove after = move;
    const std::optional<tsRange> source = WholeBlockAfter(move.source, change);
    const std::optional<tsRange> destination = WholeBlockAfter(move.destination, change);
    if (source && destination) {
        after.source = *source;
        after.destination = *destination;
        after.overwritten = DeletedStrip(*source, destination->TopLeft(), KindOf(move));
        // A plain block may have its two ends carried off differently, but a shift keeps its
        // meaning just when both ends went the same way.
        const bool go_alike = source->left - move.source.left == destination->left - move.destination.left &&
                              source->top - move.source.top == destination->top - move.destination.top;
        if (!move.shift || go_alike) return tsFollowingMove{after, {change}};
    }
    const auto* other = std::get_if<tsBlockMove>(&change);
    if (!other || !move.shift) return std::nullopt;
    after = move;
    const bool shift_alike = move.shift == other->shift;
    if (shift_alike) {
        // Cells pushed further along the same axis make the row of shifting cells longer, so both
        // blocks are extended at their end. A shift backwards adds nothing.
        const int32_t distance = other->destination.First(*move.shift) - other->source.First(*move.shift);
        for (tsRange* block : {&after.source, &after.destination})
            block->Last(*move.shift) += std::max(distance, 0);
    }
    // `from` is where the cells stand now and `to` is where this step will bring them, which is
    // the other way round for undo.
    const auto& [from, to] = way == tsWay::kUndo ? std::tie(after.destination, after.source)
                                                 : std::tie(after.source, after.destination);
    const VCellRangeList changed = CellsMovedBy(change);
    // Places that the cells will newly cover must not hold anything that the other change has
    // touched, or it would be overwritten.
    for (const tsRange& run_over : PartsOutside(to, from)) {
        // The end of the grid, where there is room for all that shifts.
        if (shift_alike && run_over.First(*move.shift) > from.First(*move.shift)) continue;
        if (AnyMeets(changed, run_over)) return std::nullopt;
    }
    return tsFollowingMove{after, MoveInParts(*other, from, to)};
}

}  // namespace

tsListPlaces PlacesBefore(const tsListPlaces& lists, const tsSheetChanges& changes) {
    std::vector<tsListRows> before = lists.GetAll();
    // Steps back from the last change, as the given places are those after all of them. An
    // inserted span is deleted again and a deleted one inserted, and changes that bring no lines
    // leave the lists where they are.
    for (const tsSheetChange& change : std::views::reverse(changes)) {
        const tsLineSpan* lines = LinesOf(change);
        if (!lines) continue;
        const bool have_come = std::holds_alternative<tsInsertion>(change);
        const tsSheetChange reverse = have_come ? tsSheetChange(tsDeletion{*lines}) : tsInsertion{*lines};
        for (tsListRows& list : before) list.rows = SpanAfter(list.rows, reverse);
    }
    return tsListPlaces(std::move(before));
}

tsSheetChanges TakeBack(const tsListGrowth& growth, tsListPlaces lists) {
    tsSheetChanges changes;
    for (const auto& [number, gained] : std::views::reverse(growth.GetAll())) {
        const auto list = std::ranges::find(lists.GetAll(), number, &tsListRows::number);
        // A list that is no longer known has no rows to resize, so its growth is skipped.
        if (list == lists.GetAll().end()) continue;
        // `list` points into `lists`, so the resize is worked out before GoBack alters them. A
        // list in rows 5 to 9 that has gained 2 goes back to 3 rows, which deletes rows 8 and 9.
        changes.push_back(ResizeOf(list->rows, list->rows.count - gained));
        lists.GoBack({number, gained});
    }
    return changes;
}

std::optional<tsSheetChanges> ChangesBefore(const tsSheetChanges& changes, tsListPlaces lists,
                                            const tsListGrowth& growth) {
    if (growth.IsEmpty()) return changes;
    tsSheetChanges former;
    // Runs from the last change to the first, because `lists` holds the places after the last one,
    // and steps back over a change once that change has been dealt with. Parts are collected
    // backwards too, so the final reversal puts both the changes and their parts in order.
    for (const tsSheetChange& change : std::views::reverse(changes)) {
        const std::optional<tsSheetChanges> parts = ChangeBefore(change, lists, growth);
        if (!parts) return std::nullopt;
        std::ranges::copy(std::views::reverse(*parts), std::back_inserter(former));
        lists = PlacesBefore(lists, {change});
    }
    std::ranges::reverse(former);
    return former;
}

bool LosesLines(const tsReordering& sort) {
    return std::ranges::any_of(*sort.places, [](int32_t place) { return place < 0; });
}

int32_t LineAfter(Axis axis, int32_t line, const tsSheetChange& change) {
    const tsLineSpan* lines = LinesOf(change);
    if (line == 0 || !lines || lines->axis != axis) return line;
    tsCellPosition cell{1, 1};
    cell[axis] = line;
    // A deleted line gives the coordinate of kNoCell.
    return PositionAfter(cell, change).value_or(kNoCell)[axis];
}

VCellRangeList RangesAfter(const VCellRangeList& ranges, const tsSheetChange& change) {
    VCellRangeList after;
    for (tsRange range : ranges) {
        if (const auto* insertion = std::get_if<tsInsertion>(&change)) {
            const tsLineSpan& lines = insertion->lines;
            // When the insertion falls inside the range, the pushed corners enclose the new lines,
            // which were never part of it. Rows 2 to 6 with two rows inserted at row 4 become rows
            // 2 to 8, and taking out rows 4 and 5 leaves rows 2 to 3 and 6 to 8.
            const tsRange pushed =
                tsRange::Between(CellAfter(range.TopLeft(), lines), CellAfter(range.BottomRight(), lines));
            const tsRange inserted = tsRange::OfLines(lines.axis, lines.first, lines.Last());
            AddOutside(pushed, std::span(&inserted, 1), after);
        } else if (const auto* deletion = std::get_if<tsDeletion>(&change)) {
            DeleteFromRange(range, deletion->lines);
            if (!range.IsEmpty()) after.push_back(range);
        } else if (const auto* reordering = std::get_if<tsReordering>(&change)) {
            AddOutside(range, std::span(&reordering->range, 1), after);
            AddReordered(range, *reordering, after);
        } else {
            const auto& move = std::get<tsBlockMove>(change);
            // What lay in these places has been moved away or overwritten, so it is cut out before
            // the cells from the source are added where they landed.
            const tsRange holes[] = {move.source, move.destination, move.overwritten};
            AddOutside(range, holes, after);
            const tsRange moved = range.Intersection(move.source);
            if (!moved.IsEmpty()) after.push_back(MovedBy(moved, move.source, move.destination));
        }
    }
    return after;
}

VCellRangeList CellsMovedBy(const tsSheetChange& change) {
    if (const auto* move = std::get_if<tsBlockMove>(&change)) {
        VCellRangeList cells;
        move->ForEachPart([&](const tsBlockMove& part) {
            cells.insert(cells.end(), {part.source, part.destination, part.overwritten});
        });
        return cells;
    }
    if (const auto* reordering = std::get_if<tsReordering>(&change)) return {reordering->range};
    // Lines that come or go displace everything from the first of them to the end of the sheet.
    return {tsRange::OfLines(LinesOf(change)->axis, LinesOf(change)->first, kEndOfSheet)};
}

void FollowInSelection(VCellRangeList& ranges, const tsSheetChange& change) {
    for (tsRange& range : ranges) {
        tsRangeList one({range});
        FollowLines(one, change);
        // A range that has vanished keeps its old bounds and one that has come apart keeps its
        // first piece, so the number of ranges stays the same.
        if (!one.IsEmpty()) range = one.GetRanges().front();
    }
}

void FollowInContent(tsTessera& sheet, tsCellData& content, tsCellPosition cell,
                     const tsSheetChange& change) {
    if (const auto* insertion = std::get_if<tsInsertion>(&change)) {
        InsertInContent(sheet, content, cell, insertion->lines);
    } else if (const auto* deletion = std::get_if<tsDeletion>(&change)) {
        content.DeleteLines(sheet, cell, deletion->lines);
    } else if (const auto* move = std::get_if<tsBlockMove>(&change)) {
        // A move matters just to formulas, and a reordering leaves the content as it is.
        if (tsCellFormula* formula = AsFormula(&content)) formula->AdjustForMove(sheet, cell, *move);
    }
}

void FollowInReferences(tsTessera& sheet, tsReferenceList& references, tsCellPosition& cell,
                        const tsSheetChange& change) {
    if (!cell.IsCell()) return;
    // No lines are appended to the grid.
    tsSheetExtent extent = sheet_access::GetExtent(sheet);
    extent.last_cell = {kEndOfSheet, kEndOfSheet};
    // `cell` is updated for the caller, and the adjustment needs both the old and the new
    // position. If the cell is gone, it is left as kNoCell.
    const tsCellPosition from = std::exchange(cell, PositionAfter(cell, change).value_or(kNoCell));
    references = AdjustReferences(std::move(references), from, cell, change, extent).references;
}

tsMoveKind KindOf(const tsBlockMove& move) {
    // The kind follows from two fields: a shift that has overwritten a strip closed a gap, and one
    // that has not made room.
    if (!move.shift) return tsMoveKind::kBlock;
    const bool deletes = !move.overwritten.IsEmpty();
    if (move.shift == Axis::kColumns)
        return deletes ? tsMoveKind::kDeleteShiftLeft : tsMoveKind::kInsertShiftRight;
    return deletes ? tsMoveKind::kDeleteShiftUp : tsMoveKind::kInsertShiftDown;
}

// Goes from the simplest case to the hardest: a change wholly within the moved cells goes along
// with them and leaves the move as it is, lines among cells that closed a gap need an extra move,
// and the remaining cases adjust both blocks.
std::optional<tsFollowingMove> MoveAfter(const tsBlockMove& move, const tsSheetChange& change, tsWay way) {
    const bool is_undone = way == tsWay::kUndo;
    tsRange cells = is_undone ? move.destination : move.source;
    const tsRange& beyond = is_undone ? move.source : move.destination;
    // Where cells have closed a gap, others that do so after them take along the blank ones at the end.
    if (move.shift) cells.Last(*move.shift) = std::max(cells.Last(*move.shift), beyond.Last(*move.shift));
    if (auto along = ChangeWithin(change, cells, beyond)) return tsFollowingMove{move, {std::move(*along)}};
    if (is_undone) {
        if (auto after = MoveAfterLinesAmong(move, change)) return after;
    }
    const tsLineSpan* lines = LinesOf(change);
    if (!lines) return MoveAfterCells(move, change, way);
    const Axis axis = lines->axis;
    tsBlockMove after = move;
    after.source = BlockAfter(move.source, change);
    after.destination = BlockAfter(move.destination, change);
    const auto all_of = [&](const auto& test) { return test(move.source) && test(move.destination); };
    // The move went straight across the axis, so lines that come or go inside one block do the
    // same in the other. With A1:A5 moved to C1:C5, a row inserted at row 3 makes both blocks six
    // rows long.
    const bool is_in_line = move.source.First(axis) == move.destination.First(axis);
    if (std::holds_alternative<tsInsertion>(change)) {
        const bool is_beside = all_of([&](const tsRange& block) {
            return lines->first <= block.First(axis) || lines->first > block.Last(axis);
        });
        // Cells that shift would take along what has come among them.
        if (!is_beside && (!is_in_line || move.shift)) return std::nullopt;
    } else if (!after.source.IsEmpty() || !after.destination.IsEmpty()) {
        const bool is_apart = all_of([&](const tsRange& block) {
            return lines->Last() < block.First(axis) || lines->first > block.Last(axis);
        });
        const bool is_within = all_of([&](const tsRange& block) {
            return lines->first >= block.First(axis) && lines->Last() <= block.Last(axis);
        });
        if (!is_apart && (!is_in_line || !is_within)) return std::nullopt;
    }
    // Worked out anew from the adjusted blocks, as the strip changes with their position and
    // width.
    after.overwritten = DeletedStrip(after.source, after.destination.TopLeft(), KindOf(move));
    return tsFollowingMove{after, {change}};
}

void AddChange(tsSheetChanges& changes, const tsSheetChange& change) {
    const auto* next = std::get_if<tsBlockMove>(&change);
    auto* last = changes.empty() ? nullptr : std::get_if<tsBlockMove>(&changes.back());
    const std::optional<tsBlockMove> both = next && last ? Joined(*last, *next) : std::nullopt;
    both ? void(*last = *both) : changes.push_back(change);
}

std::optional<std::vector<tsBlockMove>> PartsAfter(const std::vector<tsBlockMove>& parts,
                                                   const tsSheetChange& change, tsWay way) {
    VCellRangeList changed = CellsMovedBy(change);
    if (std::holds_alternative<tsReordering>(change)) return std::nullopt;
    if (const auto* deletion = std::get_if<tsDeletion>(&change)) {
        const tsLineSpan& lines = deletion->lines;
        // CellsMovedBy gives one block down to the end of the sheet, so without this there would
        // be no cut where the deleted lines end.
        changed.push_back(tsRange::OfLines(lines.axis, lines.first, lines.Last()));
    }
    std::vector<tsBlockMove> after;
    for (const tsBlockMove& move : parts) {
        for (const tsBlockMove& part : CutAt(changed, move)) {
            // After the cut, a part is carried along whole or not at all, so its top left cell
            // speaks for the rest.
            const std::optional<tsCellPosition> source = PositionAfter(part.source.TopLeft(), change);
            const std::optional<tsCellPosition> destination =
                PositionAfter(part.destination.TopLeft(), change);
            const auto& [from, to] =
                way == tsWay::kUndo ? std::tie(destination, source) : std::tie(source, destination);
            // If the cells to be moved are gone, the part is dropped; if they are there but their
            // target is gone, the whole attempt fails.
            if (!from) continue;
            if (!to) return std::nullopt;
            after.push_back({MovedBy(part.source, part.source, tsRange::OfCell(*source)),
                             MovedBy(part.destination, part.destination, tsRange::OfCell(*destination)),
                             {}});
        }
    }
    if (after.size() > kMostParts) return std::nullopt;
    return InOrder(std::move(after));
}

tsSheetChanges InOne(tsSheetChanges parts) {
    auto* move = parts.empty() ? nullptr : std::get_if<tsBlockMove>(&parts.front());
    if (!move) return parts;
    // If the first part is a block move, the others must be too, as std::get throws for anything
    // else. MoveAcross gives nothing for a move joined in this way.
    for (const tsSheetChange& part : parts | std::views::drop(1))
        move->others.push_back(std::get<tsBlockMove>(part));
    return {*move};
}

std::optional<std::vector<tsBlockMove>> TakePart(std::vector<tsBlockMove>& parts,
                                                 const VCellRangeList& places) {
    if (places.size() > kMostParts) return std::nullopt;
    std::vector<tsBlockMove> taken;
    std::vector<tsBlockMove> left;
    VCellRangeList occupied;
    for (const tsBlockMove& move : parts) {
        for (const tsBlockMove& part : CutAt(places, move)) {
            // One side on the given places is enough, so a part that goes there and one that comes
            // from there are both taken.
            const bool is_taken = AnyMeets(places, part.source) || AnyMeets(places, part.destination);
            (is_taken ? taken : left).push_back(part);
            if (is_taken) occupied.push_back(part.destination);
        }
    }
    // A remaining part could not go back if a taken one now stands where it came from. Then, as
    // when nothing would remain, the split is refused; `parts` is replaced only after these tests
    // and stays intact.
    const bool is_in_the_way =
        std::ranges::any_of(left, [&](const tsBlockMove& part) { return AnyMeets(occupied, part.source); });
    if (is_in_the_way || left.empty() || left.size() > kMostParts) return std::nullopt;
    parts = InOrder(std::move(left));
    return InOrder(std::move(taken));
}

// Null marks a sort or a block move, and callers use that to tell the two groups apart.
const tsLineSpan* LinesOf(const tsSheetChange& change) {
    if (const auto* insertion = std::get_if<tsInsertion>(&change)) return &insertion->lines;
    const auto* deletion = std::get_if<tsDeletion>(&change);
    return deletion ? &deletion->lines : nullptr;
}

tsSheetChange ResizeOf(const tsLineSpan& list, int32_t count) {
    // Rows are added or removed at the end of the list. Rows 5 to 9 resized to 7 gain rows 10 and
    // 11, and resized to 3 lose rows 8 and 9. An equal count gives an insertion of zero rows.
    const int32_t end = list.first + std::min(list.count, count);
    const tsLineSpan lines{Axis::kRows, end, std::abs(count - list.count)};
    if (count < list.count) return tsDeletion{lines, list.first};
    return tsInsertion{lines, list.first};
}

tsLineSpan SpanAfter(tsLineSpan lines, const tsSheetChange& change) {
    if (!LinesOf(change) || LinesOf(change)->axis != lines.axis) return lines;
    const tsLineSpan& changed = *LinesOf(change);
    if (std::holds_alternative<tsDeletion>(change)) {
        // The common lines have to be counted before `first` moves. Rows 5 to 9 after deleting
        // rows 3 to 6 lose two, and the start becomes max(5 - 4, 3) = 3, which gives rows 3 to 5.
        lines.count -= CountCommon(lines, changed);
        if (changed.first < lines.first) lines.first = std::max(lines.first - changed.count, changed.first);
    } else if (changed.first <= lines.first) {
        lines.first = MovedBound(lines.first, changed.count);
    } else if (changed.first <= lines.Last()) {
        lines.count += changed.count;
    }
    return lines;
}

// Needs an insertion or a deletion. A block deleted whole comes back with a last line before its
// first, and its extent on the other axis is kept.
tsRange BlockAfter(const tsRange& block, const tsSheetChange& change) {
    const Axis axis = LinesOf(change)->axis;
    const tsLineSpan lines = SpanAfter({axis, block.First(axis), CountLines(axis, block)}, change);
    return block.WithSpan(axis, lines.first, lines.Last());
}

tsSheetChanges WithLines(const tsSheetChange& change, const tsLineSpan& absent) {
    // What comes back with the lines stays there.
    if (!LinesOf(change)) return ChangeAcross(change, tsInsertion{absent}).value_or(tsSheetChanges{change});
    const tsLineSpan& changed = *LinesOf(change);
    // The sum is taken in 64 bits so that a span reaching far down cannot overflow it.
    if (changed.axis != absent.axis || changed.first + int64_t{changed.count} <= absent.first)
        return std::vector{change};
    const int32_t behind = MovedBound(std::max(changed.first, absent.first), absent.count);
    if (std::holds_alternative<tsInsertion>(change)) {
        if (changed.first <= absent.first) return std::vector{change};
        return tsSheetChanges{tsInsertion{{changed.axis, behind, changed.count}}};
    }
    // A deletion that ran across the place of the absent lines must now spare them. Deleting rows
    // 4 to 8 with rows 6 and 7 back becomes deleting rows 8 to 10 and then rows 4 and 5; the rear
    // part goes first so that the row numbers of the front part still hold.
    const int32_t count_before = std::max(absent.first - changed.first, 0);
    tsSheetChanges changes{tsDeletion{{changed.axis, behind, changed.count - count_before}}};
    if (count_before > 0) changes.emplace_back(tsDeletion{{changed.axis, changed.first, count_before}});
    return changes;
}

std::optional<tsSheetChanges> WithoutLines(const tsSheetChange& change, const tsLineSpan& present) {
    if (!LinesOf(change)) return BesideLines(change, tsDeletion{present});
    tsLineSpan changed = *LinesOf(change);
    if (changed.axis != present.axis) return std::vector{change};
    const bool is_insertion = std::holds_alternative<tsInsertion>(change);
    if (is_insertion && changed.first <= present.first) return std::vector{change};
    // Lines inserted among those that are not there have no place at all, so the answer is an
    // empty list and not a failure.
    if (is_insertion && changed.first <= present.Last()) return tsSheetChanges();
    // Counted before `first` is moved below, as the overlap depends on it. Deleting rows 4 to 10
    // without rows 6 and 7 becomes deleting rows 4 to 8.
    if (!is_insertion) changed.count -= CountCommon(changed, present);
    if (changed.count == 0) return tsSheetChanges();
    if (changed.first > present.first) changed.first = std::max(changed.first - present.count, present.first);
    if (is_insertion) return tsSheetChanges{tsInsertion{changed}};
    return tsSheetChanges{tsDeletion{changed}};
}

std::vector<int32_t> PlacesAround(const std::vector<int32_t>& places, int32_t first, int32_t count) {
    const auto place_after = [&](int32_t place) { return place < first ? place : place + count; };
    std::vector<int32_t> after(places.size() + count);
    // Every line starts out staying where it is, and the loop then overwrites all but the added
    // ones. Places 1, 0 with one line added at 1 become 2, 1, 0: the outer two still change places
    // around it.
    std::iota(after.begin(), after.end(), 0);
    for (int32_t place = 0; place < std::ssize(places); ++place)
        after[place_after(place)] = place_after(places[place]);
    return after;
}
