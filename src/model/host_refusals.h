// What the host refuses is told where an operation ends, whoever has asked the host on its way.
#pragma once

#include <algorithm>
#include <cstdint>

#include "core/framework.h"
#include "host/engine/incoming_call.h"

/// Tells whether anything was noted in this scope. An outer scope does not hear of it.
template <typename What>
class StNoted : public StListed<StNoted<What>> {
public:
    [[nodiscard]] bool Any() const { return any_; }
    static void Note() {
        ++count_;
        const auto& scopes = StNoted::GetListed();
        if (scopes.empty()) return;
        // Another process of the host may have begun some since.
        const auto own = std::ranges::find(scopes.rbegin(), scopes.rend(), StHostCall::GetCurrent(),
                                           [](const StNoted* scope) { return scope->call_; });
        (own == scopes.rend() ? scopes.back() : *own)->any_ = true;
    }
    /// How many notes there have been, in whatever scope.
    [[nodiscard]] static uint64_t Count() { return count_; }

private:
    inline static uint64_t count_ = 0;

    uint64_t call_ = StHostCall::GetCurrent();
    mutable bool any_ = false;
};

/// Notes of data that the host was to get, and still has as they were. A language command that ends with such
/// a note fails, and a person is told at the end of the area's event.
using StHostRefusals = StNoted<struct tsDataLeftAlone>;

/// Notes of data that the host did not give, so that their cells read as empty.
using StUnreadData = StNoted<struct tsDataNotGiven>;
