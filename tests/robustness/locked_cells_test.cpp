// No person changes or opens what the host's program has locked or hidden, whatever it locks, writes, moves
// and opens again meanwhile.

#include <map>
#include <set>

#include "devhost/forms/forms.h"
#include "devhost/person/scripted_person.h"
#include "robustness/random_edits.h"
#include "robustness/scripted_area.h"
#include "robustness/shorter_steps.h"
#include "sheet/gate/locks.h"
#include "sheet/input/sheet_editor.h"
#include "support/test_host.h"
#include "views/grid/a1_notation.h"

namespace {

/// `$new` stands for a number that nobody has entered before.
constexpr std::string_view kProgramsSteps[] = {
    "SetCellAttribute $s # # ? 1",
    "SetCellAttribute $s # # ? 1",
    "SetRangeAttribute $s ~ ? 1",
    "SetRangeAttribute $s ~ ? 0",
    "SetRangeAttribute $s 1 1 9 14 0 0 \n SetRangeAttribute $s 1 1 9 14 1 0",
    "SetStyleSheetAttribute $s 65535 0 ?",
    "SetStyleSheetAttribute $s $guarded ? ?",
    "SetRangeAttribute $s ~ 4 $guarded",
    "SetCellControl $s # # 1 \"\" \"\" \"$new\"",
    "SetCellReal $s # # $new",
    "SetCellReal $s # # $new",
    "SetCellReal $s # # $new",
    "SetCellText $s # # \"\"",
    "SortByKey $s 1 1 5 5 1 # ?",
    "InsertRows $s # 1",
    "DeleteRows $s # 1",
    "InsertColumns $s # 1",
    "DeleteColumns $s # 1",
    "InsertCells $s # # 1 ?",
    "DeleteCells $s # # 1 3",
    "ReplaceAll $s \"1\" \"2\" 1 0",
    "SelectRange $s ~ 0 \n ClearSelection $s 1 1 ? 0",
    "SelectRange $s ~ 0 \n block = SelectionToBlob $s \n SelectCell $s # # 0 \n BlobToSelection $s $block 1 "
    "1 ? 0",
    "saved = DocumentToBlob $s \n BlobToDocument $s $saved",
    "SplitPaneRow $s 1 60 0 \n FreezePanes $s ?",
    "UnfreezePanes $s",
};

/// Not those that copy: a copy of a locked cell is locked, and still the person's own to take back.
constexpr std::string_view kPersonsSteps[] = {
    "SelectCell $s # # 0 \n TypeText \"$new\\r\"",
    "SelectCell $s # # 0 \n TypeText \"$new\\r\"",
    "SelectCell $s # # 0 \n TypeText \"$new\\r$new\\t$new\\r\"",
    "PressKey 90 256",
    "PressKey 90 256",
    "PressKey 90 256",
    "PressKey 90 256",
    "PressKey 89 256",
    "PressKey 89 256",
    "SelectRange $s ~ 0 \n PressKey 46",
    "SelectRange $s ~ 0 \n Choose $SortAscending",
    "SelectRange $s ~ 0 \n Choose $ClearAll",
    "SelectRange $s ~ 0 \n Choose $ClearStyles",
    "SelectRange $s ~ 0 \n Choose $Bold",
    "SelectRange $s ~ 0 \n AnswerForm \"TSInsertCells\" \"bOK\" \n Choose $InsertCells \n ForgetAnswers",
    "SelectRange $s ~ 0 \n AnswerForm \"TSDeleteCells\" \"bOK\" \n Choose $DeleteCells \n ForgetAnswers",
    "SelectRows $s # # 0 \n Choose $DeleteCells",
    "SelectRows $s # # 0 \n Choose $InsertCells",
    "SelectColumns $s # # 0 \n Choose $DeleteCells",
    "SelectRange $s ~ 0 \n ClickCell # # 256 \n Choose $MoveCells",
    "AnswerForm \"TSReplace\" \"vToFind=1\" \"vReplaceBy=3\" \"r2\" \"bReplaceAll\" \"bCancel\" \n "
    "Choose $Replace \n ForgetAnswers",
};

// One script with its random parts already filled in, so that it can be run again just as it was.
// Take() looks for faults after a person's step, and not after one of the program.
struct Step {
    std::string script;
    bool is_persons = false;
};

// A small sheet on which the program and a person take turns. After the program's steps it
// remembers what is locked, and after a person's it checks that this is still there.
class Trial {
public:
    Trial() {
        area_.Variable(L"area") = area_.Variable(L"s");
        area_.Window().Area().Focus();
        // Four columns and three rows of numbers come in by the key for pasting, as a person would
        // enter them, so the sheet starts with something to sort, replace and undo.
        area_.Run(
            "SetAreaOption $s $AskToSave 0 \n SetSheetProperty $s $ColumnCount 9 \n "
            "SetSheetProperty $s $RowCount 14 \n guarded = AddStyleSheet $s \"Guarded\" \n "
            "SetStyleSheetAttribute $s $guarded 0 1 \n SelectCell $s 1 1 0 \n "
            "SetClipboardText \"25\\t14\\t33\\t52\\r24\\t13\\t32\\t51\\r23\\t12\\t31\\t55\" \n PressKey 86 "
            "256");
        // Whoever may take locks off is free to change what they guard.
        for (const char* command : {"$UnfreezePanes", "$HideContents", "$ShowContents", "$LockCells",
                                    "$UnlockCells", "$CellStyle", "$DefaultStyles", "$StyleSheet"})
            area_.Run("EnableAreaCommand $s " + std::string(command) + " 0");
    }

