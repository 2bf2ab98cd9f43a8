#pragma once

#include "sheet/links/sources/linked_column.h"

/// The table's current selection, which a linked range shows.
class tsLinkedSelection final : public tsLinkedData {
public:
    /// 0 for none.
    [[nodiscard]] int16_t GetTable() const { return table_; }
    /// Unlinks when the table changes.
    void SetTable(int16_t table);

    /// Nothing when the host cannot tell.
    [[nodiscard]] std::optional<int32_t> CountRecords() const;

private:
    bool RegisterLink(const HostLink& link) override;
    void HostDataChanged(tsTessera& sheet) override;

    int16_t table_ = 0;
};
