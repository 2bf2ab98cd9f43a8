#pragma once

#include <string>

#include "abi/win32.h"

namespace devhost {

/// The bitmap must not be selected into a device context. Throws when the file cannot be written.
void SaveAsPng(HBITMAP bitmap, const std::wstring& path);

}  // namespace devhost
