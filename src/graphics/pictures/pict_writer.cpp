/*
 * Writes a top-down DIB as a version 2 PICT: header, clip, one pixel opcode with its pixel map and
 * rows, then the end opcode. The depth picks the opcode: up to 8 bits keep their colour table,
 * while deeper pixels go out as words or as separate colour planes. The header is swapped to its
 * in-memory form last, once the picture is complete.
 */
#include "graphics/pictures/pict_writer.h"

#include <algorithm>

#include "abi/mac_layer/pack_bits.h"
#include "abi/pict_format.h"
#include "core/byte_writer.h"
#include "graphics/pictures/pict_bytes.h"

namespace oldpack {
namespace {

constexpr int32_t kHeaderVersion = -1;
constexpr uint16_t kRectRegionSize = 10;
constexpr uint32_t kDirectBaseAddress = 0xFF;
constexpr int16_t kSourceCopy = 0;
constexpr int kComponents = 3;
constexpr uint16_t kByteToWord = 0x0101;

class PictWriter {
public:
    // A top-down DIB stores its height as a negative number, so negating it gives the count of
    // rows: -480 becomes 480. A negative `shown` side counts as zero.
    PictWriter(const DibInfo& info, const uint8_t* pixels, VExtent shown)
        : info_(info),
          pixels_(pixels),
          size_{info.header.biWidth, -info.header.biHeight},
          shown_{std::max(shown.width, 0), std::max(shown.height, 0)},
          depth_(info.header.biBitCount),
          stride_(DibRowBytes(size_.width, depth_)) {}

    std::vector<uint8_t> Write() {
        // Rectangles hold 16-bit edges, and the row length shares its word with `kPixMapFlag`, so
        // larger values can't be stored.
        if (size_.width > INT16_MAX || size_.height > INT16_MAX || RowBytes() >= kPixMapFlag) return {};
        WriteHeader();
        switch (depth_) {
            case 1: break;
            case 2:
            case 4:
            case 8: WriteIndexed(); break;
            case 16: WriteHighColor(); break;
            case 24:
            case 32: WriteTrueColor(); break;
            default: return {};
        }
        // Packed rows can end at an odd offset, while version 2 opcodes start at even ones.
        out_.Align(2);
        out_.Write(PictOpcode::kEndOfPicture);
        std::vector<uint8_t> picture = out_.Take();
        SwapPictHeader(picture);
        return picture;
    }

private:
    // The row length that the pixel map declares, which need not be what is stored. Ten pixels of
    // 24 bits have a stride of 32 and fill 30 bytes of planes, but declare 40.
    size_t RowBytes() const {
        if (depth_ <= DibInfo::kDeepestIndexed) return stride_;
        return size_.width * (depth_ == 16 ? sizeof(uint16_t) : sizeof(uint32_t));
    }

    const uint8_t* Row(int32_t y) const { return pixels_ + y * stride_; }

    void WriteRect(VExtent size) {
        for (const int32_t edge : {0, 0, size.height, size.width}) out_.I16(static_cast<int16_t>(edge));
    }

    void WriteHeader() {
        out_.U16(0);
        WriteRect(shown_);
        out_.Write(PictOpcode::kVersion);
        out_.U16(kPictVersion2);
        out_.Write(PictOpcode::kHeader);
        for (const int32_t value : {kHeaderVersion, 0, 0, shown_.width << 16, shown_.height << 16, 0})
            out_.I32(value);
        out_.Write(PictOpcode::kClip);
        out_.U16(kRectRegionSize);
        WriteRect(shown_);
    }

    void WritePixMap(PictPacking packing, int16_t pixel_size, int16_t components, int16_t component_size) {
        out_.U16(static_cast<uint16_t>(RowBytes() | kPixMapFlag));
        WriteRect(size_);
        out_.I16(0);  // version
        out_.Write(packing);
        out_.I32(0);  // packed size
        out_.I32(kFixed72Dpi);
        out_.I32(kFixed72Dpi);
        out_.I16(components == 1 ? 0 : kDirectPixelType);
        for (const int16_t value : {pixel_size, components, component_size}) out_.I16(value);
        out_.Zeros(3 * sizeof(uint32_t));  // plane bytes, colour table, reserved
    }

