#pragma once

#include <cstdint>
#include <string_view>

#include "abi/area_event.h"
#include "abi/mac_layer/ports.h"

namespace devhost {

class PlugIn;

/// Sends an area's event while `port` is current, and answers the record as the plug-in left it. The name is
/// the form object's; a new area writes its reference.
EventRecord SendAreaEvent(PlugIn& plug_in, EventRecord event, mac::Port port, HostRect& bounds,
                          std::wstring_view name, uint32_t& reference);

}  // namespace devhost
