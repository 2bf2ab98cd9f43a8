#pragma once

#include <span>

#include "devhost/value.h"

namespace devhost {

class Host;

/// `RefuseService NUMBER COUNT`: see ServiceTable::Refuse.
Value RefuseService(Host& host, std::span<const Value> arguments);

}  // namespace devhost
