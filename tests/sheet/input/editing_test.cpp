/*
 * Tests of how an entry gets from the keyboard into a cell. Most of them choose a cell, open an
 * editor by typing or by a key, may change the sheet or the host behind its back, end the entry
 * with a key, a click or a command, and then check cells, entry bar, undo record, clipboard,
 * alerts and the host's variables or records. The box in the cell and the entry bar show one text,
 * so some tests run once through each. Locale, clipboard, host variables and alerts are reached
 * through shared objects, so tests put back or empty what they used, and take old alerts away
 * before they count new ones.
 */
#include <array>
#include <functional>

#include "core/scope_exit.h"
#include "devhost/database/links.h"
#include "devhost/services/alerts.h"
#include "devhost/services/variables.h"
#include "graphics/pictures/pict_data.h"
#include "host/scrap/clip_scrap.h"
#include "host/system/system.h"
#include "model/cells/cell_value.h"
#include "model/styles/display_format.h"
#include "sheet/area_command.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/editing/paste_text.h"
#include "sheet/input/formula_pointing.h"
#include "sheet/input/input_control.h"
#include "sheet/input/input_fixture.h"
#include "sheet/input/pict_box.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "support/canvas.h"
#include "support/pointer_driver.h"
#include "support/sample_database.h"
#include "support/test_area.h"
#include "values/date.h"
#include "values/hour.h"
#include "views/windows/native_window.h"

