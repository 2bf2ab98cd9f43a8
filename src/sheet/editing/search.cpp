#include "sheet/editing/search.h"

#include <algorithm>
#include <array>

#include "model/cells/cell_empty.h"
#include "model/cells/cell_move.h"
#include "model/cells/cell_value.h"
#include "model/formula/calc_request.h"
#include "model/formula/formula_cell.h"
#include "model/formula/syntax/nameless.h"
#include "model/host_refusals.h"
#include "model/styles/display_format.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/content/work_limit.h"
#include "sheet/editing/edit_scope.h"
#include "sheet/editing/store_in_sheet.h"
#include "sheet/editing/undo_looks.h"
#include "sheet/gate/user_actions.h"
#include "sheet/input/edit_text.h"
#include "sheet/links/linked_content.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/store_in_host.h"
#include "sheet/tessera.h"
#include "values/strings/find_literally.h"

namespace {

/// The most characters that a cell may get by a replacement.
constexpr size_t kLongestReplaced = size_t{1} << 26;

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

void ReplaceStyle(tsTessera& sheet, tsCellPosition cell, const tsSearchStyle& search,
                  const tsCellStyle& replacement) {
    const StRecorded<tsUndoStyle> recorded(sheet.UndoMgr(), VCellRangeList{tsRange::OfCell(cell)});
    sheet.ApplyStyle(tsRange::OfCell(cell), search.criteria.Pick(replacement));
}

/// All cells from one on, in column, then row order: the rest of its column, and the columns after that.
std::array<tsRange, 2> CellsFrom(tsCellPosition cell) {
    return {{{cell.column, cell.row, cell.column, kEndOfSheet},
             {MovedBound(cell.column, 1), 1, kEndOfSheet, kEndOfSheet}}};
}

bool HasText(const tsSearch& search) {
    return search.text && !search.text->text.IsEmpty();
}

/// Computes the formulas for a search among values. That takes what it finds by its position, and a method
/// may move cells.
MAY_RUN_HOST void ComputeSearched(tsTessera& sheet, const tsSearch& search) {
    if (!search.text->in_formulas) ComputeFormulas(sheet, {tsRange::WholeSheet()});
}

/// A text to be replaced is meant as it is written, where a final "@" else stands for any ending. And a
/// formula is only replaced as a formula: among the values, it would give its result up for a text.
enum class Purpose { kFind, kReplace };

/// A search for text, and perhaps for a style too. Its walks call `visit(cell)` until that answers true.
class CellTextSearch {
public:
    CellTextSearch(tsTessera& sheet, const tsSearch& search, Purpose purpose = Purpose::kFind)
        : sheet_(sheet),
          request_(*search.text),
          style_(search.style),
          purpose_(purpose),
          pattern_(request_.text) {
        if (request_.in_formulas && !request_.part_of_cell && pattern_.GetUniChar(1) != L'=')
            pattern_.InsertUniChar(L'=', 1);
    }

    [[nodiscard]] const VText& Pattern() const { return pattern_; }

    template <typename Visitor>
    MAY_RUN_HOST bool WalkStoredCells(tsCellPosition from, Visitor visit) const {
        const StCalcRequest request;
        for (const tsRange& range : CellsFrom(from)) {
            for (const auto [position, cell] : sheet_.CellsIn(range)) {
                // What lies beneath a linked column is not to be seen.
                if (sheet_.IsLinkedCell(position)) continue;
                if (Matches(position, *cell) && visit(position)) return true;
            }
        }
        return false;
    }

    template <typename Visitor>
    MAY_RUN_HOST bool WalkLinkedCells(tsCellPosition from, Visitor visit) const {
        if (request_.in_formulas) return false;
        const tsRange linked = sheet_.GetLinkedExtent();
        const StPrefetchedRows rows(sheet_, linked);
        for (const tsRange& part : CellsFrom(from)) {
            const tsRange cells = linked.Intersection(part);
            for (int32_t column = cells.left; !cells.IsEmpty() && column <= cells.right; ++column) {
                for (tsCellPosition cell{column, cells.top}; sheet_.IsLinkedCell(cell); ++cell.row) {
                    if (Matches(cell, *sheet_.GetLinkedContent(cell)) && visit(cell)) return true;
                }
            }
        }
        return false;
    }

