/*
 * Writes ranges of a sheet as SYLK: an identifying record, the pictures, the fonts, then the cells
 * row by row and an end record. A cell's value goes from `WriteCell` through `CellRecord` to
 * `ConstantOf`, which for dates and times first puts a format record into the stream itself.
 * Records leave out coordinates that have not changed, so they must be written in the order in
 * which their coordinates were made. The text encoder notes letters that it cannot write, and that
 * note becomes the result of `ExportSylk`.
 */
#include "documents/sylk/sylk_export.h"

#include <algorithm>

#include "documents/ansi_text.h"
#include "documents/sylk/sylk_pictures.h"
#include "documents/sylk/sylk_records.h"
#include "files/resources/resource_file.h"
#include "host/plugin_strings.h"
#include "model/cells/cell_value.h"
#include "model/formula/calc_request.h"
#include "model/formula/formula_cell.h"
#include "model/sheet_value.h"
#include "sheet/links/linked_content.h"
#include "sheet/tessera.h"
#include "values/host_services.h"
#include "values/hour.h"
#include "values/streams/ptr_stream.h"

namespace sylk {
namespace {

constexpr int16_t kNumberFormatList = 12261;
/// A format of three words, which other programs would take for codes unless they are quoted.
constexpr int16_t kWordsFormat = 17;
constexpr int16_t kDateTimePictures = 12000;
constexpr int16_t kEarlyDateFormat = 7;
constexpr int kTimeDigits = 14;

/// The positions of a range that may have content, row by row.
std::vector<tsCellPosition> FilledPositions(const tsTessera& sheet, const tsRange& range) {
    std::vector<tsCellPosition> positions;
    for (const auto [position, cell] : sheet.CellsIn(range)) positions.push_back(position);
    const tsRange linked = sheet.GetLinkedExtent().Intersection(range);
    for (int32_t column = linked.left; column <= linked.right; ++column) {
        if (!sheet.IsLinkedColumn(column)) continue;
        // Taken without looking whether the cell holds anything; `WriteCell` passes over those
        // without content.
        for (int32_t row = linked.top; row <= linked.bottom; ++row) positions.push_back({column, row});
    }
    // A cell may come from both loops above. Sorting brings the two together, which `unique`
    // needs, and gives the order by rows in which few coordinates change.
    std::ranges::sort(positions, {}, [](tsCellPosition cell) { return std::pair(cell.row, cell.column); });
    const auto repeated = std::ranges::unique(positions);
    positions.erase(repeated.begin(), repeated.end());
    return positions;
}

// Six hours, or 21600 seconds, give "0.25". The text is made with the decimal separator of the
// locale, which SYLK does not know, so it is replaced by a point.
std::string FractionOfDay(int32_t seconds) {
    VText text;
    text.FromReal(static_cast<double>(seconds) / kSecondsPerDay, NumberFormat::kGeneral, kTimeDigits);
    std::string digits = text.ToBytes(CharSet::kAnsi);
    std::ranges::replace(digits, static_cast<char>(GetLocaleSettings().decimal_separator), '.');
    return digits;
}

class Writer {
public:
    Writer(tsTessera& sheet, VStream& stream) : sheet_(sheet), stream_(stream) {}

    void Write(const std::vector<tsRange>& ranges) {
        PutRecord("ID;PTESSERA;N;E");
        WritePictures();
        for (const auto& [id, name] : sheet_.Styles().fonts.GetEntries()) PutRecord("P;F" + Escaped(name));
        for (const tsRange& range : ranges) {
            for (const tsCellPosition cell : FilledPositions(sheet_, range)) {
                // After a stream error the remaining cells are passed over, and the caller finds
                // the error in the stream.
                if (stream_.Ok()) WriteCell(cell);
            }
        }
        PutRecord("E");
    }

    [[nodiscard]] bool HasLostLetters() const { return ansi_.HasLostLetters(); }

private:
    // Text of the sheet has to be encoded here and not elsewhere, or `HasLostLetters` would miss
    // what it loses.
    std::string Escaped(const VString& text) { return EscapeSylkText(ansi_.Encode(text)); }
    std::string Quoted(const VString& text) { return '"' + Escaped(text) + '"'; }
    // Puts each section in quotes of its own by closing and reopening them at the semicolons:
    // `a;b;c` becomes `"a";"b";"c"` before it is escaped.
    std::string QuotedSections(const VString& format) {
        std::wstring quoted;
        for (const wchar_t unit : VStringView(format)) unit == L';' ? quoted += L"\";\"" : quoted += unit;
        return Quoted(VText(quoted));
    }

    void PutRecord(std::string_view record) {
        stream_.PutCString(record);
        stream_.PutCString("\r\n");
    }

    // The custom formats come last: the numbers of the others must not depend on how many they are.
    void WritePictures() {
        // Pictures are numbered from 0 in the order of their records. This one takes 0, so number
        // format `item` gets the number `item`, and the date and time pictures start right after
        // `kLastNumberPicture`. `WriteFormat` counts on that, so a record added or moved here
        // would shift its numbers.
        PutRecord("P;PGeneral");
        for (int16_t item = 1; item <= kLastNumberPicture; ++item) {
            const VText format(PlugInString(kNumberFormatList, item));
            PutRecord("P;P" + (item == kWordsFormat ? QuotedSections(format) : Escaped(format)));
        }
        const VLockedResource resource(*gResourceChainFile, FourCC("SYLK"), kDateTimePictures);
        VPtrStream records(resource.Bytes());
        if (records.OpenReading() == kNoError) {
            for (tsLineReader lines(records); const auto line = lines.Next();) PutRecord(*line);
        }
        for (const auto& [id, format] : sheet_.Styles().custom_formats.GetEntries())
            PutRecord("P;P" + Escaped(format));
    }

