/*
 * Writes single strings and string lists. A list is first built in memory, with empty strings
 * filling the gaps between numbered items, because its count precedes the items. Item numbers
 * start at 1, so item n lies at index n - 1.
 */
#include "abi/command_table.h"
#include "resource_compiler/encoders/encoders.h"

namespace resource_compiler {
namespace {

void AppendCommandNames(std::vector<std::string>& items, const Value& request) {
    if (std::ssize(items) >= kCommandTable[0].number) request.Fail("an item has the number of a command");
    for (const CommandInfo& command : kCommandTable) {
        // Fills up to the place before the command. The table must be in rising order, since a
        // lower number would cut off names already added.
        items.resize(command.number - 1);
        items.emplace_back(command.name);
    }
}

}  // namespace

void EncodeString(const Statement& resource, Output& output) {
    output.CountedString(resource.Argument(2).Text());
}

void EncodeStringList(const Statement& resource, Output& output) {
    std::vector<std::string> items;
    for (const Statement& item : resource.Block("")) {
        const bool numbered = item.CountArguments() > 1;
        // After two items, an item numbered 5 resizes the list to 4 and becomes the fifth. The
        // lower limit keeps numbers from repeating or going back.
        if (numbered) items.resize(item.Argument(0).Number(std::ssize(items) + 1, INT16_MAX) - 1);
        items.push_back(item.Argument(numbered ? 1 : 0).Text());
    }
    if (const Value* source = resource.FindField("append")) {
        if (source->Word() != "command_table") source->Fail("expected command_table");
        AppendCommandNames(items, *source);
    }
    output.U16(items.size());
    for (const std::string& item : items) output.CountedString(item);
}

}  // namespace resource_compiler