    [[nodiscard]] MAY_RUN_HOST std::optional<VText> TextOfCell(tsCellPosition cell, tsCellData& data) const {
        if (request_.in_formulas) return data.IsFormula() ? data.GetEditText(sheet_, cell) : std::nullopt;
        const std::unique_ptr<VValue> value = GetPlainValue(sheet_, cell);
        return value ? std::optional(TextToEdit(*value)) : std::nullopt;
    }

private:
    [[nodiscard]] bool Matches(const VText& text) const {
        if (purpose_ == Purpose::kFind)
            return request_.part_of_cell ? text.Find(pattern_) != 0 : text.CompareText(pattern_) == 0;
        return request_.part_of_cell ? FindLiterally(text, pattern_) != 0
                                     : text.CompareTextNoWildcard(pattern_) == 0;
    }

    /// A text such as 007 is handed out with an apostrophe, which nobody sees in its cell. What has been read
    /// so is found too, but there is no apostrophe to replace.
    [[nodiscard]] bool Matches(const VText& handed_out, const tsCellData& data) const {
        const bool may_be_marked = data.IsValue() && handed_out.GetUniChar(1) == L'\'';
        if (may_be_marked && Matches(TextToEdit(*ConstantIn(&data)))) return true;
        return !(may_be_marked && purpose_ == Purpose::kReplace) && Matches(handed_out);
    }

    [[nodiscard]] MAY_RUN_HOST bool Matches(tsCellPosition cell, tsCellData& data) const {
        if (purpose_ == Purpose::kReplace && data.IsFormula() != request_.in_formulas) return false;
        const std::optional<VText> text = TextOfCell(cell, data);
        if (!text || !Matches(*text, data)) return false;
        // Whoever may not see it could guess it letter by letter.
        const tsCellStyle style = sheet_.GetCellStyle(cell);
        if (sheet_.Turn().DoLocksHold() && style.hidden == tsFlag::kOn) return false;
        return !style_ || style_->Matches(style, IsEvenRow(cell.row));
    }