    void WriteCell(tsCellPosition cell) {
        const tsCellData* content = sheet_.GetContent(cell);
        if (!content) return;
        // Most cells hold a constant, which needs no copy.
        if (const tsHeldValue::View constant = ConstantIn(content))
            return PutRecord(CellRecord(cell, *constant));
        const std::unique_ptr<VValue> value = GetPlainValue(sheet_, cell);
        // Looked up again instead of using `content`, so that nothing depends on the cell's data
        // staying in place while `GetPlainValue` works on the sheet.
        const tsCellFormula* formula = AsFormula(sheet_.GetContent(cell));
        if (!value && !formula) return;
        // A formula without a value still gets its record: `VEmpty` has no constant, so the field
        // K is left out and only E follows.
        std::string record = value ? CellRecord(cell, *value) : CellRecord(cell, VEmpty());
        if (formula) {
            VText text = formula->GetExportText(sheet_, cell);
            // SYLK formulas have no leading `=`. The import adds it again.
            text.RemoveLeadingChar(L'=');
            record.append(";E").append(Escaped(text));
        }
        PutRecord(record);
    }

    /// Writes the format record that has to precede it, if any.
    std::string CellRecord(tsCellPosition cell, const VValue& value) {
        // Has to come before `Coordinates`. A format record written in here names the cell first,
        // and the cell record after it then needs no coordinates: `F;P30;X3;Y5` is followed by
        // `C;K40000`.
        const std::string constant = ConstantOf(cell, value);
        std::string record = "C" + Coordinates(cell);
        if (!constant.empty()) record.append(";K").append(constant);
        return record;
    }

    std::string ConstantOf(tsCellPosition cell, const VValue& value) {
        switch (value.GetKind()) {
            case ValueKind::kBoolean: return value.GetBoolean() ? "TRUE" : "FALSE";
            case ValueKind::kReal: return NumberText(value.GetReal());
            case ValueKind::kWord:
            case ValueKind::kLong: return std::to_string(value.GetLong());
            case ValueKind::kLong8: return TimestampConstant(cell, value);
            case ValueKind::kString: return Quoted(static_cast<const VString&>(value));
            case ValueKind::kDate: return DateConstant(cell, value.GetDate());
            case ValueKind::kHour:
                WriteFormat(cell, IsTimeFormat, kFormatFirstTime);
                return FractionOfDay(value.GetHour());
            // Any other kind gives no constant, and `CellRecord` then leaves out the field K.
            default: return {};
        }
    }

    std::string DateConstant(tsCellPosition cell, DateRecord date) {
        // A date that has no serial number is written as quoted text, and gets no format record,
        // since there is no number to interpret.
        if (const std::optional<int32_t> serial = DateToSylkSerial(date)) {
            WriteFormat(cell, ShowsOnlyDate, kFormatShortDate);
            return std::to_string(*serial);
        }
        VText text;
        text.FromDateFormatted(date, kEarlyDateFormat);
        return Quoted(text);
    }

    /// A date with a time, which is its fraction of the day.
    std::string TimestampConstant(tsCellPosition cell, const VValue& value) {
        const std::optional<int32_t> serial = DateToSylkSerial(GetDateOf(value));
        if (!serial) return Quoted(TextToEdit(value));
        WriteFormat(cell, IsDateFormat, kFormatShortDateAndTime);
        // The whole part is the day and the rest the time: noon on day 40000 is 40000.5.
        return NumberText(*serial + static_cast<double>(GetTimeOf(value)) / kSecondsPerDay);
    }

    /// Only the picture tells a reader whether a number is a date or a time, so it has to suit the value.
    void WriteFormat(tsCellPosition cell, bool (*suits)(uint16_t), uint16_t otherwise) {
        const uint16_t format = sheet_.GetCellStyle(cell).formats.date_time;
        // The cell's own format is kept if it suits the value, otherwise the given one stands in.
        // If `kLastNumberPicture` were 20, format 3 would be picture 23.
        const int32_t picture = kLastNumberPicture + (suits(format) ? format : otherwise);
        PutRecord("F;P" + std::to_string(picture) + Coordinates(cell));
    }

    /// The coordinates in which the cell differs from the one named last.
    std::string Coordinates(tsCellPosition cell) {
        // After X3 and Y5, the next cell to the right gives only ";X4". Call it just once for a
        // record and write that record, as `named_` changes at once; a second call for the same
        // cell gives an empty text.
        std::string fields;
        if (cell.column != named_.column) fields.append(";X").append(std::to_string(cell.column));
        if (cell.row != named_.row) fields.append(";Y").append(std::to_string(cell.row));
        named_ = cell;
        return fields;
    }

    tsTessera& sheet_;
    VStream& stream_;
    tsAnsiText ansi_;
    tsCellPosition named_;
};

}  // namespace
}  // namespace sylk

bool ExportSylk(tsTessera& sheet, VStream& stream, tsExportScope scope) {
    const StCalcRequest request;
    sylk::Writer writer(sheet, stream);
    writer.Write(GetExportedRanges(sheet, scope));
    // Asked only after `Write`, because the letters are noted while the text is encoded.
    return !writer.HasLostLetters();
}
