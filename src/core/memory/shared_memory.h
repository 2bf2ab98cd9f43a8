#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/kernel_handle.h"
#include "core/memory/handle.h"

namespace oldpack {

/// A named block of memory that several processes map at once, and read and write under a named mutex.
///
/// An object that failed to create or open its segment is detached, and answers 0 to everything. So does an
/// access at an offset outside the data, and one that waits for the mutex for five seconds in vain.
class VSharedMemory {
public:
    enum class Mode : uint32_t {
        kWritable = 0,
        kReadOnly = 1,  ///< For all but the creator.
    };

    /// A longer name is cut.
    static constexpr size_t kLongestName = 251;

    /// Both constructors with a mode create a segment. They fail when the name is taken.
    VSharedMemory(std::wstring_view name, int32_t size, Mode mode);
    VSharedMemory(std::wstring_view name, VHandle contents, Mode mode);
    /// Opens a segment. A name whose segment is gone is taken off the list of names.
    explicit VSharedMemory(std::wstring_view name);
    ~VSharedMemory();

    /// The names of the machine's segments, as their creators have listed them in the registry.
    [[nodiscard]] static std::vector<std::wstring> GetSegmentNames();

    [[nodiscard]] bool IsAttached() const { return view_ != nullptr; }
    [[nodiscard]] int32_t GetSize() const { return static_cast<int32_t>(data_.size()); }
    [[nodiscard]] Mode GetMode() const { return mode_; }

    /// `Write` and `Read` answer the number of bytes moved, and stop at the end of the data.
    int32_t Write(std::span<const uint8_t> bytes, int32_t offset);
    int32_t Read(std::span<uint8_t> bytes, int32_t offset);

    /// `offset` is rounded up to a multiple of 4. Each operation on a long answers the value that was there
    /// before.
    int32_t GetLong(int32_t offset) { return AccessLong(0, offset, LongAccess::kRead); }
    int32_t SetLong(int32_t value, int32_t offset) { return AccessLong(value, offset, LongAccess::kSet); }
    int32_t AddLong(int32_t value, int32_t offset) { return AccessLong(value, offset, LongAccess::kAdd); }

    // For direct access.

    [[nodiscard]] void* GetDataPtr() const { return data_.data(); }
    /// Waits for the mutex; true when this process holds it, also after its last holder has ended without
    /// releasing it.
    [[nodiscard]] bool Acquire();
    void Release();
    void Flush();

private:
    enum class LongAccess { kRead, kSet, kAdd };

    struct Header;
    struct ViewUnmapper {
        void operator()(Header* view) const { ::UnmapViewOfFile(view); }
    };

    void Create(int32_t size, Mode mode);
    bool Map(DWORD access);
    /// Opens the mutex and checks the header against the view. Detaches on failure.
    bool Attach();
    [[nodiscard]] bool MayWrite() const { return is_creator_ || mode_ == Mode::kWritable; }
    /// What the data have of `count` bytes at `offset`.
    [[nodiscard]] std::span<uint8_t> Part(int64_t offset, size_t count) const;
    int32_t AccessLong(int32_t value, int32_t offset, LongAccess access);

    std::wstring name_;
    bool is_creator_ = false;
    VKernelHandle mapping_;
    VKernelHandle mutex_;
    std::unique_ptr<Header, ViewUnmapper> view_;
    // The mode that the header had on attaching. Other processes can write to the header.
    Mode mode_ = Mode::kWritable;
    std::span<uint8_t> data_;
};

}  // namespace oldpack
