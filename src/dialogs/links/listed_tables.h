#pragma once

#include <string>
#include <vector>

#include "core/framework.h"
#include "host/engine/engine_types.h"

/// Dialogs name tables and fields in the numbering that the host displays, which its services take so.
inline constexpr HostVariant kAsDisplayed = HostVariant::kAlternate;

/// The tables that dialogs offer, as the rows of a list. Rows count from 1; tables have displayed numbers.
class tsListedTables {
public:
    tsListedTables();

    /// Whether the host has tables, even if none of them is listable.
    [[nodiscard]] bool HostHasTables() const { return host_has_tables_; }
    [[nodiscard]] std::vector<std::wstring> GetNames() const;
    /// The table in that row, as `RowOfTable` has its row; 0 for what is not listed.
    [[nodiscard]] int16_t TableOfRow(int32_t row) const;
    [[nodiscard]] int16_t RowOfTable(int16_t table) const;

private:
    std::vector<int16_t> tables_;
    bool host_has_tables_;
};

/// For `VFieldListOptions`: every field that a cell can show.
inline constexpr uint8_t kFieldKindsOfCells[] = {31, 0};

[[nodiscard]] HostField DisplayedField(HostField stored);
[[nodiscard]] HostField StoredField(HostField displayed);
[[nodiscard]] int16_t DisplayedTable(int16_t stored);
[[nodiscard]] int16_t StoredTable(int16_t displayed);
