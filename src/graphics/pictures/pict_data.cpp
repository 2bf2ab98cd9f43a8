/*
 * Holds a PICT picture in a memory handle and converts other forms into it. New data, whether
 * loaded, copied, imported or rendered, pass through `SetHandle`, which releases the old picture
 * and its cached metafile before it takes the new handle. Big-endian input is swapped on its way
 * in and output is made from a swapped copy, so the handle itself keeps its header in the
 * machine's order.
 */
#include "graphics/pictures/pict_data.h"

#include <utility>
#include <vector>

#include "abi/pict_format.h"
#include "core/memory/handle_bytes.h"
#include "graphics/painter/offscreen_painter.h"
#include "graphics/pictures/emf_data.h"
#include "graphics/pictures/image_parser.h"
#include "graphics/pictures/pict_bytes.h"
#include "graphics/pictures/pict_trailer.h"
#include "graphics/pictures/picture.h"
#include "graphics/pictures/quicktime_glue.h"
#include "values/streams/stream.h"

namespace oldpack {
namespace {

/// A metafile of a few bytes may claim any size.
constexpr int64_t kMostRenderedPixels = 4096 * 4096;

/// The metafile drawn on white, as a picture of pixels. Empty when that fails.
std::vector<uint8_t> RenderAsPict(const VEmfData& metafile) {
    const VPicture picture(std::make_unique<VEmfData>(metafile.GetHandle(), false));
    // A PICT has 16-bit sizes: a larger bitmap would be drawn, at great cost, only to be refused.
    if (picture.Width() > INT16_MAX || picture.Height() > INT16_MAX) return {};
    // 8192 by 2048 is exactly the limit of 16777216 pixels and passes; 8192 by 2049 doesn't.
    if (int64_t{picture.Width()} * picture.Height() > kMostRenderedPixels) return {};
    VOffscreenPainter painter(picture.Width(), picture.Height());
    painter.EraseRect(picture.Bounds());
    painter.DrawPicture(picture);
    const std::unique_ptr<VPictData> rendered = painter.GetPICTData();
    if (!rendered) return {};
    std::vector<uint8_t> bytes = CopyOfBytes(rendered->GetHandle());
    bytes.resize(bytes.size() + kPictTrailerSize);
    // The header's first word holds the low 16 bits of the picture's length, so it is written
    // after the trailer's zero bytes are added: 70000 bytes give 4464.
    StoreScalar(bytes.data(), static_cast<uint16_t>(bytes.size()));
    return bytes;
}

}  // namespace

VPictData::VPictData() = default;

VPictData::VPictData(std::span<const uint8_t> bytes) {
    VPictData::SetData(bytes);
}

VPictData::VPictData(VOwnedHandle handle) {
    SetHandle(handle.Detach(), true);
}

VPictData::VPictData(const VImageData& other) {
    VPictData::SetFromImage(other);
}

VPictData::VPictData(VFile& file) {
    VPictData::LoadFromFile(file);
}

// Goes through `SetFromImage`, so the copy gets a handle of its own; the recorded errors and the
// cached metafile stay behind.
VPictData::VPictData(const VPictData& other) : VPictData(static_cast<const VImageData&>(other)) {}

VPictData::~VPictData() {
    ReleaseData();
}

std::unique_ptr<VValue> VPictData::Clone() const {
    return std::make_unique<VPictData>(*this);
}

VError VPictData::LoadFromStream(VStream& stream, OSType) {
    VOwnedHandle bytes = ReadStoredBytes(stream);
    // Worked out before the move empties `bytes`. Six stored bytes are damage, but a stored size
    // of 0 gives a null handle and is simply a value without data.
    const bool damaged = bytes && bytes.Size() < kPictHeaderSize;
    AdoptBigEndian(damaged ? VOwnedHandle() : std::move(bytes));
    return damaged ? kErrorPictureDamaged : stream.GetError();
}

VError VPictData::SaveToStream(VStream& stream, OSType format) const {
    return WriteStoredBytes(stream, format, GetBigEndianBytes());
}

std::vector<uint8_t> VPictData::GetBigEndianBytes() const {
    std::vector<uint8_t> bytes = CopyOfBytes(handle_);
    SwapPictHeader(bytes);
    return bytes;
}

void VPictData::AdoptBigEndian(VOwnedHandle handle) {
    SwapPictHeader(VHandleLock(handle).Bytes());
    SetHandle(handle.Detach(), true);
}

VExtent VPictData::GetSize() const {
    return GetPictSize(VHandleLock(handle_).Bytes(), ByteOrder::kNative);
}

VHandle VPictData::DetachHandle() {
    owns_handle_ = false;
    cached_metafile_.reset();
    return std::exchange(handle_, nullptr);
}

void VPictData::ReleaseData() {
    // `DetachHandle` clears the flag, so it is read first; otherwise an owned handle would never
    // be disposed of.
    const bool owned = owns_handle_;
    if (const VHandle handle = DetachHandle(); handle && owned) gMemoryMgr->DisposeHandle(handle);
}

void VPictData::SetHandle(VHandle handle, bool owns) {
    // When the value is given the handle it already holds, `ReleaseData` must not dispose of it,
    // since it is stored again just below.
    if (handle == handle_) owns_handle_ = false;
    ReleaseData();
    handle_ = handle;
    owns_handle_ = owns;
    // A handle of 9 bytes is dropped again, and disposed of only if `owns` was set.
    if (handle && gMemoryMgr->GetHandleSize(handle) < kPictHeaderSize) ReleaseData();
}

void VPictData::SetData(std::span<const uint8_t> bytes) {
    SetHandle(VOwnedHandle::FromBytes(bytes).Detach(), true);
}

void VPictData::SetFromImage(const VImageData& other) {
    if (other.HasData() && other.GetImageKind() == ImageKind::kPict) {
        SetHandle(gMemoryMgr->DuplicateHandle(static_cast<const VPictData&>(other).handle_), true);
    } else if (other.HasData() && other.GetImageKind() == ImageKind::kEmf) {
        SetData(RenderAsPict(static_cast<const VEmfData&>(other)));
    } else {
        ReleaseData();
    }
}

void VPictData::SetFromTypedData(std::span<const uint8_t> bytes, ImageKind kind) {
    const OSType type = ImageTypeFromPictureKind(kind);
    VError error = kNoError;
    // A kind without a media type, such as `kPcx`, skips the conversion. The null result then
    // clears the old picture and records `kErrorPictureConversion`.
    const mac::OwnedHandle converted =
        type ? QTFromMediaHandle(QTConvertPicture(bytes, type, error)) : nullptr;
    SetData(mac::HandleLock(converted.get()).Bytes());
    SetError(converted ? error : kErrorPictureConversion);
}

void VPictData::LoadFromFile(VFile& file) {
    VError error = kNoError;
    const mac::OwnedHandle imported = QTImportFile(file, error);
    SetError(error);
    if (imported) return SetData(mac::HandleLock(imported.get()).Bytes());

    const std::unique_ptr<VPictData> parsed = ParsePictFile(file);
    // Detached because `parsed` would otherwise dispose of the handle at the end of this method.
    SetHandle(parsed ? parsed->DetachHandle() : nullptr, true);
}

void VPictData::SaveAsHex(VStream& stream) const {
    WriteHex(stream, GetBigEndianBytes());
}

void VPictData::LoadFromHex(VStream& stream, char terminator, HexHeader header) {
    VOwnedHandle bytes = stream.GetHex(terminator);
    // Bytes read before a failure are discarded, so that either branch leaves the value empty
    // rather than with part of a picture.
    if (!stream.Ok()) bytes.Reset();
    if (header == HexHeader::kBigEndian) {
        AdoptBigEndian(std::move(bytes));
    } else {
        SetHandle(bytes.Detach(), true);
    }
}

const VEmfData& VPictData::GetCachedMetafile() const {
    // The reference holds only until the data change, because `DetachHandle` destroys the
    // metafile.
    if (!cached_metafile_) cached_metafile_ = std::make_unique<VEmfData>(*this);
    return *cached_metafile_;
}

bool VPictData::ContainsQuickTime() const {
    return PictContainsQuickTime(VHandleLock(handle_).Bytes());
}

bool VPictData::HasMarkerComment() const {
    return PictHasMarkerComment(VHandleLock(handle_).Bytes());
}

mac::OwnedHandle VPictData::CopyToLayerHandle() const {
    const VHandleLock lock(handle_);
    return mac::OwnedHandle(handle_ ? mac::NewHandleFromData(lock.Data(), lock.Size()) : nullptr);
}

}  // namespace oldpack
