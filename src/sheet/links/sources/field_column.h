#pragma once

#include "core/may_run_host.h"
#include "sheet/links/sources/host_state.h"
#include "sheet/links/sources/linked_column.h"

/// Shows one field for the records of a table's selection. The field of a related table cannot be edited.
class tsLinkedFieldColumn final : public tsLinkedColumn {
public:
    tsLinkedFieldColumn(int16_t record_table, int32_t column, HostField field)
        : tsLinkedColumn(column), record_table_(record_table), field_(field) {}
    /// Reads what follows the column. Throws `tsLanguageError`.
    tsLinkedFieldColumn(int32_t column, VStream& stream);

    [[nodiscard]] HostField GetField() const { return field_; }
    /// For the range, when the column joins it: the table of its records, and the column's place among its
    /// field columns, from 1, which the stored form repeats.
    void JoinRange(int16_t record_table, int16_t number) {
        record_table_ = record_table;
        array_number_ = number;
    }

    std::unique_ptr<tsLinkedColumn> Clone() const override {
        return std::make_unique<tsLinkedFieldColumn>(*this);
    }
    tsColumnSource GetSource() const override { return tsColumnSource::kField; }
    VText GetSourceName() const override;
    std::optional<int32_t> GetSourceCount(tsTessera&) override;
    HostKind GetHostType(tsTessera&) override;
    MAY_RUN_HOST bool CanSort(tsTessera& sheet, bool indexed_only) override;
    bool CanRefreshAtOnce() const override;
    std::optional<VText> GetWidthSample() const override;

    MAY_RUN_HOST std::optional<tsHostElement> FindElement(Context context, int32_t record,
                                                          const VView* pane) override;
    MAY_RUN_HOST std::optional<tsElements> Fetch(Context context, tsRecordSpan records) override;
    /// Counts the values of these records. Over a whole selection the host does so.
    MAY_RUN_HOST tsTally Count(Context context, tsRecordSpan records,
                               sheet_access::LinkedAggregate aggregate) override;
    size_t FindOwnField(tsTessera&) override { return static_cast<size_t>(field_.Packed()); }
    MAY_RUN_HOST std::vector<tsHostState> GetHostStates(Context context, tsRecordSpan records,
                                                        const tsSharedFields& known) override;
    MAY_RUN_HOST VAnswer<bool> LoadAndCheckLock(Context context, int32_t record) override;
    /// Stores the value in the record, which becomes current and is saved.
    MAY_RUN_HOST bool SetValue(Context context, int32_t record, const VValue& value) override;

private:
    void WriteSource(VStream& stream) const override;
    bool RegisterLink(const HostLink& link) override;
    bool Lists(int16_t table) const override { return field_.table == table || record_table_ == table; }
    bool ShowsRelatedRecords() const override { return field_.table != record_table_; }

    int16_t record_table_;
    HostField field_;
    int16_t array_number_ = 0;
    std::optional<HostKind> type_;  ///< Once the host has told it.
};
