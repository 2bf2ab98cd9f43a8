/*
 * Tests dragging cells, rows and columns within a sheet and between two sheets, from the press
 * that may start a drag to the drop, its method and its Undo. A test sets the hand of the
 * simulated drag service and then presses in a window; the service calls that hand while the drag
 * runs, and the hand moves the pointer over the target. What the two ends know is read back
 * through the numbered commands 258 to 260, as a host program would. The drag service belongs to
 * the shared test host, so a hand has to be removed before the objects that it captures are gone.
 * A last test covers user commands that take the number of a built-in one.
 */
#include <bit>

#include "abi/host_pointer.h"
#include "commands/dispatcher.h"
#include "devhost/drags/drags.h"
#include "devhost/pasteboards/pasteboards.h"
#include "host/engine/incoming_call.h"
#include "sheet/dragging/cell_dragging.h"
#include "sheet/events/host_hooks.h"
#include "sheet/shared_state.h"
#include "support/pointer_driver.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "values/arrays/string_array.h"
#include "views/input/click.h"

namespace {

using namespace drag_source;
using Calls = std::vector<RecordingMethod::Call>;
using Numbers = std::vector<int32_t>;
using devhost::Value;

// Bits 1 to 10. Bit 0 is left out; an action of 1 alone finds no place to drop.
constexpr uint32_t kAllActions = 0x7FE;
constexpr int32_t kWidth = 60;
constexpr int32_t kHeight = 24;

/// Four columns and five rows, with room beyond both, from and onto which everything can be dragged.
class DragWindow : public SheetWindow {
public:
    // The name is what commands 259 and 260 report for this area. A second window goes to 600, so
    // that it does not cover the first one, which starts at 20.
    explicit DragWindow(const wchar_t* name = L"Sheet", int left = 20)
        : SheetWindow({.object_name = name}, {520, 420}) {
        // The points in the tests rest on these sizes. Column 2 covers x from 60 up to 120 and row
        // 2 covers y from 24 up to 48, so {90, 36} is the middle of B2.
        for (const Axis axis : kBothAxes)
            Sheet().ResizeLine(axis, 0, axis == Axis::kColumns ? kWidth : kHeight);
        Sheet().SetGridSize(4, 5);
        Sheet().Settings().drag_sources = kAllActions;
        Sheet().Settings().ask_to_save = 0;
        PlugIn().SetHostOptionWord(kAllActions);
        ::SetWindowPos(Handle(), nullptr, left, 20, 0, 0, SWP_NOSIZE);
        Show();
        Settle();
    }

    [[nodiscard]] VCellScrolledView& Cells() const {
        return *VCellView::GetPartView(Sheet().GetCurrentPane());
    }
    /// A point of the content in the sheet's coordinates. The headers lie below 0.
    [[nodiscard]] VPoint InSheet(VPoint point) const { return point + Cells().GetContentOrigin(); }
    // A point of the content names the same cell however far the sheet is scrolled, as the content
    // origin takes the scrolling into account. Tests can therefore work out points from column and
    // row alone.
    [[nodiscard]] VPoint OnScreen(VPoint point) const { return InSheet(point) + Sheet().GetScreenOrigin(); }

    void Press(VPoint point) const {
        EventRecord event = MakeAreaEvent(AreaEvent::kMouseDown);
        // The record holds its point with the vertical coordinate first, in 16 bits each.
        event.where = {static_cast<int16_t>(OnScreen(point).y), static_cast<int16_t>(OnScreen(point).x)};
        // Never a double click.
        static uint32_t ticks = 0;
        // The counter is shared by all windows, so a press comes 1000 ticks after the one before
        // it even if that went to another sheet.
        event.when = ticks += 1000;
        Area().Send(event);
    }

    /// What command 258 answers for the selectors.
    [[nodiscard]] Numbers Properties(Numbers selectors) const {
        for (int32_t& selector : selectors) {
            uint32_t area = Reference();
            void* arguments[] = {&area, &selector};
            // A selector that the command does not know leaves the result alone, so -99 in the
            // answer means that nothing was written.
            int64_t result = -99;
            DispatchCommand(258, arguments, &result);
            selector = static_cast<int32_t>(result);
        }
        return selectors;
    }

