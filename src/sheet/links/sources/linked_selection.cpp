/*
 * Ties a linked range to a table's current selection, counting its records through the host and
 * reporting a change of the host's data as replaced records.
 */
#include "sheet/links/sources/linked_selection.h"

#include "host/engine/engine.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"

void tsLinkedSelection::SetTable(int16_t table) {
    if (table != table_) Unlink();
    table_ = table;
}

std::optional<int32_t> tsLinkedSelection::CountRecords() const {
    if (table_ > gEngine->CountTables()) return std::nullopt;
    return gEngine->CountRecordsInSelection(table_).ToOptional();
}

bool tsLinkedSelection::RegisterLink(const HostLink& link) {
    // Without a table, the host is not asked.
    return table_ != 0 && gEngine->LinkTable(link, table_);
}

void tsLinkedSelection::HostDataChanged(tsTessera& sheet) {
    sheet.Links().RecordsReplaced();
}
