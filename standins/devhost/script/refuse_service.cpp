/*
 * Passes a script's service number and count on to the host's service table.
 */
#include "devhost/script/refuse_service.h"

#include "devhost/host.h"

namespace devhost {

Value RefuseService(Host& host, std::span<const Value> arguments) {
    host.Services().Refuse(static_cast<Service>(arguments[0].AsLong()), arguments[1].AsLong());
    return {};
}

}  // namespace devhost
