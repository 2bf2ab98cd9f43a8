#include "core/memory/shared_memory.h"

#include <algorithm>
#include <array>
#include <type_traits>

#include "core/byte_order.h"
#include "core/is_one_of.h"
#include "core/memory/memory_manager.h"

namespace oldpack {
namespace {

constexpr wchar_t kNameListKey[] = L"SOFTWARE\\Orbis\\SharedMemory 6.7";
constexpr wchar_t kMutexSuffix[] = L"_mx";
constexpr DWORD kMutexWaitMilliseconds = 5000;
constexpr uint32_t kDataAlignment = 8;

struct KeyCloser {
    void operator()(HKEY key) const { ::RegCloseKey(key); }
};

/// Nothing when the user lacks that access.
std::unique_ptr<std::remove_pointer_t<HKEY>, KeyCloser> OpenNameList(REGSAM access) {
    HKEY key = nullptr;
    ::RegCreateKeyExW(HKEY_LOCAL_MACHINE, kNameListKey, 0, nullptr, 0, access, nullptr, &key, nullptr);
    return {key, {}};
}

void ListName(const std::wstring& name) {
    constexpr wchar_t kEmpty[] = L"";
    if (const auto key = OpenNameList(KEY_SET_VALUE)) {
        ::RegSetValueExW(key.get(), name.c_str(), 0, REG_SZ, reinterpret_cast<const BYTE*>(kEmpty),
                         sizeof kEmpty);
    }
}

void UnlistName(const std::wstring& name) {
    if (const auto key = OpenNameList(KEY_SET_VALUE)) ::RegDeleteValueW(key.get(), name.c_str());
}

size_t SizeOfView(const void* view) {
    MEMORY_BASIC_INFORMATION region;
    return ::VirtualQuery(view, &region, sizeof region) ? region.RegionSize : 0;
}

}  // namespace

/// The start of every segment; the data follow.
struct VSharedMemory::Header {
    int32_t size;
    Mode mode;
};

VSharedMemory::VSharedMemory(std::wstring_view name, int32_t size, Mode mode)
    : name_(name.substr(0, kLongestName)) {
    Create(size, mode);
}

VSharedMemory::VSharedMemory(std::wstring_view name, VHandle contents, Mode mode)
    : name_(name.substr(0, kLongestName)) {
    if (!contents) return;
    const VHandleLock lock(contents);
    Create(static_cast<int32_t>(lock.Size()), mode);
    Write(lock.Bytes(), 0);
}

VSharedMemory::VSharedMemory(std::wstring_view name)
    : name_(name.substr(0, kLongestName)),
      mapping_(::OpenFileMappingW(FILE_MAP_ALL_ACCESS, FALSE, name_.c_str())) {
    if (!mapping_) {
        if (IsOneOf<DWORD>(::GetLastError(), {ERROR_FILE_NOT_FOUND, ERROR_PATH_NOT_FOUND})) UnlistName(name_);
        return;
    }
    if (Map(FILE_MAP_ALL_ACCESS) && view_->mode == Mode::kReadOnly) Map(FILE_MAP_READ);
    Attach();
}

VSharedMemory::~VSharedMemory() {
    if (is_creator_) UnlistName(name_);
}

void VSharedMemory::Create(int32_t size, Mode mode) {
    static_assert(sizeof(Header) == 8);
    if (size < 0) return;
    const DWORD mapping_size = (sizeof(Header) + size + kDataAlignment - 1) / kDataAlignment * kDataAlignment;
    const HANDLE mapping =
        ::CreateFileMappingW(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, mapping_size, name_.c_str());
    const bool taken = ::GetLastError() == ERROR_ALREADY_EXISTS;
    mapping_.reset(mapping);
    if (!taken && Map(FILE_MAP_ALL_ACCESS)) *view_ = {size, mode};
    is_creator_ = Attach();
    if (!is_creator_) return;
    Flush();
    ListName(name_);
}

bool VSharedMemory::Map(DWORD access) {
    view_.reset();
    if (mapping_) view_.reset(static_cast<Header*>(::MapViewOfFile(mapping_.get(), access, 0, 0, 0)));
    return view_ != nullptr;
}

bool VSharedMemory::Attach() {
    if (view_) mutex_.reset(::CreateMutexW(nullptr, FALSE, (name_ + kMutexSuffix).c_str()));
    const Header header = view_ ? *view_ : Header{};
    if (!mutex_ || header.size < 0 || sizeof header + header.size > SizeOfView(view_.get())) {
        view_.reset();
        mutex_.reset();
        mapping_.reset();
        return false;
    }
    mode_ = header.mode;
    data_ = {reinterpret_cast<uint8_t*>(view_.get() + 1), static_cast<size_t>(header.size)};
    return true;
}

std::vector<std::wstring> VSharedMemory::GetSegmentNames() {
    std::vector<std::wstring> names;
    const auto key = OpenNameList(KEY_QUERY_VALUE);
    for (DWORD index = 0; key; ++index) {
        std::array<wchar_t, 256> name;
        DWORD length = name.size();
        if (::RegEnumValueW(key.get(), index, name.data(), &length, nullptr, nullptr, nullptr, nullptr))
            break;
        names.emplace_back(name.data(), length);
    }
    return names;
}

bool VSharedMemory::Acquire() {
    return mutex_ && IsOneOf<DWORD>(::WaitForSingleObject(mutex_.get(), kMutexWaitMilliseconds),
                                    {WAIT_OBJECT_0, WAIT_ABANDONED});
}

void VSharedMemory::Release() {
    if (mutex_) ::ReleaseMutex(mutex_.get());
}

void VSharedMemory::Flush() {
    if (view_) ::FlushViewOfFile(view_.get(), 0);
}

std::span<uint8_t> VSharedMemory::Part(int64_t offset, size_t count) const {
    if (offset < 0 || offset >= GetSize()) return {};
    return data_.subspan(offset, std::min<size_t>(count, GetSize() - offset));
}

int32_t VSharedMemory::Write(std::span<const uint8_t> bytes, int32_t offset) {
    const std::span<uint8_t> part = Part(offset, bytes.size());
    if (part.empty() || !MayWrite() || !Acquire()) return 0;
    std::ranges::copy(bytes.first(part.size()), part.begin());
    ::FlushViewOfFile(part.data(), part.size());
    Release();
    return static_cast<int32_t>(part.size());
}

int32_t VSharedMemory::Read(std::span<uint8_t> bytes, int32_t offset) {
    const std::span<uint8_t> part = Part(offset, bytes.size());
    if (part.empty() || !Acquire()) return 0;
    std::ranges::copy(part, bytes.begin());
    Release();
    return static_cast<int32_t>(part.size());
}

int32_t VSharedMemory::AccessLong(int32_t value, int32_t offset, LongAccess access) {
    constexpr int64_t kSize = sizeof value;
    const std::span<uint8_t> part = Part((offset + kSize - 1) / kSize * kSize, kSize);
    if (offset < 0 || part.size() < sizeof value || !Acquire()) return 0;
    const auto former = LoadScalar<uint32_t>(part.data());
    if (access != LongAccess::kRead && MayWrite()) {
        StoreScalar<uint32_t>(part.data(),
                              (access == LongAccess::kAdd ? former : 0) + static_cast<uint32_t>(value));
        Flush();
    }
    Release();
    return static_cast<int32_t>(former);
}

}  // namespace oldpack