namespace {

using Editing = InputTest;

TEST_F(Editing, TypingReplacesTheContentAndEnterEditsIt) {
    Put(L"A1", L"=1+2");
    // The record is emptied first, so that CanUndo below speaks only of the two Enters: one opens
    // the editor, the other closes it over an unchanged text, which must leave no undo step.
    sheet_.UndoMgr().Clear();
    Press(key::kEnter);
    EXPECT_EQ(Box().GetText(), L"=1+2");
    Press(key::kEnter);
    EXPECT_FALSE(sheet_.IsEditing());
    EXPECT_FALSE(sheet_.UndoMgr().CanUndo());

    Type(L"xz");
    // The range {1, 2} covers the z of "xz", so the y takes its place and the caret ends behind it
    // at 2. The bar follows each change in the box, and Escape brings the cell's stored formula
    // back into it.
    editor_.SetEditSelection({1, 2});
    Type(L"y");
    EXPECT_EQ(editor_.GetEditSelection().start, 2);
    EXPECT_EQ(Entry().GetText(), L"xy");
    Press(key::kEscape);
    EXPECT_EQ(Entry().GetText(), L"=1+2");

    // With this setting Enter stores and moves on as Return does, so the current cell becomes A2,
    // and the focus has to come back from the closed box to the sheet.
    sheet_.Settings().enter_action = tsEnterAction::kReturn;
    Type(L"z");
    Press(key::kEnter);
    EXPECT_EQ(Shown(L"A1"), L"z");
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A2"));
    EXPECT_TRUE(sheet_.HasFocus());
}

TEST_F(Editing, AnEditedNumberOrTimestampKeepsItsDigitsAndItsKind) {
    // The editor has to show all 15 digits: Backspace takes the final 9 and the 1 makes ...801.
    // The timestamp in A2 stands at noon with no seconds, so the same two keys make it one second
    // later, and it has to remain a timestamp.
    Put(L"A1", L"356938035643809");
    const int64_t noon = VDate({1, 6, 2020}).GetSeconds() + kSecondsPerDay / 2;
    sheet_.SetCellValue(At(L"A2"), std::make_unique<VLong8>(noon));
    for (const wchar_t* cell : {L"A1", L"A2"}) {
        Select(cell);
        Press(key::kEnter);
        Press(key::kBackspace);
        Type(L"1");
        Press(key::kEnter);
    }
    EXPECT_EQ(sheet_.GetCellNumber(At(L"A1")), 356938035643801);
    EXPECT_EQ(sheet_.GetCellValueCopy(At(L"A2"))->GetLong8(), noon + 1);
}

// In Finland, 10.11.12 is a date as well as a time. Whoever corrected the seconds got the date.
TEST_F(Editing, AnEditedTimeStaysOneWhereDatesLookAlike) {
    // The locale is kept in the global gSystem, so the guard on the next line reads the default
    // back on leaving the test. Otherwise the tests that follow would read dates and times in the
    // Finnish way.
    gSystem->ReadLocaleSettings(MAKELANGID(LANG_FINNISH, SUBLANG_DEFAULT));
    const ScopeExit back([] { gSystem->ReadLocaleSettings(); });
    devhost::Variables& variables = TestHost().Get<devhost::Variables>();
    variables.Set(L"Start", devhost::Value::Time(60));
    sheet_.SetCellValue(At(L"A1"), std::make_unique<VHour>(60));
    sheet_.SetVariableCell(At(L"A2"), VText(L"Start"));
    sheet_.ApplyStyle(Block(L"A3"), {.formats = {.date_time = kFormatFirstTime}});
    // A1 holds a time, A2 shows a variable that holds one, and A3 is empty but has a time format.
    // Each of these decides that 10.11.12 is a time. A4 gives no such hint, so there the date
    // wins, for typing and for pasting alike.
    for (const wchar_t* cell : {L"A1", L"A2", L"A3", L"A4"}) {
        Select(cell);
        Type(L"10.11.12");
        Press(key::kEnter);
        const bool is_date = std::wstring_view(cell) == L"A4";
        EXPECT_EQ(sheet_.GetValueKindAt(At(cell)), is_date ? ValueKind::kDate : ValueKind::kHour) << cell;
        Select(cell);
        PasteText(sheet_, L"11.12.13");
        EXPECT_EQ(sheet_.GetValueKindAt(At(cell)), is_date ? ValueKind::kDate : ValueKind::kHour) << cell;
    }
    // The variable was written by the paste into A2, which came last: 11.12.13 is 11 * 3600 + 12 *
    // 60 + 13 = 40333 seconds.
    EXPECT_EQ(variables.At(L"Start").AsLong(), 40333);

    variables.Set(L"Birthday", devhost::Value::Date({1, 1, 1999}));
    sheet_.SetVariableCell(At(L"A6"), VText(L"Birthday"));
    Select(L"A6");
    // The opposite case: 14.04.00 could be four minutes past two in the afternoon, but the
    // variable holds a date, so it has to become 14 April 2000.
    Type(L"14.04.00");
    Press(key::kEnter);
    EXPECT_EQ(sheet_.GetCellValueCopy(At(L"A6"))->GetDate(), (DateRecord{14, 4, 2000}));

    sheet_.SetCellValue(At(L"A5"), std::make_unique<VLong8>(0));
    Select(L"A5");
    // A timestamp takes a date and a time together. Here 10.11 has no seconds and adds 10 * 3600 +
    // 11 * 60 = 36660 to the seconds of the date.
    Type(L"5. 3. 2024 10.11");
    Press(key::kEnter);
    EXPECT_EQ(sheet_.GetCellValueCopy(At(L"A5"))->GetLong8(), VDate({5, 3, 2024}).GetSeconds() + 36660);
    StartNewDocument(sheet_);
    variables.Clear();
}

// The text of a third has 14 digits, and the year 50 is read as 1950.
TEST_F(Editing, AValueWhoseTextIsLeftAsItWasStaysWhole) {
    // Each of these values says more than its text does, so reading the text back would give
    // another value. The x and the Backspace leave the text as it was, and the stored value must
    // then be kept instead of being read anew.
    const VDate early({.day = 3, .month = 2, .year = 50});
    const VReal third(1.0 / 3);
    const VLong8 moment(early.GetSeconds() + 60);
    for (const VValue* value : {static_cast<const VValue*>(&early), static_cast<const VValue*>(&third),
                                static_cast<const VValue*>(&moment)}) {
        sheet_.SetCell(At(L"A1"), std::make_unique<tsCellValue>(value->Clone()));
        for (const bool in_bar : {false, true}) {
            // The casts to void give both branches one type, which the conditional operator needs.
            // The bar and the box in the cell have to behave alike here.
            in_bar ? void(Entry().RequestFocus()) : void(Press(key::kEnter));
            Type(L"x");
            Press(key::kBackspace);
            Press(key::kEnter);
            EXPECT_FALSE(sheet_.IsEditing());
            EXPECT_EQ(sheet_.GetCellValueCopy(At(L"A1"))->CompareTo(*value), 0) << Shown(L"A1");
        }
    }
}

// Whoever retypes the 5 that they saw means 5, and whoever types nothing leaves the host its 7.
TEST_F(Editing, WhatIsTypedIsStoredThoughTheHostHasAnotherValueByNow) {
    devhost::Variables& variables = TestHost().Get<devhost::Variables>();
    sheet_.SetVariableCell(At(L"A1"), VText(L"Count"));
    for (const bool in_bar : {false, true}) {
        // The editor opens while the host holds 5, and the host goes on to 7 before the entry
        // ends. Typed keys turn "5" into "55" and back into "5": the text is the same as at first,
        // but somebody has typed, so 5 is stored over the 7. Without keys nothing is written.
        for (const bool is_typed : {false, true}) {
            variables.Set(L"Count", devhost::Value::Long(5));
            in_bar ? void(Entry().RequestFocus()) : void(Press(key::kEnter));
            variables.Set(L"Count", devhost::Value::Long(7));
            if (is_typed) {
                Type(L"5");
                Press(key::kBackspace);
            }
            Press(key::kEnter);
            EXPECT_EQ(variables.At(L"Count").AsLong(), is_typed ? 5 : 7) << in_bar;
        }
    }
    StartNewDocument(sheet_);
    variables.Clear();
}

TEST_F(Editing, AVariableThatIsNotDefinedYetBecomesWhatAnyOtherCellWouldHold) {
    devhost::Variables& variables = TestHost().Get<devhost::Variables>();
    for (const auto& [entry, kind] :
         {std::pair(L"5", HostKind::kReal), std::pair(L"3/6/2024", HostKind::kDate),
          std::pair(L"five", HostKind::kUnicodeText)}) {
        // The entry of the pass before has defined Count, so it has to go again, or its kind would
        // decide how the next entry is read.
        variables.Clear();
        sheet_.SetVariableCell(At(L"A1"), VText(L"Count"));
        Type(entry);
        Press(key::kEnter);
        EXPECT_EQ(variables.At(L"Count").Kind(), kind) << entry;
    }
    StartNewDocument(sheet_);
    variables.Clear();
}

TEST_F(Editing, AnEditedTextKeepsItsQuotesAndRemainsAText) {
    // Typed into an empty cell, some of these would be read as something else: "=A2" as a formula,
    // "007" as a number. The others have quotes at one end, at both ends or inside, none of which
    // may be dropped or doubled.
    for (const wchar_t* text : {L"'Tis", L"\"Hello\" he said", L"'quoted'", L"=A2", L"007", L"it's"}) {
        sheet_.SetCell(At(L"A1"), std::make_unique<tsCellValue>(std::make_unique<VText>(text)));
        Press(key::kEnter);
        Type(L"x");
        Press(key::kBackspace);
        Press(key::kEnter);
        EXPECT_EQ(Shown(L"A1"), text);
        EXPECT_EQ(sheet_.GetValueKindAt(At(L"A1")), ValueKind::kString) << text;
    }
}

TEST_F(Editing, TheEditorGrowsWithAFontThatIsChosenMeanwhile) {
    Type(L"Head");
    const int32_t height = Box().GetHeight();
    // The command finds its font size in the value set here, so this has to come before it is
    // executed. The editor is open all the while and must be laid out again at once, not when it
    // is next opened.
    window_.PlugIn().SetCommandValueString(area_command::kFontSize, L"36");
    window_.PlugIn().ExecuteAreaCommand(nullptr, area_command::kFontSize);
    EXPECT_GT(Box().GetHeight(), 2 * height);
}

// Nobody would see it, but the keys find a current cell even in a sheet without columns.
TEST_F(Editing, NothingIsTypedWhereNoCellIs) {
    for (const Axis axis : kBothAxes) {
        SCOPED_TRACE(static_cast<int>(axis));
        sheet_.SelectAll(kChooseCell, RedrawMode::kNone);
        // Deletes each line of one axis, from the first to the last, so that no cell is left. The
        // Tab that follows moves about in this empty sheet and must not lead to a place that takes
        // an entry.
        DeleteLinesAsEdit(sheet_, {axis, 1, sheet_.Lines(axis).GetCount()});
        Press(key::kTab);
        Type(L"unseen");
        EXPECT_FALSE(sheet_.IsEditing());
        // With no editor open this must do nothing. If it recorded a step, the Undo on the next
        // line would take back that step and not the deletion, and the cells needed for "seen"
        // would still be gone.
        sheet_.StoreEntry();
        sheet_.UndoMgr().Undo();
        EXPECT_EQ(Shown(L"A1"), L"");
        Type(L"seen");
        EXPECT_TRUE(sheet_.IsEditing());
        sheet_.Editor().CancelEntry();
    }
}

// Whoever has copied a text may be asked for it only when it is pasted.
TEST_F(Editing, APasteMayCloseTheEditor) {
    // The window procedure below has to be a plain function, so its lambda captures nothing and
    // can reach this function object only because it is static.
    static std::function<void()> asked;
    asked = [&] { sheet_.StoreEntry(); };
    const HWND owner =
        ::CreateWindowExW(0, L"STATIC", L"", 0, 0, 0, 0, 0, HWND_MESSAGE, nullptr, nullptr, nullptr);
    SetWindowProcedure(owner, [](HWND window, UINT message, WPARAM wparam, LPARAM lparam) -> LRESULT {
        // The exchange puts an empty function in the place before the old one is called, so a
        // second request for the text does not store the entry again, nor run a lambda whose test
        // has ended.
        if (message == WM_RENDERFORMAT) std::exchange(asked, [] {})();
        return ::DefWindowProcW(window, message, wparam, lparam);
    });
    Type(L"abc");
    gClipScrap->Clear();
    gClipScrap->PutText(VText(L"x"));
    // Emptying the clipboard makes the window that opened it its owner. The null handle then only
    // promises a text, and Windows asks the owner for it with WM_RENDERFORMAT when somebody wants
    // to read it.
    ASSERT_TRUE(::OpenClipboard(owner));
    ::EmptyClipboard();
    ::SetClipboardData(CF_UNICODETEXT, nullptr);
    ::CloseClipboard();
    // Reading the clipboard sends the message to the owner, whose procedure stores "abc" and
    // closes the editor in the middle of the paste. The paste must then notice that its box has
    // gone and put nothing into the cell.
    Box().Notify(nullptr, command_id::kPaste);
    EXPECT_FALSE(sheet_.IsEditing());
    EXPECT_EQ(Shown(L"A1"), L"abc");
    ::DestroyWindow(owner);
}

TEST_F(Editing, ProtectedCellsOpenNoEditor) {
    Put(L"A1", L"secret");
    // A hidden content must not come to light through an editor either. Three ways in are tried:
    // typing, Backspace and giving the focus to the entry bar.
    sheet_.ApplyStyleToSelection({.hidden = tsFlag::kOn});
    sheet_.UpdateEntryBar();
    Type(L"x");
    Press(key::kBackspace);
    EXPECT_FALSE(Entry().RequestFocus());
    EXPECT_FALSE(sheet_.IsEditing());
    EXPECT_EQ(Entry().GetText(), L"");

    sheet_.ApplyStyleToSelection({.hidden = tsFlag::kOff});
    // Once the cell is no longer hidden the same key opens an editor, and it starts empty. Return
    // therefore clears the cell.
    Press(key::kBackspace);
    Press(key::kReturn);
    EXPECT_EQ(Shown(L"A1"), L"");
}

TEST_F(Editing, APictureCellHasAnEditorWithoutText) {
    sheet_.SetCellValue(At(L"A1"), std::make_unique<VPictData>());
    Press(key::kBackspace);
    ASSERT_NE(editor_.GetInputBox(), nullptr);
    // A picture has an input box but no edit box, so code that wants the text of an open editor
    // has to allow for null here although something is being edited. Letters do nothing in such a
    // box.
    EXPECT_EQ(editor_.GetEditBox(), nullptr);
    Type(L"x");
    EXPECT_EQ(static_cast<tsPictBox*>(editor_.GetInputBox())->GetValue(), nullptr);

    sheet_.UndoMgr().Clear();
    sheet_.GetFocusFrame()->Notify(nullptr, command_id::kClear);
    Press(key::kTab);
    EXPECT_TRUE(sheet_.UndoMgr().CanUndo());
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"B1"));
}

TEST_F(Editing, APictureIsShownCopiedAndPastedInItsEditor) {
    Canvas canvas(20, 10);
    canvas.PaintRect({0, 0, 20, 10});
    sheet_.SetCellValue(At(L"A1"), canvas.GetPICTData());
    window_.Show();
    Press(key::kBackspace);
    window_.Settle();
    VFrame& box = *sheet_.GetFocusFrame();
    Canvas shown(box.GetWidth(), box.GetHeight());
    box.Draw(shown);
    // The picture has 20 * 10 = 200 black pixels. More than 100 of them must be found, which shows
    // that Backspace opened the box with the picture still in it, and leaves room for the marks
    // drawn over it.
    EXPECT_GT(shown.Count(kBlackRGB), 100);
    const ColorRef corner = shown.At(0, 0);
    ::Sleep(::GetCaretBlinkTime() + 50);
    // Idle turns the marks over by the clock, so it has to come after the wait, which is a little
    // longer than one blink. The corner was read before it and must have another colour
    // afterwards.
    box.Idle(/*after_user_event=*/false);
    box.Draw(shown);
    EXPECT_NE(shown.At(0, 0), corner) << "the blinking marks";

    // After the cut the box is empty and offers nothing but Paste. Pasting brings the picture
    // back, so Copy is offered again, and its size of 20 by 10 must have survived the way over the
    // clipboard and into the cell.
    box.Notify(nullptr, command_id::kCut);
    EXPECT_EQ(box.GetEditFlags(), edit_flag::kPaste);
    box.Notify(nullptr, command_id::kPaste);
    EXPECT_NE(box.GetEditFlags() & edit_flag::kCopy, 0u);
    Press(key::kTab);
    const auto stored = sheet_.GetCellValueCopy(At(L"A1"));
    EXPECT_EQ(dynamic_cast<VImageData&>(*stored).GetSize(), (VExtent{20, 10}));
    gClipScrap->Clear();
}

