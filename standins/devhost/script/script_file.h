#pragma once

#include <memory>
#include <string>

#include "devhost/script/script.h"

namespace devhost {

/// Runs a script that prints to standard output and reports to standard error, as "NAME:LINE: ...". Throws
/// std::runtime_error when the file cannot be read.
ScriptOutcome RunScriptFile(Host& host, const std::wstring& path);

/// Writes to the same streams, each line at once.
[[nodiscard]] std::unique_ptr<ScriptListener> NewLiveConsole(std::string name);

}  // namespace devhost
