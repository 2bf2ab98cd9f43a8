#pragma once

#include <string>

#include "abi/service_record.h"
#include "abi/services.h"

namespace devhost {

// What a service would misread or crash on, whether or not this host's handler looks at it: a native handle
// in place of a port, a released text, a name in the wrong form, an address without the record that belongs
// there. Numbers that name nothing are no such fault: the service answers an error.

/// Names the argument; empty when the record is sound.
[[nodiscard]] std::string FindBadArgument(Service service, const ServiceRecord& record);
[[nodiscard]] std::string FindBadArgument(Service service, const WideServiceRecord& record);

}  // namespace devhost
