#include "model/borders/edge_list.h"

#include "model/cells/cell_move.h"
#include "model/stored_data.h"
#include "values/streams/stream.h"

namespace {

constexpr int16_t kVersion = 1;
/// Stored edges do not overlap. Those of a damaged document could cut each other into millions.
constexpr int32_t kMostCuts = 1 << 12;
/// A larger grid is not a form that has been cut to size. Who gives a whole row a line there means its used
/// cells.
constexpr int32_t kMostLinesOfForm = 255;
/// Horizontal lines are stored first.
constexpr std::array kStoredOrder{Axis::kRows, Axis::kColumns};

using Edges = tsEdgeList::Edges;

void SetLine(Edges& edges, const tsRangeEdge& edge) {
    if (edge.range.IsEmpty()) return;
    for (const Edges::Id id : edges.FindIntersecting(edge.range)) edges.Cut(id, edge.range);
    if (edge.line.style != kBorderNone) edges.Add(edge);
}

/// The range with the line that closes it along the axis.
tsRange WithClosingLine(const tsRange& range, Axis axis) {
    return range.WithSpan(axis, range.First(axis), MovedBound(range.Last(axis), 1));
}

/// Calls `visit(line)` for each line on the range, and with the default line when some of its cells have
/// none.
template <typename Visitor>
void ForEachLineOn(const Edges& edges, const tsRange& range, Visitor visit) {
    uint64_t count = 0;
    for (const Edges::Id id : edges.FindIntersecting(range)) {
        const tsRangeEdge& edge = *edges.Find(id);
        visit(edge.line);
        count += CellCount(edge.range.Intersection(range));
    }
    if (count < CellCount(range)) visit(DefaultBorderLine());
}

/// Where edges overlap within `place`, leaves only the latest.
void CutOverlaps(Edges& edges, const tsRange& place) {
    std::vector<tsRangeEdge> taken;
    for (const Edges::Id id : edges.FindIntersecting(place)) taken.push_back(edges.Take(id));
    for (const tsRangeEdge& edge : taken) SetLine(edges, edge);
}

constexpr tsRange kAll{1, 1, kEndOfSheet, kEndOfSheet};

/// The parts of `place` that have the same line as `edge`. One run of equal lines may be several edges, and
/// has to follow its cells as if it were one.
std::vector<tsRange> FindSameLine(const Edges& edges, const tsRangeEdge& edge, const tsRange& place) {
    std::vector<tsRange> found;
    for (const Edges::Id id : edges.FindIntersecting(place)) {
        const tsRangeEdge& other = *edges.Find(id);
        if (other.line == edge.line) found.push_back(other.range.Intersection(place));
    }
    return found;
}

void InsertInEdges(PerAxis<Edges>& edges, const tsLineSpan& inserted) {
    const Axis axis = inserted.axis;
    // Where a run goes on in another edge, it goes on over the inserted cells too.
    std::vector<tsRangeEdge> continued;
    for (const Edges::Id id :
         edges[axis].FindIntersecting(kAll.WithSpan(axis, inserted.first, inserted.first))) {
        const tsRangeEdge& edge = *edges[axis].Find(id);
        if (edge.range.Last(axis) != inserted.first) continue;
        const int32_t next = MovedBound(inserted.first, 1);
        for (const tsRange& part : FindSameLine(edges[axis], edge, edge.range.WithSpan(axis, next, next)))
            continued.push_back({edge.line, part.WithSpan(axis, next, MovedBound(inserted.Last(), 1))});
    }
    // An edge that ends with the line before the insertion stays with the cells before it.
    edges[axis].AdjustRanges([&](tsRange& range) {
        if (range.Last(axis) != inserted.first) InsertInRange(range, inserted);
    });
    for (const tsRangeEdge& edge : continued) SetLine(edges[axis], edge);
    edges[Across(inserted.axis)].AdjustRanges([&](tsRange& range) { InsertInRange(range, inserted); });
}

/// Takes the line out of the edges that start with it but only go on with a run from before.
void CutWhereRunsGoOn(Edges& edges, Axis axis, int32_t line) {
    if (line < 2) return;
    std::vector<tsRange> gone_on;
    for (const Edges::Id id : edges.FindIntersecting(kAll.WithSpan(axis, line, line))) {
        const tsRangeEdge& edge = *edges.Find(id);
        if (edge.range.First(axis) != line) continue;
        std::ranges::move(FindSameLine(edges, edge, edge.range.WithSpan(axis, line - 1, line - 1)),
                          std::back_inserter(gone_on));
    }
    for (const tsRange& part : gone_on)
        SetLine(edges, {{.style = kBorderNone}, part.WithSpan(axis, line, line)});
}

void DeleteFromEdges(PerAxis<Edges>& edges, const tsLineSpan& deleted) {
    // The line before the deleted cells stays, and so does an edge that starts with the line after them.
    const tsLineSpan closing_lines{deleted.axis, MovedBound(deleted.first, 1), deleted.count};
    CutWhereRunsGoOn(edges[deleted.axis], deleted.axis, closing_lines.Last());
    bool may_meet = false;
    edges[deleted.axis].AdjustRanges([&](tsRange& range) {
        const bool closes = range.First(deleted.axis) == closing_lines.Last();
        may_meet |= closes;
        DeleteFromRange(range, closes ? deleted : closing_lines);
    });
    if (may_meet) {
        CutOverlaps(edges[deleted.axis], kAll.WithSpan(deleted.axis, deleted.first, deleted.first));
    }
    edges[Across(deleted.axis)].AdjustRanges([&](tsRange& range) { DeleteFromRange(range, deleted); });
}

/// The lines that take part in a move: those of the block, or of the whole rows or columns that shift.
tsRange MovingLines(Axis between, const tsRange& source, tsMoveKind kind, tsCellPosition grid_end) {
    const tsRange lines = WithClosingLine(source, between);
    if (kind == tsMoveKind::kBlock) return lines;
    return lines.WithSpan(ShiftAxisOf(kind), 1, grid_end[ShiftAxisOf(kind)]);
}

void MoveEdges(PerAxis<Edges>& edges, tsCellPosition from, tsCellPosition to, tsMoveKind kind) {
    const Axis axis = ShiftAxisOf(kind);
    if (kind == tsMoveKind::kBlock) {
        for (const Axis between : kBothAxes) {
            edges[between].AdjustRanges(
                [&](tsRange& range) { range.Offset(to.column - from.column, to.row - from.row); });
        }
    } else if (to[axis] < from[axis]) {
        DeleteFromEdges(edges, {axis, to[axis], from[axis] - to[axis]});
    } else if (to[axis] > from[axis]) {
        InsertInEdges(edges, {axis, from[axis], to[axis] - from[axis]});
    }
}

}  // namespace

