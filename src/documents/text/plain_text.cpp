#include "documents/text/plain_text.h"

#include <algorithm>
#include <array>

#include "abi/win32.h"
#include "core/saturated.h"
#include "documents/ansi_text.h"
#include "documents/import_target.h"
#include "documents/line_reader.h"
#include "model/cells/cell_value.h"
#include "model/formula/calc_request.h"
#include "model/sheet_value.h"
#include "sheet/content/replacing_document.h"
#include "sheet/tessera.h"
#include "values/streams/stream.h"

namespace {

constexpr char kFieldEnd = '\t';
constexpr tsCellStyle kNothingShown{.hidden = tsFlag::kOn};

/// Passes over the mark with which other programs begin a file in UTF-8. It is no content. Throws for the
/// marks of UTF-16, which would come out as rubbish.
bool SkipUtf8Mark(VStream& stream) {
    constexpr std::string_view kMark = "\xEF\xBB\xBF";
    const uint32_t start = stream.GetPosition();
    std::array<char, kMark.size()> first = {};
    if (stream.GetRemaining() >= first.size()) stream.GetBlock(first.data(), first.size());
    const std::string_view bytes(first.data(), first.size());
    RequireDirectly(!bytes.starts_with("\xFF\xFE") && !bytes.starts_with("\xFE\xFF"), kErrorBadDocumentKind);
    if (bytes == kMark) return true;
    stream.SetPosition(start);
    return false;
}

/// Some programs put the mark before texts in other letters, which would be lost.
bool IsSoundUtf8(std::string_view bytes) {
    return ::MultiByteToWideChar(CP_UTF8, MB_ERR_INVALID_CHARS, bytes.data(), static_cast<int>(bytes.size()),
                                 nullptr, 0) > 0;
}

/// Calls `visit(position, bytes)` for every field that is not empty.
template <typename Visitor>
void ForEachField(tsLineReader& lines, Visitor visit) {
    for (int64_t row = 1; std::optional<std::string_view> rest = lines.Next(); ++row) {
        for (int64_t column = 1; !rest->empty(); ++column) {
            const std::string_view field = rest->substr(0, rest->find(kFieldEnd));
            if (!field.empty()) visit(tsCellPosition{Saturated(column), Saturated(row)}, field);
            rest->remove_prefix(std::min(field.size() + 1, rest->size()));
        }
    }
}

}  // namespace

bool ExportText(tsTessera& sheet, VStream& stream, tsExportScope scope) {
    const StCalcRequest request;
    const std::vector<tsRange> ranges = GetExportedRanges(sheet, scope);
    RequireFewEmptyPositions(sheet, ranges);
    tsAnsiText ansi;
    std::string line;
    for (const tsRange& range : ranges) {
        for (int32_t row = range.top; row <= range.bottom && stream.Ok(); ++row) {
            line.clear();
            for (tsCellPosition cell{range.left, row}; cell.column <= range.right; ++cell.column) {
                const tsCellStyle style = sheet.GetContent(cell) ? sheet.GetCellStyle(cell) : kNothingShown;
                if (style.hidden != tsFlag::kOn) line += ansi.Encode(sheet.GetCellTextWithStyle(cell, style));
                line += kFieldEnd;
            }
            // Only a carriage return would end the line, and put what follows into the next row.
            std::ranges::replace(line, '\r', '\n');
            stream.PutCString(line += "\r\n");
        }
    }
    return !ansi.HasLostLetters();
}

void ImportText(tsTessera& sheet, VStream& stream, CharSet char_set) {
    const bool is_utf8 = SkipUtf8Mark(stream);
    tsLineReader lines(stream);
    tsCellPosition last;
    ForEachField(lines, [&](tsCellPosition cell, std::string_view bytes) {
        // UTF-16 without a mark, of which the first letters would be left, or no text at all.
        RequireDirectly(bytes.find('\0') == bytes.npos, kErrorBadDocumentKind);
        last = {std::max(last.column, cell.column), cell.row};
    });
    lines.Rewind();

    const StReplacingDocument replacing = StartImportedDocument(sheet, last);
    ForEachField(lines, [&](tsCellPosition cell, std::string_view bytes) {
        VText text;
        text.FromBytes(bytes, is_utf8 && IsSoundUtf8(bytes) ? CharSet::kUtf8 : char_set);
        sheet.SetCell(cell, std::make_unique<tsCellValue>(ConvertToSheetValue(text.NewValueFromText())));
    });
    sheet.MarkChanged();
}
