/*
 * Supplies the parts of a resource file that do not depend on how it is stored. Names in other
 * encodings become Unicode, a name becomes an id, and the virtual methods of the concrete file do
 * the rest. VLockedResource ties lookup, lock, unlock and release to a scope, so the file must
 * outlive it.
 */
#include "files/resources/resource_file.h"

#include "core/memory/memory_manager.h"
#include "values/intl/intl_manager.h"
#include "values/strings/pstring.h"
#include "values/strings/text.h"

namespace oldpack {

VResourceHandle VResourceFile_base::GetNamedResource(OSType type, std::wstring_view name, bool* host_flag) {
    if (host_flag) *host_flag = false;
    const int16_t id = GetResourceIDForName(type, name);
    return id == kNoResourceID ? nullptr : GetResource(type, id, host_flag);
}

VResourceHandle VResourceFile_base::GetNamedResourceP(OSType type, const uint8_t* name, bool* host_flag) {
    return GetNamedResource(type, GetDefaultIntlMgr().MacToUni(PStrView(name)), host_flag);
}

// The number must turn back into the same text to count as an id: "128" does, while "0128" gives
// "128" and "70000" does not fit 16 bits, so both are names.
VResourceHandle VResourceFile_base::GetResourceByNameOrID(OSType type, std::wstring_view text,
                                                          bool* host_flag) {
    const int16_t id = VText(text).GetWord();
    return std::to_wstring(id) == text ? GetResource(type, id, host_flag)
                                       : GetNamedResource(type, text, host_flag);
}

int16_t VResourceFile_base::GetResourceIDP(OSType type, const uint8_t* name) {
    return GetResourceIDForName(type, GetDefaultIntlMgr().MacToUni(PStrView(name)));
}

int16_t VResourceFile_base::GetResourceID(OSType type, const char* name) {
    return GetResourceIDForName(type, GetDefaultIntlMgr().AnsiToUni(name));
}

VSwapProc VResourceFile_base::SetSwapProc(VSwapProc procedure) {
    return std::exchange(swap_proc_, procedure);
}

int16_t VResourceFile_rw::AddResourceFromHandle(VHandle& data, OSType type, int16_t id,
                                                std::wstring_view name) {
    // Clears the caller's variable at once and frees the handle on return, which is possible
    // because AddResource copies the bytes.
    const VOwnedHandle consumed(std::exchange(data, nullptr));
    return AddResource(type, id, name, VHandleLock(consumed).Bytes());
}

bool VResourceFile_rw::RemoveNamedResource(OSType type, std::wstring_view name) {
    const int16_t id = GetResourceIDForName(type, name);
    return id != kNoResourceID && RemoveResourceByID(type, id);
}

VLockedResource::VLockedResource(VResourceFile_base& file, OSType type, int16_t id)
    : VLockedResource(file, file.GetResource(type, id)) {}

VLockedResource::VLockedResource(VResourceFile_base& file, VResourceHandle resource)
    : file_(file), resource_(resource) {
    auto* data = static_cast<uint8_t*>(resource_ ? file_.LockResource(resource_) : nullptr);
    if (data) bytes_ = {data, static_cast<size_t>(file_.GetResourceSize(resource_))};
}

VLockedResource::~VLockedResource() {
    // Tests the pointer, not the size, so an empty resource that was locked is unlocked too. This
    // precedes the release, which may free the data.
    if (bytes_.data()) file_.UnlockResource(resource_);
    if (resource_ && release_) file_.ReleaseResource(resource_);
}

}  // namespace oldpack
