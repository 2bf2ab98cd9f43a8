#pragma once

#include <cstdint>

namespace oldpack {

/// A number that rises whenever the host's data may have changed: with each of its calls to the plug-in, and
/// with each service but those that only read.
[[nodiscard]] uint64_t HostMoment();
/// For a call of the host.
void BeginHostMoment();

}  // namespace oldpack