// A picture must not get an editor for texts, none of which the record could take.
TEST_F(Editing, APictureOfARecordHasTheSameEditor) {
    const SampleDatabase database;
    sheet_.SetFieldCell(At(L"A1"), SampleDatabase::kPhoto);
    // Reads the cell anew at each call, so that it tells what the record holds now. The cast to a
    // reference throws if the cell no longer holds a picture at all, even an empty one.
    const auto width = [&] {
        return dynamic_cast<VImageData&>(*sheet_.GetCellValueCopy(At(L"A1"))).GetWidth();
    };
    const int32_t before = width();
    // A picture without width at the start would let the checks after the cut and the undo succeed
    // though nothing had happened.
    ASSERT_GT(before, 0);
    Press(key::kBackspace);
    EXPECT_EQ(editor_.GetEditBox(), nullptr);
    sheet_.GetFocusFrame()->Notify(nullptr, command_id::kCut);
    Press(key::kTab);
    EXPECT_EQ(width(), 0);
    sheet_.UndoMgr().Undo();
    EXPECT_EQ(width(), before);
    gClipScrap->Clear();
}

TEST_F(Editing, CtrlWithEqualsRecalculatesWhateverMethodIsInTheCommandsPlace) {
    Put(L"A1", L"1");
    Put(L"B1", L"=A1*2");
    EXPECT_EQ(Shown(L"B1"), L"2");
    // With automatic recalculation off, storing the 5 alone would leave B1 at 2, so the 10 further
    // down can only come from the key.
    sheet_.SetAutoRecalc(false);
    Type(L"5");
    RecordingMethod method(L"Calculate");
    sheet_.HostHooks().commands.Set(area_command::kRecalculate, method.Name());
    // The key has to store the 5 that is still in the editor before it recalculates: 5 * 2 = 10.
    // The method put in the command's place stays uncalled, since the key goes to the sheet's own
    // recalculation.
    EXPECT_EQ(Send({L'=', key::kNone, kControl}), KeyResult::kHandled);
    EXPECT_EQ(Shown(L"B1"), L"10");
    EXPECT_TRUE(method.TakeCalls().empty());
}

TEST_F(Editing, TheHostSeesEachKeyOnceAndMayTakeIt) {
    bool takes = false;
    // The method reads `takes` at each call. An answer of true keeps the key from the sheet, so
    // the c never gets into the text.
    RecordingMethod method(L"OnKey", [&] { return devhost::Value::Boolean(takes); });
    sheet_.HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kKeyDown), method.Name());
    Type(L"ab");
    takes = true;
    Type(L"c");
    takes = false;
    Press(key::kReturn);
    Press(key::kUp);
    // The five are a, b, c, Return and Up. The c counts too, because the host sees a key before it
    // decides whether to take it.
    EXPECT_EQ(method.TakeCalls().size(), 5u);
    EXPECT_EQ(Shown(L"A1"), L"ab");
}

// As after each key of a scanner. Delete would clear what has just been stored.
TEST_F(Editing, AKeyForATextThatTheHostsMethodHasStoredDoesNothingElse) {
    Type(L"12");
    // The method closes the editor from within the key's event and answers with an empty value, so
    // the key is not taken. The sheet must notice that the entry for which Delete was meant is
    // over, and not apply the key to the cell.
    const RecordingMethod method(L"OnKey", [&] {
        editor_.FinishEntry();
        return devhost::Value();
    });
    sheet_.HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kKeyDown), method.Name());
    Press(key::kDelete);
    EXPECT_EQ(Shown(L"A1"), L"12");
}

TEST_F(Editing, ShiftExtendsFromTheEndThatMovedFirst) {
    Type(L"abcdefgh");
    Box().SetSelection(5, 5);
    // The caret starts at 5, and that end stays fixed. Left moves the other end to 4 and 3, and
    // Right brings it back to 4. End carries it across the fixed end to 8, which gives {5, 8}, and
    // Home carries it back to give {0, 5}.
    for (const auto& [code, wanted] : {std::pair<KeyCode, TextRange>{key::kLeft, {4, 5}},
                                       {key::kLeft, {3, 5}},
                                       {key::kRight, {4, 5}},
                                       {key::kEnd, {5, 8}},
                                       {key::kHome, {0, 5}}}) {
        Press(code, kShift);
        EXPECT_EQ(Box().GetSelection(), wanted) << code;
    }
    EXPECT_EQ(Box().GetEditFlags(), 124u);

    // What the mouse or Select All has selected has nothing to do with the last such key.
    Box().Notify(nullptr, command_id::kSelectAll);
    // All eight letters are selected, and the key moves the end from 8 to 7. If the box still
    // moved the start, as it did for Home, the selection would stay at {0, 8}.
    Press(key::kLeft, kShift);
    EXPECT_EQ(Box().GetSelection(), (TextRange{0, 7}));
}

TEST_F(Editing, ArrowsLeaveTheBoxAtItsEndsUnlessTheModeKeepsThem) {
    // In this mode Right stays in the box even behind the last letter, while Down still stores the
    // entry and goes to the cell below.
    sheet_.Settings().arrow_key_mode = 1;
    Type(L"a");
    Press(key::kRight);
    EXPECT_TRUE(sheet_.IsEditing());
    Press(key::kDown);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A2"));

    // So does one that is held down or pressed with Shift, and one that has no cell to lead to.
    sheet_.Settings().arrow_key_mode = 0;
    constexpr int64_t kRightArrow = 0x7C1D;
    // Three keys that might be mistaken for something else: Right with Shift, Up in the first row,
    // where no cell lies above, and a Right that repeats because it is held down. Each must store
    // the entry. The first and the last go on to C1, and Up stays in B1.
    for (const VKeySwitch& key : {VKeySwitch(0, key::kRight, kShift), VKeySwitch(0, key::kUp),
                                  VKeySwitch({.what = EventCode::kAutoKey, .message = kRightArrow}, false)}) {
        Select(L"B1");
        Type(L"a");
        // Typing leaves the caret at the end, where Right leaves the box. Up needs it at the
        // beginning.
        if (key.GetKey() == key::kUp) Box().SetSelection(0, 0);
        Send(key);
        EXPECT_FALSE(sheet_.IsEditing());
        EXPECT_EQ(Shown(L"B1"), L"a");
        EXPECT_EQ(sheet_.GetCurrentCell(), At(key.GetKey() == key::kUp ? L"B1" : L"C1"));
    }
}

TEST_F(Editing, TheEntryBarFollowsUndoAndRedo) {
    Type(L"=1+2");
    Press(key::kReturn);
    // Return has gone on to A2, and the bar shows the current cell, so it has to be led back to
    // the cell that undo and redo change.
    Select(L"A1");
    for (const auto& [command, shown] :
         {std::pair{command_id::kUndo, L""}, {command_id::kRedo, L"=1+2"}, {command_id::kUndo, L""}}) {
        sheet_.Notify(nullptr, command);
        EXPECT_EQ(Entry().GetText(), shown);
    }
}

TEST_F(Editing, TheBoxGrowsWithItsTextWithinThePane) {
    Type(L"a");
    const VRect first = Box().GetBounds();
    Type(std::wstring(30, L'm'));
    EXPECT_GT(Box().GetWidth(), first.width);
    // In all 91 letters are wider than the pane, so the box stops one pixel before the pane's
    // right edge instead of growing on.
    Type(std::wstring(60, L'm'));
    EXPECT_EQ(Box().GetRight(), Part().GetWidth() - 1);

    // With Ctrl, Return does not end the entry but puts a line break, stored as \r, into the text.
    // The box therefore grows downwards.
    Press(key::kReturn, kControl);
    EXPECT_GT(Box().GetHeight(), first.height);
    EXPECT_TRUE(Entry().GetText().ends_with(L"m\r"));
}

// Else only the last line would show, as though the others were lost.
TEST_F(Editing, ATextThatIsTallerThanThePaneFillsTheBox) {
    window_.Show();
    Type(L"a");
    std::wstring lines;
    // Each line brings its break with it, so the text has 201 lines, of which the first is empty.
    // The first must lie above the box and the last in its lowest quarter, which means that the
    // lines between fill it.
    for (int32_t line = 0; line < 200; ++line) lines += L"\rline";
    Box().SetValue(VText(lines));
    EXPECT_LT(Box().GetCharPosition(0).y, 0);
    EXPECT_GT(Box().GetCharPosition(Box().GetCharCount()).y, Box().GetHeight() * 3 / 4);
}

