// Every language command, with arguments at and beyond their limits, on sheets in awkward states.

#include "robustness/extreme_arguments.h"

#include <filesystem>
#include <map>

#include "core/is_one_of.h"
#include "devhost/services/folders.h"
#include "host/scrap/clip_scrap.h"
#include "robustness/scripted_area.h"
#include "sheet/area_command.h"
#include "sheet/shared_state.h"
#include "support/sample_database.h"

namespace {

// Between these two lie the sizes at which filling a sheet is merely slow.
constexpr std::string_view kSmallGrid =
    "SetSheetProperty $s $ColumnCount 6\nSetSheetProperty $s $RowCount 90";
constexpr std::string_view kLargestGrid =
    "SetSheetProperty $s $ColumnCount 268435455\nSetSheetProperty $s $RowCount 268435455";
/// A case begins with some of these.
constexpr std::string_view kPreparations[] = {
    "SetCellFormula $s 268435455 268435455 \"=SUM(A1:B268435455)\"",
    "SplitPaneRow $s 1 60 0\nFreezePanes $s 1",
    "DeleteColumns $s 5 1\nDeleteRows $s 9 3\nInsertArrayColumns $s 4 2 [\"list\"]",
};
/// And often with one of these.
constexpr std::string_view kOddStates[] = {
    "SetSheetProperty $s $ColumnCount 0",
    "SetSheetProperty $s $RowCount 0",
    "SetSheetProperty $s $ColumnCount 1\nSetSheetProperty $s $RowCount 1",
    "SetColumnsWidth $s 0 0 0\nSetRowsHeight $s 0 0 0",
    "SetColumnsWidth $s 0 0 32000\nSetRowsHeight $s 0 0 32000",
    "SetColumnsWidth $s 0 0 0\nSetRowsHeight $s 0 0 0\nSetColumnsWidth $s 2 2 9\nSetRowsHeight $s 1 2 9\n"
    "SetCellText $s 2 1 \"too wide\"\nSetCellAttribute $s 2 1 33 0",
    "SetColumnsWidth $s 1 5 0\nSetRowsHeight $s 1 5 0",
    "SetAreaOption $s $Zoom 1000\nScrollArea $s 2147483647 2147483647 0",
    "SetAreaOption $s $Zoom 25\nSetRowsHeight $s 0 0 1",
    "ScrollArea $s 2147483647 2147483647 0",
    "SetAreaOption $s $SelectionMode 0",
    "SetAreaOption $s $ColumnHeaderHeight 32000\nSetAreaOption $s $RowHeaderWidth 32000",
    "SetRangeAttribute $s 1 1 268435455 268435455 1 1",
    "ApplyBorders $s 1 1 268435455 268435455",
    "SetCellText $s 4 1 $long_text",
    "LinkFields $s 1 [1 1] [1 2] [\"\" \"\"]",
    "SelectRows $s 1 3 0\nRunAreaCommand $s $HideRows\n"
    "SelectColumns $s 1 3 0\nRunAreaCommand $s $HideColumns",
    "RunAreaCommand $s $AutoRecalc",
    "RunAreaCommand $s $ShowPageBreaks",
    "RunAreaCommand $s $ShowPageBreaks\nScrollArea $s 2147483647 2147483647 0",
};
constexpr std::string_view kSelections[] = {
    "SelectAll $s 0",
    "SelectAll $s 1",
    "SelectColumns $s 1 3 0",
    "SelectRows $s 1 3 0",
    "SelectRange $s 1 1 268435455 268435455 0",
    "SelectRange $s 1 1 3 268435455 0",
    "SelectCell $s 268435455 268435455 0",
    "SelectCell $s 2147483646 2147483646 0",
    "SelectRange $s 2147483645 2147483645 2147483646 2147483646 0",
    "SelectCell $s 5 5 1",
    "SelectCell $s 2 2 2",
    "SelectCell $s 2 2 0",
    "SelectRange $s 1 1 3 3 0",
};

/// The toolkit's commands come first, the edit commands at their head; then there is a gap up to the area's
/// own.
constexpr size_t kEditCommandCount = 8;
constexpr size_t kToolkitCommandCount = 34;
constexpr size_t kAreaCommandCount =
    kToolkitCommandCount + area_command::kLast - area_command::kNewDocument + 1;

CommandID AreaCommandAt(size_t index) {
    const size_t gap = index < kToolkitCommandCount ? 0 : area_command::kNewDocument - kToolkitCommandCount;
    return static_cast<CommandID>(index + gap);
}

/// Commands that ask the user.
constexpr std::string_view kUntried[] = {"PrintSheet", "PrintCellListing"};

std::string LineOf(const CommandInfo& command, const std::vector<std::string>& arguments) {
    std::string line = command.ResultKind() == ArgumentKind::kNone ? "" : "result = ";
    line += command.name;
    for (const std::string& argument : arguments) line += ' ' + argument;
    return line;
}

/// How many calls of each command were accepted. `--gtest_output=xml` shows it.
class Tally {
public:
    ~Tally() {
        for (const auto& [name, count] : counts_)
            testing::Test::RecordProperty(
                name, std::to_string(count.accepted) + " of " + std::to_string(count.all));
    }

