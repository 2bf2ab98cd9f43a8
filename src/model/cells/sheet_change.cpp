/*
 * Maps cell positions back and forth across a structure change. A position that the change does
 * not touch comes back as it was. Neither mapping asks Spares, which answers for references around
 * linked cells and not for the cells themselves.
 */
#include "model/cells/sheet_change.h"

#include <algorithm>

#include "model/cells/cell_move.h"

bool tsBlockMove::Spares(tsCellPosition cell) const {
    const auto is_linked = [this](tsCellPosition place) {
        return std::ranges::any_of(linked, [&](const tsRange& range) { return range.Contains(place); });
    };
    return is_linked(cell) || (source.Contains(cell) && is_linked(MovedCell(cell, Distance())));
}

// A reordering would reach std::get, which throws std::bad_variant_access.
tsCellPosition PositionBefore(tsCellPosition position, const tsSheetChange& change) {
    if (const auto* insertion = std::get_if<tsInsertion>(&change)) {
        const auto [axis, first, count] = insertion->lines;
        // With 2 rows inserted at 5, row 7 comes from row 5.
        if (position[axis] >= first) position[axis] -= count;
    } else if (const auto* deletion = std::get_if<tsDeletion>(&change)) {
        const auto [axis, first, count] = deletion->lines;
        if (position[axis] >= first) position[axis] += count;
    } else if (const auto& move = std::get<tsBlockMove>(change); move.destination.Contains(position)) {
        for (const Axis axis : kBothAxes) position[axis] -= move.Distance()[axis];
    }
    return position;
}

std::optional<tsCellPosition> PositionAfter(tsCellPosition position, const tsSheetChange& change) {
    if (const auto* insertion = std::get_if<tsInsertion>(&change))
        return CellAfter(position, insertion->lines);
    if (const auto* deletion = std::get_if<tsDeletion>(&change)) {
        const tsLineSpan& lines = deletion->lines;
        if (position[lines.axis] < lines.first) return position;
        // With rows 5 and 6 deleted, row 5 has no place any more and row 7 becomes 5.
        if (position[lines.axis] <= lines.Last()) return std::nullopt;
        position[lines.axis] -= lines.count;
        return position;
    }
    if (const auto* reordering = std::get_if<tsReordering>(&change)) {
        const auto& [axis, range, places] = *reordering;
        if (!range.Contains(position)) return position;
        // With a range from row 3 and places {2, 0, 1}, row 3 goes to 5 and row 4 to 3.
        position[axis] = range.First(axis) + (*places)[position[axis] - range.First(axis)];
        return position;
    }
    const auto& move = std::get<tsBlockMove>(change);
    // The source is tested first because the blocks may overlap: when rows 2 to 4 move to 3 to 5,
    // row 3 becomes 4 and is not lost.
    if (move.source.Contains(position)) {
        for (const Axis axis : kBothAxes) position[axis] += move.Distance()[axis];
        return position;
    }
    const bool is_lost = move.destination.Contains(position) || move.overwritten.Contains(position);
    return is_lost ? std::nullopt : std::optional(position);
}