    /// Runs command 259 or 260, and answers its error.
    int32_t GetHostData(int32_t command, void* data, HostValue* types = nullptr) const {
        uint32_t area = Reference();
        void* arguments[] = {&area, data, types};
        DispatchCommand(command, arguments, nullptr);
        return tsSharedState::Get().GetLastError().code;
    }

    /// Runs command 95, as a program that enters a text.
    void Write(int32_t column, int32_t row, std::wstring_view characters) const {
        uint32_t area = Reference();
        HostText text = {static_cast<int32_t>(characters.size()), characters.data(), {}};
        void* arguments[] = {&area, &column, &row, &text};
        // Encloses the command as a call from the host. Within DragText it nests in the call that
        // is already open there.
        const StHostCall command;
        DispatchCommand(95, arguments, nullptr);
    }

    void Register(tsHostEvent event, const RecordingMethod& method) const {
        Sheet().HostHooks().events.Set(static_cast<int32_t>(event), method.Name());
    }

    /// What the window shows of the cells, without painting first.
    [[nodiscard]] std::vector<COLORREF> Pixels() const {
        // Reads 10 by 10 pixels around the corner at {120, 48}, where B2, C2, B3 and C3 meet: x
        // from 117 to 126 and y from 45 to 54. A mark around column C or cell C3 crosses this
        // block. Reading the window directly also shows what a mark has left behind before any
        // repaint could hide it.
        const VPoint origin = InSheet({}) + Sheet().GetWindowOrigin();
        const HDC dc = ::GetDC(Handle());
        std::vector<COLORREF> pixels;
        for (int y = 2 * kHeight - 3; y < 2 * kHeight + 7; ++y) {
            for (int x = 2 * kWidth - 3; x < 2 * kWidth + 7; ++x)
                pixels.push_back(::GetPixel(dc, origin.x + x, origin.y + y));
        }
        ::ReleaseDC(Handle(), dc);
        return pixels;
    }
};

// Connects a test with the simulated drag service. The hand plays the person: it is called once a
// press has become a drag, and answers whether the drop goes ahead.
class Dragging : public testing::Test {
protected:
    // The service outlives the test, while the hand refers to local variables of the test.
    ~Dragging() override { drags_.hand = nullptr; }

    bool MoveTo(VPoint screen_point) { return drags_.MoveTo({screen_point.x, screen_point.y}); }

    /// From 7, 9 in B3. Answers whether the drop was welcome.
    bool Drag(const DragWindow& source, VPoint screen_point) {
        // Stays false if the press starts no drag, because the hand is not called then. A false
        // result can thus mean a refused drop or no drag at all.
        bool welcome = false;
        drags_.hand = [&](POINT) { return welcome = MoveTo(screen_point); };
        // x is 67 and y is 57, which is 7 into column 2 and 9 into row 3. The source later reports
        // these offsets with selectors 4 and 5.
        source.Press({kWidth + 7, 2 * kHeight + 9});
        return welcome;
    }

    /// Drags B3 to B2 of the target, whose method moves the text "dragged" there.
    bool DragText(const DragWindow& source, const DragWindow& target) {
        // Writes the text at the target before emptying B3, so that a move within one sheet
        // consists of two separate changes. The method has to exist until the drag is over, as the
        // drop calls it.
        const RecordingMethod move(L"Move", [&] {
            target.Write(2, 2, L"dragged");
            source.Write(2, 3, L"");
            return Value();
        });
        target.Register(tsHostEvent::kDropped, move);
        // Stays open during the whole drag, so both writes of the method belong to one host call.
        // Undo takes them back as one step because of this.
        const StHostCall event;
        return Drag(source, target.OnScreen({90, 36}));
    }

