/*
 * Writes calls of the language commands as script text, in two strengths. SoundCallOf gives
 * arguments meant to be accepted, with a script to run first where one is needed; MakeArgument
 * draws a harsher replacement for a single argument, according to its kind. Many of these words
 * only name variables, so SetArgumentVariables has to run before a script that uses them. Others,
 * such as `$block` and `$whole`, are filled by the tests, and `$id` or `$number` by the script
 * that goes before the call.
 */
#include "robustness/extreme_arguments.h"

#include <cmath>
#include <map>

#include "core/is_one_of.h"
#include "robustness/scripted_area.h"
#include "sheet/area_command.h"

namespace {

using Words = std::initializer_list<std::string_view>;

// The list must not be empty, as Below divides by its size. A word that is listed more than once
// comes up that much more often.
std::string Choose(Case& current, Words words) {
    return std::string(words.begin()[current.Below(words.size())]);
}

/// The small numbers are the selectors, the ids and the cells in use.
std::string MakeNumber(Case& current, Words extremes) {
    constexpr size_t kSelectors = 41;
    // Half of the draws are extremes, a quarter lie from 0 to 40 and a quarter from 0 to 3.
    if (current.OneIn(2)) return Choose(current, extremes);
    return std::to_string(current.Below(current.OneIn(2) ? kSelectors : 4));
}

// Between 256 and the limit of work lie the sizes at which filling a sheet is merely slow.
std::string MakeLong(Case& current) {
    // The limit 268435455 is listed three times among 13 words, so it makes up 3 in 13 of the
    // extremes.
    return MakeNumber(current, {"-2147483648", "-1", "100", "101", "255", "256", "268435454", "268435455",
                                "268435455", "268435455", "268435456", "2147483646", "2147483647"});
}

std::string MakeText(Case& current) {
    // Each word is source text of the script, so quoted texts keep their quotes and escapes. Texts
    // too long or too odd to write out are named as variables. "1e999" looks like a number but is
    // beyond the range of a double.
    return Choose(current, {R"("")", R"("t")", R"("text")", R"("list")", R"("Named")", R"("Rate")", R"("@")",
                            R"("t.TES")", R"("=A1:A268435455")", R"("=SUM(A1:B268435455)+A2")", R"("1e999")",
                            R"("\r\t\"")", "$long_text", "$odd_text"});
}

std::string MakeArray(Case& current, bool of_texts) {
    if (current.OneIn(4)) return Choose(current, {"[]", "$bound", "$odd_numbers", "$long_array"});
    std::string items;
    // One array in eight gets a single item, so that arrays which a command reads side by side can
    // differ in length.
    for (int left = current.OneIn(8) ? 1 : 2; left > 0; --left) {
        // The texts are mostly names of variables that hold arrays, for commands that take arrays
        // by name.
        items += of_texts
                     ? Choose(current, {R"("")", R"("list")", R"("words")", R"("long_array")", R"("bound")"})
                     : MakeLong(current);
        items += ' ';
    }
    return '[' + items + ']';
}

std::string MakeOfKind(Case& current, ArgumentKind kind) {
    using enum ArgumentKind;
    switch (kind) {
        case kArea: return Choose(current, {"-1", "12345", "2147483647"});
        // -32768 and 32767 are the ends of a signed 16-bit number. For a byte, 128 is the first
        // value that turns negative when read as signed.
        case kInteger: return MakeNumber(current, {"-32768", "-3", "-2", "-1", "255", "32000", "32767"});
        case kByte: return MakeNumber(current, {"128", "255"});
        // 5e-324 is the smallest double above zero, and 1e308 is close to the largest, so doubling
        // it overflows to infinity.
        case kReal: return Choose(current, {"0", "1e308", "-1e308", "5e-324", "$infinity", "$not_a_number"});
        case kText: return MakeText(current);
        case kDate: return Choose(current, {"9999-12-31", "$no_date", "$odd_date"});
        case kBlob: return Choose(current, {"$block", "$whole", "$no_bytes"});
        case kPicture: return Choose(current, {"$picture", "$no_picture"});
        case kPointer: return "$pointer";
        case kNumberArray: return MakeArray(current, false);
        case kTextArray: return MakeArray(current, true);
        case kAnyArray: return MakeArray(current, current.OneIn(2));
        default: return MakeLong(current);
    }
}

std::string PlainOfKind(ArgumentKind kind) {
    using enum ArgumentKind;
    switch (kind) {
        case kArea: return "$s";
        case kText: return R"("t")";
        case kDate: return "2026-12-31";
        case kBlob: return "$whole";
        case kPicture: return "$picture";
        case kPointer: return "$pointer";
        case kNumberArray: return "[1 1]";
        case kTextArray:
        // Both variables hold three items, so a command that wants arrays of equal length finds
        // them so.
        case kAnyArray: return R"(["list" "words"])";
        default: return "1";
    }
}

}  // namespace

// Looks the command up by name among the special calls and otherwise gives each argument the plain
// value of its kind. A key that matches no command is never found, and the command silently gets
// plain arguments.
SoundCall SoundCallOf(const CommandInfo& command) {
    // Takes some columns and rows away first, so that an insertion has room even in a grid that is
    // as large as it can be.
    constexpr std::string_view kMakeRoom = "DeleteColumns $s 9 3\nDeleteRows $s 9 9";
    // These constants are local but the map is static. It may keep views of them because the
    // literals themselves last as long as the program.
    constexpr std::string_view kSplitColumn = "SplitPaneColumn $s 1 90 0";
    constexpr std::string_view kSplitRow = "SplitPaneRow $s 1 60 0";
    // The assignment stores the new format's id in a script variable, which the call that follows
    // names as `$id`. Filters, fonts and style sheets are handled alike.
    constexpr std::string_view kAddFormat = R"(id = AddFormat $s "0.00")";
    constexpr std::string_view kAddFilter = R"(id = AddFilter $s "9")";
    constexpr std::string_view kAddFont = R"(id = AddFont $s "Tahoma")";
    constexpr std::string_view kAddStyleSheet = R"(id = AddStyleSheet $s "Other")";
    constexpr std::string_view kAddPicture = R"(number = AddPicture $s $picture "" 0 0)";
    // Commands for which the plainest arguments do not do.
    static const std::map<std::string_view, SoundCall> special = {
        {"DeleteOffscreenArea", {{"$other"}, "other = NewOffscreenArea"}},
        {"OpenDocument", {{"$s", R"("t.TES")", "0"}, R"(SaveDocument $s "t" 0 1 0)"}},
        {"SaveDocument", {{"$s", R"("t")", "0", "1", "0"}}},
        {"SetSheetProperty", {{"$s", "1", "50"}}},
        {"SplitPaneColumn", {{"$s", "1", "90", "0"}}},
        {"SplitPaneRow", {{"$s", "1", "60", "0"}}},
        {"RemovePaneColumn", {{"$s", "1"}, kSplitColumn}},
        {"RemovePaneRow", {{"$s", "1"}, kSplitRow}},
        {"SetPaneColumnProperty", {{"$s", "1", "4", "2"}, kSplitColumn}},
        {"SetPaneRowProperty", {{"$s", "1", "4", "2"}, kSplitRow}},
        {"FreezePanes", {{"$s", "1"}, kSplitColumn}},
        {"InsertColumns", {{"$s", "2", "1"}, kMakeRoom}},
        {"InsertRows", {{"$s", "2", "1"}, kMakeRoom}},
        {"DeleteCells", {{"$s", "1", "1", "1", "3"}}},
        {"SetCellFormula", {{"$s", "4", "4", R"("=A1+A2")"}}},
        {"CellsToArray", {{"$s", "1", "1", "1", "$list", "3"}}},
        {"FieldsToCells", {{"$s", "1", "[1 2]", "[1 1]", "[1 0]", "1", "[1 1]", "[1 2]"}}},
        {"InsertArrayColumns", {{"$s", "2", "1", R"(["list" "words"])"}, kMakeRoom}},
        {"LinkFields", {{"$s", "1", "[1 1]", "[1 2]", R"(["" ""])"}}},
        {"InsertFieldColumns", {{"$s", "2", "1", "1", "[1 1]", "[1 2]", R"(["" ""])"}, kMakeRoom}},
        {"RemoveLinkedColumns", {{"$s", "1", "1"}, R"(LinkArrays $s ["list" "words"])"}},
        {"FindNext", {{"$s", R"("t")", "1", "0", "1", "1"}}},
        {"FindAll", {{"$s", R"("t")", "1", "0"}}},
        {"ReplaceNext", {{"$s", R"("t")", R"("tt")", "1", "0", "1", "1"}}},
        {"ReplaceAll", {{"$s", R"("t")", R"("tt")", "1", "0"}}},
        {"SortByKey", {{"$s", "1", "1", "3", "3", "1", "1", "1"}}},
        {"SortByKeys", {{"$s", "1", "1", "3", "3", "1", "[1 2]", "[0 1]"}}},
        {"SortByColumn", {{"$s", "1", "2"}}},
        {"PasteIntoSelection", {{"$s", "1", "1", "1", "1"}, "CutSelection $s 0 0 0 0"}},
        {"BlobToSelection", {{"$s", "$block", "1", "1", "1", "1"}}},
        {"DeleteStyleSheet", {{"$s", "$id"}, kAddStyleSheet}},
        {"SetStyleSheetName", {{"$s", "$id", R"("t")"}, kAddStyleSheet}},
        {"GetStyleSheetName", {{"$s", "$id"}, kAddStyleSheet}},
        {"SetStyleSheetAttribute", {{"$s", "-1", "20", "1"}}},
        {"GetStyleSheetAttribute", {{"$s", "-1", "20"}}},
        {"DeleteFont", {{"$s", "$id"}, kAddFont}},
        {"GetFontName", {{"$s", "$id"}, kAddFont}},
        {"DeleteFormat", {{"$s", "$id"}, kAddFormat}},
        {"SetFormatText", {{"$s", "$id", R"("t")"}, kAddFormat}},
        {"GetFormatText", {{"$s", "$id"}, kAddFormat}},
        {"DeleteFilter", {{"$s", "$id"}, kAddFilter}},
        {"SetFilterText", {{"$s", "$id", R"("t")"}, kAddFilter}},
        {"GetFilterText", {{"$s", "$id"}, kAddFilter}},
        {"AddPicture", {{"$s", "$picture", R"("")", "0", "0"}}},
        {"RemovePicture", {{"$s", "$number"}, kAddPicture}},
        {"GetPicture", {{"$s", "$number"}, kAddPicture}},
        {"SetPictureProperty", {{"$s", "$number", "2", "5"}, kAddPicture}},
        {"GetPictureProperty", {{"$s", "$number", "2"}, kAddPicture}},
        {"InsertReport", {{"$s", "5", "5", "1", "1", "1", "0", "1", "2", "0", "0", R"("")"}}},
        {"InsertReportOfFields", {{"$s", "5", "5", "1", "1", "1", "[0]", "[1]", "[2]", "0", "0", R"("")"}}},
        {"BlobToPrintSettings", {{"$s", "$settings"}, "settings = PrintSettingsToBlob $s"}},
        {"ImportSylk", {{"$s", "$sylk"}}},
    };
    if (const auto found = special.find(command.name); found != special.end()) return found->second;
    SoundCall call;
    for (size_t index = 0; index < command.arguments.size(); ++index)
        call.arguments.push_back(PlainOfKind(command.KindOf(index)));
    return call;
}

std::string MakeArgument(Case& current, const CommandInfo& command, size_t index) {
    // The exceptions below replace this word instead of drawing another, so they use up no random
    // numbers and the rest of the case stays as it was.
    const std::string argument = MakeOfKind(current, command.KindOf(index));
    // Emptied, a text variable would have a dialog ask for the path.
    if (command.Writes(index) && argument.ends_with("_text")) return "$written";
    // An empty path would likewise bring up a dialog. The comparison is with the two quotes that
    // the script contains, not with an empty string.
    if (command.name.ends_with("Document") && argument == R"("")") return "$odd_text";
    // The document's note is shown in an edit box, where Wine takes seconds to wrap so long a word.
    constexpr size_t kNote = 5;
    if (command.name == "SetDocumentInfo" && index == kNote && argument == "$long_text") return R"("t")";
    if (command.name == "RunAreaCommand" && AsksTheUser(std::atoi(argument.c_str()))) return "0";
    return argument;
}

// The variables belong to no single area, so a value that one call overwrites would remain for the
// next. Setting them again before each case keeps the cases independent.
void SetArgumentVariables() {
    using devhost::Value;
    // `long_text` has 33000 letters, more than a signed 16-bit length can count. `odd_text` is
    // built from single characters because a plain literal would end at its zero; it also holds
    // half of a surrogate pair.
    const auto set = [](std::wstring_view name, Value value) {
        ScriptedArea::Variable(name) = std::move(value);
    };
    set(L"list", Value::RealArray({3, 1, 2}));
    // Describes one cell, in row 2 and column 2, with the value 5 and a formula that adds 1 to the
    // cell above it.
    constexpr std::string_view kSylk = "ID;PTest\r\nC;Y2;X2;K5;ER[-1]C+1\r\nE\r\n";
    set(L"sylk", Value::Blob(std::vector<uint8_t>(kSylk.begin(), kSylk.end())));
    set(L"words", Value::TextArray({L"b", L"", L"a"}));
    set(L"infinity", Value::Real(INFINITY));
    set(L"not_a_number", Value::Real(NAN));
    set(L"odd_numbers", Value::RealArray({NAN, -1e300}));
    set(L"long_array", Value::RealArray(std::vector<double>(300, 1)));
    set(L"long_text", Value::Text(std::wstring(33000, L'w')));
    set(L"odd_text", Value::Text(std::wstring{L'\xD800', L'\0', L'\xFFFF', L'%', L'*'}));
    set(L"odd_date", Value::Date({-1, INT16_MAX, INT16_MIN}));
}

bool AsksTheUser(int32_t area_command_id) {
    using namespace area_command;
    // An area command that opens a dialog has to be listed here. Otherwise the tests would run it,
    // and the case would wait for an answer until the watchdog ends the program.
    constexpr int32_t kWithDialog[] = {kOpenDocument,     kSave, kSaveAs, kExport, kPageSetup,
                                       kPrintCellListing, kPrint};
    return IsOneOf(area_command_id, kWithDialog);
}
