// A click means what a person sees under the pointer, however the sheet is scrolled, split, frozen and
// zoomed.

#include "host/system/system.h"
#include "robustness/cases.h"
#include "robustness/scripted_area.h"
#include "support/canvas.h"
#include "support/scripted_pointer.h"
#include "support/test_host.h"
#include "views/grid/a1_notation.h"

namespace {

// Columns and rows are multiplied by kStep to make a byte of colour, so neither may go beyond 31.
// The 25 rows here reach 200.
constexpr int32_t kColumns = 15;
constexpr int32_t kRows = 25;
constexpr SIZE kSize = {480, 400};
/// How far a border can be grabbed, and a little more.
constexpr LONG kBorderReach = 5;

/// Each cell has its own colour.
constexpr uint8_t kStep = 8;
constexpr uint8_t kMark = 77;

// Column 3 and row 5 give red 24, green 40 and blue 77, from which CellOf gets the cell back by
// dividing by 8.
constexpr ColorRef ColorOf(tsCellPosition cell) {
    return MakeRGB(static_cast<uint8_t>(cell.column * kStep), static_cast<uint8_t>(cell.row * kStep), kMark);
}

// The fixed blue and the multiples of 8 tell cells from whatever else is painted. Any other colour
// gives kNoCell, and the test passes over such a point.
constexpr tsCellPosition CellOf(ColorRef color) {
    const bool is_cell = BlueOf(color) == kMark && RedOf(color) % kStep == 0 && GreenOf(color) % kStep == 0;
    return is_cell ? tsCellPosition{RedOf(color) / kStep, GreenOf(color) / kStep} : kNoCell;
}

std::string MakeColoredSheet() {
    std::string script = "SetSheetProperty $s 0 " + std::to_string(kColumns) + "\nSetSheetProperty $s 1 " +
                         std::to_string(kRows) + "\n";
    // Hides the selection, the grid lines and the bars.
    for (const char* option : {"1", "3", "25", "26", "27", "28", "29", "30", "31", "32"})
        script += std::string("SetAreaOption $s ") + option + " 0\n";
    for (int32_t column = 1; column <= kColumns; ++column) {
        for (int32_t row = 1; row <= kRows; ++row) {
            // Both attributes get the same colour, so a pixel leads back to the same cell
            // whichever of the two painted it.
            for (const char* background : {" 11 ", " 12 "}) {
                script += "SetCellAttribute $s " + std::to_string(column) + " " + std::to_string(row) +
                          background + std::to_string(ColorOf({column, row})) + "\n";
            }
        }
    }
    return script;
}

/// Each line of it comes with the given odds, and with numbers between those in brackets.
std::string MakeView(Case& current) {
    // The first number is passed to OneIn, so 2 stands for every other view and 6 for one in six.
    // Order matters: the panes are split before they are frozen, and zoom, sizes and hidden rows
    // may change again after that.
    const std::pair<size_t, std::string_view> lines[] = {
        {2, "SetAreaOption $s 36 [50,400]"},
        {2, "SetRowsHeight $s [1,20] [20,25] [5,60]"},
        {2, "SetColumnsWidth $s [1,12] [12,15] [10,120]"},
        {2, "SelectRows $s [1,20] [1,25] 0 \n RunAreaCommand $s $HideRows"},
        {2, "SelectColumns $s [1,12] [1,15] 0 \n RunAreaCommand $s $HideColumns"},
        {4, "SetAreaOption $s 23 0"},
        {4, "SetAreaOption $s 24 0"},
        {4, "SetAreaOption $s 34 0 \n SetAreaOption $s 35 0"},
        {2, "ScrollArea $s [0,200] [0,200] 1"},
        {2, "SplitPaneColumn $s 1 [40,300] 0"},
        {2, "SplitPaneRow $s 1 [40,160] 0"},
        {2, "ScrollArea $s [0,300] [0,300] [0,1]"},
        {2, "FreezePanes $s 0"},
        {2, "ScrollArea $s [0,300] [0,300] [0,1]"},
        {3, "SetAreaOption $s 36 [50,400]"},
        {4, "SetRowsHeight $s [1,20] [20,25] [5,60]"},
        {4, "SetColumnsWidth $s [1,12] [12,15] [10,120]"},
        {4, "SelectRows $s [1,20] [1,25] 0 \n RunAreaCommand $s $HideRows"},
        {6, "UnfreezePanes $s"},
    };
    std::string script;
    for (const auto& [odds, line] : lines) {
        if (!current.OneIn(odds)) continue;
        for (size_t at = 0; at < line.size(); ++at) {
            if (line[at] != '[') {
                script += line[at];
                continue;
            }
            // atoi stops at the comma or bracket by itself. For "[20,25]" it yields 20 and 25, and
            // Below(6) adds 0 to 5, so both ends can come up.
            const int first = std::atoi(line.data() + at + 1);
            const int last = std::atoi(line.data() + line.find(',', at) + 1);
            script += std::to_string(first + static_cast<int>(current.Below(last - first + 1)));
            // Moves to the closing bracket, which the loop's own increment then steps over.
            at = line.find(']', at);
        }
        script += '\n';
    }
    return script;
}

// Takes the painted picture as the truth: a point's colour says which cell a person sees there,
// and the selection after a click has to agree. This needs no second calculation of scrolling,
// zoom or panes that could share a mistake with the sheet.
class ClickedCells : public testing::Test {
protected:
    /// A sheet of random looks, and what it shows.
    class View {
    public:
        explicit View(Case& current) : current_(current) {
            if (current.OneIn(3)) {
                const HWND window = area_.Window().Handle();
                const LONG style = ::GetWindowLongW(window, GWL_EXSTYLE);
                ::SetWindowLongW(window, GWL_EXSTYLE, style | WS_EX_LAYOUTRTL);
                current.Note("# from right to left");
            }
            area_.Run(MakeColoredSheet());
            const std::string view = MakeView(current);
            current.Note(view);
            // The result is ignored, because a random line may be refused. The test compares
            // clicks with whatever is painted, so any state that comes of it will do.
            area_.Try(view);
        }

