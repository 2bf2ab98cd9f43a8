#include "graphics/pictures/host_picture_data.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/arrays/string_array.h"

namespace oldpack {
namespace {

WideServiceRecord RecordForType(HostPasteboard pasteboard, const VStringView& type) {
    WideServiceRecord record = {.pointer = pasteboard};
    ToTextField(type, record.first_text);
    return record;
}

/// Nothing when the host reports an error.
std::optional<WideServiceRecord> Ask(Service service, WideServiceRecord record) {
    if (!CallHost(service, record)) return std::nullopt;
    return record;
}

}  // namespace

HostPasteboard VEngine::GetClipboardRef() {
    const auto answer = Ask(Service::kGetClipboard, {});
    return answer ? static_cast<HostPasteboard>(answer->pointer) : nullptr;
}

HostPasteboard VEngine::GetDragPasteboard(void* drag) {
    const auto answer = Ask(Service::kGetDragPasteboard, {.pointer = drag});
    return answer ? static_cast<HostPasteboard>(answer->second_pointer) : nullptr;
}

bool VEngine::ClearScrap(HostPasteboard pasteboard) {
    return Ask(Service::kClearScrap, {.pointer = pasteboard}).has_value();
}

VAnswer<bool> VEngine::ScrapHasData(HostPasteboard pasteboard, const VStringView& type) {
    WideServiceRecord record = RecordForType(pasteboard, type);
    if (!CallHostForAnswer(Service::kScrapHasData, record,
                           [](WideServiceRecord& marked) { marked.main.param2 = -1; }))
        return std::nullopt;
    return record.main.param2 != 0;
}

uint32_t VEngine::GetScrapDataSize(HostPasteboard pasteboard, const VStringView& type) {
    const auto answer = Ask(Service::kGetScrapDataSize, RecordForType(pasteboard, type));
    return answer ? static_cast<uint32_t>(answer->main.param2) : 0;
}

VOwnedHandle VEngine::GetScrapData(HostPasteboard pasteboard, const VStringView& type) {
    const auto answer = Ask(Service::kGetScrapData, RecordForType(pasteboard, type));
    if (!answer || !answer->main.handle) return {};
    const mac::OwnedHandle data(static_cast<mac::Handle>(answer->main.handle));
    return VOwnedHandle::FromBytes(mac::HandleLock(data.get()).Bytes());
}

bool VEngine::PutScrapData(HostPasteboard pasteboard, const VStringView& type,
                           std::span<const uint8_t> data) {
    WideServiceRecord record = RecordForType(pasteboard, type);
    record.main.handle = const_cast<uint8_t*>(data.data());
    record.main.param2 = std::ssize(data);
    return CallHost(Service::kPutScrapData, record);
}

std::unique_ptr<VImageData> VEngine::GetScrapPicture(HostPasteboard pasteboard) {
    const auto answer = Ask(Service::kGetScrapPicture, {.pointer = pasteboard});
    const HostPicture picture = answer ? answer->picture : nullptr;
    return picture ? std::make_unique<CKIT_VPictureData>(picture, true) : nullptr;
}

bool VEngine::PutScrapPicture(HostPasteboard pasteboard, const VImageData& picture) {
    const auto* kept = dynamic_cast<const CKIT_VPictureData*>(&picture);
    return kept && Ask(Service::kPutScrapPicture, {.picture = kept->GetHandle(), .pointer = pasteboard});
}

std::optional<int32_t> VEngine::GetScrapTypes(HostPasteboard pasteboard, VArrayString& types) {
    types.Clear();
    HostValue names;
    const auto answer = Ask(Service::kGetScrapTypes, {.pointer = pasteboard, .main = {.handle = &names}});
    if (!answer) return std::nullopt;
    TakeTextArray(names, types);
    return static_cast<int32_t>(answer->main.param2);
}

int32_t VEngine::GetPasteboardValue(HostPasteboard pasteboard) {
    const auto answer = Ask(Service::kGetPasteboardValue, {.pointer = pasteboard});
    return answer ? static_cast<int32_t>(answer->main.param2) : 0;
}

bool VEngine::SetPasteboardValue(HostPasteboard pasteboard, int32_t value) {
    return Ask(Service::kSetPasteboardValue, {.pointer = pasteboard, .main = {.param2 = value}}).has_value();
}

std::optional<void*> VEngine::CallService658(uint32_t reference, void* value) {
    const auto answer =
        Ask(Service::kPasteboard658, {.pointer = ParamAddress<void>(reference), .second_pointer = value});
    if (!answer) return std::nullopt;
    void* const result = answer->third_pointer;
    return result;
}

bool VEngine::CallService659(HostPasteboard pasteboard) {
    return Ask(Service::kPasteboard659, {.pointer = pasteboard}).has_value();
}

}  // namespace oldpack
