#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <utility>
#include <vector>

#include "core/byte_order.h"

namespace oldpack {

/// Builds the bytes that a VByteReader reads.
class VByteWriter {
public:
    explicit VByteWriter(ByteOrder order = ByteOrder::kBigEndian) : order_(order) {}

    [[nodiscard]] size_t Size() const { return bytes_.size(); }
    [[nodiscard]] std::span<const uint8_t> View() const { return bytes_; }
    /// Hands over what was written and starts afresh.
    [[nodiscard]] std::vector<uint8_t> Take() { return std::exchange(bytes_, {}); }

    template <Scalar T>
    void Write(T value) {
        Zeros(sizeof value);
        Patch(Size() - sizeof value, value);
    }
    void U8(uint8_t value) { bytes_.push_back(value); }
    void U16(uint16_t value) { Write(value); }
    void U32(uint32_t value) { Write(value); }
    void U64(uint64_t value) { Write(value); }
    void I8(int8_t value) { Write(value); }
    void I16(int16_t value) { Write(value); }
    void I32(int32_t value) { Write(value); }
    void I64(int64_t value) { Write(value); }
    void Real(double value) { Write(value); }

    void Bytes(std::span<const uint8_t> bytes) { bytes_.insert(bytes_.end(), bytes.begin(), bytes.end()); }
    void Chars(std::string_view text) { bytes_.insert(bytes_.end(), text.begin(), text.end()); }
    /// A length byte and the characters; a text is cut after 255 of them.
    void CountedString(std::string_view text) {
        text = text.substr(0, UINT8_MAX);
        U8(static_cast<uint8_t>(text.size()));
        Chars(text);
    }
    void Zeros(size_t count) { bytes_.resize(Size() + count); }
    /// Pads with zeros to the next multiple of `boundary`.
    void Align(size_t boundary) { Zeros((boundary - Size() % boundary) % boundary); }

    /// Overwrites a value written earlier, typically a length that was not yet known.
    template <Scalar T>
    void Patch(size_t position, T value) {
        StoreScalar(std::span(bytes_).subspan(position, sizeof value).data(), value, order_);
    }

private:
    std::vector<uint8_t> bytes_;
    ByteOrder order_;
};

}  // namespace oldpack
