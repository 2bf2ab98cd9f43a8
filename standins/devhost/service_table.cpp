#include "devhost/service_table.h"

#include <cstdio>
#include <cstdlib>
#include <utility>

namespace devhost {
namespace {

template <typename Handlers>
const auto& HandlerOf(const Handlers& handlers, Service service, const char* entry) {
    const auto found = handlers.find(service);
    if (found == handlers.end() || !found->second) {
        std::fprintf(stderr, "devhost: unknown service %d on the %s entry\n", static_cast<int>(service),
                     entry);
        std::fflush(nullptr);
        std::abort();
    }
    return found->second;
}

}  // namespace

ServiceTable::Handler ServiceTable::Add(Service service, Handler handler) {
    return std::exchange(handlers_[service], std::move(handler));
}

ServiceTable::WideHandler ServiceTable::AddWide(Service service, WideHandler handler) {
    return std::exchange(wide_handlers_[service], std::move(handler));
}

void ServiceTable::Run(Service service, ServiceRecord& record) const {
    record.error = 0;
    HandlerOf(handlers_, service, "main")(record);
}

void ServiceTable::Run(Service service, WideServiceRecord& record) const {
    record.main.error = 0;
    HandlerOf(wide_handlers_, service, "second")(record);
}

}  // namespace devhost
