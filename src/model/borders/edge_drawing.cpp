#include "model/borders/edge_drawing.h"

#include "graphics/painter/painter.h"
#include "graphics/shapes/shape.h"
#include "model/borders/border_drawing.h"

namespace {

/// How far a thick line or a join can reach beyond its cell.
constexpr int32_t kBorderReach = 4;

class EdgePainter {
public:
    EdgePainter(const tsEdgeList& edges, const VGridGeometry& grid, VPainter& painter,
                const tsBorderArea& area)
        : edges_(edges), grid_(grid), painter_(painter), area_(area) {}

    void DrawLines(Axis between) const {
        tsRange sides = CellsOfArea();
        ++sides.Last(between);
        for (const auto id : edges_.GetEdges(between).FindIntersecting(sides)) {
            const tsRangeEdge& edge = *edges_.GetEdges(between).Find(id);
            const tsRange shown = edge.range.Intersection(sides);
            const std::vector<int32_t> columns = LinesWithRoom(shown, Axis::kColumns);
            for (const int32_t row : LinesWithRoom(shown, Axis::kRows)) {
                for (const int32_t column : columns) DrawSide(between, edge, {column, row});
            }
        }
    }

private:
    [[nodiscard]] tsRange CellsOfArea() const {
        const PerAxis<int32_t> start{area_.rect.left, area_.rect.top};
        const PerAxis<int32_t> end{area_.rect.Right(), area_.rect.Bottom()};
        // A position on a boundary is found by looking just outside it and stepping back in.
        const int32_t step = area_.whole_cells ? 1 : 0;
        tsRange cells;
        for (const Axis axis : kBothAxes) {
            const VGridLines& lines = grid_.Lines(axis);
            const int32_t first = lines.LineAt(SubtractPixels(start[axis], step), area_.zoom);
            const int32_t last = lines.LineAt(AddPixels(end[axis], step), area_.zoom);
            const bool beyond_grid = first == 0 && start[axis] > step;
            cells.First(axis) = beyond_grid ? lines.GetCount() : std::max(1, first + step);
            cells.Last(axis) = last == 0 ? lines.GetCount() : last - step;
        }
        return cells;
    }

    /// Passes over a run of lines without a size in one step. The line after the grid's last is kept.
    [[nodiscard]] std::vector<int32_t> LinesWithRoom(const tsRange& cells, Axis axis) const {
        const VGridLines& lines = grid_.Lines(axis);
        const int32_t last = std::min(cells.Last(axis), lines.GetCount());
        std::vector<int32_t> found;
        for (int32_t line = cells.First(axis); line <= last; ++line) {
            const int32_t start = lines.GetStart(line, area_.zoom);
            if (lines.GetSize(line, area_.zoom) == 0) {
                const int32_t next = lines.LineAt(start, area_.zoom);
                if (next <= line || next > last) break;
                line = next;
            }
            if (start >= kLargestPosition) break;
            found.push_back(line);
        }
        if (cells.Last(axis) > last) found.push_back(last + 1);
        return found;
    }

    /// The line that closes the grid belongs to a cell one past it, which has the size of the last one.
    [[nodiscard]] VRect RectOf(tsCellPosition cell) const {
        PerAxis<int32_t> start;
        PerAxis<int32_t> size;
        for (const Axis axis : kBothAxes) {
            const VGridLines& lines = grid_.Lines(axis);
            const int32_t line = std::min(cell[axis], lines.GetCount());
            size[axis] = lines.GetSize(line, area_.zoom);
            start[axis] = AddPixels(lines.GetStart(line, area_.zoom), line < cell[axis] ? size[axis] : 0);
        }
        return {start.horizontal, start.vertical, size.horizontal, size.vertical};
    }

    [[nodiscard]] bool IsWanted(const VRect& rect) const {
        if (rect.IsEmpty()) return false;
        const VRect reach = rect.InsetBy(-kBorderReach, -kBorderReach);
        return area_.update ? area_.update->Overlaps(reach) : painter_.IsRectVisible(reach);
    }

    /// The join at the top left corner of the cell `corner`; the line continues on the cell `onward`.
    [[nodiscard]] tsBorderJoin JoinAt(Axis between, const tsRangeEdge& edge, tsCellPosition corner,
                                      tsCellPosition onward) const {
        return {.before = edges_.GetLineAt(Across(between), Neighbour(corner, between, -1)).style,
                .onward = (edge.range.Contains(onward) ? edge.line : edges_.GetLineAt(between, onward)).style,
                .after = edges_.GetLineAt(Across(between), corner).style};
    }

    /// Where the lines meet that lie before a cell. On screen the headers cover what is before the grid, and
    /// a frame around its first cells would look open; so there its lines lie within the cells.
    [[nodiscard]] VPoint LinesBefore(VPoint cell) const {
        const VPoint lines = cell - VPoint{1, 1};
        return area_.whole_cells ? lines : VPoint{std::max(lines.x, 0), std::max(lines.y, 0)};
    }

    void DrawSide(Axis between, const tsRangeEdge& edge, tsCellPosition cell) const {
        const VRect rect = RectOf(cell);
        if (!IsWanted(rect)) return;
        const Axis along = Across(between);
        const tsCellPosition next = Neighbour(cell, along, 1);
        const VPoint length = along == Axis::kHorizontal ? VPoint{rect.width, 0} : VPoint{0, rect.height};
        DrawBorderLine(
            edge.line, painter_, along, LinesBefore(rect.Position()), LinesBefore(rect.Position() + length),
            JoinAt(between, edge, cell, Neighbour(cell, along, -1)), JoinAt(between, edge, next, next));
    }

    static tsCellPosition Neighbour(tsCellPosition cell, Axis axis, int32_t step) {
        cell[axis] += step;
        return cell;
    }

    const tsEdgeList& edges_;
    const VGridGeometry& grid_;
    VPainter& painter_;
    const tsBorderArea& area_;
};

}  // namespace

void DrawBorders(const tsEdgeList& edges, const VGridGeometry& grid, VPainter& painter,
                 const tsBorderArea& area) {
    const EdgePainter edge_painter(edges, grid, painter, area);
    edge_painter.DrawLines(Axis::kRows);
    edge_painter.DrawLines(Axis::kColumns);
}
