#pragma once

#include <vector>

#include "forms/dialog/dial_orbis.h"
#include "sheet/editing/sort_cells.h"

/// Asks how to sort the first selected range. Does not open without one.
class tsSortDialog : public VDialOrbis {
public:
    explicit tsSortDialog(const tsTessera& sheet) : VDialOrbis(nullptr, "TSSort"), sheet_(sheet) {}

    // After an accepted run, the arguments of `SortLines`. There may be no key.
    [[nodiscard]] Axis GetAxis() const { return axis_; }
    [[nodiscard]] tsRange GetRange() const;
    [[nodiscard]] const std::vector<tsSortKey>& GetKeys() const { return keys_; }

private:
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void ShowKeyTitles();
    /// Takes the keys from the form. False, with the focus on the key, when one lies outside the range.
    bool ReadKeys();

    const tsTessera& sheet_;
    Axis axis_ = Axis::kRows;
    std::vector<tsSortKey> keys_;
};
