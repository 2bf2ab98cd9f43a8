/*
 * Runs a report over a table's selection and returns it as SYLK text. RunReport checks the table
 * and fields, the ReportRun constructor sorts the records and loads the columns, and Run writes
 * headings, groups and totals through SylkWriter, leaving out hidden lines. Sorting by the
 * grouping column puts equal values next to each other, which the search for a group's end needs.
 * The columns point to the database's own values, so no record may change during the run.
 */
#include <algorithm>

#include "abi/reports.h"
#include "devhost/database/database.h"
#include "devhost/database/reports.h"
#include "devhost/database/values.h"
#include "devhost/encoding.h"

namespace devhost {
namespace {

constexpr int32_t kGroupLevel = 1;

// Builds the text cell by cell. The row number starts at 0, so call StartRow before the first Put.
class SylkWriter {
public:
    void StartRow() { ++row_; }

    void Put(size_t column, const Value& value) {
        const std::wstring text = DisplayText(value);
        if (text.empty()) return;
        text_ += "C;Y" + std::to_string(row_) + ";X" + std::to_string(column + 1) + ";K";
        text_ += Encode(IsNumber(value) ? text : Quoted(text), Encoding::kMacRoman) + "\r\n";
    }

    [[nodiscard]] std::string Finish() const { return text_ + "E\r\n"; }

private:
    static std::wstring Quoted(std::wstring_view text) {
        std::wstring quoted = L"\"";
        // A semicolon separates fields in SYLK and is doubled, and control characters such as line
        // breaks become spaces, lest they split the record: a;b becomes "a;;b".
        for (wchar_t character : text)
            quoted.append(character == L';' ? 2 : 1, character < L' ' ? L' ' : character);
        return quoted + L'"';
    }

    std::string text_ = "ID;POrbis\r\n";
    int32_t row_ = 0;
};

class ReportRun {
public:
    ReportRun(const Report& report, Database& database) : report_(report), database_(database) {
        // The first column marked as grouping decides; without one, the empty key list leaves the
        // selection in its order.
        const auto grouping = std::find_if(report.columns.begin(), report.columns.end(),
                                           [](const Report::Column& column) { return column.groups; });
        std::vector<Database::SortKey> keys;
        if (grouping != report.columns.end()) {
            grouping_ = grouping - report.columns.begin();
            keys.push_back({grouping->field, true});
        }
        const std::vector<int32_t> order = database.SortedPositions(report.table, keys);
        record_count_ = order.size();
        for (const Report::Column& column : report.columns) {
            const std::vector<const Value*> values = database.Column(report.table, column.field);
            columns_.emplace_back();
            // Positions count from 1: an order of 3, 1, 2 picks values[2], values[0], values[1].
            for (int32_t position : order) columns_.back().push_back(values[position - 1]);
        }
    }

    std::string Run() {
        if (Shows(kReportHeadings)) WriteHeadings();
        // An empty selection skips this loop, yet its grand total line may still follow.
        for (size_t first = 0; first < record_count_;) {
            const size_t end = EndOfGroup(first);
            for (size_t record = first; Shows(kReportDetails) && record < end; ++record)
                WriteRecord(record, record == first);
            if (grouping_ && Shows(kGroupLevel)) WriteStatistics(first, end, GroupTitle(first));
            first = end;
        }
        if (Shows(kReportGrandTotal)) WriteStatistics(0, record_count_, Value());
        return sylk_.Finish();
    }

private:
    [[nodiscard]] bool Shows(int32_t line) const { return !report_.hidden_lines.contains(line); }

    [[nodiscard]] size_t EndOfGroup(size_t first) const {
        if (!grouping_) return record_count_;
        const std::vector<const Value*>& values = columns_[*grouping_];
        // Starting past `first` makes a group at least one record long, so Run moves on: with A,
        // A, B the groups end at 2 and 3.
        size_t end = first + 1;
        while (end < record_count_ && Compare(*values[end], *values[first]) == 0) ++end;
        return end;
    }

