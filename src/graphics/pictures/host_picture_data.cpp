/*
 * Wraps a picture that lives in the host and is reached through `gEngine`. New content is offered
 * to the host first; bytes it refuses stay in `refused_bytes_`, which then take precedence over
 * the host picture when the value is cloned or saved.
 */
#include "graphics/pictures/host_picture_data.h"

#include <utility>

#include "host/engine/engine.h"
#include "values/streams/stream.h"

namespace oldpack {

CKIT_VPictureData::CKIT_VPictureData() : picture_(gEngine->NewPicture()) {}

CKIT_VPictureData::~CKIT_VPictureData() {
    if (owns_picture_) gEngine->DisposePicture(picture_);
}

std::unique_ptr<VValue> CKIT_VPictureData::Clone() const {
    const mac::OwnedHandle bytes = refused_bytes_.empty() ? gEngine->GetPictureStreamData(picture_) : nullptr;
    if (bytes || !refused_bytes_.empty()) {
        auto copy = std::make_unique<CKIT_VPictureData>();
        // The copy offers the bytes to the host anew, so refused bytes are normally refused and
        // kept there too.
        copy->SetContent(bytes ? mac::HandleLock(bytes.get()).Bytes() : std::span(refused_bytes_));
        return copy;
    }
    // A picture without a size has no bytes.
    const HostPicture copy = GetSize() == VExtent() ? nullptr : gEngine->DuplicatePicture(picture_);
    return copy ? std::make_unique<CKIT_VPictureData>(copy, true) : nullptr;
}

void CKIT_VPictureData::SetContent(std::span<const uint8_t> bytes) {
    if (!picture_) picture_ = gEngine->NewPicture();
    const bool is_taken = picture_ && gEngine->SetPictureStreamData(picture_, bytes);
    // Once the host has taken the content, the empty range clears bytes left from an earlier
    // refusal.
    refused_bytes_.assign(bytes.begin(), is_taken ? bytes.begin() : bytes.end());
}

VError CKIT_VPictureData::LoadFromStream(VStream& stream, OSType) {
    const VOwnedHandle bytes = ReadStoredBytes(stream);
    // After a failed read, both the picture and any refused bytes stay as they were.
    if (stream.Ok()) SetContent(VHandleLock(bytes).Bytes());
    return stream.GetError();
}

VError CKIT_VPictureData::SaveToStream(VStream& stream, OSType format) const {
    if (!refused_bytes_.empty()) return WriteStoredBytes(stream, format, refused_bytes_);
    const mac::OwnedHandle bytes = gEngine->GetPictureStreamData(picture_);
    return bytes ? WriteStoredBytes(stream, format, mac::HandleLock(bytes.get()).Bytes()) : kErrorNoMemory;
}

VExtent CKIT_VPictureData::GetSize() const {
    return gEngine->GetPictureSize(picture_);
}

HostPicture CKIT_VPictureData::DetachHandle() {
    // The replacement is created here, so the value must dispose of it even if it didn't own the
    // picture handed out.
    owns_picture_ = true;
    return std::exchange(picture_, gEngine->NewPicture());
}

}  // namespace oldpack
