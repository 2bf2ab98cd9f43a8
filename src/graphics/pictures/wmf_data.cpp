/*
 * Has the host turn a PICT into a metafile, which this value then owns and deletes; other kinds of
 * image leave it without one.
 */
#include "graphics/pictures/wmf_data.h"

#include <vector>

#include "graphics/pictures/pict_data.h"
#include "host/engine/engine.h"

namespace oldpack {

VWmfData::VWmfData(const VImageData& other) {
    if (other.GetImageKind() != ImageKind::kPict) return;
    const mac::OwnedHandle pict = static_cast<const VPictData&>(other).CopyToLayerHandle();
    if (pict) metafile_ = gEngine->NewWinMetafileFromData(pict.get());
}

VWmfData::~VWmfData() {
    if (metafile_) ::DeleteMetaFile(metafile_);
}

void VWmfData::SaveAsHex(VStream& stream) const {
    if (!metafile_) return;
    // The first call only asks for the size, and the second fills the buffer.
    std::vector<uint8_t> bits(::GetMetaFileBitsEx(metafile_, 0, nullptr));
    ::GetMetaFileBitsEx(metafile_, static_cast<UINT>(bits.size()), bits.data());
    WriteHex(stream, bits);
}

}  // namespace oldpack
