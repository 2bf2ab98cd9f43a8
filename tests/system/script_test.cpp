// The dev host's scripts and command line.

#include <filesystem>
#include <fstream>

#include "devhost/command_line.h"
#include "devhost/database/database.h"
#include "devhost/person/absent_person.h"
#include "devhost/script/script_file.h"
#include "system/command_fixture.h"

namespace {

using devhost::ScriptOutcome;

// Drives the dev host's script reader with short scripts and checks both what they print and how
// they end. The fixture passes itself to `RunScript` as the listener, so that prints, language
// errors, alerts and mistakes all land in `heard_` in the order they come. Tests that care about
// the outcome or about failures go through `Play`, the others through `Run`. Variables, methods
// and cells stay in `host_` between scripts of one test, and later scripts build on that. The last
// test checks the command line alone and needs no host.
class Script : public CommandTest, public devhost::ScriptListener {
protected:
    // Clearing first means that `heard_` holds the output of the latest script alone, while the
    // host keeps what earlier ones have set.
    ScriptOutcome Play(std::string_view script) {
        heard_.clear();
        return devhost::RunScript(host_, script, *this);
    }

    // The bar follows each line, so `heard_` ends in one, where the results of `Run` have it only
    // between lines.
    void Print(std::string_view line) override { heard_ += std::string(line) + "|"; }
    void LanguageError(int line, int code, std::string_view text) override {
        Print(std::to_string(line) + ": error " + std::to_string(code) + ": " + std::string(text));
    }
    void Alert(int, std::string_view text) override { Print(text); }
    // Drops the text, so the tests hold a mistake to its line and not to its wording.
    void Mistake(int line, std::string_view) override { Print("mistake in " + std::to_string(line)); }

    std::string heard_;
};

TEST_F(Script, RunsCommandsByNumberAndByName) {
    // The formula in A2 follows A1: 2.5 * 2 gives 5, and after A1 becomes 4, 4 * 2 gives 8.
    EXPECT_EQ(
        Run("s = 2\n99 $s 1 1 2.5\n123 $s 1 2 \"=A1*2\"\nprint 100 $s 1 2\n99 $s 1 1 4\nprint 100 $s 1 2"),
        "5|8");
    // A byte order mark, CRLF line ends, an empty line, indentation and a comment behind a command
    // are all passed over. `$S` finds the variable `s`, and the cell still has the 4 of the script
    // before.
    EXPECT_EQ(Run("\xEF\xBB\xBF# a comment\r\n\r\n  print GetCellReal $S 1 1  # another\r\n"), "4");
}

// A variable takes the kind of its latest value, so `a` may turn from numbers to text and back.
// One never set prints as nothing, but becomes 0 once it has been passed where a number is wanted,
// as `$zero` shows.
TEST_F(Script, ReadsAndPrintsEveryKindOfValue) {
    ExpectOutputs({
        {R"(t = "a\t\"b\" \\ # $s é€")"
         "\nprint $t",
         "a\t\"b\" \\ # $s é€"},
        {"a = [1 -2.5 1e5 0.1 1e21 1e-7]\nprint $a", "1 -2.5 100000 0.1 1e+21 1e-07"},
        {"a=[\"x\" \"y z\"]\nb = $a\nprint $b", "x y z"},
        {"a = [1 2]\na = [\"x\"]\nprint $a\na = [3]\nprint $a", "x|3"},
        {"d = 2026-12-31\nprint $d", "2026-12-31"},
        {"n = 3.0\nSetCellReal $s $n $n $n\nprint GetCellReal $s 3 3", "3"},
        {"SetCellText $s 1 1 $unset\nprint $unset\nprint MakeColor -1 0 $zero\nprint $zero", "|255|0"},
        {"print GetStyleSheetAttribute $s 65535 1\nprint GetStyleSheetAttribute $s -1 1", "0|0"},
    });
}

TEST_F(Script, LinesMayBeginAlike) {
    // `$s` is also the beginning of `$s2`, and the lines for both sheets alternate, so taking one
    // for the other would show: the first sheet ends with 3, the second keeps 2, and `x` has the 2
    // read from it.
    EXPECT_EQ(Run("s2 = NewOffscreenArea\nSetCellReal $s 1 1 1\nSetCellReal $s2 1 1 2\nSetCellReal $s 1 1 3\n"
                  "x = GetCellReal $s2 1 1\nprint GetCellReal $s2 1 1\nprint GetCellReal $s 1 1\n"
                  "print GetCellReal $s2 1 1\nprint $x\n# This only makes the script long enough."),
              "2|3|2|2");
}

TEST_F(Script, GoesOnAfterALanguageError) {
    EXPECT_EQ(Play("\nSetCellReal $s 0 1 1\n25 0 $code $message\nprint $code"),
              ScriptOutcome::kLanguageErrors);
    EXPECT_EQ(heard_, "2: error 60: The column or the number of columns lies outside the sheet.|60|");
    // The outcome counts the errors of its own run only, though `$code` is still there from the
    // one before.
    EXPECT_EQ(Play("print $code"), ScriptOutcome::kSuccess);
}

