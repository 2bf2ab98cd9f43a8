#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

#include "core/byte_order.h"

namespace oldpack {

/// Reads bytes that came from outside the program, and never reads beyond them.
///
/// The first read or move that does not fit marks the reader as failed; from then on every read answers zero
/// or nothing. So a parser reads a whole record and then asks Ok() once:
///
///     VByteReader reader(bytes);
///     const uint16_t count = reader.U16();
///     if (!reader.Require(count, kEntrySize)) return std::nullopt;
///
/// The reader does not own the bytes; the views it answers point into them.
class VByteReader {
public:
    explicit VByteReader(std::span<const uint8_t> bytes, ByteOrder order = ByteOrder::kBigEndian)
        : bytes_(bytes), order_(order) {}
    VByteReader(const void* bytes, size_t size, ByteOrder order = ByteOrder::kBigEndian)
        : VByteReader({static_cast<const uint8_t*>(bytes), size}, order) {}

    [[nodiscard]] bool Ok() const { return ok_; }
    /// For a parser that finds the content itself to be wrong.
    void Fail() { ok_ = false; }

    [[nodiscard]] ByteOrder Order() const { return order_; }
    void SetOrder(ByteOrder order) { order_ = order; }

    [[nodiscard]] size_t Size() const { return bytes_.size(); }
    [[nodiscard]] size_t Position() const { return position_; }
    /// 0 once the reader has failed, so that a loop over the rest ends.
    [[nodiscard]] size_t Remaining() const { return ok_ ? bytes_.size() - position_ : 0; }
    [[nodiscard]] bool AtEnd() const { return Remaining() == 0; }

    /// Fails unless `count` elements of `element_size` bytes remain. Ask before allocating for a count that
    /// was read. A negative count, once converted, is too large like any other.
    bool Require(size_t count, size_t element_size = 1) {
        if (element_size != 0 && count > Remaining() / element_size) Fail();
        return ok_;
    }

    bool Seek(size_t position) {
        if (position > bytes_.size()) Fail();
        if (ok_) position_ = position;
        return ok_;
    }
    bool Skip(size_t count) { return Require(count) && Seek(position_ + count); }
    /// Skips to the next position that is a multiple of `boundary`.
    bool Align(size_t boundary) { return Skip((boundary - position_ % boundary) % boundary); }

    template <Scalar T>
    T Read() {
        static_assert(!std::is_same_v<T, bool>, "not every byte is a bool: compare U8() with 0");
        const std::span<const uint8_t> bytes = Bytes(sizeof(T));
        return bytes.empty() ? T{} : LoadScalar<T>(bytes.data(), order_);
    }
    uint8_t U8() { return Read<uint8_t>(); }
    uint16_t U16() { return Read<uint16_t>(); }
    uint32_t U32() { return Read<uint32_t>(); }
    uint64_t U64() { return Read<uint64_t>(); }
    int8_t I8() { return Read<int8_t>(); }
    int16_t I16() { return Read<int16_t>(); }
    int32_t I32() { return Read<int32_t>(); }
    int64_t I64() { return Read<int64_t>(); }
    double Real() { return Read<double>(); }

    /// The next `count` bytes: all of them or none.
    std::span<const uint8_t> Bytes(size_t count) {
        return Skip(count) ? bytes_.subspan(position_ - count, count) : std::span<const uint8_t>();
    }
    std::span<const uint8_t> Rest() { return Bytes(Remaining()); }
    std::string_view Chars(size_t count) {
        const std::span<const uint8_t> bytes = Bytes(count);
        return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
    }
    /// A length byte and that many characters.
    std::string_view CountedString() { return Chars(U8()); }

    /// A reader confined to the next `count` bytes, which this one skips. Both fail when they are not there.
    VByteReader Section(size_t count) {
        VByteReader section(Bytes(count), order_);
        section.ok_ = ok_;
        return section;
    }
    /// A reader confined to `count` bytes at `position`; a failed one when they are not there.
    [[nodiscard]] VByteReader SectionAt(size_t position, size_t count) const {
        VByteReader copy = *this;
        copy.Seek(position);
        return copy.Section(count);
    }

private:
    std::span<const uint8_t> bytes_;
    size_t position_ = 0;
    ByteOrder order_;
    bool ok_ = true;
};

}  // namespace oldpack
