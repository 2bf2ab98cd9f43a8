/*
 * Holds what the image classes share: the stored form of their bytes, the record of errors and the
 * choice of class for a kind. An image is stored as its size followed by that many bytes, with the
 * kind before them in one format. `ReadStoredBytes` starts at the size, so a kind must have been
 * read by then.
 */
#include "graphics/pictures/image_data.h"

#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/host_picture_data.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/pictures/pixel_data.h"
#include "graphics/pictures/quicktime_data.h"
#include "values/streams/stream.h"

namespace oldpack {

VError VImageData::LoadFromStream(VStream& stream, OSType) {
    const VOwnedHandle bytes = ReadStoredBytes(stream);
    // A stored size of zero leaves the present data alone.
    if (bytes) SetData(VHandleLock(bytes).Bytes());
    return stream.GetError();
}

VError VImageData::SaveToStream(VStream& stream, OSType format) const {
    return WriteStoredBytes(stream, format, {});
}

void VImageData::SetError(VError error) {
    // Reporting success clears nothing: after errors A and B, the first stays A and the last stays
    // B.
    if (error == kNoError) return;
    if (first_error_ == kNoError) first_error_ = error;
    last_error_ = error;
}

VOwnedHandle VImageData::ReadStoredBytes(VStream& stream) {
    const int32_t size = stream.GetLong();
    // The stream has to accept the size before memory is allocated for it. An empty result means
    // either size zero or a failure, which only the stream's error tells apart.
    if (!stream.Require(size) || size == 0) return {};
    VOwnedHandle bytes(gMemoryMgr->NewHandle(size));
    if (bytes) {
        stream.GetBlock(VHandleLock(bytes).Data(), size);
    } else {
        stream.Fail(kErrorNoMemory);
    }
    // Bytes from an incomplete read are freed, not returned.
    return stream.Ok() ? std::move(bytes) : VOwnedHandle();
}

VError VImageData::WriteStoredBytes(VStream& stream, OSType format, std::span<const uint8_t> bytes) const {
    SaveKind(stream, format);
    if (format == kFormatWithKind) stream.PutLong(static_cast<int32_t>(GetImageKind()));
    stream.PutLong(static_cast<int32_t>(bytes.size()));
    if (!bytes.empty()) stream.PutBlock(bytes);
    return stream.GetError();
}

void VImageData::WriteHex(VStream& stream, std::span<const uint8_t> bytes) {
    if (!bytes.empty()) stream.PutHex(bytes.data(), static_cast<uint32_t>(bytes.size()));
}

std::unique_ptr<VImageData> NewImageDataOfKind(ImageKind kind) {
    switch (kind) {
        case ImageKind::kPict: return std::make_unique<VPictData>();
        case ImageKind::kEmf: return std::make_unique<VEmfData>();
        case ImageKind::kQuickTime: return std::make_unique<VQTimeData>();
        case ImageKind::kPixels: return std::make_unique<VPixelData>();
        case ImageKind::kHostPicture: return std::make_unique<CKIT_VPictureData>();
        // Kinds without a class give null, so callers must check.
        default: return nullptr;
    }
}

}  // namespace oldpack
