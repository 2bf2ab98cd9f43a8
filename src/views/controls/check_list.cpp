#include "views/controls/check_list.h"

#include "values/arrays/number_arrays.h"
#include "values/arrays/string_array.h"
#include "views/input/key_switch.h"

namespace oldpack {
namespace {

constexpr int32_t kMarkColumnWidth = 20;

/// False when there is no such row.
bool Toggle(VArrayValue& marks, int32_t row) {
    if (row < 1 || row > marks.GetCount()) return false;
    marks.FromBoolean(!marks.GetBoolean(row), row);
    return true;
}

}  // namespace

void VCheckList::SetLists(VArrayBoolean& marks, VArrayString& names) {
    BeginUpdate();
    RemoveAllColumns();
    AddColumn(marks, kMarkColumnWidth, false);
    AddColumn(names, GetWidth() - kMarkColumnWidth, true);
    EndUpdate();
}

bool VCheckList::ClickCell(VArrayValue& array, int32_t row, VArrayValue*, int32_t) {
    return &array == GetColumnArray(1) && Toggle(array, row);
}

KeyResult VCheckList::KeyDown(VKeySwitch& key) {
    if (key.GetKey() != key::kSpace) return VArrayView::KeyDown(key);
    VArrayValue* marks = GetColumnArray(1);
    if (marks && Toggle(*marks, marks->GetCurrentElement())) ReportChange(marks);
    return KeyResult::kHandled;
}

}  // namespace oldpack
