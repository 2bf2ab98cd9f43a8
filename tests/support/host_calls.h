#pragma once

#include <cstring>
#include <functional>
#include <initializer_list>

#include "support/test_host.h"

/// A call of one of the plug-in's wrappers, and the record in which it has to reach the host.
template <typename Record>
struct HostCall {
    Service service;
    std::function<void()> make;
    Record sent = {};
};

/// Makes each call, which the host answers with 11 to 14 in `param1` to `param4`, 7 in `flag`, 15 in
/// `long_value`, 16 in `handle` and "text" in its texts.
template <typename Record>
void ExpectSent(std::initializer_list<HostCall<Record>> calls) {
    ServiceRecord answer = {.flag = 7,
                            .handle = ParamAddress<void>(16),
                            .param1 = 11,
                            .param2 = 12,
                            .param3 = 13,
                            .param4 = 14,
                            .long_value = 15};
    answer.name.Assign("text");
    answer.short_text.Assign("text");
    for (const HostCall<Record>& call : calls) {
        const BasicServiceSpy<Record> host(call.service, [&](Record& record) {
            if constexpr (std::is_same_v<Record, ServiceRecord>) {
                record = answer;
            } else {
                record = {.first_text = L"text", .pointer = ParamAddress<void>(16), .main = answer};
            }
        });
        call.make();
        ASSERT_EQ(host.Calls().size(), 1u) << static_cast<int>(call.service);
        EXPECT_EQ(std::memcmp(&host.Calls()[0], &call.sent, sizeof call.sent), 0)
            << static_cast<int>(call.service);
    }
}
