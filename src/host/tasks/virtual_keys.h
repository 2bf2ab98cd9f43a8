#pragma once

#include "host/tasks/native_event.h"

namespace oldpack {

/// The key code of a Windows virtual key, and the character that stands in when the key types none.
[[nodiscard]] EventKey KeyOfVirtualKey(UINT virtual_key);

}  // namespace oldpack
