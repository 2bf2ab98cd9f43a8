/*
 * Takes down the host's listable tables once, at construction, and maps between their rows,
 * counted from 1, and displayed table numbers, with 0 for none on either side. The free functions
 * convert between stored and displayed numbers.
 */
#include "dialogs/links/listed_tables.h"

#include <algorithm>

#include "host/engine/engine.h"

tsListedTables::tsListedTables() {
    const int32_t count = gEngine->CountTables(kAsDisplayed);
    // Counts unlisted tables too, so this can be true while GetNames is empty.
    host_has_tables_ = count > 0;
    for (int32_t number = 1; number <= count; ++number) {
        const auto table = static_cast<int16_t>(number);
        if (gEngine->IsTableListable(table, kAsDisplayed)) tables_.push_back(table);
    }
}

std::vector<std::wstring> tsListedTables::GetNames() const {
    std::vector<std::wstring> names;
    for (const int16_t table : tables_) names.push_back(gEngine->GetTableName(table, kAsDisplayed));
    return names;
}

int16_t tsListedTables::TableOfRow(int32_t row) const {
    return row >= 1 && row <= std::ssize(tables_) ? tables_[row - 1] : 0;
}

int16_t tsListedTables::RowOfTable(int16_t table) const {
    const auto found = std::ranges::find(tables_, table);
    // If tables 2 and 5 are listed, table 5 is in row 2.
    return static_cast<int16_t>(found == tables_.end() ? 0 : found - tables_.begin() + 1);
}

HostField DisplayedField(HostField stored) {
    // An unset field skips the mapping and comes back unset.
    if (stored.IsSet()) gEngine->MapFieldToDisplayed(stored);
    return stored;
}

HostField StoredField(HostField displayed) {
    if (displayed.IsSet()) gEngine->MapFieldFromDisplayed(displayed);
    return displayed;
}

// The parameter is a copy that the engine overwrites, so the caller's number stays as it is.
int16_t DisplayedTable(int16_t stored) {
    gEngine->MapTableToDisplayed(stored);
    return stored;
}

int16_t StoredTable(int16_t displayed) {
    gEngine->MapTableFromDisplayed(displayed);
    return displayed;
}
