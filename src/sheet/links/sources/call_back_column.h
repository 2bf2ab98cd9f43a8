#pragma once

#include "core/may_run_host.h"
#include "host/engine/engine_callback.h"
#include "host/engine/selection_request.h"
#include "model/allowed_names.h"
#include "model/formula/under_way.h"
#include "sheet/links/sources/linked_column.h"

/// Shows what a method of the host computes for the records of a table's selection. It cannot be edited.
///
/// The method gets the area, the column, the type, a pointer to an array, the first record and the number of
/// records, and fills that many elements of the array.
class tsLinkedCallBackColumn final : public tsLinkedColumn {
public:
    /// Makes a column for the host's program, which may name any method.
    tsLinkedCallBackColumn(int32_t column, HostKind type, const VStringView& method)
        : tsLinkedColumn(column), type_(static_cast<uint32_t>(type)), method_(method) {}
    /// Reads what follows the column. Such a column calls only a method that its sheet allows. Throws
    /// `tsLanguageError`.
    tsLinkedCallBackColumn(int32_t column, VStream& stream);
    tsLinkedCallBackColumn(const tsLinkedCallBackColumn& other)
        : tsLinkedColumn(other), type_(other.type_), chooser_(other.chooser_) {
        method_.CopyFrom(other.method_);
    }

    /// Whether a method can deliver values of this type.
    [[nodiscard]] static bool CanDeliver(int32_t type);

    /// Has the method fill one array with the values of these records. Null when it gives none, and while it
    /// is running already.
    [[nodiscard]] MAY_RUN_HOST std::shared_ptr<const VHostArraySet> FetchRows(tsTessera& sheet,
                                                                              tsRecordSpan records);

    std::unique_ptr<tsLinkedColumn> Clone() const override {
        return std::make_unique<tsLinkedCallBackColumn>(*this);
    }
    tsColumnSource GetSource() const override { return tsColumnSource::kCallBack; }
    VText GetSourceName() const override { return VText(method_.GetMethodName()); }
    HostKind GetHostType(tsTessera&) override;
    bool CanSort(tsTessera&, bool) override { return false; }

    MAY_RUN_HOST std::optional<tsHostElement> FindElement(Context context, int32_t record,
                                                          const VView* pane) override;
    MAY_RUN_HOST std::optional<tsElements> Fetch(Context context, tsRecordSpan records) override;
    VAnswer<bool> LoadAndCheckLock(Context, int32_t) override { return true; }
    bool SetValue(Context, int32_t, const VValue&) override { return false; }

private:
    /// What the method has made for others that wait for it, of a column that waits itself.
    struct Early {
        tsRecordSpan records;
        std::shared_ptr<const VHostArraySet> values;
        tsUnderWay::Numbers hangs_on;
    };

    [[nodiscard]] bool IsAllowed(const tsTessera& sheet) const;
    [[nodiscard]] MAY_RUN_HOST std::shared_ptr<const VHostArraySet> RunMethod(tsTessera& sheet,
                                                                              tsRecordSpan records);
    void WriteSource(VStream& stream) const override;
    bool RegisterLink(const HostLink&) override { return false; }

    uint32_t type_;  ///< A document may hold any number.
    VEngineCallback method_;
    tsAsker chooser_ = tsAsker::kProgram;
    Early early_;
};
