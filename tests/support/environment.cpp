#include "support/environment.h"

namespace {

class TestEnvironment : public testing::Environment {};

}  // namespace

testing::Environment* NewTestEnvironment() {
    return new TestEnvironment;
}