    /// Answers what is wrong, or nothing.
    std::string Take(const Step& step) {
        // A step may fail, as being refused is often the right answer to a random one. What counts
        // is the state that it leaves.
        area_.Try(step.script);
        // An open entry, forms that were not answered, reports and alerts are all cleared away
        // here. Otherwise they would reach into the next step, or hide a change from the look
        // below.
        Sheet().Editor().FinishEntry();
        TestHost().Get<devhost::Forms>().GiveUpExpected();
        TestHost().Get<devhost::Forms>().TakeReports();
        area_.TakeAlerts();
        Look now = LookAround();
        const std::string fault = step.is_persons ? FindFault(now) : "";
        // After a person's step the old look stays, unless the size has changed. Several steps in
        // a row are thus compared with what the program left, and a loss cannot be taken for the
        // new state. This comes after FindFault(), which needs the old look.
        if (!step.is_persons || now.size != left_.size) left_ = std::move(now);
        return fault;
    }

private:
    struct Look {
        std::pair<int32_t, int32_t> size;
        std::map<tsCellPosition, std::wstring> locked;  ///< Blank cells too.

        /// Wherever these have been pushed.
        [[nodiscard]] std::multiset<std::wstring> Texts() const {
            // Equal texts count separately: if two locked cells held 5, there must still be two.
            std::multiset<std::wstring> texts;
            for (const auto& [cell, text] : locked) {
                if (!text.empty()) texts.insert(text);
            }
            return texts;
        }
    };

    [[nodiscard]] tsTessera& Sheet() const { return area_.Sheet(); }

    [[nodiscard]] Look LookAround() const {
        Look look{.size = {Sheet().GetColumnCount(), Sheet().GetRowCount()}};
        for (tsCellPosition cell{1, 1}; cell.column <= look.size.first; ++cell.column) {
            for (cell.row = 1; cell.row <= look.size.second; ++cell.row) {
                // Goes through each cell of the sheet, which is cheap at 9 by 14, and keeps the
                // locked ones with their texts.
                if (tsLocks(Sheet()).HasLockedStyle({tsRange::OfCell(cell)}))
                    look.locked[cell] = Sheet().GetCellText(cell).ToWide();
            }
        }
        return look;
    }

    // With the size unchanged, each cell that was locked must still be locked and hold the same
    // text. Cells that are locked now and were not before are no fault.
    [[nodiscard]] std::string FindFault(const Look& now) const {
        // Lines that come back bring what they held before the program has locked all around them.
        if (now.size != left_.size)
            return std::ranges::includes(now.Texts(), left_.Texts()) ? "" : "A locked text has gone.";
        for (const auto& [cell, text] : left_.locked) {
            const auto found = now.locked.find(cell);
            // A blank cell may go with the row that somebody has inserted, and another one takes its place.
            const bool is_kept = found == now.locked.end() ? text.empty() : found->second == text;
            if (!is_kept)
                return devhost::Encode(MakeCellName(cell), devhost::Encoding::kUtf8) + " was locked.";
        }
        return "";
    }

    // Starts with a size of 0 by 0 and no cells, so the first step finds no fault, whoever takes
    // it, and sets what the later ones are compared with.
    Look left_;  ///< By the program, or since lines have come or gone.
    ScriptedArea area_;
    devhost::ScriptedPerson person_{TestHost(), area_.Window()};
};

// Each mark gets the next number. With `last` at 1000, two marks become 1001 and 1002, and the
// next step goes on from there. As no number comes twice, a text that was lost or overwritten
// cannot be mistaken for another.
std::string WithNewNumbers(std::string script, int& last) {
    constexpr std::string_view kMark = "$new";
    for (size_t at = 0; (at = script.find(kMark, at)) != script.npos;)
        script.replace(at, kMark.size(), std::to_string(++last));
    return script;
}

TEST(LockedCells, KeepWhatAProgramHasLeftOrGuardedThere) {
    constexpr int kSteps = 40;
    // The steps and the fault live outside the cases, as they are needed below to look for a
    // shorter way to the same fault.
    std::vector<Step> steps;
    std::string fault;
    RunCases(10, [&](Case& current) {
        Trial trial;
        steps.clear();
        int last_number = 1000;
        for (int step = 0; step < kSteps && fault.empty(); ++step) {
            // Two steps in three are a person's.
            const bool is_persons = !current.OneIn(3);
            const std::string_view script =
                is_persons ? current.OneOf(kPersonsSteps) : current.OneOf(kProgramsSteps);
            steps.push_back({WithNewNumbers(FillIn(current, script), last_number), is_persons});
            // Now and then the program changes the sheet without recording it, and what the person
            // undoes next was recorded on a sheet that looked different.
            if (!is_persons && current.OneIn(5))
                steps.back().script = "SetAreaOption $s $UndoRecording 0 \n " + steps.back().script +
                                      " \n SetAreaOption $s $UndoRecording 1";
            current.Note((is_persons ? "# a person\n" : "# the program\n") + steps.back().script);
            fault = trial.Take(steps.back());
        }
        EXPECT_EQ(fault, "");
    });
    if (fault.empty()) return;
    // Each shorter list runs on a new sheet, since a step means the same only after the same
    // beginning.
    const auto replay = [](const std::vector<Step>& shorter) {
        Trial trial;
        return Replay(trial, shorter);
    };
    LeaveOutSteps(steps, fault, 0, replay);
    std::printf("%s With fewer steps:\n", fault.c_str());
    for (const Step& step : steps)
        std::printf("%s%s\n", step.is_persons ? "# a person\n" : "", step.script.c_str());
}

}  // namespace
