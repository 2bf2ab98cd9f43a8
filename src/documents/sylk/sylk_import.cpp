/*
 * Reads SYLK data into a sheet, either as a new document or into the cells at a given position.
 * The records are gone through more than once: `ScanSylkExtent` checks and measures them without
 * touching the sheet, so that the grid can be made large enough, and then `ReadRecords` has an
 * `Importer` store contents, styles, options and names. Both passes follow the current cell with a
 * `Cursor` and must agree on which fields move it, or cells would land outside the measured range.
 * Inserting also passes the editing checks and clears the target before it reads.
 */
#include "documents/sylk/sylk_import.h"

#include <cmath>

#include "core/is_one_of.h"
#include "documents/import_target.h"
#include "documents/sylk/sylk_styles.h"
#include "model/cells/cell_names.h"
#include "model/cells/cell_value.h"
#include "model/formula/calc_request.h"
#include "model/formula/formula_cell.h"
#include "model/formula/syntax/exchange_parentheses.h"
#include "model/sheet_value.h"
#include "sheet/content/replacing_document.h"
#include "sheet/content/resize_lines.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/grid_size.h"
#include "sheet/editing/store_in_sheet.h"
#include "sheet/editing/undo_cell_name.h"
#include "sheet/gate/user_messages.h"
#include "sheet/sheet_owner.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "values/hour.h"
#include "values/numbers.h"
#include "values/streams/ptr_stream.h"

namespace sylk {
namespace {

constexpr int16_t kAlertList = 12279;
constexpr int16_t kNoEndItem = 1;

// One record of these types is enough for the data to count as SYLK, even if the end record is
// lacking.
constexpr std::string_view kRecordTypes[] = {"B", "C", "F", "NN", "O", "P"};

struct Extent {
    tsRange cells;  ///< From the origin to all that is filled or formatted.
    tsRange reach;  ///< All of `cells`, and the cells that get a name.
};

/// Leaves the reader at its second record. Throws unless there is any, as a list may begin with a column
/// "ID", too.
Extent ScanSylkExtent(RecordReader& records, tsCellPosition origin) {
    Cursor cursor(origin);
    tsRange cells = tsRange::OfCell(origin);
    tsRange named = cells;
    // Only the last column and row move, so the origin stays the top left cell, and a column or
    // row of 0 in the data changes nothing.
    const auto widen = [](tsRange& range, tsCellPosition cell) {
        for (const Axis axis : kBothAxes) range.Last(axis) = std::max(range.Last(axis), cell[axis]);
    };
    bool has_record = false;
    while (std::optional<Record> record = records.Next()) {
        const std::string_view type = record->Type();
        has_record |= IsOneOf(type, kRecordTypes);
        while (const std::optional<Field> field = record->NextField()) {
            if (type == "C" || type == "F") cursor.FollowCellField(*field);
            if (type == "F") cursor.FollowLineField(*field);
            // A name for anything but a single cell falls back to the origin, which widens
            // nothing.
            if (type == "NN" && field->Letter() == 'E')
                widen(named, cursor.NamedCell(*field).value_or(origin));
            // Done after every field and not once for the record, so that each position the cursor
            // passes is covered.
            widen(cells, cursor.Cell());
        }
    }
    RequireDirectly(has_record || records.HasEnd(), kErrorNotSylk);
    records.Rewind();
    return {cells, cells.Union(named)};
}

VText TextOfField(std::string_view escaped) {
    VText text;
    text.FromBytes(UnescapeSylkText(escaped), CharSet::kAnsi);
    return text;
}

/// Tessera's own files may sign a column's number, so "RC+1" compiles as column 1. Other programs mean a sum.
std::string WithSumsSetApart(std::string_view formula) {
    std::string spaced;
    bool in_text = false;
    for (const char byte : formula) {
        // A doubled quote inside a text switches twice and so leaves the state as it was.
        if (byte == '"') in_text = !in_text;
        // "RC+1" becomes "RC +1". "R1C2+1" stays as it is, since a digit and not the C comes
        // before the sign, and so does a plus within quotes.
        if (byte == '+' && !in_text && spaced.ends_with('C')) spaced += ' ';
        spaced += byte;
    }
    return spaced;
}

/// The cell's format tells dates and times from other numbers, and a date with the time 0:00 from one
/// without.
std::unique_ptr<VValue> ValueOfNumber(double number, uint16_t format) {
    if (IsDateFormat(format)) {
        // A number that is no possible date falls through to the end and stays a plain number.
        if (const std::optional<DateRecord> date = SylkSerialToDate(number)) {
            // For 40000.75 this is 64800 seconds, or 18:00. Rounding can reach a full day:
            // 0.999999 gives 86400, which is not 0 and so makes a timestamp at 0:00 of the next
            // day.
            const auto time =
                static_cast<int64_t>(std::round((number - std::floor(number)) * kSecondsPerDay));
            if (time == 0 && !ShowsTimeOfDate(format)) return std::make_unique<VDate>(*date);
            return std::make_unique<VLong8>(VDate(*date).GetSeconds() + time);
        }
    } else if (IsTimeFormat(format)) {
        const double seconds = std::round(number * kSecondsPerDay);
        // More seconds than 32 bits hold leave the number as it is.
        if (std::abs(seconds) <= INT32_MAX) return std::make_unique<VHour>(static_cast<int32_t>(seconds));
    }
    return std::make_unique<VReal>(number);
}

class Importer {
public:
    Importer(StWrittenCells& written, RecordReader& records, tsCellPosition origin, bool with_formats)
        : written_(written),
          sheet_(written.GetSheet()),
          records_(records),
          cursor_(origin),
          numbering_(PictureNumberingOf(records.Producer())),
          styles_(sheet_, numbering_, with_formats) {}

