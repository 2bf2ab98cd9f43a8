/*
 * Checks how pictures on a sheet are placed, drawn, stored, selected, dragged, pasted and undone.
 * Most tests take the fixture's sheet, put red pictures in its list, act through the list, the
 * sheet or its undo manager, and then compare settings, counts or canvas pixels. The list numbers
 * pictures from 1 and gives references to them, so a test that holds one sees what edits and undo
 * do to it. Writing to a picture's settings directly leaves no undo record and plays the part of a
 * program, while moving or deleting the selected pictures records a step.
 */
#include "devhost/services/pictures.h"
#include "devhost/services/variables.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/painter/picture_recorder.h"
#include "graphics/pictures/emf_data.h"
#include "host/engine/engine.h"
#include "host/engine/engine_object.h"
#include "host/engine/incoming_call.h"
#include "host/system/system.h"
#include "model/allowed_names.h"
#include "sheet/editing/clipboard.h"
#include "sheet/editing/convert_to_values.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/pictures/picture_draggers.h"
#include "sheet/pictures/picture_handles.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/pictures/undo_pictures.h"
#include "sheet/undo/undo_manager.h"
#include "support/pointer_driver.h"
#include "support/shown_sheet.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "values/streams/handle_stream.h"
#include "views/grid/a1_notation.h"

namespace {

using enum tsHandlePlace;

// The recording is 40 by 20 and red all over, while Add shows it at 100 by 50. The two sizes tell
// stretched drawing from drawing at the natural size, and a count of red pixels tells how much of
// it got through a clip.
std::unique_ptr<VImageData> RedPicture() {
    VPictureRecorder recorder(nullptr, {0, 0, 40, 20}, true);
    recorder.SetFillColorRGB(kRedRGB);
    recorder.PaintRect({0, 0, 40, 20});
    return recorder.GetPictureData();
}

class Pictures : public testing::Test {
protected:
    /// 100 by 50 pixels.
    tsPicture& Add(std::wstring_view anchor) {
        // AddPictureFromData returns the number that GetPicture takes. The reference is to the
        // list's own picture and not to a copy, so the size set below is the one the sheet draws
        // with.
        tsPicture& picture = *List().GetPicture(List().AddPictureFromData(At(anchor), RedPicture()));
        picture.Settings().size = {100, 50};
        return picture;
    }
    tsPictureList& List() const { return sheet_->Pictures(); }
    VRect RectOf(const tsPicture& picture) const { return picture.GetRect(*sheet_, Zoom::kZoomed); }

