/*
 * Tells how far down a column a text is surely not shown, from the rows in which its key was seen.
 * `LastRowWithout` looks the key up, lets `Extend` read on if it is not found, and has `ReadAgain`
 * check the unread rows above the match. An outdated row under a key can only make the answer
 * shorter, while a changed row stays in `unread` until it has been read.
 */
#include "model/formula/memos/shown_texts.h"

#include "model/formula/formula_cell.h"
#include "values/intl/intl_manager.h"
#include "values/intl/text_order.h"

void tsShownTexts::Run::Forget(int32_t row) {
    // Rows below `last_row` are still to be read by `Extend`, so their changes need no note.
    if (row > last_row) return;
    unread.insert(row);
    ++changes;
}

void tsShownTexts::Run::Add(const std::wstring& key, int32_t row) {
    std::vector<int32_t>& known = rows[key];
    // Reading downwards appends. A row that is read again may belong in the middle, or stand there
    // already if its old text has come back.
    const auto place =
        known.empty() || known.back() < row ? known.end() : std::ranges::lower_bound(known, row);
    if (place == known.end() || *place != row) known.insert(place, row);
}

int32_t tsShownTexts::Run::RowOf(const std::wstring& key, int32_t first_row) const {
    const auto known = rows.find(key);
    if (known == rows.end()) return kEndOfSheet;
    const auto row = std::ranges::lower_bound(known->second, first_row);
    return row == known->second.end() ? kEndOfSheet : *row;
}

std::optional<int32_t> tsShownTexts::LastRowWithout(const tsRange& cells, const VText& text) {
    if (text.IsNull() || sheet_access::GetLinkedExtent(sheet_).Intersects(cells)) return std::nullopt;

    std::wstring_view searched = text.View();
    const bool is_beginning = searched.ends_with(VIntlMgr::kWildcard);
    // Alone, the wildcard is an ordinary character with which a text may begin.
    if (is_beginning && searched.size() > 1) searched.remove_suffix(1);
    // Two characters and the wildcard give length 2, and a text without wildcard counts whole.
    // Keys of different lengths do not compare, so each length has its own run.
    const size_t length = is_beginning ? searched.size() : std::wstring_view::npos;

    if (styles_.HaveChanged()) Clear();
    Run* run = runs_.Find(cells.left, [&](const Run& known) { return known.length == length; });
    if (!run) {
        // A single search is faster without the map.
        runs_.Add(cells.left, {cells.top, length, cells.top - 1});
        return std::nullopt;
    }
    // The next search may begin higher still.
    if (cells.top < run->top) *run = {1, length, 0};
    // By now, most rows may be left under texts that they showed before.
    if (run->changes > run->last_row) *run = {run->top, length, run->top - 1};

    const std::wstring key = GetCompareKey(searched);
    int32_t match = run->RowOf(key, cells.top);
    if (match == kEndOfSheet) {
        Extend(*run, cells, key);
        match = run->RowOf(key, cells.top);
    }
    // With a match in row 50, a run down to row 80 and cells down to row 60, this is 49. If row 30
    // is unread and still not at hand, the answer becomes 29.
    const int32_t last_row = std::min({match - 1, run->last_row, cells.bottom});
    // The match is in the first row, or reading has not come that far, so there are no rows to
    // check.
    if (last_row < cells.top) return cells.top - 1;
    return std::min(ReadAgain(*run, cells.WithSpan(Axis::kRows, cells.top, last_row), key) - 1, last_row);
}

void tsShownTexts::Extend(Run& run, const tsRange& cells, const std::wstring& key) const {
    while (run.last_row < cells.bottom) {
        const sheet_access::StoredCell next =
            sheet_access::FirstCellIn(sheet_, cells.WithSpan(Axis::kRows, run.last_row + 1, cells.bottom));
        // `last_row` stays at the last stored cell, so one that is stored further down later will
        // still be read here.
        if (!next.cell) return;
        const int32_t row = run.last_row = next.position.row;
        if (const std::optional<std::wstring> shown = KeyOf(next, run.length)) {
            run.Add(*shown, row);
            // A match above the top is remembered but does not end the reading, as it is no answer
            // for these cells.
            if (row >= cells.top && *shown == key) return;
        } else {
            run.unread.insert(row);
        }
    }
}

int32_t tsShownTexts::ReadAgain(Run& run, const tsRange& cells, const std::wstring& key) const {
    for (auto row = run.unread.lower_bound(cells.top); row != run.unread.end() && *row <= cells.bottom;) {
        const sheet_access::StoredCell stored =
            sheet_access::FirstCellIn(sheet_, cells.WithSpan(Axis::kRows, *row, *row));
        // A row whose cell is no longer stored shows nothing, and just leaves `unread`.
        if (stored.cell) {
            const std::optional<std::wstring> shown = KeyOf(stored, run.length);
            if (!shown) return *row;
            run.Add(*shown, *row);
            if (*shown == key) return *row;
        }
        row = run.unread.erase(row);
    }
    return kEndOfSheet;
}

std::optional<std::wstring> tsShownTexts::KeyOf(const sheet_access::StoredCell& stored, size_t length) const {
    const auto& [position, cell] = stored;
    if (!IsSettled(*cell) || sheet_access::GetLinkedExtent(sheet_).Contains(position)) return std::nullopt;
    VText shown;
    sheet_access::GetCellText(sheet_, position, shown);
    // The text is cut before its key is made, as the searched one is, so both keys stand for the
    // same number of characters.
    return GetCompareKey(shown.View().substr(0, length));
}
