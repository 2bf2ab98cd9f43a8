#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "abi/four_cc.h"
#include "core/may_run_host.h"
#include "host/engine/answer.h"
#include "model/formula/memos/tally.h"
#include "model/sheet_access.h"
#include "sheet/links/sources/host_element.h"
#include "sheet/links/sources/linked_data.h"
#include "values/strings/text.h"

namespace oldpack {
class VView;
}
class tsColumnControl;
class tsLinkedRange;
struct tsHostState;
struct tsRecordFields;

/// The highest column that can be linked, and the highest row at which a linked range can start.
inline constexpr int32_t kLastLinkableLine = 0x0FFFFFFF;

/// Records of a linked range, counted from 1.
struct tsRecordSpan {
    int32_t first = 1;
    int32_t last = 0;

    [[nodiscard]] int32_t Count() const { return last - first + 1; }
    [[nodiscard]] bool Contains(int32_t record) const { return record >= first && record <= last; }
    [[nodiscard]] bool Meets(tsRecordSpan other) const { return first <= other.last && other.first <= last; }
};

/// Where the values of a column come from. The codes open the stored forms.
enum class tsColumnSource : OSType {
    kArray = FourCC("DYNA"),
    kField = FourCC("DYNF"),
    kCallBack = FourCC("DYNK"),
};

/// Fills one column of a sheet, over the rows of its linked range, with data of the host. It keeps no values.
///
/// Reading may run a method of the host, which may unlink the column: callers hold it and its range.
class tsLinkedColumn : public tsLinkedData {
public:
    /// The range that the column belongs to, and the sheet of both.
    struct Context {
        tsTessera& sheet;
        tsLinkedRange& range;
    };

    /// Reads the stored form of any kind. Throws `tsLanguageError`.
    [[nodiscard]] static std::unique_ptr<tsLinkedColumn> Read(VStream& stream);
    virtual ~tsLinkedColumn() = default;
    /// A copy of the column, which is not linked.
    [[nodiscard]] virtual std::unique_ptr<tsLinkedColumn> Clone() const = 0;
    void Write(VStream& stream) const;

    [[nodiscard]] int32_t GetColumn() const { return column_; }
    void SetColumn(int32_t column) { column_ = column; }

    /// The control that stands in each cell; null when the cells are plain ones. Copies of the column share
    /// the control, and documents do not have it.
    [[nodiscard]] const std::shared_ptr<tsColumnControl>& GetColumnControl() const { return control_; }
    void SetColumnControl(std::shared_ptr<tsColumnControl> control) { control_ = std::move(control); }

    // The source.

    [[nodiscard]] virtual tsColumnSource GetSource() const = 0;
    /// The array's name, the field's reference or the method's name.
    [[nodiscard]] virtual VText GetSourceName() const = 0;
    /// The number of records that the source has by itself; nothing when it cannot tell.
    [[nodiscard]] MAY_RUN_HOST virtual std::optional<int32_t> GetSourceCount(tsTessera&) {
        return std::nullopt;
    }
    [[nodiscard]] MAY_RUN_HOST virtual HostKind GetHostType(tsTessera& sheet) = 0;
    [[nodiscard]] MAY_RUN_HOST virtual bool CanSort(tsTessera& sheet, bool indexed_only);
    /// False while the host does not want its records read anew.
    [[nodiscard]] virtual bool CanRefreshAtOnce() const { return true; }
    /// A text as wide as the values get, for a column whose values are not measured one by one.
    [[nodiscard]] virtual std::optional<VText> GetWidthSample() const { return std::nullopt; }

    // The values.

    /// The value of a record; nothing when there is none. `pane`, which may be null, is where it is about to
    /// be drawn.
    [[nodiscard]] MAY_RUN_HOST virtual std::optional<tsHostElement> FindElement(Context context,
                                                                                int32_t record,
                                                                                const VView* pane) = 0;
    /// What the source has for these records, from one fetch. Nothing when the host fails.
    [[nodiscard]] MAY_RUN_HOST virtual std::optional<tsElements> Fetch(Context context,
                                                                       tsRecordSpan records) = 0;
    /// What the numbers, dates or times of these records come to. A record that the source lacks has none,
    /// like an empty cell.
    [[nodiscard]] MAY_RUN_HOST virtual tsTally Count(Context context, tsRecordSpan records,
                                                     sheet_access::LinkedAggregate aggregate);

    /// The `tsHostState::own` of the column's values. 0 when the host does not tell, or no value can be
    /// written.
    [[nodiscard]] MAY_RUN_HOST virtual size_t FindOwnField(tsTessera&) { return 0; }
    /// What the host has for these records, read afresh. The states of records go by the `known` fields, or
    /// by all if that is null. None when the host does not tell, or no value can be written.
    [[nodiscard]] MAY_RUN_HOST virtual std::vector<tsHostState> GetHostStates(
        Context context, tsRecordSpan records, const std::shared_ptr<const tsRecordFields>& known);
    /// Whether a person may not write the value of a record. Refused when the host does not tell. Asking may
    /// make the record its table's current one.
    MAY_RUN_HOST virtual VAnswer<bool> LoadAndCheckLock(Context context, int32_t record) = 0;
    /// Stores a value for a record. False when the host does not take it.
    MAY_RUN_HOST virtual bool SetValue(Context context, int32_t record, const VValue& value) = 0;

protected:
    explicit tsLinkedColumn(int32_t column) : column_(column) {}
    tsLinkedColumn(const tsLinkedColumn&) = default;

    void HostDataChanged(tsTessera& sheet) override;

private:
    /// Writes what follows the code, the version and the column.
    virtual void WriteSource(VStream& stream) const = 0;

    int32_t column_;
    std::shared_ptr<tsColumnControl> control_;
};

using tsLinkedColumns = std::vector<std::shared_ptr<tsLinkedColumn>>;
