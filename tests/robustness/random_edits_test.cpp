// Nothing that random edits have put into a sheet is lost by saving it, or by an Undo of something else. One
// Undo takes back a whole step, and changes nothing else.

#include "robustness/random_edits.h"

#include <map>
#include <sstream>

#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "robustness/recombined_documents.h"
#include "robustness/scripted_area.h"
#include "robustness/shorter_steps.h"
#include "sheet/controls/control_cell.h"
#include "sheet/pictures/picture_list.h"
#include "support/sample_database.h"
#include "views/grid/a1_notation.h"

namespace {

/// What a sheet holds, by aspect and place.
using Facts = std::map<std::wstring, std::wstring>;

/// With room for what the edits fill in and push on.
constexpr int32_t kDescribedLines = 3 * kEditedLines;

std::wstring Spelled(const std::function<void(VStream&)>& write) {
    std::wstring text;
    for (const uint8_t byte : Written(write)) text += std::to_wstring(byte) + L' ';
    return text;
}

std::wstring DescribeContent(tsTessera& sheet, tsCellPosition cell) {
    tsCellData* data = sheet.GetCellData(cell);
    if (const tsControlSettings* control = ControlOf(data))
        return Spelled([&](VStream& stream) { control->Write(stream); });
    if (!data || data->IsEmpty()) return {};
    if (data->IsFormula()) return data->GetEditText(sheet, cell)->ToWide();
    return Spelled([&](VStream& stream) { data->WriteToStream(stream); });
}

Facts Describe(tsTessera& sheet) {
    Facts facts;
    for (int32_t column = 1; column <= kDescribedLines; ++column) {
        const std::wstring line = std::to_wstring(column);
        facts[L"width " + line] =
            std::to_wstring(sheet.Lines(Axis::kColumns).GetSize(column, Zoom::kUnzoomed));
        // A row's number stays where it is when its title goes along with the row.
        if (const std::wstring title = sheet.GetLineTitle(Axis::kRows, column).ToWide(); title != line)
            facts[L"title " + line] = title;
        for (int32_t row = 1; row <= kDescribedLines; ++row) {
            const tsCellPosition cell{column, row};
            const std::wstring name = MakeCellName(cell);
            facts[L"content " + name] = DescribeContent(sheet, cell);
            // A line that is inserted again takes the size that its neighbour has by then.
            if (const auto size = sheet.GetCellStyle(cell).font.size;
                size != sheet.Styles().default_cell.font.size)
                facts[L"font size " + name] = std::to_wstring(size);
            facts[L"border " + name] = std::to_wstring(sheet.Edges().GetLineAt(Axis::kRows, cell).style);
        }
    }
    for (const tsCellName& name : sheet.CellNames().GetNames())
        facts[L"name " + name.name.ToWide()] = MakeCellName(name.cell);
    for (int32_t number = 1; number <= sheet.Pictures().GetCount(); ++number)
        facts[L"picture " + std::to_wstring(number)] =
            MakeCellName(sheet.Pictures().GetPicture(number)->Settings().anchor);
    return facts;
}

/// The facts of `facts` that `others` lacks, or has otherwise.
Facts Without(Facts facts, const Facts& others) {
    std::erase_if(facts, [&](const auto& fact) {
        const auto other = others.find(fact.first);
        return other != others.end() && other->second == fact.second;
    });
    return facts;
}

/// Whether both are the same, or formulas, whose references follow their cells.
bool AreAlike(const std::wstring& fact, const std::wstring& other) {
    return other == fact || (other.starts_with(L'=') && fact.starts_with(L'='));
}

/// What a program gives to an inserted line that goes with it, and comes again with Redo.
bool IsLook(const std::wstring& aspect) {
    constexpr std::wstring_view kLooks[] = {L"border ", L"font size ", L"title ", L"width "};
    return std::ranges::any_of(kLooks, [&](std::wstring_view look) { return aspect.starts_with(look); });
}

/// What the edits so far have moved.
struct Moves {
    bool has_shifted = false;
    bool has_sorted = false;

