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

void StartImportedDocument(tsTessera& sheet, tsCellPosition last_cell) {
    RequirePossibleCell(last_cell);
    sheet.ClearDocument();
    sheet.ResetToNewDocument();
    GrowGridToHold(sheet, last_cell);
}

bool HasRoomForStyles(const tsTessera& sheet) {
    constexpr int32_t kMostPieces = 1 << 15;
    return sheet.Styles().range_styles.GetCount() < kMostPieces &&
           std::ranges::all_of(kBothAxes, [&](Axis between) {
               return sheet.Edges().GetEdges(between).GetCount() < kMostPieces;
           });
}

void SelectStoredRanges(tsTessera& sheet, std::vector<tsRange> ranges, tsCellPosition current) {
    // No sheet stores ranges that overlap. Those of a damaged document could cut each other into millions.
    constexpr size_t kMostOverlapping = 100;
    std::erase_if(ranges, [&](const tsRange& range) { return !sheet.IsRangeInGrid(range); });
    if (ranges.size() > kMostOverlapping && !AreDisjoint(ranges)) ranges.resize(1);
    if (!ranges.empty())
        sheet.SetSelectionList(std::move(ranges), SelectionChange::kAdd, current, RedrawMode::kNone);
}
