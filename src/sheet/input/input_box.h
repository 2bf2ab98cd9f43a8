#pragma once

#include <memory>

#include "core/framework.h"
#include "core/value.h"

/// What the sheet knows of an editor that lies over a cell.
class tsInputBox {
public:
    /// Shows a value, which stays the caller's.
    virtual void SetValue(const VValue& value) = 0;
    /// What the user has put in; null when nothing was changed.
    [[nodiscard]] virtual std::unique_ptr<VValue> GetValue() = 0;

protected:
    ~tsInputBox() = default;
};
