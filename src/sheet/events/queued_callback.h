#pragma once

#include <memory>
#include <vector>

#include "core/framework.h"
#include "core/may_run_host.h"
#include "host/engine/engine_callback.h"

/// One call of a host method, with its arguments, that waits for the end of an area event.
class tsCallback {
public:
    explicit tsCallback(const VStringView& method) : method_(method) {}
    virtual ~tsCallback() = default;

    void AddArgument(std::unique_ptr<VValue> value) { arguments_.push_back(std::move(value)); }
    /// Calls the method as a function, and drops its result.
    MAY_RUN_HOST virtual void Run();
    /// Whether the call belongs to something that the same event has changed, such as a tick. Else it is what
    /// somebody has asked for.
    [[nodiscard]] virtual bool AnswersEdit() const { return false; }

private:
    VEngineCallback method_;
    std::vector<std::unique_ptr<VValue>> arguments_;
};
