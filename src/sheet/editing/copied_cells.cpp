#include "sheet/editing/copied_cells.h"

#include <algorithm>
#include <iterator>

#include "model/formula/calc_request.h"
#include "model/styles/display_format.h"
#include "sheet/content/work_limit.h"
#include "sheet/links/linked_content.h"
#include "sheet/tessera.h"
#include "values/strings/doubled.h"
#include "views/grid/range_joining.h"

namespace {

/// The most characters that are copied. Hardly any other program takes as many.
constexpr size_t kLongestText = 1 << 26;

/// The range without its hidden columns, or rows.
VCellRangeList ShownLinesOf(const tsTessera& sheet, tsRange range, Axis axis) {
    VCellRangeList shown;
    for (const auto [line, stored] :
         sheet.Lines(axis).GetStoredLines().Between(range.First(axis), range.Last(axis))) {
        if (stored->IsShown()) continue;
        if (line > range.First(axis)) shown.push_back(range.WithSpan(axis, range.First(axis), line - 1));
        range.First(axis) = line + 1;
    }
    if (range.First(axis) <= range.Last(axis)) shown.push_back(range);
    return shown;
}

/// The cells of a range whose contents are hidden. One whose own style shows it in a range style that does
/// not counts among them.
VCellRangeList HiddenContentsIn(const tsTessera& sheet, const tsRange& range) {
    const tsDocumentStyles& styles = sheet.Styles();
    std::vector<tsRange> hidden;
    styles.range_styles.ForEachPart(range, [&](const tsRange& part, const tsCellStyle* style) {
        const tsCellStyle& base = styles.default_cell;
        const tsFlag is_hidden = style ? styles.ResolveCellStyle(*style, base).hidden : base.hidden;
        if (is_hidden == tsFlag::kOn) hidden.push_back(part);
        return false;
    });
    for (const auto [position, cell] : sheet.CellsIn(range)) {
        if (OwnStyleOf(cell) && sheet.GetCellStyle(position).hidden == tsFlag::kOn)
            hidden.push_back(tsRange::OfCell(position));
    }
    return JoinRanges(hidden);
}

/// Other spreadsheets would spread a text of several lines over as many rows, if it were not in quotes. And
/// one that only opens quotes would take in the cells that follow, up to their next quote.
std::wstring AsField(const VText& text, const tsCellTextForm& form) {
    const std::wstring parting{form.column_separator, form.row_separator, L'\r', L'\n'};
    const std::wstring_view plain = text.View();
    const bool opens_quotes = plain.starts_with(L'"') && FindClosingQuote(plain) == plain.npos;
    if (form.quote != 0 || (!opens_quotes && plain.find_first_of(parting) == plain.npos))
        return text.ToWide();
    return L'"' + WithDoubled(L'"', plain) + L'"';
}

}  // namespace

bool IsCellCopied(const tsTessera& sheet, tsCellPosition cell) {
    if (sheet.Settings().cell_text.with_hidden_lines) return true;
    return sheet.IsColumnShown(cell.column) && sheet.IsRowShown(cell.row) &&
           sheet.GetCellStyle(cell).hidden != tsFlag::kOn;
}

VCellRangeList PartsInShownLines(const tsTessera& sheet, const VCellRangeList& ranges) {
    if (sheet.Settings().cell_text.with_hidden_lines) return ranges;
    VCellRangeList shown;
    for (const tsRange& range : ranges) {
        for (const tsRange& columns : ShownLinesOf(sheet, range, Axis::kColumns))
            std::ranges::copy(ShownLinesOf(sheet, columns, Axis::kRows), std::back_inserter(shown));
    }
    return shown;
}

VCellRangeList CopiedParts(const tsTessera& sheet, const VCellRangeList& ranges) {
    if (sheet.Settings().cell_text.with_hidden_lines) return ranges;
    VCellRangeList copied;
    for (const tsRange& part : PartsInShownLines(sheet, ranges))
        std::ranges::copy(Difference({part}, HiddenContentsIn(sheet, part)), std::back_inserter(copied));
    return copied;
}

tsRange TrimToUsedCells(const tsTessera& sheet, const tsRange& range) {
    tsRange trimmed = sheet.ClipToGrid(range);
    const tsCellPosition used = sheet.GetUsedExtent(trimmed);
    for (const Axis axis : kBothAxes) {
        if (used[axis] > 0)
            trimmed.Last(axis) = std::clamp(used[axis], trimmed.First(axis), trimmed.Last(axis));
    }
    return trimmed;
}

std::optional<std::wstring> TextOfCells(tsTessera& sheet, const tsRange& range) {
    const tsCellTextForm form = sheet.Settings().cell_text;
    const int32_t row_count = form.with_hidden_lines ? range.bottom - range.top + 1
                                                     : sheet.Rows().CountShown(range.top, range.bottom);
    if (CellCount(range.WithSpan(Axis::kRows, 1, row_count)) > kMostAtOnce) return std::nullopt;

    const std::wstring quote(form.quote == 0 ? 0 : 1, form.quote);
    const StCalcRequest request;
    std::wstring text;
    for (int32_t row = range.top; row <= range.bottom; ++row) {
        if (!form.with_hidden_lines && !sheet.IsRowShown(row)) continue;
        for (int32_t column = range.left; column <= range.right; ++column) {
            const tsCellPosition cell{column, row};
            if (!form.with_hidden_lines && !sheet.IsColumnShown(column)) continue;
            const bool has_text = sheet.GetContent(cell) || !quote.empty();
            if (has_text && IsCellCopied(sheet, cell)) {
                text += quote;
                if (const std::unique_ptr<VValue> value = GetPlainValue(sheet, cell))
                    text += range.IsSingleCell() ? TextToEdit(*value).ToWide()
                                                 : AsField(TextToEdit(*value), form);
                text += quote;
            }
            // Also behind hidden contents, or another program would show what follows one column too far to
            // the left.
            if (column != range.right) text += form.column_separator;
            if (text.size() > kLongestText) return std::nullopt;
        }
        text += form.row_separator;
    }
    return text;
}
