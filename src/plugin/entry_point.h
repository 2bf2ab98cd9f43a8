#pragma once

#include <cstdint>

/// The plug-in's exported entry point; see PlugInEntry. No exception leaves it.
///
/// A start selector with a null `*data` starts the plug-in, which stores its package there unless it
/// refuses to run. Only calls that bring that package are dispatched. A stop selector ends it all.
extern "C" void OrbisPackex(int32_t selector, void* parameters, void** data, void* result) noexcept;
