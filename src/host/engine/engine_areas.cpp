#include "abi/mac_layer/memory.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/arrays/string_array.h"

namespace oldpack {
namespace {

enum class AreaList : int64_t { kFirst = 1, kSecond = 2 };

bool CallWithList(Service service, uint32_t area, AreaList which, HostValue& array) {
    ServiceRecord record = {.handle = &array, .param1 = area, .param2 = static_cast<int64_t>(which)};
    return CallHost(service, record);
}

bool SetAreaList(VEngine& engine, uint32_t area, AreaList which, const VArrayString& list) {
    HostValue array(HostKind::kStringArray);
    const bool is_whole = engine.ValueToHostValue(list, array);
    const mac::OwnedHandle elements(HostHandle{array.array.elements});
    return is_whole && CallWithList(Service::kSetAreaList, area, which, array);
}

bool GetAreaList(uint32_t area, AreaList which, VArrayString& list) {
    list.Clear();
    HostValue array;
    if (!CallWithList(Service::kGetAreaList, area, which, array)) return false;
    TakeTextArray(array, list);
    return true;
}

ServiceRecord StartDrag(const DragStart& start, const void* shape, OSType shape_code) {
    ServiceRecord record = {.handle = ParamAddress<void>(shape_code),
                            .param1 = AddressParam(shape),
                            .param2 = start.argument,
                            .param3 = start.x,
                            .param4 = start.y,
                            .long_value = start.mode};
    CallHost(Service::kStartDrag, record);
    return record;
}

std::optional<DragAnswer> DragShape(const DragStart& start, const void* shape, OSType shape_code) {
    const int64_t answer = StartDrag(start, shape, shape_code).param1;
    // A host that left the parameter alone has not answered.
    if (answer == 0 || answer == AddressParam(shape)) return std::nullopt;
    return *ParamAddress<const DragAnswer>(answer);
}

}  // namespace

bool VEngine::SetAreaOptions(uint32_t area, uint32_t options) {
    return CallHost(Service::kSetAreaOptions, area, options).error == 0;
}

std::optional<uint32_t> VEngine::GetAreaOptions(uint32_t area) {
    const ServiceRecord answer = CallHost(Service::kGetAreaOptions, area);
    if (answer.error != 0) return std::nullopt;
    return static_cast<uint32_t>(answer.param2);
}

bool VEngine::SetAreaFirstList(uint32_t area, const VArrayString& list) {
    return SetAreaList(*this, area, AreaList::kFirst, list);
}

bool VEngine::SetAreaSecondList(uint32_t area, const VArrayString& list) {
    return SetAreaList(*this, area, AreaList::kSecond, list);
}

bool VEngine::GetAreaFirstList(uint32_t area, VArrayString& list) {
    return GetAreaList(area, AreaList::kFirst, list);
}

bool VEngine::GetAreaSecondList(uint32_t area, VArrayString& list) {
    return GetAreaList(area, AreaList::kSecond, list);
}

std::optional<std::array<bool, 4>> VEngine::GetAreaDropFlags(uint32_t area) {
    ServiceRecord record = {.handle = ParamAddress<void>(area)};
    if (!CallHost(Service::kGetAreaDropFlags, record)) return std::nullopt;
    return std::array{record.param1 != 0, record.param2 != 0, record.param3 != 0, record.param4 != 0};
}

std::optional<AreaDescription> VEngine::GetDragReference(uint32_t area) {
    AreaDescription description = {};
    ServiceRecord record = {.handle = &description, .param1 = area};
    if (!CallHost(Service::kGetAreaRect, record)) return std::nullopt;
    return description;
}

std::optional<HostRect> VEngine::GetAreaRect(uint32_t area) {
    const std::optional<AreaDescription> description = GetDragReference(area);
    return description ? std::optional(description->bounds) : std::nullopt;
}

bool VEngine::MayDropOnArea(uint32_t area, int64_t drag) {
    return CallHost(Service::kMayDropOnArea, area, drag).param3 != 0;
}

bool VEngine::SetAreaExpanded(uint32_t area, bool expanded) {
    WideServiceRecord record;
    record.pointer = ParamAddress<void>(area);
    record.main.param1 = expanded;
    return CallHost(Service::kSetAreaExpanded, record);
}

std::optional<uint32_t> VEngine::StartAreaDrag(const DragStart& start) {
    HostRect no_shape = {};
    const ServiceRecord answer = StartDrag(start, &no_shape, 0);
    if (answer.error != 0) return std::nullopt;
    return static_cast<uint32_t>(answer.position);
}

std::optional<DragAnswer> VEngine::StartDragWithRect(const DragStart& start, HostRect shape) {
    return DragShape(start, &shape, FourCC("MREC"));
}

std::optional<DragAnswer> VEngine::StartDragWithRegion(const DragStart& start, HRGN shape) {
    return DragShape(start, shape, FourCC("HRGN"));
}

}  // namespace oldpack