tsRangeEdge ReadRangeEdge(VStream& stream) {
    const tsRangeEdge edge{ReadBorderLine(stream), ReadRange(stream)};
    CheckStream(stream);
    return edge;
}

void WriteRangeEdge(const tsRangeEdge& edge, VStream& stream) {
    WriteBorderLine(edge.line, stream);
    WriteRange(edge.range, stream);
}

tsBorderLine tsEdgeList::GetLineAt(Axis between, tsCellPosition cell) const {
    const tsRangeEdge* edge = edges_[between].FindContaining(cell);
    return edge ? edge->line : tsBorderLine();
}

tsBorders tsEdgeList::CollectBorders(std::span<const tsRange> ranges) const {
    tsBorders borders;
    for (const Axis between : kBothAxes) {
        std::optional<tsBorderLine> common;
        for (const tsRange& range : ranges) {
            if (range.IsEmpty()) continue;
            ForEachLineOn(edges_[between], range, [&](const tsBorderLine& line) {
                if (!common) common = line;
                if (common->style != line.style) common = tsBorderLine();
            });
        }
        if (common) borders.between[between] = {*common, *common, *common};
    }
    return borders;
}

void tsEdgeList::WidenExtent(tsCellPosition& last_used, const tsRange& clip, tsCellPosition grid_end) const {
    if (clip.IsEmpty()) return;
    for (const Axis between : kBothAxes) {
        for (const Edges::Id id : edges_[between].FindIntersecting(WithClosingLine(clip, between))) {
            const tsRange& lines = edges_[between].Find(id)->range;
            for (const Axis axis : kBothAxes) {
                // The last line closes the cells before it. Along the lines, every cell counts.
                int32_t last = axis == between ? MovedBound(lines.Last(axis), -1) : lines.Last(axis);
                if (last >= grid_end[axis] && grid_end[axis] > kMostLinesOfForm)
                    last = lines.First(axis) <= grid_end[axis] ? lines.First(axis) : 0;
                last_used[axis] =
                    std::max(last_used[axis], std::clamp(last, clip.First(axis), clip.Last(axis)));
            }
        }
    }
}

void tsEdgeList::SetEdges(Axis between, const tsRange& range, const tsBorderLine& line) {
    SetLine(edges_[between], {line, range});
}

void tsEdgeList::ApplyBorders(const tsRange& range, const tsBorders& borders) {
    for (const Axis between : kBothAxes) ApplyGroup(between, range, borders.between[between]);
}

