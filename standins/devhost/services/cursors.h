#pragma once

#include <array>

#include "abi/service_record.h"
#include "abi/win32.h"

namespace devhost {

class ServiceTable;

/// The mouse cursor that the plug-in has asked for.
class Cursors {
public:
    Cursors();
    Cursors(const Cursors&) = delete;
    Cursors& operator=(const Cursors&) = delete;
    ~Cursors();

    void AddServices(ServiceTable& services);

    /// What a window that holds an area shows on WM_SETCURSOR; null while the cursor is hidden.
    [[nodiscard]] HCURSOR Current() const { return shown_ ? current_ : nullptr; }

private:
    /// False for an unknown operation or unsound data.
    bool Run(ServiceRecord& record);
    bool Set(void* handle);

    /// The arrow, then the standard cursors 1 to 4. The handle of one is its address here.
    std::array<HCURSOR, 5> standard_;
    HCURSOR current_;
    /// The current cursor, when it was made from the plug-in's data.
    HCURSOR made_ = nullptr;
    bool shown_ = true;
};

}  // namespace devhost
