#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "values/value.h"

namespace oldpack {

/// A block of bytes that only the host interprets. It converts to nothing and cannot be streamed.
class VBlob final : public VValueSingle {
public:
    VBlob() = default;
    explicit VBlob(std::span<const uint8_t> bytes) : bytes_(bytes.begin(), bytes.end()) {}

    [[nodiscard]] uint32_t GetSize() const { return static_cast<uint32_t>(bytes_.size()); }
    /// Valid for as long as the blob lives.
    [[nodiscard]] std::span<uint8_t> GetData() { return bytes_; }
    [[nodiscard]] std::span<const uint8_t> GetData() const { return bytes_; }

    std::unique_ptr<VValue> Clone() const override { return std::make_unique<VBlob>(GetData()); }
    ValueKind GetKind() const override { return ValueKind::kBlob; }
    bool IsComparable() const override { return false; }
    int32_t CompareTo(const VValue&, CaseMode = CaseMode::kIgnore) const override { return kNotComparable; }

private:
    std::vector<uint8_t> bytes_;
};

}  // namespace oldpack
