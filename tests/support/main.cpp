// The entry point of every test program.

#include <gtest/gtest.h>
#include <malloc.h>

#include <cstdio>
#include <cstdlib>

#include "abi/win32.h"
#include "support/environment.h"

namespace {

/// Fails the test that leaves the heap damaged.
class HeapCheck : public testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {
        if (_heapchk() != _HEAPOK || !::HeapValidate(::GetProcessHeap(), 0, nullptr)) {
            ADD_FAILURE() << "The heap is damaged.";
        }
    }
};

}  // namespace

int main(int argc, char** argv) {
    // An exception that GoogleTest leaves alone ends the program with a backtrace.
    GTEST_FLAG_SET(catch_exceptions, false);
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new HeapCheck);
    testing::AddGlobalTestEnvironment(NewTestEnvironment());
    const int result = RUN_ALL_TESTS();
    if (testing::UnitTest::GetInstance()->test_to_run_count() > 0) return result;
    std::fputs("No test has such a name.\n", stderr);
    return EXIT_FAILURE;
}
