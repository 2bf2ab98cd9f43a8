#pragma once

#include <string>
#include <vector>

#include "core/framework.h"
#include "forms/dialog/host_form.h"

/// Two lists of a form that stand side by side and show the same rows. Rows count from 1.
class tsPairedLists {
public:
    struct Row {
        std::wstring left;
        std::wstring right;
    };

    /// The names must outlive this.
    tsPairedLists(VHostForm& form, VHostForm::Name left, VHostForm::Name right)
        : form_(form), left_(left), right_(right) {}

    [[nodiscard]] int32_t GetCount() const { return static_cast<int32_t>(rows_.size()); }
    /// Empty texts for row 0.
    [[nodiscard]] Row GetRow(int32_t row) const { return row > 0 ? rows_[row - 1] : Row(); }
    /// 0 for none.
    [[nodiscard]] int32_t GetSelected() const;
    void Select(int32_t row);

    /// Selects nothing.
    void Fill(std::vector<Row> rows);
    void Insert(int32_t row, Row texts);
    /// Selects the row that takes its place, or else the last.
    void Delete(int32_t row);

private:
    void ShowFrom(int32_t first_row);
    void Refill();

    VHostForm& form_;
    VHostForm::Name left_;
    VHostForm::Name right_;
    std::vector<Row> rows_;
};
