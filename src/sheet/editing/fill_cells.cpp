/*
 * Turns the elements of an array into cell contents and stores them one after another, down a
 * column or across a row. FillCellsFromArray adds the whole range to the written cells first, then
 * takes each element through two steps: ValueOfElement makes a value that suits the kind of the
 * array, and CellFor makes a cell of it. The fill settings decide whether the cells are raw
 * constants and whether long integers are times.
 */
#include "sheet/editing/fill_cells.h"

#include "graphics/pictures/image_data.h"
#include "model/cells/cell_empty.h"
#include "model/cells/cell_value.h"
#include "sheet/editing/store_in_sheet.h"
#include "sheet/tessera.h"
#include "values/arrays/image_array.h"
#include "values/arrays/string_array.h"
#include "values/date.h"
#include "values/hour.h"
#include "values/numbers.h"

namespace {

/// Null where no cell can hold the element.
std::unique_ptr<VValue> ValueOfElement(const VArrayValue& array, int32_t index, bool long_as_time) {
    switch (array.GetKind()) {
        using enum ValueKind;
        case kBooleanArray: return std::make_unique<VBoolean>(array.GetBoolean(index));
        case kLongArray:
            // Without long_as_time, long integers fall through to the real case, so 90 becomes the
            // number 90 and not a time.
            if (long_as_time) return std::make_unique<VHour>(array.GetLong(index));
            [[fallthrough]];
        case kWordArray:
        case kRealArray: return std::make_unique<VReal>(array.GetReal(index));
        case kHourArray: return std::make_unique<VHour>(array.GetLong(index));
        case kDateArray: return std::make_unique<VDate>(array.GetDate(index));
        case kStringArray:
            return std::make_unique<VText>(static_cast<const VArrayString&>(array).GetText(index));
        case kPictureArray: {
            const VImageData* picture = static_cast<const VArrayImage&>(array).GetImagePtr(index);
            return picture ? picture->Clone() : nullptr;
        }
        default: return nullptr;
    }
}

std::unique_ptr<tsCellData> CellFor(tsTessera& sheet, tsCellPosition position, std::unique_ptr<VValue> value,
                                    const tsArrayFill& fill) {
    // This branch bypasses MakeCellFromValue, so an empty text stays a constant. Everything else,
    // a null value included, goes on below, where a null result becomes an empty cell: the caller
    // always gets content to store.
    if (value && fill.entry == tsEntry::kRaw && fill.keeps_empty_texts)
        return std::make_unique<tsCellValue>(std::move(value));
    std::unique_ptr<tsCellData> cell = sheet.MakeCellFromValue(position, std::move(value), fill.entry);
    return cell ? std::move(cell) : std::make_unique<tsCellEmpty>();
}

}  // namespace

tsRange CellsToFill(const tsArrayFill& fill, int32_t count) {
    const int32_t first = fill.start[fill.along];
    // From row 5, three elements take rows 5 to 7, since 5 + 3 - 1 = 7.
    return tsRange::OfCell(fill.start).WithSpan(fill.along, first, first + count - 1);
}

void FillCellsFromArray(StWrittenCells& written, const VArrayValue& array, const tsArrayFill& fill) {
    const int32_t count = array.GetCount();
    // With a count of 0 the range would end before it starts, so nothing is added or stored.
    if (count < 1) return;
    written.Add(CellsToFill(fill, count));
    tsCellPosition cell = fill.start;
    for (int32_t index = 1; index <= count; ++index) {
        cell[fill.along] = fill.start[fill.along] + index - 1;
        auto content =
            CellFor(written.GetSheet(), cell, ValueOfElement(array, index, fill.long_as_time), fill);
        StoreInSheet(written, cell, std::move(content), tsMakeCurrent::kNo, tsOwnUndo{fill.is_recorded});
    }
}
