/*
 * Collects the services noted between two takes; each take empties the set it returns.
 */
#include "devhost/called_services.h"

#include <utility>

namespace devhost {
namespace {

std::set<Service> gCalled;

}  // namespace

void NoteCalledService(Service service) {
    gCalled.insert(service);
}

std::set<Service> TakeCalledServices() {
    return std::exchange(gCalled, {});
}

}  // namespace devhost
