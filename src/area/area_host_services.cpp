// The host methods that a sheet area calls, and the values that the host keeps for it.

#include "area/sheet_area.h"
#include "host/engine/engine.h"
#include "host/system/system.h"
#include "model/host_refusals.h"
#include "sheet/events/host_hooks.h"
#include "sheet/events/queued_callback.h"
#include "sheet/links/sources/linked_data.h"
#include "sheet/shared_state.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"
#include "values/numbers.h"

namespace {

/// Unlike the methods of events, those of commands get Ctrl as the command key.
int32_t CommandModifierFlags() {
    const KeyModifiers held = KeyModifiers::Current();
    return (held.control ? kEventCommandKey : 0) | (held.shift ? kEventShiftKey : 0) |
           (VSystem::IsCapsLockOn() ? kEventCapsLock : 0) | (held.alt ? kEventOptionKey : 0);
}

}  // namespace

void tsPlugIn::QueueCallback(std::unique_ptr<tsCallback> callback) {
    queued_callbacks_.push_back(std::move(callback));
}

void tsPlugIn::RunQueuedCallbacks() {
    if (IsBusy() || IsDoing(Activity::kQueuedCallbacks)) return;
    const Scope running(*this, Activity::kQueuedCallbacks);
    // A method may add to the queue, or close the area.
    for (size_t i = 0; i < queued_callbacks_.size() && !HasClosed(); ++i) {
        const StMethodStep step(GetSheet(), true);
        queued_callbacks_[i]->Run();
    }
    tsLinkedData::ReportChangesOfRelations();
    queued_callbacks_.clear();
}

VEngineCallback* tsPlugIn::FindCommandCallback(CommandID command) const {
    if (GetAsker() == tsAsker::kProgram) return nullptr;
    VEngineCallback* own = GetSheet() ? GetSheet()->HostHooks().commands.Find(command) : nullptr;
    return own ? own : tsSharedState::Get().CommandMethods().Find(command);
}

bool tsPlugIn::HasCommandCallback(CommandID command) const {
    return FindCommandCallback(command) != nullptr;
}

bool tsPlugIn::RunCommandCallback(CommandID command) {
    VEngineCallback* method = FindCommandCallback(command);
    if (!method) return false;
    const StMethodStep step(GetSheet(), true);
    std::ignore = method->CallFunction(VLong(static_cast<int32_t>(GetAreaReference())), VLong(command),
                                       VLong(CommandModifierFlags()));
    tsLinkedData::ReportChangesOfRelations();
    return true;
}

void tsPlugIn::SetSignatures(Signatures which, const VArrayString& signatures) {
    const bool is_taken = which == Signatures::kDrag
                              ? gEngine->SetAreaFirstList(GetAreaReference(), signatures)
                              : gEngine->SetAreaSecondList(GetAreaReference(), signatures);
    if (!is_taken) StHostRefusals::Note();
}

bool tsPlugIn::GetSignatures(Signatures which, VArrayString& signatures) const {
    return which == Signatures::kDrag ? gEngine->GetAreaFirstList(GetAreaReference(), signatures)
                                      : gEngine->GetAreaSecondList(GetAreaReference(), signatures);
}

void tsPlugIn::SetHostOptionWord(uint32_t word) {
    if (!gEngine->SetAreaOptions(GetAreaReference(), word)) StHostRefusals::Note();
}

uint32_t tsPlugIn::GetHostOptionWord() const {
    return gEngine->GetAreaOptions(GetAreaReference()).value_or(0);
}

tsPlugIn::HostFlags tsPlugIn::GetHostAreaFlags() const {
    const auto flags = gEngine->GetAreaDropFlags(GetAreaReference());
    return flags ? HostFlags{.first = (*flags)[0], .third = (*flags)[2]} : HostFlags();
}
