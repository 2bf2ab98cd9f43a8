#pragma once

#include <vector>

#include "core/may_run_host.h"
#include "host/engine/answer.h"
#include "model/cells/cell_data.h"
#include "model/cells/held_value.h"
#include "model/formula/memos/tally.h"
#include "model/sheet_access.h"

/// The cells of the linked range, all in one: it answers for the position that it is asked about, from that
/// column's source. It is never stored in the grid, and copies and writes itself as an empty cell.
class tsLinkedContent final : public tsCellData {
public:
    /// Whether a person may not edit the linked cell. Refused when the host does not tell. Asking may make
    /// its record the table's current one.
    MAY_RUN_HOST static VAnswer<bool> LoadAndCheckLock(tsTessera& sheet, tsCellPosition position);
    /// Counts the values of linked rows of one column, as `aggregate` asks for them.
    [[nodiscard]] MAY_RUN_HOST static tsTally Count(tsTessera& sheet, const tsRange& cells,
                                                    sheet_access::LinkedAggregate aggregate);
    /// A value for each linked row of one column, or none at all when the host fails.
    [[nodiscard]] MAY_RUN_HOST static std::vector<tsHeldValue> GetValues(tsTessera& sheet,
                                                                         const tsRange& cells);

    std::unique_ptr<tsCellData> Clone() const override;
    void WriteToStream(VStream& stream) const override;
    bool ShowsHostData() const override { return true; }

    MAY_RUN_HOST ValueKind GetValueKind(tsTessera& sheet, tsCellPosition position) override;
    /// The record's value, or the empty value for a record without one. Integers, and times kept in fields,
    /// come as reals.
    MAY_RUN_HOST std::unique_ptr<VValue> GetValueCopy(tsTessera& sheet, tsCellPosition position) override;
    /// The record's value as `GetValueCopy` has it, but times come as times.
    MAY_RUN_HOST std::unique_ptr<VValue> GetContentValue(tsTessera& sheet, tsCellPosition position) override;
    MAY_RUN_HOST std::optional<double> GetNumber(tsTessera& sheet, tsCellPosition position) override;
    MAY_RUN_HOST std::optional<VText> GetEditText(tsTessera& sheet, tsCellPosition position) override;
    MAY_RUN_HOST VText GetDisplayText(tsTessera& sheet, tsCellPosition position,
                                      const tsCellStyle& style) override;
    MAY_RUN_HOST bool StoreValue(tsTessera& sheet, tsCellPosition position,
                                 std::unique_ptr<VValue> value) override;

    MAY_RUN_HOST void Draw(const tsCellDrawing& drawing) override;
    MAY_RUN_HOST int32_t GetOptimalSize(Axis axis, tsTessera& sheet, tsCellPosition position,
                                        const tsCellStyle& style, VPainter& painter) override;
};

/// What a plain cell would hold in the place of `cell`: a formula's result, or a record's value as it is
/// shown.
[[nodiscard]] MAY_RUN_HOST std::unique_ptr<VValue> GetPlainValue(tsTessera& sheet, tsCellPosition cell);
