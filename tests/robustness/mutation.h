#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "core/byte_order.h"
#include "core/framework.h"
#include "robustness/cases.h"

namespace oldpack {
class VStream;
}

using Bytes = std::vector<uint8_t>;

/// Sound data of some kind.
struct Sample {
    std::string name;
    Bytes bytes;
    /// The byte order of the sample's numbers.
    ByteOrder order = ByteOrder::kNative;
};

/// A copy with flipped bytes, extreme numbers or moved runs.
[[nodiscard]] Bytes Mutate(const Sample& sound, Case& current);

/// The samples for one reader, from which every case gets damaged data.
class Corpus {
public:
    /// The number of cases, counted from 0, that hold every truncation of every sample.
    static constexpr size_t kCasesForAllCuts = 100'000;

    struct Damaged {
        size_t sample;  ///< The index of the one that it was made of.
        Bytes bytes;
    };

    explicit Corpus(std::vector<Sample> samples);

    [[nodiscard]] const std::vector<Sample>& Samples() const { return samples_; }
    /// Every third case cuts a sample short, until each has been cut at each length; the others mutate one.
    [[nodiscard]] Damaged Damage(Case& current) const;

private:
    [[nodiscard]] Damaged Cut(size_t place, Case& current) const;

    std::vector<Sample> samples_;
    size_t total_size_ = 0;
};

/// What `write` puts into an open stream.
[[nodiscard]] Bytes Written(const std::function<void(VStream&)>& write, ByteOrder order = ByteOrder::kNative);
