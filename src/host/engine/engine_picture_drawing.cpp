// What picture values and painters ask of the host.
#include "core/memory/handle_bytes.h"
#include "graphics/geometry/rect.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"

namespace oldpack {
namespace {

WideServiceRecord RecordForPicture(HostPicture picture) {
    WideServiceRecord record;
    record.picture = picture;
    return record;
}

template <class Metafile>
Metafile ConvertPicture(HostHandle pict, OSType format) {
    ServiceRecord record;
    record.handle = pict;
    record.param2 = format;
    return CallHost(Service::kPictureToMetafile, record) ? reinterpret_cast<Metafile>(record.param1)
                                                         : nullptr;
}

}  // namespace

mac::OwnedHandle VEngine::GetPictureStreamData(HostPicture picture) {
    WideServiceRecord record = RecordForPicture(picture);
    CallHost(Service::kGetPictureStreamData, record);
    return mac::OwnedHandle(static_cast<mac::Handle>(record.main.handle));
}

bool VEngine::SetPictureStreamData(HostPicture picture, std::span<const uint8_t> bytes) {
    WideServiceRecord record = RecordForPicture(picture);
    record.pointer = const_cast<uint8_t*>(bytes.data());
    record.main.param1 = static_cast<int64_t>(bytes.size());
    return CallHost(Service::kSetPictureStreamData, record) ||
           CopyOfBytes(GetPictureStreamData(picture).get()).empty() == bytes.empty();
}

VExtent VEngine::GetPictureSize(HostPicture picture) {
    WideServiceRecord record = RecordForPicture(picture);
    CallHost(Service::kGetPictureSize, record);
    return {static_cast<int32_t>(record.main.param1), static_cast<int32_t>(record.main.param2)};
}

void VEngine::DrawPicture(HostPicture picture, HDC target, const VRect& rect, int32_t mode, int16_t option,
                          bool printing) {
    WideServiceRecord record = RecordForPicture(picture);
    record.pointer = target;
    record.main.param1 = rect.left;
    record.main.param2 = rect.top;
    record.main.param3 = rect.width;
    record.main.param4 = rect.height;
    record.main.long_value = mode;
    record.main.integer_value = option;
    record.main.flag = printing;
    CallHost(Service::kDrawPicture, record);
}

HENHMETAFILE VEngine::NewEnhMetafileFromData(HostHandle pict) {
    return ConvertPicture<HENHMETAFILE>(pict, kEnhancedMetafileFormat);
}

HMETAFILE VEngine::NewWinMetafileFromData(HostHandle pict) {
    return ConvertPicture<HMETAFILE>(pict, kWindowsMetafileFormat);
}

}  // namespace oldpack
