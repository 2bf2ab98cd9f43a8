// An edit that runs out of memory costs neither the host nor what somebody has typed.

#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <new>

#include "area/sheet_area.h"
#include "core/memory/memory_reserve.h"
#include "devhost/forms/forms.h"
#include "devhost/services/alerts.h"
#include "devhost/services/variables.h"
#include "files/fs/file.h"
#include "files/fs/file_replacement.h"
#include "host/engine/incoming_call.h"
#include "host/scrap/clip_scrap.h"
#include "model/language_error.h"
#include "robustness/watchdog.h"
#include "sheet/area_command.h"
#include "sheet/editing/cell_block.h"
#include "sheet/editing/clear_cells.h"
#include "sheet/editing/clipboard.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/editing/fill_selection.h"
#include "sheet/editing/move_cells.h"
#include "sheet/editing/move_selection.h"
#include "sheet/editing/paste_text.h"
#include "sheet/editing/search.h"
#include "sheet/editing/sort_cells.h"
#include "sheet/events/host_hooks.h"
#include "sheet/input/edit_box.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "support/dialog_test.h"
#include "support/scratch_folder.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "support/test_sheet.h"
#include "values/streams/stream.h"
#include "views/grid/a1_notation.h"

namespace {

// The end of an edit takes memory itself, perhaps while an exception is on its way already. A second one
// would end the host, with all documents that are open in it.
TEST(ShortMemory, LeavesTheEditOneUndoAway) {
    const std::wstring typed = L"a text that somebody has typed";
    bool has_run_out = true;
    // With each round the shortage strikes later, so the edit is interrupted at one point after
    // another. The loop ends with the first round in which the memory suffices, and that round is
    // checked as well.
    for (int32_t others = 0; has_run_out; ++others) {
        const TestSheet sheet;
        sheet.Enter(L"A1", typed);
        sheet.Enter(L"B2", typed);
        sheet.Select(L"A1:B2");
        {
            // The shortage lasts only to the end of this block, because the checks below need
            // memory themselves. HasRunOut is asked before it ends.
            const StShortMemory shortage(others);
            try {
                ClearCells(*sheet, {.values = true});
            } catch (const std::bad_alloc&) {
                // As at the plug-in's entry point.
            }
            has_run_out = StShortMemory::HasRunOut();
        }
        // One Undo must bring back both cells, even if only one was cleared. If neither was, there
        // must be no Undo, for it would take back the typing in B2.
        if (sheet.Typed(L"A1").empty() || sheet.Typed(L"B2").empty()) sheet->UndoMgr().Undo();
        EXPECT_EQ(sheet.Typed(L"A1"), typed) << others;
        EXPECT_EQ(sheet.Typed(L"B2"), typed) << others;
    }
}

// What a method does in answer to an edit joins its step, which must not go for want of memory then.
TEST(ShortMemory, OfAnAnswerLeavesTheEditToUndo) {
    const std::wstring typed = L"a text that somebody has typed";
    bool has_run_out = true;
    for (int32_t others = 0; has_run_out; ++others) {
        const OffScreenArea area;
        tsTessera& sheet = area.Sheet();
        const auto enter = [&](const wchar_t* cell, const std::wstring& text) {
            sheet.SetCellValue(At(cell), std::make_unique<VText>(text));
        };
        {
            // This call ends before the next entry, so that the two texts of A1 are separate steps
            // and undoing the second brings back the first.
            const StHostCall call;
            enter(L"A1", typed);
        }
        {
            const StHostCall call;
            enter(L"A1", L"new");
            // The answer is a call inside the call that entered "new", in a turn of the program.
            // The shortage begins only after that entry, so it can strike nothing but the answer.
            // It also ends before the turn and both calls do, as locals are destroyed in reverse
            // order.
            const StHostCall answer;
            const StTurn command(*area, tsActor::kProgram);
            const StShortMemory shortage(others);
            try {
                const StUndoGroup step(sheet.UndoMgr());
                for (const wchar_t* cell : {L"B1", L"B2"}) enter(cell, L"an answer of some length");
            } catch (const std::bad_alloc&) {
                // As at the plug-in's entry point.
            }
            has_run_out = StShortMemory::HasRunOut();
        }
        // If the answer has become a step of its own, the first Undo takes that back and the
        // second takes back "new". The condition stops the loop as soon as A1 has changed, so the
        // typed text itself is not undone.
        for (int times = 0; times < 2 && sheet.GetCellText(At(L"A1")) == L"new"; ++times)
            sheet.UndoMgr().Undo();
        EXPECT_EQ(sheet.GetCellText(At(L"A1")).ToWide(), typed) << others;
    }
}

/// With texts, numbers, formulas and a linked list, and some steps of Undo.
class EditedSheet {
public:
    // The variable must exist before the columns are attached, as they are linked to it by name.
    EditedSheet() {
        TestHost().Get<devhost::Variables>().Set(L"list", devhost::Value::TextArray({L"one", L"two"}));
        for (int32_t row = 1; row <= 6; ++row) {
            Enter({1, row}, L"a text that somebody has typed in row " + std::to_wstring(7 - row));
            // Gives 2, 4, 1, 3, 0, 2 for rows 1 to 6: out of order, so that sorting has something
            // to do, and with one value twice. Their sum is 12, so C1 shows 2 * 2 + 12 = 16.
            Enter({2, row}, std::to_wstring(row * 7 % 5));
            Enter({3, row}, L"=B" + std::to_wstring(row) + L"*2+SUM(B$1:B$6)");
        }
        sheet_.Links().AttachColumns(
            kFirstListRow, 0,
            MakeArrayColumns(sheet_, kListColumn, std::array{VText(L"list")}, std::nullopt));
        // Clear, cut, copy and fill act on this selection, which leaves filled rows above and
        // below it.
        Select(L"A2:C3");
    }
    EditedSheet(const EditedSheet&) = delete;
    EditedSheet& operator=(const EditedSheet&) = delete;
    // The body runs before the members are destroyed, so the sheet still exists while the
    // variables go. The next EditedSheet sets its list anew.
    ~EditedSheet() { TestHost().Get<devhost::Variables>().Clear(); }

