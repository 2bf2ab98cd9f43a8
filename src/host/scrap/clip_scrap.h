#pragma once

#include <vector>

#include "host/scrap/host_scrap.h"

namespace oldpack {

/// The clipboard, reached through the host's pasteboard services.
class VClipScrap final : public VHostScrap {
public:
    /// Text and pictures are registered from the start.
    VClipScrap();

    /// Registrations of one flavour nest.
    void RegisterFlavor(OSType flavor);
    void UnregisterFlavor(OSType flavor);
    int32_t UpdateAvailableFlavors() override;
    /// The `index`-th flavour, from 1, that was there at the last update; 0 when there were fewer.
    [[nodiscard]] OSType GetAvailableFlavor(int32_t index) const;

    /// Comes before new data is put. False when the host refuses.
    bool Clear();

private:
    struct Flavor {
        OSType code;
        int32_t registrations = 1;
        bool available = false;
    };

    std::vector<Flavor> flavors_{{kTextFlavor}, {kPictureFlavor}};
};

/// Exists from start-up to shut-down.
inline VClipScrap* gClipScrap = nullptr;

}  // namespace oldpack
