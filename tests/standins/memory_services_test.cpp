#include <gtest/gtest.h>

#include "abi/mac_layer/memory.h"
#include "devhost/services/code_pages.h"
#include "host/engine/engine.h"
#include "support/test_host.h"
#include "values/host_services.h"

namespace oldpack {
namespace {

TEST(HostHandles, AreTheLayersHandles) {
    const HostHandle handle = gEngine->NewHandle(3);
    EXPECT_EQ(gEngine->SetHandleSize(handle, 5), 0);
    EXPECT_EQ(gEngine->GetHandleSize(handle), 5);

    const uint8_t unlocked = gEngine->GetHandleState(handle);
    EXPECT_EQ(gEngine->LockHandle(handle), *handle);
    EXPECT_NE(gEngine->SetHandleSize(handle, 1 << 20), 0);
    gEngine->SetHandleState(handle, unlocked);
    EXPECT_EQ(gEngine->SetHandleSize(handle, 1 << 20), 0);

    gEngine->DisposeHandle(handle);
    EXPECT_FALSE(mac::IsLiveHandle(handle));
}

TEST(HostCodePages, KeepTablesUntilTheyAreReturned) {
    constexpr int32_t kGreek = 7;
    constexpr int32_t kWithoutCodePages = 12;
    const auto& code_pages = TestHost().Get<devhost::CodePages>();
    const size_t loans = code_pages.CountLoans();

    EXPECT_FALSE(BorrowConversionTables(kWithoutCodePages));
    EXPECT_TRUE(BorrowConversionTables(kGreek));
    EXPECT_EQ(code_pages.CountLoans(), loans + 1);
    ReturnConversionTables(kGreek);
    EXPECT_EQ(code_pages.CountLoans(), loans);
}

}  // namespace
}  // namespace oldpack
