#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "abi/event_record.h"
#include "abi/service_record.h"
#include "abi/win32.h"

namespace devhost {

class ServiceTable;

/// What the host keeps for each plug-in area, by the area's reference.
class Areas {
public:
    struct Area {
        /// The window that shows the area, if any, and paints it on WM_PAINT.
        HWND window = nullptr;
        HostRect bounds = {};
        uint32_t options = 0;
        bool is_expanded = false;
        std::array<bool, 4> drop_flags = {};
        std::array<std::vector<std::wstring>, 2> lists;
    };

    void AddServices(ServiceTable& services);

    /// Enters an area that is not known yet.
    [[nodiscard]] Area& At(uint32_t reference) { return areas_[reference]; }
    void Forget(uint32_t reference) { areas_.erase(reference); }

private:
    [[nodiscard]] Area& Named(int64_t param) { return At(static_cast<uint32_t>(param)); }
    /// Null, with the error word set, for a list number other than 1 and 2.
    [[nodiscard]] std::vector<std::wstring>* GivenList(ServiceRecord& record);
    void AddListServices(ServiceTable& services);
    void AddDrawingServices(ServiceTable& services);

    std::map<uint32_t, Area> areas_;
};

}  // namespace devhost
