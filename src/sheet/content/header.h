#pragma once

#include <memory>
#include <optional>

#include "core/framework.h"
#include "values/strings/text.h"
#include "views/grid/cell.h"

namespace oldpack {
class VPainter;
}
class tsLinkedColumn;
class tsTessera;

/// What a column or a row has of its own, beside its size.
struct tsHeaderSettings {
    /// Shown in place of the column's letters or the row's number.
    std::optional<VText> title;
    /// Whether the title was chosen for this column, and is not that of the field to which it is linked.
    bool own_title = false;
    /// Whether a printed page starts with this line.
    bool page_break = false;

    [[nodiscard]] bool IsDefault() const { return !title && !own_title && !page_break; }
};

/// The data object of a row.
class tsHeader : public VCell {
public:
    tsHeaderSettings settings;

    /// The height of the line that this column's title needs, as zoomed; 0 without a title.
    [[nodiscard]] int32_t GetNeededHeight(const tsTessera& sheet, VPainter& painter, int32_t column) const;

    bool IsDisposable() const override { return settings.IsDefault() && VCell::IsDisposable(); }
};

/// The data object of a column.
class tsColHeader final : public tsHeader {
public:
    /// Null unless the column is linked. `tsSheetLinks` keeps it in step with the linked range.
    std::shared_ptr<tsLinkedColumn> linked_column;

    bool IsDisposable() const override { return !linked_column && tsHeader::IsDisposable(); }
};