    void Read() {
        // Stays in scope over the whole reading and until the column widths are applied at the
        // end.
        const StResizeLines columns(sheet_, Axis::kColumns);
        while (std::optional<Record> record = records_.Next()) {
            const std::string_view type = record->Type();
            if (type == "C") ReadSylkCellRecord(*record);
            if (type == "F") styles_.ReadSylkFormatRecord(*record, cursor_);
            if (type == "P") styles_.ReadSylkFontRecord(*record);
            if (type == "O") ReadSylkOptionsRecord(*record);
            if (type == "NN") ReadSylkNameRecord(*record);
        }
        styles_.ApplyColumnWidths();
    }

private:
    void ReadSylkCellRecord(Record& record) {
        // Kept until all fields are read, because the coordinates may come after the content. With
        // both K and E the later one counts, so in `C;K5;E2+3` the formula wins over its result.
        std::optional<Field> content;
        while (const std::optional<Field> field = record.NextField()) {
            if (field->Letter() == 'K' || field->Letter() == 'E') {
                content = field;
            } else {
                // Other programs add more, such as a cell's protection or where they keep its formula.
                cursor_.FollowCellField(*field);
            }
        }
        const tsCellPosition cell = cursor_.Cell();
        // The cursor has moved by now even if nothing is stored, and the next record goes on from
        // there.
        if (!content || content->Rest().empty() || !cell.IsCell()) return;
        std::unique_ptr<tsCellData> data = content->Letter() == 'E' ? MakeFormula(cell, content->Rest())
                                                                    : MakeConstant(cell, content->Rest());
        StoreInSheet(written_, cell, std::move(data));
    }

    std::unique_ptr<tsCellData> MakeFormula(tsCellPosition cell, std::string_view escaped) {
        // A text that does not compile is kept, and has to look like a formula to whoever mends it.
        const bool is_own = numbering_ == PictureNumbering::kOwn;
        // The rewriting is only for other programs' formulas, whose signs can mean something else;
        // those of Tessera's own files are compiled as written.
        VText text = is_own ? TextOfField(escaped)
                            : VText(WithSignedBasesEnclosed(TextOfField(WithSumsSetApart(escaped)).View()));
        if (!escaped.starts_with('=')) text.InsertUniChar(L'=', 1);
        // References in the data count from its own first cell. With the origin at C5 they have to
        // move by 2 columns and 4 rows; at A1 the shift is 0.
        const tsReferenceShift shift{cursor_.Origin().column - 1, cursor_.Origin().row - 1};
        auto formula = std::make_unique<tsCellFormula>();
        formula->Compile(sheet_, text, cell, tsSyntax::kEnglish, shift);
        return formula;
    }