    // Requires a grouping column. The first # in its title gives way to the group's value, so
    // "Total #" for 7 reads "Total 7"; an empty title gives the bare value.
    [[nodiscard]] Value GroupTitle(size_t record) const {
        const Value& value = *columns_[*grouping_][record];
        std::wstring title = report_.columns[*grouping_].title;
        if (title.empty()) return value;
        if (const size_t mark = title.find(L'#'); mark != std::wstring::npos)
            title.replace(mark, 1, DisplayText(value));
        return Value::Text(title);
    }

    void WriteHeadings() {
        sylk_.StartRow();
        for (size_t i = 0; i < columns_.size(); ++i)
            sylk_.Put(i, Value::Text(database_.FindField(report_.columns[i].field)->name));
    }

    void WriteRecord(size_t record, bool starts_group) {
        sylk_.StartRow();
        for (size_t i = 0; i < columns_.size(); ++i) {
            // An empty `grouping_` differs from every `i`, so an ungrouped report writes all
            // columns. A grouping column shows its value on the group's first record only, unless
            // it repeats.
            if (i != grouping_ || starts_group || report_.columns[i].repeats)
                sylk_.Put(i, *columns_[i][record]);
        }
    }

    /// Writes the statistics of all columns. Each column lists its own downwards, so if none has more than
    /// one, a single line holds them all.
    void WriteStatistics(size_t first, size_t end, const Value& title) {
        std::vector<std::vector<double>> results;
        // With details hidden, a group needs a line for its title even when no statistic is
        // wanted; otherwise the detail rows have named it already.
        size_t line_count = title.Kind() != HostKind::kUndefined && !Shows(kReportDetails) ? 1 : 0;
        for (size_t i = 0; i < columns_.size(); ++i) {
            results.push_back(WantedStatistics(i, first, end));
            line_count = std::max(line_count, results.back().size());
        }
        for (size_t line = 0; line < line_count; ++line) {
            sylk_.StartRow();
            for (size_t i = 0; i < columns_.size(); ++i) {
                if (line < results[i].size()) {
                    // A statistic takes precedence over the title in the grouping column's cell.
                    sylk_.Put(i, Value::Real(results[i][line]));
                } else if (line == 0 && i == grouping_) {
                    sylk_.Put(i, title);
                }
            }
        }
    }

    [[nodiscard]] std::vector<double> WantedStatistics(size_t column, size_t first, size_t end) const {
        const Statistics found = StatisticsOf(std::span(columns_[column]).subspan(first, end - first));
        const auto count = static_cast<double>(end - first);
        // The order follows the bits of the mask: 17 has bits 0 and 4, so values 2 and 4 give 6
        // and 2, the sum and the count. Without records the average is 0, which avoids dividing by
        // zero.
        const double all[kReportStatisticCount] = {found.sum, count > 0 ? found.sum / count : 0,
                                                   found.smallest, found.largest, count};
        std::vector<double> wanted;
        for (int32_t bit = 0; bit < kReportStatisticCount; ++bit) {
            if (report_.columns[column].statistics >> bit & 1) wanted.push_back(all[bit]);
        }
        return wanted;
    }

    const Report& report_;
    Database& database_;
    std::optional<size_t> grouping_;
    size_t record_count_ = 0;
    std::vector<std::vector<const Value*>> columns_;
    SylkWriter sylk_;
};

}  // namespace

std::optional<std::string> RunReport(const Report& report, Database& database) {
    const auto exists = [&](const Report::Column& column) {
        return database.FindField(column.field) != nullptr;
    };
    // Column dereferences the table without a test, so a missing table or field must stop the
    // report here.
    if (!database.FindTable(report.table) ||
        !std::all_of(report.columns.begin(), report.columns.end(), exists))
        return std::nullopt;
    return ReportRun(report, database).Run();
}

}  // namespace devhost
