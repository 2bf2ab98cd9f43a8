#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

#include "abi/command_table.h"

TEST(CommandReference, ListsEveryCommandWithItsArguments) {
    std::ifstream file("docs/commands.md");
    const std::string page(std::istreambuf_iterator<char>(file), {});
    for (const CommandInfo& command : kCommandTable) {
        const std::string start =
            "| " + std::to_string(command.number) + " | `" + std::string(command.name) + "` |";
        const size_t row = page.find(start);
        ASSERT_NE(row, std::string::npos) << start;

        const size_t first = row + start.size();
        const std::string arguments = page.substr(first, page.find('|', first) - first);
        const size_t count = arguments == " " ? 0 : std::ranges::count(arguments, ',') + 1;
        EXPECT_EQ(count, command.arguments.size()) << start;
    }
}
