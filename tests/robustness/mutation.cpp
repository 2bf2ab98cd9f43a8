#include "robustness/mutation.h"

#include <algorithm>

#include "values/streams/handle_stream.h"

namespace {

constexpr uint32_t kExtremes[] = {0,          1,          2,          0x7F,       0xFF,       0x100,
                                  0x7FFF,     0x8000,     0xFFFF,     0x10000,    0x00FFFFFF, 0x0FFFFFFF,
                                  0x10000000, 0x40000000, 0x7FFFFFFE, 0x7FFFFFFF, 0x80000000, 0x80000001,
                                  0xFFFF8000, 0xFFFFFFFE, 0xFFFFFFFF};

void PlantNumber(Bytes& bytes, size_t at, size_t width, Case& current, ByteOrder order) {
    const uint32_t number = current.OneOf(kExtremes);
    current.Note(std::to_string(width) + " bytes at " + std::to_string(at) + " = " + std::to_string(number));
    for (size_t place = 0; place < width && at + place < bytes.size(); ++place) {
        const size_t significance = order == ByteOrder::kBigEndian ? width - 1 - place : place;
        bytes[at + place] = static_cast<uint8_t>(number >> 8 * significance);
    }
}

void FlipBits(Bytes& bytes, size_t at, Case& current) {
    bytes[at] ^= current.OneIn(2) ? 1 << current.Below(8) : current.Below(256);
    current.Note("byte " + std::to_string(at) + " = " + std::to_string(bytes[at]));
}

void CopyRun(Bytes& bytes, size_t at, Case& current) {
    constexpr size_t kLongestRun = 24;
    const size_t from = current.Below(bytes.size());
    const size_t length = std::min(1 + current.Below(kLongestRun), bytes.size() - std::max(at, from));
    current.Note(std::to_string(length) + " bytes from " + std::to_string(from) + " to " +
                 std::to_string(at));
    std::memmove(&bytes[at], &bytes[from], length);
}

}  // namespace

Bytes Mutate(const Bytes& sound, Case& current, ByteOrder order) {
    // A prime, so that a short batch is spread over the whole length.
    constexpr size_t kStride = 104729;
    if (current.Number() % 4 == 0) {
        const size_t length = current.Number() / 4 * kStride % sound.size();
        current.Note("cut to " + std::to_string(length) + " of " + std::to_string(sound.size()));
        return {sound.begin(), sound.begin() + length};
    }
    Bytes bytes = sound;
    do {
        const size_t at = current.Below(bytes.size());
        switch (current.Below(6)) {
            case 0: CopyRun(bytes, at, current); break;
            case 1: PlantNumber(bytes, at, sizeof(int16_t), current, order); break;
            case 2:
            case 3: PlantNumber(bytes, at, sizeof(int32_t), current, order); break;
            default: FlipBits(bytes, at, current);
        }
    } while (current.OneIn(2));
    return bytes;
}

Bytes Written(const std::function<void(VStream&)>& write) {
    VOwnedHandle handle;
    VHandleStream stream(handle);
    stream.OpenWriting();
    write(stream);
    stream.CloseWriting();
    const VHandleLock lock(handle.Get());
    return {lock.Bytes().begin(), lock.Bytes().end()};
}
