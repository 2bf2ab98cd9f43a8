#pragma once

#include <string>

#include "devhost/script/script.h"

namespace devhost {

/// Runs a script that prints to standard output and reports to standard error, as "NAME:LINE: ...". Throws
/// std::runtime_error when the file cannot be read.
ScriptOutcome RunScriptFile(Host& host, const std::wstring& path);

/// The same for a script in memory.
ScriptOutcome RunScriptOnConsole(Host& host, std::string_view script, std::string name);

}  // namespace devhost
