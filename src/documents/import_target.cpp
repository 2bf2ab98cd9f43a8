#include "documents/import_target.h"

#include <algorithm>

#include "model/borders/edge_list.h"
#include "sheet/editing/grid_size.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"
#include "views/grid/range_joining.h"

std::vector<uint8_t> ReadRest(VStream& stream) {
    std::vector<uint8_t> bytes(stream.GetRemaining());
    if (!bytes.empty()) stream.GetBlock(bytes.data(), static_cast<uint32_t>(bytes.size()));
    RequireDirectly(stream.Ok(), kErrorFileAccess);
    return bytes;
}

StReplacingDocument StartImportedDocument(tsTessera& sheet, tsCellPosition last_cell) {
    RequirePossibleCell(last_cell);
    StReplacingDocument replacing = sheet.ClearDocument();
    sheet.ResetToNewDocument();
    GrowGridToHold(sheet, last_cell);
    return replacing;
}

bool tsStylingLimit::Allows(const tsRange& range) {
    constexpr int32_t kMostPieces = 1 << 15;
    // Lines that are styled once meet about as many pieces as they leave behind.
    constexpr size_t kMostMet = 2 * kMostPieces;
    constexpr size_t kNeighbors = 8;  // Ranges that lie side by side are free, however many there are.

    const auto meet = [&](const auto& pieces) {
        if (pieces.GetCount() >= kMostPieces || pieces_met_ >= kMostMet) return false;
        if (const size_t met = pieces.FindIntersecting(range).size(); met > kNeighbors) pieces_met_ += met;
        return true;
    };
    return meet(sheet_.Styles().range_styles.GetEntries()) &&
           std::ranges::all_of(kBothAxes,
                               [&](Axis between) { return meet(sheet_.Edges().GetEdges(between)); });
}

void SelectStoredRanges(tsTessera& sheet, std::vector<tsRange> ranges, tsCellPosition current) {
    // No sheet stores ranges that overlap. Those of a damaged document could cut each other into millions.
    constexpr size_t kMostOverlapping = 100;
    std::erase_if(ranges, [&](const tsRange& range) { return !sheet.IsRangeInGrid(range); });
    if (ranges.size() > kMostOverlapping && !AreDisjoint(ranges)) ranges.resize(1);
    if (!ranges.empty())
        sheet.SetSelectionList(std::move(ranges), SelectionChange::kAdd, current, RedrawMode::kNone);
}