/// What the process has spent on `work`, in units of 100 ns.
template <typename Work>
uint64_t ProcessorTimeOf(const Work& work) {
    // Takes the processor time of the process and not the time that passes, so that other programs
    // on the machine disturb the comparison less. Of the four times that the call fills in, only
    // the one spent in user mode is used.
    const auto now = [] {
        ULARGE_INTEGER user = {};
        FILETIME created, ended, kernel, time;
        ::GetProcessTimes(::GetCurrentProcess(), &created, &ended, &kernel, &time);
        user.LowPart = time.dwLowDateTime;
        user.HighPart = time.dwHighDateTime;
        return user.QuadPart;
    };
    const uint64_t start = now();
    work();
    return now() - start;
}

// The text services take a good part of a second to lay out thousands of characters that wrap.
TEST_F(Editing, ALongTextIsLaidOutOnceForEachKeyAndKeepsItsCaretInSight) {
    std::wstring text;
    while (text.size() < 3000) text += L"words and more words ";
    Put(L"B3", text);
    Select(L"B3");
    sheet_.ApplyStyleToSelection({.wrap = tsFlag::kOn});
    window_.Show();
    Press(key::kEnter);

    // The caret's line has to begin inside the box, at least 8 pixels above its lower edge, and
    // the box itself must end within the visible part of the pane. Otherwise the caret could be in
    // sight within a box that is not.
    const auto expect_caret_in_sight = [&] {
        const int32_t caret = Box().GetCharPosition(Box().GetSelection().end).y;
        EXPECT_GE(caret, 0);
        EXPECT_LT(caret, Box().GetHeight() - 8);
        EXPECT_LE(Box().GetBottom(), Part().GetVisibleContent().Bottom());
    };
    expect_caret_in_sight();
    const auto typing = ProcessorTimeOf([&] { Type(L"abcd"); });
    expect_caret_in_sight();
    // The measure for the comparison: four keys given straight to the base class. The qualified
    // name goes round any override, so this is the cost of the text box alone, without the work
    // that the sheet adds.
    const auto layout = ProcessorTimeOf([&] {
        for (int32_t count = 0; count < 4; ++count) {
            VKeySwitch key(L'x', key::kNone);
            Box().VFrameTextEdit::KeyDown(key);
        }
    });
    // If the sheet had the text laid out a second time at each key, typing would cost about twice
    // the measure. The comparison is relative, so it does not depend on the speed of the machine.
    EXPECT_LT(typing, 2 * layout);
}

// The new pane began as a copy of the one with the editor, and kept an empty box over the cell for good.
TEST_F(Editing, IsShownOnceThoughAProgramSplitsTheSheet) {
    Type(L"Oak");
    {
        // Makes the split an act of a program and not of the user. The turn ends with the block,
        // before the typing goes on.
        const StTurn program(window_.PlugIn(), tsActor::kProgram);
        ASSERT_TRUE(sheet_.CreateSplit(Axis::kColumns, 1, 180));
    }
    Type(L"s");
    EXPECT_EQ(Box().GetText(), L"Oaks");
    // Only the current pane may have the box attached to cell {1, 1}. For the others null is
    // expected, as a leftover copy would hide the cell.
    for (const VSplittedPane* pane : sheet_.GetPanes()) {
        EXPECT_EQ(sheet_.GetAttachedView({1, 1}, VCellView::GetPartView(pane)),
                  sheet_.GetCurrentPane() == pane ? &Box() : nullptr);
    }
}

// The keys that follow the first one are still waiting when the alert has gone.
TEST_F(Editing, ALockedCellSaysSoOnceForAWordAndAtEveryBackspace) {
    sheet_.ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOn});
    auto& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    const std::vector once{MessageText(tsMessage::kCellsAreLocked)};
    // Leaving the cell with Return and coming back with Up begins a new visit, so the word has to
    // be answered by an alert again. Within a visit its eight keys give one, while each Backspace
    // gives its own.
    for (int32_t visit = 0; visit < 2; ++visit) {
        Type(L"New York");
        EXPECT_EQ(alerts.TakeShown(), once);
        for (int32_t press = 0; press < 2; ++press) {
            Press(key::kBackspace);
            EXPECT_EQ(alerts.TakeShown(), once);
        }
        Press(key::kReturn);
        Press(key::kUp);
    }
}

TEST_F(Editing, ADoubleClickInALongTextEditsTheWordThatWasClicked) {
    std::wstring text;
    while (text.size() < 600) text += L"words and more words ";
    Put(L"A2", text);
    Select(L"A2");
    window_.Show();
    const VRect cell = sheet_.GetCellRect(At(L"A2"), Zoom::kZoomed);
    // Without wrapping the text is one long line, with it there are many. In both cases the editor
    // must open with the beginning of the text under the pointer, where the click fell.
    for (const tsFlag wrap : {tsFlag::kOff, tsFlag::kOn}) {
        sheet_.ApplyStyleToSelection({.wrap = wrap});
        editor_.EditCellAtClick(VClic(cell.left + 20, cell.top + 6, {.click_count = 2}));
        // "words" ends at 5, and 6 allows for the blank behind it. If the editor had scrolled to
        // the end of the text before it looked for the clicked word, the selection would end far
        // beyond that.
        EXPECT_LE(Box().GetSelection().end, 6);
        Press(key::kEscape);
    }
}

TEST_F(Editing, ACharacterOfTwoUnitsIsMovedOverAndDeletedWhole) {
    // The second character takes two wchar_t units on Windows. Backspace, Left and Delete each
    // have to treat both as one, since half of it would be left in the text otherwise.
    Type(L"x\U0001F600");
    Press(key::kBackspace);
    EXPECT_EQ(Box().GetText(), L"x");
    Type(L"\U0001F600");
    Press(key::kLeft);
    Press(key::kDelete);
    Press(key::kReturn);
    EXPECT_EQ(Shown(L"A1"), L"x");
}

TEST_F(Editing, PointedReferencesKeepTheFormulaWhole) {
    // Also where entries are kept as text.
    sheet_.ApplyStyle(Block(L"A1"), {.formats = {.forced_text = tsFlag::kOn}});
    // The second column is the cell to which the pointer is dragged from C5. C5 to C5 is one
    // reference. A range alone behind the equals sign is wrapped in SUM, a reference behind a
    // number gets a plus, and inside the brackets of a function the range stands as it is.
    for (const auto& [typed, to, wanted] : {std::tuple{L"=", L"C5", L"=C5"},
                                            {L"=", L"A1", L"=SUM(C5:A1)"},
                                            {L"=1", L"C5", L"=1+C5"},
                                            {L"=MAX(", L"D6", L"=MAX(C5:D6"},
                                            {L"=MAX(A1; ", L"D6", L"=MAX(A1; C5:D6"}}) {
        SCOPED_TRACE(wanted);
        Type(typed);
        EXPECT_TRUE(editor_.IsPointing());
        InsertPointedReference(sheet_, At(L"C5"), At(to));
        EXPECT_EQ(Entry().GetText(), wanted);
        Press(key::kEscape);
    }
}

TEST_F(Editing, ADoubleClickEntersOneReference) {
    const VRect cell = sheet_.GetCellRect(At(L"B2"), Zoom::kZoomed);
    // Clicks into B2, the count telling whether the system takes the press for a single click, a
    // double click or the third in a row.
    const auto press = [&](int16_t count) {
        VClic click(cell.left + 5, cell.top + 5, {.click_count = count});
        Part().DispatchClick(click);
    };
    Type(L"=");
    press(1);
    press(2);
    EXPECT_EQ(Entry().GetText(), L"=B2");
    Type(L"*");
    // The system still counts this as a third press, but a star has been typed since the second.
    // It must therefore enter a reference of its own and not be dropped as part of the double
    // click.
    press(3);  // At once, in the same place.
    EXPECT_EQ(Entry().GetText(), L"=B2*B2");
}

TEST_F(Editing, TheEntryBarsMenuInsertsAndItsButtonsEndTheEdit) {
    Put(L"B1", L"4");
    sheet_.AddCellName(At(L"B1"), L"Rate");
    ASSERT_TRUE(Entry().RequestFocus());
    Type(L"=");
    Entry().Notify(nullptr, tsInputEditor::kInsertFunction, 17);
    EXPECT_EQ(Entry().GetText(Entry().GetSelection()), L"values");
    // The function was inserted with the word "values" selected between its brackets, so the name
    // takes the place of that word and gives =SUM(Rate), which is 4.
    Entry().Notify(nullptr, tsInputEditor::kInsertCellName, 1);
    EXPECT_EQ(Entry().GetText(), L"=SUM(Rate)");
    window_.PlugIn().Notify(nullptr, area_command::kAcceptEntry);
    EXPECT_EQ(Shown(L"A1"), L"4");

    ASSERT_TRUE(Entry().RequestFocus());
    Type(L"9");
    // Cancelling drops the 9 and brings back the formula that the accepted entry stored.
    window_.PlugIn().Notify(nullptr, area_command::kCancelEntry);
    EXPECT_EQ(Entry().GetText(), L"=SUM(Rate)");
}

