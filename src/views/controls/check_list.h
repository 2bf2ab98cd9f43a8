#pragma once

#include "views/controls/array_view.h"

namespace oldpack {

class VArrayBoolean;
class VArrayString;

/// Names with a check box each, which a click or Space switches in its array.
class VCheckList : public VArrayView {
public:
    using VArrayView::VArrayView;

    void SetLists(VArrayBoolean& marks, VArrayString& names);

    KeyResult KeyDown(VKeySwitch& key) override;

private:
    bool ClickCell(VArrayValue& array, int32_t row, VArrayValue* previous_array,
                   int32_t previous_row) override;
};

}  // namespace oldpack
