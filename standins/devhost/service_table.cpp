#include "devhost/service_table.h"

#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>
#include <utility>

#include "devhost/argument_checks.h"

namespace devhost {
namespace {

[[noreturn]] void Stop(Service service, const char* entry, std::string_view fault) {
    std::fprintf(stderr, "devhost: service %d on the %s entry: %.*s\n", static_cast<int>(service), entry,
                 static_cast<int>(fault.size()), fault.data());
    std::fflush(nullptr);
    std::abort();
}

constexpr const char* NameOfEntry(const ServiceRecord&) {
    return "main";
}

constexpr const char* NameOfEntry(const WideServiceRecord&) {
    return "second";
}

/// The first handler of a service is the host's own, which sees only what a real host would understand. Those
/// that replace it later answer as they like.
template <typename Record>
std::function<void(Record&)> Install(std::function<void(Record&)>& place, Service service,
                                     std::function<void(Record&)> handler) {
    if (place) return std::exchange(place, std::move(handler));
    place = [service, handler = std::move(handler)](Record& record) {
        const std::string fault = FindBadArgument(service, record);
        if (!fault.empty()) Stop(service, NameOfEntry(record), fault);
        handler(record);
    };
    return nullptr;
}

template <typename Handlers, typename Record>
void RunHandler(const Handlers& handlers, Service service, Record& record) {
    const auto found = handlers.find(service);
    if (found == handlers.end() || !found->second) Stop(service, NameOfEntry(record), "unknown");
    found->second(record);
}

}  // namespace

ServiceTable::Handler ServiceTable::Add(Service service, Handler handler) {
    return Install(handlers_[service], service, std::move(handler));
}

ServiceTable::WideHandler ServiceTable::AddWide(Service service, WideHandler handler) {
    return Install(wide_handlers_[service], service, std::move(handler));
}

void ServiceTable::Run(Service service, ServiceRecord& record) const {
    record.error = 0;
    RunHandler(handlers_, service, record);
}

void ServiceTable::Run(Service service, WideServiceRecord& record) const {
    record.main.error = 0;
    RunHandler(wide_handlers_, service, record);
}

std::set<Service> ServiceTable::GetServices() const {
    std::set<Service> services;
    for (const auto& [service, handler] : handlers_) services.insert(service);
    for (const auto& [service, handler] : wide_handlers_) services.insert(service);
    return services;
}

void ServiceTable::Refuse(Service service, int32_t count) {
    refusals_.erase(service);
    if (count > 0) refusals_[service] = count;
}

bool ServiceTable::TakeRefusal(Service service) {
    const auto found = refusals_.find(service);
    if (found == refusals_.end()) return false;
    if (--found->second == 0) refusals_.erase(found);
    return true;
}

}  // namespace devhost
