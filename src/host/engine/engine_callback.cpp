/*
 * Runs a host method by name and hands back its result. The first call turns the name into a
 * number, which is kept for later calls. The arguments are then written as host values into one
 * handle, behind a slot for the result, and the host gets that handle with the number. The block
 * disposes of its slots when it goes, so a result must be turned into a framework value before
 * then.
 */
#include "host/engine/engine_callback.h"

#include <memory>

#include "abi/mac_layer/memory.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

constexpr size_t kMaxNameLength = 31;

/// The handle in which a method's result and its arguments travel, in that order.
class ArgumentBlock {
public:
    // Two arguments make three slots, slot 0 being the result's. Without memory no slot is made,
    // and RunMethod then refuses.
    explicit ArgumentBlock(VEngineCallback::Arguments arguments)
        : handle_(mac::NewHandle(static_cast<uint32_t>((arguments.size() + 1) * sizeof(HostValue)))) {
        if (!handle_) return;
        const mac::HandleLock lock(handle_.get());
        const std::span<HostValue> slots = SlotsOf(lock);
        // The new handle's bytes are raw, so each slot must become a HostValue before it is
        // filled. A null argument leaves its slot in that state.
        std::uninitialized_default_construct(slots.begin(), slots.end());
        for (size_t i = 0; i < arguments.size(); ++i) {
            if (arguments[i]) gEngine->FillCallBackArgument(*arguments[i], slots[i + 1]);
        }
    }

    ~ArgumentBlock() {
        const mac::HandleLock lock(handle_.get());
        for (HostValue& slot : SlotsOf(lock)) gEngine->DisposeHostValue(slot);
    }

    /// False when there was no memory for the block.
    bool RunMethod(int32_t number) {
        if (!handle_) return false;
        WideServiceRecord record;
        record.main.param1 = number;
        record.main.handle = handle_.get();
        CallHost(Service::kRunMethod, record);
        // True means that the host was asked, not that the method succeeded.
        return true;
    }

    // Call this only after RunMethod has returned true.
    [[nodiscard]] std::unique_ptr<VValue> NewResult() const {
        const mac::HandleLock lock(handle_.get());
        return gEngine->NewValueFromHostValue(SlotsOf(lock).front());
    }

private:
    static std::span<HostValue> SlotsOf(const mac::HandleLock& lock) {
        return {reinterpret_cast<HostValue*>(lock.Data()), lock.Size() / sizeof(HostValue)};
    }

    mac::OwnedHandle handle_;
};

}  // namespace

void VEngineCallback::SetMethodName(const VStringView& name) {
    name_ = name.View().substr(0, kMaxNameLength);
    // A number found for the old name must not outlive it; 0 makes the next call look up the new
    // one.
    method_number_ = 0;
}

void VEngineCallback::CopyFrom(const VEngineCallback& other) {
    name_ = other.name_;
    method_number_ = other.method_number_;
}

// The method may delete this call-back, so neither call touches it once the method has run.

void VEngineCallback::CallProcedureWithList(Arguments arguments) {
    if (ResolveMethod()) ArgumentBlock(arguments).RunMethod(method_number_);
}

std::unique_ptr<VValue> VEngineCallback::CallFunctionWithList(Arguments arguments) {
    if (!ResolveMethod()) return nullptr;
    // The block is a local, so the result can be read without this object.
    ArgumentBlock block(arguments);
    return block.RunMethod(method_number_) ? block.NewResult() : nullptr;
}

bool VEngineCallback::ResolveMethod() {
    // Here 0 means not looked up or not found, and an empty name is never sent to the host.
    if (method_number_ == 0 && !name_.empty()) {
        WideServiceRecord record;
        ToTextField(name_, record.first_text);
        CallHost(Service::kGetMethodNumber, record);
        method_number_ = static_cast<int32_t>(record.main.param1);
    }
    return method_number_ != 0;
}

}  // namespace oldpack
