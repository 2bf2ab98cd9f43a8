#pragma once

#include "sheet/links/sources/linked_column.h"

/// The part of a table's current selection that a linked range shows.
class tsLinkedSelection final : public tsLinkedData {
public:
    /// 0 for none.
    [[nodiscard]] int16_t GetTable() const { return table_; }
    /// Unlinks when the table changes.
    void SetTable(int16_t table);

    /// `first` 0 is the whole selection, and a negative count leads to its end.
    void SetRecordSpan(int32_t first, int32_t count);
    /// The number of positions shown of the selection as it is now; nothing when the host cannot tell.
    [[nodiscard]] std::optional<int32_t> CountRecords() const;
    /// The position in the selection of one of the range's records.
    [[nodiscard]] int32_t PositionOf(int32_t record) const {
        return first_ > 0 ? first_ - 1 + record : record;
    }

private:
    bool RegisterLink(const HostLink& link) override;
    void HostDataChanged(tsTessera& sheet) override;

    int16_t table_ = 0;
    int32_t first_ = 0;
    int32_t count_ = 0;
};
