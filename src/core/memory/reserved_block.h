#pragma once

#include <cstddef>
#include <cstdint>

namespace oldpack {

/// A large block that changes its size where it is: it owns the addresses for the largest size from the
/// start, and has memory only behind those in use.
class VReservedBlock {
public:
    explicit VReservedBlock(size_t largest_size);
    VReservedBlock(const VReservedBlock&) = delete;
    VReservedBlock& operator=(const VReservedBlock&) = delete;
    ~VReservedBlock();

    [[nodiscard]] uint8_t* Data() const { return data_; }
    /// False, with nothing changed, when the system has not the addresses or the memory.
    [[nodiscard]] bool SetSize(size_t size);

private:
    uint8_t* data_;
    size_t reserved_;
    size_t committed_ = 0;
};

}  // namespace oldpack