    [[nodiscard]] static bool Shifts(std::string_view line) {
        constexpr std::string_view kMoveCells = "RunAreaCommand $s $MoveCells";
        constexpr std::string_view kInsertsOrDeletes = "RunAreaCommand $s 15";  // And one more digit.
        return line.starts_with("Insert") || line.starts_with("Delete") || line.ends_with(kMoveCells) ||
               line.find(kInsertsOrDeletes) != line.npos;
    }

    [[nodiscard]] static bool Sorts(std::string_view line) {
        return line.starts_with("Sort") || line.ends_with("RunAreaCommand $s 132") ||
               line.ends_with("RunAreaCommand $s 133");
    }

    void Note(std::string_view line) {
        has_shifted |= Shifts(line);
        has_sorted |= Sorts(line);
    }
};

/// Undoing an earlier insertion, deletion, move or sort may move what it spares, and so adjust a formula, a
/// name or a picture's anchor. A row that goes back to its place takes its looks along.
Facts LostOf(Facts facts, const Facts& present, const Moves& moves) {
    std::erase_if(facts, [&](const auto& fact) {
        const auto is_alike = [&](const auto& other) { return AreAlike(fact.second, other.second); };
        const bool is_place = fact.first.starts_with(L"name ") || fact.first.starts_with(L"picture ");
        if (moves.has_shifted && (IsLook(fact.first) || (is_place && present.contains(fact.first))))
            return true;
        return (moves.has_shifted || moves.has_sorted) && std::ranges::any_of(present, is_alike);
    });
    return Without(facts, present);
}

class RandomEdits : public testing::Test {
protected:
    static void Edit(Case& current, ScriptedArea& area, const std::string& script) {
        current.Note(script);
        area.Try(script);
    }
};

TEST_F(RandomEdits, AreSavedAndOpenAgain) {
    constexpr int kEdits = 20;
    RunCases(60, [&](Case& current) {
        const SampleDatabase database;
        ScriptedArea area(ScriptedArea::OffScreen{});
        SetEditVariables();
        for (int edit = 0; edit < kEdits; ++edit) Edit(current, area, MakeEdit(current));
        // An empty list whose row was deleted gets one again, as in the other sheet.
        area.Run("RefreshArea $s");
        const Facts saved = Describe(area.Sheet());
        area.Run("saved = DocumentToBlob $s");

        const OffScreenArea other;
        area.Variable(L"other") = devhost::Value::Long(static_cast<int32_t>(other->GetAreaReference()));
        area.Run("BlobToDocument $other $saved");
        const Facts opened = Describe(other.Sheet());
        EXPECT_EQ(Without(saved, opened), Without(opened, saved));
        area.Run("saved = DocumentToBlob $other \n BlobToDocument $s $saved");
    });
}

using NextStep = const tsUndoStep* (tsUndoMgr::*)() const;

/// Undoes or redoes all that it can. A step that has something in its way stays, and is tried for ever.
void RunAll(const tsUndoMgr& history, NextStep next, NextStep reverse, const std::function<void()>& run) {
    constexpr int kMostInVain = 10;
    const auto newest = [&] {
        const tsUndoStep* step = (history.*reverse)();
        return step ? step->number : 0;
    };
    for (int in_vain = 0; (history.*next)() && in_vain < kMostInVain;) {
        const uint64_t before = newest();
        run();
        in_vain = newest() == before ? in_vain + 1 : 0;
    }
}

/// A document is opened whole or not at all, and then works like any other.
TEST_F(RandomEdits, WorkInRecombinedDocuments) {
    constexpr int kEdits = 8;
    RunCases(60, [&](Case& current) {
        const SampleDatabase database;
        ScriptedArea area(ScriptedArea::OffScreen{});
        const OffScreenArea other;
        area.Variable(L"other") = devhost::Value::Long(static_cast<int32_t>(other->GetAreaReference()));
        SetEditVariables();
        for (int edit = 0; edit < kEdits; ++edit) Edit(current, area, MakeEdit(current));
        area.Run("saved = DocumentToBlob $s \n BlobToDocument $other $saved");
        for (int edit = 0; edit < kEdits; ++edit) Edit(current, area, MakeEdit(current));

        tsTessera* const sheets[] = {&area.Sheet(), &other.Sheet()};
        const Facts before = Describe(area.Sheet());
        area.Variable(L"bytes") = devhost::Value::Blob(RecombineDocuments(sheets, current));
        current.Note("BlobToDocument $s $bytes");
        if (area.Try("BlobToDocument $s $bytes") != 0) {
            EXPECT_EQ(Describe(area.Sheet()), before);
            return;
        }
        for (int edit = 0; edit < kEdits; ++edit) Edit(current, area, MakeEdit(current));
        tsUndoMgr& undo = area.Sheet().UndoMgr();
        // The steps fail where other data stand by now.
        RunAll(undo, &tsUndoMgr::GetNextUndo, &tsUndoMgr::GetNextRedo,
               [&] { area.Try("RunAreaCommand $s $Undo"); });
        RunAll(undo, &tsUndoMgr::GetNextRedo, &tsUndoMgr::GetNextUndo,
               [&] { area.Try("RunAreaCommand $s $Redo"); });
        const Facts saved = Describe(area.Sheet());
        area.Run("saved = DocumentToBlob $s \n BlobToDocument $other $saved");
        const Facts opened = Describe(other.Sheet());
        EXPECT_EQ(Without(saved, opened), Without(opened, saved));
    });
}

/// One line of a script, perhaps without a record.
struct RecordedEdit {
    std::string line;
    bool is_recorded = true;

