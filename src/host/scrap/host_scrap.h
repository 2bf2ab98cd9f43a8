#pragma once

#include "abi/host_value.h"
#include "host/scrap/scrap.h"

namespace oldpack {

/// A pasteboard that the host keeps.
class VHostScrap : public VScrap {
public:
    VAnswer<bool> HasFlavorNamed(const VStringView& name) override;
    uint32_t GetDataSizeNamed(const VStringView& name) override;
    VOwnedHandle GetDataNamed(const VStringView& name) override;
    bool PutDataNamed(const VStringView& name, std::span<const uint8_t> data) override;
    /// Takes the host's pictures too.
    bool PutPicture(const VImageData& picture) override;
    std::unique_ptr<VImageData> GetPicture() override;

protected:
    explicit VHostScrap(HostPasteboard pasteboard) : pasteboard_(pasteboard) {}

    HostPasteboard pasteboard_;
};

/// The data of a drag.
class VDragScrap final : public VHostScrap {
public:
    /// Without the host's reference of a drag there is no pasteboard: it holds nothing and takes nothing.
    explicit VDragScrap(void* drag);

    /// No flavours are registered for drags.
    int32_t UpdateAvailableFlavors() override { return 0; }
};

}  // namespace oldpack
