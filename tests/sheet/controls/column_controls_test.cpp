/*
 * Drives the controls of a linked column with clicks, keys and pointer moves, and checks what they
 * store, draw and offer. The fixture puts an array into a variable of the test host, attaches it
 * to column 1 and gives that column a control; clicks then go through the sheet's input part, and
 * the results are read back from its cells. Menus are worked through the shown window with a chain
 * of pointer steps, or as bare objects over which the mouse is tracked.
 */
#include "devhost/services/alerts.h"
#include "devhost/services/variables.h"
#include "host/plugin_strings.h"
#include "sheet/controls/column_buttons.h"
#include "sheet/controls/column_popups.h"
#include "sheet/controls/date_menu.h"
#include "sheet/controls/time_menu.h"
#include "sheet/input/input_fixture.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "support/canvas.h"
#include "support/pointer_driver.h"
#include "support/test_host.h"

namespace {

using devhost::Value;

class ColumnControls : public InputTest {
protected:
    // The variables belong to the test host and not to the fixture, so they are cleared here,
    // before the base class goes.
    ~ColumnControls() override { variables_.Clear(); }

    void Link(Value array, std::shared_ptr<tsColumnControl> control) {
        variables_.Set(L"values", std::move(array));
        sheet_.Links().AttachColumns(1, 0,
                                     MakeArrayColumns(sheet_, 1, std::array{VText(L"values")}, std::nullopt));
        sheet_.Links().GetColumn(1)->SetColumnControl(std::move(control));
    }
    VRect RectOf(int32_t row) { return sheet_.GetCellRect({1, row}, Zoom::kZoomed); }
    /// Answers the row's value afterwards.
    bool Click(int32_t row, int32_t x) {
        VClic click(x, RectOf(row).top + 5);
        Part().DispatchClick(click);
        return sheet_.GetCellValueCopy({1, row})->GetBoolean();
    }
    void Draw(int32_t row, Canvas& canvas) {
        const tsCellStyle style = sheet_.GetCellStyle({1, row});
        sheet_.GetContent({1, row})->Draw({sheet_, canvas, {1, row}, style, {0, 0, 200, 20}});
    }
    /// Opens the menu of the first row, and moves into it.
    PointerDriver IntoMenu(VPoint step) {
        window_.Show();
        window_.Settle();
        PointerDriver driver;
        // The arrow is at the right end of the cell and is found by the width, so a test that
        // resizes the column does that first. The caller adds its own steps to the chain and then
        // calls Run.
        driver.MoveTo(Part(), {RectOf(1).width - 10, RectOf(1).height / 2}).Click().Wait(300);
        driver.MoveBy(step.x, step.y).MoveBy(1, 1).Wait(200);
        return driver;
    }