    tsTessera& operator*() const { return sheet_; }
    tsTessera* operator->() const { return &sheet_; }

    // One host call for each entry, as if a script had made them one by one. It can be const
    // because sheet_ is a reference.
    void Enter(tsCellPosition cell, const std::wstring& text) const {
        const StHostCall call;
        sheet_.SetCellValue(cell, std::make_unique<VText>(text));
    }
    void Select(std::wstring_view range) const {
        sheet_.SetSelection(Block(range), SelectionChange::kReplace, Block(range).TopLeft(),
                            RedrawMode::kNone);
    }

    /// What is typed in all cells, and what they show.
    [[nodiscard]] std::wstring Read() const {
        // The states of a sheet are compared as this text. Empty cells are skipped, so it makes no
        // difference whether an edit leaves an emptied cell behind or none.
        const StHostCall call;
        std::wstring all;
        for (const auto [position, cell] : sheet_.AllCells()) {
            if (cell->IsEmpty()) continue;
            all += MakeCellName(position) + L": " +
                   cell->GetEditText(sheet_, position).value_or(VText()).ToWide() + L" -> " +
                   sheet_.GetCellText(position).ToWide() + L"\n";
        }
        // The list is read by position, apart from the cells. Six rows are more than its two
        // items, so that an item too many would be seen too.
        for (int32_t row = kFirstListRow; row < kFirstListRow + 6; ++row)
            all += sheet_.GetCellText({kListColumn, row}).ToWide() + L"\n";
        return all;
    }

    /// False if the memory did not run out before the end.
    bool RunShortOfMemory(const std::function<void(tsTessera&)>& edit, int32_t others) const {
        // The shortage is declared after the call and so ends before it. The return value and
        // HasEnded() are separate answers: an edit may run out of memory and still reach its end
        // with the help of the reserve.
        const StHostCall call;
        const StShortMemory shortage(others, StShortMemory::Shortage::kLasting);
        try {
            edit(sheet_);
            has_ended_ = true;
        } catch (const std::exception&) {
            // As at the plug-in's entry point.
            has_ended_ = false;
        }
        return StShortMemory::HasRunOut();
    }
    [[nodiscard]] bool HasEnded() const { return has_ended_; }

private:
    // Column 6 is F, so the edit "type into a list" at F13 lands in the second row of the list.
    static constexpr int32_t kListColumn = 6;
    static constexpr int32_t kFirstListRow = 12;

