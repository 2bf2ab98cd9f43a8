/*
 * Tests the dialog that picks a table: which tables it offers and what it returns.
 */
#include "dialogs/links/choose_table_dialog.h"

#include "support/dialog_test.h"
#include "support/sample_database.h"

namespace {

using ChooseTableDialog = DialogTest;

TEST_F(ChooseTableDialog, OffersTheListableTables) {
    EXPECT_FALSE(tsChooseTableDialog(1).Run()) << "without tables";

    const SampleDatabase database;
    Expect(L"TSChooseTable").Then(ShowsValue(L"ListTables", 2)).Screenshot().Escape();
    EXPECT_FALSE(tsChooseTableDialog(SampleDatabase::kSuppliers).Run());

    // The current table is no longer offered, so nothing is selected and bOK stays disabled. The
    // other table has moved up to place 1.
    database.Products().settings.listable = false;
    tsChooseTableDialog dialog(SampleDatabase::kProducts);
    Expect(L"TSChooseTable").Then(IsDisabled(L"bOK")).Choose(L"ListTables", 1).Click(L"bOK");
    EXPECT_TRUE(dialog.Run());
    EXPECT_EQ(dialog.GetTable(), SampleDatabase::kSuppliers);
}

}  // namespace
