#pragma once

#include <memory>
#include <type_traits>

#include "abi/win32.h"

namespace oldpack {

struct DeviceContextDeleter {
    void operator()(HDC dc) const { ::DeleteDC(dc); }
};
using OwnedDC = std::unique_ptr<std::remove_pointer_t<HDC>, DeviceContextDeleter>;

}  // namespace oldpack
