/*
 * Fills a database with two linked tables, Products and Suppliers, for use as sample data.
 * Products is added first, and its Supplier field refers to a table that does not exist until the
 * second AddTable call, so the order of the two calls matters. The photos come from SamplePhoto,
 * which needs a current host.
 */
#include "devhost/database/database.h"
#include "devhost/database/sample_photos.h"

namespace devhost {
namespace {

struct Product {
    const wchar_t* name;
    double price;
    int32_t stock;
    DateRecord added;
    bool active;
    int16_t supplier;
};

constexpr Product kProducts[] = {
    {L"Lamp", 24.5, 12, {5, 3, 2024}, true, 1},    {L"Desk", 180, 3, {17, 11, 2023}, true, 2},
    {L"Chair", 75.25, 8, {29, 2, 2024}, false, 2}, {L"Bulb", 2.75, 140, {1, 7, 2025}, true, 1},
    {L"Shelf", 42, 0, {12, 1, 2022}, false, 2},
};

constexpr int32_t kHour = 3600;

}  // namespace

void AddSampleTables(Database& database) {
    // Products takes the next table number and Suppliers the one after it. In an empty database
    // this gives table 2, field 1, the supplier's Number.
    const HostField supplier_number = {static_cast<int16_t>(database.CountTables() + 2), 1};
    Table& products = database.AddTable(
        L"Products", {{.name = L"Name", .indexed = true},
                      {L"Price", HostKind::kReal},
                      {L"Stock", HostKind::kLong},
                      {L"Added", HostKind::kDate},
                      {L"Active", HostKind::kBoolean},
                      {.name = L"Supplier", .type = HostKind::kInteger, .related_to = supplier_number},
                      {L"Photo", HostKind::kPictureField},
                      {L"Sheet_", HostKind::kBlob}});
    // A row has seven values for eight fields: Sheet_ gets none. Shelf has no drawing, so its
    // Photo is undefined.
    for (const Product& product : kProducts) {
        products.AddRecord({Value::Text(product.name), Value::Real(product.price), Value::Long(product.stock),
                            Value::Date(product.added), Value::Boolean(product.active),
                            Value::Integer(product.supplier), SamplePhoto(product.name)});
    }

    Table& suppliers =
        database.AddTable(L"Suppliers", {{.name = L"Number", .type = HostKind::kInteger, .indexed = true},
                                         {L"Name", HostKind::kAlpha},
                                         {L"Opens", HostKind::kTime}});
    suppliers.AddRecord({Value::Integer(1), Value::Text(L"North Lights"), Value::Time(8 * kHour)});
    // Times are in seconds: 9 * 3600 + 1800 = 34200 is half past nine.
    suppliers.AddRecord(
        {Value::Integer(2), Value::Text(L"Alder Woodworks"), Value::Time(9 * kHour + kHour / 2)});
}

}  // namespace devhost