    devhost::Variables& variables_ = TestHost().Get<devhost::Variables>();
};

TEST_F(ColumnControls, TheFirstClickOnlyPressesAndALockedCellStays) {
    Link(Value::Array(HostKind::kBooleanArray, {Value::Boolean(false), Value::Boolean(false)}),
         std::make_shared<tsColumnCheckBox>());
    // Row 1 starts false. The first click only goes to the cell and the second sets it. After a
    // click in row 2, the next one in row 1 is a first one again, so the value stays true.
    sheet_.Settings().edit_start_actions = click_kind::kPlain;
    EXPECT_FALSE(Click(1, 5));
    EXPECT_TRUE(Click(1, 5));
    EXPECT_FALSE(Click(2, 5));
    EXPECT_TRUE(Click(1, 5));

    // The left end of the radio buttons is true and the right end false. The first click after the
    // controls are exchanged changes nothing, although it is on the right; the third gives false.
    sheet_.Links().GetColumn(1)->SetColumnControl(std::make_shared<tsColumnRadioButton>());
    const int32_t right = RectOf(1).width - 5;
    EXPECT_TRUE(Click(1, right));
    EXPECT_TRUE(Click(1, 5));
    EXPECT_FALSE(Click(1, right));

    tsCellStyle locked;
    locked.locked = tsFlag::kOn;
    sheet_.ApplyStyle(Block(L"A1:A2"), locked);
    EXPECT_FALSE(Click(1, 5));
}

TEST_F(ColumnControls, ADoubleClickWorksAButtonAndAClickSelects) {
    Link(Value::Array(HostKind::kBooleanArray, {Value::Boolean(false), Value::Boolean(false)}),
         std::make_shared<tsColumnCheckBox>());
    sheet_.Settings().edit_start_actions = click_kind::kDouble;
    EXPECT_FALSE(Click(2, 5));
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A2"));
    const auto double_click = [&] {
        VClic click(5, RectOf(2).top + 5, {.click_count = 2});
        Part().DispatchClick(click);
    };
    // The first of the two only presses. If both had flipped the value, it would be false again.
    double_click();
    double_click();
    EXPECT_TRUE(sheet_.GetCellValueCopy(At(L"A2"))->GetBoolean());

    sheet_.Links().GetColumn(1)->SetColumnControl(std::make_shared<tsColumnDatePopup>());
    EXPECT_FALSE(sheet_.IsEditing());
    double_click();
    EXPECT_TRUE(sheet_.IsEditing());
}

TEST_F(ColumnControls, ButtonsShowTheWordsOfTheFormatAndTheColumnFitsThem) {
    Link(Value::Array(HostKind::kBooleanArray, {Value::Boolean(true), Value::Boolean(false)}), nullptr);
    const auto width = [&] { return sheet_.GetDefaultColumnWidth(1, 1, kEndOfSheet); };
    const auto end_of_text = [&](int32_t row) {
        Canvas canvas(200, 20);
        Draw(row, canvas);
        return canvas.Ink().Right();
    };
    sheet_.ApplyStyle(Block(L"A1:A2"),
                      {.formats = {.boolean = sheet_.Styles().custom_formats.GetOrAdd(L"in the stock;no")}});
    const int32_t plain = width();
    sheet_.Links().GetColumn(1)->SetColumnControl(std::make_shared<tsColumnCheckBox>());
    const int32_t with_box = width();
    EXPECT_GT(with_box, plain);
    // A check box has only the word of its own value beside it: row 1 is true and shows the longer
    // one.
    EXPECT_GT(end_of_text(1), end_of_text(2) + 20);
    sheet_.Links().GetColumn(1)->SetColumnControl(std::make_shared<tsColumnRadioButton>());
    // Radio buttons show both words, so the column widens again and both rows end at the same
    // place, whatever their value.
    EXPECT_GT(width(), with_box);
    EXPECT_GT(end_of_text(1), 100);
    EXPECT_EQ(end_of_text(1), end_of_text(2));
}

TEST_F(ColumnControls, TheTextHasTheColourOfItsSign) {
    Link(Value::RealArray({-5, 5}), std::make_shared<tsColumnDatePopup>());
    for (const int32_t row : {1, 2}) {
        Canvas canvas(200, 20);
        Draw(row, canvas);
        EXPECT_EQ(canvas.Count(kRedRGB) > 0, row == 1);
    }
}

TEST_F(ColumnControls, ATextIsChosenFromTheMenu) {
    Value texts = Value::TextArray({L"first", L"second"});
    Link(Value::TextArray({L"old"}), std::make_shared<tsColumnTextPopup>(texts.Record()));
    IntoMenu({0, 0}).Type(VK_UP).Type(VK_RETURN).Run([&] { window_.Pump(); });
    EXPECT_EQ(Shown(L"A1"), L"second");
}

TEST_F(ColumnControls, AChoiceDoesNotGoIntoAnElementThatHasComeThereSince) {
    /// While its menu is open, a program sorts the list.
    class SlowPopup final : public tsColumnPopup {
        // Behaves like a menu that is open while both arrays are replaced in a new order, and only
        // then gives its choice back.
        std::unique_ptr<VValue> Choose(tsTessera&, const VValue*, VPoint) const override {
            devhost::Variables& variables = TestHost().Get<devhost::Variables>();
            variables.Set(L"values", Value::TextArray({L"b", L"a"}));
            variables.Set(L"names", Value::TextArray({L"two", L"one"}));
            return std::make_unique<VText>(L"chosen");
        }
    };
    variables_.Set(L"names", Value::TextArray({L"one", L"two"}));
    Link(Value::TextArray({L"a", L"b"}), std::make_shared<SlowPopup>());
    sheet_.Links().AttachColumns(1, 0,
                                 MakeArrayColumns(sheet_, 2, std::array{VText(L"names")}, std::nullopt));
    TestHost().Get<devhost::Alerts>().TakeShown();
    VClic click(RectOf(1).width - 10, RectOf(1).top + RectOf(1).height / 2);
    Part().DispatchClick(click);
    // The sorted list reads b, a. Had the choice gone into the row where the menu was opened, this
    // would be "chosena" and the element b would be lost.
    EXPECT_EQ(sheet_.GetCellText({1, 1}).ToWide() + sheet_.GetCellText({1, 2}).ToWide(), L"ba");
    EXPECT_EQ(TestHost().Get<devhost::Alerts>().TakeShown(),
              std::vector{MessageText(tsMessage::kRecordsHaveMoved)});
}

TEST_F(ColumnControls, EscapeLeavesTheDateAndAClickStoresIt) {
    constexpr DateRecord kDate{15, 6, 2010};
    Link(Value::Array(HostKind::kDateArray, {Value::Date(kDate)}), std::make_shared<tsColumnDatePopup>());
    sheet_.ResizeLine(Axis::kColumns, 1, 400);
    const VPoint to_years{-5, 40};
    IntoMenu(to_years).Type(VK_ESCAPE).Run([&] { window_.Pump(); });
    EXPECT_EQ(sheet_.GetCellValueCopy({1, 1})->GetDate(), kDate);
    // A fresh control, since a menu that closes under a pointer on the arrow costs the next click.
    sheet_.Links().GetColumn(1)->SetColumnControl(std::make_shared<tsColumnDatePopup>());
    IntoMenu(to_years).Click().Run([&] { window_.Pump(); });
    EXPECT_LT(sheet_.GetCellValueCopy({1, 1})->GetDate().year, kDate.year);
}

TEST_F(ColumnControls, ATimeIsChosenFromTheMenu) {
    Link(Value::Array(HostKind::kTimeArray, {Value::Time(3600)}), std::make_shared<tsColumnTimePopup>());
    IntoMenu({-5, 40}).Click().Run([&] { window_.Pump(); });
    EXPECT_NE(sheet_.GetCellValueCopy({1, 1})->GetHour(), 3600);
}

// Checks that a point 2 pixels inside the item is reported as that item. The menu remembers what
// the mouse was over, so calls in a row build up one choice, such as a month and then a year.
void Hover(VMenu& menu, MenuItemNumber item) {
    Canvas canvas(400, 300);
    const VExtent size = menu.GetMenuSize(canvas);
    EXPECT_EQ(menu.TrackMouse(canvas, size, menu.GetItemRect(item).Position() + VPoint{2, 2}, 0), item);
}

TEST_F(ColumnControls, TheCalendarKeepsToValidDates) {
    tsDateMenu menu(&sheet_, {31, 3, 2024});
    EXPECT_FALSE(menu.GetChosenDate());
    Hover(menu, tsDateMenu::kFirstMonthItem + 1);
    EXPECT_EQ(menu.GetChosenDate(), (DateRecord{29, 2, 2024}));
    // The arrow scrolls the years, so that the first one is 2019. February stays chosen from
    // before, but has only 28 days then.
    Hover(menu, tsDateMenu::kUpArrow);
    Hover(menu, tsDateMenu::kFirstYearItem);
    EXPECT_EQ(menu.GetChosenDate(), (DateRecord{28, 2, 2019}));

    tsDateMenu last(&sheet_, {1, 1, INT16_MAX});
    Hover(last, tsDateMenu::kDownArrow);
    // The tenth year is still 32767, the largest number an int16_t holds: the list does not scroll
    // past it.
    Hover(last, tsDateMenu::kFirstYearItem + 9);
    EXPECT_EQ(last.GetChosenDate(), (DateRecord{1, 1, INT16_MAX}));
}

TEST_F(ColumnControls, TheTimeMenuKeepsWithinTheDay) {
    // 30 hours are more than a day has, so the menu starts from hour 23. Item 26 is minute 5,
    // which makes 23:05; item 5 then sets hour 4.
    tsTimeMenu menu(&sheet_, 30 * 3600);
    EXPECT_FALSE(menu.GetChosenTime());
    Hover(menu, 26);
    EXPECT_EQ(menu.GetChosenTime(), 23 * 3600 + 5 * 60);
    Hover(menu, 5);

    Canvas canvas(400, 300);
    const VExtent size = menu.GetMenuSize(canvas);
    // The far corner still counts as the last item, which sets minute 55. A point left of the menu
    // gives 0 and leaves the choice at 4:55.
    EXPECT_EQ(menu.TrackMouse(canvas, size, {size.width, size.height}, 0), 36);
    EXPECT_EQ(menu.TrackMouse(canvas, size, {-1, 0}, 0), 0);
    EXPECT_EQ(menu.GetChosenTime(), 4 * 3600 + 55 * 60);
}

}  // namespace
