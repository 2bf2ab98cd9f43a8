#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace devhost {

class Host;
class Table;

/// A form of a table with an area, whose document lies in the field that has the area's name and a "_".
struct TableForm {
    /// The table must exist.
    [[nodiscard]] Table& GetTable(Host& host) const;
    /// Names the table's current record.
    [[nodiscard]] std::wstring Heading(Host& host) const;

    int16_t table = 1;
    std::wstring object_name = L"Sheet";
    /// What the form editor stored with the area.
    std::vector<uint8_t> stored_data = {};
    /// The names of further areas, which only a running form has. They are out of sight.
    std::vector<std::wstring> other_areas = {};
};

}  // namespace devhost
