/*
 * Keeps contents that run out of their cells from lying over each other. `PutOff` queues texts
 * until `DrawWaiting`, `GetFreePart` cuts what shows by the rectangles taken so far, and `Take`
 * adds to these, so it has to come before the next text asks for room.
 */
#include "sheet/view/spilled_texts.h"

#include <algorithm>

#include "views/scrolling/axis_geometry.h"

bool tsSpilledTexts::PutOff(const tsCellDrawing& drawing, const tsTextOverflow& overflow) {
    const bool waits = texts_wait_ && (overflow.before || !waiting_.empty());
    if (waits) waiting_.push_back({drawing.position, drawing.rect});
    return waits;
}

VRect tsSpilledTexts::GetFreePart(const tsCellDrawing& drawing, Axis axis) const {
    int32_t start = StartOf(*drawing.part, axis);
    int32_t end = EndOf(*drawing.part, axis);
    // A part from 0 to 300 around a cell from 100 to 150, with 40 to 90 and 200 to 260 taken,
    // shrinks to 90 to 200.
    if (const auto taken = taken_.find({axis, drawing.position[Across(axis)]}); taken != taken_.end()) {
        for (const VRect& rect : taken->second) {
            if (EndOf(rect, axis) <= StartOf(drawing.rect, axis)) start = std::max(start, EndOf(rect, axis));
            if (StartOf(rect, axis) >= EndOf(drawing.rect, axis)) end = std::min(end, StartOf(rect, axis));
        }
    }
    return WithSpan(*drawing.part, axis, start, end - start);
}

void tsSpilledTexts::Take(const tsCellDrawing& drawing, Axis axis, const VRect& shown) {
    if (SizeOf(shown, axis) > SizeOf(drawing.rect, axis))
        taken_[{axis, drawing.position[Across(axis)]}].push_back(shown);
}
