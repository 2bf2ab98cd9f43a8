#include "sheet/editing/search.h"

#include "model/cells/cell_move.h"
#include "model/cells/cell_value.h"
#include "model/formula/calc_request.h"
#include "model/formula/formula_cell.h"
#include "sheet/links/entry_check.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

constexpr uint32_t kMostReplacementsInACell = 1000;

/// Calls `visit(attribute of a, attribute of b)` for each chosen attribute.
template <typename StyleA, typename Visitor>
void ForEachChosen(const tsStyleCriteria& chosen, StyleA& a, const tsCellStyle& b, Visitor visit) {
    if (chosen.font) visit(a.font.id, b.font.id);
    if (chosen.size) visit(a.font.size, b.font.size);
    if (chosen.face) visit(a.font.face, b.font.face);
    if (chosen.even_text_color) visit(a.font.text_color.even, b.font.text_color.even);
    if (chosen.even_back_color) visit(a.back_color.even, b.back_color.even);
    if (chosen.odd_text_color) visit(a.font.text_color.odd, b.font.text_color.odd);
    if (chosen.odd_back_color) visit(a.back_color.odd, b.back_color.odd);
    if (chosen.numeric_format) visit(a.formats.numeric, b.formats.numeric);
    if (chosen.string_format) visit(a.formats.string, b.formats.string);
    if (chosen.date_format) visit(a.formats.date_time, b.formats.date_time);
    if (chosen.boolean_format) visit(a.formats.boolean, b.formats.boolean);
    if (chosen.picture_format) visit(a.formats.picture, b.formats.picture);
}

void ReplaceStyle(tsTessera& sheet, tsCellPosition cell, const tsCellStyle& found,
                  const tsSearchStyle& search, const tsCellStyle& replacement) {
    tsCellStyle style = found;
    OverlayCellStyle(style, search.criteria.Pick(replacement));
    if (style != found) sheet.ApplyStyle(tsRange::OfCell(cell), style);
}

/// A visitor that ends a walk at its first cell.
auto TakeFirstInto(std::optional<tsCellPosition>& found) {
    return [&found](tsCellPosition cell) {
        found = cell;
        return true;
    };
}

bool HasText(const tsSearch& search) {
    return search.text && !search.text->text.IsEmpty();
}

/// A search for text, and perhaps for a style too. Its walks call `visit(cell)` until that answers true.
class TextSearch {
public:
    TextSearch(tsTessera& sheet, const tsSearch& search)
        : sheet_(sheet), request_(*search.text), style_(search.style), pattern_(request_.text) {
        if (request_.in_formulas && !request_.part_of_cell && pattern_.GetUniChar(1) != L'=')
            pattern_.InsertUniChar(L'=', 1);
    }

    [[nodiscard]] const VText& Pattern() const { return pattern_; }

    template <typename Visitor>
    bool WalkStoredCells(tsCellPosition from, Visitor visit) const {
        const tsRange rest_of_column{from.column, from.row, from.column, kEndOfSheet};
        const tsRange later_columns{MovedBound(from.column, 1), 1, kEndOfSheet, kEndOfSheet};
        const StCalcRequest request;
        for (const tsRange& range : {rest_of_column, later_columns}) {
            for (const auto [position, cell] : sheet_.CellsIn(range)) {
                if (Matches(position, static_cast<tsCellData&>(*cell)) && visit(position)) return true;
            }
        }
        return false;
    }

    template <typename Visitor>
    void WalkLinkedCells(Visitor visit) const {
        if (request_.in_formulas) return;
        const tsRange linked = sheet_.GetLinkedExtent();
        const StPrefetchedRows rows(sheet_, linked);
        for (int32_t column = linked.left; column <= linked.right; ++column) {
            for (tsCellPosition cell{column, linked.top}; sheet_.IsLinkedCell(cell); ++cell.row) {
                if (Matches(cell, *sheet_.GetLinkedContent(cell)) && visit(cell)) return;
            }
        }
    }