TEST_F(Editing, TheEntryBarsMenuOffersNamesAndFields) {
    const SampleDatabase database;
    sheet_.AddCellName(At(L"B1"), L"Rate");
    window_.Show();
    window_.Settle();
    ASSERT_TRUE(Entry().RequestFocus());
    Type(L"=");
    // Opens the real menu and chooses with the keys, while Pump handles the window's messages. The
    // two Ups and the Right depend on the order of the menu's items, so a change there needs a
    // change here.
    PointerDriver()
        .MoveTo(Entry(), {60, 8})
        .Click(PointerDriver::Button::kRight)
        .Wait(300)
        .Type(VK_UP)
        .Type(VK_UP)
        .Type(VK_RIGHT)
        .Wait(300)
        .Type(VK_RETURN)
        .Run([&] { window_.Pump(); });
    EXPECT_EQ(Entry().GetText(), L"=Rate");
    Type(L"+");
    // Both numbers of the choice travel in one value, 2 in the low word and 1 in the high word.
    // Once the database shows its own names, the same pair gives other names, so it must not be
    // taken for a fixed field.
    Entry().Notify(nullptr, tsInputEditor::kInsertField, MAKELONG(2, 1));
    EXPECT_EQ(Entry().GetText(), L"=Rate+[Products]Price");

    // The names that people see are those which formulas understand.
    database->shows_own_names = true;
    Type(L"+");
    Entry().Notify(nullptr, tsInputEditor::kInsertField, MAKELONG(2, 1));
    EXPECT_EQ(Entry().GetText(), L"=Rate+[Products]Price+[OurSuppliers]MyName");
}

TEST_F(Editing, TheEntryBarKeepsNoSelectionAfterAnEdit) {
    ASSERT_TRUE(Entry().RequestFocus());
    Type(L"word");
    // Selects the d. After Enter the bar still shows the word, as the cell's content, and a
    // selection left over in it would look as though the edit went on.
    Press(key::kLeft, kShift);
    Press(key::kEnter);
    EXPECT_EQ(Entry().GetText(), L"word");
    EXPECT_TRUE(Entry().GetSelection().IsEmpty());
}

TEST_F(Editing, MakesRoomForWhatTheInputMethodTypes) {
    Type(L"a");
    const int32_t width = Box().GetWidth();
    // The text services take it in by themselves, and the host only tells of it.
    Box().SetText(std::wstring(40, L'\u6F22'));
    // SetText stands for the input method and changes the text behind the sheet's back. This event
    // has to make the sheet widen the box and bring the entry bar up to date.
    window_.Send(AreaEvent::kContentChanged);
    EXPECT_GT(Box().GetWidth(), width);
    EXPECT_EQ(Entry().GetText(), Box().GetText());
}

TEST_F(Editing, AFullEditorRefusesTypingButNotDeleting) {
    Type(L"a");
    // One unit short of the limit: the b typed next fills the text, and the c after it finds no
    // room.
    Box().SetText(std::wstring(tsFrameTextEdit::kLongestText - 1, L'a'));
    Type(L"b");
    // Left to the sheet, the key would begin a new entry in the place of the text.
    EXPECT_EQ(Send({L'c', key::kNone}), KeyResult::kHandled);
    EXPECT_TRUE(Box().GetText().ends_with(L"ab"));
    Press(key::kBackspace);
    EXPECT_EQ(Box().GetCharCount(), tsFrameTextEdit::kLongestText - 1);
    // Fills the text again, so that the c can only be taken because it replaces the selected b and
    // the length stays the same. The limit has to be compared with the length after the selection
    // is gone.
    Type(L"b");
    Press(key::kLeft, kShift);
    Type(L"c");
    EXPECT_TRUE(Box().GetText().ends_with(L"ac"));
}

TEST_F(Editing, ATallerEntryBarTakesItsRoomFromTheSheet) {
    const int32_t height = sheet_.GetHeight();
    auto& bar = *static_cast<tsInputControl*>(Entry().GetParent());
    const int32_t one_line = Entry().GetHeight();
    bar.SetLineCount(2);
    // The borders are contained in both heights, so the difference is the height of one line
    // alone.
    const int32_t line = Entry().GetHeight() - one_line;
    bar.SetLineCount(20);
    // Twenty lines are asked for but eight are given: the first and seven more. The sheet loses
    // these seven lines, and the check below asks for more than six to leave room for rounding.
    EXPECT_EQ(Entry().GetHeight(), one_line + 7 * line);
    EXPECT_LT(sheet_.GetHeight(), height - 6 * line);
    Entry().SetText(L"1\r2\r3\r4\r5\r6\r7\r8");
    EXPECT_LE(Entry().GetTextExtent().height, Entry().GetHeight());

    window_.Show();
    window_.Settle();
    const VPoint edge{40, bar.GetHeight() - 1};
    // Dragging the lower edge up by five of the eight lines leaves three, the first and two more.
    PointerDriver().Drag(bar, edge, edge - VPoint{0, 5 * line}).Run();
    EXPECT_EQ(Entry().GetHeight(), one_line + 2 * line);
}

TEST_F(Editing, TheEntryBarsTextGoesToTheCellThatItWasTypedFor) {
    ASSERT_TRUE(Entry().RequestFocus());
    Type(L"mine");
    // Moves the current cell to B2 while the bar still holds an entry for A1. The entry keeps the
    // cell for which it was begun, so Enter must not look at the current cell.
    sheet_.SetCurrentCell(At(L"B2"), ScrollIntoView::kYes, RedrawMode::kNone);
    Put(L"B2", L"the program's");
    Press(key::kEnter);
    EXPECT_EQ(Shown(L"A1"), L"mine");
    EXPECT_EQ(Shown(L"B2"), L"the program's");
}

TEST_F(Editing, TheEntryCommandStoresTheBarsText) {
    ASSERT_TRUE(Entry().RequestFocus());
    Type(L"=6*7");
    window_.PlugIn().ExecuteAreaCommand(nullptr, area_command::kEntry);
    EXPECT_EQ(Shown(L"A1"), L"42");
}

TEST_F(Editing, AWrappingRowIsFittedEvenWhenNothingWasChanged) {
    Put(L"A1", L"short");
    sheet_.ApplyStyleToSelection({.wrap = tsFlag::kOn});
    // The row is made much taller than its one line of text needs. Opening and closing the editor
    // changes nothing in the text, yet the row must be fitted to it again.
    sheet_.ResizeLine(Axis::kRows, 1, 90);
    Press(key::kEnter);
    Press(key::kEnter);
    EXPECT_LT(sheet_.GetRowHeight(1, Zoom::kUnzoomed), 40);
}

// The host goes on while somebody types: another window makes a record, or a program sorts an array.
TEST_F(Editing, AnEntryGoesOnlyToTheRecordForWhichItWasTyped) {
    const SampleDatabase database;
    devhost::Table& products = database.Products();
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    sheet_.SetFieldCell(At(L"A1"), SampleDatabase::kPrice);

    Type(L"1000");
    // The price typed for the first record meets the second one. It must not be stored over the
    // 180 there, and the alert gives the typed text back at its end.
    products.Goto(2);
    Press(key::kEnter);
    EXPECT_EQ(products.Get(SampleDatabase::kPrice.field).AsReal(), 180);
    const std::vector<std::wstring> shown = alerts.TakeShown();
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_TRUE(shown.front().ends_with(L" 1000"));

    sheet_.SetCurrentCell(At(L"A1"), ScrollIntoView::kYes, RedrawMode::kNone);
    Type(L"190");
    Press(key::kEnter);
    EXPECT_EQ(products.Get(SampleDatabase::kPrice.field).AsReal(), 190);

    // Nor is one dropped without a word that the host does not take at all.
    sheet_.SetCurrentCell(At(L"A1"), ScrollIntoView::kYes, RedrawMode::kNone);
    Type(L"250");
    // The host refuses one write, after the entry was typed for the right record. The 190 stays,
    // and the 250 is given back.
    TestHost().Services().Refuse(Service::kSetFieldValue, 1);
    Press(key::kEnter);
    EXPECT_EQ(products.Get(SampleDatabase::kPrice.field).AsReal(), 190);
    const std::vector<std::wstring> refused = alerts.TakeShown();
    ASSERT_EQ(refused.size(), 1u);
    EXPECT_TRUE(refused.front().ends_with(L" 250"));

    // The editor closes all the same, so the text has to be given back.
    alerts.TakeShown();
    sheet_.SetCurrentCell(At(L"A1"), ScrollIntoView::kYes, RedrawMode::kNone);
    Type(L"abc");
    Press(key::kEnter);
    EXPECT_EQ(alerts.TakeShown(), std::vector{MessageText(tsMessage::kEntryNotTaken) + L"abc"});
    StartNewDocument(sheet_);
}

