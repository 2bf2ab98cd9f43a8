#include "sheet/editing/sort_order.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "core/may_run_host.h"
#include "model/cells/cell_value.h"
#include "model/cells/held_value.h"
#include "model/formula/calc_request.h"
#include "model/host_refusals.h"
#include "model/language_error.h"
#include "sheet/links/sheet_links.h"
#include "sheet/tessera.h"
#include "values/date.h"

namespace {

/// Puts numbers, booleans, times and dates into one order: a date counts its seconds, as a time does.
double NumberOf(const VValue& value) {
    if (value.GetKind() != ValueKind::kDate) return value.GetReal();
    return static_cast<double>(VDate(value.GetDate()).GetSeconds());
}

/// What is no number, such as the average of nothing, comes before all numbers.
int32_t CompareReals(double a, double b) {
    if (std::isnan(a) || std::isnan(b)) return std::isnan(b) - std::isnan(a);
    return CompareOrdered(a, b);
}

int32_t CompareValues(const VValue& a, const VValue& b) {
    const bool a_is_text = a.GetKind() == ValueKind::kString;
    const bool b_is_text = b.GetKind() == ValueKind::kString;
    if (a_is_text && b_is_text)
        return static_cast<const VString&>(a).CompareTextNoWildcard(static_cast<const VString&>(b));
    if (a_is_text || b_is_text) return a_is_text - b_is_text;
    if (a.GetKind() != b.GetKind()) return CompareReals(NumberOf(a), NumberOf(b));
    const int32_t order = a.CompareTo(b);
    return order == kNotComparable ? 0 : order;
}

/// A missing key comes first.
int32_t CompareKeys(const tsHeldValue& a, const tsHeldValue& b) {
    if (!a || !b) return static_cast<bool>(a) - static_cast<bool>(b);
    if (const auto x = a.GetReal(), y = b.GetReal(); x && y) return CompareReals(*x, *y);
    return CompareValues(*a.GetView(), *b.GetView());
}

MAY_RUN_HOST tsHeldValue ReadKey(tsTessera& sheet, tsCellPosition cell) {
    tsCellData* content = sheet.GetContent(cell);
    if (!content) return {};
    if (const std::optional<double> number = content->PeekNumber()) return tsHeldValue(*number);
    const tsHeldValue::View constant = ConstantIn(content);
    return constant ? constant->Clone() : content->GetValueCopy(sheet, cell);
}

/// The keys of the lines to be sorted. The first line without any stands for all such, which may be millions.
struct KeyTable {
    std::vector<int32_t> lines;       ///< Counted from 0.
    std::vector<tsHeldValue> values;  ///< For each of those lines, one for each key.
    std::vector<int32_t> blanks;      ///< All lines without values.
};

MAY_RUN_HOST KeyTable ReadKeys(tsTessera& sheet, Axis axis, const tsRange& range,
                               std::span<const tsSortKey> keys) {
    const StCalcRequest request;
    const StPrefetchedRows linked_rows(sheet, range);
    const StUnreadData unread;
    KeyTable table;
    // The tables get room for all lines beforehand, or they would be copied again and again as they grow. A
    // range with more lines than this is mostly blank, and blank lines take no room in them.
    constexpr int32_t kUsualCount = 1 << 20;
    const int32_t count = std::min(range.Last(axis) - range.First(axis) + 1, kUsualCount);
    table.lines.reserve(count);
    table.values.reserve(count * keys.size());
    for (int32_t line = range.First(axis); line <= range.Last(axis); ++line) {
        bool is_blank = true;
        for (const tsSortKey& key : keys) {
            table.values.push_back(ReadKey(sheet, tsCellPosition::Along(axis, line, key.line)));
            is_blank = is_blank && !table.values.back();
        }
        if (is_blank) table.blanks.push_back(line - range.First(axis));
        if (table.blanks.size() > 1 && is_blank) {
            table.values.resize(table.values.size() - keys.size());
        } else {
            table.lines.push_back(line - range.First(axis));
        }
    }
    // Lines whose keys the host withholds would go where empty ones do.
    if (unread.Any()) throw tsLanguageError(kErrorCommandFailed);
    return table;
}

}  // namespace

std::vector<int32_t> SortedOrder(tsTessera& sheet, Axis axis, const tsRange& range,
                                 std::span<const tsSortKey> keys) {
    const KeyTable table = ReadKeys(sheet, axis, range, keys);
    const auto& values = table.values;
    const auto precedes = [&](int32_t a, int32_t b) {
        for (size_t k = 0; k < keys.size(); ++k) {
            const int32_t order = CompareKeys(values[a * keys.size() + k], values[b * keys.size() + k]);
            if (order != 0) return (order < 0) == keys[k].ascending;
        }
        return false;
    };

    std::vector<int32_t> sorted(table.lines.size());
    std::iota(sorted.begin(), sorted.end(), 0);
    // Texts have no strict order, which a merge sort survives.
    if (!std::ranges::is_sorted(sorted, precedes)) std::stable_sort(sorted.begin(), sorted.end(), precedes);

    std::vector<int32_t> order;
    order.reserve(range.Last(axis) - range.First(axis) + 1);
    for (const int32_t index : sorted) {
        const int32_t line = table.lines[index];
        if (!table.blanks.empty() && line == table.blanks.front()) {
            order.insert(order.end(), table.blanks.begin(), table.blanks.end());
        } else {
            order.push_back(line);
        }
    }
    return order;
}
