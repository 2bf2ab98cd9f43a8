#pragma once

#include "core/object.h"

namespace oldpack {

class VTask;

/// Tells a new host process, whose entry function has no argument, which task it runs. There is one runner
/// at a time: the constructor yields until the place is free.
class VEngineTaskRunner : public VObject {
public:
    explicit VEngineTaskRunner(VTask& task);
    VEngineTaskRunner(const VEngineTaskRunner&) = delete;
    VEngineTaskRunner& operator=(const VEngineTaskRunner&) = delete;
    ~VEngineTaskRunner() override;

    /// Null while no task is starting.
    [[nodiscard]] static VEngineTaskRunner* GetCurrent();
    [[nodiscard]] VTask& GetTask() const { return task_; }

    /// For the new process. Yields until the starting one has taken the signal, and with it the runner.
    static void SignalStarted();
    /// For the starting process. Yields until the signal has come.
    void WaitUntilStarted();

private:
    VTask& task_;
    bool started_ = false;
};

}  // namespace oldpack
