// The windows in which the host shows a table's form without running it. Each runs until it is closed.
#pragma once

#include "devhost/table_forms/table_form.h"

namespace devhost {

/// Shows the form as its designer sees it. The Properties button changes what is stored with the area.
void RunFormEditor(Host& host, TableForm& form);
/// Shows a row for each record of the selection, as far as they fit.
void RunRecordList(Host& host, const TableForm& form);

}  // namespace devhost
