#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string_view>

#include "core/byte_order.h"
#include "core/file_error_stack.h"
#include "core/memory/memory_manager.h"
#include "core/object.h"

namespace oldpack {

class VValue;

/// Asked before each typed transfer of a stream.
class VStreamSizeGuard {
public:
    virtual ~VStreamSizeGuard() = default;
    [[nodiscard]] virtual bool Refuses(uint64_t byte_count) = 0;
};

/// A sequence of bytes with typed reads and writes in a chosen byte order.
///
/// A stream remembers its first error. From then on the typed operations move nothing: puts answer that
/// error, gets answer 0 or nothing. So callers check GetError() once, after a series of operations.
class VStream : public VObject {
public:
    static constexpr uint32_t kNoPosition = 0xFFFFFFFF;

    /// The two sides of a transfer. Values are swapped when exactly one of them is little-endian.
    struct ByteOrders {
        ByteOrder first = ByteOrder::kNative;
        ByteOrder second = ByteOrder::kNative;
    };

    /// The width of a character, 1 or 2, on the two sides of a transfer.
    struct CharSizes {
        int16_t first = 1;
        int16_t second = 1;
    };

    VStream(const VStream&) = delete;
    VStream& operator=(const VStream&) = delete;

    // What each kind of stream provides.

    virtual VError OpenReading() = 0;
    virtual VError OpenWriting() = 0;
    virtual VError CloseReading() = 0;
    /// With `set_size`, room that was reserved beyond the data is given back.
    virtual VError CloseWriting(bool set_size = true) = 0;

    virtual VError PutData(const void* bytes, uint32_t count) = 0;
    /// `count` is the number of bytes wanted, and becomes the number delivered.
    virtual VError GetData(void* bytes, uint32_t& count) = 0;

    [[nodiscard]] virtual uint32_t GetSize() = 0;
    virtual VError SetSize(uint32_t size) = 0;
    /// kNoPosition when the stream is closed or has an error that SetPosition would not clear.
    [[nodiscard]] virtual uint32_t GetPosition() = 0;
    /// Clears an error below kErrorStreamNotOpen, such as kErrorEndOfStream.
    virtual VError SetPosition(uint32_t position) = 0;
    virtual VError MovePosition(int32_t delta) = 0;

    /// 1 + the offset of the first match at or after the position, or 0. The value is compared as it lies in
    /// memory, at every byte offset. The position does not move.
    [[nodiscard]] virtual uint32_t FindByte(uint8_t value) = 0;
    [[nodiscard]] virtual uint32_t FindWord(uint16_t value) = 0;
    [[nodiscard]] virtual uint32_t FindLong(uint32_t value) = 0;

    // Errors and bounds.

    /// kErrorStreamNotOpen while the stream is closed.
    [[nodiscard]] VError GetError() const { return error_; }
    [[nodiscard]] bool Ok() const { return error_ == kNoError; }
    /// Stores `error` unless there is one already, and answers the stream's error.
    VError Fail(VError error);
    /// The system's reasons for the writes that failed. Only streams on files have any.
    [[nodiscard]] const VFileErrorStack& GetErrors() const { return errors_; }

    /// The bytes between the position and the end; 0 after an error.
    [[nodiscard]] virtual uint32_t GetRemaining();
    /// Whether `count` elements of at least `element_size` bytes can still be read. If not, or if the count
    /// is negative, the stream fails with kErrorEndOfStream. Ask before allocating or looping for a count
    /// that was read.
    [[nodiscard]] bool Require(int64_t count, uint32_t element_size = 1);

    // Settings.

    /// Without `second`, that side stays as it is: `SetByteOrders(ByteOrder::kBigEndian)` is the usual call.
    void SetByteOrders(ByteOrder first, std::optional<ByteOrder> second = std::nullopt);
    void SetByteOrders(ByteOrders orders) { orders_ = orders; }
    [[nodiscard]] ByteOrders GetByteOrders() const { return orders_; }
    [[nodiscard]] bool NeedsSwap() const {
        return (orders_.first == ByteOrder::kNative) != (orders_.second == ByteOrder::kNative);
    }

    void SetCharSizes(CharSizes sizes) { char_sizes_ = sizes; }
    [[nodiscard]] CharSizes GetCharSizes() const { return char_sizes_; }

    /// The guard is not owned; null for none. Its refusal is kErrorStreamRefused.
    void SetSizeGuard(VStreamSizeGuard* guard) { size_guard_ = guard; }

    // Numbers.

    VError PutByte(uint8_t value);
    VError PutWord(int16_t value);
    VError PutLong(int32_t value);
    VError PutLong8(int64_t value);
    VError PutReal(double value);

