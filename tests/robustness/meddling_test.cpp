// A host method that changes, reloads or closes the sheet from within whatever has called it.

#include <filesystem>
#include <thread>

#include "devhost/database/database.h"
#include "devhost/database/links.h"
#include "devhost/drags/drags.h"
#include "devhost/forms/forms.h"
#include "devhost/table_forms/passive_area.h"
#include "documents/text/plain_text.h"
#include "graphics/print/print_session.h"
#include "host/scrap/clip_scrap.h"
#include "robustness/random_edits.h"
#include "robustness/scripted_area.h"
#include "robustness/watchdog.h"
#include "sheet/content/fit_rows.h"
#include "sheet/controls/column_popups.h"
#include "sheet/controls/control_cell.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/array_column.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/band_printer.h"
#include "sheet/printing/sheet_pages.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/shared_state.h"
#include "sheet/undo/undo_manager.h"
#include "support/canvas.h"
#include "support/dialog_user.h"
#include "support/printer_defaults.h"
#include "support/sample_database.h"
#include "support/scratch_folder.h"
#include "text/controls/drop_down.h"
#include "values/streams/handle_stream.h"

namespace {

using namespace area_command;

// Meddle picks one of these in two of three edits, and otherwise a random one. They replace the
// document, cut lines away, undo, or change panes and links under the code that called the method.
// $blank comes from Victim's constructor and $whole from the start of Suffer, so neither is set
// before those have run.
constexpr std::string_view kDrasticEdits[] = {
    "BlobToDocument $s $whole",
    "BlobToDocument $s $blank",
    "SetSheetProperty $s ? ?",
    "DeleteRows $s 1 9 \n DeleteColumns $s 1 9",
    "SelectRange $s 1 1 9 9 0 \n ClearSelection $s 1 1 1 1",
    "SelectAll $s 1",
    "RunAreaCommand $s $Undo \n RunAreaCommand $s $Undo",
    "SplitPaneRow $s 1 60 0 \n FreezePanes $s ?",
    "UnfreezePanes $s \n RemovePaneRow $s 1",
    "RemoveLinkedColumns $s # 1 \n RemovePicture $s 1",
};

/// An area with the default settings and random content, and the method "Meddle".
class Victim : public ScriptedArea {
public:
    template <typename... Where>
    explicit Victim(Case& current, Where... where) : ScriptedArea(where...), current_(current) {
        // The members are ready by now, so the host may already call the method during the edits
        // below. Meddle then returns at once, as meddlings_left_ is still 0.
        constexpr int kEdits = 6;
        SetEditVariables();
        Run("SetSheetProperty $s $ColumnCount 40 \n SetSheetProperty $s $RowCount 90");
        // Taken between setting the size and Furnish, so that loading $blank later swaps the
        // furnished sheet for one with none of that content.
        Run("blank = DocumentToBlob $s");
        Furnish();
        for (int edit = 0; edit < kEdits; ++edit) Do(MakeEdit(current));
    }

    // The script is noted after its marks are filled in and before it runs. The notes of a case
    // therefore end with the script at fault even if that one does not come back.
    void Do(std::string_view marked_script) {
        const std::string script = FillIn(current_, marked_script);
        current_.Note(script);
        Try(script);
    }

    /// Takes steps for as long as the area is open, with the method at work.
    void Suffer(int steps, const std::function<void()>& step) {
        // Holds what the caller has prepared, such as formulas added before Suffer. A step or a
        // meddling that loads $whole brings those back, and with them the calls of the method.
        Run("whole = DocumentToBlob $s");
        // A meddling may close the area, so this is asked before each step. With 6 steps and an
        // area that closes in the second, the loop ends after two and the checks below are left
        // out.
        for (; steps > 0 && IsOpen(); --steps) {
            meddlings_left_ = kMeddlingsInAStep;
            step();
            // From here on the method only returns its value. Drawing, saving and loading below
            // then show what state the steps have left, without new changes in between.
            meddlings_left_ = 0;
        }
        if (!IsOpen()) return;
        Draw();
        // Loading what was just saved shows that the document can still be written and read as a
        // whole after all that was done to it.
        Run("saved = DocumentToBlob $s \n BlobToDocument $s $saved");
        ExpectWorking();
    }

    // Reached from the method itself, and also directly from a timer, from visits to forms and
    // from the user of a printer dialog. Outside a step of Suffer, or once the area is closed, it
    // does nothing.
    void Meddle() {
        if (meddlings_left_ == 0 || !IsOpen()) return;
        // Counted before the edit, because the edit may recalculate a formula that calls the
        // method again. With 2 left, a second meddling can run inside the first, and a third call
        // returns at once, so the nesting ends.
        --meddlings_left_;
        const bool closes = current_.OneIn(6);
        current_.Note(closes ? "# a method closes the area" : "# a method begins");
        // Nothing may follow in this call, as a further script would have no area to work on.
        if (closes) return Close();
        Do(current_.OneIn(3) ? MakeEdit(current_) : current_.OneOf(kDrasticEdits));
        current_.Note("# and ends");
    }

