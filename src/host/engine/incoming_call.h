#pragma once

#include <cstdint>

#include "core/listed_scope.h"

namespace oldpack {

/// One call of the host into the plug-in. Calls nest: a method that hears of something calls within the call
/// that has told of it. Each begins with a whole reserve of memory.
class StHostCall : public StListed<StHostCall> {
public:
    StHostCall();
    ~StHostCall();

    /// That of the host's present process; 0 outside all calls.
    [[nodiscard]] static uint64_t GetCurrent();
    /// Whether the call has not ended yet.
    [[nodiscard]] static bool IsUnderWay(uint64_t number);

private:
    uint64_t outer_;
    uint64_t number_;
};

}  // namespace oldpack
