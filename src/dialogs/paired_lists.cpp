/*
 * Keeps two lists of a form in step with rows_, which is changed first and then written out to
 * both.
 */
#include "dialogs/paired_lists.h"

#include <algorithm>
#include <limits>

int32_t tsPairedLists::GetSelected() const {
    const int32_t row = form_.GetObjectValue(left_);
    // A value outside the rows counts as none, so callers may use any other answer minus 1 as an
    // index.
    return row >= 1 && row <= GetCount() ? row : 0;
}

void tsPairedLists::Select(int32_t row) {
    for (const VHostForm::Name list : {left_, right_}) form_.SetObjectValue(list, row);
}

void tsPairedLists::Fill(std::vector<Row> rows) {
    rows_ = std::move(rows);
    Refill();
    Select(0);
}

void tsPairedLists::Insert(int32_t row, Row texts) {
    rows_.insert(rows_.begin() + (row - 1), std::move(texts));
    // The rows below have moved down by one, so they are written again too.
    ShowFrom(row);
}

void tsPairedLists::Delete(int32_t row) {
    rows_.erase(rows_.begin() + (row - 1));
    // The host takes the number of a row to delete in 16 bits.
    if (row > std::numeric_limits<int16_t>::max()) {
        Refill();
    } else {
        for (const VHostForm::Name list : {left_, right_})
            form_.DeleteArrayElements(list, static_cast<int16_t>(row), 1);
    }
    // Deleting row 5 of 5 selects row 4; deleting the only row gives 0, no selection.
    Select(std::min(row, GetCount()));
}

void tsPairedLists::Refill() {
    for (const VHostForm::Name list : {left_, right_}) form_.ClearArray(list);
    ShowFrom(1);
}

void tsPairedLists::ShowFrom(int32_t first_row) {
    for (int32_t row = first_row; row <= GetCount(); ++row) {
        form_.SetArrayElementText(left_, row, rows_[row - 1].left);
        form_.SetArrayElementText(right_, row, rows_[row - 1].right);
    }
}