    tsTessera& sheet_;
    const tsSearchText& request_;
    const std::optional<tsSearchStyle>& style_;
    Purpose purpose_;
    VText pattern_;
};

/// What a range style gives to cells that have no style of their own. A style sets few attributes itself, so
/// nothing would match it without those that it leaves to the document.
tsCellStyle StyleShownIn(const tsTessera& sheet, const tsRangeStyle& entry) {
    return sheet.Styles().ResolveCellStyle(entry.style, sheet.Styles().default_cell);
}

/// Which rows of a style count: those that show what is searched for, or all as soon as some would.
enum class Rows { kShowing, kAll };

bool Matches(const tsSearchStyle& search, const tsCellStyle& style, bool even_row, Rows rows) {
    return search.Matches(style, even_row) || (rows == Rows::kAll && search.Matches(style, !even_row));
}

VCellRangeList FindStyledRanges(tsTessera& sheet, const tsSearchStyle& search, Rows rows) {
    VCellRangeList ranges;
    sheet.Styles().range_styles.GetEntries().ForEach([&](const tsRangeStyle& entry) {
        const tsCellStyle shown = StyleShownIn(sheet, entry);
        const bool even = Matches(search, shown, true, rows);
        const bool odd = Matches(search, shown, false, rows);
        if (even && odd) ranges.push_back(entry.range);
        if (even == odd) return;
        const tsRange cells = sheet.ClipToGrid(entry.range);
        RequireManageableLines(sheet, cells.top, cells.bottom);
        for (int32_t row = cells.top + (IsEvenRow(cells.top) == even ? 0 : 1);
             !cells.IsEmpty() && row <= cells.bottom; row += 2) {
            ranges.push_back(entry.range.WithSpan(Axis::kRows, row, row));
        }
    });
    return ranges;
}

bool CellMatches(const tsTessera& sheet, const tsSearchStyle& search, tsCellPosition cell,
                 Rows rows = Rows::kShowing) {
    return Matches(search, sheet.GetCellStyle(cell), IsEvenRow(cell.row), rows);
}

/// The matching cells that have a style of their own.
std::vector<tsCellPosition> FindStyledCells(const tsTessera& sheet, const tsSearchStyle& search, Rows rows) {
    std::vector<tsCellPosition> cells;
    for (const auto& [cell, style] : sheet.SaveCellStyles()) {
        if (CellMatches(sheet, search, cell, rows)) cells.push_back(cell);
    }
    return cells;
}

tsSearchResults SearchStyle(tsTessera& sheet, const tsSearchStyle& search, Rows rows) {
    tsSearchResults results{FindStyledCells(sheet, search, rows), FindStyledRanges(sheet, search, rows)};
    std::erase_if(results.cells, [&](tsCellPosition cell) {
        const tsRangeStyle* beneath = sheet.Styles().range_styles.FindAt(cell);
        return beneath && Matches(search, StyleShownIn(sheet, *beneath), IsEvenRow(cell.row), rows);
    });
    return results;
}

/// A row keeps the colours for rows of the other kind too, as it shows them once a line is inserted above.
Rows RowsToReplaceIn(tsStyleCriteria criteria) {
    tsStyleCriteria not_even = criteria;
    not_even.even_text_color = not_even.even_back_color = false;
    criteria.odd_text_color = criteria.odd_back_color = false;
    return not_even == tsStyleCriteria() || criteria == tsStyleCriteria() ? Rows::kAll : Rows::kShowing;
}

/// The first cell of a matching range style whose own style does not hide that.
std::optional<tsCellPosition> FirstMatchIn(const tsTessera& sheet, const tsSearchStyle& search,
                                           const tsRange& styled) {
    for (int32_t column = styled.left; column <= styled.right; ++column) {
        for (tsCellPosition cell{column, styled.top}; cell.row <= styled.bottom; ++cell.row) {
            if (CellMatches(sheet, search, cell)) return cell;
        }
    }
    return std::nullopt;
}

std::optional<tsCellPosition> FindStyled(tsTessera& sheet, const tsSearchStyle& search, tsCellPosition from) {
    VCellRangeList styled = FindStyledRanges(sheet, search, Rows::kShowing);
    for (const tsCellPosition cell : FindStyledCells(sheet, search, Rows::kShowing))
        styled.push_back(tsRange::OfCell(cell));
    std::optional<tsCellPosition> first;
    for (const tsRange& part : CellsFrom(from)) {
        for (const tsRange& range : styled) {
            const tsRange cells = sheet.ClipToGrid(range).Intersection(part);
            if (cells.IsEmpty() || (first && *first < cells.TopLeft())) continue;
            if (const auto match = FirstMatchIn(sheet, search, cells))
                first = std::min(first.value_or(*match), *match);
        }
        if (first) break;
    }
    return first;
}

/// What replaces a number or a date is entered as if typed, so that it goes on counting as one.
std::unique_ptr<tsCellData> MakeReplaced(tsTessera& sheet, tsCellPosition cell, std::unique_ptr<VText> text,
                                         const tsCellData& replaced) {
    if (replaced.IsFormula()) {
        auto formula = std::make_unique<tsCellFormula>();
        formula->SetText(sheet, *text, cell);
        return formula;
    }
    if (const tsHeldValue::View constant = ConstantIn(&replaced);
        constant && constant->GetKind() != ValueKind::kString)
        return sheet.MakeCellFromValue(cell, ReadEditedText(sheet, cell, std::move(text)), tsEntry::kAsTyped);
    return text->IsEmpty() ? nullptr : std::make_unique<tsCellValue>(std::move(text));
}

size_t CountMatches(std::wstring_view text, std::wstring_view pattern) {
    const auto length = static_cast<int32_t>(pattern.size());
    size_t count = 0;
    for (int32_t place = 1 - length; (place = FindLiterally(text, pattern, place + length)) != 0;) ++count;
    return count;
}

MAY_RUN_HOST void ReplaceText(StEdit& edit, tsCellPosition cell, const CellTextSearch& search,
                              const VString& replacement, tsMakeCurrent make_current) {
    tsTessera& sheet = edit.GetSheet();
    tsCellData* data = sheet.GetCellData(cell);
    if (!data) return;
    const tsHeldValue::View constant = ConstantIn(data);
    const std::optional<VText> held = constant ? TextToEdit(*constant) : search.TextOfCell(cell, *data);
    // The host does not give it any more, or has only numbers for the fields of a formula: with another
    // digit, one would be another field.
    if (data->ShowsHostData() ? !held : data->IsFormula() && HasNameless(held->View()))
        return StHostRefusals::Note();
    auto text = std::make_unique<VText>(held.value_or(VText()));
    const std::wstring_view pattern = search.Pattern().View();
    const size_t longest = kLongestReplaced / std::max<size_t>(replacement.GetLength(), 1);
    if (text->View().size() / pattern.size() > longest && CountMatches(text->View(), pattern) > longest)
        return StHostRefusals::Note();
    text->Replace(search.Pattern(), replacement);

    if (data->ShowsHostData()) {
        StoreInHost(edit, cell, std::move(text), make_current);
    } else {
        std::unique_ptr<tsCellData> replaced = MakeReplaced(sheet, cell, std::move(text), *data);
        if (!replaced) replaced = std::make_unique<tsCellEmpty>();
        StoreInSheet(edit, cell, std::move(replaced), make_current);
    }
}

MAY_RUN_HOST std::optional<tsCellPosition> ReplaceOne(StEdit& edit, const tsSearch& search,
                                                      const tsReplacement& replacement, tsCellPosition from,
                                                      tsMakeCurrent make_current) {
    tsTessera& sheet = edit.GetSheet();
    std::optional<tsCellPosition> found;
    if (HasText(search)) {
        const CellTextSearch text_search(sheet, search, Purpose::kReplace);
        const tsEditGate gate(sheet);
        const auto take_changeable = [&](tsCellPosition cell) {
            if (gate.WhyNotChange({tsRange::OfCell(cell)}) == tsObstacle::kNone) found = cell;
            return found.has_value();
        };
        if (!text_search.WalkStoredCells(from, take_changeable)) return found;
        ReplaceText(edit, *found, text_search, replacement.text, make_current);
    } else if (search.style) {
        found = FindStyled(sheet, *search.style, from);
    }
    if (!found) return found;
    if (search.style) ReplaceStyle(sheet, *found, *search.style, replacement.style);
    edit.Add(tsRange::OfCell(*found));
    sheet.SetModified();
    return found;
}

}  // namespace

