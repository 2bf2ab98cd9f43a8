#pragma once

#include "core/saturated.h"
#include "documents/sylk/sylk_records.h"
#include "model/cells/range.h"

namespace sylk {

/// The current cell, which one record leaves to the next. The data's first cell lies at `origin`.
class Cursor {
public:
    explicit Cursor(tsCellPosition origin) : origin_(origin), cell_(origin) {}

    [[nodiscard]] tsCellPosition Origin() const { return origin_; }
    /// The current cell, whose column or row may be 0.
    [[nodiscard]] tsCellPosition Cell() const { return cell_; }

    /// Follows a field X or Y; false for any other.
    bool FollowCellField(Field field) { return Follow(field, {'X', 'Y'}).has_value(); }
    /// Follows a format record's field C or R, and answers its axis.
    std::optional<Axis> FollowLineField(Field field) { return Follow(field, {'C', 'R'}); }

    /// The cell of a name record's field E, which reads "R2C3". Nothing for any other text, such as a range:
    /// a sum over its name must not become that of its first cell.
    [[nodiscard]] std::optional<tsCellPosition> NamedCell(Field field) const {
        const int32_t row = field.TakeChar() == 'R' ? field.TakeNumber() : 0;
        const int32_t column = field.TakeChar() == 'C' ? field.TakeNumber() : 0;
        if (row < 1 || column < 1 || !field.Rest().empty()) return std::nullopt;
        return tsCellPosition{Placed(Axis::kColumns, column), Placed(Axis::kRows, row)};
    }

private:
    [[nodiscard]] int32_t Placed(Axis axis, int32_t line) const {
        return Saturated(int64_t{line} + origin_[axis] - 1);
    }

    std::optional<Axis> Follow(Field field, PerAxis<char> letters) {
        for (const Axis axis : kBothAxes) {
            if (field.Letter() != letters[axis]) continue;
            cell_[axis] = Placed(axis, field.TakeNumber());
            return axis;
        }
        return std::nullopt;
    }

    tsCellPosition origin_;
    tsCellPosition cell_;
};

}  // namespace sylk