    void AddFormulas() {
        // The delimiter "script" is needed because the formulas contain a parenthesis followed by
        // a quotation mark, which would end a plain raw string. Three of the four formulas call
        // the method. The LOOKUP does not, but may read cells that do.
        Do(R"script(SetCellFormula $s # # "=Meddle(^)+SUM(A1:^)"
                    SetCellFormula $s # # "=Meddle(^)"
                    SetCellFormula $s # # "=LOOKUP(^;A1:A9;A1:A9)"
                    SetCellFormula $s # # "=^+^+Meddle(1)")script");
        // In a third of the calls each, a linked column and a picture name the method too, so that
        // it is also reached by ways other than a cell's formula.
        if (current_.OneIn(3)) Do(R"(InsertFieldColumns $s # # 1 [0 1] [1 2] ["Meddle" ""])");
        if (current_.OneIn(3)) Do(R"script(id = AddPicture $s $picture "Meddle" 0 0)script");
    }

private:
    static constexpr int kMeddlingsInAStep = 2;

    Case& current_;
    int meddlings_left_ = 0;
    // Declared after the members that its function reads, so that they are initialised before it
    // and destroyed after it. It meddles in half of the calls and gives 1 in any case, so that
    // formulas have a number to go on with.
    const RecordingMethod method_{L"Meddle", [this] {
                                      if (current_.OneIn(2)) Meddle();
                                      return devhost::Value::Real(1);
                                  }};
};

class AMeddlingMethod : public testing::Test {
protected:
    // Each case gets its own database and its own victim. The database is made first and so
    // outlives the sheet that may be linked to it. Without in_window, one victim in eight still
    // gets a window, and the others are off screen.
    static void RunVictims(uint32_t short_batch, bool in_window,
                           const std::function<void(Case&, Victim&)>& run) {
        RunCases(short_batch, [&](Case& current) {
            const SampleDatabase database;
            // Either branch is built directly in this variable, without a move. That matters
            // because the function in method_ holds the victim's own address.
            Victim victim =
                in_window || current.OneIn(8) ? Victim(current) : Victim(current, ScriptedArea::OffScreen{});
            run(current, victim);
        });
    }
};

TEST_F(AMeddlingMethod, InAFormula) {
    // Each of these has the sheet read, calculate, draw, store or load cells, so that a formula
    // among them may call the method in the middle of the work.
    static constexpr std::string_view kReadings[] = {
        "RunAreaCommand $s $Recalculate",
        "CellsToArray $s ? # # $texts 5",
        R"(FindAll $s "1" 1 0)",
        R"(ReplaceAll $s "1" "2" 1 0)",
        "SortByKey $s 1 1 5 5 ? # ?",
        "SelectRange $s 1 1 5 5 0 \n RunAreaCommand $s $Copy",
        "SelectRange $s 1 1 5 5 0 \n RunAreaCommand $s $ConvertToValues",
        "SelectRange $s 1 1 5 5 0 \n RunAreaCommand $s $FitColumns \n RunAreaCommand $s $FitRows",
        "SelectRange $s 1 1 5 5 0 \n cells = SelectionToBlob $s",
        "RunAreaCommand $s $Undo \n RunAreaCommand $s $Redo",
        "drawn = RangeToPicture $s 1 1 5 5 ?",
        "drawn = GetPicture $s 1 \n RefreshLinkedRange $s",
        "saved = DocumentToBlob $s",
        "BlobToDocument $s $whole",
        R"(ExportDocument $s "Meddled" 1 1)",
        R"(ExportDocument $s "Meddled" 1 2)",
        R"(ExportDocument $s "Meddled" 1 3)",
    };
    RunVictims(60, false, [](Case& current, Victim& victim) {
        // Done before Suffer, so that $whole has formulas as well. They are added again in each
        // step because a meddling may have removed them by then.
        victim.AddFormulas();
        victim.Suffer(6, [&] {
            victim.AddFormulas();
            victim.Do(current.OneIn(3) ? MakeEdit(current) : current.OneOf(kReadings));
            victim.Draw();
        });
    });
}

/// A program's method of that name, which runs a script when it is next called while it is armed.
class MeddleOnce {
public:
    // The flag is cleared before the script runs. If the script itself has the formula calculated
    // again, that call only gives 7, and the script does not start a second time. Tests check the
    // flag afterwards to be sure that the method was called at all.
    MeddleOnce(ScriptedArea& area, std::string script)
        : method_(L"Meddle", [this, &area, script = std::move(script)] {
              if (std::exchange(is_armed, false)) area.Run(script);
              return devhost::Value::Real(7);
          }) {}

