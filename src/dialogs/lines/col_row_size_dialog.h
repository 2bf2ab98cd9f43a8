#pragma once

#include "core/framework.h"
#include "forms/dialog/dial_orbis.h"

/// Asks for a column width or a row height.
class tsColRowSizeDialog : public VDialOrbis {
public:
    /// The lines have no size in common, or the user has given none.
    static constexpr int16_t kNoSize = -1;

    tsColRowSizeDialog(int16_t size, int16_t standard, bool columns);

    /// After an accepted run: the size to apply, unless it is negative.
    [[nodiscard]] int16_t GetValue() const { return size_; }

private:
    bool PrepareDialog() override;
    bool TakeEntry() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;
    void ShowSize(int16_t size);

    int16_t size_;
    int16_t standard_;
    bool columns_;
};