// Taken for a lock, a refusal would swallow the first keys, and the others would make another number. What
// the host does not take in the end is given back whole.
TEST_F(Editing, AHostThatRefusesToAnswerCutsNoEntry) {
    const SampleDatabase database;
    devhost::Table& products = database.Products();
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    sheet_.SetFieldCell(At(L"A1"), SampleDatabase::kPrice);
    // One cell that is bound to the field and one column of records, so that A1 and B3 take the
    // two different ways into the same price.
    sheet_.Links().AttachColumns(
        3, 1, MakeRecordColumns(1, 2, std::array{tsRecordSource{SampleDatabase::kPrice, {}}}));
    // Types 7250 while a service of the host refuses its next `count` calls. Either all of it is
    // stored, or the price stays at the 1 set here and the alert gives 7250 back. A shortened
    // number such as 250 would show that the first keys were lost.
    const auto enter = [&](tsCellPosition cell, Service refused, int32_t count, bool is_over_in_time) {
        SCOPED_TRACE(testing::Message() << "service " << static_cast<int>(refused) << ", " << count
                                        << " times, row " << cell.row);
        products.Set(SampleDatabase::kPrice.field, devhost::Value::Real(1));
        products.Save();
        sheet_.SetCurrentCell(cell, ScrollIntoView::kYes, RedrawMode::kNone);
        alerts.TakeShown();
        TestHost().Services().Refuse(refused, count);
        Type(L"7250");
        // A count of 0 ends the refusals before Enter. The host answers by then, so the entry must
        // be stored and not given back.
        if (is_over_in_time) TestHost().Services().Refuse(refused, 0);
        Press(key::kEnter);
        TestHost().Services().Refuse(refused, 0);

        const double price = products.Get(SampleDatabase::kPrice.field).AsReal();
        const std::vector<std::wstring> shown = alerts.TakeShown();
        const bool is_given_back = shown == std::vector{MessageText(tsMessage::kEntryNotTaken) + L"7250"};
        EXPECT_TRUE(shown.empty() || is_given_back) << testing::PrintToString(shown);
        EXPECT_EQ(price, is_given_back ? 1 : 7250);
        EXPECT_FALSE(is_given_back && is_over_in_time);
    };
    // Five services, three counts, two cells and both endings make 60 runs. The counts let the
    // refusals end early in the entry or go on through it.
    for (const Service refused : {Service::kDescribeField, Service::kIsTableReadOnly, Service::kGetTableState,
                                  Service::kGetTableAccessMode, Service::kIsTableIdle}) {
        for (const int32_t count : {1, 2, 8}) {
            for (const tsCellPosition cell : {At(L"A1"), At(L"B3")}) {
                enter(cell, refused, count, true);
                enter(cell, refused, count, false);
            }
        }
    }

    // Nor does it open a lock.
    alerts.TakeShown();
    products.settings.read_only = true;
    sheet_.SetCurrentCell(At(L"A1"), ScrollIntoView::kYes, RedrawMode::kNone);
    // This time the table really is read-only, and the refusals hide that while the entry begins.
    // Enter must find the lock after all, so the whole text comes back with the message for a cell
    // that was locked meanwhile.
    TestHost().Services().Refuse(Service::kIsTableReadOnly, 2);
    Type(L"7250");
    Press(key::kEnter);
    EXPECT_EQ(alerts.TakeShown(), std::vector{MessageText(tsMessage::kCellLockedMeanwhile) + L"7250"});
    StartNewDocument(sheet_);
}

TEST_F(Editing, TheEntryBarTakesTheFocusOnlyForACellThatIsNotLocked) {
    sheet_.ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOn});
    EXPECT_FALSE(Entry().RequestFocus());
    sheet_.ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOff});
    Type(L"5");
    EXPECT_TRUE(Entry().RequestFocus());
}

// An alert cuts a long text, and has question marks for letters that the Mac did not know.
TEST_F(Editing, AnEntryThatNoAlertCanShowIsGivenBackOnTheClipboard) {
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    for (const std::wstring& entry : {std::wstring(300, L'x'), std::wstring(L"\u0414\u0430")}) {
        SCOPED_TRACE(entry);
        // The cell has to be open when the typing begins and locked before Enter. Had it been
        // locked at the start, no editor would have opened and there would be no entry to give
        // back.
        sheet_.ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOff});
        alerts.TakeShown();
        Type(entry);
        sheet_.ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOn});
        Press(key::kEnter);
        EXPECT_EQ(Shown(L"A1"), L"");
        EXPECT_EQ(gClipScrap->GetText().value().ToWide(), entry);
        EXPECT_EQ(alerts.TakeShown(), std::vector{MessageText(tsMessage::kCellLockedMeanwhile) +
                                                  MessageText(tsMessage::kIsOnClipboard)});
    }
}

// Nor does the alert show a cut text as if it were the whole.
TEST_F(Editing, AnEntryThatTheClipboardDoesNotTakeLeavesWhatWasCopied) {
    // One attempt to put a text on the clipboard uses up two calls. Two refusals spoil the first
    // attempt, and the next succeeds. Four spoil the second one too, and then the text copied
    // before must still be there and the alert must say so.
    constexpr int32_t kPutsOfAText = 2;
    const std::wstring entry(300, L'x');
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    for (const auto& [refusals, copied, message] :
         {std::tuple{kPutsOfAText, entry, tsMessage::kIsOnClipboard},
          {2 * kPutsOfAText, std::wstring(L"copied"), tsMessage::kIsNotOnClipboard}}) {
        SCOPED_TRACE(copied);
        sheet_.ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOff});
        gClipScrap->Clear();
        gClipScrap->PutText(VText(L"copied"));
        alerts.TakeShown();
        Type(entry);
        sheet_.ApplyStyle(Block(L"A1"), {.locked = tsFlag::kOn});
        // Comes after the text "copied" has been put on the clipboard, since that would use up
        // refusals as well.
        TestHost().Services().Refuse(Service::kPutScrapData, refusals);
        Press(key::kEnter);
        EXPECT_EQ(gClipScrap->GetText().value_or(VText()).ToWide(), copied);
        const std::vector<std::wstring> shown = alerts.TakeShown();
        ASSERT_EQ(shown.size(), 1U);
        EXPECT_TRUE(shown[0].starts_with(MessageText(tsMessage::kCellLockedMeanwhile) + MessageText(message)))
            << shown[0];
    }
}

// The new record's row would end the entry in the middle of a word, which what is typed next would replace.
TEST_F(Editing, ANewRecordWaitsForTheEndOfAnEntry) {
    const SampleDatabase database;
    devhost::Table& products = database.Products();
    sheet_.Links().AttachColumns(
        1, 1, MakeRecordColumns(1, 1, std::array{tsRecordSource{SampleDatabase::kName, {}}}));
    // The first row below the list. Adding a record makes the list claim this row and push down
    // what stands there.
    const int32_t end = products.SelectionSize() + 1;
    sheet_.SetCurrentCell({2, end}, ScrollIntoView::kYes, RedrawMode::kNone);

    Type(L"To");
    products.AddRecord({});
    // Tells the sheet of the new record, and Settle gives it time to act. It has to wait all the
    // same, or "tal" would begin a second entry and replace "To".
    TestHost().Get<devhost::Links>().Notify();
    window_.Settle();
    Type(L"tal");
    Press(key::kEnter);
    window_.Settle();
    // The new row was put in once the entry had ended, so the whole word stands one row lower than
    // where it was typed.
    EXPECT_EQ(sheet_.GetCellText({2, end + 1}).ToWide(), L"Total");
    StartNewDocument(sheet_);
}

TEST_F(Editing, AnEntryBelowTheRecordsDoesNotBecomeTheNextOnes) {
    const SampleDatabase database;
    devhost::Table& products = database.Products();
    sheet_.Links().AttachColumns(
        1, 1, MakeRecordColumns(1, 1, std::array{tsRecordSource{SampleDatabase::kName, {}}}));
    const int32_t end = products.SelectionSize() + 1;
    sheet_.SetCurrentCell({1, end}, ScrollIntoView::kYes, RedrawMode::kNone);

    Type(L"Total");
    products.AddRecord({});
    // Here the row of the new record comes in while the entry is still open, in the column of the
    // names itself. The entry has to move down with its cell: the new record keeps its empty name,
    // and the text lands in row end + 1.
    sheet_.Links().Refetch();
    Press(key::kEnter);
    EXPECT_TRUE(products.Selected(end)[0].AsText().empty());
    EXPECT_EQ(sheet_.GetCellText({1, end + 1}).ToWide(), L"Total");
    StartNewDocument(sheet_);
}

