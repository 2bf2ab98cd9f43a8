#pragma once

#include "abi/mac_layer/system.h"
#include "host/engine/engine.h"

namespace oldpack {

/// Lets the host's other processes run as long as the condition holds. The current port and resource file,
/// which all processes share, are the caller's again afterwards.
template <typename Condition>
void YieldWhile(Condition condition) {
    constexpr int32_t kUnconditionally = -1;
    const mac::Context context = mac::SaveContext();
    while (gEngine && condition()) gEngine->Yield(kUnconditionally);
    mac::RestoreContext(context);
}

}  // namespace oldpack
