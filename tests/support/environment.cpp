#include "support/environment.h"

#include "core/memory/memory_manager.h"

namespace {

class TestEnvironment : public testing::Environment {
    void SetUp() override { oldpack::StartMemoryManagers(); }
    void TearDown() override { oldpack::StopMemoryManagers(); }
};

}  // namespace

testing::Environment* NewTestEnvironment() {
    return new TestEnvironment;
}
