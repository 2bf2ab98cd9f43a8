#include "model/formula/memos/shown_texts.h"

#include "model/formula/formula_cell.h"
#include "model/sheet_access.h"

namespace {
constexpr wchar_t kAnyEnding = L'@';
}

void tsShownTexts::Run::ForgetFrom(int32_t row) {
    last_row = std::min(last_row, row - 1);
    for (; !in_row_order.empty() && in_row_order.back()->second >= row; in_row_order.pop_back())
        first_rows.erase(in_row_order.back());
}

int32_t tsShownTexts::LastRowWithout(const tsRange& cells, const VText& text) {
    const int32_t unknown = cells.top - 1;
    if (text.View().ends_with(kAnyEnding) || sheet_access::GetLinkedExtent(sheet_).Intersects(cells))
        return unknown;

    FollowStyles();
    Run* run = runs_.Find(cells.left, [&](const Run& known) { return known.top == cells.top; });
    if (!run) {
        // A single search is faster without the map.
        runs_.Add(cells.left, cells.top);
        return unknown;
    }
    const auto found = run->first_rows.find(text);
    if (found != run->first_rows.end()) return std::min(found->second - 1, cells.bottom);
    Extend(*run, cells, text);
    return std::min(run->last_row, cells.bottom);
}

void tsShownTexts::FollowStyles() {
    const tsDocumentStyles& styles = sheet_access::GetStyles(sheet_);
    if (format_revision_ == styles.GetFormatRevision() && default_style_ == styles.default_cell) return;
    format_revision_ = styles.GetFormatRevision();
    default_style_ = styles.default_cell;
    Clear();
}

void tsShownTexts::Extend(Run& run, const tsRange& cells, const VText& text) {
    while (run.last_row < cells.bottom) {
        const auto [position, cell] =
            sheet_access::FirstCellIn(sheet_, cells.WithSpan(Axis::kRows, run.last_row + 1, cells.bottom));
        if (!cell || !(cell->IsEmpty() || HasValueAtHand(*cell))) return;

        VText shown;
        sheet_access::GetCellText(sheet_, position, shown);
        if (shown.CompareText(text) == 0) return;
        const auto [entry, is_new] = run.first_rows.try_emplace(std::move(shown), position.row);
        if (is_new) run.in_row_order.push_back(entry);
        run.last_row = position.row;
    }
}
