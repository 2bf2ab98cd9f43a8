#pragma once

#include <memory>
#include <span>

#include "core/memory/memory_manager.h"
#include "graphics/geometry/point.h"
#include "graphics/pictures/image_kind.h"
#include "values/value.h"

namespace oldpack {

class VFile;

/// Recorded by a picture value when data of another kind can't be converted.
inline constexpr VError kErrorPictureConversion = 600;
/// Stored picture data that can't be a picture of its kind.
inline constexpr VError kErrorPictureDamaged = 601;

/// The byte order of the header of a PICT picture given as hexadecimal text.
enum class HexHeader : uint8_t { kNative, kBigEndian };

/// A picture as a value. Each form keeps it in one native representation.
///
/// Whatever replaces the data drops the old data first, so a failed replacement leaves none. An operation
/// that a form doesn't offer does nothing.
///
/// Stored as a 32-bit size and the bytes; with `kFormatWithKind`, after the value kind and the image kind.
class VImageData : public VValueSingle {
public:
    VImageData& operator=(const VImageData&) = delete;

    ValueKind GetKind() const final { return ValueKind::kPicture; }
    bool IsComparable() const final { return false; }
    int32_t CompareTo(const VValue&, CaseMode = CaseMode::kIgnore) const final { return kNotComparable; }

    VError LoadFromStream(VStream& stream, OSType format = 0) override;
    VError SaveToStream(VStream& stream, OSType format = 0) const override;

    virtual ImageKind GetImageKind() const = 0;
    virtual bool HasData() const = 0;
    /// In pixels; 0 by 0 without data.
    virtual VExtent GetSize() const { return {}; }
    int32_t GetWidth() const { return GetSize().width; }
    int32_t GetHeight() const { return GetSize().height; }
    /// The number of native bytes, where the form tells it; else 0.
    virtual uint32_t GetImageDataSize() const { return 0; }

    /// Copies native bytes.
    virtual void SetData(std::span<const uint8_t> /*bytes*/) {}
    virtual void SetFromImage(const VImageData& /*other*/) {}
    virtual void LoadFromFile(VFile& /*file*/) {}
    virtual void SaveAsHex(VStream& /*stream*/) const {}
    virtual void LoadFromHex(VStream& /*stream*/, char /*terminator*/, HexHeader /*header*/) {}

    /// The first and the latest error of the value's conversions. `kNoError` is not recorded.
    void SetError(VError error);
    VError GetFirstError() const { return first_error_; }
    VError GetLastError() const { return last_error_; }

protected:
    /// Reads a stored size and that many bytes. Nothing for the size 0, and on failure, which the stream
    /// then reports.
    static VOwnedHandle ReadStoredBytes(VStream& stream);
    VError WriteStoredBytes(VStream& stream, OSType format, std::span<const uint8_t> bytes) const;
    static void WriteHex(VStream& stream, std::span<const uint8_t> bytes);

private:
    VError first_error_ = kNoError;
    VError last_error_ = kNoError;
};

/// An empty value of that kind; null for the kinds that have no value class of their own making.
std::unique_ptr<VImageData> NewImageDataOfKind(ImageKind kind);

}  // namespace oldpack
