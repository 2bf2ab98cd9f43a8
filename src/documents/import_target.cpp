#include "documents/import_target.h"

#include "sheet/editing/grid_size.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"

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