void tsEdgeList::ApplyGroup(Axis between, const tsRange& range, const tsBorderGroup& group) {
    const int32_t first = range.First(between);
    const int32_t last = MovedBound(range.Last(between), 1);
    const auto set = [&](const tsBorderLine& line, int32_t from, int32_t to) {
        if (line.IsSet()) SetEdges(between, range.WithSpan(between, from, to), line);
    };

    // An outer line that equals the inner ones joins their edge.
    const bool first_joins = group.first == group.inner;
    const bool last_joins = group.last == group.inner;
    if (!first_joins) set(group.first, first, first);
    set(group.inner, first_joins ? first : MovedBound(first, 1), last_joins ? last : range.Last(between));
    if (!last_joins) set(group.last, last, last);
}

void tsEdgeList::CopyFrom(const tsEdgeList& other, const tsRange& range) {
    for (const Axis between : kBothAxes) {
        const tsRange lines = WithClosingLine(range, between);
        SetEdges(between, lines, {.style = kBorderNone});
        for (const Edges::Id id : other.edges_[between].FindIntersecting(lines)) {
            const tsRangeEdge& edge = *other.edges_[between].Find(id);
            edges_[between].Add({edge.line, edge.range.Intersection(lines)});
            if (lines.ContainsRange(edge.range)) continue;
            // One that goes on beyond the range is whole again: cut to pieces, it would widen the extent.
            bool is_there = true;
            ForEachLineOn(edges_[between], edge.range,
                          [&](const tsBorderLine& line) { is_there &= line == edge.line; });
            if (is_there) SetLine(edges_[between], edge);
        }
    }
}

VCellRangeList tsEdgeList::FindDifferences(const tsEdgeList& other) const {
    VCellRangeList cells;
    for (const Axis between : kBothAxes) {
        for (const tsRange& range : edges_[between].FindDifferences(
                 other.edges_[between],
                 [](const tsRangeEdge&one, const tsRangeEdge&two) { return one.line == two.line; }))
            cells.push_back(
                range.WithSpan(between, std::max(range.First(between) - 1, 1), range.Last(between)));
    }
    return cells;
}

void tsEdgeList::ClearRange(const tsRange& range) {
    for (const Axis between : kBothAxes) {
        const tsRange hole = WithClosingLine(range, between);
        std::vector<tsRangeEdge> kept;
        for (const Edges::Id id : edges_[between].FindIntersecting(hole)) {
            const tsRangeEdge edge = edges_[between].Take(id);
            for (const Axis axis : kBothAxes) {
                const tsRange band = edge.range.WithSpan(axis, hole.First(axis), hole.Last(axis));
                for (const tsRange& part : PartsOutside(edge.range, band)) kept.push_back({edge.line, part});
            }
        }
        for (const tsRangeEdge& edge : kept) SetLine(edges_[between], edge);
    }
}

void tsEdgeList::DeleteAll() {
    edges_ = {};
}

void tsEdgeList::InsertLines(const tsLineSpan& inserted) {
    InsertInEdges(edges_, inserted);
}

void tsEdgeList::DeleteLines(const tsLineSpan& deleted) {
    DeleteFromEdges(edges_, deleted);
}

void tsEdgeList::MoveCells(const tsRange& source, tsCellPosition destination, tsMoveKind kind,
                           tsCellPosition grid_end) {
    const tsRange grid{1, 1, grid_end.column + 1, grid_end.row + 1};
    PerAxis<Edges> staying;
    PerAxis<Edges> moving;
    for (const Axis between : kBothAxes) {
        const tsRange lines = MovingLines(between, source, kind, grid_end);
        for (const Edges::Id id : edges_[between].FindIntersecting(lines)) {
            const tsRangeEdge edge = edges_[between].Take(id);
            for (const tsRange& part : PartsOutside(edge.range, lines, Axis::kRows)) {
                staying[between].Add({edge.line, part});
            }
            const tsRange inside = edge.range.Intersection(lines).Intersection(grid);
            if (!inside.IsEmpty()) moving[between].Add({edge.line, inside});
        }
    }

    MoveEdges(moving, source.TopLeft(), destination, kind);

    for (const Axis between : kBothAxes) {
        const auto set_again = [&](const tsRangeEdge& edge) {
            SetEdges(between, edge.range.Intersection(grid), edge.line);
        };
        staying[between].ForEach(set_again);
        moving[between].ForEach(set_again);
    }
}

void tsEdgeList::Read(VStream& stream) {
    ReadVersion(stream, kVersion);
    for (const Axis between : kStoredOrder) {
        const int32_t count = ReadCount(stream, kStoredEdgeSize);
        for (int32_t left = count; left > 0; --left) {
            SetLine(edges_[between], ReadRangeEdge(stream));
            CheckData(edges_[between].GetCount() <= count + kMostCuts);
        }
    }
}

void tsEdgeList::Write(VStream& stream) const {
    stream.PutWord(kVersion);
    for (const Axis between : kStoredOrder) {
        stream.PutLong(edges_[between].GetCount());
        edges_[between].ForEach([&](const tsRangeEdge& edge) { WriteRangeEdge(edge, stream); });
    }
}
