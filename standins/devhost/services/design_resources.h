#pragma once

#include "abi/mac_layer/resources.h"

namespace devhost {

class Host;
class ServiceTable;

/// The resources that the design of the database holds: a file of the emulation layer in the run's folder,
/// empty at first. Its data are in native byte order.
class DesignResources {
public:
    /// The host's own number for the file.
    static constexpr int16_t kDesign = 1;

    explicit DesignResources(Host& host);
    DesignResources(const DesignResources&) = delete;
    DesignResources& operator=(const DesignResources&) = delete;
    ~DesignResources();

    void AddServices(ServiceTable& services);

private:
    void AddFileServices(ServiceTable& services);

    mac::ResFileRef file_ = mac::kNoResFile;
    int16_t current_design_ = kDesign;
    bool loading_ = true;
};

}  // namespace devhost
