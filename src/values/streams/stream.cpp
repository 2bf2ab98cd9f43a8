#include "values/streams/stream.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "core/byte_writer.h"
#include "core/extended_real.h"
#include "core/hex_digits.h"

namespace oldpack {

VError VStream::Fail(VError error) {
    if (Ok()) error_ = error;
    return error_;
}

uint32_t VStream::GetRemaining() {
    if (!Ok()) return 0;
    const uint32_t size = GetSize();
    return size - std::min(GetPosition(), size);
}

bool VStream::Require(int64_t count, uint32_t element_size) {
    if (count < 0 || (element_size != 0 && count > GetRemaining() / element_size)) Fail(kErrorEndOfStream);
    return Ok();
}

void VStream::SetByteOrders(ByteOrder first, std::optional<ByteOrder> second) {
    orders_ = {first, second.value_or(orders_.second)};
}

/// Whether a typed transfer may go ahead.
bool VStream::Admits(uint64_t byte_count) {
    if (Ok() && size_guard_ && size_guard_->Refuses(byte_count)) error_ = kErrorStreamRefused;
    return Ok();
}

template <class T>
VError VStream::PutScalar(T value) {
    if (NeedsSwap()) value = ByteSwapped(value);
    return PutBlock(&value, sizeof value);
}

template <class T>
T VStream::GetScalar() {
    T value{};
    if (GetBlock(&value, sizeof value) != kNoError) return T{};
    return NeedsSwap() ? ByteSwapped(value) : value;
}

VError VStream::PutByte(uint8_t value) {
    return PutScalar(value);
}

VError VStream::PutWord(int16_t value) {
    return PutScalar(value);
}

VError VStream::PutLong(int32_t value) {
    return PutScalar(value);
}

VError VStream::PutLong8(int64_t value) {
    return PutScalar(value);
}

VError VStream::PutReal(double value) {
    if (orders_.second == ByteOrder::kBigEndianExtended) return PutBlock(DoubleToExtended80(value));
    return PutScalar(value);
}

uint8_t VStream::GetByte() {
    return GetScalar<uint8_t>();
}

int16_t VStream::GetWord() {
    return GetScalar<int16_t>();
}

int32_t VStream::GetLong() {
    return GetScalar<int32_t>();
}

int64_t VStream::GetLong8() {
    return GetScalar<int64_t>();
}

double VStream::GetReal() {
    if (orders_.first != ByteOrder::kBigEndianExtended) return GetScalar<double>();
    VExtended80 extended;
    return GetBlock(extended.data(), sizeof extended) == kNoError ? Extended80ToDouble(extended) : 0.0;
}

VError VStream::GetLong8(int64_t& value) {
    if (Ok()) value = GetLong8();
    return error_;
}

VError VStream::GetReal(double& value) {
    if (Ok()) value = GetReal();
    return error_;
}

VError VStream::PutBlock(const void* bytes, uint32_t count) {
    if (Admits(count)) error_ = PutData(bytes, count);
    return error_;
}

VError VStream::PutBlock(std::span<const uint8_t> bytes) {
    if (!std::in_range<uint32_t>(bytes.size())) return Fail(kErrorStreamCannotGrow);
    return PutBlock(bytes.data(), static_cast<uint32_t>(bytes.size()));
}

VError VStream::GetBlock(void* bytes, uint32_t count, uint32_t* delivered) {
    if (delivered) *delivered = 0;
    if (!Admits(count)) return error_;
    error_ = GetData(bytes, count);
    if (delivered && (Ok() || error_ == kErrorEndOfStream)) *delivered = count;
    return error_;
}

VError VStream::PutArray(const void* elements, uint32_t count, uint32_t width) {
    if (count > UINT32_MAX / width) return Fail(kErrorStreamCannotGrow);
    if (!Ok() || !NeedsSwap()) return PutBlock(elements, count * width);
    const auto* bytes = static_cast<const uint8_t*>(elements);
    std::vector<uint8_t> swapped(bytes, bytes + count * width);
    SwapArray(swapped.data(), count, width);
    return PutBlock(swapped);
}

VError VStream::GetArray(void* elements, uint32_t count, uint32_t width, uint32_t* delivered) {
    if (count > UINT32_MAX / width) Fail(kErrorEndOfStream);
    uint32_t byte_count = 0;
    GetBlock(elements, count * width, &byte_count);
    if (NeedsSwap()) SwapArray(elements, byte_count / width, width);
    if (delivered) *delivered = byte_count / width;
    return error_;
}

VError VStream::PutWords(const void* words, uint32_t count) {
    return PutArray(words, count, sizeof(int16_t));
}

VError VStream::PutLongs(const void* longs, uint32_t count) {
    return PutArray(longs, count, sizeof(int32_t));
}

VError VStream::PutReals(const double* reals, uint32_t count) {
    if (orders_.second != ByteOrder::kBigEndianExtended) return PutArray(reals, count, sizeof(double));
    for (const double real : std::span(reals, count)) PutReal(real);
    return error_;
}

VError VStream::GetWords(void* words, uint32_t count, uint32_t* delivered) {
    return GetArray(words, count, sizeof(int16_t), delivered);
}

VError VStream::GetLongs(void* longs, uint32_t count, uint32_t* delivered) {
    return GetArray(longs, count, sizeof(int32_t), delivered);
}

VError VStream::GetReals(double* reals, uint32_t count, uint32_t* delivered) {
    if (orders_.first != ByteOrder::kBigEndianExtended)
        return GetArray(reals, count, sizeof(double), delivered);
    uint32_t done = 0;
    while (done < count && GetReal(reals[done]) == kNoError) ++done;
    if (delivered) *delivered = done;
    return error_;
}

VError VStream::PutHandle(VHandle handle) {
    const VHandleLock lock(handle);
    if (!Admits(uint64_t{lock.Size()} + sizeof(int32_t))) return error_;
    PutLong(static_cast<int32_t>(lock.Size()));
    return PutBlock(lock.Bytes());
}

VOwnedHandle VStream::GetHandle() {
    const uint32_t size = GetUnsignedLong();
    if (!Admits(uint64_t{size} + sizeof size) || !Require(size)) return {};
    VOwnedHandle handle(gMemoryMgr->NewHandle(size));
    if (!handle) Fail(kErrorNoMemory);
    if (GetBlock(VHandleLock(handle).Data(), size) != kNoError) return {};
    return handle;
}

uint32_t VStream::GetHandles(std::span<VOwnedHandle> handles) {
    uint32_t count = 0;
    for (; count < handles.size(); ++count) {
        VOwnedHandle handle = GetHandle();
        if (!handle) break;
        handles[count] = std::move(handle);
    }
    return count;
}

VError VStream::PutCString(std::string_view text) {
    if (Ok()) error_ = PutData(text.data(), static_cast<uint32_t>(text.size()));
    return error_;
}

VError VStream::PutChar(wchar_t character) {
    if (char_sizes_.first != char_sizes_.second) return error_;
    return char_sizes_.first == sizeof(wchar_t) ? PutScalar(character)
                                                : PutByte(static_cast<uint8_t>(character));
}

wchar_t VStream::GetChar() {
    if (char_sizes_.first != char_sizes_.second) return 0;
    return char_sizes_.first == sizeof(wchar_t) ? GetScalar<wchar_t>() : static_cast<wchar_t>(GetByte());
}

VError VStream::PutHex(const void* bytes, uint32_t count) {
    VByteWriter digits;
    for (const uint8_t byte : std::span(static_cast<const uint8_t*>(bytes), count)) {
        digits.U8(kHexDigits[byte >> 4]);
        digits.U8(kHexDigits[byte & 0xF]);
    }
    return PutBlock(digits.View());
}

VOwnedHandle VStream::GetHex(char terminator) {
    const auto next_character = [this] {
        char character = 0;
        do {
            character = static_cast<char>(GetByte());
        } while (character == '\r' || character == '\n');
        return character;
    };

    VByteWriter bytes;
    for (char high = next_character(); Ok() && high != terminator; high = next_character()) {
        const char low = next_character();
        if (Ok()) bytes.U8(static_cast<uint8_t>(HexDigitValue(high) * 16 + HexDigitValue(low)));
    }
    VOwnedHandle handle = VOwnedHandle::FromBytes(bytes.View());
    if (!handle) Fail(kErrorNoMemory);
    return handle;
}

VError VStream::PutObject(const VObject& object) {
    return Ok() ? object.SaveToStream(*this) : error_;
}

VError VStream::GetObject(VObject& object) {
    return Ok() ? object.LoadFromStream(*this) : error_;
}

}  // namespace oldpack
