#pragma once

#include <cstdint>
#include <map>

#include "abi/service_record.h"
#include "abi/win32.h"

namespace devhost {

class ServiceTable;

/// The window whose port is in the record's handle field.
[[nodiscard]] HWND GivenWindow(const ServiceRecord& record);

/// What the host knows of the windows that its processes and plug-ins register.
class Windows {
public:
    struct Window {
        int32_t process = 0;
        uint8_t option = 0;
    };

    void AddServices(ServiceTable& services);

    /// Enters a window that is not known yet.
    [[nodiscard]] Window& At(HWND window) { return windows_[window]; }

private:
    /// Sets the error word, and answers a window of zeros, when the record's window is unknown.
    [[nodiscard]] Window Lookup(ServiceRecord& record) const;

    std::map<HWND, Window> windows_;
};

}  // namespace devhost
