/*
 * Reads a resource file into memory as a list of entries and writes it back whole. An entry's
 * `data` holds the bytes as stored, and its handle the native copy that callers work on. Fetch
 * goes from data to handle and Store goes back, with the swap procedure, if one is set, run on the
 * copy just made. Update stores the changed entries, encodes the list and replaces the file.
 */
#include "maclayer/resource_file.h"

#include <filesystem>
#include <fstream>

#include "abi/win32.h"
#include "maclayer/character_tables.h"

namespace mac {
namespace {

namespace fork_format = oldpack::fork_format;

constexpr uint8_t kToStored = 0;
constexpr uint8_t kToNative = 1;
/// More than the format's offsets can reach.
constexpr uintmax_t kMaxFileSize = 4 * fork_format::kDataAreaLimit;

// No value means the file could not be read. An empty file gives an empty vector and is left to
// the decoder.
std::optional<std::vector<uint8_t>> ReadWholeFile(const std::filesystem::path& path) {
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(path, error);
    if (error || size > kMaxFileSize) return std::nullopt;
    std::vector<uint8_t> bytes(size);
    std::ifstream file(path, std::ios::binary);
    if (!file.read(reinterpret_cast<char*>(bytes.data()), std::ssize(bytes))) return std::nullopt;
    return bytes;
}

bool WriteWholeFile(const std::filesystem::path& path, std::span<const uint8_t> bytes) {
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), std::ssize(bytes));
    // Closing flushes the buffer, so a full disk may show up just here; the state is tested
    // afterwards.
    file.close();
    return file.good();
}

bool ReplaceWholeFile(const std::wstring& path, std::span<const uint8_t> bytes) {
    // The sibling is in the same folder and so on the same volume, which ReplaceFileW needs. The
    // process number keeps two processes from writing to one sibling.
    const std::wstring sibling = path + L"~" + std::to_wstring(::GetCurrentProcessId());
    const bool replaced = WriteWholeFile(sibling, bytes) &&
                          ::ReplaceFileW(path.c_str(), sibling.c_str(), nullptr, 0, nullptr, nullptr);
    if (!replaced) ::DeleteFileW(sibling.c_str());
    return replaced;
}

}  // namespace

int16_t ResourceFile::Create(const std::wstring& path) {
    // Tested first, because opening the file for output would truncate an existing one.
    if (::GetFileAttributesW(path.c_str()) != INVALID_FILE_ATTRIBUTES) return kResFileExists;
    return WriteWholeFile(path, *fork_format::EncodeFile({})) ? kResNoError : kResIOError;
}

std::unique_ptr<ResourceFile> ResourceFile::Open(const std::wstring& path, ResAccess access, int16_t& error) {
    const DWORD attributes = ::GetFileAttributesW(path.c_str());
    const std::optional<std::vector<uint8_t>> bytes = ReadWholeFile(path);
    auto resources = bytes ? fork_format::DecodeFile(*bytes) : std::nullopt;
    if (!resources) {
        // Bytes that were read but not decoded mean damage. kResIOError covers the rest, such as a
        // folder or a file over kMaxFileSize.
        error = bytes                                   ? kResMapDamaged
                : attributes == INVALID_FILE_ATTRIBUTES ? kResFileMissing
                                                        : kResIOError;
        return nullptr;
    }
    auto file = std::make_unique<ResourceFile>();
    if (access != ResAccess::kReadOnly && !(attributes & FILE_ATTRIBUTE_READONLY)) {
        // Made absolute, so that a later change of the current directory does not send Update
        // elsewhere.
        file->path_ = std::filesystem::absolute(path);
    }
    for (fork_format::Resource& resource : *resources) file->entries_.push_back({std::move(resource), {}});
    error = kResNoError;
    return file;
}

std::unique_ptr<ResourceFile> ResourceFile::OpenSystemResources() {
    auto file = std::make_unique<ResourceFile>();
    for (const CharacterTable& table : MakeCharacterTables()) {
        const auto* bytes = reinterpret_cast<const uint8_t*>(table.words.data());
        const size_t size = std::span(table.words).size_bytes();
        file->entries_.push_back({{{table.type, table.id, {}}, {bytes, bytes + size}}, {}});
    }
    return file;
}

int16_t ResourceFile::Fetch(Entry& entry, bool load) {
    if (!entry.handle) {
        entry.handle.reset(NewHandle(0));
        if (!entry.handle) return kResMemoryFull;
        UnloadHandle(entry.handle.get());
    }
    // Data already in the handle are left alone, since they may hold the caller's edits.
    if (!load || *entry.handle != nullptr) return kResNoError;
    if (!SetHandleSize(entry.handle.get(), entry.data.size())) return kResMemoryFull;
    const HandleLock lock(entry.handle.get());
    std::ranges::copy(entry.data, lock.Data());
    if (swap_) swap_(kToNative, entry.type, lock.Size(), lock.Data());
    return kResNoError;
}

void ResourceFile::Store(Entry& entry) {
    // The order matters: an entry that was never looked up has a null handle, and its clear
    // `changed` ends the test before the handle is dereferenced.
    if (!std::exchange(entry.changed, false) || *entry.handle == nullptr) return;
    const HandleLock lock(entry.handle.get());
    entry.data.assign(lock.Bytes().begin(), lock.Bytes().end());
    // Swaps the copy in `data`; the handle stays native for its holder.
    if (swap_) swap_(kToStored, entry.type, entry.data.size(), entry.data.data());
    modified_ = true;
}

void ResourceFile::Add(Handle data, OSType type, int16_t id, std::string name) {
    // `data` starts empty and `changed` set, so the next Update takes the bytes from the handle.
    entries_.push_back({{{type, id, std::move(name)}, {}}, OwnedHandle(data), true});
    modified_ = true;
}

void ResourceFile::Remove(const Entry& entry) {
    // Compared by address, so a twin with the same type and ID stays. The entry's handle is freed
    // with it.
    entries_.remove_if([&](const Entry& other) { return &other == &entry; });
    modified_ = true;
}

int16_t ResourceFile::Update() {
    // Store can set `modified_`, so it runs before the test. The flag survives a failed write, and
    // the next Update tries again.
    for (Entry& entry : entries_) Store(entry);
    if (!modified_) return kResNoError;
    const auto bytes =
        fork_format::EncodeFile(std::vector<fork_format::Resource>(entries_.begin(), entries_.end()));
    if (!bytes || !ReplaceWholeFile(path_, *bytes)) return kResIOError;
    modified_ = false;
    return kResNoError;
}

}  // namespace mac
