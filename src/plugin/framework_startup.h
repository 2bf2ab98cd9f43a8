#pragma once

#include "abi/entry_point.h"

namespace oldpack {

/// Tells the host that the plug-in starts, and builds the process-wide services: memory, international
/// text, the engine, the system object, graphics and views. After an exception, DeinitFramework undoes
/// as much as was built.
void InitFramework(const StartupRecord& startup);

/// Tears the process-wide services down and tells the host. Does nothing unless they were built.
void DeinitFramework();

}  // namespace oldpack