    // Off at first, so that formulas can be entered and calculated while a test prepares its
    // sheet.
    bool is_armed = false;

private:
    const RecordingMethod method_;
};

/// What cells B1:B7 show, with blanks between them.
std::wstring ColumnB(const ScriptedArea& area) {
    std::wstring shown;
    // An empty cell adds just its blank, so the place of a value tells its row: two blanks at the
    // start mean that rows 1 and 2 are empty.
    for (int32_t row = 1; row <= 7; ++row) shown += area.Sheet().GetCellText({2, row}).ToWide() + L' ';
    return shown;
}

// A row that comes among cells while they are read goes with them, and costs neither the last one nor what is
// typed below.
TEST_F(AMeddlingMethod, InsertsARowWhileFormulasAreRead) {
    using Read = std::wstring (*)(ScriptedArea&);
    static constexpr struct {
        const char* what;
        Read read;
        const wchar_t* expected;
    } kReadings[] = {
        {"sorted",
         [](ScriptedArea& area) {
             // The range ends at row 6, but the new row pushes the 6 down to row 7. It is sorted
             // in with the rest only if the range follows its cells.
             area.Run("SortByKey $s 1 1 2 6 1 2 0");
             return ColumnB(area);
         },
         L"  5 6 7 8 9 "},
        {"converted",
         [](ScriptedArea& area) {
             area.Run("RunAreaCommand $s $ConvertToValues");
             return ColumnB(area);
         },
         L"  9 7 8 5 6 "},
        {"an array",
         [](ScriptedArea& area) {
             const std::string numbers =
                 area.Run("numbers = [0.0] \n CellsToArray $s 1 2 1 $numbers 6 \n print $numbers");
             return std::wstring(numbers.begin(), numbers.end());
         },
         L"0 0 9 7 8 5"},
        {"copied",
         [](ScriptedArea& area) {
             // Six rows are selected and seven lines come out: the new row has made the selection
             // longer, and the 6 in row 7 is still part of it.
             area.Run("SelectRange $s 2 1 2 6 0 \n RunAreaCommand $s $Copy");
             return gClipScrap->GetText().value_or(VText()).ToWide();
         },
         L"\r\r9\r7\r8\r5\r6\r"},
        {"exported",
         [](ScriptedArea& area) {
             VOwnedHandle text;
             VHandleStream stream(text);
             EXPECT_EQ(stream.OpenWriting(), kNoError);
             ExportText(area.Sheet(), stream, tsExportScope::kWholeSheet);
             EXPECT_EQ(stream.CloseWriting(), kNoError);
             // The bytes are widened into a string of their own while the lock holds them. The
             // writing has to be closed before that.
             const VHandleLock lock(text.Get());
             return std::wstring(lock.Bytes().begin(), lock.Bytes().end());
         },
         L"\t\t\r\n\t\t\r\n\t9\t\r\n\t7\t\r\n\t8\t\r\n\t5\t\r\n\t6\t\r\n"},
        {"found",
         [](ScriptedArea& area) {
             area.Run(R"(FindAll $s "9" 1 1)");
             // The 9 was entered in row 2. Row 3 is where it stands once the new row is in, so the
             // search must select the cell at its new place.
             return std::to_wstring(area.Sheet().GetCurrentCell().row);
         },
         L"3"},
        {"printed",
         [](ScriptedArea& area) {
             // Only the cell with the 6 is red. It moves from row 6 to row 7 while the page is
             // prepared or drawn, so red on the canvas means that the last row was not cut off.
             area.Sheet().ApplyStyle(tsRange::OfCell({2, 6}), {.back_color = tsColorPair::Both(kRedRGB)});
             Canvas canvas(816, 1054);
             const tsSheetPages pages(area.Sheet(), *area.Sheet().Printing().GetPrintSession(), false);
             pages.DrawPage(canvas, 1);
             return std::wstring(canvas.Count(kRedRGB) > 0 ? L"the last row" : L"not all");
         },
         L"the last row"},
    };
    for (const auto& [what, read, expected] : kReadings) {
        SCOPED_TRACE(what);
        ScriptedArea area;
        MeddleOnce method(area, "InsertRows $s 2 1");
        area.Run(R"script(SetCellReal $s 2 2 9
                          SetCellFormula $s 2 3 "=Meddle(1)"
                          SetCellReal $s 2 4 8
                          SetCellReal $s 2 5 5
                          SetCellReal $s 2 6 6)script");
        // Armed only now, since entering the formula above may already calculate it and would use
        // up the one insertion.
        method.is_armed = true;
        EXPECT_EQ(read(area), expected);
        EXPECT_FALSE(method.is_armed);
    }
}

// A command tries a formula that fails once, before it chooses the cells to read.
TEST_F(AMeddlingMethod, InsertsARowWhenAFailingFormulaIsTriedAgain) {
    static constexpr struct {
        std::wstring (*read)(ScriptedArea&);
        const wchar_t* expected;
    } kReadings[] = {
        {[](ScriptedArea& area) {
             area.Run("RunAreaCommand $s $ConvertToValues");
             return ColumnB(area);
         },
         L"   8 5   "},
        {[](ScriptedArea& area) {
             area.Run("SelectRange $s 2 1 2 6 0 \n RunAreaCommand $s $Copy");
             return gClipScrap->GetText().value_or(VText()).ToWide();
         },
         L"\r\r\r8\r5\r"},
    };
    for (const auto& [read, expected] : kReadings) {
        ScriptedArea area;
        int calls_left = 0;
        const RecordingMethod method(L"Meddle", [&] {
            // Calls during the preparation take the count below zero, where it does not meet 0
            // again. Once it is set to 2, the second call from then on inserts the row.
            if (--calls_left == 0) area.Run("InsertRows $s 2 1");
            return devhost::Value::Real(7);
        });
        area.Run(R"script(SetCellFormula $s 2 3 "=Meddle(1)/0"
                          SetCellReal $s 2 4 8
                          SetCellFormula $s 2 5 "=2+3")script");
        // The expected texts have 8 in row 4 and 5 in row 5, where the script puts them. A second
        // call would insert a row and move them to rows 5 and 6, so the comparison also shows that
        // the failing formula is tried only once.
        calls_left = 2;
        EXPECT_EQ(read(area), expected);
    }
}

// Whenever it does so, the last row is on paper.
TEST_F(AMeddlingMethod, InsertsARowAtSomeTimeOfAPrintJob) {
    PrinterDefaults printer_defaults;
    const ScratchFolder folder;
    for (int call = 1; call <= 4; ++call) {
        SCOPED_TRACE(call);
        ScriptedArea area;
        int calls_left = 0;
        const RecordingMethod method(L"Meddle", [&] {
            if (--calls_left == 0) area.Run("InsertRows $s 2 1");
            return devhost::Value::Real(7);
        });
        area.Variable(L"path") = devhost::Value::Text(folder.Path(L"job.ps"));
        area.Run(R"script(SetRowsHeight $s 1 9 500
                          SetCellFormula $s 2 3 "=Meddle(1)/0"
                          SetCellReal $s 2 4 8
                          SetPrintOption $s $Destination 5 $path)script");
        // The row comes with the first, second, third or fourth call of the job. If the job makes
        // fewer calls than that, it does not come at all and calls_left stays above 0.
        calls_left = call;
        area.Run("PrintSheet $s");
        const std::string job = folder.Read(L"job.ps");
        size_t pages = 0;
        // In PostScript, showpage puts out a finished page, so its occurrences are counted as
        // pages. Searching on from at + 1 gets past the last match.
        for (size_t at = 0; (at = job.find("showpage", at + 1)) != job.npos;) ++pages;
        // Four rows of 500 take two pages, two rows to a page. If the row was inserted, the 8 is
        // in row 5 and needs a third page.
        EXPECT_EQ(pages, calls_left > 0 ? 2u : 3u);

        // A form that the host prints meets the same method.
        Canvas canvas(400, 2600);
        tsBandPrinter bands(area.Sheet());
        calls_left = call;
        int32_t printed = 0;
        // A band of 510 has room for one row of 500, so each turn prints one, and the loop ends
        // when no full row is left. PrintRows gives the last row printed, which must be the last
        // one in use: 4, or 5 if the row was inserted.
        for (int32_t height = bands.GetPrintHeight(true); height > 500; height = bands.GetPrintHeight(false))
            printed = bands.PrintRows(canvas, {canvas.GetOffscreenWidth(), 510});
        EXPECT_EQ(printed, area.Sheet().GetUsedExtent().row);
    }
}

// The cell that takes a formula's place is searched like all others.
TEST_F(AMeddlingMethod, DeletesARowWhileTheNextMatchIsFound) {
    ScriptedArea area;
    MeddleOnce method(area, "DeleteRows $s 1 1");
    area.Run(R"script(SetCellFormula $s 2 3 "=Meddle(1)"
                      SetCellReal $s 2 4 8
                      SetCellReal $s 2 6 8)script");
    method.is_armed = true;
    // Reading B3 deletes row 1, so the formula goes to B2 and the 8 from B4 to B3, into the place
    // just read. Going straight on to row 4 would miss it and find the other 8, which is in row 5
    // by then.
    EXPECT_EQ(area.Run(R"(FindNext $s "8" 1 1 $column $row
                          print $row)"),
              "3");
    EXPECT_FALSE(method.is_armed);
}

// The last row is the one with a large font.
TEST_F(AMeddlingMethod, InsertsARowWhileRowsAreFitted) {
    static constexpr void (*kFits[])(ScriptedArea&) = {
        [](ScriptedArea& area) { area.Run("RunAreaCommand $s $FitRows"); },
        [](ScriptedArea& area) { area.Sheet().AutoFitSelectedRows(); },
        [](ScriptedArea& area) {
            GrowRowsToFit(area.Sheet(), {{2, 2, 2, 4}});
        },
        [](ScriptedArea& area) {
            VClic double_click(2, 2, {.click_count = 2});
            area.Sheet().FindPane(kFirstPane)->GetBand(Band::kTopLeft)->MouseDown(double_click);
        },
    };
    for (const auto fit : kFits) {
        ScriptedArea area;
        MeddleOnce method(area, "InsertRows $s 2 1");
        // Row 4 gets the large font and a height of only 12, and the insertion makes it row 5. A
        // height above 40 there can only come from a fit that has followed the row; one that kept
        // to rows 2 to 4 would leave it at 12.
        area.Sheet().ApplyStyle(tsRange::OfCell({2, 4}), {.font = {.size = 40}});
        area.Run(R"script(SetCellFormula $s 2 3 "=Meddle(1)"
                          SetCellReal $s 2 4 8
                          SetRowsHeight $s 4 4 12
                          SelectRange $s 2 2 2 4 0)script");
        method.is_armed = true;
        fit(area);
        EXPECT_FALSE(method.is_armed);
        EXPECT_GT(area.Sheet().GetRowHeight(5, Zoom::kUnzoomed), 40);
    }
}

// What the command meant has gone with its document, and the new one keeps its formulas and its order.
TEST_F(AMeddlingMethod, OpensADocumentThatTheCommandLeavesAlone) {
    for (const char* command : {"RunAreaCommand $s $ConvertToValues", "SortByKey $s 1 1 1 3 1 1 0"}) {
        SCOPED_TRACE(command);
        ScriptedArea area;
        MeddleOnce method(area, "BlobToDocument $s $other");
        // The copy in $other is made before the formula with the method is entered, so it has just
        // 9 in A1 and =A1-8 in A2. Converting would turn that formula into 1, and sorting upwards
        // would move it above the 9. Finding it unchanged in A2 rules out both.
        area.Run(R"script(SetCellReal $s 1 1 9
                          SetCellFormula $s 1 2 "=A1-8"
                          other = DocumentToBlob $s
                          SetCellFormula $s 1 3 "=Meddle(1)"
                          SetCellReal $s 3 3 1)script");
        method.is_armed = true;
        area.Run(command);
        EXPECT_FALSE(method.is_armed);
        EXPECT_EQ(area.Run("print GetCellFormula $s 1 2"), "=A1-8");
    }
}

// Nor does it hide or size any line there, which nobody might notice.
TEST_F(AMeddlingMethod, OpensADocumentWhoseLinesTheCommandLeavesAlone) {
    static constexpr struct {
        CommandID command;
        std::string_view selected;
    } kCommands[] = {{kHideRows, "SelectCell $s 1 1 0 \n SelectCell $s 4 4 1"},
                     {kHideColumns, "SelectCell $s 1 1 0 \n SelectCell $s 4 4 1"},
                     {kFitColumns, "SelectCell $s 4 4 0"},
                     {kFitRows, "SelectCell $s 4 4 0"}};
    for (const auto& [command, selected] : kCommands) {
        SCOPED_TRACE(command);
        ScriptedArea area;
        MeddleOnce method(area, "BlobToDocument $s $other");
        area.Run(R"script(SetCellReal $s 4 4 9
                          SetRowsHeight $s 4 4 50
                          other = DocumentToBlob $s
                          SetCellFormula $s 4 4 "=Meddle(1)"
                          RunAreaCommand $s $Recalculate)script");
        area.Run(selected);
        // Set after the cells are selected and the formula is calculated, so that the command
        // below is what makes the host call the method.
        area.Run(R"(SetEventMethod $s 8 "Meddle")");
        method.is_armed = true;
        area.Window().PlugIn().ExecuteAreaCommand(nullptr, command, 0);
        EXPECT_FALSE(method.is_armed);
        EXPECT_EQ(area.Sheet().GetColumnWidth(4, Zoom::kUnzoomed),
                  area.Sheet().GetColumnWidth(0, Zoom::kUnzoomed));
        EXPECT_EQ(area.Sheet().GetRowHeight(4, Zoom::kUnzoomed), 50);
        // A step to undo would belong to the former document and would change lines in the new
        // one.
        EXPECT_FALSE(area.Sheet().UndoMgr().CanUndo());
    }
}

// The cells that are cleared are those that have gone to the clipboard.
TEST_F(AMeddlingMethod, SortsCellsThatAreBeingCut) {
    ScriptedArea area;
    bool is_armed = false;
    const RecordingMethod method(L"Meddle", [&] {
        // Not disarmed by the first call, which does no harm: sorting cells that are in order
        // already leaves them as they are.
        if (is_armed) area.Run("SortByKey $s 1 1 1 4 1 1 0");
        return devhost::Value::Real(7);
    });
    area.Run(R"script(cells = [4.0 3.0 2.0 1.0]
                      ArrayToCells $s 1 1 1 0 $cells
                      SetCellFormula $s 2 1 "=Meddle(1)"
                      SetCellReal $s 3 3 1)script");
    is_armed = true;
    area.Run("SelectRange $s 1 1 2 2 0 \n RunAreaCommand $s $Cut");
    // Sorting turns 4 3 2 1 into 1 2 3 4 while A1:B2 is being copied. The clipboard gets 1 and 2,
    // and the same two are cleared, which leaves 3 and 4. Had the clipboard received 4 and 3,
    // clearing A1:A2 would have lost 1 and 2.
    EXPECT_EQ(area.Run("CellsToArray $s 1 1 1 $cells 4 \n print $cells"), "0 0 3 4");
    EXPECT_EQ(gClipScrap->GetText().value_or(VText()).ToWide(), L"1\t7\r2\t\r");
}

// The command stores what somebody is typing. That is a formula here, and rows are fitted to what it gives.
TEST_F(AMeddlingMethod, InsertsARowWhileACommandEndsAnEntry) {
    static constexpr struct {
        std::string_view command;
        std::string_view expected;
    } kCommands[] = {
        {"DeleteRows $s 4 1", "0 2 3 5 6 0"},          {"InsertRows $s 4 1", "0 2 3 0 4 5"},
        {"DeleteCells $s 1 4 1 3", "0 2 3 5 6 0"},     {"InsertCells $s 1 4 1 1", "0 2 3 0 4 5"},
        {"SortByKey $s 1 4 1 6 1 1 1", "0 2 3 6 5 4"},
    };
    // Another document that the method opens is not what the command was meant for.
    const auto try_all = [](const char* script, const char* expected_in_other) {
        for (const auto& [command, expected] : kCommands) {
            SCOPED_TRACE(command);
            ScriptedArea area;
            MeddleOnce method(area, script);
            // This can be done before the script, because nothing names the method until the typed
            // formula is stored.
            method.is_armed = true;
            area.Run(R"(cells = [2.0 3.0 4.0 5.0 6.0]
                    ArrayToCells $s 1 1 2 0 $cells
                    other = DocumentToBlob $s
                    SelectCell $s 1 1 0)");
            // Typed without Return, so the entry is still open when the command comes, and the
            // command has to store it first.
            for (const wchar_t character : std::wstring_view(L"=Meddle(1)")) {
                VKeySwitch key(character, key::kNone);
                area.Window().PlugIn().GetFocusFrame()->KeyDown(key);
            }
            area.Run(command);
            EXPECT_FALSE(method.is_armed);
            // Reads from row 2 on, which leaves out the typed formula in A1. With a null
            // expected_in_other, each command has a result of its own; otherwise the other
            // document must show its own numbers, untouched by any of them.
            EXPECT_EQ(area.Run("CellsToArray $s 1 1 2 $cells 6 \n print $cells"),
                      expected_in_other ? expected_in_other : expected);
        }
    };
    try_all("InsertRows $s 2 1", nullptr);
    try_all("BlobToDocument $s $other", "2 3 4 5 6 0");
}

/// As a person does. The method hears of the selection.
void PasteIntoSecondRow(ScriptedArea& area, MeddleOnce& method) {
    // The cell is selected before the method is set for the event, so that the method first hears
    // of a selection from the paste.
    area.Run(R"(SelectCell $s 1 2 0
                SetEventMethod $s 7 "Meddle")");
    method.is_armed = true;
    area.Window().PlugIn().ExecuteAreaCommand(nullptr, command_id::kPaste, 0);
    EXPECT_FALSE(method.is_armed);
}

// The host hears of the selection before the cells are pasted, and they go where it is then.
TEST_F(AMeddlingMethod, InsertsARowWhileCellsArePasted) {
    ScriptedArea area;
    MeddleOnce method(area, "InsertRows $s 1 1");
    area.Run(R"(cells = [1.0 2.0 3.0 4.0]
                ArrayToCells $s 1 1 1 0 $cells
                SelectRange $s 1 3 1 4 0
                RunAreaCommand $s $Copy)");
    PasteIntoSecondRow(area, method);
    // The selection is in A2 when row 1 is inserted, and moves to A3 with its cell. The column is
    // then 0 1 2 3 4, and pasting 3 and 4 from A3 on gives 0 1 3 4 4.
    EXPECT_EQ(area.Run("CellsToArray $s 1 1 1 $cells 5 \n print $cells"), "0 1 3 4 4");
}

TEST_F(AMeddlingMethod, OpensAnotherDocumentWhileCellsArePasted) {
    ScriptedArea area;
    MeddleOnce method(area, "BlobToDocument $s $other");
    area.Run(R"(SetCellReal $s 1 2 5
                other = DocumentToBlob $s
                SetCellReal $s 1 1 7
                SelectCell $s 1 1 0
                RunAreaCommand $s $Copy)");
    PasteIntoSecondRow(area, method);
    // The 5 is from the document that was opened. A 7 would mean that the paste had gone on and
    // written into it.
    EXPECT_EQ(area.Run("print GetCellReal $s 1 2"), "5");
}

// What it replaces becomes a part of a step that has thousands of records itself.
TEST_F(AMeddlingMethod, WritesAWholeColumnInAnswerToAnUndo) {
    constexpr int kRows = 3000;
    const std::string rows = std::to_string(kRows);
    ScriptedArea area;
    int row = 0;
    // Each call replaces the next 5 in column B by a 7. That row ends at 3000 shows that the undo
    // called the method once for each cell that it put back.
    const RecordingMethod method(L"Meddle", [&] {
        area.Run("SetCellReal $s 2 " + std::to_string(++row) + " 7");
        return devhost::Value();
    });
    area.Variable(L"cells") = devhost::Value::RealArray(std::vector<double>(kRows, 5));
    area.Run("SetSheetProperty $s $RowCount " + rows +
             "\nArrayToCells $s 1 1 1 0 $cells\nArrayToCells $s 1 2 1 0 $cells\nSelectRange $s 1 1 1 " +
             rows + " 0\nRunAreaCommand $s $Copy\nSelectCell $s 3 1 0");
    auto& plug_in = area.Window().PlugIn();
    plug_in.ExecuteAreaCommand(nullptr, command_id::kPaste, 0);
    area.Run("SelectRange $s 1 1 1 " + rows + " 0");
    plug_in.ExecuteAreaCommand(nullptr, kClearValues, 0);
    // Set only after the paste and the clearing, so that the calls counted come from the undo
    // alone.
    area.Run("SetEventMethod $s 9 \"Meddle\"");
    Watchdog().Run([&] { plug_in.ExecuteAreaCommand(nullptr, command_id::kUndo, 0); });
    EXPECT_EQ(row, kRows);
}

TEST_F(AMeddlingMethod, RemovesThePaneThatIsBeingDrawn) {
    for (const int fatal_call : {1, 2}) {
        for (const char* script : {"RemovePaneRow $s 1", "BlobToDocument $s $blank"}) {
            ScriptedArea area;
            int calls_left = 0;
            const RecordingMethod method(L"Meddle", [&] {
                if (--calls_left == 0) area.Run(script);
                return devhost::Value::Real(1);
            });
            area.Run(R"script(blank = DocumentToBlob $s
                              SplitPaneRow $s 1 60 0
                              SetCellFormula $s 1 1 "=Meddle(1)"
                              SetCellFormula $s 1 6 "=Meddle(2)"
                              SetCellReal $s 2 6 1
                              RunAreaCommand $s $Recalculate)script");
            // With 1, the pane goes at the first call of a formula during the drawing, with 2 at
            // the second, when part of the sheet has been dealt with. The check after Draw makes
            // sure that the call in question did come.
            calls_left = fatal_call;
            area.Draw();
            EXPECT_LE(calls_left, 0);
            area.ExpectWorking();
        }
    }
}

TEST_F(AMeddlingMethod, ReloadsTheDocumentOrLinksAgainWhileALinkedColumnIsBeingDeleted) {
    for (const char* script : {"BlobToDocument $s $whole", R"(LinkArrays $s ["list"])"}) {
        SCOPED_TRACE(script);
        ScriptedArea area;
        int calls_left = 0;
        const RecordingMethod method(L"Meddle", [&] {
            if (--calls_left == 0) area.Run(script);
            return devhost::Value::Real(1);
        });
        // No cell has a formula here. The method is called because the picture names it.
        area.Run(R"script(list = [1 2 3]
                          LinkArrays $s ["list"]
                          id = AddPicture $s $picture "Meddle" 0 0
                          whole = DocumentToBlob $s)script");
        calls_left = 2;  // The second comes while the column's rows go.
        area.Run("SetSheetProperty $s $ColumnCount 0");
        EXPECT_LE(calls_left, 0);
        area.Run("saved = DocumentToBlob $s \n BlobToDocument $s $saved");
    }
}

TEST_F(AMeddlingMethod, ShrinksTheGridUnderACommandThatWritesToIt) {
    for (const CommandID command : {kFitColumns, kFitRows, kConvertToValues, kSortDescending, kFillDown}) {
        SCOPED_TRACE(command);
        ScriptedArea area;
        MeddleOnce method(area, "SetSheetProperty $s $ColumnCount 1 \n SetSheetProperty $s $RowCount 1");
        area.Furnish();
        area.Run(R"script(SetCellFormula $s 1 2 "=Meddle(1)"
                          RunAreaCommand $s $Recalculate)script");
        method.is_armed = true;
        area.Try("RunAreaCommand $s " + std::to_string(command));
        // Not every command need have called the method. Disarmed, it cannot shrink the grid
        // during the checks that follow.
        method.is_armed = false;
        // Clipping changes the range of a cell that lies beyond the grid. Each cell still stored
        // must therefore come back as it is, or the command has written outside the one column and
        // row that are left.
        for (const auto [position, cell] : area.Sheet().AllCells())
            EXPECT_EQ(area.Sheet().ClipToGrid(tsRange::OfCell(position)), tsRange::OfCell(position));
        area.Run("saved = DocumentToBlob $s \n BlobToDocument $s $saved");
    }
}

TEST_F(AMeddlingMethod, ClosesTheAreaThatAReportOfChangesReaches) {
    for (const bool in_window : {false, true}) {
        // Built in place in both cases, so the reference that the method's function takes stays
        // valid.
        ScriptedArea area = in_window ? ScriptedArea() : ScriptedArea(ScriptedArea::OffScreen{});
        bool is_armed = false;
        const RecordingMethod method(L"Meddle", [&] {
            if (is_armed) area.Close();
            return devhost::Value::Real(1);
        });
        area.Sheet().Links().AttachColumns(1, 0, {std::make_shared<tsLinkedArrayColumn>(1, L"rows{Meddle}")});
        ScriptedArea::Variable(L"rows") = devhost::Value::Real(1);
        // Attaching the column and setting the variable may already read it. Only the report that
        // Notify brings is meant to close the area.
        is_armed = true;
        TestHost().Get<devhost::Links>().Notify();
        EXPECT_FALSE(area.IsOpen());
    }
}

/// A press at a place on the screen. The button is up again by the time that anything asks.
void PressAt(Victim& victim, VPoint point, uint32_t ticks) {
    EventRecord event = MakeAreaEvent(AreaEvent::kMouseDown);
    // The vertical coordinate comes first in this type, so y goes before x.
    event.where = {static_cast<int16_t>(point.y), static_cast<int16_t>(point.x)};
    event.when = ticks;
    victim.Window().Area().Send(event);
}

/// On the first cells or their headers.
void Click(Case& current, Victim& victim, uint32_t ticks) {
    const auto offset = [&](size_t limit) { return static_cast<int32_t>(current.Below(limit)); };
    tsTessera& sheet = victim.Sheet();
    // The list of a control would wait for the user.
    for (const auto [position, data] : sheet.AllCells()) {
        const tsControlSettings* control = ControlOf(data);
        // The click is dropped altogether, wherever the control is, as a random place might hit
        // it.
        if (control && control->HasList()) return;
    }
    PressAt(victim, sheet.GetScreenOrigin() + VPoint{offset(240), offset(110)}, ticks);
}

/// Where nothing is selected, Tab goes on to the tool bars. Their lists would wait for the user.
bool WouldOpenList(Victim& victim, UINT key) {
    // With no frame in focus, the cast gives null and the key may be sent.
    return key == VK_DOWN && dynamic_cast<VDropDown*>(victim.Window().PlugIn().GetFocusFrame());
}

TEST_F(AMeddlingMethod, InAnEventOrADrop) {
    static constexpr UINT kKeys[] = {'A', '1', VK_RETURN, VK_TAB, VK_DOWN, VK_NEXT, VK_DELETE, VK_ESCAPE};
    constexpr uint32_t kTicksBetweenClicks = 1000;
    devhost::Drags& drags = TestHost().Get<devhost::Drags>();
    // Kept outside the cases, so that time runs on from one victim to the next and the first click
    // in a new one is not close to the last in the former.
    uint32_t ticks = 0;
    RunVictims(10, true, [&](Case& current, Victim& victim) {
        for (int event = 0; event < tsSharedState::kEventCount; ++event) {
            if (!current.OneIn(3)) victim.Do("SetEventMethod $s " + std::to_string(event) + R"( "Meddle")");
        }
        if (current.OneIn(2)) {
            victim.Do("SetAreaOption $s $DragSources 2046 \n SetAreaOption $s $HostAreaOptions 2046");
            victim.Window().Show();
        }
        // Plays the hand of the person who drags: from wherever a drag starts, it moves 10 to the
        // right and 20 down. It refers to a local variable, so it is taken away again at the end
        // of the test.
        drags.hand = [&](POINT start) { return drags.MoveTo({start.x + 10, start.y + 20}); };
        if (current.OneIn(2)) victim.Do("SplitPaneRow $s 1 60 0");
        victim.Suffer(12, [&] {
            if (current.OneIn(4)) victim.AddFormulas();
            // Adding formulas may have run the method and closed the area, and the keys and clicks
            // below need its window.
            if (!victim.IsOpen()) return;
            if (current.OneIn(2)) {
                const UINT key = current.OneOf(kKeys);
                current.Note("# key " + std::to_string(key));
                if (!WouldOpenList(victim, key)) victim.Window().PressKey(key);
            } else if (current.OneIn(4)) {
                current.Note("# the focus leaves and returns");
                for (const bool active : {false, true}) {
                    // Asked both times, since the method may close the area as the focus leaves,
                    // before it can return.
                    if (victim.IsOpen()) victim.Window().Area().Activate(active);
                }
            } else {
                current.Note("# a click");
                // Usually far enough apart to be single clicks. One in four comes a single tick
                // after the last and may count as the second of a double click.
                ticks += current.OneIn(4) ? 1 : kTicksBetweenClicks;
                Click(current, victim, ticks);
            }
            victim.Draw();
        });
    });
    drags.hand = nullptr;
}

TEST_F(AMeddlingMethod, OfAControl) {
    RunVictims(4, true, [](Case& current, Victim& victim) {
        victim.Suffer(4, [&] {
            victim.Do(R"(SetCellControl $s 1 1 # "&" "Meddle" "" )");
            // Setting the control may already have let the method close the area, so the view is
            // looked up only in an open one. It can be null there too, if the cell has lost its
            // control.
            if (VFrame* control = victim.IsOpen() ? victim.Sheet().GetAttachedView({1, 1}) : nullptr) {
                const StTurn busy(victim.Window().PlugIn(), tsActor::kProgram);
                for (size_t uses = 1 + current.Below(3); uses > 0; --uses)
                    control->Notify(nullptr, tsControlSettings::kCommand);
            }
            victim.Draw();
        });
    });
}

/// Lets the method run while a list or a menu waits for the user, and then has Escape close it. The keys come
/// from another thread: while a list is open, the host serves only the plug-in's windows, and no timer.
class ListUser {
public:
    // The timer is started before victim_ is set, but its function runs only when this thread
    // handles messages, and so not before the constructor has ended.
    explicit ListUser(Victim& victim) : timer_(::SetTimer(nullptr, 0, kPause, OnTimer)) { victim_ = &victim; }
    ~ListUser() {
        ::KillTimer(nullptr, timer_);
        // Assigning an empty thread asks the old one to stop and waits for it. Only then can the
        // queue be emptied for good, as no further Escape will follow.
        hand_ = {};
        // A key that came too late would close the next dialog.
        for (MSG key; ::PeekMessageW(&key, nullptr, WM_KEYFIRST, WM_KEYLAST, PM_REMOVE);) continue;
    }

private:
    // In milliseconds. The method runs after about 60, and the first Escape comes after 120, so
    // the list is normally still open when the method is at work.
    static constexpr UINT kPause = 60;