// The rows of a list go with its last column, as far as nothing stands in them.
TEST_F(Editing, AnEntryBesideTheRecordsKeepsItsRowWhenTheirColumnsGo) {
    const SampleDatabase database;
    sheet_.Links().AttachColumns(
        1, 1, MakeRecordColumns(1, 1, std::array{tsRecordSource{SampleDatabase::kName, {}}}));
    const tsCellPosition cell{2, database.Products().SelectionSize()};
    sheet_.SetCurrentCell(cell, ScrollIntoView::kYes, RedrawMode::kNone);

    Type(L"Note");
    // Removes the only linked column while the entry stands beside its last record. The row would
    // be given up as an empty one, but the open entry has to count as something that stands in it.
    sheet_.Links().CloseUpLinkedColumns(1, 1);
    EXPECT_FALSE(sheet_.Links().GetRange());
    Press(key::kEnter);
    EXPECT_EQ(sheet_.GetCellText(cell).ToWide(), L"Note");
    EXPECT_TRUE(sheet_.UndoMgr().CanUndo());
    StartNewDocument(sheet_);
}

// What is typed next would replace a value of the record that has come into the row.
TEST_F(Editing, TypingGoesOnInTheSameRecordThoughAMethodSortsTheListAsItIsSaved) {
    const SampleDatabase database;
    devhost::Table& products = database.Products();
    int32_t stamped = 0;
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        // Does nothing while `stamped` is 0. With 1 it changes the stock of the saved record only,
        // with 2 also that of the next one, moving on between the two.
        for (int32_t count = stamped; count > 0; --count) {
            products.Set(SampleDatabase::kStock.field, devhost::Value::Long(99));
            products.Save();
            if (count > 1) products.Goto(products.Position() + 1);
        }
        products.Save();
        products.Reorder(
            database->SortedPositions(SampleDatabase::kProducts, {{SampleDatabase::kName, true}}));
    });
    // Brings the records into the order of their names, as the first check of the content shows,
    // so that each later save moves only the record whose name was typed.
    products.Reorder({4, 3, 2, 1, 5});
    const std::vector<tsRecordSource> sources{
        {SampleDatabase::kName, {}}, {SampleDatabase::kPrice, {}}, {SampleDatabase::kStock, {}}};
    sheet_.Links().AttachColumns(1, 1, MakeRecordColumns(1, 1, sources));
    const auto content = [&] {
        std::wstring items;
        for (int32_t row = 1; row <= 5; ++row) {
            for (int32_t column = 1; column <= 3; ++column)
                items += sheet_.GetCellText({column, row}).ToWide() + (column < 3 ? L" " : L"|");
        }
        return items;
    };
    ASSERT_EQ(content(), L"Bulb 2.75 140|Chair 75.25 8|Desk 180 3|Lamp 24.5 12|Shelf 42 0|");

    // Chair becomes Stool and goes from the second row to the fifth. Tab must lead to the price of
    // that same record, B5, as the price in B2 now belongs to another.
    Select(L"A2");
    Type(L"Stool");
    Press(key::kTab);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"B5"));
    Type(L"5");
    Press(key::kTab);
    Type(L"7");
    Press(key::kEnter);
    EXPECT_EQ(content(), L"Bulb 2.75 140|Desk 180 3|Lamp 24.5 12|Shelf 42 0|Stool 5 7|");

    sheet_.Settings().arrow_key_mode = 0;
    // These keys end an entry whose record moves away. Return in the last row goes to the empty
    // row below the list. Right, Enter and Tab follow the record: Cup goes to row 2, so Right
    // leads to B2, and Table goes to row 5, where Enter stays on it.
    for (const auto& [cell, name, pressed, next] : {std::tuple{L"A5", L"Axe", key::kReturn, L"A6"},
                                                    {L"A1", L"Cup", key::kRight, L"B2"},
                                                    {L"A2", L"Table", key::kEnter, L"A5"},
                                                    {L"A5", L"Tub", key::kTab, L"B5"}}) {
        SCOPED_TRACE(name);
        Select(cell);
        Type(name);
        Press(pressed);
        EXPECT_EQ(sheet_.GetCurrentCell(), At(next));
    }
    EXPECT_EQ(content(), L"Bulb 2.75 140|Desk 180 3|Lamp 24.5 12|Shelf 42 0|Tub 5 7|");

    // Who types down a column, or clicks into another row, means the record that stood there.
    const auto click = [&](std::wstring_view cell) {
        const VRect rect = sheet_.GetCellRect(At(cell), Zoom::kZoomed);
        for (int16_t count = 1; count <= 2; ++count) {  // A double click means one record too.
            VClic press(rect.left + 5, rect.top + 5, {.click_count = count});
            Part().DispatchClick(press);
        }
        Press(key::kEscape);
    };
    // These go by the record that stood in the target row before the save. Bulb becomes Rug and
    // moves to row 3, so Desk, which was below it, is now in row 1, and Return leads to A1. A
    // click on C5 in the entry's own row follows the entry instead: Ax goes to row 1, hence C1.
    for (const auto& [cell, name, lead_on, next] :
         {std::tuple{L"A1", L"Rug", std::function([&] { Press(key::kReturn); }), L"A1"},
          {L"A5", L"Cup", [&] { Press(key::kReturn, kShift); }, L"A5"},
          {L"A1", L"Vase", [&] { click(L"B2"); }, L"B1"},
          {L"A5", L"Ax", [&] { click(L"C5"); }, L"C1"},
          {L"A1", L"Tap",
           [&] {
               sheet_.Settings().enter_action = tsEnterAction::kReturn;
               Press(key::kEnter);
           },
           L"A1"}}) {
        SCOPED_TRACE(name);
        Select(cell);
        Type(name);
        lead_on();
        EXPECT_EQ(sheet_.GetCurrentCell(), At(next));
    }
    EXPECT_EQ(content(), L"Desk 180 3|Lamp 24.5 12|Rug 2.75 140|Shelf 42 0|Tap 5 7|");

    // Return at the end of a selection goes to the top of its next column.
    sheet_.SetSelection({1, 2, 2, 3}, SelectionChange::kReplace, At(L"A3"), RedrawMode::kNone);
    Type(L"Able");
    Press(key::kReturn);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"B3"));
    EXPECT_EQ(sheet_.GetCellText(At(L"A3")), L"Lamp");

    // A double click whose first press has ended no entry leads where it always does.
    RecordingMethod take_click(L"TakeClick", [] { return devhost::Value::Boolean(true); });
    // The method takes both events, so the two calls show that the press and the double click each
    // still reach the host.
    for (const tsHostEvent event : {tsHostEvent::kClick, tsHostEvent::kDoubleClick})
        sheet_.HostHooks().events.Set(static_cast<int32_t>(event), take_click.Name());
    click(L"B2");
    EXPECT_EQ(take_click.TakeCalls().size(), 2U);

    // A method may change another field too. If it does so in several records, nobody can tell which it was.
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    // At first the method changes one record, and the entry can still be followed to row 5. The
    // second time it changes two, so the current cell stays in A1 and an alert says that the
    // records have moved.
    for (const auto& [name, next] : {std::pair{L"Vase", L"B5"}, {L"Wok", L"A1"}}) {
        SCOPED_TRACE(name);
        EXPECT_TRUE(alerts.TakeShown().empty());
        ++stamped;
        Select(L"A1");
        Type(name);
        Press(key::kTab);
        EXPECT_EQ(sheet_.GetCurrentCell(), At(next));
    }
    EXPECT_EQ(alerts.TakeShown(), std::vector{MessageText(tsMessage::kRecordsHaveMoved)});
    StartNewDocument(sheet_);
}

// The entry's own record may stay in its row while the others change places around it.
TEST_F(Editing, ReturnLeadsToTheRecordBelowThoughTheFirstSaveSortsTheListAroundTheEntry) {
    const SampleDatabase database;
    devhost::Table& products = database.Products();
    // Shows the five records in reverse, and SelectAll in the save turns them round again. The
    // third is in the middle both times, so a sheet that looks only at the entry's own row would
    // see no change.
    products.Reorder({5, 4, 3, 2, 1});
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        products.Save();
        products.SelectAll();
    });
    const std::vector<tsRecordSource> sources{{SampleDatabase::kName, {}}, {SampleDatabase::kPrice, {}}};
    sheet_.Links().AttachColumns(1, 1, MakeRecordColumns(1, 1, sources));
    const VText below = sheet_.GetCellText(At(L"A4"));
    Select(L"B3");
    Type(L"7");
    Press(key::kReturn);
    // The record below the entry goes from row 4 to row 2, and Return has to follow it there.
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"B2"));
    EXPECT_EQ(sheet_.GetCellText(At(L"A2")), below);
    StartNewDocument(sheet_);
}

