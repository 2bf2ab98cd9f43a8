// Every language command, with arguments at and beyond their limits, on sheets in awkward states.

#include <cmath>

#include "abi/command_table.h"
#include "robustness/scripted_area.h"
#include "sheet/area/area_command.h"
#include "support/sample_database.h"

namespace {

using devhost::Value;
using Words = std::initializer_list<std::string_view>;

// Between these two lie the sizes at which filling a sheet is merely slow.
constexpr std::string_view kSmallGrid = "SetSheetProperty $s 0 6\nSetSheetProperty $s 1 90";
constexpr std::string_view kLargestGrid = "SetSheetProperty $s 0 268435455\nSetSheetProperty $s 1 268435455";
/// A case begins with some of these.
constexpr std::string_view kPreparations[] = {
    "SetCellFormula $s 268435455 268435455 \"=SUM(A1:B268435455)\"",
    "RunAreaCommand $s 4",
    "SplitPaneRow $s 1 60 0\nFreezePanes $s 1",
    "DeleteColumns $s 5 1\nDeleteRows $s 9 3\nInsertArrayColumns $s 4 2 [\"list\"]",
};
/// And often with one of these.
constexpr std::string_view kOddStates[] = {
    "SetSheetProperty $s 0 0",
    "SetSheetProperty $s 1 0",
    "SetSheetProperty $s 0 1\nSetSheetProperty $s 1 1",
    "SetColumnsWidth $s 0 0 0\nSetRowsHeight $s 0 0 0",
    "SetColumnsWidth $s 0 0 32000\nSetRowsHeight $s 0 0 32000",
    "SetColumnsWidth $s 1 5 0\nSetRowsHeight $s 1 5 0",
    "SetAreaOption $s 36 1000\nScrollArea $s 2147483647 2147483647 0",
    "SetAreaOption $s 36 25\nSetRowsHeight $s 0 0 1",
    "ScrollArea $s 2147483647 2147483647 0",
    "SetAreaOption $s 0 0",
    "SetAreaOption $s 39 0",
    "SetAreaOption $s 21 32000\nSetAreaOption $s 22 32000",
    "SetRangeAttribute $s 1 1 268435455 268435455 1 1",
    "ApplyBorders $s 1 1 268435455 268435455",
    "SetCellText $s 4 1 $long_text",
    "LinkFields $s 1 [1 1] [1 2] [\"\" \"\"]",
    "RunAreaCommand $s 147",
    "RunAreaCommand $s 147\nScrollArea $s 2147483647 2147483647 0",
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
};

std::string Choose(Case& current, Words words) {
    return std::string(words.begin()[current.Below(words.size())]);
}

/// Half of the numbers are harmless, or few calls would get past their first check.
std::string MakeNumber(Case& current, Words extremes) {
    constexpr size_t kSelectors = 41;
    if (current.OneIn(2)) return Choose(current, {"0", "1", "1", "1", "2", "3"});
    return current.OneIn(5) ? std::to_string(current.Below(kSelectors)) : Choose(current, extremes);
}

std::string MakeLong(Case& current) {
    return MakeNumber(current, {"-2147483648", "-1", "100", "101", "256", "268435454", "268435455",
                                "268435455", "268435455", "268435456", "2147483646", "2147483647"});
}

std::string MakeText(Case& current) {
    return Choose(current, {R"("")", R"("t")", R"("text")", R"("list")", R"("Named")", R"("=A1:A268435455")",
                            R"("\r\t\"")", "$long_text", "$odd_text"});
}

std::string MakeArray(Case& current, bool of_texts) {
    if (current.OneIn(8)) return Choose(current, {"[]", "$bound", "$odd_numbers", "$long_array"});
    std::string items;
    for (int left = current.OneIn(8) ? 1 : 2; left > 0; --left)
        items += (of_texts ? Choose(current, {R"("")", R"("list")", R"("bound")"}) : MakeLong(current)) + ' ';
    return '[' + items + ']';
}

std::string MakeArgument(Case& current, ArgumentKind kind) {
    using enum ArgumentKind;
    switch (kind) {
        case kArea: return current.OneIn(40) ? Choose(current, {"-1", "12345", "2147483647"}) : "$s";
        case kInteger: return MakeNumber(current, {"-32768", "-1", "255", "32000", "32767"});
        case kByte: return MakeNumber(current, {"128", "255"});
        case kReal: return Choose(current, {"0", "1e308", "-1e308", "5e-324", "$infinity", "$not_a_number"});
        case kText: return MakeText(current);
        case kDate: return Choose(current, {"2026-12-31", "$no_date", "$odd_date"});
        case kBlob: return Choose(current, {"$block", "$whole", "$no_bytes"});
        case kPicture: return Choose(current, {"$picture", "$no_picture"});
        case kPointer: return "$pointer";
        case kNumberArray: return MakeArray(current, false);
        case kTextArray: return MakeArray(current, true);
        case kAnyArray: return MakeArray(current, current.OneIn(2));
        default: return MakeLong(current);
    }
}

/// These would wait for somebody to answer a dialog of Windows.
bool AsksTheUser(int32_t id) {
    using namespace area_command;
    return id == kHelp || (id >= kNewDocument && id <= kExport) || (id >= kPageSetup && id <= kPrint);
}

std::string MakeCall(Case& current, const CommandInfo& command) {
    const bool takes_path = command.name.ends_with("Document") && command.arguments[1] == 't';
    std::string line = command.ResultKind() == ArgumentKind::kNone ? "" : "result = ";
    line += command.name;
    for (size_t index = 0; index < command.arguments.size(); ++index) {
        std::string argument = MakeArgument(current, command.KindOf(index));
        if (takes_path && argument == R"("")") argument = "$odd_text";
        if (command.name == "RunAreaCommand" && AsksTheUser(std::atoi(argument.c_str()))) argument = "0";
        line += ' ' + argument;
    }
    return line;
}

void SetOddVariables(ScriptedArea& area) {
    area.Variable(L"list") = Value::RealArray({3, 1, 2});
    area.Variable(L"infinity") = Value::Real(INFINITY);
    area.Variable(L"not_a_number") = Value::Real(NAN);
    area.Variable(L"odd_numbers") = Value::RealArray({NAN, -1e300});
    area.Variable(L"long_array") = Value::RealArray(std::vector<double>(300, 1));
    area.Variable(L"long_text") = Value::Text(std::wstring(33000, L'w'));
    area.Variable(L"odd_text") = Value::Text(std::wstring{L'\xD800', L'\0', L'\xFFFF', L'%', L'*'});
    area.Variable(L"odd_date") = Value::Date({-1, INT16_MAX, INT16_MIN});
    area.Run("block = SelectionToBlob $s \n whole = DocumentToBlob $s");
}

/// Makes the calls on a furnished sheet, then draws, undoes, redoes and saves what they did.
void TryCalls(Case& current, const std::vector<std::string>& calls) {
    ScriptedArea area;
    const auto run = [&](std::string_view script) {
        current.Note(std::string(script));
        area.Try(script);
    };
    area.Furnish();
    SetOddVariables(area);
    run(current.OneIn(4) ? kSmallGrid : kLargestGrid);
    for (const std::string_view preparation : kPreparations) {
        if (current.OneIn(3)) run(preparation);
    }
    if (!current.OneIn(4)) run(current.OneOf(kOddStates));
    if (current.OneIn(4)) {
        // A stored document may have more lines than a command can ask for.
        current.Note("# the most lines of a document");
        for (const Axis axis : kBothAxes) {
            if (area.Sheet().Lines(axis).GetCount() == 268435455)
                area.Sheet().SetLineCount(axis, kEndOfSheet - 1);
        }
    }
    for (const std::string& call : calls) {
        if (current.OneIn(2)) run(current.OneOf(kSelections));
        run(call);
    }
    area.Draw();
    run("RunAreaCommand $s 1\nRunAreaCommand $s 2\nsaved = DocumentToBlob $s\nBlobToDocument $s $saved");
    area.ExpectWorking();
}

TEST(ExtremeArguments, OfEveryLanguageCommand) {
    constexpr size_t kCallsOfOneCommand = 6;
    constexpr uint32_t kCommands = std::size(kCommandTable);
    RunCases(kCommands, [](Case& current) {
        const SampleDatabase database;
        const CommandInfo& command = kCommandTable[current.Number() % kCommands];
        std::vector<std::string> calls;
        while (calls.size() < kCallsOfOneCommand) calls.push_back(MakeCall(current, command));
        // The package's own settings would last into the next case.
        if (!command.arguments.starts_with('a')) {
            const RestartedPlugIn restarted;
            return TryCalls(current, calls);
        }
        while (calls.size() < 2 * kCallsOfOneCommand) {
            const CommandInfo& other = current.OneOf(kCommandTable);
            if (other.arguments.starts_with('a')) calls.push_back(MakeCall(current, other));
        }
        TryCalls(current, calls);
    });
}

TEST(ExtremeArguments, OfEveryAreaCommand) {
    constexpr uint32_t kCommandsOfACase = 3;
    constexpr uint32_t kCommands = area_command::kLast + 1;
    RunCases(kCommands / kCommandsOfACase + 1, [](Case& current) {
        std::vector<std::string> calls;
        for (uint32_t step = 0; step < kCommandsOfACase; ++step) {
            const int32_t id = (current.Number() * kCommandsOfACase + step) % kCommands;
            if (!AsksTheUser(id)) calls.push_back("RunAreaCommand $s " + std::to_string(id));
        }
        TryCalls(current, calls);
    });
}

}  // namespace
