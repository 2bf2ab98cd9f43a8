/*
 * Makes each new host the current one and restores its predecessor on destruction, so hosts must
 * be destroyed in reverse order of creation.
 */
#include "devhost/host.h"

#include <stdexcept>
#include <string>

namespace devhost {
namespace {

Host* gCurrentHost = nullptr;

}  // namespace

Host::Host(PlugInLibrary library)
    : previous_(std::exchange(gCurrentHost, this)), plug_in_(std::move(library)) {
    plug_in_.AddServices(services_);
    AddTopics();
}

Host::~Host() {
    // The plug-in may still call services while stopping, so the topics and gCurrentHost must
    // outlast it.
    plug_in_.Stop();
    while (!topics_.empty()) topics_.pop_back();
    gCurrentHost = previous_;
}

Host& Host::Current() {
    return *gCurrentHost;
}

void* Host::FindTopic(std::type_index type) const {
    for (const auto& [topic_type, topic] : topics_) {
        if (topic_type == type) return topic.get();
    }
    throw std::logic_error(std::string("the host has no topic ") + type.name());
}

}  // namespace devhost
