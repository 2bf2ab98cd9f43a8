/*
 * Looks up a form's table in the host's database and words a heading for its current record, such
 * as "Orders 3 of 12: Smith".
 */
#include "devhost/table_forms/table_form.h"

#include "devhost/database/database.h"
#include "devhost/host.h"

namespace devhost {

Table& TableForm::GetTable(Host& host) const {
    return *host.Get<Database>().FindTable(table);
}

std::wstring TableForm::Heading(Host& host) const {
    const Table& records = GetTable(host);
    return records.Name() + L' ' + std::to_wstring(records.Position()) + L" of " +
           std::to_wstring(records.SelectionSize()) + L": " + records.Get(1).AsText();
}

}  // namespace devhost