    void Count(std::string_view name, bool accepted) {
        Counts& count = counts_[std::string(name)];
        count.accepted += accepted;
        ++count.all;
    }

private:
    struct Counts {
        int accepted = 0;
        int all = 0;
    };

    std::map<std::string, Counts> counts_;
};

/// Opening and drawing a window costs several times as much as all the rest of a case.
ScriptedArea OpenArea(Case& current) {
    if (!current.OneIn(8)) return ScriptedArea(ScriptedArea::OffScreen());
    current.Note("# in a form");
    return ScriptedArea();
}

/// What `ScriptedArea::Furnish` makes, as a document and as a block of cells.
struct Furniture {
    [[nodiscard]] static const Furniture& Get() {
        static const Furniture furniture = [] {
            ScriptedArea area;
            area.Furnish();
            area.Run(kSmallGrid);
            area.Run("whole = DocumentToBlob $s \n block = SelectionToBlob $s");
            const auto bytes_of = [&](std::wstring_view name) {
                const auto bytes = area.Variable(name).AsBytes();
                return Bytes(bytes.begin(), bytes.end());
            };
            return Furniture{bytes_of(L"whole"), bytes_of(L"block")};
        }();
        return furniture;
    }

    Bytes document;
    Bytes block;
};

/// A furnished area in an awkward state, and the calls that a case makes on it.
class Trial {
public:
    Trial(Case& current, Tally& tally) : current_(current), tally_(tally), area_(OpenArea(current)) {
        Furnish();
        Run(current.OneIn(4) ? kSmallGrid : kLargestGrid);
        if (current.OneIn(4)) Run("SetAreaOption $s $UndoRecording 0");
        for (const std::string_view preparation : kPreparations) {
            if (current.OneIn(4)) Run(preparation);
        }
        if (!current.OneIn(3)) Run(current.OneOf(kOddStates));
        if (current.OneIn(4)) GrowBeyondCommands();
    }

    /// A template would show in the areas of later cases.
    ~Trial() {
        const std::wstring folder = TestHost().Get<devhost::Folders>().DatabaseFolder();
        for (const auto& file : std::filesystem::directory_iterator(folder)) {
            if (file.path().native().ends_with(L"_.TES")) ::DeleteFileW(file.path().c_str());
        }
    }

    /// A call differs in no more than an argument or two from the last that was accepted, so that it gets
    /// past the checks of the others.
    void Call(const CommandInfo& command, int times) {
        if (IsOneOf(command.name, kUntried)) return;
        auto [accepted, prelude] = SoundCallOf(command);
        if (!prelude.empty()) Run(prelude);
        for (; times > 0; --times) {
            std::vector<std::string> arguments = accepted;
            if (!current_.OneIn(5)) ChangeSome(command, arguments);
            const std::string line = LineOf(command, arguments);
            if (current_.OneIn(3)) Run(current_.OneOf(kSelections));
            const bool is_accepted = Run(line);
            tally_.Count(command.name, is_accepted);
            if (is_accepted) accepted = std::move(arguments);
        }
    }

    void CallAnother() {
        const CommandInfo& command = current_.OneOf(kCommandTable);
        if (command.arguments.starts_with('a')) Call(command, 1);
    }

    void RunAreaCommand(CommandID id) {
        if (AsksTheUser(id)) return;
        if (current_.OneIn(2)) Run(current_.OneOf(kSelections));
        const bool is_enabled = area_.Sheet().GetArea()->CanRunCommand(id);
        const bool is_accepted = Run("RunAreaCommand $s " + std::to_string(id));
        tally_.Count("AreaCommand" + std::to_string(id), is_enabled && is_accepted);
    }

    void RunAnotherAreaCommand() {
        RunAreaCommand(
            AreaCommandAt(current_.Below(current_.OneIn(4) ? kEditCommandCount : kAreaCommandCount)));
    }

    /// Draws, undoes, redoes and saves what the calls did.
    void Finish() {
        area_.Draw();
        Run("RunAreaCommand $s $Undo\nRunAreaCommand $s $Undo\n"
            "RunAreaCommand $s $Redo\nRunAreaCommand $s $Redo");
        EXPECT_TRUE(Run("saved = DocumentToBlob $s\nBlobToDocument $s $saved"));
        area_.ExpectWorking();
    }

    /// False after a language error.
    bool Run(std::string_view script) {
        current_.Note(std::string(script));
        const bool is_accepted = area_.Try(script) == 0;
        // The grid of a new document is one of those that are merely slow to fill.
        if (area_.Sheet().GetRowCount() == kDefaultRowCount) area_.Try(kSmallGrid);
        return is_accepted;
    }

private:
    void Furnish() {
        gClipScrap->Clear();
        SetArgumentVariables();
        ScriptedArea::Variable(L"whole") = devhost::Value::Blob(furniture_.document);
        ScriptedArea::Variable(L"block") = devhost::Value::Blob(furniture_.block);
        // Loading takes a fraction of the time, but leaves nothing to undo.
        if (current_.OneIn(8)) {
            current_.Note("# furnished by commands");
            area_.Furnish();
        } else {
            area_.Run("BlobToDocument $s $whole \n SelectRange $s 1 1 3 3 0");
        }
    }