    devhost::Drags& drags_ = TestHost().Get<devhost::Drags>();
};

TEST_F(Dragging, ThePlaceFollowsTheActionTheModeAndThePointer) {
    using enum tsDropMode;
    // One window serves all cases, since finding a target changes nothing in the sheet. Only the
    // drop mode is set anew for each case.
    const DragWindow window;
    const struct {
        tsDropMode mode;
        uint32_t actions;
        // Points are in the content. Near an edge the drop falls between cells: {63, 25} is 3 from
        // the left edge of B2 and falls before column 2, while {64, 28} is 4 from both edges and
        // falls onto the cell. With kBetween the middle decides for cells: 89 is before column 2,
        // 90 before column 3.
        VPoint point;
        // The place comes first: 2 is between cells of a column, 3 between cells of a row, 4 onto
        // a cell, 5 and 6 between and onto rows, 7 and 8 between and onto columns, 0 nowhere.
        // Beyond the grid the first line after it is meant, so x 300 gives column 5 of four. In a
        // header the line across is 0, and the edge zone is wider: 74 is before column 2, 75 is
        // onto it.
        Numbers place_column_row;
    } cases[] = {
        {kBetweenOrOnto, kCell, {90, 36}, {4, 2, 2}},
        {kBetweenOrOnto, kCell, {63, 25}, {3, 2, 2}},
        {kBetweenOrOnto, kCell, {64, 28}, {4, 2, 2}},
        {kBetweenOrOnto, kBlock, {117, 36}, {3, 3, 2}},
        {kBetweenOrOnto, kCell, {90, 27}, {2, 2, 2}},
        {kBetweenOrOnto, kForeignDragAction | kRow, {90, 45}, {2, 2, 3}},
        {kBetween, kCell, {89, 36}, {3, 2, 2}},
        {kBetween, kCell, {90, 36}, {3, 3, 2}},
        {kOnto, kCell, {61, 25}, {4, 2, 2}},
        {kBetweenOrOnto, kRow | kCell, {90, 36}, {6, 2, 2}},
        {kBetweenOrOnto, kRow, {90, 45}, {5, 2, 3}},
        {kBetween, kRow, {90, 37}, {5, 2, 3}},
        {kBetween, kRow, {90, 118}, {5, 2, 5}},
        {kOnto, kRow, {90, 25}, {6, 2, 2}},
        {kBetween, kColumn, {230, 36}, {7, 5, 2}},
        {kOnto, kAdjacentRows | kAdjacentColumns, {61, 36}, {8, 2, 2}},
        {kBetweenOrOnto, 1, {90, 36}, {0, 0, 0}},
        // Beyond the grid.
        {kOnto, kCell, {300, 130}, {4, 5, 6}},
        {kBetween, kRow, {90, 200}, {5, 2, 6}},
        // The headers.
        {kBetweenOrOnto, kColumn, {74, -5}, {7, 2, 0}},
        {kBetweenOrOnto, kColumn, {75, -5}, {8, 2, 0}},
        {kBetweenOrOnto, kColumn, {106, -5}, {7, 3, 0}},
        {kBetween, kColumn, {300, -5}, {7, 5, 0}},
        {kOnto, kColumn, {300, -5}, {0, 0, 0}},
        {kBetweenOrOnto, kRow | kColumn, {-5, 36}, {6, 0, 2}},
        {kBetweenOrOnto, kRow, {-5, 200}, {5, 0, 6}},
        {kBetweenOrOnto, kCell, {-5, 36}, {0, 0, 0}},
    };
    for (const auto& each : cases) {
        window.Sheet().Settings().drop_mode = each.mode;
        const tsDropTarget target = FindDropTarget(window.Sheet(), window.InSheet(each.point), each.actions);
        EXPECT_EQ((Numbers{static_cast<int32_t>(target.place), target.cell.column, target.cell.row}),
                  each.place_column_row)
            << "case " << &each - cases;
        // A place of 0 is the one thing that makes a target refuse the drop.
        EXPECT_EQ(target.TakesDrop(), each.place_column_row[0] != 0);
    }

    window.Sheet().Settings().drop_mode = kBetweenOrOnto;
    // The point lies 3 before the right edge of B2, so the mark stands on the line between B2 and
    // C2. It is 4 wide with that line at x 120 in its middle, from 118 to 122, and as high as row
    // 2.
    EXPECT_EQ(FindDropTarget(window.Sheet(), window.InSheet({117, 36}), kCell).mark,
              VRect(window.InSheet({118, 24}), {4, kHeight}));
}

TEST_F(Dragging, OnlyTheChosenClicksAndSelectionsStartADrag) {
    const DragWindow window;
    tsSheetSettings& settings = window.Sheet().Settings();
    const auto starts = [&](VPoint point = {5, 5}) {
        int32_t count = 0;
        // Counts the drags and answers false, so that nothing is dropped and the sheet's contents
        // stay as they are for the next press.
        drags_.hand = [&](POINT) { return ++count < 0; };
        window.Press(point);
        return count == 1;
    };
    EXPECT_TRUE(starts());
    // The four columns end at x 240, so this press hits no cell that could be dragged.
    EXPECT_FALSE(starts({300, 5}));
    settings.drag_start_actions = click_kind::kWithAlt;
    EXPECT_FALSE(starts());

    settings.drag_start_actions = click_kind::kPlain;
    // A single cell also counts as a block, so it can be dragged where only blocks are allowed.
    // The reverse does not hold: four selected cells do not start a drag where only single cells
    // may.
    settings.drag_sources = kBlock;
    EXPECT_TRUE(starts());
    settings.drag_sources = kCell;
    window.Sheet().SetSelection({1, 1, 2, 2}, SelectionChange::kReplace, kChooseCell, RedrawMode::kNone);
    EXPECT_FALSE(starts());

    // The press before started no drag and so selected A1 alone, which makes a drag possible
    // again. This has to hold first, or the next check would pass for the wrong reason.
    ASSERT_TRUE(starts());
    // The spy leaves the record without the flags that allow dragging, which shows that the area's
    // own properties in the host count as well as the sheet's settings.
    const ServiceSpy not_draggable(Service::kGetAreaDropFlags, [](auto&) {});
    EXPECT_FALSE(starts());
}

// By default a plain click does both. What is typed next has to reach the clicked cell.
TEST_F(Dragging, AClickThatBecomesNoDragSelects) {
    const DragWindow window;
    const auto click = [&](VPoint point, devhost::Drags::Hand hand) {
        drags_.hand = std::move(hand);
        window.Press(point);
        return window.Sheet().GetCurrentCell();
    };
    // Lets go where the press was, without a single move, which makes the press an ordinary click.
    const auto release = [](POINT) { return true; };
    EXPECT_EQ(click({90, 36}, release), (tsCellPosition{2, 2}));
    // The pointer leaves C3 for B1 here, so this is a drag and the current cell stays B2, where
    // the first click put it.
    EXPECT_EQ(click({150, 60},
                    [&](POINT) {
                        return MoveTo(window.OnScreen({90, 12}));
                    }),
              (tsCellPosition{2, 2}));
    // Without the plain click among the allowed actions, a press that becomes no drag must not
    // select either.
    window.Sheet().Settings().allowed_actions &= ~click_kind::kPlain;
    EXPECT_EQ(click({150, 60}, release), (tsCellPosition{2, 2}));
}

TEST_F(Dragging, ADropOnAnotherSheetTellsItBothEnds) {
    const DragWindow source;
    const DragWindow target(L"Second", 600);
    // Filled from within the start method, because the source forgets its cell once the drag is
    // over: afterwards selectors 2 and 3 answer 0.
    Numbers while_dragging;
    RecordingMethod started(L"Started", [&] {
        while_dragging = source.Properties({2, 3, 4, 5, 6, 9});
        return Value();
    });
    RecordingMethod dropped(L"Dropped");
    source.Register(tsHostEvent::kDragStarted, started);
    target.Register(tsHostEvent::kDropped, dropped);
    // The grid has to grow before it can scroll. After scrolling by two columns and three rows C4
    // is at the top left, so a target that ignored the scrolling would report a wrong cell.
    target.Sheet().SetGridSize(40, 50);
    target.Sheet().ScrollPanes({2 * kWidth, 3 * kHeight}, kFirstPane, RedrawMode::kInvalidate);

    // The point is 20 into column 4 and 10 into row 5. Selectors 9 to 12 of the target answer 4,
    // 5, 20 and 10 for it.
    ASSERT_TRUE(Drag(source, target.OnScreen({3 * kWidth + 20, 4 * kHeight + 10})));
    const auto from = static_cast<int32_t>(source.Reference());
    const auto to = static_cast<int32_t>(target.Reference());
    EXPECT_EQ(started.TakeCalls(), (Calls{{from, 10, 0, 2, 3, 0}}));
    EXPECT_EQ(dropped.TakeCalls(), (Calls{{to, 11, 0, 4, 5, 0}}));
    // Selector 9 is still 0, as there is no cell to drop onto when the drag starts.
    EXPECT_EQ(while_dragging, (Numbers{2, 3, 7, 9, 7, 0}));
    EXPECT_EQ(source.Properties({2, 3}), (Numbers{0, 0}));
    EXPECT_EQ(target.Properties({1, 2, 3, 4, 5, 6}), (Numbers{from, 2, 3, 7, 9, kCell}));
    EXPECT_EQ(target.Properties({8, 9, 10, 11, 12, 13, 14}), (Numbers{to, 4, 5, 20, 10, 4, 4}));
    EXPECT_EQ(target.Properties({-1, 15}), (Numbers{-99, -99}));

    HostVariablePointer pointer = {};
    Value types = Value::TextArray({});
    EXPECT_EQ(target.GetHostData(259, &pointer, &types.Record()), kErrorNone);
    EXPECT_EQ(pointer.name.View(), "Sheet");
    ASSERT_EQ(types.Size(), 1);
    EXPECT_EQ(types.Items()[0].AsText(), L"org.tessera.dragged-cell");
    Value numbers = Value::RealArray({});
    // The types are texts, so an array of another kind is refused rather than converted.
    EXPECT_EQ(target.GetHostData(259, &pointer, &numbers.Record()), kErrorNotATextArray);
    target.GetHostData(260, &pointer);
    EXPECT_EQ(pointer.name.View(), "Second");
    source.GetHostData(260, &pointer);
    // Nothing was dropped on the source, so it has no name to give. The comparison goes over all
    // 42 bytes, so that leftovers in any field of the record would show.
    EXPECT_EQ((std::bit_cast<std::array<uint8_t, 42>>(pointer)), (std::array<uint8_t, 42>{}));

    VArrayString signatures;
    signatures.AppendText(L"stock");
    // A target with signatures takes a drag only if the source carries a matching one. The first
    // drag has none and is refused; the second passes once the source has the same text.
    target.PlugIn().SetSignatures(tsPlugIn::Signatures::kDrop, signatures);
    EXPECT_FALSE(Drag(source, target.OnScreen({200, 110})));
    source.PlugIn().SetSignatures(tsPlugIn::Signatures::kDrag, signatures);
    EXPECT_TRUE(Drag(source, target.OnScreen({200, 110})));
}

TEST_F(Dragging, HeadersTakeOnlyTheirLinesAndReportThem) {
    const DragWindow window;
    RecordingMethod dropped(L"Dropped");
    window.Register(tsHostEvent::kDropped, dropped);
    EXPECT_FALSE(Drag(window, window.OnScreen({90, -5})));
    // B3 lies in the selected column, so the same press now drags column 2 instead of a cell. A
    // column header takes that, a row header does not.
    window.Sheet().SelectLines(Axis::kColumns, 2, 1, SelectionChange::kReplace, kChooseCell,
                               RedrawMode::kNone);
    EXPECT_FALSE(Drag(window, window.OnScreen({-5, 36})));
    EXPECT_TRUE(Drag(window, window.OnScreen({300, -5})));
    // x 300 is beyond the last column, so the drop falls before column 5. Row 0 says that it was
    // in the header, and place 7 that it was between columns.
    EXPECT_EQ(window.Properties({9, 10, 14}), (Numbers{5, 0, 7}));

    // Welcome, but there is no column to fall onto.
    window.Sheet().Settings().drop_mode = tsDropMode::kOnto;
    EXPECT_TRUE(Drag(window, window.OnScreen({300, -5})));
    EXPECT_EQ(window.Properties({9}), Numbers{0});
    // The one call comes from the drop between columns. The drop that found no column told the
    // method nothing.
    EXPECT_EQ(dropped.TakeCalls().size(), 1u);
}

// The method moves the cell with two commands. After the first Undo both cells held the same text, and what
// had been written over was still missing.
TEST_F(Dragging, ADropIsUndoneAtOnce) {
    const DragWindow window;
    // B3 comes first and B2 second, so "|dragged" means that the text has moved.
    const auto shown = [&] {
        return window.Sheet().GetCellText({2, 3}).ToWide() + L"|" +
               window.Sheet().GetCellText({2, 2}).ToWide();
    };
    window.Write(2, 3, L"dragged");
    window.Write(2, 2, L"typed");
    ASSERT_TRUE(DragText(window, window));
    EXPECT_EQ(shown(), L"|dragged");
    window.Sheet().Notify(nullptr, command_id::kUndo);
    EXPECT_EQ(shown(), L"dragged|typed");
}

// An Undo reaches its own sheet only. A person who could take back the drop alone would have the text
// nowhere.
TEST_F(Dragging, WhatADropMovesToAnotherSheetIsUndoneInEach) {
    const DragWindow source;
    const DragWindow target(L"Second", 600);
    source.Write(2, 3, L"dragged");
    ASSERT_TRUE(DragText(source, target));
    EXPECT_EQ(source.Sheet().GetCellText({2, 3}).ToWide(), L"");
    // Each sheet keeps its own steps, so taking back the drop on the target leaves the source
    // empty until it is undone there too.
    for (const DragWindow* window : {&target, &source}) window->Sheet().Notify(nullptr, command_id::kUndo);
    EXPECT_EQ(target.Sheet().GetCellText({2, 2}).ToWide(), L"");
    EXPECT_EQ(source.Sheet().GetCellText({2, 3}).ToWide(), L"dragged");
}

TEST_F(Dragging, NoMarkStaysBehind) {
    const DragWindow window;
    // Draws at once, because the pixels are read without painting first and would otherwise lack
    // the selection. With column 1 selected, the press in A1 drags the whole column.
    window.Sheet().SelectLines(Axis::kColumns, 1, 1, SelectionChange::kReplace, kChooseCell,
                               RedrawMode::kNow);
    window.Sheet().Settings().drop_mode = tsDropMode::kOnto;
    std::vector<COLORREF> plain;
    drags_.hand = [&](POINT) {
        MoveTo(window.OnScreen({30, 60}));
        // Taken over the dragged column itself, where no mark is shown. All later comparisons use
        // this picture.
        plain = window.Pixels();
        for (const VPoint away : {VPoint{30, 60}, {300, -5}, {-5, 60}}) {
            MoveTo(window.OnScreen({150, 60}));
            // Stays on column 3. A mark that was drawn a second time for the same target could
            // wipe itself out, so it must still be visible after this move.
            MoveTo(window.OnScreen({151, 61}));
            EXPECT_NE(window.Pixels(), plain);
            MoveTo(window.OnScreen(away));
            EXPECT_EQ(window.Pixels(), plain) << away.x;
        }
        // Drops while the mark is shown, which tests that the end of the drag removes it too.
        return MoveTo(window.OnScreen({150, 60}));
    };
    window.Press({5, 5});
    // Empty would mean that no drag had started and that none of the checks in the hand had run.
    ASSERT_FALSE(plain.empty());
    EXPECT_EQ(window.Pixels(), plain);
}

TEST_F(Dragging, ShortDataNamesNoCell) {
    const DragWindow source;
    const DragWindow target(L"Second", 600);
    const RecordingMethod started(L"Started", [&] {
        // The data of a drag can be reached through its reference only while the drag runs, hence
        // from within the start method.
        devhost::Pasteboard& pasteboard = TestHost().Get<devhost::Pasteboards>().OfDrag(
            source.Sheet().Dragging().GetSource()->drag_reference);
        const std::wstring type = pasteboard.Types().at(0);
        const std::vector<uint8_t> data = *pasteboard.Get(type);
        EXPECT_EQ(data.size(), 32u);
        EXPECT_EQ(std::string(data.begin(), data.begin() + 4), "IDST");
        // One byte less than the 32 that describe the cell. The target must not read beyond the
        // end or take half of the data as a cell.
        pasteboard.Put(type, std::span(data).first(31));
        return Value();
    });
    source.Register(tsHostEvent::kDragStarted, started);
    ASSERT_TRUE(Drag(source, target.OnScreen({90, 36})));
    // Column and row answer -1 and the offset 0, but the drop still happens and its action is
    // still known.
    EXPECT_EQ(target.Properties({2, 3, 4, 6}), (Numbers{-1, -1, 0, kCell}));
}

TEST_F(Dragging, AMethodMayCloseTheAreaAtEitherEnd) {
    for (const tsHostEvent event : {tsHostEvent::kDragStarted, tsHostEvent::kDropped}) {
        const DragWindow window;
        // The area disappears while the drag code is still waiting for this method, so that code
        // must not touch the sheet once the method has returned.
        const RecordingMethod close(L"Close", [&] { return Value::Boolean(window.Area().Close(true)); });
        window.Register(event, close);
        Drag(window, window.OnScreen({90, 36}));
        EXPECT_EQ(window.Reference(), 0u);
    }
}

TEST_F(Dragging, WithTypedParametersTheHandleGrowsAndTheNameIsCut) {
    // Comes before the window, whose area has to be created while this setting is in force.
    const RestartedPlugIn typed({.has_typed_parameters = true});
    const DragWindow window;
    ASSERT_TRUE(Drag(window, window.OnScreen({90, 36})));
    HostValue value(HostKind::kLong);
    EXPECT_EQ(window.GetHostData(260, &value), kErrorBadArgumentData);

    // Makes the host report a name of 200 letters, far more than a variable pointer can hold.
    const ServiceSpy long_name(Service::kCheckVariableName,
                               [](auto& record) { record.name.Assign(std::string(200, 'n')); });
    const mac::OwnedHandle handle(mac::NewHandle(3));
    value.kind = HostKind::kPointer;
    value.pointer = handle.get();
    EXPECT_EQ(window.GetHostData(260, &value), kErrorNone);
    // Two bytes of 1, then the length 39, which is 47 in octal, then 39 letters. The handle was
    // created with 3 bytes and ends with 42.
    EXPECT_EQ(std::string(*handle.get(), mac::GetHandleSize(handle.get())), "\1\1\47" + std::string(39, 'n'));
}

TEST_F(Dragging, AnOlderHostMayAskButNotTrackOrDrop) {
    const RestartedPlugIn old({.version = 1791});
    const DragWindow window;
    // The drag is still welcomed when the host asks, but no destination is recorded, so nothing is
    // dropped.
    EXPECT_TRUE(Drag(window, window.OnScreen({90, 36})));
    EXPECT_FALSE(window.Sheet().Dragging().GetDestination());
}

TEST_F(Dragging, TheMouseDropsAndEscapeCancels) {
    DragWindow window;
    RecordingMethod dropped(L"Dropped");
    window.Register(tsHostEvent::kDropped, dropped);
    // No hand is set in this test, so the service follows the pointer and keys that the driver
    // sends.
    const auto drag = [&](VPoint from) {
        return PointerDriver().MoveTo(window.OnScreen(from)).Press().MoveTo(window.OnScreen({150, 60}));
    };
    // Escape comes before the button is released, so the release no longer drops anything.
    drag({30, 12}).Type(VK_ESCAPE).Release().Run([&] { window.Pump(); });
    EXPECT_TRUE(dropped.TakeCalls().empty());
    drag({90, 12}).Release().Run([&] { window.Pump(); });
    window.Settle();
    EXPECT_EQ(dropped.TakeCalls(), (Calls{{static_cast<int32_t>(window.Reference()), 11, 0, 3, 3, 0}}));
}

TEST(UserCommands, TakeTheirNumberFromTheAreasRoutines) {
    const OffScreenArea area;
    VUserCommandList& commands = area->UserCommands();
    commands.Add({9000, "first"});
    commands.Add({9001, "other"});
    commands.Add({9000, "again"});
    // Adding a number again replaces the earlier entry, and the new one moves to the end.
    EXPECT_EQ(commands.GetCommands().size(), 2u);
    EXPECT_EQ(area->FindUserCommand(9000), &commands.GetCommands().back());

    RecordingMethod method(L"Instead");
    area.Sheet().HostHooks().commands.Set(area_command::kShowMenuBar, method.Name());
    commands.Add({area_command::kShowMenuBar, "mine"});
    // The user's own command wins over both the built-in one and the method that is set for its
    // number.
    EXPECT_FALSE(area->Notify(nullptr, area_command::kShowMenuBar));
    EXPECT_TRUE(method.TakeCalls().empty());
}

}  // namespace
