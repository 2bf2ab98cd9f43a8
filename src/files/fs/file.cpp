// A file's name and kind, and its use while open. file_management.cpp treats it as a whole.

#include "files/fs/file.h"

#include "abi/win32.h"
#include "files/fs/file_kind_table.h"
#include "files/fs/file_stream.h"
#include "files/fs/path_text.h"

namespace oldpack {
namespace {

struct AccessMode {
    DWORD rights;
    DWORD sharing;
    VPath::State state;
};

AccessMode ModeOf(VFile::Access access) {
    using enum VPath::State;
    switch (access) {
        case VFile::Access::kRead: return {GENERIC_READ, FILE_SHARE_READ, kOpenForReading};
        case VFile::Access::kWrite: return {GENERIC_WRITE, FILE_SHARE_READ, kOpenForWriting};
        case VFile::Access::kReadWrite: return {GENERIC_READ | GENERIC_WRITE, FILE_SHARE_READ, kOpenForBoth};
        default: return {GENERIC_READ | GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_WRITE, kOpenShared};
    }
}

int32_t SizeOrFailure(DWORD high, DWORD low) {
    return high == 0 && low <= INT32_MAX ? static_cast<int32_t>(low) : -1;
}

bool IsKnownExtension(std::wstring_view path) {
    const VExtensionCode extension = GetNameExtension(path);
    return extension != 0 && gFileKinds.GetKindForExtension(extension) != 0;
}

}  // namespace

VFile::VFile(std::wstring_view path, OSType type, OSType creator, Extension extension)
    : VPath({}), type_(type), creator_(type == 0 ? 0 : creator), extension_rule_(extension) {
    SetPathText(path);
    if (type_ == 0) type_ = gFileKinds.GetKindForExtension(GetNameExtension(GetSystemPath()));
    // Where the kind supplies no extension, what is left of the name must not be cut again once the file is
    // found.
    if (GetExtension().empty()) extension_.emplace();
}

VFile::VFile(const VPath& folder, std::wstring_view name, OSType type, OSType creator, Extension extension)
    : VFile(std::wstring(folder.GetPathString()).append(name), type, creator, extension) {}

VFile::VFile(const VFile& other)
    : VPath(other),
      type_(other.type_),
      creator_(other.creator_),
      extension_rule_(other.extension_rule_),
      extension_(other.extension_) {
    if (IsOpen()) state_ = State::kExists;
}

VFile::~VFile() {
    if (handle_) ::CloseHandle(handle_);
}

void VFile::SetPathText(std::wstring_view path) {
    std::wstring_view extension = GetExtensionFromPath(path);
    if (extension_ || KeepsExtension()) {
        extension_ = extension == L"." ? std::wstring_view() : extension;
    } else if (extension != L"." && !IsKnownExtension(path)) {
        // "Report.2026-11" and "Report.2026-12" are two names.
        extension = {};
    }
    path_ = path.substr(0, path.size() - extension.size());
}

bool VFile::KeepsExtension() const {
    return extension_rule_ == Extension::kKeep || type_ == 0 || type_ == kAnyFileKind;
}

std::wstring VFile::GetExtension() const {
    if (extension_) return *extension_;
    const std::wstring extension = GetExtensionText(gFileKinds.GetExtensionForKind(type_));
    return extension.empty() ? extension : L'.' + extension;
}

std::wstring VFile::GetNameWithExtension() const {
    return GetName() + extension_.value_or(std::wstring());
}

bool VFile::IsTypeFlagged() const {
    return gFileKinds.GetKindFlag(type_);
}

VError VFile::ReportLastError() {
    const DWORD system_error = ::GetLastError();
    errors_.Push(DescribeSystemError(system_error, GetFullPath()));
    return errors_.GetError(errors_.GetCount())->error_code;
}

VError VFile::OpenHandle(Access access, uint32_t disposition) {
    const AccessMode mode = ModeOf(access);
    const std::wstring path = MakeWin32Path(GetSystemPath());
    const HANDLE handle = ::CreateFileW(path.c_str(), mode.rights, mode.sharing, nullptr, disposition,
                                        FILE_ATTRIBUTE_NORMAL | FILE_FLAG_RANDOM_ACCESS, nullptr);
    if (handle == INVALID_HANDLE_VALUE) return ReportLastError();
    handle_ = handle;
    state_ = mode.state;
    return kNoError;
}

VError VFile::Open(Access access) {
    if (IsOpen()) return kErrorFileAlreadyOpen;
    if (!Exists()) return kErrorFileNotFound;
    if (access != Access::kBest) return OpenHandle(access, OPEN_EXISTING);
    for (Access attempt : {Access::kShared, Access::kReadWrite, Access::kWrite, Access::kRead}) {
        if (OpenHandle(attempt, OPEN_EXISTING) == kNoError) return kNoError;
    }
    return kErrorNoAccess;
}

VError VFile::Close(bool report_not_open) {
    if (!IsOpen()) return report_not_open ? kErrorFileNotOpen : kNoError;
    const bool was_writing = IsOpenForWriting();
    const VError flush_error = was_writing ? Flush() : kNoError;
    state_ = State::kExists;
    if (!::CloseHandle(std::exchange(handle_, nullptr))) {
        ReportLastError();
        return kErrorCloseFailed;
    }
    if (flush_error != kNoError) return flush_error;
    return was_writing && companion_ && !companion_() ? kErrorFileNotConfirmed : kNoError;
}

VError VFile::Read(void* buffer, uint32_t& count) {
    const uint32_t wanted = std::exchange(count, 0);
    if (!IsOpen()) return kErrorFileNotOpen;
    if (stream_) {
        const int32_t position = GetPosition();
        if (const VError error = stream_->WriteBuffer()) return error;
        if (const VError error = SetPosition(position)) return error;
    }
    DWORD delivered = 0;
    if (!::ReadFile(handle_, buffer, wanted, &delivered, nullptr)) return ReportLastError();
    count = delivered;
    return delivered < wanted ? kErrorEndOfStream : kNoError;
}

VError VFile::ReadAt(void* buffer, uint32_t& count, uint32_t position) {
    const VError error = SetPosition(position);
    if (error == kNoError) return Read(buffer, count);
    count = 0;
    return error;
}

VError VFile::ReadBlockAt(void* buffer, uint32_t count, uint32_t position) {
    return ReadAt(buffer, count, position);
}

VError VFile::Write(const void* data, uint32_t count) {
    if (!IsOpenForWriting()) return kErrorNotOpenForWriting;
    DWORD written = 0;
    if (count > 0 && !::WriteFile(handle_, data, count, &written, nullptr)) return ReportLastError();
    return written < count ? kErrorDiskFull : kNoError;
}

VError VFile::WriteAt(const void* data, uint32_t count, uint32_t position) {
    if (!IsOpenForWriting()) return kErrorNotOpenForWriting;
    const VError error = SetPosition(position);
    return error != kNoError ? error : Write(data, count);
}

VError VFile::Flush() {
    if (!IsOpen()) return kErrorFileNotOpen;
    return ::FlushFileBuffers(handle_) ? kNoError : ReportLastError();
}

int32_t VFile::GetPosition() const {
    return IsOpen() ? static_cast<int32_t>(::SetFilePointer(handle_, 0, nullptr, FILE_CURRENT)) : -1;
}

VError VFile::Seek(int64_t distance, uint32_t origin) {
    if (!IsOpen()) return kErrorFileNotOpen;
    return ::SetFilePointerEx(handle_, {.QuadPart = distance}, nullptr, origin) ? kNoError
                                                                                : ReportLastError();
}

VError VFile::SetPosition(uint32_t position) {
    return Seek(static_cast<int32_t>(position), FILE_BEGIN);
}

VError VFile::MovePosition(int32_t delta) {
    return Seek(delta, FILE_CURRENT);
}

int32_t VFile::GetSize() {
    if (!Exists()) return -1;
    if (stream_) return static_cast<int32_t>(stream_->GetSize());
    if (IsOpen()) {
        DWORD high = 0;
        const DWORD low = ::GetFileSize(handle_, &high);
        return SizeOrFailure(high, low);
    }
    WIN32_FILE_ATTRIBUTE_DATA data;
    if (!::GetFileAttributesExW(MakeWin32Path(GetSystemPath()).c_str(), GetFileExInfoStandard, &data))
        return -1;
    return SizeOrFailure(data.nFileSizeHigh, data.nFileSizeLow);
}

VError VFile::SetSize(uint32_t size) {
    if (!IsOpenForWriting()) return kErrorNotOpenForWriting;
    const int32_t position = GetPosition();
    VError error = SetPosition(size);
    if (error == kNoError && !::SetEndOfFile(handle_)) error = ReportLastError();
    SetPosition(position);
    return error;
}

VError VFile::AttachStream(VFileStream* stream) {
    if (stream && stream_ && stream != stream_) return kErrorFileAlreadyOpen;
    stream_ = stream;
    return kNoError;
}

}  // namespace oldpack
