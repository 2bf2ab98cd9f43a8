// The dev host that runs the plug-in for every test, and ways to watch and change what it does.
#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <type_traits>
#include <utility>
#include <vector>

#include "abi/mac_layer/memory.h"
#include "devhost/host.h"
#include "devhost/host_texts.h"

/// As in `TestHost().Get<devhost::Variables>()`. Its database folder is the run's temporary folder.
devhost::Host& TestHost();

/// Answers a service in the host's place for a scope, and keeps the records as they arrived.
/// Without `answer`, the host's own handler still runs.
template <typename Record>
class BasicServiceSpy {
public:
    using Handler = std::function<void(Record&)>;

    explicit BasicServiceSpy(Service service, Handler answer = nullptr) : service_(service) {
        replaced_ = Install([this, answer = std::move(answer)](Record& record) {
            calls_.push_back(record);
            (answer ? answer : replaced_)(record);
        });
    }
    BasicServiceSpy(const BasicServiceSpy&) = delete;
    BasicServiceSpy& operator=(const BasicServiceSpy&) = delete;
    ~BasicServiceSpy() { Install(std::move(replaced_)); }

    [[nodiscard]] const std::vector<Record>& Calls() const { return calls_; }

private:
    Handler Install(Handler handler) {
        devhost::ServiceTable& services = devhost::Host::Current().Services();
        if constexpr (std::is_same_v<Record, ServiceRecord>) {
            return services.Add(service_, std::move(handler));
        } else {
            return services.AddWide(service_, std::move(handler));
        }
    }

    Service service_;
    Handler replaced_;
    std::vector<Record> calls_;
};

using ServiceSpy = BasicServiceSpy<ServiceRecord>;
using WideServiceSpy = BasicServiceSpy<WideServiceRecord>;

/// Runs the plug-in afresh for a scope, under a host of that identity, and afresh again afterwards.
/// Nothing that the plug-in made before may be alive.
class RestartedPlugIn {
public:
    explicit RestartedPlugIn(devhost::HostIdentity identity = {}) { Restart(std::move(identity)); }
    RestartedPlugIn(const RestartedPlugIn&) = delete;
    RestartedPlugIn& operator=(const RestartedPlugIn&) = delete;
    ~RestartedPlugIn() { Restart({}); }

    static void Restart(devhost::HostIdentity identity) {
        devhost::PlugIn& plug_in = TestHost().GetPlugIn();
        plug_in.Stop();
        plug_in.Identity() = std::move(identity);
        EXPECT_TRUE(plug_in.Start());
    }
};

/// Fails the test when its scope leaves a handle of the emulation layer or a host text behind.
class HostLeakCheck {
public:
    ~HostLeakCheck() {
        EXPECT_LE(mac::CountLiveHandles(), handles_) << "handles";
        EXPECT_EQ(devhost::CountLiveTexts(), texts_) << "host texts";
    }

private:
    uint32_t handles_ = mac::CountLiveHandles();
    size_t texts_ = devhost::CountLiveTexts();
};
