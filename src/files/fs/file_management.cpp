// A file as a whole: creating, deleting, renaming and copying it, its dates and its shell links.

#include "files/fs/file.h"
#include "files/fs/file_kind_table.h"
#include "files/fs/file_stream.h"
#include "files/fs/folder.h"
#include "files/fs/mac_file_info.h"
#include "files/fs/path_text.h"
#include "files/fs/shell_link.h"
#include "files/fs/win32_support.h"
#include "files/resources/fork_format.h"

namespace oldpack {
namespace {

constexpr uint32_t kCopyBlockSize = 0x8000;
constexpr size_t kEmptyResourceFileSize = 288;

// Answers nothing when the attributes cannot be read, for instance for a missing file; ToDateTime
// turns that into an empty date.
std::optional<FILETIME> ReadStamp(const VFile& file, VFile::Stamp stamp) {
    WIN32_FILE_ATTRIBUTE_DATA data;
    if (!::GetFileAttributesExW(MakeWin32Path(file.GetSystemPath()).c_str(), GetFileExInfoStandard, &data))
        return {};
    switch (stamp) {
        case VFile::Stamp::kLastWrite: return data.ftLastWriteTime;
        case VFile::Stamp::kCreation: return data.ftCreationTime;
        default: return data.ftLastAccessTime;
    }
}

enum class TimeZone { kUniversal, kLocal };

VFile::DateTime ToDateTime(std::optional<FILETIME> stamp, TimeZone zone) {
    SYSTEMTIME universal;
    if (!stamp || !::FileTimeToSystemTime(&*stamp, &universal)) return {};
    SYSTEMTIME time = universal;
    // Without a time zone argument Windows uses the current one. Should the conversion fail, time
    // still holds the universal time copied above.
    if (zone == TimeZone::kLocal) ::SystemTimeToTzSpecificLocalTime(nullptr, &universal, &time);
    // The calendar fields follow the zone, while the last value is the raw stamp and stays
    // universal in both cases.
    return {time.wYear,
            time.wMonth,
            time.wDay,
            time.wHour,
            time.wMinute,
            time.wSecond,
            std::bit_cast<uint64_t>(*stamp)};
}

VError CopyBytes(VStream& source, VStream& destination) {
    std::vector<uint8_t> block(kCopyBlockSize);
    // The size is taken once, at the start. A source of 70000 bytes goes over in blocks of 32768,
    // 32768 and 4464; an empty one copies nothing and succeeds.
    for (uint32_t left = source.GetSize(); left > 0;) {
        const uint32_t count = std::min(left, kCopyBlockSize);
        if (const VError error = source.GetBlock(block.data(), count)) return error;
        if (const VError error = destination.PutBlock(block.data(), count)) return error;
        left -= count;
    }
    return kNoError;
}

/// Leaves the destination open and empty.
VError PrepareForCopy(VFile& destination, VFile::CopyTarget target) {
    if (target == VFile::CopyTarget::kNew) return destination.Create(VFile::IfExists::kFail);
    if (target == VFile::CopyTarget::kReplace) return destination.Create(VFile::IfExists::kReplace);
    // The remaining target keeps the existing file and empties it, instead of deleting and
    // recreating it as kReplace does.
    if (const VError error = destination.Open(VFile::Access::kWrite)) return error;
    const VError error = destination.SetSize(0);
    if (error != kNoError) destination.Close();
    return error;
}

}  // namespace

VError VFile::Create(IfExists if_exists) {
    if (IsOpen() || (Exists() && if_exists == IfExists::kFail)) return kErrorFileExists;
    if (Exists()) {
        ResetState();
        // Delete answers an error for a missing file, so Exists is asked again after ResetState.
        if (Exists() && Delete() != kNoError) return kErrorNotDeleted;
    }
    ResetState();
    // CREATE_NEW fails if another program has made the file since the check, so its contents are
    // not overwritten.
    if (const VError error = OpenHandle(Access::kReadWrite, CREATE_NEW)) return error;
    if (type_ != 0 && creator_ != 0 && gFileKinds.GetMacTypeForKind(type_) != 0 && HasNamedStreams(handle_)) {
        WriteMacFileInfo(GetSystemPath(), type_, creator_);
    }
    return kNoError;
}

VError VFile::CreateResourceFile(IfExists if_exists, bool keep_open) {
    if (const VError error = Create(if_exists)) return error;
    std::vector<uint8_t> fork = *fork_format::EncodeFile({});
    // The file gets 288 bytes whatever length the encoder yields; resize fills up a shorter fork
    // with zeros.
    fork.resize(kEmptyResourceFileSize);
    const VError error = Write(fork.data(), fork.size());
    if (error == kNoError) return keep_open ? kNoError : Close();
    // Delete refuses an open file, so Close comes first. The caller learns the write error, not
    // one from the cleanup.
    Close();
    Delete();
    return error;
}

VError VFile::Delete() {
    if (IsOpen()) return kErrorFileAlreadyOpen;
    if (!Exists()) return kErrorFileNotFound;
    ResetState();
    return ::DeleteFileW(MakeWin32Path(GetSystemPath()).c_str()) ? kNoError : ReportLastError();
}

VError VFile::Rename(std::wstring_view name) {
    if (IsOpen()) return kErrorFileAlreadyOpen;
    if (!Exists()) return kErrorFileNotFound;
    ResetState();
    if (!IsPlainFileName(name)) return kErrorBadFileName;
    const std::wstring old_path = GetSystemPath();
    const std::wstring new_path = WithTrailingSeparator(GetFolderPathFromPath(old_path)).append(name);
    // MoveFileW fails when the new name is taken, so no other file is overwritten. The object
    // takes the new path only after the move, and keeps the old one on failure.
    if (!::MoveFileW(MakeWin32Path(old_path).c_str(), MakeWin32Path(new_path).c_str()))
        return ReportLastError();
    // The object has to name the file that is now on the disk, whatever extension its kind has.
    extension_.emplace();
    SetPathText(new_path);
    return kNoError;
}

VError VFile::CopyData(VFile& destination, CopyTarget target) {
    if (!Exists()) return kErrorFileNotFound;
    // The source first: nothing is emptied for one that cannot be read, or that is the destination itself.
    VFileStream reader(*this);
    if (const VError error = reader.OpenReading()) return error;
    if (const VError error = PrepareForCopy(destination, target)) return error;

    VFileStream writer(destination);
    VError result = writer.OpenWriting();
    if (result == kNoError) result = CopyBytes(reader, writer);
    // The three closings run in this order even after a failure, and the first error wins. The
    // writer found the destination open and so leaves it open, which is why it is closed here
    // separately.
    for (VError error : {writer.CloseWriting(), reader.CloseReading(), destination.Close()}) {
        if (result == kNoError) result = error;
    }
    return result;
}

VError VFile::CopyTo(std::wstring_view path, CopyTarget target) {
    VFile destination(path, type_, creator_);
    return CopyData(destination, target);
}

VError VFile::CopyFrom(VFile& source, IfExists if_exists) {
    return source.CopyData(*this, if_exists == IfExists::kReplace ? CopyTarget::kReplace : CopyTarget::kNew);
}

VFile::DateTime VFile::GetCreationDate() const {
    return ToDateTime(ReadStamp(*this, Stamp::kCreation), TimeZone::kLocal);
}

VFile::DateTime VFile::GetModificationDate() const {
    return ToDateTime(ReadStamp(*this, Stamp::kLastWrite), TimeZone::kLocal);
}

// The fields are in universal time, unlike those of the two dates above.
VFile::DateTime VFile::GetTimeStamp(Stamp stamp) const {
    return ToDateTime(ReadStamp(*this, stamp), TimeZone::kUniversal);
}

VError VFile::GetVolumeSpace(DiskSpace& space) {
    std::wstring root(kLongestPath, L'\0');
    ULARGE_INTEGER total, free;
    // The mount point is found first, so a folder on which another volume is mounted answers for
    // that volume. The free bytes are those of the volume, without regard to a user's quota.
    if (!::GetVolumePathNameW(MakeWin32Path(GetSystemPath()).c_str(), root.data(), kLongestPath) ||
        !::GetDiskFreeSpaceExW(root.c_str(), nullptr, &total, &free)) {
        return ReportLastError();
    }
    space = {free.QuadPart, total.QuadPart};
    return kNoError;
}

bool VFile::IsAlias() {
    return Exists() && IsShellLinkName(GetSystemPath());
}

std::unique_ptr<VPath> VFile::ResolveAlias() {
    if (!Exists()) return nullptr;
    // A file for which no link target is found stands for itself, so the caller gets a new object
    // for the same path.
    const VLinkTarget target = ResolveShellLink(GetSystemPath()).value_or(VLinkTarget{GetSystemPath()});
    if (target.is_folder) return std::make_unique<VFolder>(target.path);
    auto file = std::make_unique<VFile>(target.path);
    // A target file that is gone gives null, which VFileIterator takes as an item to skip.
    return file->Exists() ? std::move(file) : nullptr;
}

VError VFile::MakeAlias(const VFile& target) {
    if (Exists()) return kErrorFileExists;
    ResetState();
    return CreateShellLink(GetSystemPath(), target.GetSystemPath()) ? kNoError : kErrorSystemFailure;
}

}  // namespace oldpack
