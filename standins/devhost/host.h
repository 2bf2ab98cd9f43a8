#pragma once

#include <memory>
#include <typeindex>
#include <utility>
#include <vector>

#include "devhost/plug_in.h"
#include "devhost/service_table.h"

namespace devhost {

/// A small but real stand-in for the Orbis host, with one plug-in.
///
/// Its state lives in topics such as Variables, Methods and Alerts: classes with a member
/// `AddServices(ServiceTable&)`, listed in topics.cpp. A topic's constructor may take the `Host&` to reach
/// the topics listed before it.
class Host {
public:
    /// The plug-in is not started yet.
    explicit Host(PlugInLibrary library);
    Host(const Host&) = delete;
    Host& operator=(const Host&) = delete;
    /// Stops the plug-in, then destroys the topics from the last to the first.
    ~Host();

    /// The host that answers service calls: the newest one alive.
    [[nodiscard]] static Host& Current();

    [[nodiscard]] ServiceTable& Services() { return services_; }
    [[nodiscard]] PlugIn& GetPlugIn() { return plug_in_; }

    /// As in `host.Get<Variables>()`.
    template <typename Topic>
    [[nodiscard]] Topic& Get() {
        return *static_cast<Topic*>(FindTopic(typeid(Topic)));
    }

private:
    void AddTopics();
    [[nodiscard]] void* FindTopic(std::type_index type) const;

    template <typename Topic>
    void AddTopic() {
        std::shared_ptr<Topic> topic;
        if constexpr (std::is_constructible_v<Topic, Host&>) {
            topic = std::make_shared<Topic>(*this);
        } else {
            topic = std::make_shared<Topic>();
        }
        topics_.emplace_back(typeid(Topic), topic);
        topic->AddServices(services_);
    }

    Host* previous_;
    ServiceTable services_;
    PlugIn plug_in_;
    std::vector<std::pair<std::type_index, std::shared_ptr<void>>> topics_;
};

}  // namespace devhost