    [[nodiscard]] std::optional<VText> TextOfCell(tsCellPosition cell, tsCellData& data) const {
        if (request_.in_formulas) return data.IsFormula() ? data.GetEditText(sheet_, cell) : std::nullopt;
        const std::unique_ptr<VValue> value = data.GetValueCopy(sheet_, cell);
        return value ? std::optional(TextOf(*value)) : std::nullopt;
    }

private:
    [[nodiscard]] bool Matches(tsCellPosition cell, tsCellData& data) const {
        const std::optional<VText> text = TextOfCell(cell, data);
        if (!text || (request_.part_of_cell ? text->Find(pattern_) == 0 : text->CompareText(pattern_) != 0))
            return false;
        return !style_ || style_->Matches(sheet_.GetCellStyle(cell), IsEvenRow(cell.row));
    }

    tsTessera& sheet_;
    const tsSearchText& request_;
    const std::optional<tsSearchStyle>& style_;
    VText pattern_;
};

/// The next cell of a matching range style, with that style.
std::optional<std::pair<tsCellPosition, tsCellStyle>> FindStyledCell(const tsTessera& sheet,
                                                                     const tsSearchStyle& search,
                                                                     tsCellPosition after) {
    const auto& entries = sheet.Styles().range_styles.GetEntries();
    for (const auto id : entries.FindIntersecting({after.column, after.row, kEndOfSheet, kEndOfSheet})) {
        const auto& [range, style] = *entries.Find(id);
        const tsCellPosition start{std::max(range.left, after.column), std::max(range.top, after.row)};
        for (const tsCellPosition cell : {MovedCell(start, {1, 0}), MovedCell(start, {0, 1})}) {
            if (sheet.ClipToGrid(range).Contains(cell) && search.Matches(style, IsEvenRow(cell.row)))
                return {{cell, style}};
        }
    }
    return std::nullopt;
}

VCellRangeList FindStyledRanges(const tsTessera& sheet, const tsSearchStyle& search) {
    VCellRangeList ranges;
    sheet.Styles().range_styles.GetEntries().ForEach([&](const tsRangeStyle& entry) {
        const bool even = search.Matches(entry.style, true);
        const bool odd = search.Matches(entry.style, false);
        if (even && odd) ranges.push_back(entry.range);
        if (even == odd) return;
        const tsRange rows = sheet.ClipToGrid(entry.range);
        for (int32_t row = rows.top + (IsEvenRow(rows.top) == even ? 0 : 1);
             !rows.IsEmpty() && row <= rows.bottom; row += 2) {
            ranges.push_back(entry.range.WithSpan(Axis::kRows, row, row));
        }
    });
    return ranges;
}

void ReplaceText(tsTessera& sheet, tsCellPosition cell, const TextSearch& search, bool in_formula,
                 const VString& replacement) {
    tsCellData* data = sheet.GetCellData(cell);
    if (!data) return;
    // A constant is taken as it is stored, without the apostrophe that its value may be handed out with.
    const auto constant = data->IsValue() ? static_cast<tsCellValue*>(data)->GetValue() : tsHeldValue::View();
    const bool is_linked = data->IsLinked();
    auto text = std::make_unique<VText>(constant ? TextOf(*constant)
                                                 : search.TextOfCell(cell, *data).value_or(VText()));
    text->Replace(search.Pattern(), replacement, 1, kMostReplacementsInACell);

    if (in_formula) {
        auto formula = std::make_unique<tsCellFormula>();
        formula->SetText(sheet, *text, cell);
        sheet.SetCell(cell, std::move(formula));
    } else if (is_linked) {
        if (!sheet.IsCommandRunning() && !CheckEntryForHost(sheet, cell, *text)) return;
        sheet.UndoMgr().NoteChange(tsAspect::kContents, tsRange::OfCell(cell));
        data->StoreValue(sheet, cell, std::move(text));
    } else {
        sheet.SetCell(cell, std::make_unique<tsCellValue>(std::move(text)));
    }
    sheet.ContentChanged(tsRange::OfCell(cell));
}

}  // namespace

tsCellStyle tsStyleCriteria::Pick(const tsCellStyle& style) const {
    tsCellStyle picked;
    ForEachChosen(*this, picked, style, [](auto& attribute, const auto& other) { attribute = other; });
    return picked;
}