    ShownSheet sheet_;
};

TEST(PictureHandles, ShortSidesHaveNoneInTheMiddle) {
    // A side of 24 pixels has no middle handle and one of 25 has. The other points give a handle's
    // reach: 4 pixels inwards is a hit and 5 is not, and (28, 21) is 4 to the right of the right
    // edge and 4 above the bottom one.
    EXPECT_EQ(FindHandle({0, 0, 24, 25}, {12, 0}), std::nullopt);
    EXPECT_EQ(FindHandle({0, 0, 24, 25}, {4, 12}), tsPictureHandle({kStart, kMiddle}));
    EXPECT_EQ(FindHandle({0, 0, 24, 25}, {5, 12}), std::nullopt);
    EXPECT_EQ(FindHandle({0, 0, 24, 25}, {28, 21}), kBottomRightHandle);
}

TEST(PictureHandles, ResizeFreelyOrInProportion) {
    // Each case drags one handle of a rectangle of 100 by 50 to a point. A handle in the middle of
    // a side ignores the other coordinate, such as the 9 in the second case. In proportion, a
    // corner takes the larger factor: (200, 60) gives 2 and 1.2, hence 200 by 100. The edge or
    // corner opposite the handle stays where it is, so the fourth case grows to the left as far as
    // -100. The last case goes through the opposite edge, and the rectangle turns over instead of
    // getting a negative width.
    const struct {
        tsPictureHandle handle;
        VPoint point;
        VRect free;
        VRect proportional;
    } cases[] = {
        {{kMiddle, kEnd}, {0, 75}, {0, 0, 100, 75}, {0, 0, 150, 75}},
        {{kStart, kMiddle}, {50, 9}, {50, 0, 50, 50}, {50, 0, 50, 25}},
        {{kEnd, kEnd}, {200, 60}, {0, 0, 200, 60}, {0, 0, 200, 100}},
        {{kStart, kStart}, {0, -50}, {0, -50, 100, 100}, {-100, -50, 200, 100}},
        {{kEnd, kMiddle}, {-20, 0}, {-20, 0, 20, 50}, {-20, 0, 20, 10}},
    };
    for (const auto& [handle, point, free, proportional] : cases) {
        EXPECT_EQ(ResizeByHandle({0, 0, 100, 50}, handle, point, tsProportions::kFree), free);
        EXPECT_EQ(ResizeByHandle({0, 0, 100, 50}, handle, point, tsProportions::kKept), proportional);
    }
    // An empty rectangle has no proportions to keep and would lead to a division by zero, so it is
    // resized freely.
    EXPECT_EQ(ResizeByHandle({}, kBottomRightHandle, {8, 9}, tsProportions::kKept), VRect(0, 0, 8, 9));
}

TEST_F(Pictures, StayInTheGridAndFollowItsLines) {
    sheet_->SetColumnCount(6);
    tsPicture& picture = Add(L"C3");
    // Two columns come in before column 2, so C becomes E and the grid grows from 6 columns to 8.
    // The content reaches row 5 because 50 pixels from the top of row 3 end there, although no
    // cell holds anything.
    sheet_->InsertLines(Axis::kColumns, 2, 2, AdjustSelection::kYes);
    EXPECT_EQ(picture.Settings().anchor, At(L"E3"));
    EXPECT_EQ(sheet_->GetContentExtent(), At(L"E5"));
    // The anchor's row 3 is itself among the deleted ones. The picture stays and takes the line
    // that has moved up into the gap, which is row 2.
    sheet_->DeleteLines(Axis::kRows, 2, 5, AdjustSelection::kYes);
    EXPECT_EQ(picture.Settings().anchor, At(L"E2"));
    sheet_->DeleteLines(Axis::kRows, 1, 1, AdjustSelection::kYes);
    EXPECT_EQ(picture.Settings().anchor, At(L"E1"));

    // The move goes far past the top right corner and is held back so that 10 pixels of the
    // picture stay in the grid: H is the last of 8 columns, and a height of 50 leaves an offset of
    // -40. At a zoom of 33 one pixel of the window is about three of the sheet, hence the
    // tolerance. The size must come through without rounding.
    sheet_->SetZoom(33);
    List().SelectAll();
    List().MoveSelected({5000, -5000});
    EXPECT_EQ(picture.Settings().anchor, At(L"H1"));
    EXPECT_EQ(picture.Settings().offset.horizontal, kStandardColumnWidth - 10);
    EXPECT_NEAR(picture.Settings().offset.vertical, -40, 2);
    EXPECT_EQ(picture.Settings().size, PerAxis<double>({100, 50}));
}

TEST_F(Pictures, StayWhenTheirLinesGoAndReturnWithThem) {
    sheet_->SetRowCount(10);
    const StHostCall call;
    tsPicture& picture = Add(L"B5");
    // A reference to the live anchor, so that the checks below see each undo and redo without
    // asking again.
    const int32_t& row = picture.Settings().anchor.row;
    const struct {
        int32_t first;
        int32_t count;
        int32_t row_without;
    } deletions[] = {{4, 3, 4}, {4, 7, 3}, {1, 10, 1}};
    for (const auto& [first, count, row_without] : deletions) {
        SCOPED_TRACE(first);
        DeleteLinesAsEdit(*sheet_, {Axis::kRows, first, count});
        EXPECT_EQ(row, row_without);
        // The second turn shows that undoing and redoing leave a record that works as well as the
        // first time.
        for (int turn = 0; turn < 2; ++turn) {
            sheet_->UndoMgr().Undo();
            EXPECT_EQ(row, 5);
            sheet_->UndoMgr().Redo();
            EXPECT_EQ(row, row_without);
        }
        sheet_->UndoMgr().Undo();
    }

    // The deletion puts the anchor at row 4, and row 2 is then set without a record. Undo restores
    // the old row only where the anchor is still the one that the deletion left.
    DeleteLinesAsEdit(*sheet_, {Axis::kRows, 4, 3});
    picture.Settings().anchor.row = 2;
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(row, 2) << "it has been moved";

    // Row 5 is one of the inserted rows 4 to 6, so undoing the insertion takes the picture's own
    // line away. Redo has to bring the picture back to that line along with it.
    InsertLinesAsEdit(*sheet_, {Axis::kRows, 4, 3}, AdjustSelection::kYes);
    picture.Settings().anchor.row = 5;
    sheet_->UndoMgr().Undo();
    sheet_->UndoMgr().Redo();
    EXPECT_EQ(row, 5);
}

TEST_F(Pictures, AreStoredAndDamageIsRefused) {
    tsPictureSettings& settings = Add(L"B7").Settings();
    // The values differ from the defaults that a reader might fall back on, and the offset is
    // negative across, so a sign or a field lost on the way would show.
    settings = {At(L"B7"), {-4, 9}, {100, 50}, 3, true, false, true};
    // A picture without data has to keep its place in the stream. If it were left out, the count
    // below would be 1.
    List().AddPictureFromData(At(L"A1"), nullptr);
    VOwnedHandle stored;
    VHandleStream stream(stored);
    stream.OpenWriting();
    List().WriteToStream(stream);
    stream.CloseWriting();
    // Adopt replaces the list's pictures, so the count after reading is 2 and not 4. ReadPictures
    // runs before Adopt is entered: if it throws, the list keeps what it has.
    const auto read = [&] {
        VHandleStream source(stored);
        source.OpenReading();
        List().Adopt(ReadPictures(source));
        List().RefreshFromSources();
    };

    read();
    ASSERT_EQ(List().GetCount(), 2);
    const tsPictureSettings& back = List().GetPicture(1)->Settings();
    EXPECT_EQ(back.anchor, At(L"B7"));
    EXPECT_EQ(back.offset, PerAxis<double>({-4, 9}));
    EXPECT_EQ(back.size, PerAxis<double>({100, 50}));
    EXPECT_TRUE(back.display_mode == 3 && back.behind_cells && !back.locked && back.keep_size);
    EXPECT_NEAR(List().GetPicture(1)->GetNaturalSize().width, 40, 1);
    EXPECT_EQ(List().GetPicture(2)->GetPictureData(), nullptr);

    // The same handle is written anew with two numbers and nothing after them. Reading has to end
    // in a language error, whatever the large number makes it expect.
    stream.OpenWriting();
    stream.PutWord(1);
    stream.PutLong(1'000'000);
    stream.CloseWriting();
    EXPECT_THROW(read(), tsLanguageError);
}

TEST_F(Pictures, LieBehindOrInFrontOfTheCellsOrShowAsPlaceholders) {
    tsPicture& picture = Add(L"B2");
    sheet_->ApplyStyle(Block(L"B2"), {.back_color = tsColorPair::Both(kBlueRGB)});
    const VRect rect = RectOf(picture);
    Canvas canvas(400, 200);
    // Draws the whole content again for each question, so a changed setting shows at once. The
    // coordinates count from the picture's top left corner.
    const auto drawn_at = [&](int32_t x, int32_t y) {
        sheet_.View().DrawContent(canvas, nullptr);
        return canvas.At(rect.left + x, rect.top + y);
    };
    // The picture covers B2 and the rows below it. A height of 5 is still within the blue cell,
    // and 28 is below it, where the cells have no colour of their own and let a picture behind
    // them show.
    EXPECT_EQ(drawn_at(80, 5), kRedRGB);
    picture.Settings().behind_cells = true;
    EXPECT_EQ(drawn_at(80, 5), kBlueRGB);
    EXPECT_EQ(drawn_at(80, 28), kRedRGB);
    // In this mode the picture is not stretched. At 40 by 20 in the middle of 100 by 50 it covers
    // 30 to 70 across and 15 to 35 down, so x = 50 meets it and x = 80 does not.
    picture.Settings().display_mode = 2;
    EXPECT_EQ(drawn_at(80, 28), kWhiteRGB);
    EXPECT_EQ(drawn_at(50, 28), kRedRGB);
    // Only an outline is left: its left edge is black, and no pixel of the picture itself may be
    // drawn.
    sheet_->Settings().pictures_shown = false;
    EXPECT_EQ(drawn_at(0, 28), kBlackRGB);
    EXPECT_EQ(canvas.Count(kRedRGB), 0);
}

TEST_F(Pictures, OneThatSetsItsOwnClipStaysWithinThePanes) {
    VPictureRecorder recorder(nullptr, {0, 0, 40, 20}, true);
    { const StClip clip(recorder, VRect(0, 0, 1, 1)); }
    recorder.SetFillColorRGB(kRedRGB);
    recorder.PaintRect({0, 0, 40, 20});
    const tsPicture& picture =
        *List().GetPicture(List().AddPictureFromData(At(L"A1"), recorder.GetPictureData()));
    Canvas canvas(100, 100);
    const StClip pane(canvas, VRect(0, 0, 10, 10));
    picture.Draw(*sheet_, canvas, Zoom::kZoomed);
    EXPECT_EQ(canvas.Count(kRedRGB), 10 * 10);
}

TEST_F(Pictures, OneThatIsACellsValueStaysWithinTheCell) {
    // Without this the row might grow to the height of the picture, and there would be nothing to
    // cut off.
    sheet_->LineOptions(Axis::kRows).auto_fit = false;
    sheet_->ResizeLine(Axis::kColumns, 2, 21);
    sheet_->ResizeLine(Axis::kRows, 2, 11);
    sheet_->SetCellValue(At(L"B2"), RedPicture());
    Canvas canvas(400, 200);
    sheet_.View().DrawContent(canvas, nullptr);
    // The cell is 21 by 11 and the picture 40 by 20. The two bounds leave open whether the last
    // pixel of the cell each way belongs to a grid line.
    EXPECT_GE(canvas.Count(kRedRGB), 20 * 10);
    EXPECT_LE(canvas.Count(kRedRGB), 21 * 11);
}

TEST_F(Pictures, OneWithASourceFollowsItUntilItIsConverted) {
    auto& variables = TestHost().Get<devhost::Variables>();
    // The source gives a number at first, which is no picture, so there is no data to show.
    variables.Set(L"logo", devhost::Value::Long(0));
    const tsPicture& picture =
        *List().GetPicture(List().AddPicture(At(L"B2"), std::make_unique<VEngineObject>(L"logo")));
    EXPECT_EQ(picture.GetPictureData(), nullptr);

    const std::vector<uint8_t> bytes(64, 1);
    variables.Set(L"logo", devhost::Value::Picture(TestHost().Get<devhost::Pictures>().New(bytes)));
    sheet_->Recalculate(tsRecalculation::kAll);
    EXPECT_NE(picture.GetPictureData(), nullptr);

    // Converting drops the source and keeps the data of the moment. Clearing the variables then
    // changes nothing. After undo the source is back, and as its variable is gone, the
    // recalculation leaves no picture.
    ConvertToValues(*sheet_);
    variables.Clear();
    sheet_->Recalculate(tsRecalculation::kAll);
    EXPECT_NE(picture.GetPictureData(), nullptr);

    sheet_->UndoMgr().Undo();
    sheet_->Recalculate(tsRecalculation::kAll);
    EXPECT_EQ(picture.GetPictureData(), nullptr) << "it follows its source again";
}

TEST_F(Pictures, AMethodMayRemoveThePictureThatItIsAskedFor) {
    // Deletes the picture whose source is being asked, and only when both are in the list, so the
    // calls made while they are added do no harm.
    RecordingMethod first(L"First", [this] {
        if (List().GetCount() == 2) List().DeletePicture(1);
        return devhost::Value::Long(0);
    });
    RecordingMethod second(L"Second", [] { return devhost::Value::Long(0); });
    for (const wchar_t* method : {L"First", L"Second"})
        List().AddPicture(At(L"A1"), std::make_unique<VEngineObject>(method));
    // Adding a picture already asks its source, so those calls are dropped before the refresh is
    // counted.
    second.TakeCalls();
    List().RefreshFromSources();
    EXPECT_EQ(List().GetCount(), 1);
    // After the deletion the second picture has number 1. A loop that simply counted on would pass
    // over it, and one that started again would ask it twice.
    EXPECT_EQ(second.TakeCalls().size(), 1u);
}

TEST_F(Pictures, ARestrictedSheetRunsADocumentsExpressionOnlyIfItIsAllowed) {
    RecordingMethod method(L"Logo", [] { return devhost::Value::Long(0); });
    tsAllowedNames& allowed = sheet_->AllowedNames();
    allowed.SetRestriction(true);
    List().AddPicture(At(L"A1"), std::make_unique<VEngineObject>(L"Logo"));
    List().RefreshFromSources();
    // One call comes from adding the picture and one from the refresh. The restriction does not
    // stop an expression that a program sets itself.
    EXPECT_EQ(method.TakeCalls().size(), 2u);

    VOwnedHandle stored;
    VHandleStream stream(stored);
    stream.OpenWriting();
    List().WriteToStream(stream);
    stream.CloseWriting();
    // The same stored picture is read twice. In the first turn its method is not allowed and is
    // not called. It is allowed at the end of that turn, so the second refresh calls it once.
    for (const size_t calls : {0, 1}) {
        VHandleStream source(stored);
        source.OpenReading();
        List().Adopt(ReadPictures(source));
        List().RefreshFromSources();
        EXPECT_EQ(method.TakeCalls().size(), calls);
        allowed.methods = std::vector{gEngine->FindMethodByName(L"Logo")};
    }
}

// The host runs a whole expression, and finds a method before the variable of its name.
TEST_F(Pictures, ARestrictedSheetRunsNoMoreThanItHasJudged) {
    RecordingMethod method(L"Logo", [] { return devhost::Value::Long(0); });
    tsAllowedNames& allowed = sheet_->AllowedNames();
    allowed.SetRestriction(true);
    allowed.variables = {VText(L"Logo")};
    for (const std::wstring& expression :
         {std::wstring(260, L'0') + L"+Logo", std::wstring(L"1\0+Logo", 7), std::wstring(L"Logo")}) {
        const tsPicture picture(At(L"A1"), std::make_unique<VEngineObject>(expression), tsAsker::kPerson,
                                allowed);
        EXPECT_TRUE(method.TakeCalls().empty()) << expression.size();
    }
    EXPECT_FALSE(allowed.AllowsVariable(tsAsker::kPerson, L"\uFF2Cogo")) << "another variable: a wide L";
}

TEST_F(Pictures, ClicksSelectThemUnlessLocked) {
    tsPicture& first = Add(L"B2");
    tsPicture& second = Add(L"D2");
    const auto click = [&](VPoint point, bool shift) {
        return List().Click(sheet_.View(), VClic(point.x, point.y, {.keys = {.shift = shift}}));
    };
    const VPoint inside{20, 20};
    sheet_->SetModified(false);
    // The system counts a press since it was last asked, which may be an earlier test's, and drags the
    // picture.
    static_cast<void>(VSystem::IsMouseDown());
    // A click without Shift selects the picture alone and takes the selection and the current cell
    // away from the cells, yet does not count as a change to the document. With Shift, the second
    // joins the first.
    EXPECT_TRUE(click(RectOf(first).Position() + inside, false));
    EXPECT_FALSE(sheet_->HasSelection() || sheet_->HasCurrentCell() || sheet_->IsModified());
    EXPECT_TRUE(click(RectOf(second).Position() + inside, true));
    EXPECT_EQ(List().CountSelected(), 2);
    EXPECT_EQ(List().GetCursor(RectOf(first).Position(), cursor::kCell), cursor::kSizeFalling);
    sheet_.Paint();
    sheet_.Window().SaveScreenshot("pictures");

    EXPECT_FALSE(click({2, 2}, false));
    // A locked picture lets the click through to the cells, which is what the false result tells
    // the caller.
    first.Settings().locked = true;
    EXPECT_FALSE(click(RectOf(first).Position() + inside, false));
    EXPECT_EQ(List().CountSelected(), 0);

    // Selecting all passes over the locked picture, so the clear command removes just the second
    // one. Its anchor then becomes the current cell.
    List().SelectAll();
    sheet_->Notify(nullptr, command_id::kClear);
    EXPECT_EQ(List().GetCount(), 1);
    EXPECT_EQ(sheet_->GetCurrentCell(), At(L"D2"));
}

TEST_F(Pictures, WhatIsDoneToTheSelectedOnesSparesLockedOnesAndIsUndone) {
    const std::vector<tsPicture*> pictures{&Add(L"A1"), &Add(L"B2"), &Add(L"C3"), &Add(L"D4")};
    pictures[2]->Settings().locked = true;
    // Puts the anchors' columns in the order of the list into one string, so a single comparison
    // covers positions, order and number.
    const auto anchors = [&] {
        std::wstring columns;
        for (int32_t number = 1; number <= List().GetCount(); ++number)
            columns += MakeColumnName(List().GetPicture(number)->Settings().anchor.column);
        return columns;
    };

    List().SelectAll();
    // Two columns to the right make C, D and F of A, B and D. The third is locked and stays at C.
    List().MoveSelected({2 * kStandardColumnWidth, 0});
    EXPECT_EQ(anchors(), L"CDCF");
    List().SelectOnly(pictures[0]);
    pictures[3]->SetSelected(true);
    // Cutting is refused while two pictures are selected, and the list stays as it is. Deleting
    // takes any number of them.
    CutSelection(*sheet_, {});
    EXPECT_EQ(List().GetCount(), 4) << "the clipboard would keep one of them";
    List().DeleteSelected();
    EXPECT_EQ(anchors(), L"DC");

    sheet_->UndoMgr().Undo();
    EXPECT_EQ(anchors(), L"CDCF");
    EXPECT_EQ(List().CountSelected(), 0);
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(anchors(), L"ABCD");
    // Redo repeats the move, and then the first picture is deleted without a record. The next redo
    // finds only the fourth of its two pictures to delete, and the undo after it returns only that
    // one.
    sheet_->UndoMgr().Redo();
    List().DeletePicture(1);
    sheet_->UndoMgr().Redo();
    EXPECT_EQ(anchors(), L"DC");
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(anchors(), L"DCF") << "a program has deleted the first";
}

// A program locks a picture where a person has put it, and relies on finding it there.
TEST_F(Pictures, UndoAndRedoLeaveThoseThatHaveBeenLockedSince) {
    List().AppendWithUndo(std::make_unique<tsPicture>(At(L"B2"), RedPicture()));
    tsPicture& picture = *List().GetPicture(1);
    List().SelectAll();
    List().MoveSelected({2 * kStandardColumnWidth, 0});
    // Sets the lock just before the operation. The count is looked at before the picture is read,
    // since undoing the insertion takes it out of the list.
    const auto run = [&](void (tsUndoMgr::*operation)(), bool locked) {
        picture.Settings().locked = locked;
        (sheet_->UndoMgr().*operation)();
        return List().GetCount() == 0 ? L"gone" : MakeColumnName(picture.Settings().anchor.column);
    };
    // A step that meets a locked picture changes nothing and is not used up, so the same undo
    // works once the lock is off. The same goes for redo, and for undoing the insertion itself.
    EXPECT_EQ(run(&tsUndoMgr::Undo, true), L"D");
    EXPECT_TRUE(picture.Settings().locked);
    EXPECT_EQ(run(&tsUndoMgr::Undo, false), L"B") << "the step has waited";
    EXPECT_EQ(run(&tsUndoMgr::Redo, true), L"B");
    EXPECT_EQ(run(&tsUndoMgr::Undo, true), L"B");
    EXPECT_EQ(run(&tsUndoMgr::Undo, false), L"gone");

    // Who has locked one in its dialog may take that back.
    tsPicture& other = Add(L"A1");
    tsPictureSettings settings = other.Settings();
    settings.locked = true;
    ChangePictures(*sheet_, {{VWeakRef(&other), settings}});
    EXPECT_TRUE(other.Settings().locked);
    sheet_->UndoMgr().Undo();
    EXPECT_FALSE(other.Settings().locked);
    sheet_->UndoMgr().Redo();
    EXPECT_TRUE(other.Settings().locked);
}

// A program sizes and places pictures to go with its data, without a record.
TEST_F(Pictures, UndoTakesBackOnlyWhatThePersonHasDone) {
    tsPicture& picture = Add(L"B2");
    const auto nudge = [&](int32_t pixels) { List().MoveSelected({pixels, 0}, tsNudge::kYes); };
    List().SelectOnly(&picture);
    nudge(10);
    picture.Settings().size = {200, 80};
    picture.Settings().behind_cells = true;
    // Undo and then redo change the offset alone, from 10 to 0 and back. If the step restored the
    // whole settings, the size and the place behind the cells would go back too.
    for (const double offset : {0, 10}) {
        offset == 0 ? sheet_->UndoMgr().Undo() : sheet_->UndoMgr().Redo();
        EXPECT_EQ(picture.Settings().offset.horizontal, offset);
        EXPECT_EQ(picture.Settings().size, PerAxis<double>({200, 80}));
        EXPECT_TRUE(picture.Settings().behind_cells);
    }
    // The anchor is no longer the one that the step left, so undo has no place of its own to take
    // back.
    picture.Settings().anchor = At(L"D7");
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(picture.Settings().anchor, At(L"D7"));
}

// A key that is held moves it by dozens of steps, more than the history has place for.
TEST_F(Pictures, KeysThatMoveThemKeepTheHistory) {
    // An older step that must survive the key presses. Steps that pushed it out of the history
    // would make the third undo below fail to reach it.
    DeleteLinesAsEdit(*sheet_, {Axis::kRows, 9, 1});
    tsPicture& picture = Add(L"B2");
    List().SelectOnly(&picture);
    List().MoveSelected({5, 0});
    for (int32_t press = 0; press < 2 * tsUndoMgr::kStandardDepth; ++press)
        List().MoveSelected({1, 0}, tsNudge::kYes);
    // The whole settings are compared, because so many steps may carry the anchor into another
    // column.
    const tsPictureSettings moved = picture.Settings();
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(picture.Settings().offset.horizontal, 5) << "the mouse has moved it there";
    sheet_->UndoMgr().Redo();
    EXPECT_EQ(picture.Settings(), moved);
    // The three steps are all the key presses together, the move by mouse before them, and the
    // deleted row.
    for (int step = 0; step < 3; ++step) sheet_->UndoMgr().Undo();
    EXPECT_EQ(picture.Settings().offset.horizontal, 0);
    EXPECT_FALSE(sheet_->UndoMgr().CanUndo());
    EXPECT_EQ(sheet_->UndoMgr().CanRedo(), true);
}

/// Gives every click in the cells to the pictures.
class PictureSheet : public tsTessera {
public:
    using tsTessera::tsTessera;
    // The base class is not called, so a click that misses the pictures does nothing to the cells
    // either.
    void ClickCell(VCellScrolledView& view, VCellPosition, VClic& click) override {
        Pictures().Click(view, click);
    }
};

TEST(PictureDragging, MovesAndResizesInAScrolledView) {
    const TestWindow window(640, 400);
    auto& sheet = window.Area().MakeSubFrame<PictureSheet>();
    sheet.ResetToNewDocument();
    tsPicture& picture =
        *sheet.Pictures().GetPicture(sheet.Pictures().AddPictureFromData(At(L"C9"), RedPicture()));
    picture.Settings().size = {100, 50};
    sheet.ScrollPanes({100, 50}, kFirstPane, RedrawMode::kNow);
    const VCellScrolledView& view = *VCellView::GetPartView(sheet.GetCurrentPane());
    const VRect start = picture.GetRect(sheet, Zoom::kZoomed);
    // Points count from where the picture was at the start, even after it has moved. The scroll
    // origin is taken off to get from the sheet's coordinates to the view's.
    const auto drag = [&](VPoint from, VPoint by) {
        const VPoint point = start.Position() + from - view.GetScrollOrigin();
        PointerDriver().Drag(view, point, point + by).Run();
    };

    drag({20, 20}, {120, 30});
    EXPECT_EQ(picture.GetRect(sheet, Zoom::kZoomed), start.MovedBy({120, 30}));
    EXPECT_EQ(picture.Settings().anchor.column, 4);
    // The picture now begins at (120, 30), so (220, 80) is its bottom right corner. The corner
    // resizes freely here: 140 by 60 is not in the proportion of 100 by 50.
    drag({220, 80}, {40, 10});
    EXPECT_EQ(picture.Settings().size, PerAxis<double>({140, 60}));
    // Nobody could see it any more.
    drag({190, 90}, {0, -60});
    EXPECT_EQ(picture.Settings().size, PerAxis<double>({140, 1}));
}

class ScrollingDragger : public tsPictureDragger {
public:
    explicit ScrollingDragger(VScrolledView& view) : tsPictureDragger(view, {5, 5}, {VRect(0, 0, 10, 10)}) {
        SetAutoScrollView(&view);
    }
    using tsPictureDragger::AutoScroll;
    using tsPictureDragger::GetOutlines;
    VRect Follow(const VRect& outline, VPoint step) const override { return outline.MovedBy(step); }
};

TEST(PictureDragging, OutlinesFollowAsFarAsTheViewReallyScrolls) {
    const TestWindow window(640, 400);
    auto& sheet = window.Area().MakeSubFrame<PictureSheet>();
    sheet.ResetToNewDocument();
    VCellScrolledView& view = *VCellView::GetPartView(sheet.GetCurrentPane());
    ScrollingDragger dragger(view);
    // The view is at its origin and cannot go further left, so the -40 must not count. The
    // expected distance is read from the view, because it need not scroll by the 60 asked for.
    dragger.AutoScroll(-40, 60);
    const VPoint scrolled = view.GetScrollOrigin();
    EXPECT_GT(scrolled.y, 0);
    EXPECT_EQ(dragger.GetDistance(), (VPoint{0, scrolled.y}));
    EXPECT_EQ(dragger.GetOutlines().front(), VRect(0, scrolled.y, 10, 10));
}

TEST_F(Pictures, AreCutAndPastedAtTheCurrentCell) {
    List().SelectOnly(&Add(L"B2"));
    CutSelection(*sheet_, {});
    ASSERT_TRUE(List().IsEmpty());
    sheet_->SetCurrentCell(At(L"C9"), ScrollIntoView::kNo, RedrawMode::kNone);
    PasteClipboard(*sheet_, {});
    ASSERT_EQ(List().CountSelected(), 1);
    EXPECT_EQ(List().GetPicture(1)->Settings().anchor, At(L"C9"));
    // The first undo takes back the paste and the second one the cut, which are two separate
    // steps.
    sheet_->UndoMgr().Undo();
    EXPECT_TRUE(List().IsEmpty());
    EXPECT_EQ(sheet_->GetCurrentCell(), At(L"C9"));  // For what is typed next.
    sheet_->UndoMgr().Undo();
    EXPECT_EQ(List().GetPicture(1)->Settings().anchor, At(L"B2"));
}

// While a picture is selected no cell is current, and A1 may be far from what the person sees.
TEST_F(Pictures, ArePastedIntoViewBesideACopiedOne) {
    sheet_->SetCurrentCell(At(L"C900"), ScrollIntoView::kYes, RedrawMode::kNone);
    const int32_t first_row = sheet_->GetFirstShownLine(Axis::kRows, 1);
    ASSERT_GT(first_row, 800);
    // Leaves the sheet without a current cell, so pasting has to choose a place itself: column 1
    // of the first row shown.
    sheet_->DeselectAll(VCellPosition{}, RedrawMode::kNone);
    List().SelectOnly(&Add(L"C900"));
    CopySelection(*sheet_);
    PasteClipboard(*sheet_, {});
    ASSERT_EQ(List().GetCount(), 2);
    EXPECT_EQ(List().GetPicture(2)->Settings().anchor, tsCellPosition(1, first_row));

    sheet_->Options().selection_mode = SelectionKind::kNothing;
    PasteClipboard(*sheet_, {});
    EXPECT_EQ(List().GetCount(), 2) << "a person only looks at such a sheet";
}

}  // namespace
