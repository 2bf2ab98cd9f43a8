#pragma once

#include <set>

#include "abi/services.h"

namespace devhost {

void NoteCalledService(Service service);
/// The services that the plug-in has called since the last call of this function.
std::set<Service> TakeCalledServices();

}  // namespace devhost
