/*
 * Keeps a PICT in a media handle and answers questions about it from a copy of its bytes. Other
 * kinds of image become PICT first, through `VPictData`.
 */
#include "graphics/pictures/quicktime_data.h"

#include "graphics/pictures/pict_bytes.h"
#include "graphics/pictures/pict_data.h"
#include "values/streams/stream.h"

namespace oldpack {

std::unique_ptr<VValue> VQTimeData::Clone() const {
    auto clone = std::make_unique<VQTimeData>();
    clone->SetFromImage(*this);
    return clone;
}

VError VQTimeData::LoadFromStream(VStream& stream, OSType) {
    return ReadStoredBytes(stream) ? kErrorNotSupported : stream.GetError();
}

VError VQTimeData::SaveToStream(VStream& stream, OSType format) const {
    return WriteStoredBytes(stream, format, GetBytes());
}

VExtent VQTimeData::GetSize() const {
    // A media handle keeps the PICT header big-endian, unlike a layer handle.
    return GetPictSize(GetBytes(), ByteOrder::kBigEndian);
}

void VQTimeData::SetFromImage(const VImageData& other) {
    if (other.GetImageKind() == ImageKind::kQuickTime) {
        handle_ = QTDuplicateHandle(static_cast<const VQTimeData&>(other).handle_.get());
    } else if (QTGetVersion() != 0) {
        handle_ = QTToMediaHandle(VPictData(other).CopyToLayerHandle().get());
    }
}

bool VQTimeData::ContainsQuickTime() const {
    return PictContainsQuickTime(GetBytes());
}

bool VQTimeData::HasMarkerComment() const {
    return PictHasMarkerComment(GetBytes());
}

}  // namespace oldpack
