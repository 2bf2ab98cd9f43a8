#include <gtest/gtest.h>

#include "abi/mac_layer/memory.h"
#include "abi/win32.h"

namespace {

TEST(MacLayer, ExportsByOrdinalAlone) {
    const HMODULE layer = ::GetModuleHandleW(L"MacLayer.dll");
    EXPECT_EQ(::GetProcAddress(layer, "NewHandle"), nullptr);
    EXPECT_EQ(reinterpret_cast<void*>(::GetProcAddress(layer, MAKEINTRESOURCEA(2))),
              reinterpret_cast<void*>(&mac::NewHandle));
}

}  // namespace
