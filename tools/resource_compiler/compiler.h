#pragma once

#include <span>

#include "resource_compiler/parser.h"

namespace resource_compiler {

/// The resource file that the sources describe; see docs/resources.md. Its resources are ordered by type
/// and id, whatever the order of the sources. Throws SourceError at the first mistake.
std::vector<uint8_t> Compile(std::span<const std::string> sources, const FileReader& read_file);

}  // namespace resource_compiler
