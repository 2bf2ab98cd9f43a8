#pragma once

#include <cstdint>

namespace oldpack {

/// A number that rises whenever the host's data may have changed: with each of its calls to the plug-in, and
/// with each service but those that only read.
[[nodiscard]] uint64_t HostMoment();
/// For a call of the host.
void BeginHostMoment();

/// Another number for each start of the plug-in: what one has asked of the host is none of the next one's.
[[nodiscard]] uint64_t HostStart();

}  // namespace oldpack
