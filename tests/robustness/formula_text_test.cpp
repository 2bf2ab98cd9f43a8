// Formulas that no one would write: well-formed ones over extreme operands, and damaged copies of those.

#include "robustness/scripted_area.h"
#include "robustness/watchdog.h"

namespace {

// clang-format off
constexpr std::string_view kOperands[] = {
    "0", "1", "-1", "0.5", "2147483647", "-2147483648", "4294967296", "32768", "10^308", "-(10^308)", "10^-308",
    "\"\"", "\"text\"", "\"A1\"", "\"ZZZZZZZZ99999999999\"", "\"A268435455\"", "\"###,##0.00\"", "TRUE",
    "!12/31/2026!", "!1/1/32767!", "!0/0/0!", "?9:05:00?", "?596523:14:07?",
    "A1", "B1", "C1", "$A$2", "C2", "A3", "B3", "C3", "D4", "E9", "A268435455", "A2147483647", "R[-1]C[2]",
    "R[2147483647]C[-2147483648]", "A1:C3", "C3:A1", "A1:A268435455", "E1:VOYQEN268435455", "A{1}:A{N}", "Rate",
    "bound", "Sheet.A1", "Nowhere.Rate", "[Products]Price", "#REF!", "PI"};
constexpr std::string_view kOperators[] = {"+", "-", "*", "/", "\\", "^", "&", "|", "=", "<>", "<", ">=", "%+", ":"};
// The number says how many operands go between the brackets. The empty name gives plain brackets,
// "(A1)", and "-" gives "-(A1)", so prefix operators need no case of their own.
constexpr std::pair<std::string_view, size_t> kFunctions[] = {
    {"", 1}, {"-", 1}, {"~", 1}, {"IF", 3}, {"AND", 2}, {"OR", 3}, {"NOT", 1}, {"ISEMPTY", 1}, {"TYPE", 1},
    {"SUM", 2}, {"AVERAGE", 1}, {"MIN", 2}, {"MAX", 1}, {"VARIANCE", 1}, {"STDEV", 2}, {"COUNT", 1}, {"ABS", 1},
    {"SQRT", 1}, {"LN", 1}, {"EXP", 1}, {"TAN", 1}, {"ASIN", 1}, {"ROUND", 2}, {"TEXT", 2}, {"SUBSTRING", 3},
    {"LENGTH", 1}, {"ADDTODATE", 4}, {"LOOKUP", 3}, {"FIND", 2}, {"COLUMN", 1}, {"ROW", 1}, {"CELL", 1},
    {"RANGE", 2}, {"EVALUATE", 1}, {"Uppercase", 1}, {"PRESENTVALUE", 3}, {"FUTUREVALUE", 3},
    {"GROWTHPERIODS", 3}, {"GROWTHRATE", 3}, {"ANNUITYPRESENT", 3}, {"ANNUITYFUTURE", 3}, {"ANNUITYPERIODS", 3},
    {"ANNUITYRATE", 3}, {"PAYMENT", 3}};
// clang-format on

std::string MakeExpression(Case& current, int depth) {
    if (depth == 0) return std::string(current.OneOf(kOperands));
    // One operand in four nests a level lower and the rest are plain, so depth falls on each call
    // and the recursion ends.
    const auto operand = [&] { return MakeExpression(current, current.OneIn(4) ? depth - 1 : 0); };
    std::string text;
    if (current.OneIn(3)) {
        text = operand();
        text += current.OneOf(kOperators);
        return text + operand();
    }
    const auto& [name, count] = current.OneOf(kFunctions);
    for (size_t index = 0; index < count; ++index) text += (index > 0 ? ";" : "") + operand();
    return std::string(name) + '(' + text + ')';
}

/// Repeats a piece of the text, which makes deep nests, long chains and long words.
std::string Stretch(std::string text, Case& current) {
    const size_t at = current.Below(text.size());
    // Near the end of the text the piece comes out shorter, since `substr` stops there. At its
    // longest, 6 characters 5000 times, the run adds 30,000.
    const std::string piece = text.substr(at, 1 + current.Below(6));
    const size_t times = current.OneIn(8) ? 5000 : 300;
    current.Note("\"" + piece + "\" at " + std::to_string(at) + ", " + std::to_string(times) + " times");
    std::string run;
    for (size_t left = times; left > 0; --left) run += piece;
    return text.insert(at, run);
}

std::wstring MakeFormula(Case& current) {
    std::string text = MakeExpression(current, 3);
    current.Note(text);
    if (current.OneIn(32)) text = Stretch(text, current);
    Bytes bytes(text.begin(), text.end());
    if (current.OneIn(4)) bytes = Mutate({"formula", bytes}, current);
    if (current.OneIn(8)) bytes.resize(current.Below(bytes.size()));
    // The equals sign goes on after the damage, so even a text cut down to nothing is still
    // entered as a formula, "=".
    return L'=' + std::wstring(bytes.begin(), bytes.end());
}

// A1 holds 4 characters and each row doubles the one above, so after 39 doublings A40 would need 4
// * 2^39, over two trillion. The error has to come instead of the text, while the short result in
// A2 stays right.
TEST(Formulas, ThatDoubleATextEndInAnError) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"text");
    for (int row = 2; row <= 40; ++row) sheet.Enter(L"A" + std::to_wstring(row), L"=R[-1]C[0]+R[-1]C[0]");
    Watchdog().Run([&] { EXPECT_TRUE(sheet.Shown(L"A40").starts_with(L"Error")); });
    EXPECT_EQ(sheet.Shown(L"A2"), L"texttext");
}

TEST(Damaged, FormulaTexts) {
    ScriptedArea area;
    area.Furnish();
    // The sheet gets this large so that operands such as A268435455 name a cell inside it, while
    // A2147483647 still lies outside.
    area.Run("SetSheetProperty $s $ColumnCount 268435455 \n SetSheetProperty $s $RowCount 268435455");
    area.Run("SetAreaOption $s $UndoRecording 0");
    RunCases(3000, [&](Case& current) {
        // The formula travels as a variable, not as part of the script, so its quotes and line
        // breaks can't change the commands.
        area.Variable(L"formula") = devhost::Value::Text(MakeFormula(current));
        area.Try("SetCellFormula $s 4 4 $formula \n text = GetCellFormula $s 4 4");
        // The operands include D4 itself, so some formulas refer to their own cell. No particular
        // text is expected; asking for it is the test.
        std::ignore = area.Sheet().GetCellText(At(L"D4"));
    });
    area.ExpectWorking();
}

}  // namespace
