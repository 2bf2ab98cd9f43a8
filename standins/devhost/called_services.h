#pragma once

#include <set>

#include "abi/services.h"

namespace devhost {

void NoteCalledService(Service service);
/// Those that the plug-in has called since this was last asked.
std::set<Service> TakeCalledServices();

}  // namespace devhost