tsCellStyle tsStyleCriteria::Pick(const tsCellStyle& style) const {
    tsCellStyle picked;
    ForEachChosen(*this, picked, style, [](auto& attribute, const auto& other) { attribute = other; });
    return picked;
}

bool tsSearchStyle::Matches(const tsCellStyle& other, bool even_row) const {
    const bool wants_even = criteria.even_text_color || criteria.even_back_color;
    const bool wants_odd = criteria.odd_text_color || criteria.odd_back_color;
    if (even_row ? wants_odd && !wants_even : wants_even && !wants_odd) return false;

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
        const StCalcRequest request;
        ComputeSearched(sheet, search);
        const CellTextSearch text_search(sheet, search);
        text_search.WalkStoredCells({1, 1}, collect);
        text_search.WalkLinkedCells({1, 1}, collect);
    } else if (search.style) {
        results = SearchStyle(sheet, *search.style, Rows::kShowing);
    }
    return results;
}

std::optional<tsCellPosition> FindNext(tsTessera& sheet, const tsSearch& search, tsCellPosition after,
                                       bool wrap) {
    if (!HasText(search)) {
        if (!search.style) return std::nullopt;
        const auto found = FindStyled(sheet, *search.style, MovedCell(after, {0, 1}));
        return found || !wrap ? found : FindStyled(sheet, *search.style, {1, 1});
    }
    const StCalcRequest request;
    const StCellMoves moves(sheet);
    ComputeSearched(sheet, search);
    after = moves.Follow(after).value_or(after);
    const tsCellPosition from = MovedCell(after, {0, 1});
    std::optional<tsCellPosition> found;
    const auto take = [&](tsCellPosition cell) {
        const bool ends = !sheet.Turn().DoLocksHold() || FindShownNear(sheet, cell) == cell;
        if (ends || !found) found = cell;
        return ends;
    };
    const CellTextSearch text_search(sheet, search);
    // Each round goes over the stored cells and then over the linked ones. Their start again would end the
    // search at one of them, and never come to the others.
    const bool is_among_linked = !search.text->in_formulas && sheet.IsLinkedCell(after);
    if (!is_among_linked && text_search.WalkStoredCells(from, take)) return found;
    if (text_search.WalkLinkedCells(is_among_linked ? from : tsCellPosition{1, 1}, take) || !wrap)
        return found;
    if (!text_search.WalkStoredCells({1, 1}, take)) text_search.WalkLinkedCells({1, 1}, take);
    return found;
}