    void WriteColorTable() {
        out_.Zeros(sizeof(uint32_t) + sizeof(uint16_t));  // seed, flags
        // The table stores its last index, not its count: 256 colours give 255.
        out_.U16(static_cast<uint16_t>(info_.header.biClrUsed - 1));
        for (uint16_t index = 0; index < info_.header.biClrUsed; ++index) {
            const RGBQUAD color = info_.colors[index];
            out_.U16(index);
            // The multiplication repeats the byte in both halves of the word, so 0x12 becomes
            // 0x1212 and 0xFF becomes 0xFFFF.
            for (const uint8_t part : {color.rgbRed, color.rgbGreen, color.rgbBlue})
                out_.U16(part * kByteToWord);
        }
    }

    // Source and destination are the same rectangle, so the bitmap is cropped to its top left and
    // not scaled.
    void WritePlacement() {
        WriteRect(shown_);
        WriteRect(shown_);
        out_.I16(kSourceCopy);
    }

    void WritePackedRow(std::span<const uint8_t> row) {
        packed_.resize(mac::PackedSizeLimit(row.size()));
        const size_t length = mac::PackBits(row.data(), row.size(), packed_.data());
        // The width of the length field follows the declared row length, not `row.size()`: for
        // colour planes these are four and three bytes a pixel.
        if (HasWordRowLengths(RowBytes())) {
            out_.U16(static_cast<uint16_t>(length));
        } else {
            out_.U8(static_cast<uint8_t>(length));
        }
        out_.Bytes({packed_.data(), length});
    }

    void WriteIndexed() {
        out_.Write(PictOpcode::kPackBitsRect);
        WritePixMap(PictPacking::kDefault, depth_, 1, depth_);
        WriteColorTable();
        WritePlacement();
        for (int32_t y = 0; y < size_.height; ++y) {
            const std::span row(Row(y), stride_);
            if (stride_ < kPictShortestPackedRow) {
                out_.Bytes(row);
            } else {
                WritePackedRow(row);
            }
        }
    }

    void BeginDirect(PictPacking packing, int16_t pixel_size, int16_t component_size) {
        out_.Write(PictOpcode::kDirectBitsRect);
        out_.U32(kDirectBaseAddress);
        WritePixMap(packing, pixel_size, kComponents, component_size);
        WritePlacement();
    }

    void WriteHighColor() {
        BeginDirect(PictPacking::kUnpacked, 16, 5);
        // Goes by width and not by stride, which leaves out the padding: three pixels take 6 bytes
        // of an 8-byte row.
        for (int32_t y = 0; y < size_.height; ++y) {
            for (int32_t x = 0; x < size_.width; ++x)
                out_.U16(LoadScalar<uint16_t>(Row(y) + x * sizeof(uint16_t)));
        }
    }

    void WriteTrueColor() {
        BeginDirect(PictPacking::kComponentPlanes, 32, 8);
        std::vector<uint8_t> planes(kComponents * size_.width);
        for (int32_t y = 0; y < size_.height; ++y) {
            for (int32_t x = 0; x < size_.width; ++x) {
                const uint8_t* blue_green_red = Row(y) + x * (depth_ / 8);
                for (int plane = 0; plane < kComponents; ++plane) {
                    // The DIB has blue first and the planes start with red, hence the reversed
                    // index. In a row of 4 pixels, the blue of pixel 1 goes to 2 * 4 + 1 = 9.
                    planes[plane * size_.width + x] = blue_green_red[kComponents - 1 - plane];
                }
            }
            WritePackedRow(planes);
        }
    }

    const DibInfo& info_;
    const uint8_t* pixels_;
    VExtent size_;
    VExtent shown_;
    int16_t depth_;
    // Computed from `size_` and `depth_`, so it must be declared after them.
    size_t stride_;
    VByteWriter out_;
    std::vector<uint8_t> packed_;
};

}  // namespace

std::vector<uint8_t> WritePict(const DibInfo& info, const uint8_t* pixels, VExtent shown) {
    return PictWriter(info, pixels, shown).Write();
}

}  // namespace oldpack
