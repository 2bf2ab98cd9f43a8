#pragma once

#include <optional>

#include "resource_compiler/statement.h"

namespace resource_compiler {

/// The contents of the file at a UTF-8 path; nothing when it cannot be read.
using FileReader = std::function<std::optional<std::string>(const std::string& path)>;

/// The statements of a source, with each `include` replaced by those of the file that it names.
std::vector<Statement> ParseSource(const std::string& path, const FileReader& read_file);

}  // namespace resource_compiler