    OffScreenArea area_;
    // Must stand after area_, since members are initialized in the order of their declaration and
    // this one asks area_ for its sheet.
    tsTessera& sheet_ = area_.Sheet();
    mutable bool has_ended_ = false;
};

// What has begun also ends: it finds the memory for that in the reserve. So each edit, Undo and Redo leaves
// either all that was there before or what it always leaves.
TEST(ShortMemory, StopsNoEditHalfWay) {
    using Edit = std::function<void(tsTessera&)>;
    // The edits refer to these two locals, by reference or through a span of one key, so both must
    // outlive them.
    const tsSortKey second{2, true};
    const tsSearch search{.text = tsSearchText{.text = VStr<255>(L"typed"), .part_of_cell = true}};
    const std::pair<const char*, Edit> edits[] = {
        {"type",
         [](tsTessera& sheet) { sheet.SetCellValue(At(L"A2"), std::make_unique<VText>(L"another text")); }},
        {"type into a list",
         [](tsTessera& sheet) { sheet.SetCellValue(At(L"F13"), std::make_unique<VText>(L"three")); }},
        {"clear", [](tsTessera& sheet) { ClearCells(sheet, {}); }},
        {"cut", [](tsTessera& sheet) { CutSelection(sheet, {}); }},
        {"copy and paste",
         [](tsTessera& sheet) {
             CopySelection(sheet);
             sheet.SetSelection(Block(L"A5"), SelectionChange::kReplace, At(L"A5"), RedrawMode::kNone);
             PasteClipboard(sheet, {});
         }},
        {"paste a text", [](tsTessera& sheet) { (void)PasteText(sheet, L"some pasted text\t1\r=B1\t2"); }},
        {"move cells",
         [](tsTessera& sheet) { MoveCells(sheet, Block(L"A2:B3"), At(L"A4"), tsMoveKind::kBlock); }},
        {"insert cells", [](tsTessera& sheet) { InsertAndShift(sheet, Block(L"A2:B3"), Axis::kRows); }},
        {"delete cells", [](tsTessera& sheet) { DeleteAndShift(sheet, Block(L"A2:B3"), Axis::kRows); }},
        {"insert rows",
         [](tsTessera& sheet) {
             InsertLinesAsEdit(sheet, {Axis::kRows, 3, 2}, AdjustSelection::kYes);
         }},
        {"delete columns",
         [](tsTessera& sheet) {
             DeleteLinesAsEdit(sheet, {Axis::kColumns, 1, 2});
         }},
        {"sort",
         [&](tsTessera& sheet) {
             SortLines(sheet, Axis::kRows, Block(L"A1:C6"), {&second, 1});
         }},
        {"fill", [](tsTessera& sheet) { FillCurrentRange(sheet, Axis::kRows); }},
        {"replace", [&](tsTessera& sheet) { ReplaceAll(sheet, search, {.text = VStr<255>(L"changed")}); }},
    };
    const std::pair<const char*, Edit> steps[] = {{"Undo", [](tsTessera& sheet) { sheet.UndoMgr().Undo(); }},
                                                  {"Redo", [](tsTessera& sheet) { sheet.UndoMgr().Redo(); }}};
    for (const auto& [name, edit] : edits) {
        std::vector<std::pair<const char*, Edit>> order{{name, edit}};
        std::ranges::copy(steps, std::back_inserter(order));
        std::vector<std::wstring> states;
        {
            // A run with ample memory supplies the states to compare with: 0 before the edit, 1
            // after it, 2 after Undo, 3 after Redo.
            const EditedSheet sheet;
            states.push_back(sheet.Read());
            for (const auto& [step, run] : order) {
                (void)sheet.RunShortOfMemory(run, INT32_MAX);
                states.push_back(sheet.Read());
            }
        }
        // An edit that changed nothing would pass the comparisons below without proving anything.
        EXPECT_NE(states[0], states[1]) << name;
        EXPECT_EQ(states[0], states[2]) << name;
        EXPECT_EQ(states[1], states[3]) << name;
        for (size_t tried = 0; tried < order.size(); ++tried) {
            bool has_run_out = true;
            // Later points are tried more sparsely, as each round builds a whole sheet: 0, 1, 2,
            // 4, 7, 11, 17 and so on.
            for (int32_t others = 0; has_run_out; others += 1 + others / 2) {
                const EditedSheet sheet;
                // The steps before the one under test get ample memory, so the sheet is in
                // states[tried] when the shortage begins.
                for (size_t former = 0; former < tried; ++former)
                    (void)sheet.RunShortOfMemory(order[former].second, INT32_MAX);
                has_run_out = sheet.RunShortOfMemory(order[tried].second, others);
                // An interrupted step must leave the state before it, a finished one the state
                // after it. For Undo, where `tried` is 1, that means states[1] or states[2], and
                // nothing in between.
                EXPECT_EQ(sheet.Read(), states[sheet.HasEnded() ? tried + 1 : tried])
                    << name << ", " << order[tried].first << ", " << others;
                if (HasFailure()) break;
            }
        }
    }
}

/// The reserve has gone, and there is memory for small blocks only.
void WithoutReserve(const std::function<void()>& edit) {
    const StHostCall call;
    // Calling the installed handler directly makes it give up the reserve, as a failed allocation
    // would. There must be a handler, for get_new_handler answers null without one.
    std::get_new_handler()();
    const StShortMemory shortage(0, StShortMemory::Shortage::kLasting, VMemoryReserve::kLeast - 1);
    // A second call, begun when the reserve has already gone, so that the edit runs in a call that
    // had no reserve from its start.
    const StHostCall own_call;
    edit();
}

TEST(ShortMemory, RefusesWhatMightStopHalfWay) {
    const EditedSheet sheet;
    const std::wstring before = sheet.Read();
    // The refusal has to come as a language error before anything is touched, not as bad_alloc
    // from the middle of the work.
    WithoutReserve([&] { EXPECT_THROW(ClearCells(*sheet, {}), tsLanguageError); });
    WithoutReserve([&] { EXPECT_THROW(sheet->UndoMgr().Undo(), tsLanguageError); });
    EXPECT_EQ(sheet.Read(), before);
    // The refused Undo must not use up its step.
    EXPECT_TRUE(sheet->UndoMgr().CanUndo());
}

// The method may be the one that saves the document. Its own edits ask for their memory themselves.
TEST(ShortMemory, KeepsNoMethodFromRunning) {
    const SheetWindow window;
    RecordingMethod method(L"Save");
    tsTessera& sheet = window.Sheet();
    sheet.HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kDoubleClick), method.Name());
    // No language error may come out of this: the call has to reach the method, which records it,
    // though an edit would be refused in the same state.
    WithoutReserve([&] { sheet.CallHostAreaEvent(tsHostEvent::kDoubleClick, At(L"A1"), 0); });
    EXPECT_EQ(method.TakeCalls().size(), 1u);
}

