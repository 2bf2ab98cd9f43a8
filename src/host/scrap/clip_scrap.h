#pragma once

#include <vector>

#include "abi/host_value.h"
#include "host/scrap/scrap.h"

namespace oldpack {

/// The clipboard, reached through the host's pasteboard services.
class VClipScrap final : public VScrap {
public:
    /// Text and pictures are registered from the start.
    VClipScrap();

    /// Registrations of one flavour nest.
    void RegisterFlavor(OSType flavor);
    void UnregisterFlavor(OSType flavor);
    int32_t UpdateAvailableFlavors() override;
    /// The `index`-th flavour, from 1, that was there at the last update; 0 when there were fewer.
    [[nodiscard]] OSType GetAvailableFlavor(int32_t index) const;

    /// Comes before new data is put.
    void Clear();

    bool HasFlavorNamed(const VStringView& name) override;
    uint32_t GetDataSizeNamed(const VStringView& name) override;
    VOwnedHandle GetDataNamed(const VStringView& name) override;
    bool PutDataNamed(const VStringView& name, std::span<const uint8_t> data) override;
    /// Takes the host's pictures too.
    bool PutPicture(const VImageData& picture) override;
    std::unique_ptr<VImageData> GetPicture() override;

private:
    struct Flavor {
        OSType code;
        int32_t registrations = 1;
        bool available = false;
    };

    std::vector<Flavor> flavors_{{kTextFlavor}, {kPictureFlavor}};
    HostPasteboard pasteboard_;
};

/// Exists from start-up to shut-down.
inline VClipScrap* gClipScrap = nullptr;

}  // namespace oldpack
