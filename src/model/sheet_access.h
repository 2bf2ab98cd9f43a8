#pragma once

// All that cells and formulas ask of a sheet. The sheet is a higher layer, and defines these in its
// sheet_access.cpp.

#include <cstdint>
#include <functional>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "core/may_run_host.h"
#include "host/engine/engine_types.h"
#include "model/cells/held_value.h"
#include "model/formula/code/cell_reference.h"
#include "model/styles/document_styles.h"

namespace oldpack {
class VCellView;
class VString;
class VValue;
}  // namespace oldpack
class tsAllowedNames;
class tsCellData;
class tsCellFormula;
class tsCellNameList;
class tsDependencyManager;
class tsTessera;
struct tsCellDrawing;
struct tsStyleFormats;
struct tsTally;

namespace sheet_access {

// The sheet and its area.

/// The grid that holds a formula is always a sheet.
[[nodiscard]] tsTessera& SheetOf(VCellView& grid);
/// The sheet of the open area with that name, or null. Where several forms have one, the reader gets that of
/// its own.
[[nodiscard]] tsTessera* FindSheetByAreaName(std::wstring_view name, const tsTessera& reader);
[[nodiscard]] uint32_t GetAreaReference(tsTessera& sheet);
[[nodiscard]] tsSheetExtent GetExtent(tsTessera& sheet);

// Stored cells.

struct StoredCell {
    tsCellPosition position;
    tsCellData* cell = nullptr;
};

struct NumberRun {
    size_t count = 0;
    int32_t last_row = 0;  ///< Of the last of them.
};

[[nodiscard]] tsCellData* GetCell(tsTessera& sheet, tsCellPosition position);
/// The cell's content: in the linked range what its column shows there, elsewhere the stored cell. Null for
/// none.
[[nodiscard]] tsCellData* GetContent(tsTessera& sheet, tsCellPosition position);
/// The first stored cell of the range, in column, then row order.
[[nodiscard]] StoredCell FirstCellIn(tsTessera& sheet, const tsRange& range);
/// The last row down to `cell` in which its column has a stored cell; 0 when there is none.
[[nodiscard]] int32_t LastStoredRow(tsTessera& sheet, tsCellPosition cell);
/// Copies the reals that the cells of one column hold at this moment, until a cell holds none or `numbers` is
/// full.
[[nodiscard]] NumberRun PeekNumbers(tsTessera& sheet, const tsRange& cells, std::span<double> numbers);
/// The first of the stored cells of one column, as many as fit into `room`.
[[nodiscard]] std::span<const StoredCell> FirstCellsIn(tsTessera& sheet, const tsRange& cells,
                                                       std::span<StoredCell> room);
[[nodiscard]] const tsCellNameList& GetCellNames(tsTessera& sheet);
/// The text that the cell shows, in its own format.
MAY_RUN_HOST void GetCellText(tsTessera& sheet, tsCellPosition position, VString& text);

// Showing values.

[[nodiscard]] const tsDocumentStyles& GetStyles(tsTessera& sheet);
/// The style in force at the cell.
[[nodiscard]] tsCellStyle GetCellStyle(tsTessera& sheet, tsCellPosition position);
/// The unzoomed width of the cell's column, or the height of its row. A hidden one has that as soon as it
/// shows.
[[nodiscard]] int32_t GetCellSize(tsTessera& sheet, tsCellPosition position, Axis axis);
void FormatValue(tsTessera& sheet, const tsStyleFormats& formats, const VValue& value, VString& text);
void DrawCellText(const tsCellDrawing& drawing, const VValue& value);

// The linked range. `cells` are rows of it in one linked column.

/// What a formula asks of linked cells. The host may work out the first three by itself.
enum class LinkedAggregate : uint8_t { kSum, kMin, kMax, kVariance };

[[nodiscard]] tsRange GetLinkedExtent(tsTessera& sheet);
[[nodiscard]] bool IsLinkedColumn(tsTessera& sheet, int32_t column);
/// What the linked cells come to, for that aggregate only.
[[nodiscard]] MAY_RUN_HOST tsTally CountLinked(tsTessera& sheet, const tsRange& cells,
                                               LinkedAggregate aggregate);
/// The values of the linked cells, one for each row, or none at all.
[[nodiscard]] MAY_RUN_HOST std::vector<tsHeldValue> GetLinkedValues(tsTessera& sheet, const tsRange& cells);

/// What `host_access` has of the host's data or, while the sheet is written out, what somebody is typing in
/// its place.
[[nodiscard]] std::unique_ptr<VValue> GetVariableValue(tsTessera& sheet, const VString& name,
                                                       VariableScope scope);
[[nodiscard]] std::unique_ptr<VValue> GetFieldValue(tsTessera& sheet, HostField field);

/// What the sheet lets formulas use of the host.
[[nodiscard]] const tsAllowedNames& GetAllowedNames(tsTessera& sheet);

// Recalculation and undo.

[[nodiscard]] tsDependencyManager& GetDependencies(tsTessera& sheet);
[[nodiscard]] bool IsAutoRecalc(tsTessera& sheet);
void InvalidateCell(tsTessera& sheet, tsCellPosition position);
/// Has the step of undo that is being recorded put the formula back as it is now, with references that count
/// from `position`.
void RecordForUndo(tsTessera& sheet, tsCellPosition position, const tsCellFormula& formula);

}  // namespace sheet_access
