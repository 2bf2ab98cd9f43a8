#pragma once

#include "abi/mac_layer/memory.h"

namespace mac {

/// Gives the header of a stored 'cicn', already in the machine's byte order, this machine's pointer size.
/// Data shorter than a header are left alone.
void WidenColorIcon(Handle icon);

}  // namespace mac