TEST(ShortMemory, LeavesOrGivesBackWhatSomebodyTypes) {
    const SheetWindow window;
    tsTessera& sheet = window.Sheet();
    // Leaves the text in the edit box. It reaches the cell only with StoreEntry.
    const auto type = [&](const wchar_t* text) {
        sheet.Editor().StartEditingCurrentCell(tsEditStart::kEmpty);
        sheet.Editor().GetEditBox()->ReplaceText(text, TextScope::kWholeText);
    };
    const auto shown = [&] { return sheet.GetCellText(sheet.GetCurrentCell()).ToWide(); };
    bool has_run_out = true;
    for (int32_t others = 0; has_run_out; others += 1 + others / 4) {
        // Stored while there is memory, so that the Undo at the end of the round has a known text
        // to return to.
        type(L"a text of some length");
        sheet.StoreEntry();
        type(L"another text of some length");
        {
            const StHostCall call;
            const StShortMemory shortage(others, StShortMemory::Shortage::kLasting);
            sheet.StoreEntry();
            has_run_out = StShortMemory::HasRunOut();
        }
        // Here the entry may not be lost even when the memory runs out, so the new text is
        // expected in every round, and a single Undo brings back the former one.
        EXPECT_EQ(shown(), L"another text of some length") << others;
        sheet.UndoMgr().Undo();
        EXPECT_EQ(shown(), L"a text of some length") << others;
    }

    auto& alerts = TestHost().Get<devhost::Alerts>();
    type(L"a third text");
    // Without the reserve the entry is refused. The cell keeps its former text, and the alert ends
    // with the typed one, so that it is not lost.
    WithoutReserve([&] { sheet.StoreEntry(); });
    EXPECT_EQ(shown(), L"a text of some length");
    const std::vector<std::wstring> told = alerts.TakeShown();
    // The alerts were not emptied before the loop, so a count of one also shows that the rounds
    // above added none.
    ASSERT_EQ(told.size(), 1u);
    EXPECT_TRUE(told[0].ends_with(L"a third text")) << told[0].size();
}