// The sheet saves what a bound cell holds before it goes to another record.
TEST_F(Editing, AClickLeadsToItsRecordThoughAnEntryInABoundCellSortsTheList) {
    const SampleDatabase database;
    devhost::Table& products = database.Products();
    products.Reorder({5, 4, 3, 2, 1});
    const std::vector<tsRecordSource> sources{{SampleDatabase::kName, {}}, {SampleDatabase::kPrice, {}}};
    sheet_.Links().AttachColumns(1, 1, MakeRecordColumns(1, 1, sources));
    sheet_.SetFieldCell(At(L"D1"), SampleDatabase::kName);
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        products.Save();
        products.SelectAll();
    });
    const std::wstring clicked = Shown(L"A2");
    Select(L"D1");
    Type(L"Stool");
    const VRect rect = sheet_.GetCellRect(At(L"B2"), Zoom::kZoomed);
    VClic press(rect.left + 5, rect.top + 5);
    // The click ends the entry in D1, and saving its record turns the list round. The clicked
    // record was in row 2 and is now in row 4, so the click must lead to B4 and the 7 must become
    // the price of that record.
    Part().DispatchClick(press);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"B4"));
    Type(L"7");
    Press(key::kEnter);
    EXPECT_EQ(Shown(L"A4") + L" " + Shown(L"B4") + L" " + Shown(L"A5"), clicked + L" 7 Stool");
    StartNewDocument(sheet_);
}

// Somebody may have gone on in another window meanwhile, in a field of another table.
TEST_F(Editing, AnEntryGoesIntoNoOtherRecordThoughTheSheetFirstSavesOneThatSortsTheList) {
    const SampleDatabase database;
    devhost::Table& products = database.Products();
    devhost::Table& suppliers = *database->FindTable(SampleDatabase::kSuppliers);
    sheet_.Links().AttachColumns(
        1, 1, MakeRecordColumns(1, 1, std::array{tsRecordSource{SampleDatabase::kName, {}}}));
    const OffScreenArea other;
    suppliers.Goto(1);
    ASSERT_TRUE(other.Sheet().SetFieldCell(At(L"A1"), SampleDatabase::kSupplierName));
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        products.Save();
        // Only the save that first brings Elder into the suppliers turns the list round. The saves
        // that follow leave it alone, so the order does not change a second time.
        if (suppliers.Selected(1)[1].AsText() == L"Elder") return;
        suppliers.Save();
        products.Reorder({5, 4, 3, 2, 1});
    });
    const std::wstring last = products.Records()[4][0].AsText();
    Select(L"A1");
    Type(L"Stool");
    // Leaves a change in the other sheet that is not saved yet. The Enter below makes it be saved
    // first, which turns the products round and puts the fifth record into the row where Stool was
    // typed.
    ASSERT_TRUE(other.Sheet().SetCellValue(At(L"A1"), std::make_unique<VText>(L"Elder")));
    Press(key::kEnter);
    EXPECT_EQ(suppliers.Selected(1)[1].AsText(), L"Elder");
    EXPECT_EQ(products.Records()[4][0].AsText(), last);
    StartNewDocument(sheet_);
}

// Elements are known by the arrays beside theirs, but may share all that these hold. A program may also
// change the very element in which somebody types.
TEST_F(Editing, AnEntryForAnElementDoesNotGoIntoAnotherThatHasComeThere) {
    using Texts = std::vector<std::wstring>;
    struct Change {
        Texts names;
        Texts rooms;
        std::wstring then;  ///< The first two names once "Lamp" has been typed over the first.
    };
    const Change before{{L"Bulb", L"Desk"}, {L"hall", L"hall"}, {}};
    // Seen from an entry typed over Bulb in the first row: the two change places, one comes in
    // above it, it is deleted, only its neighbour changes, or its own name and the neighbour's
    // room change. In the fourth case alone does the entry still belong to the first row and get
    // stored.
    const Change changes[] = {{{L"Desk", L"Bulb"}, {L"hall", L"hall"}, L"Desk|Bulb"},
                              {{L"Axe", L"Bulb", L"Desk"}, {L"hall", L"hall", L"hall"}, L"Axe|Bulb"},
                              {{L"Desk"}, {L"hall"}, L"Desk|"},
                              {{L"Bulb", L"Axe"}, {L"hall", L"hall"}, L"Lamp|Axe"},
                              {{L"Chair", L"Desk"}, {L"hall", L"attic"}, L"Chair|Desk"}};
    devhost::Variables& variables = TestHost().Get<devhost::Variables>();
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    const auto set = [&](const Change& change) {
        variables.Set(L"names", devhost::Value::TextArray(change.names));
        variables.Set(L"rooms", devhost::Value::TextArray(change.rooms));
        // Tells the sheet only after both arrays are set, as it would otherwise see them with
        // different lengths.
        TestHost().Get<devhost::Links>().Notify();
    };
    for (const bool is_alone : {true, false}) {
        set(before);
        std::vector<VText> arrays{VText(L"names")};
        if (!is_alone) arrays.emplace_back(L"rooms");
        sheet_.Links().AttachColumns(1, 0, MakeArrayColumns(sheet_, 1, arrays, std::nullopt));
        for (const Change& change : changes) {
            // The room that sets this change apart is in the second array, which is not attached
            // in the first pass.
            if (is_alone && change.rooms.back() == L"attic") continue;
            SCOPED_TRACE(change.then);
            set(before);
            Select(L"A1");
            Type(L"Lamp");
            alerts.TakeShown();
            set(change);
            Press(key::kEnter);
            EXPECT_EQ(Shown(L"A1") + L"|" + Shown(L"A2"), change.then);
            // An alert must come exactly when the entry was not stored, so no text is lost without
            // a word, and no stored one is given back.
            EXPECT_EQ(alerts.TakeShown().empty(), change.then.starts_with(L"Lamp"));
        }
        // An equal element has come into the place of the entry's own.
        set({{L"Axe", L"Bulb", L"Bulb"}, {L"hall", L"hall", L"hall"}, {}});
        // The second row holds the first of two equal elements. When Axe goes, the other Bulb
        // comes into that row, so comparing the content of the row alone would find nothing
        // changed. The entry must still be given back.
        Select(L"A2");
        Type(L"Lamp");
        set({{L"Bulb", L"Bulb"}, {L"hall", L"hall"}, {}});
        Press(key::kEnter);
        EXPECT_EQ(Shown(L"A1") + L"|" + Shown(L"A2"), L"Bulb|Bulb");
        EXPECT_FALSE(alerts.TakeShown().empty());
    }
    StartNewDocument(sheet_);
    variables.Clear();
}

// Who closes one order after the other in a list of the open ones needs no word about it, unless they type on
// for the one that has gone.
TEST_F(Editing, TypingGoesOnInTheNextRecordWhereAnEntryTakesItsOwnOutOfTheList) {
    const SampleDatabase database;
    devhost::Table& products = database.Products();
    // Each save narrows the list to the records with a stock below 1000, so typing 1000 takes the
    // saved record out of it.
    const ServiceSpy save(Service::kSaveRecord, [&](ServiceRecord&) {
        products.Save();
        products.Select([](const devhost::Record& record) { return record[2].AsLong() < 1000; });
    });
    const std::vector<tsRecordSource> sources{
        {SampleDatabase::kName, {}}, {SampleDatabase::kStock, {}}, {SampleDatabase::kPrice, {}}};
    sheet_.Links().AttachColumns(1, 1, MakeRecordColumns(1, 1, sources));
    sheet_.Links().AttachColumns(1, 1, MakeRecordColumns(1, 4, {{{SampleDatabase::kStock, {}}}}));
    sheet_.Settings().arrow_key_mode = 0;
    devhost::Alerts& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    // Return and Down lead to the next record, which has moved up into row 2. Enter stays in that
    // row, and Tab from D2 leaves the linked columns, so none of these needs an alert. Tab and
    // Right from B2 would go on to the price of the record that has gone, so they stay and say so.
    for (const auto& [cell, pressed, next, is_told] : {std::tuple{L"B2", key::kReturn, L"B2", false},
                                                       {L"B2", key::kEnter, L"B2", false},
                                                       {L"B2", key::kDown, L"B2", false},
                                                       {L"D2", key::kTab, L"E2", false},
                                                       {L"B2", key::kTab, L"B2", true},
                                                       {L"B2", key::kRight, L"B2", true}}) {
        SCOPED_TRACE(pressed);
        // The pass before left four of the five records in the list. Selecting them all and
        // fetching them anew gives each pass the same start.
        products.SelectAll();
        sheet_.Links().Refetch();
        Select(cell);
        Type(L"1000");
        Press(pressed);
        EXPECT_EQ(products.SelectionSize(), 4);
        EXPECT_EQ(sheet_.GetCurrentCell(), At(next));
        EXPECT_EQ(alerts.TakeShown().size(), is_told ? 1U : 0U);
        // Takes the 1000 back out of the record. Otherwise the next save would drop this record as
        // well as its own, and three would be left where four are expected.
        sheet_.UndoMgr().Undo();
    }
    StartNewDocument(sheet_);
}

}  // namespace
