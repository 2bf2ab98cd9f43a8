/*
 * Turns source texts into one resource file. All sources are parsed and their constants collected
 * before the first resource is encoded, so a constant may be defined after its use or in another
 * source. The encoded resources are then sorted and packed together. A mistake ends the work
 * through Fail.
 */
#include "resource_compiler/compiler.h"

#include "files/resources/fork_format.h"
#include "resource_compiler/encoders/encoders.h"
#include "sheet/area_command.h"

namespace resource_compiler {
namespace {

namespace fork_format = oldpack::fork_format;

std::map<std::string, Value> CollectConstants(const std::vector<Statement>& statements) {
    std::map<std::string, Value> constants;
    // The built-in commands come first, so a definition in a source that reuses one of their names
    // is refused.
    for (const auto& [name, command] : area_command::kNamedCommands)
        constants.emplace(name, Value{.number = command, .where = {"src/sheet/area_commands.inc"}});
    for (const Statement& statement : statements) {
        if (statement.Keyword() != "define") continue;
        const std::string& name = statement.Argument(0).Word();
        // A failed emplace leaves the earlier entry in place, and the message can tell where that
        // one is.
        const auto [constant, is_new] = constants.emplace(name, statement.Argument(1));
        if (!is_new) statement.Fail(name + " is defined already at " + constant->second.where.ToString());
        statement.CheckAllUsed();
    }
    return constants;
}

fork_format::Resource EncodeResource(const Statement& statement) {
    if (statement.Keyword() != "resource") statement.Fail("expected resource, define or include");
    fork_format::Resource resource;
    resource.type = statement.Argument(0).U32();
    // The range is checked before the cast, so no bits are lost.
    resource.id = static_cast<int16_t>(statement.Argument(1).Number(INT16_MIN, INT16_MAX));
    resource.name = statement.TextField("name").Text();
    Output output;
    GetEncoder(resource.type)(statement, output);
    // This has to follow the encoder, which reads the statement's fields.
    statement.CheckAllUsed();
    resource.data = output.Take();
    return resource;
}

}  // namespace

std::vector<uint8_t> Compile(std::span<const std::string> sources, const FileReader& read_file) {
    std::vector<Statement> statements;
    for (const std::string& source : sources) {
        for (Statement& statement : ParseSource(source, read_file))
            statements.push_back(std::move(statement));
    }
    const std::map<std::string, Value> constants = CollectConstants(statements);

    // Serves both for finding duplicates and for sorting, so the two agree on what identifies a
    // resource.
    const auto key = [](const fork_format::Resource& resource) {
        return std::pair(resource.type, resource.id);
    };
    std::map<std::pair<OSType, int16_t>, Location> places;
    std::vector<fork_format::Resource> resources;
    for (Statement& statement : statements) {
        if (statement.Keyword() == "define") continue;
        // The encoder must see values, so names of constants are replaced first.
        statement.Substitute(constants);
        resources.push_back(EncodeResource(statement));
        const auto [place, is_new] = places.emplace(key(resources.back()), statement.Where());
        if (!is_new) statement.Fail("this type and id are used already at " + place->second.ToString());
    }
    // Ids are signed, so within a type -1 comes before 128.
    std::ranges::sort(resources, {}, key);

    std::optional<std::vector<uint8_t>> file = fork_format::EncodeFile(resources);
    // No single statement is to blame here, so the last one lends its location.
    if (!file) statements.back().Fail("the resources exceed the limits of a resource file");
    return std::move(*file);
}

}  // namespace resource_compiler
