#pragma once

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "abi/database.h"
#include "abi/service_record.h"

namespace devhost {

class Database;
class Host;
class ServiceTable;

/// A line of headings, a line for each record of the table's selection, after each group of records a line
/// for each statistic in use, and the same for all records. Records are grouped by the first grouping column.
struct Report {
    struct Column {
        HostField field;
        bool groups = false;
        bool repeats = false;  ///< A grouping column shows its value in every record of the group.
        /// Bits 0 to 4: sum, average, smallest, largest, count.
        int64_t statistics = 0;
        /// Heads the lines that end a group. "#" stands for the group's value, as does an empty title.
        std::wstring title = {};
    };

    int16_t table = 0;
    std::vector<Column> columns = {};
    std::set<int32_t> hidden_lines = {};
};

/// The report's cells as SYLK in Mac Roman. Nothing when it names a table or a field that does not exist.
[[nodiscard]] std::optional<std::string> RunReport(const Report& report, Database& database);

/// The reports that the plug-in has the host build and run. This host has no stored form of them.
class Reports {
public:
    explicit Reports(Host& host);
    void AddServices(ServiceTable& services);

    /// Stands in for the user in the report editor; false cancels. Unset, the user lists every field.
    std::function<bool(Report&)> design;

    /// For finding leaks.
    [[nodiscard]] size_t Count() const { return reports_.size(); }

private:
    [[nodiscard]] void* Keep(Report report);
    /// Null, with the error word set, when the record names no report.
    [[nodiscard]] Report* Given(ServiceRecord& record);
    void Design(ServiceRecord& record);

    Database& database_;
    std::map<void*, Report> reports_;
    int64_t last_number_ = 0;
};

}  // namespace devhost