// A copy replaces what may be nowhere else, and a cut takes the cells away.
TEST(ShortMemory, LeavesWhatWasCopiedOrMakesAWholeCopy) {
    auto& alerts = TestHost().Get<devhost::Alerts>();
    alerts.TakeShown();
    const EditedSheet sheet;
    const std::wstring before = sheet.Read();
    size_t refused_count = 0;
    bool has_run_out = true;
    for (int32_t others = 0; has_run_out; others += 1 + others / 4) {
        gClipScrap->Clear();
        gClipScrap->PutText(VText(L"copied before"));
        {
            const StHostCall call;
            const StShortMemory shortage(others, StShortMemory::Shortage::kLasting);
            // The cut goes through the command, which answers a refusal with an alert, so nothing
            // is caught here.
            sheet->Notify(nullptr, command_id::kCut);
            has_run_out = StShortMemory::HasRunOut();
        }
        const bool is_refused = sheet.Read() == before;
        refused_count += is_refused;
        const bool is_copied = *gClipScrap->HasFlavor(kCellBlockFlavor);
        // A copy without a cut is allowed, as is neither of them. Cells that have gone without a
        // copy are not.
        EXPECT_TRUE(is_copied || is_refused) << others;
        // The former text must be there exactly when no cell block has replaced it, so the
        // clipboard is never left empty or mixed.
        EXPECT_EQ(gClipScrap->GetText() == VText(L"copied before"), !is_copied) << others;
        EXPECT_EQ(alerts.TakeShown().size(), is_refused ? 1u : 0u) << others;
        // Puts the cells back, since the next round compares with `before` again.
        if (!is_refused) sheet->UndoMgr().Undo();
        if (HasFailure()) return;
    }
    // At least one round must have been refused, or the loop would have tested only successful
    // cuts.
    EXPECT_GT(refused_count, 0u);
}

TEST(ShortMemory, KeepsWhatWasTypedIntoADialogWhoseEditIsRefused) {
    auto& forms = TestHost().Get<devhost::Forms>();
    auto& alerts = TestHost().Get<devhost::Alerts>();
    // Takes away what earlier tests may have left, because the counts below are exact.
    forms.TakeReports();
    alerts.TakeShown();
    const OffScreenArea area;
    area.Sheet().SetCellValue(At(L"A1"), std::make_unique<VText>(L"pear"));
    const auto replace = [&] { area->ExecuteAreaCommand(nullptr, area_command::kReplace, 0); };
    // What the dialog is to meet has to be laid down before the command opens it.
    forms.Expect(L"TSReplace").Type(L"vToFind", L"pear").Type(L"vReplaceBy", L"plum").Click(L"bReplaceAll");
    WithoutReserve(replace);
    EXPECT_EQ(alerts.TakeShown().size(), 1u);
    EXPECT_EQ(area.Sheet().GetCellText(At(L"A1")), L"pear");
    // Nothing is typed this time. That "plum" is shown, and that "pear" is then found and
    // replaced, proves that both fields were kept.
    forms.Expect(L"TSReplace").Then(ShowsText(L"vReplaceBy", L"plum")).Click(L"bReplaceAll").Escape();
    replace();
    EXPECT_EQ(area.Sheet().GetCellText(At(L"A1")), L"plum");
    EXPECT_EQ(forms.TakeReports(), std::vector<std::wstring>());
}

// Saving tidies up behind itself while there is still no memory.
TEST(ShortMemory, LeavesAWholeFile) {
    const ScratchFolder folder;
    const std::wstring path = folder.Write(L"Kept.txt", "old");
    const auto replace = [&] {
        VFile file(path);
        return ReplaceFileContents(file, [](VStream& stream) { return stream.PutCString("new"); });
    };
    bool has_run_out = true;
    for (int32_t others = 0; has_run_out; ++others) {
        // Stays as it is if an exception leaves replace(), so that such a round counts as failed
        // in the check below.
        VError error = kErrorNoMemory;
        {
            // The shortage lasts beyond the first failure, so the tidying up has to manage without
            // memory too.
            const StShortMemory shortage(others, StShortMemory::Shortage::kLasting);
            try {
                error = replace();
            } catch (const std::bad_alloc&) {
                // As at the plug-in's entry point.
            }
            has_run_out = StShortMemory::HasRunOut();
        }
        const std::string contents = folder.Read(L"Kept.txt");
        // The file is either wholly new or wholly old, and old contents must come with an error: a
        // save that failed may not pass for a success.
        EXPECT_TRUE(contents == "new" || (contents == "old" && error != kNoError)) << others << contents;
        // No temporary file may stay behind, whether the replacement succeeded or not.
        EXPECT_EQ(folder.Names(), std::vector<std::wstring>{L"Kept.txt"});
        folder.Write(L"Kept.txt", "old");
        if (HasFailure()) return;
    }
}

}  // namespace