    std::unique_ptr<tsCellData> MakeConstant(tsCellPosition cell, std::string_view escaped) {
        std::unique_ptr<VValue> value;
        if (const std::optional<double> number = ParseNumber(escaped)) {
            // Uses the format that the cell has at this moment, so a format record works only if
            // it comes before the cell's own record, as in the files that `ExportSylk` writes.
            value = ValueOfNumber(*number,
                                  sheet_.GetCellStyle(cell, tsStyleDefaults::kWithout).formats.date_time);
        } else if (escaped == "TRUE" || escaped == "FALSE") {
            value = std::make_unique<VBoolean>(escaped == "TRUE");
        } else {
            VText text = TextOfField(escaped);
            // The format's own quotes, which are not those of an entry.
            const bool is_text = text.Unquote(L'"') || text.Unquote(L'\'') || text.RemoveLeadingChar(L'"') ||
                                 text.RemoveLeadingChar(L'\'');
            // A quoted `"12"` stays a text, while text without quotes is interpreted and may
            // become a value of another kind. A quote mark at the start alone is enough to make it
            // text.
            value = is_text ? text.Clone() : ConvertToSheetValue(text.NewValueFromText());
        }
        return sheet_.MakeCellFromValue(cell, std::move(value), tsEntry::kRaw);
    }

    void ReadSylkOptionsRecord(Record& record) {
        while (const std::optional<Field> field = record.NextField()) {
            if (field->Letter() == 'C') {
                // The comparison is true for one axis only, so the vertical scroll bar is switched
                // on and the horizontal one off.
                for (const Axis axis : kBothAxes)
                    sheet_.SetScrollBars(axis, axis == Axis::kVertical, Relayout::kYes);
            }
            if (field->Letter() == 'F' && sheet_.GetArea()) sheet_.GetArea()->ShowMenuToolBar(false);
            if (field->Letter() == 'M') sheet_.SetAutoRecalc(false);
        }
    }

    void ReadSylkNameRecord(Record& record) {
        VText name;
        std::optional<tsCellPosition> cell;
        while (const std::optional<Field> field = record.NextField()) {
            // Cut before it is unescaped, which can only shorten it further, so the name fits a
            // Pascal string.
            if (field->Letter() == 'N')
                name = TextOfField(field->Rest().substr(0, VString::kMaxPStringLength));
            if (field->Letter() == 'E') cell = cursor_.NamedCell(*field);
        }
        // Not by `AddCellName`, which would recalculate for each name.
        if (!cell || name.IsEmpty() || sheet_.CellNames().FindCellByName(name)) return;
        // Has to be in place before the name is added, so that undo knows the state before it.
        const StRecorded<tsUndoCellName> recorded(sheet_.UndoMgr(), *cell);
        sheet_.CellNames().Add({*cell, std::move(name)});
    }

    StWrittenCells& written_;
    tsTessera& sheet_;
    RecordReader& records_;
    Cursor cursor_;
    // Must stay declared before `styles_`, which is built from it; members are initialized in the
    // order of their declaration.
    const PictureNumbering numbering_;
    StyleReader styles_;
};

void ReadRecords(StWrittenCells& written, RecordReader& records, const tsRange& cells, bool with_formats) {
    tsTessera& sheet = written.GetSheet();
    // Registers the whole range before any cell in it is stored.
    written.Add(cells);
    Importer(written, records, cells.TopLeft(), with_formats).Read();
    // Told once after all records, and not for each row.
    sheet.LineSizesChanged(Axis::kRows);
    sheet.UpdateFrozenArea(Axis::kRows);
    sheet.SetModified();
    if (tsSheetOwner* area = sheet.GetArea()) area->RequestCommandUpdate();
}

}  // namespace
}  // namespace sylk