    uint8_t GetByte();
    int16_t GetWord();
    int32_t GetLong();
    int64_t GetLong8();
    double GetReal();
    uint16_t GetUnsignedWord() { return static_cast<uint16_t>(GetWord()); }
    uint32_t GetUnsignedLong() { return static_cast<uint32_t>(GetLong()); }

    /// The forms with a reference read into a variable of the right width, which is left alone when the
    /// stream already has an error.
    template <Scalar T>
    requires(sizeof(T) == 1) VError GetByte(T& value) {
        if (Ok()) value = static_cast<T>(GetByte());
        return error_;
    }
    template <Scalar T>
    requires(sizeof(T) == 2) VError GetWord(T& value) {
        if (Ok()) value = static_cast<T>(GetWord());
        return error_;
    }
    template <Scalar T>
    requires(sizeof(T) == 4) VError GetLong(T& value) {
        if (Ok()) value = static_cast<T>(GetLong());
        return error_;
    }
    VError GetLong8(int64_t& value);
    VError GetReal(double& value);

    // Arrays. `delivered` receives the number of whole elements that arrived.

    /// Words are any elements of 2 bytes, longs any of 4.
    VError PutWords(const void* words, uint32_t count);
    VError PutLongs(const void* longs, uint32_t count);
    VError PutReals(const double* reals, uint32_t count);
    VError GetWords(void* words, uint32_t count, uint32_t* delivered = nullptr);
    VError GetLongs(void* longs, uint32_t count, uint32_t* delivered = nullptr);
    VError GetReals(double* reals, uint32_t count, uint32_t* delivered = nullptr);

    /// Raw bytes, never swapped.
    VError PutBlock(const void* bytes, uint32_t count);
    VError PutBlock(std::span<const uint8_t> bytes);
    VError GetBlock(void* bytes, uint32_t count, uint32_t* delivered = nullptr);

    // Handles: a 32-bit size, then the bytes.

    VError PutHandle(VHandle handle);
    VOwnedHandle GetHandle();
    /// Fills `handles` until an error occurs and answers how many were read.
    uint32_t GetHandles(std::span<VOwnedHandle> handles);

    // Text.

    /// The characters alone, without length or terminator.
    VError PutCString(std::string_view text);
    /// One character of the stream's character size; nothing moves while the two sizes differ.
    VError PutChar(wchar_t character);
    wchar_t GetChar();
    /// Two upper-case hexadecimal digits for each byte.
    VError PutHex(const void* bytes, uint32_t count);
    /// Decodes pairs of digits up to `terminator`, skipping line ends. After an error: the bytes before it.
    VOwnedHandle GetHex(char terminator);

    // Objects and values.

    VError PutObject(const VObject& object);
    VError GetObject(VObject& object);
    /// With `with_kind`, the value can be read back by GetValue.
    VError PutValue(const VValue& value, bool with_kind = true);
    /// Null for a kind that cannot be read, of which only the kind is consumed, and when loading fails, which
    /// leaves the stream with an error.
    std::unique_ptr<VValue> GetValue();

protected:
    VStream() = default;

    /// Replaces the stream's error, and answers it.
    VError SetError(VError error) { return error_ = error; }
    /// Whether the stream has an error that only closing clears.
    [[nodiscard]] bool HasLastingError() const { return error_ >= kErrorStreamNotOpen; }
    void PushError(const VFileError& error) { errors_.Push(error); }

private:
    [[nodiscard]] bool Admits(uint64_t byte_count);
    template <class T>
    VError PutScalar(T value);
    template <class T>
    T GetScalar();
    VError PutArray(const void* elements, uint32_t count, uint32_t width);
    VError GetArray(void* elements, uint32_t count, uint32_t width, uint32_t* delivered);

    ByteOrders orders_;
    CharSizes char_sizes_;
    VError error_ = kErrorStreamNotOpen;
    VFileErrorStack errors_;
    VStreamSizeGuard* size_guard_ = nullptr;
};

/// Gives a stream another byte order for a scope.
class StByteOrder {
public:
    StByteOrder(VStream& stream, ByteOrder order) : stream_(stream), saved_(stream.GetByteOrders()) {
        stream.SetByteOrders(order, ByteOrder::kNative);
    }
    StByteOrder(const StByteOrder&) = delete;
    StByteOrder& operator=(const StByteOrder&) = delete;
    ~StByteOrder() { stream_.SetByteOrders(saved_); }

private:
    VStream& stream_;
    VStream::ByteOrders saved_;
};

}  // namespace oldpack