    [[nodiscard]] std::string GetScript() const {
        if (is_recorded) return line;
        return "SetAreaOption $s $UndoRecording 0\n" + line + "\nSetAreaOption $s $UndoRecording 1";
    }
};

/// A sheet on which each edit is undone, first alone and then with all before it, and redone.
class UndoTrial {
public:
    UndoTrial() { SetEditVariables(); }

    /// Answers what is wrong afterwards, or nothing.
    std::string Take(const RecordedEdit& edit) {
        const auto& [line, is_recorded] = edit;
        tsTessera& sheet = area_.Sheet();
        const tsCellPosition grid_end = sheet.GetGridEnd();
        const NextSteps steps_before = GetNextSteps();
        area_.Try(edit.GetScript());
        moves_.Note(line);
        const Facts after = Describe(sheet);
        const Facts former = std::exchange(before_, after);
        if (std::string fault = TakeBackAndForth(steps_before, former, after); !fault.empty()) return fault;
        Facts changes = Without(after, former);
        if (sheet.GetGridEnd() != grid_end || line.starts_with("Link") ||
            (!is_recorded && (Moves::Shifts(line) || Moves::Sorts(line)))) {
            // Rows that come and go with the host's data are no step, nor are cells that a program moves
            // without one. What has moved belongs to older ones.
            std::erase_if(changes, [&](const auto& fact) {
                return fact.first.starts_with(L"name ") || std::ranges::any_of(former, [&](const auto& old) {
                           return AreAlike(fact.second, old.second);
                       });
            });
        }
        if (changes.empty()) return {};

        int steps = 0;
        const auto undo = [&] { area_.Try("RunAreaCommand $s $Undo"), ++steps; };
        if (sheet.UndoMgr().CanUndo()) undo();
        const Facts taken_back = Without(changes, Describe(sheet));
        RunAll(sheet.UndoMgr(), &tsUndoMgr::GetNextUndo, &tsUndoMgr::GetNextRedo, undo);
        Facts lost;
        if (!is_recorded || taken_back != changes) lost = LostOf(changes, Describe(sheet), moves_);
        for (; steps > 0; --steps) area_.Try("RunAreaCommand $s $Redo");
        before_ = Describe(sheet);
        if (!lost.empty()) return "Undo has destroyed " + testing::PrintToString(lost);
        Facts missing = Without(after, before_);
        std::erase_if(missing, [&](const auto& fact) {
            const auto took_over = [&](const auto& change) {
                const auto now = before_.find(fact.first);
                return now != before_.end() && IsLook(change.first) && change.second == now->second;
            };
            return moves_.has_shifted && IsLook(fact.first) &&
                   (changes.contains(fact.first) || std::ranges::any_of(changes, took_over));
        });
        return missing.empty() ? "" : "Redo has not restored " + testing::PrintToString(missing);
    }

private:
    /// The numbers of the steps that a person and a program undo next, or 0.
    struct NextSteps {
        uint64_t persons;
        uint64_t programs;
        bool operator==(const NextSteps&) const = default;
    };