void ImportSylk(tsTessera& sheet, VStream& stream) {
    sylk::RecordReader records(stream);
    // Throws for data that is not SYLK while the present document is still untouched.
    const auto [cells, reach] = sylk::ScanSylkExtent(records, {1, 1});
    {
        // The objects of this block end in reverse order, so undo is allowed again first and the
        // replacing is completed last.
        const StReplacingDocument replacing = StartImportedDocument(sheet, reach.BottomRight());
        StWrittenCells written(sheet, tsReport::kNo, tsFitRows::kNo);
        const StUndoSuspension no_undo(sheet.UndoMgr());
        sylk::ReadRecords(written, records, cells, /*with_formats=*/true);
    }
    // Comes after the block, so that the document is complete when the message appears. A lost end
    // is only reported; what was read stays.
    if (!records.HasEnd()) AlertUser(sheet, PlugInString(sylk::kAlertList, sylk::kNoEndItem));
}

void InsertSylkAtCell(tsTessera& sheet, std::string_view data, const tsSylkInsertion& insertion) {
    VPtrStream stream(data.data(), static_cast<uint32_t>(data.size()));
    RequireDirectly(stream.OpenReading() == kNoError, kErrorCommandFailed);
    sylk::RecordReader records(stream);
    std::optional<StReplacingDocument> replacing;
    if (insertion.replace_document) {
        // This scan comes before the replacing starts, so data of another kind throws with the old
        // document still in place.
        const tsRange reach = sylk::ScanSylkExtent(records, insertion.cell).reach;
        replacing.emplace(StartImportedDocument(sheet, reach.BottomRight()));
    }
    StEdit edit(sheet, tsReport::kNo);
    const std::optional<tsCellPosition> origin = edit.Follow(insertion.cell);
    if (!origin) return;
    // Scanned again even after a replacement, because `Follow` may answer another cell than was
    // asked for, and all positions depend on the origin.
    const auto [cells, reach] = sylk::ScanSylkExtent(records, *origin);
    // One row fewer than the data has, as its first row goes into the present one: data for rows 5
    // to 8 inserts 3.
    const tsLineSpan new_rows{Axis::kRows, cells.top, insertion.insert_rows ? cells.bottom - cells.top : 0};
    // Checked before anything is changed. A sheet of 100 rows, with data down to row 8 and 3 new
    // rows, must have room for 103. The sum is made in 64 bits and saturated, so it cannot wrap
    // around to a small number.
    RequirePossibleCell(
        {reach.right, Saturated(int64_t{std::max(reach.bottom, sheet.GetRowCount())} + new_rows.count)});
    // Clearing linked cells would empty the host's records. Of the present rows, inserted ones leave the
    // first.
    const tsRange covered = insertion.insert_rows ? cells.WithSpan(Axis::kRows, cells.top, cells.top) : cells;
    tsObstacle obstacle = tsEditGate(sheet).WhyNotStore(covered);
    // The second check is made only if the first finds nothing, so the first obstacle is the one
    // that `Begin` gets.
    if (obstacle == tsObstacle::kNone) obstacle = tsEditGate(sheet).WhyNotChange({covered});
    if (!edit.Begin(obstacle, tsUndoAction::kInsert)) return;
    // Only after `Begin` has agreed, as this is the first step that changes the grid.
    GrowGridToHold(sheet, reach.BottomRight());
    if (new_rows.count > 0) InsertLinesAsEdit(sheet, new_rows, AdjustSelection::kYes);
    const tsClearing clearing{.bound = tsWhenBound::kUnbind,
                              .keeps_records = true,
                              .cells = VCellRangeList{cells},
                              .report = tsReport::kNo};
    // If the cells are not cleared, the insertion ends here, before any record is stored over
    // them.
    if (!ClearCells(sheet, {}, clearing)) return;
    sylk::ReadRecords(edit, records, cells, insertion.with_formats);
    edit.UpdateReaders();
    // Last, as a method that hears of it may select something else.
    sheet.SetSelection(cells, SelectionChange::kReplace, cells.TopLeft(), RedrawMode::kNone);
}
