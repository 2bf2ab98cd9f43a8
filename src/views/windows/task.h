#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "views/frames/frame.h"
#include "views/windows/message.h"

namespace oldpack {

class VTaskEventLoop;

/// A group of the toolkit's own windows, which get their events apart from the host's.
class VTask_Root : public VObject, public VWeakTarget {
public:
    /// A task's own code may use the numbers below `kStopping`.
    enum class State : int32_t { kNew = 0, kReady = 2, kStopping = 5 };
    /// What the task's process does: hand events to the windows, or call `RunStep`.
    enum class Loop : bool { kWork, kEvents };

    VTask_Root() : VTask_Root(nullptr, 0, Loop::kEvents) { state_ = State::kReady; }
    /// The owner, which may be null, has the windows' commands.
    VTask_Root(VFrame* owner, uint32_t stack_size, Loop loop);
    VTask_Root(const VTask_Root&) = delete;
    VTask_Root& operator=(const VTask_Root&) = delete;

    /// False when the host has no process to give.
    [[nodiscard]] virtual bool Start() = 0;
    virtual void Stop() { state_ = State::kStopping; }
    virtual void Delay(int32_t milliseconds) = 0;
    virtual void Suspend() = 0;
    virtual void Wake() = 0;
    [[nodiscard]] virtual State GetState() const { return state_; }
    [[nodiscard]] virtual uint32_t GetStackSize() const { return stack_size_; }

    [[nodiscard]] virtual VCommand* FindCommand(CommandID) const { return nullptr; }
    virtual bool Notify(VObject* /*sender*/, int32_t /*code*/, VNoticeArgument) { return false; }
    virtual bool ForwardNotify(VObject* /*origin*/, VObject* sender, int32_t code, VNoticeArgument argument) {
        return Notify(sender, code, argument);
    }
    virtual void PostNotice(std::unique_ptr<VMessage> message) { messages_.push_back(std::move(message)); }
    /// The oldest posted message, or null.
    std::unique_ptr<VMessage> PopMessage();

    /// Only `VWindow::SetTask` calls `AddWindow` and `RemoveWindow`.
    virtual void AddWindow(VWindow& window);
    virtual void RemoveWindow(VWindow& window);
    /// The task's windows, in the order in which they came. Any handler may delete some.
    [[nodiscard]] std::vector<VWeakRef<VWindow>> GetWindows() const { return windows_; }
    [[nodiscard]] bool HasWindow(const VWindow* window) const;
    [[nodiscard]] int32_t CountWindows() const { return static_cast<int32_t>(windows_.size()); }
    /// Shows or hides the windows that count as visible, which they go on doing.
    virtual void ShowWindows(bool /*show*/) {}

    virtual void IdleWindows();
    /// Gives the windows and the task idle time, at most once in the caret's blink time.
    bool IdleIfDue();

    // Hooks, called in the task's process.

    virtual void Starting() {}
    /// One step of the work loop; false ends the loop.
    virtual bool RunStep() { return false; }
    virtual void Idle() {}
    /// Called when the process ends. May delete the task.
    virtual void Finishing() {}

protected:
    VWeakRef<VFrame> owner_;
    Loop loop_;

private:
    std::vector<VWeakRef<VWindow>> windows_;
    std::deque<std::unique_ptr<VMessage>> messages_;
    State state_ = State::kNew;
    uint32_t stack_size_;
    uint32_t last_idle_ = 0;
    uint32_t idle_interval_;
};

/// A task that runs in a host process of its own. The host's processes take turns, so every wait yields.
class VTask : public VTask_Root {
public:
    /// Drawing, text editing and the host's methods all run on the task's stack.
    static constexpr uint32_t kDefaultStackSize = 512 * 1024;

    /// A stack size of 0 is the default one.
    VTask(VFrame* owner, const VStringView& name, uint32_t stack_size, bool is_local);

    /// Returns when `Starting` has run.
    [[nodiscard]] bool Start() override;
    /// From another process than the task's, returns when `Finishing` has run.
    void Stop() override;
    void Delay(int32_t milliseconds) override;
    void Suspend() override;
    void Wake() override;
    void SignalProcess();
    /// The number of the task's host process; 0 while none runs.
    [[nodiscard]] int32_t GetProcess() const { return process_; }

    [[nodiscard]] VCommand* FindCommand(CommandID id) const override;
    void AddWindow(VWindow& window) override;
    void ShowWindows(bool show) override;
    /// Deletes one of the task's windows: at once, or as soon as the task's process has left the event that
    /// it is handling.
    void DisposeWindow(VOwnedFrame<VWindow> window);

protected:
    /// How long, in ticks, the host may wait for an event.
    int32_t event_wait_ = 0;

private:
    static void ProcessMain();
    static void Run(VTask& started);

    std::wstring name_;
    bool is_local_;
    int32_t process_ = 0;
    VTaskEventLoop* event_loop_ = nullptr;
};

/// Runs the windows of a dock view's floating bars.
class VFloaterTask : public VTask {
public:
    explicit VFloaterTask(VFrame& owner);
};

}  // namespace oldpack
