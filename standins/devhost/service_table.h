#pragma once

#include <cstdint>
#include <functional>
#include <set>
#include <unordered_map>

#include "abi/service_record.h"
#include "abi/services.h"
#include "devhost/habits.h"

namespace devhost {

/// The error word of a service that could not do what it was asked.
constexpr int16_t kServiceFailed = -1;

/// Sets the error word unless the condition holds, and answers the condition.
inline bool FailUnless(bool condition, ServiceRecord& record) {
    if (!condition) record.error = kServiceFailed;
    return condition;
}

/// What the host answers on its two entries. Each topic adds its own services.
class ServiceTable {
public:
    using Handler = std::function<void(ServiceRecord&)>;
    using WideHandler = std::function<void(WideServiceRecord&)>;

    /// `Add` and `AddWide` answer the handler that the new one replaces, if any.
    Handler Add(Service service, Handler handler);
    WideHandler AddWide(Service service, WideHandler handler);

    /// Clears the error word and runs the handler. A service without one ends the program with a message.
    void Run(Service service, ServiceRecord& record) const;
    void Run(Service service, WideServiceRecord& record) const;

    [[nodiscard]] std::set<Service> GetServices() const;

    /// What the host leaves in an error word that nobody reads.
    int16_t left_error = HasHabit(habit::kLeavesErrors) ? 0x5E5E : 0;

    /// Has the plug-in's next calls of a service, on either entry, set the error word and leave the rest of
    /// the record as it came. 0 ends that.
    void Refuse(Service service, int32_t count);
    /// Whether the plug-in's call that has just come is to be refused.
    [[nodiscard]] bool TakeRefusal(Service service);

private:
    std::unordered_map<Service, Handler> handlers_;
    std::unordered_map<Service, WideHandler> wide_handlers_;
    std::unordered_map<Service, int32_t> refusals_;
};

}  // namespace devhost
