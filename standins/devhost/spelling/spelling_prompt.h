#pragma once

#include <optional>
#include <string>

namespace devhost {

class Host;

/// A `Spelling::Prompt` that asks with the form HostSpelling.
std::optional<std::wstring> AskSpelling(Host& host, const std::wstring& word);

}  // namespace devhost
