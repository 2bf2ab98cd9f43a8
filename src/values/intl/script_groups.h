#pragma once

#include <cstdint>
#include <optional>

#include "abi/script_groups.h"

namespace oldpack {

inline constexpr int32_t kNoScriptGroup = -1;

/// The index into `kScriptGroups` of a Windows language identifier, or `kNoScriptGroup`.
[[nodiscard]] int32_t ScriptGroupOfLanguage(int32_t language);

/// The code pages and the name of a language's group; none when it has no group.
[[nodiscard]] std::optional<ScriptInfo> GetScriptInfo(int32_t language);

}  // namespace oldpack
