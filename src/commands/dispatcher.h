#pragma once

#include <cstdint>

/// Runs the language command of that number and reports its failure to the host. It throws nothing.
/// `arguments` point to the command's arguments, `result` to its result slot.
void DispatchCommand(int32_t number, void* const* arguments, void* result);