    // The timer is ended first. Meddle may handle messages itself, and a second tick would start
    // it again from within.
    static void CALLBACK OnTimer(HWND, UINT, UINT_PTR timer, DWORD) {
        ::KillTimer(nullptr, timer);
        victim_->Meddle();
    }

    static void PressEscape(const std::stop_token& stop) {
        // Goes on every 120 ms until the destructor stops it, because one Escape may come before
        // the list is open, and the method may have opened something else that waits.
        while (!stop.stop_requested()) {
            ::Sleep(2 * kPause);
            for (const DWORD direction : {0, KEYEVENTF_KEYUP}) ::keybd_event(VK_ESCAPE, 0, direction, 0);
        }
    }

    // Static because a timer function gets no pointer of its own. There can thus be only one such
    // user at a time.
    static inline Victim* victim_;
    UINT_PTR timer_;
    std::jthread hand_{PressEscape};
};

TEST_F(AMeddlingMethod, WhileAListIsOpen) {
    uint32_t ticks = 0;
    RunVictims(4, true, [&](Case& current, Victim& victim) {
        victim.Window().Show();
        victim.Suffer(3, [&] {
            const bool in_column = current.OneIn(2);
            victim.Do(in_column          ? R"(LinkArrays $s ["dates"])"
                      : current.OneIn(2) ? R"(SetCellControl $s 1 1 4 "&" "Meddle" "")"
                                         : R"(SetCellControl $s 1 1 5 "&" "Meddle" "")");
            victim.Do("SelectCell $s 1 1 0");
            if (!victim.IsOpen()) return;
            tsTessera& sheet = victim.Sheet();
            // The method may have removed the linked column again, or the document with it, so a
            // missing one is passed over.
            if (const auto column = in_column ? sheet.Links().GetColumn(1) : nullptr)
                column->SetColumnControl(std::make_shared<tsColumnDatePopup>());
            const VScrolledView* view = VCellView::GetPartView(sheet.FindPane(kFirstPane));
            const VRect cell = sheet.GetCellRect({1, 1}, Zoom::kZoomed);
            // A place 10 from the right edge, halfway down the cell, where the press is to open
            // its list. Below, it is turned from the sheet's coordinates into the screen's by way
            // of the view's origin and how far it is scrolled.
            const VPoint arrow = {cell.Right() - 10, cell.top + cell.height / 2};
            // Has to exist before the press, which does not return until the list is closed.
            const ListUser user(victim);
            PressAt(victim, view->GetScreenOrigin() - view->GetScrollOrigin() + arrow, ticks += 1000);
        });
    });
}

/// While it lives, no dialog of Windows can open.
class NoSystemDialogs {
public:
    ~NoSystemDialogs() { ::UnhookWindowsHookEx(hook_); }

private:
    static LRESULT CALLBACK Refuse(int code, WPARAM window, LPARAM) {
        // For a window about to be created, a result other than 0 makes Windows give up on it. The
        // class of dialogs is known by its atom, which WC_DIALOG holds in its low word. All other
        // windows and events get 0 and go ahead.
        return code == HCBT_CREATEWND &&
               ::GetClassWord(reinterpret_cast<HWND>(window), GCW_ATOM) == LOWORD(WC_DIALOG);
    }

