#include "model/formula/memos/shown_texts.h"

#include "model/formula/formula_cell.h"
#include "values/intl/intl_manager.h"
#include "values/intl/text_order.h"

void tsShownTexts::Run::ForgetFrom(int32_t row) {
    last_row = std::min(last_row, row - 1);
    for (; !in_row_order.empty() && in_row_order.back()->second >= row; in_row_order.pop_back())
        first_rows.erase(in_row_order.back()->first);
}

const std::wstring& tsShownTexts::Run::Add(const VText& shown, int32_t row) {
    const auto [entry, is_new] = first_rows.try_emplace(GetCompareKey(shown.View().substr(0, length)), row);
    if (is_new) in_row_order.push_back(&*entry);
    last_row = row;
    return entry->first;
}

int32_t tsShownTexts::LastRowWithout(const tsRange& cells, const VText& text) {
    const int32_t unknown = cells.top - 1;
    if (text.IsNull() || sheet_access::GetLinkedExtent(sheet_).Intersects(cells)) return unknown;

    std::wstring_view searched = text.View();
    const bool is_beginning = searched.ends_with(VIntlMgr::kWildcard);
    // Alone, the wildcard is an ordinary character with which a text may begin.
    if (is_beginning && searched.size() > 1) searched.remove_suffix(1);
    const size_t length = is_beginning ? searched.size() : std::wstring_view::npos;

    if (styles_.HaveChanged()) Clear();
    Run* run = runs_.Find(cells.left,
                          [&](const Run& known) { return known.top == cells.top && known.length == length; });
    if (!run) {
        // A single search is faster without the map.
        runs_.Add(cells.left, {cells.top, length, unknown});
        return unknown;
    }
    const std::wstring key = GetCompareKey(searched);
    if (!run->first_rows.contains(key)) Extend(*run, cells, key);
    const auto found = run->first_rows.find(key);
    return std::min(found == run->first_rows.end() ? run->last_row : found->second - 1, cells.bottom);
}

void tsShownTexts::Extend(Run& run, const tsRange& cells, const std::wstring& key) {
    while (run.last_row < cells.bottom) {
        const auto [position, cell] =
            sheet_access::FirstCellIn(sheet_, cells.WithSpan(Axis::kRows, run.last_row + 1, cells.bottom));
        if (!cell || !IsSettled(*cell)) return;
        VText shown;
        sheet_access::GetCellText(sheet_, position, shown);
        if (run.Add(shown, position.row) == key) return;
    }
}
