#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <vector>

#include "abi/service_record.h"
#include "abi/services.h"
#include "devhost/pictures/rendering.h"

namespace devhost {

class ServiceTable;

/// The host's pictures. Each keeps the bytes that it was given, whatever they are.
class Pictures {
public:
    void AddServices(ServiceTable& services);

    /// The caller owns the picture.
    [[nodiscard]] HostPicture New(std::span<const uint8_t> bytes);
    void Dispose(HostPicture picture) { pictures_.erase(picture); }
    [[nodiscard]] bool Exists(HostPicture picture) const { return pictures_.contains(picture); }
    /// Empty for a picture that doesn't exist.
    [[nodiscard]] std::span<const uint8_t> BytesOf(HostPicture picture) const;
    /// For finding leaks.
    [[nodiscard]] size_t Count() const { return pictures_.size(); }

private:
    struct Picture {
        std::vector<uint8_t> bytes;
        std::unique_ptr<Rendering> rendering;

        const Rendering& Rendered();
    };

    /// Adds a service that fails unless the record names a picture.
    template <class Handler>
    void AddPictureService(ServiceTable& services, Service service, Handler handler);
    void AddDataServices(ServiceTable& services);

    std::map<HostPicture, Picture> pictures_;
    uintptr_t last_number_ = 0;
};

}  // namespace devhost