// Unlike a language error, a mistake ends the script. Command 99 takes a sheet, a column, a row
// and a number, so three or five arguments, a column of 1.5 or one of 1e10 are mistakes, and
// `$area` is one because this fixture has not set it.
TEST_F(Script, StopsAtALineThatItCannotUnderstand) {
    for (const char* line : {"NoSuchCommand",
                             "1",
                             "-1",
                             "65537",
                             "print",
                             "x =",
                             "1x = 2",
                             "99 $s 1 1",
                             "99 $s 1 1 1 1",
                             "99 $s 1.5 1 1",
                             "99 $s 1 1 \"1\"",
                             "99 $s 1 1 nan",
                             "99 $s 1e10 1 1",
                             "95 $s 1 1 2",
                             "95 $s 1 1 \"open",
                             "95 $s 1 1 \"\\",
                             "95 $s 1 1 \"\\x\"",
                             "95 $s 1 1 $s",
                             "print 99 $s 1 1 1",
                             "x = [1 \"a\"]",
                             "x = [[1]]",
                             "x = [1",
                             "x = ]",
                             "x = \"a\" 1",
                             "x = 2026-13-01",
                             "246 256 0 0",
                             "13 $s 5",
                             "$s",
                             "end",
                             "return 1.5",
                             "method",
                             "method M 1",
                             "SetCellReal $area 1 1 1",
                             "GotoRecord \"Nowhere\" 1",
                             "DeleteRecord",
                             "Evaluate \"1+\"",
                             "= 2"}) {
        EXPECT_EQ(Play("print 1.5\n" + std::string(line) + "\nprint 2.5"), ScriptOutcome::kNotUnderstood)
            << line;
        EXPECT_EQ(heard_, "1.5|mistake in 2|") << line;
    }
}

TEST_F(Script, ADialogOfWindowsCannotBlockIt) {
    Run("SetCellReal $s 1 1 1");
    // Has to be a named object, as it stands in for the person only while it lives, here until the
    // loop is done.
    const devhost::AbsentPerson nobody(host_);
    for (const char* line :
         {"OpenDocument $s \"\" 0", "SaveDocument $s \"\" 0 0 0", "SaveDocument $s \"\" 1 0 0",
          "ExportDocument $s \"\" 0 1", "PrintSheet $s", "PrintCellListing $s",
          "RunAreaCommand $s $OpenDocument", "RunAreaCommand $s $Save", "RunAreaCommand $s $SaveAs",
          "RunAreaCommand $s $Export", "RunAreaCommand $s $PageSetup", "RunAreaCommand $s $PrintCellListing",
          "RunAreaCommand $s $Print"}) {
        Play(line);
        // Looks for a part of the text only, as the listener may hear more from a command than
        // this.
        EXPECT_NE(heard_.find("nobody to answer"), std::string::npos) << line << ": " << heard_;
    }
}

TEST_F(Script, MethodsTakeArgumentsAndAnswer) {
    // The parameter `x` hides the variable `x` only while the method runs. `Evaluate` sees the
    // parameters, so it returns 2 * 3 = 6, the line after `return` is not reached, and the outer
    // `x` is still 7.
    Run("x = 7.0\nmethod Scaled $x $by\n  print $x\n  return Evaluate \"x*by\"\n  print 1.5\nend");
    EXPECT_EQ(Run("SetCellFormula $s 1 1 \"=Scaled(2;3)\"\nprint GetCellReal $s 1 1\nprint $x"), "2|6|7");
    // The error method gets the code as its second argument, 60 for column 0.
    EXPECT_EQ(Run("method Caught $where $code\nprint $code\nend\nSetErrorMethod \"Caught\"\n99 $s 0 1 1"),
              "60");
}

TEST_F(Script, AMistakeInAMethodStopsTheScriptAndNamesItsLine) {
    const std::pair<const char*, const char*> cases[] = {
        {"method M\n99 $s 1\nend", "mistake in 2|"},
        {"method M\nmethod N\nend", "mistake in 2|"},
        {"method M\n\n99 $s 1 1 \"x\"\nend\n123 $s 1 2 \"=M()\"", "mistake in 3|"},
        {"method M\nEvaluate \"M\"\nend\nEvaluate \"M\"", "mistake in 1|"},
        {"method M", "mistake in 2|"},
    };
    for (const auto& [script, heard] : cases) {
        EXPECT_EQ(Play(std::string(script) + "\nprint 2.5"), ScriptOutcome::kNotUnderstood) << script;
        EXPECT_EQ(heard_, heard) << script;
    }
}

