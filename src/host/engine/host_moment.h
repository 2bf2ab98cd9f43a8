#pragma once

#include <cstdint>

namespace oldpack {

/// A number that rises whenever the host's data may have changed: with each call of the host to the plug-in,
/// and with each service except those that only read. Whatever was read from the host holds only as long as
/// this number.
[[nodiscard]] uint64_t HostMoment();
/// Raises `HostMoment`, as a call of the host begins.
void BeginHostMoment();

/// A number that differs for each start of the plug-in. What has been asked of the host before another start
/// no longer holds.
[[nodiscard]] uint64_t HostStart();

}  // namespace oldpack
