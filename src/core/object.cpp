#include "core/object.h"

#include <string>

#include "abi/mac_layer/debug.h"
#include "values/streams/handle_stream.h"
#include "values/streams/ptr_stream.h"

namespace oldpack {
namespace {

void WarnOfDefault(const char* operation) {
    mac::DebugMessage(std::string("Warning !!!\nUse of default ") + operation +
                      "\nPlease fix this situation as soon as possible");
}

VError Load(VObject& object, VStream& stream, OSType format) {
    if (const VError error = stream.OpenReading()) return error;
    const VError error = object.LoadFromStream(stream, format);
    const VError close_error = stream.CloseReading();
    return error ? error : close_error;
}

}  // namespace

VObject::VObject(const VObject&) {
    WarnOfDefault("copy construcutor");
}

VObject& VObject::operator=(const VObject&) {
    WarnOfDefault("= operator");
    return *this;
}

bool VObject::operator==(const VObject&) const {
    WarnOfDefault("== operator");
    return false;
}

VError VObject::LoadFromStream(VStream&, OSType) {
    return kErrorNotSupported;
}

VError VObject::SaveToStream(VStream&, OSType) const {
    return kErrorNotSupported;
}

VError VObject::LoadFromHandle(VHandle handle, OSType format) {
    // A missing handle counts as an empty one, which cannot be locked.
    if (!handle) return kErrorCannotLock;
    VHandleStream stream(handle);
    return Load(*this, stream, format);
}

VError VObject::LoadFromPtr(const void* bytes, uint32_t size, OSType format) {
    VPtrStream stream(bytes, size);
    return Load(*this, stream, format);
}

VError VObject::SaveToHandle(VHandle& handle, OSType format) const {
    VHandleStream stream(handle);
    if (const VError error = stream.OpenWriting()) return error;
    const VError error = SaveToStream(stream, format);
    const VError close_error = stream.CloseWriting();
    return error ? error : close_error;
}

uint32_t VObject::GetStreamSize(OSType) const {
    return 0;
}

}  // namespace oldpack
