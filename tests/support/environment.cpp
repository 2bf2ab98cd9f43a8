#include "support/environment.h"

#include "core/memory/memory_manager.h"
#include "graphics/graphics.h"

namespace {

class TestEnvironment : public testing::Environment {
    void SetUp() override {
        oldpack::StartMemoryManagers();
        oldpack::InitGraphics();
    }
    void TearDown() override {
        oldpack::TermGraphics();
        oldpack::StopMemoryManagers();
    }
};

}  // namespace

testing::Environment* NewTestEnvironment() {
    return new TestEnvironment;
}
