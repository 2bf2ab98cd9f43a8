#pragma once

// A host may show its tables and fields to people under numbers and names of its own. This one then counts
// them from the last to the first, and puts a prefix before their names.

#include <string>
#include <string_view>

#include "devhost/database/database.h"

namespace devhost {

[[nodiscard]] HostField ToShown(Database& database, HostField stored);
[[nodiscard]] HostField FromShown(Database& database, HostField shown);

/// Whether the plug-in asks in the numbers and names that people see.
[[nodiscard]] bool AsksForShown(const Database& database, const ServiceRecord& record);
/// The table and field that a record names, with or without a field.
[[nodiscard]] HostField StoredFieldOf(Database& database, const ServiceRecord& record);
/// The name by which a record asks for a table or a field.
[[nodiscard]] std::wstring NameFor(const ServiceRecord& record, const Database& database, const Table& table);
[[nodiscard]] std::wstring NameFor(const ServiceRecord& record, const Database& database, const Field& field);
/// The field that "[Table]Field" names in shown names.
[[nodiscard]] HostField FindShownReference(Database& database, std::wstring_view reference);

}  // namespace devhost
