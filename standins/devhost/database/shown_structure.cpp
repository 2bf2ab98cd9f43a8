/*
 * Translates between the numbers and names under which tables and fields are stored and those
 * shown to people. Numbers are mirrored within their count and names get a prefix, but for a
 * service record this happens only when AsksForShown agrees. Services turn incoming numbers into
 * stored ones with StoredFieldOf before they search the database.
 */
#include "devhost/database/shown_structure.h"

#include "abi/service_record.h"

namespace devhost {
namespace {

constexpr std::wstring_view kTablePrefix = L"Our";
constexpr std::wstring_view kFieldPrefix = L"My";

// Mirroring twice gives the number back: of 8 fields, 2 becomes 7 and 7 becomes 2. Numbers out of
// range, such as 0 for no field, pass unchanged.
int16_t FromEnd(int16_t number, int16_t count) {
    return number >= 1 && number <= count ? static_cast<int16_t>(count + 1 - number) : number;
}

// The table number must be a stored one, since it decides how many fields to count from.
int16_t FieldFromEnd(Database& database, HostField field) {
    const Table* table = database.FindTable(field.table);
    return table ? FromEnd(field.field, table->CountFields()) : field.field;
}

}  // namespace

HostField ToShown(Database& database, HostField stored) {
    return {FromEnd(stored.table, database.CountTables()), FieldFromEnd(database, stored)};
}

HostField FromShown(Database& database, HostField shown) {
    // The table goes first because the field's mirroring needs the stored table.
    shown.table = FromEnd(shown.table, database.CountTables());
    return {shown.table, FieldFromEnd(database, shown)};
}

bool AsksForShown(const Database& database, const ServiceRecord& record) {
    return database.shows_own_names && record.param4 == kServiceVariant;
}

HostField StoredFieldOf(Database& database, const ServiceRecord& record) {
    const HostField field = {record.table, record.field};
    return AsksForShown(database, record) ? FromShown(database, field) : field;
}

std::wstring NameFor(const ServiceRecord& record, const Database& database, const Table& table) {
    return (AsksForShown(database, record) ? std::wstring(kTablePrefix) : L"") + table.Name();
}

std::wstring NameFor(const ServiceRecord& record, const Database& database, const Field& field) {
    return (AsksForShown(database, record) ? std::wstring(kFieldPrefix) : L"") + field.name;
}

HostField FindShownReference(Database& database, std::wstring_view reference) {
    const size_t close = reference.find(L']');
    if (close == reference.npos || !reference.substr(1).starts_with(kTablePrefix)) return {};
    // The length takes in the closing bracket: "[OurProducts]MyPrice" gives "Products]", and with
    // "[" before it and "Price" after it the stored reference "[Products]Price".
    const std::wstring_view table = reference.substr(1 + kTablePrefix.size(), close - kTablePrefix.size());
    std::wstring_view field = reference.substr(close + 1);
    if (!field.empty() && !field.starts_with(kFieldPrefix)) return {};
    if (!field.empty()) field.remove_prefix(kFieldPrefix.size());
    return ToShown(database, database.FindReference(L'[' + std::wstring(table) + std::wstring(field)));
}

}  // namespace devhost
