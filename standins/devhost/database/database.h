#pragma once

#include <deque>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "abi/service_record.h"
#include "abi/win32.h"
#include "devhost/database/table.h"
#include "devhost/habits.h"

namespace devhost {

class ServiceTable;

/// The host's tables, numbered from 1 as they are added, and the services over them. It starts empty.
class Database {
public:
    struct SortKey {
        HostField field;
        bool ascending;
    };

    void AddServices(ServiceTable& services);

    /// The table keeps its address until Clear.
    Table& AddTable(std::wstring name, std::vector<Field> fields);
    void Clear();

    [[nodiscard]] int16_t CountTables() const { return static_cast<int16_t>(tables_.size()); }
    // Null for a number that names nothing.
    [[nodiscard]] Table* FindTable(int16_t number);
    [[nodiscard]] const Field* FindField(HostField field);
    /// The field that "[Table]Field" names; "[Table]" gives the field 0. Both numbers are 0 for an unknown
    /// name.
    [[nodiscard]] HostField FindReference(std::wstring_view reference) const;

    /// The saved values of a field for `count` records of the table's selection, from `first` on, as far
    /// as there are any. A field of another table is read in the related record; without one it is blank.
    /// The table and the field must exist. The values live until a record is changed or added.
    [[nodiscard]] std::vector<const Value*> Column(int16_t table, HostField field, int32_t first = 1,
                                                   int32_t count = INT32_MAX);
    /// The positions of the table's selection in the order of the keys; equal records keep theirs.
    [[nodiscard]] std::vector<int32_t> SortedPositions(int16_t table, const std::vector<SortKey>& keys);

    /// What stands in for the user in the host's own choosers and editors. Unset, the user cancels.
    struct User {
        /// At a point of the screen, among the fields of one table or, for 0, of all.
        std::function<HostField(POINT where, int16_t table)> choose_field;
        std::function<void(Table&)> query;
        std::function<void(Table&)> sort;
    };

    User user;
    int16_t default_table = 0;
    bool shows_own_names = HasHabit(habit::kShowsOwnNames);
    /// How often the plug-in has fetched a stretch of a selection.
    int fetch_count = 0;
    int64_t fetched_records = 0;

private:
    std::deque<Table> tables_;
};

/// Two small related tables to try links with:
/// 1. [Products]: Name (text, indexed), Price (real), Stock (long), Added (date), Active (boolean),
///    Supplier (integer, related to [Suppliers]Number), Photo (picture; the last is empty), Sheet_ (BLOB);
///    five records.
/// 2. [Suppliers]: Number (integer, indexed), Name (alpha), Opens (time); two records.
void AddSampleTables(Database& database);

}  // namespace devhost