        [[nodiscard]] tsTessera& Sheet() const { return area_.Sheet(); }

        // Has to run before CellAt is asked about a changed sheet, as the canvas keeps the last
        // picture until it is painted again.
        void Paint() {
            area_.Window().Send(AreaEvent::kIdle);
            const mac::Port port = mac::NewDevicePort(canvas_.GetDC());
            area_.Window().Area().Send(MakeAreaEvent(AreaEvent::kUpdate), port);
            mac::DisposePort(port);
        }
        [[nodiscard]] tsCellPosition CellAt(POINT point) const {
            return CellOf(canvas_.At(point.x, point.y));
        }
        /// Null beside the cells.
        [[nodiscard]] const VSplittedPane* PaneAt(POINT point) const {
            for (const VSplittedPane* pane : Sheet().GetPanes()) {
                const VCellScrolledView& cells = *VCellView::GetPartView(pane);
                if (VRect(cells.GetWindowOrigin(), {cells.GetWidth(), cells.GetHeight()})
                        .ContainsPoint({point.x, point.y}))
                    return pane;
            }
            return nullptr;
        }
        POINT AnyPoint() {
            // The braces fix the order of the two draws, x before y. As arguments of a function
            // they could be drawn in either order, and a case might not repeat under another
            // compiler.
            return {static_cast<LONG>(current_.Below(kSize.cx)), static_cast<LONG>(current_.Below(kSize.cy))};
        }
        void Drag(const std::vector<POINT>& path) {
            std::string line = "drag";
            for (const POINT& point : path)
                line += " " + std::to_string(point.x) + "," + std::to_string(point.y);
            // Noted before the pointer moves, so that a drag that hangs or crashes is in the
            // report. A path of one point is a plain click.
            current_.Note(line);
            // Nobody presses twice so soon, but by chance at the same place.
            gSystem->CountClick({-1000, -1000}, 0);
            ScriptedPointer::Drag(person_, path);
        }

    private:
        Case& current_;
        ScriptedArea area_;
        const ScriptedPointer pointer_;
        // Made from the window of area_, so it has to be declared after it.
        devhost::AreaUser person_{TestHost(), area_.Window()};
        Canvas canvas_{kSize.cx, kSize.cy};
    };

    // `current` is the cell where the drag began, which need not be the top left: from C5 to A2
    // the range is A2:C5 and the current cell C5.
    static void ExpectSelected(const View& view, const tsRange& range, tsCellPosition current) {
        const tsTessera& sheet = view.Sheet();
        EXPECT_EQ(sheet.GetSelection(), VCellRangeList{range})
            << range.left << "," << range.top << " to " << range.right << "," << range.bottom;
        EXPECT_EQ(MakeCellName(sheet.GetCurrentCell()), MakeCellName(current));
    }

    /// Clicks the pane's header level with the point, unless a border is near.
    static void ClickTitle(View& view, Axis axis, POINT point) {
        const VCellScrolledView* header = VCellView::GetPartView(view.PaneAt(point), HeaderOf(axis));
        if (!header || !view.Sheet().IsBandShown(HeaderOf(axis))) return;
        const int32_t line = view.CellAt(point)[axis];
        // Looks 5 pixels to either side, at 95 and 105 for a point at 100. If another line shows
        // there, the press might take hold of the border between them instead of selecting.
        for (const LONG step : {-kBorderReach, kBorderReach}) {
            const POINT beside =
                axis == Axis::kColumns ? POINT{point.x + step, point.y} : POINT{point.x, point.y + step};
            if (view.CellAt(beside)[axis] != line) return;
        }
        const VPoint origin = header->GetWindowOrigin();
        // Keeps the point's place along the axis and moves it 3 pixels into the header the other
        // way, so the title pressed belongs to the line seen at the point.
        view.Drag({axis == Axis::kColumns ? POINT{point.x, origin.y + 3} : POINT{origin.x + 3, point.y}});
        EXPECT_TRUE(view.Sheet().IsLineSelected(axis, line)) << line;
    }
};

TEST_F(ClickedCells, AreThosePaintedUnderThePointer) {
    RunCases(15, [&](Case& current) {
        View view(current);
        for (int click = 0; click < 12; ++click) {
            // The click before may have changed what is shown, so each one needs a new picture.
            view.Paint();
            const POINT start = view.AnyPoint();
            const POINT end = view.AnyPoint();
            const tsCellPosition cell = view.CellAt(start);
            if (!cell.IsCell()) continue;
            if (current.OneIn(3)) {
                ClickTitle(view, current.OneIn(2) ? Axis::kColumns : Axis::kRows, start);
            } else if (view.CellAt(end).IsCell() && view.PaneAt(start) == view.PaneAt(end)) {
                view.Drag({start, end});
                // Nothing has been painted since the drag, so CellAt still answers from the
                // picture that was aimed at, even if the sheet has scrolled.
                ExpectSelected(view, tsRange::Between(cell, view.CellAt(end)), cell);
            } else {
                view.Drag({start});
                ExpectSelected(view, tsRange::OfCell(cell), cell);
            }
        }
    });
}

}  // namespace
