#pragma once

#include <string_view>

namespace devhost {

/// What other hosts may do, and this one does when the environment variable TESSERA_HOST names it.
namespace habit {

/// Leaves something in every error word that nobody reads.
constexpr std::string_view kLeavesErrors = "errors";
/// Shows tables and fields to people under other numbers and names than those that are stored.
constexpr std::string_view kShowsOwnNames = "names";

}  // namespace habit

[[nodiscard]] bool HasHabit(std::string_view habit);

}  // namespace devhost