bool tsSearchStyle::Matches(const tsCellStyle& other, bool even_row) const {
    tsStyleCriteria chosen = criteria;
    (even_row ? chosen.odd_text_color : chosen.even_text_color) = false;
    (even_row ? chosen.odd_back_color : chosen.even_back_color) = false;
    bool matches = true;
    ForEachChosen(chosen, style, other,
                  [&](const auto& wanted, const auto& found) { matches &= wanted == found; });
    return matches;
}

tsSearchResults Search(tsTessera& sheet, const tsSearch& search) {
    tsSearchResults results;
    if (HasText(search)) {
        const auto collect = [&](tsCellPosition cell) {
            results.cells.push_back(cell);
            return false;
        };
        const TextSearch text_search(sheet, search);
        text_search.WalkStoredCells({1, 1}, collect);
        text_search.WalkLinkedCells(collect);
    } else if (search.style) {
        results.ranges = FindStyledRanges(sheet, *search.style);
    }
    return results;
}

std::optional<tsCellPosition> FindNext(tsTessera& sheet, const tsSearch& search, tsCellPosition after,
                                       bool wrap) {
    if (!HasText(search)) {
        const auto styled = search.style ? FindStyledCell(sheet, *search.style, after) : std::nullopt;
        return styled ? std::optional(styled->first) : std::nullopt;
    }
    std::optional<tsCellPosition> found;
    const auto take = TakeFirstInto(found);
    const TextSearch text_search(sheet, search);
    if (text_search.WalkStoredCells(MovedCell(after, {0, 1}), take)) return found;
    if (!wrap || !text_search.WalkStoredCells({1, 1}, take)) text_search.WalkLinkedCells(take);
    return found;
}

std::optional<tsCellPosition> Replace(tsTessera& sheet, const tsSearch& search,
                                      const tsReplacement& replacement, tsCellPosition from) {
    std::optional<tsCellPosition> found;
    if (HasText(search)) {
        const TextSearch text_search(sheet, search);
        if (!text_search.WalkStoredCells(from, TakeFirstInto(found))) return found;
        ReplaceText(sheet, *found, text_search, search.text->in_formulas, replacement.text);
        if (search.style)
            ReplaceStyle(sheet, *found, sheet.GetCellStyle(*found), *search.style, replacement.style);
    } else if (const auto styled = search.style ? FindStyledCell(sheet, *search.style, from) : std::nullopt) {
        found = styled->first;
        ReplaceStyle(sheet, *found, styled->second, *search.style, replacement.style);
    }
    if (found) sheet.MarkChanged();
    return found;
}

tsSearchResults ReplaceAll(tsTessera& sheet, const tsSearch& search, const tsReplacement& replacement) {
    tsSearchResults replaced;
    if (HasText(search)) {
        for (tsCellPosition from{1, 1}; const auto cell = Replace(sheet, search, replacement, from);) {
            replaced.cells.push_back(*cell);
            from = {cell->column, cell->row + 1};
        }
    } else if (search.style) {
        replaced.ranges = FindStyledRanges(sheet, *search.style);
        // The cells' own styles were not searched, so they stay.
        tsDocumentStyles& styles = sheet.Styles();
        const tsCellStyle style = search.style->criteria.Pick(replacement.style);
        for (const tsRange& range : replaced.ranges) {
            sheet.UndoMgr().NoteChange(tsAspect::kStyles, range);
            styles.range_styles.ApplyStyle(styles.default_cell, range, style, styles.style_sheets);
        }
        if (!replaced.ranges.empty()) sheet.MarkChanged();
    }
    return replaced;
}

bool SelectMatches(tsTessera& sheet, const tsSearchResults& matches) {
    VCellRangeList runs;
    for (const tsCellPosition cell : matches.cells) {
        const bool continues =
            !runs.empty() && runs.back().BottomRight() == tsCellPosition{cell.column, cell.row - 1};
        if (!continues) runs.push_back(tsRange::OfCell(cell));
        runs.back().bottom = cell.row;
    }
    runs.insert(runs.end(), matches.ranges.begin(), matches.ranges.end());
    if (runs.empty()) return false;
    const tsCellPosition first = runs.front().TopLeft();
    sheet.SetSelectionList(std::move(runs), SelectionChange::kReplace, first, RedrawMode::kNone);
    return true;
}
