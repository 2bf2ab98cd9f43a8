#include "resource_compiler/encoders/encoders.h"

namespace resource_compiler {

void EncodeString(const Statement& resource, Output& output) {
    output.CountedString(resource.Argument(2).Text());
}

void EncodeStringList(const Statement& resource, Output& output) {
    std::vector<std::string> items;
    for (const Statement& item : resource.Block("")) {
        const bool numbered = item.CountArguments() > 1;
        if (numbered) items.resize(item.Argument(0).Number(std::ssize(items) + 1, INT16_MAX) - 1);
        items.push_back(item.Argument(numbered ? 1 : 0).Text());
    }
    output.U16(items.size());
    for (const std::string& item : items) output.CountedString(item);
}

}  // namespace resource_compiler
