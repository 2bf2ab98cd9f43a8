#include "sheet/links/sources/linked_selection.h"

#include <algorithm>

#include "host/engine/engine.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

void tsLinkedSelection::SetTable(int16_t table) {
    if (table != table_) Unlink();
    table_ = table;
}

void tsLinkedSelection::SetRecordSpan(int32_t first, int32_t count) {
    first_ = first;
    count_ = count;
}

std::optional<int32_t> tsLinkedSelection::CountRecords() const {
    if (table_ > gEngine->CountTables()) return std::nullopt;
    const VAnswer<int32_t> size = gEngine->CountRecordsInSelection(table_);
    if (size.IsRefused()) return std::nullopt;
    if (first_ <= 0) return *size;
    const int32_t rest = std::max(*size - first_ + 1, 0);
    return count_ < 0 ? rest : std::min(count_, rest);
}

bool tsLinkedSelection::RegisterLink(const HostLink& link) {
    return table_ != 0 && gEngine->LinkTable(link, table_);
}

void tsLinkedSelection::HostDataChanged(tsTessera& sheet) {
    sheet.Links().RecordsReplaced();
}