std::optional<tsCellPosition> Replace(tsTessera& sheet, const tsSearch& search,
                                      const tsReplacement& replacement, tsCellPosition from) {
    // Programs take the event for an entry, and a replacement is none.
    StEdit edit(sheet, tsReport::kNo);
    if (!edit.Begin(tsObstacle::kNone)) return std::nullopt;
    return ReplaceOne(edit, search, replacement, from, tsMakeCurrent::kYes);
}

tsSearchResults ReplaceAll(tsTessera& sheet, const tsSearch& search, const tsReplacement& replacement) {
    StEdit edit(sheet, tsReport::kNo);
    if (!edit.Begin(tsObstacle::kNone)) return {};
    tsSearchResults replaced;
    if (HasText(search)) {
        for (tsCellPosition from{1, 1};;) {
            const auto cell =
                ReplaceOne(edit, search, replacement, from, tsMakeCurrent{replaced.cells.empty()});
            if (!cell) break;
            replaced.cells.push_back(*cell);
            from = {cell->column, cell->row + 1};
        }
    } else if (search.style) {
        const Rows rows = RowsToReplaceIn(search.style->criteria);
        replaced = SearchStyle(sheet, *search.style, rows);
        if (replaced.cells.empty() && replaced.ranges.empty()) return replaced;
        const std::vector<tsCellPosition> cells = FindStyledCells(sheet, *search.style, rows);
        for (const tsCellPosition cell : cells) ReplaceStyle(sheet, cell, *search.style, replacement.style);
        // Not through the sheet, where the other cells in a range would give up styles of their own.
        const StRecorded<tsUndoStyle> recorded(sheet.UndoMgr(), replaced.ranges);
        tsDocumentStyles& styles = sheet.Styles();
        const tsCellStyle style = search.style->criteria.Pick(replacement.style);
        for (const tsRange& range : replaced.ranges)
            styles.range_styles.ApplyStyle(styles.default_cell, range, style, styles.style_sheets);
    }
    if (!replaced.cells.empty() || !replaced.ranges.empty()) sheet.MarkChanged();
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
    const tsCellPosition first = FindShownCell(sheet, runs);
    sheet.SetSelectionList(std::move(runs), SelectionChange::kReplace, first, RedrawMode::kNone);
    return true;
}