TEST_F(Script, BoundCellsAndListsFollowTheRecordStatements) {
    devhost::AddSampleTables(host_.Get<devhost::Database>());
    // A1 of `t` shows a field of the current record, while `s` lists all records, with price times
    // stock from `Worth` in its second column.
    Run("t = NewOffscreenArea\nSetCellField $t 1 1 1 1\n"
        "method Worth $sheet $column $type $array $first\n"
        "FillArray $array \"Products\" $first \"[Products]Price*[Products]Stock\"\nend\n"
        "LinkFields $s 1 [1 0] [1 1] [\"\" \"Worth\"]");
    // The order matters, as each script works on the record that the one before has made current.
    // Deleting the third moves Bulb up into row 3 and leaves no current record, so a second
    // deletion answers 0. The added one becomes current and gives 19.5 * 4 = 78 in row 5.
    ExpectOutputs({
        {"GotoRecord \"Products\" 3\nprint GetCellText $t 1 1", "Chair"},
        {"DeleteRecord \"Products\"\nprint GetCellText $s 1 3\nprint DeleteRecord \"Products\"", "Bulb|0"},
        {"AddRecord \"Products\" \"Stool\" 19.5 4\nprint GetCellText $t 1 1\nprint GetCellReal $s 2 5",
         "Stool|78"},
    });
}

TEST_F(Script, ReadsALongFileWithLongLines) {
    constexpr int kRows = 4'000;
    const std::string long_text(200'000, 'x');
    const std::filesystem::path path = std::filesystem::temp_directory_path() / "long.script";
    {
        // Binary mode keeps the line ends as written, CRLF in the rows and LF after the long text.
        // The last line has none. The block closes the file before the script is read.
        std::ofstream file(path, std::ios::binary);
        for (int row = 1; row <= kRows; ++row) file << "SetCellReal $s 1 " << row << " " << row << "\r\n";
        file << "long = \"" << long_text << "\"\n";
        file << "SetCellFormula $s 2 1 \"=SUM(A1:A" << kRows << ")\"";
    }
    EXPECT_EQ(devhost::RunScriptFile(host_, path.wstring()), ScriptOutcome::kSuccess);
    std::filesystem::remove(path);
    // 4000 * 4001 / 2 is 8002000, so a single lost or repeated row would change the sum.
    EXPECT_EQ(Run("print GetCellReal $s 2 1"), std::to_string(kRows * (kRows + 1) / 2));
    // Compared within `EXPECT_TRUE`, so that a failure does not print 200,000 characters twice.
    EXPECT_TRUE(Run("print $long") == long_text);
}

TEST_F(Script, TheExampleSheetAddsUp) {
    // The example script works on `$area`, which this fixture lacks, so it gets the sheet of `$s`.
    Variable(L"area") = Variable(L"s");
    devhost::AddSampleTables(host_.Get<devhost::Database>());
    ASSERT_EQ(devhost::RunScriptFile(host_, devhost::ProgramFolder() + L"Example.script"),
              ScriptOutcome::kSuccess);
    // Compared with a tolerance, as decimal fractions do not add up exactly in binary.
    EXPECT_NEAR(std::stod(Run("print GetCellReal $area 8 17")), 211.3375, 1e-9);
    // After the script has built the sheet, there must be nothing for a person to undo.
    EXPECT_EQ(Run("GetAreaCommandState $area $Undo $enabled $value $title\nprint $enabled"), "0");
    EXPECT_EQ(Run("AddRecord \"Products\" \"Stool\" 19.5 4\nprint GetCellReal $area 4 12"), "167");
}

TEST_F(Script, TheOrderDeskTakesNewProducts) {
    Variable(L"area") = Variable(L"s");
    devhost::AddSampleTables(host_.Get<devhost::Database>());
    ASSERT_EQ(devhost::RunScriptFile(host_, L"examples/order_desk.script"), ScriptOutcome::kSuccess);
    EXPECT_EQ(Run("print GetCellReal $area 5 13"), "508.5");
    Run(R"(AddRecord "Products" "Stool" 20 7
SetCellReal $area 4 9 3
SetCellFormula $area 5 9 "=B9*D9")");
    // With the new product the total stands one row lower, in row 14 instead of 13, and has gone
    // from 508.5 to 565.5.
    EXPECT_EQ(Run("print GetCellReal $area 5 14"), "565.5");
}

TEST(CommandLine, TakesOnlyItsForms) {
    const auto parse = [](std::vector<std::wstring> words) { return devhost::CommandLine::Parse(words); };
    EXPECT_TRUE(parse({})->HasArea());
    // A script alone needs no area, unless `--window` asks for one. The options may come in
    // another order, with the document before them.
    EXPECT_FALSE(parse({L"--script", L"a"})->HasArea());
    EXPECT_TRUE(parse({L"--window", L"--script", L"a", L"doc"})->HasArea());
    const auto full = parse({L"doc", L"--screenshot", L"out", L"--script", L"a"});
    EXPECT_TRUE(full->document == L"doc" && full->screenshot == L"out" && full->script == L"a");

    // An option without its value, a second document and an unknown option are refused, and so is
    // a document beside a script that runs without an area.
    EXPECT_FALSE(parse({L"--script"}));
    EXPECT_FALSE(parse({L"--script", L"a", L"doc"}));
    EXPECT_FALSE(parse({L"one", L"two"}));
    EXPECT_FALSE(parse({L"--other", L"a"}));
}

}  // namespace