    /// A stored document may have more lines than a command can ask for.
    void GrowBeyondCommands() {
        current_.Note("# the most lines of a document");
        for (const Axis axis : kBothAxes) {
            if (area_.Sheet().Lines(axis).GetCount() == 268435455)
                area_.Sheet().SetLineCount(axis, kEndOfSheet - 1);
        }
    }

    void ChangeSome(const CommandInfo& command, std::vector<std::string>& arguments) {
        const size_t first = command.arguments.starts_with('a') && !current_.OneIn(40) ? 1 : 0;
        if (first == arguments.size()) return;
        do {
            const size_t index = first + current_.Below(arguments.size() - first);
            arguments[index] = MakeArgument(current_, command, index);
        } while (current_.OneIn(3));
    }

    Case& current_;
    Tally& tally_;
    const Furniture& furniture_ = Furniture::Get();
    const SampleDatabase database_;
    ScriptedArea area_;
};

constexpr int kCallsOfOneCommand = 8;

/// The package's own settings show in the areas that open afterwards, and would last into the next case.
void TryOnPackage(Case& current, Tally& tally, const CommandInfo& command) {
    const RestartedPlugIn restarted;
    {
        Trial trial(current, tally);
        trial.Run("s = 0.0");
        trial.Call(command, kCallsOfOneCommand);
    }
    ScriptedArea later = OpenArea(current);
    later.Try("SetCellReal $s 1 1 1 \n SelectAll $s 0 \n RunAreaCommand $s $Bold");
    later.Draw();
    later.ExpectWorking();
}

bool MayAddressPackage(const CommandInfo& command) {
    return command.name == "SetAreaOption" || command.name.ends_with("Method");
}

/// A command whose sound call is refused is hardly tried by the other tests, as they change that call.
TEST(ExtremeArguments, AreMadeFromCallsThatAreAccepted) {
    const SampleDatabase database;
    for (const CommandInfo& command : kCommandTable) {
        if (IsOneOf(command.name, kUntried)) continue;
        const RestartedPlugIn restarted;  // Or a method that hears of errors would last.
        ScriptedArea area{ScriptedArea::OffScreen()};
        SetArgumentVariables();
        area.Furnish();
        area.Run("block = SelectionToBlob $s \n whole = DocumentToBlob $s");
        const SoundCall call = SoundCallOf(command);
        area.Run(call.prelude);
        EXPECT_EQ(area.Try(LineOf(command, call.arguments)), 0) << command.name;
    }
}

TEST(ExtremeArguments, OfEveryLanguageCommand) {
    constexpr uint32_t kCommands = std::size(kCommandTable);
    constexpr int kOtherCalls = 6;
    Tally tally;
    RunCases(kCommands, [&](Case& current) {
        const CommandInfo& command = kCommandTable[current.Number() % kCommands];
        if (!command.arguments.starts_with('a') || (MayAddressPackage(command) && current.OneIn(3)))
            return TryOnPackage(current, tally, command);
        Trial trial(current, tally);
        trial.CallAnother();
        trial.Call(command, kCallsOfOneCommand);
        for (int other = 0; other < kOtherCalls; ++other) trial.CallAnother();
        trial.RunAnotherAreaCommand();
        trial.Finish();
    });
}

TEST(ExtremeArguments, FromTheMethodsThatCommandsCall) {
    constexpr uint32_t kShortBatch = 12;
    constexpr int kRounds = 6;
    constexpr int kMostMeddling = 12;
    Tally tally;
    RunCases(kShortBatch, [&](Case& current) {
        Trial trial(current, tally);
        int left = kMostMeddling;
        {
            const RecordingMethod method(L"Meddle", [&] {
                if (left-- <= 0) return devhost::Value();
                current.Note("# a method begins");
                trial.CallAnother();
                trial.RunAnotherAreaCommand();
                current.Note("# and ends");
                return devhost::Value();
            });
            for (int event = 0; event < tsSharedState::kEventCount; ++event) {
                if (current.OneIn(2))
                    trial.Run("SetEventMethod $s " + std::to_string(event) + R"( "Meddle")");
            }
            for (int round = 0; round < kRounds; ++round) {
                trial.CallAnother();
                trial.RunAnotherAreaCommand();
            }
        }
        trial.Finish();
    });
}

TEST(ExtremeArguments, OfEveryAreaCommand) {
    constexpr uint32_t kInTurn = 3;
    Tally tally;
    RunCases(kAreaCommandCount / kInTurn + 1, [&](Case& current) {
        Trial trial(current, tally);
        for (uint32_t step = 0; step < kInTurn; ++step) {
            trial.RunAreaCommand(AreaCommandAt((current.Number() * kInTurn + step) % kAreaCommandCount));
            trial.CallAnother();
            trial.RunAnotherAreaCommand();
            trial.RunAnotherAreaCommand();
        }
        trial.Finish();
    });
}

}  // namespace
