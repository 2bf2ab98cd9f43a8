/*
 * Holds the page of command documentation against the program, in both directions that matter to a
 * reader: the command table must match the listed rows, and the area commands that answer when
 * asked must appear in their section. The page is read once per test as plain text and searched
 * for exact pieces of table markup.
 */
#include <algorithm>
#include <fstream>
#include <iterator>

#include "abi/command_table.h"
#include "system/command_fixture.h"

namespace {

class CommandReference : public CommandTest {
protected:
    CommandReference() {
        // The path is relative to the working directory. If the file cannot be opened, the page
        // stays empty and the first search fails the test.
        std::ifstream file("docs/commands.md");
        page_.assign(std::istreambuf_iterator<char>(file), {});
    }

    std::string page_;
};

TEST_F(CommandReference, ListsEveryCommandWithItsArguments) {
    for (const CommandInfo& command : kCommandTable) {
        const std::string start =
            "| " + std::to_string(command.number) + " | `" + std::string(command.name) + "` |";
        const size_t row = page_.find(start);
        ASSERT_NE(row, std::string::npos) << start;

        const size_t first = row + start.size();
        const std::string arguments = page_.substr(first, page_.find('|', first) - first);
        // The cell is counted by its commas: " a, b " has one and so two arguments, while a single
        // blank means none.
        const size_t count = arguments == " " ? 0 : std::ranges::count(arguments, ',') + 1;
        EXPECT_EQ(count, command.arguments.size()) << start;
    }
}

TEST_F(CommandReference, ListsEveryAreaCommandThatProgramsCanRun) {
    const size_t start = page_.find("\n## Area commands\n");
    ASSERT_NE(start, std::string::npos);
    // Ends before the next heading of the same level. If there is none, the huge length is cut to
    // the end of the page.
    const std::string table = page_.substr(start, page_.find("\n## ", start + 1) - start);
    // Two have no routine, and two hide and dock a bar from its own menu.
    constexpr int kOthers[] = {11, 157, 31, 32};
    int count = 0;
    for (int number = 1; number < 1000; ++number) {
        const std::string asked = std::to_string(number);
        // An error means that the number names no area command, so gaps in the numbering are
        // passed over.
        if (ErrorOf("GetAreaCommandState $s " + asked + " $on $value $title") != 0) continue;
        const std::string title = Run("print $title");
        if (title.empty() || std::ranges::count(kOthers, number) > 0) continue;
        ++count;
        EXPECT_NE(table.find("| " + asked + " | "), std::string::npos) << asked << " " << title;
    }
    // Keeps the loop from passing without having checked anything, as when every query fails.
    EXPECT_GT(count, 100);
}

}  // namespace
