#pragma once

#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "abi/area_event.h"
#include "abi/four_cc.h"
#include "core/object.h"

namespace oldpack {

class VDesignPlugIn;
class VPlugInDocMgr;

/// The block that the form editor keeps with an area, while the designer works on it.
class VPlugInProperties : public VObject {
public:
    VPlugInProperties(VDesignPlugIn& design, const VPlugInDocMgr& manager, AreaCreationRecord& record)
        : design_(design), manager_(manager), record_(record) {}
    /// Leaves a plain block of gMemoryMgr in the record: the new data or, without any, a copy of the host's
    /// own, even if that could not be read. Without the memory for it, the record stays as it is.
    ~VPlugInProperties() override;

    /// Shows the dialog for the properties. Here, an alert that there is nothing to choose.
    virtual void ShowDialog();

    [[nodiscard]] VDesignPlugIn& GetDesignPlugIn() const { return design_; }
    [[nodiscard]] std::pair<OSType, int32_t> GetDataTypeAndVersion() const;
    /// The new data or, without any, the host's if they are of an accepted type and version.
    [[nodiscard]] std::span<const uint8_t> GetCurrentData() const;
    void SetNewData(std::span<const uint8_t> data) { new_data_.emplace(data.begin(), data.end()); }

private:
    VDesignPlugIn& design_;
    const VPlugInDocMgr& manager_;
    AreaCreationRecord& record_;
    std::optional<std::vector<uint8_t>> new_data_;
};

}  // namespace oldpack
