/*
 * Keeps one enhanced metafile handle together with a flag that tells whether the value must delete
 * it. Bytes, files, other images and Windows metafiles are each turned into a new handle, which
 * `SetHandle` puts in place of the old one. Input that can't be turned into a metafile leaves the
 * value without data, so a caller learns of failure from `HasData` or, when loading from a stream,
 * from the returned error.
 */
#include "graphics/pictures/emf_data.h"

#include <cmath>
#include <utility>

#include "graphics/gdi/gdi_objects.h"
#include "graphics/pictures/image_parser.h"
#include "graphics/pictures/pict_data.h"
#include "host/engine/engine.h"
#include "metafile/validation.h"
#include "values/streams/stream.h"

namespace oldpack {

// During construction a virtual call would reach this class's own version anyway; the qualified
// name says so here and in the next two constructors.
VEmfData::VEmfData(std::span<const uint8_t> bytes) {
    VEmfData::SetData(bytes);
}

VEmfData::VEmfData(const VImageData& other) {
    VEmfData::SetFromImage(other);
}

VEmfData::VEmfData(VFile& file) {
    VEmfData::LoadFromFile(file);
}

// The copy gets a metafile of its own through `SetFromImage`, so either value may be destroyed
// first, even if the other one doesn't own its handle.
VEmfData::VEmfData(const VEmfData& other) : VEmfData(static_cast<const VImageData&>(other)) {}

VEmfData::~VEmfData() {
    ReleaseData();
}

std::unique_ptr<VValue> VEmfData::Clone() const {
    return std::make_unique<VEmfData>(*this);
}

VError VEmfData::LoadFromStream(VStream& stream, OSType) {
    const VOwnedHandle bytes = ReadStoredBytes(stream);
    SetData(VHandleLock(bytes).Bytes());
    // Bytes that were read but gave no metafile count as damage. A stored size of zero is no
    // error.
    return bytes && !metafile_ ? kErrorPictureDamaged : stream.GetError();
}

VError VEmfData::SaveToStream(VStream& stream, OSType format) const {
    return WriteStoredBytes(stream, format, GetBits());
}

VExtent VEmfData::GetSize() const {
    ENHMETAHEADER header = {};
    if (!metafile_ || !::GetEnhMetaFileHeader(metafile_, sizeof header, &header)) return {};
    const ScreenDC screen;
    // The frame is in hundredths of a millimetre. On a screen 1920 pixels and 500 mm wide, a frame
    // of 1000 gives 1920 * 1000 / 50000 = 38.4, so 39 pixels. The product is taken in 64 bits, as
    // a large frame would overflow 32.
    const auto to_pixels = [&](int64_t hundredths, int pixels_index, int millimetres_index) {
        const auto product = static_cast<float>(::GetDeviceCaps(screen.Get(), pixels_index) * hundredths);
        return TruncateToPixel(
            std::ceil(product / (::GetDeviceCaps(screen.Get(), millimetres_index) * 100.0f)));
    };
    const RECTL& frame = header.rclFrame;
    return {to_pixels(int64_t{frame.right} - frame.left, HORZRES, HORZSIZE),
            to_pixels(int64_t{frame.bottom} - frame.top, VERTRES, VERTSIZE)};
}

uint32_t VEmfData::GetImageDataSize() const {
    // Without a buffer the call returns the number of bytes needed, which `GetBits` uses to size
    // its own.
    return metafile_ ? ::GetEnhMetaFileBits(metafile_, 0, nullptr) : 0;
}

std::vector<uint8_t> VEmfData::GetBits() const {
    std::vector<uint8_t> bits(GetImageDataSize());
    if (!bits.empty()) ::GetEnhMetaFileBits(metafile_, static_cast<UINT>(bits.size()), bits.data());
    return bits;
}

// Afterwards the value is empty and deletes nothing, so a metafile it owned is now the caller's to
// delete.
HENHMETAFILE VEmfData::DetachHandle() {
    owns_metafile_ = false;
    return std::exchange(metafile_, nullptr);
}

void VEmfData::ReleaseData() {
    SetHandle(nullptr, false);
}

void VEmfData::SetHandle(HENHMETAFILE metafile, bool owns) {
    // Setting the handle that is already held must not delete it; then only the ownership changes.
    if (metafile_ && owns_metafile_ && metafile_ != metafile) ::DeleteEnhMetaFile(metafile_);
    metafile_ = metafile;
    owns_metafile_ = owns;
}

void VEmfData::SetData(std::span<const uint8_t> bytes) {
    // The bytes are checked before the system sees them. The system makes its own copy, so they
    // need not outlive the call.
    SetHandle(metafile::IsSound(bytes) ? ::SetEnhMetaFileBits(static_cast<UINT>(bytes.size()), bytes.data())
                                       : nullptr,
              true);
}

void VEmfData::SetFromImage(const VImageData& other) {
    HENHMETAFILE converted = nullptr;
    // The kind decides the cast, so it must match the real class. The new metafile is made before
    // `SetHandle` deletes the old one, which lets an image be set from itself.
    if (other.HasData() && other.GetImageKind() == ImageKind::kEmf) {
        converted = ::CopyEnhMetaFileW(static_cast<const VEmfData&>(other).metafile_, nullptr);
    } else if (other.GetImageKind() == ImageKind::kPict) {
        const mac::OwnedHandle pict = static_cast<const VPictData&>(other).CopyToLayerHandle();
        if (pict) converted = gEngine->NewEnhMetafileFromData(pict.get());
    }
    SetHandle(converted, true);
}

void VEmfData::SetFromWmfBits(std::span<const uint8_t> bits, VExtent extent) {
    const METAFILEPICT placement = {MM_ANISOTROPIC, extent.width, extent.height, nullptr};
    // A comment may hold the whole enhanced metafile, which is then taken as it is.
    const VEmfData converted(
        ::SetWinMetaFileBits(static_cast<UINT>(bits.size()), bits.data(), nullptr, &placement), true);
    // Passing on the bytes instead of the handle puts the result through the check in `SetData`;
    // `converted` then deletes its own metafile.
    SetData(converted.GetBits());
}

void VEmfData::LoadFromFile(VFile& file) {
    const std::unique_ptr<VEmfData> parsed = ParseEmfFile(file);
    // `parsed` would delete the metafile on leaving, so the handle has to be detached from it
    // first.
    SetHandle(parsed ? parsed->DetachHandle() : nullptr, true);
}

void VEmfData::SaveAsHex(VStream& stream) const {
    WriteHex(stream, GetBits());
}

void VEmfData::SaveAsWmfHex(VStream& stream) const {
    if (!metafile_) return;
    const MemoryDC reference;
    ::SetStretchBltMode(reference.Get(), COLORONCOLOR);
    // The first call only asks for the size, and 0 means that the metafile can't be converted.
    std::vector<uint8_t> bits(::GetWinMetaFileBits(metafile_, 0, nullptr, MM_ANISOTROPIC, reference.Get()));
    if (bits.empty()) return;
    ::GetWinMetaFileBits(metafile_, static_cast<UINT>(bits.size()), bits.data(), MM_ANISOTROPIC,
                         reference.Get());
    WriteHex(stream, bits);
}

}  // namespace oldpack
