/*
 * Fills the test host's database with the sample tables and clears it at the end of the scope.
 * Objects of this class share that one database, so their scopes must not overlap: the first to
 * end would empty it for the other.
 */
#pragma once

#include "abi/database.h"
#include "devhost/database/database.h"
#include "support/test_host.h"

/// Gives the test host its sample tables for a scope.
class SampleDatabase {
public:
    static constexpr int16_t kProducts = 1;
    // The first number of each pair is the table's.
    static constexpr HostField kName = {1, 1}, kPrice = {1, 2}, kStock = {1, 3}, kAdded = {1, 4},
                               kActive = {1, 5}, kSupplier = {1, 6}, kPhoto = {1, 7}, kSheet = {1, 8};
    static constexpr int16_t kSuppliers = 2;
    static constexpr HostField kSupplierName = {2, 2}, kOpens = {2, 3};

    SampleDatabase() { devhost::AddSampleTables(database_); }
    SampleDatabase(const SampleDatabase&) = delete;
    SampleDatabase& operator=(const SampleDatabase&) = delete;
    ~SampleDatabase() { database_.Clear(); }

    devhost::Database* operator->() const { return &database_; }
    [[nodiscard]] devhost::Table& Products() const { return *database_.FindTable(kProducts); }

private:
    // Needs the host, so no such object can be static.
    devhost::Database& database_ = TestHost().Get<devhost::Database>();
};