    NextSteps GetNextSteps() const {
        const auto get = [&](tsActor actor) {
            const StTurn turn(*area_.Sheet().GetArea(), actor);
            const tsUndoStep* step = area_.Sheet().UndoMgr().GetNextUndo();
            return step ? step->number : 0;
        };
        return {get(tsActor::kPerson), get(tsActor::kProgram)};
    }

    /// Has one Undo take back the step that has made `after` of `former`, and one Redo make it again. Answers
    /// what they leave otherwise.
    std::string TakeBackAndForth(const NextSteps& steps_before, const Facts& former, const Facts& after) {
        if (GetNextSteps() == steps_before) return {};
        area_.Try("RunAreaCommand $s $Undo");
        const NextSteps steps = GetNextSteps();
        const Facts undone = Describe(area_.Sheet());
        area_.Try("RunAreaCommand $s $Redo");
        const Facts redone = Describe(area_.Sheet());
        const auto compare = [](const std::string& act, const Facts& facts, const Facts& wanted) {
            return facts == wanted
                       ? ""
                       : "One " + act + " leaves " + testing::PrintToString(Without(facts, wanted)) +
                             " in place of " + testing::PrintToString(Without(wanted, facts));
        };
        // What a program writes over a person's work is one step, with however many commands.
        const bool has_joined = steps.persons < steps_before.persons;
        const std::string fault = has_joined ? "" : compare("Undo", undone, former);
        return fault.empty() ? compare("Redo", redone, after) : fault;
    }

    const SampleDatabase database_;
    ScriptedArea area_{ScriptedArea::OffScreen{}};
    Moves moves_;
    Facts before_ = Describe(area_.Sheet());
};

/// Leaves out edits while the fault remains.
std::string Shorten(std::vector<RecordedEdit> edits, std::string fault) {
    LeaveOutSteps(edits, fault, 0, [](const std::vector<RecordedEdit>& fewer) {
        UndoTrial trial;
        return Replay(trial, fewer);
    });
    std::string script;
    for (const RecordedEdit& edit : edits) script += edit.GetScript() + "\n";
    return script + "# " + fault + "\n";
}

/// A linked list, with tables below it and to its left, and a total that also reads another area.
constexpr std::string_view kTables = R"(InsertArrayColumns $s 2 1 ["words" "list"]
ArrayToCells $s 1 1 5 0 $words
ArrayToCells $s 1 2 5 0 $list
ArrayToCells $s 1 3 5 0 $list
SetCellFormula $s 4 6 "=SUM(A4:C6)+Other.B3")";
constexpr std::string_view kSortOfSomeColumns = "SortByKey $s 1 5 # 7 1 1 ?";

TEST_F(RandomEdits, AreUndoneWholeOrOutlastEveryUndo) {
    constexpr int kEdits = 12;
    std::vector<RecordedEdit> edits;
    std::string fault;
    RunCases(40, [&](Case& current) {
        UndoTrial trial;
        edits.clear();
        const auto make = [&](const std::string& script) {
            std::istringstream lines(script);
            for (std::string line; fault.empty() && std::getline(lines, line);) {
                edits.push_back({line, !current.OneIn(6)});
                current.Note(edits.back().GetScript());
                fault = trial.Take(edits.back());
            }
        };
        if (current.OneIn(2)) make(std::string(kTables));
        for (int edit = 0; edit < kEdits; ++edit)
            make(current.OneIn(4) ? FillIn(current, kSortOfSomeColumns) : MakeEdit(current));
        EXPECT_EQ(fault, "");
    });
    if (!fault.empty()) std::printf("The same in short:\n%s", Shorten(edits, fault).c_str());
}

}  // namespace
