// The commands that search, sort, and move the selection through the clipboard or a BLOB.

#include "commands/array_arguments.h"
#include "commands/blob_streams.h"
#include "commands/command_groups.h"
#include "model/host_refusals.h"
#include "sheet/editing/cell_block.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/clipboard.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/search.h"
#include "sheet/editing/sort_cells.h"

namespace {

// SortByKeys checks the length of its key array against this: 16 keys pass, while 17 or none raise
// kErrorBadArraySize.
constexpr size_t kMostSortKeys = 16;
// The choices that SortByColumn takes in argument 3. Its range check lets through exactly these
// two because they are neighbours.
constexpr int32_t kColumnAscending = 2;
constexpr int32_t kColumnDescending = 3;

/// The text is argument 2. The two flags from `flags` on ask for values and for whole cells.
tsSearch SearchOf(const tsCommandCall& call, int flags) {
    // Both flags are turned round on the way in, so a flag that is set gives false in the search
    // text. FindNext and FindAll pass 3 and read arguments 3 and 4; the replacing commands pass 4,
    // because their argument 3 is the new text.
    return {tsSearchText{call.Text(2).View(), !call.Flag(flags), !call.Flag(flags + 1)}};
}

/// A column of 0 stands for the first cell.
tsCellPosition StartOf(const tsAreaLocker& sheet, tsCellPosition given) {
    // The column alone decides, so a cell of column 0 and row 7 also gives the first cell and its
    // row is not checked.
    if (given.column == 0) return {1, 1};
    for (const Axis axis : kBothAxes) sheet->CheckLine(axis, given[axis]);
    return given;
}

/// Fails when the host does not give all that is to be searched: that may hold the text as well.
template <typename Search>
auto SearchAll(const tsAreaLocker& sheet, const Search& search) {
    // Must exist before the search runs, so that it notices what the host fails to give during it.
    const StUnreadData unread;
    auto found = search();
    // Comes before the check, which does not return when it fails: a replacement may have changed
    // cells by then, and they still have to show.
    if (unread.Any()) sheet.Refresh();
    sheet.Require(!unread.Any(), kErrorCommandFailed);
    return found;
}

// Without a match the selection stays as it is, but the sheet is refreshed all the same.
void SelectFound(const tsAreaLocker& sheet, std::optional<tsCellPosition> cell) {
    if (cell) sheet->SelectCell(*cell, SelectionChange::kReplace, *cell, RedrawMode::kNone);
    sheet.Refresh();
}

/// Without a match, nothing is selected, and somebody who was typing goes on where they were.
template <typename Search>
void SelectAllFound(const tsAreaLocker& sheet, const Search& search) {
    // The place and the typing state are taken before the search and the deselection, which may
    // change both. Now() is asked afterwards, so it gives the place as it stands then.
    const StPlace current(*sheet, sheet->GetCurrentCell());
    const bool was_typing = sheet->IsEditing() || sheet->Turn().IsEntryUnderWay();
    const tsSearchResults found = SearchAll(sheet, search);
    sheet->DeselectAll(kChooseCell, RedrawMode::kInvalidate);
    // SelectMatches has to stand first in the condition: it does the selecting, and would be
    // skipped for anybody who was not typing if the two sides were swapped.
    if (!SelectMatches(*sheet, found) && was_typing) sheet->PersonsPlace().lost_current_cell = current.Now();
    sheet.Refresh();
}

void FindNextCell(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsCellPosition start = StartOf(sheet, call.Cell(5));
    // A search from the first cell tests that cell too.
    const tsCellPosition after = start == tsCellPosition{1, 1} ? tsCellPosition{0, 1} : start;
    // A start of column 3, row 2 is passed on as it is, and the search begins behind that cell.
    // The first cell was turned into column 0 above so that it is not passed over.
    const std::optional<tsCellPosition> found =
        SearchAll(sheet, [&] { return FindNext(*sheet, SearchOf(call, 3), after, /*wrap=*/true); });
    // The cell found goes back into the argument that gave the start, so a program that repeats
    // the call with the same variables goes on from the last match. kNoCell tells it that there
    // was none.
    call.SetCell(5, found.value_or(kNoCell));
    SelectFound(sheet, found);
}

void FindAll(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    SelectAllFound(sheet, [&] { return Search(*sheet, SearchOf(call, 3)); });
}

void ReplaceNext(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsCellPosition from = StartOf(sheet, call.Cell(6));
    // The place found is selected but not written back to argument 6, unlike in FindNextCell.
    SelectFound(sheet, SearchAll(sheet, [&] {
                    return Replace(*sheet, SearchOf(call, 4), {call.Text(3).View()}, from);
                }));
}

void ReplaceEverywhere(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    SelectAllFound(sheet, [&] { return ReplaceAll(*sheet, SearchOf(call, 4), {call.Text(3).View()}); });
}

tsRange SortRangeOf(const tsCommandCall& call, const tsAreaLocker& sheet) {
    const tsRange range = call.Range(2);
    for (const Axis axis : kBothAxes) sheet->CheckLine(axis, range.First(axis));
    // The far end may be 0 as well as a line of the grid: with 5 columns, a last column of 0 to 5
    // passes, and 6 raises the error for columns. The near end had to be a real line above.
    for (const Axis axis : kBothAxes)
        sheet.Require(IsBetween(range.Last(axis), 0, sheet->Lines(axis).GetCount()), OutsideErrorOf(axis));
    return range;
}

void Sort(const tsCommandCall& call, const tsAreaLocker& sheet, const tsRange& range,
          std::span<const tsSortKey> keys) {
    // With flag 6 set, rows change places and the keys are columns; otherwise columns change
    // places and the keys are rows.
    const Axis sorted = call.Flag(6) ? Axis::kRows : Axis::kColumns;
    for (const tsSortKey& key : keys) {
        // A key must lie within the range on the other axis. When rows are sorted over columns 2
        // to 4, a key of 5 is refused before anything has moved.
        sheet.Require(IsBetween(key.line, range.First(Across(sorted)), range.Last(Across(sorted))),
                      kErrorColumnOutside);
    }
    SortLines(*sheet, sorted, range, keys);
    sheet.Refresh();
}

void SortByKey(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // A clear flag 8 gives the key the same value as an order of 0 does in SortByKeys.
    Sort(call, sheet, SortRangeOf(call, sheet), std::array{tsSortKey{call.Long(7), !call.Flag(8)}});
}

void SortByKeys(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    const tsRange range = SortRangeOf(call, sheet);
    const std::vector<int32_t> lines = ReadLongs(CheckNumericArray(*sheet, call.Array(7)));
    const std::vector<int32_t> orders = ReadLongs(CheckNumericArray(*sheet, call.Array(8)));
    // Both sizes are checked before the loop below, which reads the two arrays by one index.
    sheet.Require(!lines.empty() && lines.size() <= kMostSortKeys, kErrorBadArraySize);
    sheet.Require(orders.size() == lines.size(), kErrorArraySizesDiffer);

    std::vector<tsSortKey> keys;
    for (size_t i = 0; i < lines.size(); ++i) keys.push_back({lines[i], orders[i] == 0});
    Sort(call, sheet, range, keys);
}

void SortOneColumn(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    sheet.Require(AreLinesInGrid(*sheet, Axis::kColumns, call.Long(2), 1), kErrorColumnOutside);
    sheet.Require(IsBetween(call.Long(3), kColumnAscending, kColumnDescending), kErrorBadChoice);
    SortByColumn(*sheet, call.Long(2), call.Long(3) == kColumnAscending);
    sheet.Refresh();
}

// Reads four flags in a row. The commands on the selection start at argument 2, and
// BlobToSelection at 3, since its argument 2 is the BLOB.
tsContentFlags ContentFlagsOf(const tsCommandCall& call, int first) {
    return {call.Flag(first), call.Flag(first + 1), call.Flag(first + 2), call.Flag(first + 3)};
}

// The operation is a template argument, so each use is a plain handler that fits the table below
// without a wrapper of its own.
template <auto kOperation>
void OnSelection(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    RaisingThroughSheet(sheet, [&] { kOperation(*sheet, ContentFlagsOf(call, 2)); });
    sheet.Refresh();
}

/// A program also clears cells that no person sees, and what it can of the host's data.
void ClearAsAsked(tsTessera& sheet, const tsContentFlags& what) {
    // When the preparation answers false, nothing is cleared and no error is raised here.
    if (PrepareForCommand(sheet)) ClearCells(sheet, what);
}

void SelectionToBlob(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    ReturnWrittenBlob(call, sheet, [&](VStream& stream) {
        const StUnreadData unread;
        const VError error = WriteCellBlock(*sheet, stream, sheet->GetSelection());
        // Checked inside the callback, before its result goes back, so that a block with gaps
        // raises an error and is not returned as a good one.
        sheet.Require(!unread.Any(), kErrorCommandFailed);
        return error;
    });
}

void BlobToSelection(tsCommandCall& call) {
    const tsAreaLocker sheet(call);
    // The callbacks return nothing, so the result of the read leaves through this variable and is
    // judged after both have ended.
    VError error = kNoError;
    StEdit edit(*sheet, tsReport::kNo, tsFitRows::kNo);
    ReadBlobArgument(call, 2, sheet, [&](VStream& stream) {
        RaisingThroughSheet(sheet, [&] {
            error = ReadCellBlock(edit, stream, ContentFlagsOf(call, 3), tsWhenBound::kUnbind);
        });
    });
    sheet.Require(error == kNoError, kErrorCommandFailed);
    sheet.Refresh();
}

}  // namespace

tsCommandGroup EditingCommands() {
    // Static, so that the table outlives the call, whatever the returned group keeps of it.
    static constexpr tsCommandHandler kHandlers[] = {
        {"FindNext", FindNextCell},
        {"FindAll", FindAll},
        {"ReplaceNext", ReplaceNext},
        {"ReplaceAll", ReplaceEverywhere},
        {"SortByKey", SortByKey},
        {"SortByKeys", SortByKeys},
        {"SortByColumn", SortOneColumn},
        {"ClearSelection", OnSelection<ClearAsAsked>},
        {"PasteIntoSelection", OnSelection<PasteClipboard>},
        {"CutSelection", OnSelection<CutSelection>},
        {"SelectionToBlob", SelectionToBlob},
        {"BlobToSelection", BlobToSelection},
    };
    return kHandlers;
}
