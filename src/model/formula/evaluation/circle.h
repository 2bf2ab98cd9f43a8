#pragma once

#include <compare>
#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "model/cells/range.h"

class tsOpenCircles;
class tsTessera;

/// Formulas each of which reads itself through the others. All of them fail, whatever they would come to
/// without each other: that would depend on which of them was read first.
class tsCircle {
public:
    /// Whether the failures last until one of the formulas is told of a change. They don't while the circle
    /// is open.
    [[nodiscard]] bool Lasts() const { return Whole().lasts_; }

private:
    friend class tsOpenCircles;

    struct Place {
        tsTessera* sheet;
        int32_t column;
        int32_t row;

        friend auto operator<=>(const Place&, const Place&) = default;
    };

    [[nodiscard]] const tsCircle& Whole() const;

    std::shared_ptr<tsCircle> whole_;  ///< The larger one of which it has turned out to be a part.
    int32_t parts_ = 1;
    bool lasts_ = false;

    // While it is open, that is, while the first of its formulas is still being evaluated.

    const tsOpenCircles* open_among_ = nullptr;
    int32_t outermost_ = 0;  ///< The depths of its formulas that are being evaluated.
    int32_t innermost_ = 0;
    bool may_last_ = true;
    std::map<Place, int32_t> read_;  ///< From a cell down to a row.
};

/// The circles of which an evaluator has not yet seen all formulas. They are what graph theory calls strongly
/// connected components, and found in the same way: so they are the same wherever the first one is entered.
class tsOpenCircles {
public:
    tsOpenCircles() = default;
    ~tsOpenCircles();
    tsOpenCircles(const tsOpenCircles&) = delete;
    tsOpenCircles& operator=(const tsOpenCircles&) = delete;

    /// Whether the formula at this depth, the last that is being evaluated, is in a circle.
    [[nodiscard]] bool Include(int32_t depth) const {
        return !circles_.empty() && circles_.back()->innermost_ == depth;
    }
    /// The circle of a formula that is in one.
    [[nodiscard]] std::shared_ptr<const tsCircle> Innermost() const { return circles_.back(); }

    /// The last formula reads one that is being evaluated.
    void Join(int32_t reader, int32_t awaited);
    /// The last formula reads one that has failed in `circle`, and joins that. False if the circle is no
    /// longer open.
    bool Join(int32_t reader, const tsCircle& circle);

    /// A formula of the innermost circle reads a cell, and the blank ones above it. If one has read it
    /// before, answers down to which row that goes for the column; otherwise 0.
    int32_t NoteReading(tsTessera* sheet, const tsRange& cells);

    /// The last formula is no longer being evaluated. `lasts` tells of its failure.
    void Leave(int32_t depth, bool lasts);

private:
    static std::shared_ptr<tsCircle> Unite(std::shared_ptr<tsCircle> a, std::shared_ptr<tsCircle> b);

    std::vector<std::shared_ptr<tsCircle>> circles_;  ///< Each within the one before it.
};
