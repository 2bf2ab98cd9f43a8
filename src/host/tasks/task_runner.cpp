#include "host/tasks/task_runner.h"

#include "host/tasks/yield.h"

namespace oldpack {
namespace {

VEngineTaskRunner* gCurrentRunner = nullptr;

}  // namespace

VEngineTaskRunner::VEngineTaskRunner(VTask& task) : task_(task) {
    YieldWhile([] { return gCurrentRunner != nullptr; });
    gCurrentRunner = this;
}

VEngineTaskRunner::~VEngineTaskRunner() {
    gCurrentRunner = nullptr;
}

VEngineTaskRunner* VEngineTaskRunner::GetCurrent() {
    return gCurrentRunner;
}

void VEngineTaskRunner::SignalStarted() {
    if (gCurrentRunner) gCurrentRunner->started_ = true;
    YieldWhile([] { return gCurrentRunner && gCurrentRunner->started_; });
}

void VEngineTaskRunner::WaitUntilStarted() {
    YieldWhile([this] { return !started_; });
    started_ = false;
}

}  // namespace oldpack