    HHOOK hook_ = ::SetWindowsHookExW(WH_CBT, Refuse, nullptr, ::GetCurrentThreadId());
};

/// Works one of the form's objects, unless that would end the form.
void Fiddle(Case& current, devhost::Form& form) {
    using enum devhost::ObjectKind;
    // Among them are an empty text, a word where a number may be due, a negative number and one
    // too large for 32 bits.
    static constexpr const wchar_t* kTexts[] = {L"", L"1", L"2", L"word", L"-1", L"99999999999"};
    devhost::FormObject& object = form.Objects()[current.Below(form.Objects().size())];
    // Buttons that accept or cancel are left alone, since the form must stay open for the steps
    // after this one.
    if (!form.IsUsable(object) || object.is_read_only || object.accepts || object.cancels) return;
    current.Note("# works " + devhost::Encode(form.Name() + L' ' + object.name, devhost::Encoding::kUtf8));
    if (object.kind == kEdit) return form.Type(object, current.OneOf(kTexts));
    if (!object.elements.empty())
        return form.Choose(object, 1 + static_cast<int32_t>(current.Below(object.elements.size())));
    if (object.kind == kButton || object.kind == kCheck || object.kind == kRadio) form.Click(object);
}

TEST_F(AMeddlingMethod, WhileADialogIsOpen) {
    static constexpr CommandID kWithDialog[] = {kDocumentInfo,  kPrintSettings, kPrintPreview,
                                                kPreferences,   kPasteSpecial,  kFind,
                                                kReplace,       kGoToName,      kSort,
                                                kDeleteCells,   kInsertCells,   kCellNames,
                                                kColumnWidth,   kRowHeight,     kCellStyle,
                                                kDefaultStyles, kCellBorders,   kImportFields,
                                                kImportReport,  kLinkCells,     kPastePictureField,
                                                kLinkRecords,   kLinkArrays,    kClearSpecial,
                                                kNewDocument};
    constexpr int kFiddles = 8;
    // A command may also open a dialog of Windows itself, which no visit below would answer, and
    // the test would wait for ever.
    const NoSystemDialogs no_system_dialogs;
    PrinterDefaults printer_defaults;
    devhost::Forms& forms = TestHost().Get<devhost::Forms>();
    RunVictims(std::size(kWithDialog) + 1, false, [&](Case& current, Victim& victim) {
        victim.Suffer(2, [&] {
            for (const auto& file :
                 std::filesystem::directory_iterator(devhost::ProgramFolder() + L"Forms")) {
                // Any command may open any of the forms, or several in turn, so a visit is
                // prepared for each. Those whose form does not open are given up after the
                // command.
                devhost::Visit& visit = forms.Expect(file.path().stem());
                for (int fiddle = 0; fiddle < kFiddles; ++fiddle) {
                    // The method comes after four of the eight fiddles, so that the last four and
                    // the accepting button meet a form whose sheet has changed or gone.
                    if (fiddle == kFiddles / 2) visit.Then([&](devhost::Form&) { victim.Meddle(); });
                    visit.Then([&](devhost::Form& form) { Fiddle(current, form); });
                }
                visit.Then(
                    [](devhost::Form& form) { form.ClickButtonThat(&devhost::ObjectDesign::accepts); });
            }
            // Gives the commands that paste something to work with.
            victim.Do("SelectRange $s ~ 0 \n RunAreaCommand $s $Copy");
            // Consecutive cases go through the 25 commands in turn. The 26th edits a picture
            // instead, if the area is open and has one.
            const size_t turn = current.Number() % (std::size(kWithDialog) + 1);
            if (turn < std::size(kWithDialog)) {
                victim.Do("RunAreaCommand $s " + std::to_string(kWithDialog[turn]));
            } else if (victim.IsOpen() && !victim.Sheet().Pictures().IsEmpty()) {
                current.Note("# edits a picture");
                victim.Sheet().GetArea()->EditPicture(*victim.Sheet().Pictures().GetPicture(1));
            }
            forms.GiveUpExpected();
            forms.TakeReports();
        });
    });
}

TEST_F(AMeddlingMethod, WhileTheCellListingAsksForAPrinter) {
    PrinterDefaults printer_defaults;
    const ScratchFolder folder;
    RunVictims(2, true, [&](Case&, Victim& victim) {
        victim.AddFormulas();
        victim.Suffer(1, [&] {
            const auto session = std::make_shared<VPrintSession>();
            session->SetOutput(PrintOutput::kFile, VText(folder.Path(L"listing.ps")));
            victim.Sheet().Printing().ListingSession() = session;
            // Made before the command, which waits inside the printer dialog until it is answered.
            // The method does its work first, and then OK lets the listing go on with whatever is
            // left.
            const DialogUser user = {[&](HWND dialog) {
                victim.Meddle();
                Press(IDOK)(dialog);
            }};
            victim.Do("PrintCellListing $s");
        });
    });
}

TEST_F(AMeddlingMethod, InAPrintJob) {
    PrinterDefaults printer_defaults;
    const ScratchFolder folder;
    RunVictims(6, true, [&](Case&, Victim& victim) {
        victim.Variable(L"path") = devhost::Value::Text(folder.Path(L"job.ps"));
        // Five rows of 400 make the job longer than a page, so that it can still be under way when
        // the method is called. This comes before Suffer, so $whole has the tall rows as well.
        victim.Do("SetRowsHeight $s 1 5 400");
        victim.AddFormulas();
        victim.Suffer(1, [&] {
            victim.Do(
                "RunAreaCommand $s $Recalculate \n SetPrintOption $s $Destination 5 $path \n PrintSheet $s");
        });
    });
}

/// The sheet of the form is one of its own, to which the method turns.
TEST_F(AMeddlingMethod, InAPrintedForm) {
    constexpr HostRect kBounds = {10, 10, 60, 300};
    Canvas canvas(400, 200);
    const mac::Port port = mac::NewDevicePort(canvas.GetDC());
    RunVictims(20, false, [&](Case& current, Victim& victim) {
        victim.AddFormulas();
        // The scripts of Meddle name the sheet by $s. While $s holds the form's sheet, they change
        // that one instead of the victim's.
        const devhost::Value own_sheet = victim.Variable(L"s");
        victim.Suffer(2, [&] {
            devhost::Table& table = *TestHost().Get<devhost::Database>().FindTable(SampleDatabase::kProducts);
            // The form is filled from this record, so its sheet starts as a copy of the victim's,
            // formulas included. Suffer has set $whole just before the steps.
            table.Set(SampleDatabase::kSheet.field, victim.Variable(L"whole"));
            table.Save();
            devhost::PassiveArea form(TestHost(), devhost::PassiveArea::Use::kPrinting, {}, port, kBounds);
            victim.Variable(L"s") = devhost::Value::Long(static_cast<int32_t>(form.Reference()));
            victim.Do("RunAreaCommand $s $Recalculate");
            form.Send(AreaEvent::kPrintStart);
            for (int band = 0; band < 3; ++band) {
                form.Send(AreaEvent::kPrintHeight);
                form.Send(AreaEvent::kPrintBand);
                // The form's sheet may thus vanish between two bands, and the events still to come
                // must cope with that.
                if (current.OneIn(8)) victim.Do("DeleteOffscreenArea $s");
            }
            // Put back before Suffer goes on, as its drawing, saving and checks are meant for the
            // victim's own sheet.
            victim.Variable(L"s") = own_sheet;
        });
    });
    mac::DisposePort(port);
}

}  // namespace
