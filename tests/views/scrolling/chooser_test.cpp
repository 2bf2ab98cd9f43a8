/*
 * Checks a grid of selectable cells inside a scroller. The fixture puts 16 items with the values
 * 101 to 116 in cells of 50 by 20, seen through a window of 120 by 60, so two columns and three
 * rows show at once. Tests select by value, click or key, then compare the selected index, the
 * pixels painted and the notices the chooser received. Indexes start at 1, and 0 means that
 * nothing is selected.
 */
#include "views/scrolling/chooser.h"

#include <gtest/gtest.h>

#include <numeric>

#include "support/canvas_view.h"
#include "support/test_window.h"
#include "views/input/click.h"
#include "views/input/key_switch.h"
#include "views/scrolling/view_scroller.h"

namespace oldpack {
namespace {

constexpr int32_t kSelected = 701;
constexpr int32_t kActivated = 702;

/// Selected cells are red, and the others blue.
class Swatches : public VChooser {
public:
    Swatches(VView* parent, const ItemList* items)
        : VChooser(parent, {50, 20}, items, kSelected, kActivated) {}

    // Records the chooser's own positive codes and requests to redraw, then passes the notice on
    // so that normal handling still happens.
    bool Notify(VObject* sender, int32_t code, VNoticeArgument argument) override {
        if (code > 0 || code == notice::kUpdateNow) heard.push_back({code, argument.Number()});
        return VChooser::Notify(sender, code, argument);
    }

    HeardNotices heard;

private:
    void DrawCell(VPainter& painter, int32_t, bool selected, bool) override {
        painter.SetFillColorRGB(selected ? kRedRGB : kBlueRGB);
        painter.PaintRect({0, 0, GetCellSize().width, GetCellSize().height});
    }
};

class Chooser : public testing::Test {
protected:
    Chooser() {
        // Fills the list before the scroller lays out the chooser, which was given a pointer to
        // it.
        std::iota(items_.begin(), items_.end(), 101);
        scroller_.SetScrolledView(&chooser_, Relayout::kYes);
    }
    int32_t Click(int32_t x, int32_t y, int16_t count = 1) {
        // Calls the chooser directly, so the point is in its own coordinates and no hit test is
        // involved.
        VClic click(x, y, {.click_count = count});
        chooser_.MouseDown(click);
        return chooser_.GetSelection();
    }

    VChooser::ItemList items_ = VChooser::ItemList(16);
    CanvasView top_{120, 60};
    VViewScroller& scroller_ = top_.MakeSubFrame<VViewScroller>(VScrollerOptions());
    Swatches& chooser_ = scroller_.MakeSubFrame<Swatches>(&items_);
};

TEST_F(Chooser, TheCellsFillRowsOrColumns) {
    EXPECT_EQ(chooser_.GetGridSize(), (PerAxis<int32_t>{2, 8}));
    EXPECT_EQ(chooser_.GetContentHeight(), 160);
    EXPECT_EQ(chooser_.GetPageStep(Axis::kVertical, ScrollDirection::kForward), 60);
    chooser_.SelectItem(105, true);
    // Value 105 is the fifth item. In rows of two it is first in the third row, at y = 40, and its
    // 50 by 20 cell holds 1000 pixels.
    EXPECT_EQ(top_.Repaint().Count(kRedRGB, {0, 40, 50, 20}), 1000);

    chooser_.SetHorizontalScrolling(true);
    // Now cells fill columns of 60 / 20 = 3, and 16 items need 6 of them. The fifth item moves to
    // the second column and second row.
    EXPECT_EQ(chooser_.GetGridSize(), (PerAxis<int32_t>{6, 3}));
    EXPECT_EQ(chooser_.GetContentWidth(), 300);
    EXPECT_EQ(top_.Repaint().Count(kRedRGB, {50, 20, 50, 20}), 1000);

    chooser_.SetCellSize(0, 0);
    // A size of 0 counts as 1 pixel, which avoids a division by zero: y = 3 is then the fourth
    // cell.
    EXPECT_EQ(chooser_.GetItemIndexAt({0, 3}), 4);
}

TEST_F(Chooser, ClicksSelectAndActivate) {
    top_.Repaint();
    EXPECT_EQ(Click(60, 45), 6);
    EXPECT_EQ(top_.GetCanvas().Count(kRedRGB, {50, 40, 50, 20}), 1000);
    // A double click activates the current item and leaves the selection alone, even though the
    // point is over item 1.
    EXPECT_EQ(Click(0, 0, 2), 6);
    // The two columns end at x = 100, so this point is over no cell and clears the selection.
    EXPECT_EQ(Click(110, 10), 0);
    EXPECT_EQ(top_.GetCanvas().Count(kRedRGB), 0);
    EXPECT_EQ(chooser_.heard, (HeardNotices{{kSelected, 6}, {kActivated, 6}, {kSelected, 0}}));

    chooser_.SetAllowNoSelection(false);
    chooser_.SetItemListAndSelect(&items_);
    // With an empty selection forbidden, the same click keeps item 1.
    EXPECT_EQ(Click(110, 10), 1);

    chooser_.heard.clear();
    chooser_.SetBackground(true, 0);
    chooser_.SetSelection(2, false);
    // With a background set, the chooser asks for an update instead of painting the cells itself,
    // and passing false leaves out the selection notice.
    EXPECT_EQ(chooser_.heard, (HeardNotices{{notice::kUpdateNow}}));
}

TEST_F(Chooser, KeysMoveWithinTheItemsAndScrollToThem) {
    // Each row starts from the state the one before it left. Item 8 is in the fourth row, which
    // ends at y = 80, so a view 60 high scrolls by 20. Down from 15 would need item 17 and stays
    // put.
    const struct {
        KeyCode key;
        int32_t item;
        int32_t origin;
    } steps[] = {{key::kTab, 1, 0},     {key::kLeft, 1, 0},  {key::kRight, 2, 0},       {key::kDown, 4, 0},
                 {key::kDown, 6, 0},    {key::kDown, 8, 20}, {key::kPageDown, 16, 100}, {key::kLeft, 15, 100},
                 {key::kDown, 15, 100}, {key::kUp, 13, 100}, {key::kPageUp, 1, 0}};
    for (const auto& step : steps) {
        SCOPED_TRACE(&step - steps);
        VKeySwitch key(0, step.key);
        EXPECT_EQ(chooser_.KeyDown(key), KeyResult::kHandled);
        EXPECT_EQ(chooser_.GetSelection(), step.item);
        EXPECT_EQ(chooser_.GetScrollOrigin().y, step.origin) << step.item;
    }
}

}  // namespace
}  // namespace oldpack
