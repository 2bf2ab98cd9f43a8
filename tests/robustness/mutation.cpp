#include "robustness/mutation.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "values/streams/handle_stream.h"

namespace {

constexpr size_t kCasesPerCut = 3;

// The last three are the upper halves of reals: the largest, infinity and its negative.
constexpr uint32_t kExtremes[] = {0,          1,          2,          3,          0x7F,
                                  0xFF,       0x100,      0x7FFF,     0x8000,     0xFFFF,
                                  0x10000,    0x00FFFFFF, 0x0FFFFFFF, 0x10000000, 0x40000000,
                                  0x7FFFFFFE, 0x7FFFFFFF, 0x80000000, 0x80000001, 0xFFFF8000,
                                  0xFFFFFFFE, 0xFFFFFFFF, 0x7FEFFFFF, 0x7FF00000, 0xFFF00000};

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

Bytes Mutate(const Sample& sound, Case& current) {
    Bytes bytes = sound.bytes;
    do {
        const size_t at = current.Below(bytes.size());
        switch (current.Below(6)) {
            case 0: CopyRun(bytes, at, current); break;
            case 1: PlantNumber(bytes, at, sizeof(int16_t), current, sound.order); break;
            case 2:
            case 3: PlantNumber(bytes, at, sizeof(int32_t), current, sound.order); break;
            default: FlipBits(bytes, at, current);
        }
    } while (current.OneIn(2));
    return bytes;
}

Corpus::Corpus(std::vector<Sample> samples) : samples_(std::move(samples)) {
    for (const Sample& sample : samples_) total_size_ += sample.bytes.size();
    EXPECT_LE(total_size_ * kCasesPerCut, kCasesForAllCuts) << "The samples are too large.";
}

Corpus::Damaged Corpus::Damage(Case& current) const {
    // A prime above any total size: its multiples reach every place, and spread a short batch over them.
    constexpr size_t kStride = 104729;
    const size_t turn = current.Number() / kCasesPerCut;
    if (current.Number() % kCasesPerCut == 0 && turn < total_size_)
        return Cut(turn * kStride % total_size_, current);

    const size_t index = current.Below(samples_.size());
    current.Note(samples_[index].name);
    return {index, Mutate(samples_[index], current)};
}

// The place counts through all the samples.
Corpus::Damaged Corpus::Cut(size_t place, Case& current) const {
    size_t index = 0;
    while (place >= samples_[index].bytes.size()) place -= samples_[index++].bytes.size();
    const Sample& sample = samples_[index];
    current.Note(sample.name + ", cut to " + std::to_string(place));
    return {index, {sample.bytes.begin(), sample.bytes.begin() + place}};
}

Bytes Written(const std::function<void(VStream&)>& write, ByteOrder order) {
    VOwnedHandle handle;
    VHandleStream stream(handle);
    stream.SetByteOrders(order, ByteOrder::kNative);
    stream.OpenWriting();
    write(stream);
    stream.CloseWriting();
    const VHandleLock lock(handle.Get());
    return {lock.Bytes().begin(), lock.Bytes().end()};
}
