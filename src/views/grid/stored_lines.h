#pragma once

#include <memory>

#include "views/grid/cell.h"
#include "views/grid/line_map.h"

namespace oldpack {

/// In place of a width or a height: the grid's default. Sizes are stored in 16 bits, so 0xFFFF is the same.
inline constexpr int32_t kDefaultSize = -1;
/// In place of a size limit: there is none.
inline constexpr int32_t kNoLimit = -1;

struct VSizeLimits {
    int32_t minimum = kNoLimit;
    int32_t maximum = kNoLimit;

    /// The nearest size that the limits allow.
    [[nodiscard]] int32_t Clamp(int32_t size) const {
        if (minimum != kNoLimit && size < minimum) return minimum;
        return maximum != kNoLimit && size > maximum ? maximum : size;
    }

    friend bool operator==(const VSizeLimits&, const VSizeLimits&) = default;
};

/// What a row or a column has of its own. Only lines that differ from the defaults are stored,
/// and are changed through their grid.
class VCellLine : public VObject {
public:
    /// Unzoomed, also while the line is hidden; `kDefaultSize` when it has no size of its own.
    [[nodiscard]] int32_t GetSize() const { return size_; }
    [[nodiscard]] VSizeLimits GetSizeLimits() const { return limits_; }
    [[nodiscard]] bool IsShown() const { return shown_; }
    /// The object that holds the line's title and attributes, or null.
    [[nodiscard]] VCell* GetData() const { return data_.get(); }

    /// True when the line holds only defaults and can go.
    [[nodiscard]] virtual bool IsDefault() const {
        return !data_ && shown_ && size_ == kDefaultSize && limits_ == VSizeLimits{};
    }

private:
    friend class VCellStore;
    friend class VGridLines;

    std::unique_ptr<VCell> data_;
    VSizeLimits limits_;
    int32_t size_ = kDefaultSize;
    bool shown_ = true;
};

class VCellRow final : public VCellLine {};

/// A column also holds its cells and its footer.
class VCellColumn final : public VCellLine {
public:
    [[nodiscard]] VCell* GetFooterData() const { return footer_data_.get(); }
    [[nodiscard]] VCell* GetCell(int32_t row) const { return cells_.Get(row); }
    /// The cells by row.
    [[nodiscard]] const VLineMap<VCell>& GetCellList() const { return cells_; }
    [[nodiscard]] size_t GetCellCount() const { return cells_.GetCount(); }

    [[nodiscard]] bool IsDefault() const override {
        return VCellLine::IsDefault() && !footer_data_ && cells_.IsEmpty();
    }

private:
    friend class VCellStore;

    std::unique_ptr<VCell> footer_data_;
    VLineMap<VCell> cells_;
};

}  // namespace oldpack
