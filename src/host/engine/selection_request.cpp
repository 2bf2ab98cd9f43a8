/*
 * Packs a head and the field list into one request, sends it through the wide entry and unpacks
 * the answering handle, a 16-bit count followed by array items. The elements then belong to the
 * returned VHostArraySet, which disposes of its arrays when it is destroyed.
 */
#include "host/engine/selection_request.h"

#include <cstring>

#include "abi/selection_records.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

VHostArraySet AdoptArrays(std::span<const uint8_t> result) {
    VHostArraySet arrays;
    int16_t count = 0;
    if (result.size() < sizeof count) return arrays;
    std::memcpy(&count, result.data(), sizeof count);
    result = result.subspan(sizeof count);

    // The count is checked against the bytes: when it says 3 and there are 2 whole items, 2 arrays
    // come out. A negative count gives none.
    for (SelectionArray item; arrays.Count() < count && result.size() >= sizeof item;
         result = result.subspan(sizeof item)) {
        std::memcpy(&item, result.data(), sizeof item);
        HostValue array(static_cast<HostKind>(item.kind));
        array.array = {item.count, item.elements, 0};
        arrays.Append(array);
    }
    return arrays;
}

}  // namespace

VHostArraySet::~VHostArraySet() {
    for (HostValue& array : arrays_) gEngine->DisposeArray(array);
}

void VSelectionToArrayRequest::SetTable(int16_t table) {
    Clear();
    table_ = table;
}

std::optional<VHostArraySet> VSelectionToArrayRequest::Execute(int32_t first_position,
                                                               int32_t record_count) const {
    if (fields_.empty()) return std::nullopt;
    std::vector<uint8_t> request =
        PackRecord(SelectionRequestHead{first_position, record_count, table_, CountFields()}, fields_);

    WideServiceRecord record = {.main = {.handle = request.data()}};
    if (!CallHost(Service::kSelectionToArrays, record)) return std::nullopt;
    // The host answers by putting a handle in place of the request pointer. An unchanged pointer
    // still leads into the vector, whose memory must not be adopted as a handle.
    if (!record.main.handle || record.main.handle == request.data()) return std::nullopt;
    const mac::OwnedHandle result(static_cast<mac::Handle>(record.main.handle));
    return AdoptArrays(mac::HandleLock(result.get()).Bytes());
}

}  // namespace oldpack
