// The host methods that a sheet area calls, and the values that the host keeps for it.

#include "area/sheet_area.h"
#include "core/scope_exit.h"
#include "host/engine/engine.h"
#include "model/host_refusals.h"
#include "sheet/events/queued_callback.h"
#include "sheet/links/sources/linked_data.h"
#include "sheet/turn.h"

// Takes ownership; the callback waits for the next `RunQueuedCallbacks`. One that is running may
// add others, as growing the queue moves the pointers and not the callbacks.
void tsPlugIn::QueueCallback(std::unique_ptr<tsCallback> callback) {
    queued_callbacks_.push_back(std::move(callback));
}

void tsPlugIn::RunQueuedCallbacks() {
    // Returning here keeps the queue for a later call. Without `runs_callbacks_`, a method that
    // leads back here would start the queue again from its first entry, and clear it under the
    // outer loop.
    if (queued_callbacks_.empty() || IsBusy() || runs_callbacks_) return;
    const Use use(*this);
    runs_callbacks_ = true;
    const ScopeExit done([this] { runs_callbacks_ = false; });
    // A method may add to the queue, or close the area.
    for (size_t i = 0; i < queued_callbacks_.size() && !HasClosed(); ++i) {
        const StHostMethod running(*Turn(),
                                   queued_callbacks_[i]->AnswersEdit() ? tsReason::kEdit : tsReason::kAsked);
        queued_callbacks_[i]->Run();
    }
    tsLinkedData::ReportChangesOfRelations();
    // Cleared in one go after the loop, which counts by index. If the area has closed, this also
    // drops the callbacks that have not run.
    queued_callbacks_.clear();
}

// The caller does not learn of a refusal. It is noted for the `StHostRefusals` of the event under
// way, from which the person is told at its end.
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

// Zero also stands for a word that the host does not give.
uint32_t tsPlugIn::GetHostOptionWord() const {
    return gEngine->GetAreaOptions(GetAreaReference()).value_or(0);
}

// The host's second flag is passed over. Without an answer, both fields keep their defaults.
tsPlugIn::HostFlags tsPlugIn::GetHostAreaFlags() const {
    const auto flags = gEngine->GetAreaDropFlags(GetAreaReference());
    return flags ? HostFlags{.first = (*flags)[0], .third = (*flags)[2]} : HostFlags();
}
