#include "files/fs/file_replacement.h"

#include <random>
#include <utility>

#include "abi/win32.h"
#include "files/fs/file.h"
#include "files/fs/file_stream.h"
#include "files/fs/path_text.h"

namespace oldpack {
namespace {

bool IsPresent(const std::wstring& path) {
    return ::GetFileAttributesW(path.c_str()) != INVALID_FILE_ATTRIBUTES;
}

bool Move(const std::wstring& from, const std::wstring& to) {
    return ::MoveFileExW(from.c_str(), to.c_str(), MOVEFILE_REPLACE_EXISTING | MOVEFILE_WRITE_THROUGH);
}

/// Whether it succeeds or not, the old file may have become `backup`.
bool Replace(const std::wstring& from, const std::wstring& to, const std::wstring& backup) {
    // ReplaceFileW keeps the target's access list and creation date, where the volume can do that.
    if (::ReplaceFileW(to.c_str(), from.c_str(), backup.c_str(), REPLACEFILE_IGNORE_MERGE_ERRORS, nullptr,
                       nullptr))
        return true;
    const DWORD error = ::GetLastError();
    return error != ERROR_ACCESS_DENIED && error != ERROR_SHARING_VIOLATION && Move(from, to);
}

/// An administrator may be able to open such a file for writing.
bool IsMarkedReadOnly(const VFile& file) {
    const DWORD attributes =
        ::GetFileAttributesW(MakeWin32Path(MakeAbsolutePath(file.GetSystemPath())).c_str());
    return attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_READONLY) != 0;
}

/// Swapping names could get round the protection of a file that is read-only or in use.
bool IsProtected(const VFile& file) {
    VFile probe(file);
    return IsMarkedReadOnly(file) || probe.Open(VFile::Access::kWrite) != kNoError;
}

std::wstring FreePathBeside(std::wstring_view path) {
    // On another computer, a process of that number may be saving into the same folder.
    const std::wstring stem = WithTrailingSeparator(GetFolderPathFromPath(path)) + L"~" +
                              std::to_wstring(::GetCurrentProcessId()) + L"-" +
                              std::to_wstring(std::random_device()()) + L"-";
    for (int number = 1;; ++number) {
        VFile candidate(stem + std::to_wstring(number) + L".tmp");
        if (candidate.GetState() == VPath::State::kMissing) return candidate.GetSystemPath();
    }
}

/// A new file beside the target, which is deleted again unless it takes the target's place.
class Sibling {
public:
    explicit Sibling(const VFile& target)
        : target_path_(MakeAbsolutePath(target.GetSystemPath())),
          file_(FreePathBeside(target_path_), target.GetType(), target.GetCreator(), VFile::Extension::kKeep),
          win32_path_(MakeWin32Path(file_.GetSystemPath())) {}
    ~Sibling() {
        file_.Close();
        // The path is ready, as memory that has run out may be why the file has to go.
        if (discard_) ::DeleteFileW(win32_path_.c_str());
    }

    VFile& File() { return file_; }

    VError Create() {
        const VError error = file_.Create(VFile::IfExists::kFail);
        discard_ = error == kNoError;
        return error;
    }

    VError TakeTargetsPlace(bool target_exists) {
        const std::wstring& from = win32_path_;
        const std::wstring to = MakeWin32Path(target_path_);
        if (!target_exists) {
            discard_ = !Move(from, to);
            return discard_ ? kErrorSystemFailure : kNoError;
        }

        const std::wstring backup = MakeWin32Path(FreePathBeside(target_path_));
        if (Replace(from, to, backup)) {
            discard_ = false;
            ::DeleteFileW(backup.c_str());
            return kNoError;
        }
        if (!IsPresent(to)) Move(backup, to);
        // If the old file is not back in its place even now, the new one may be the only whole document, and
        // stays.
        discard_ = IsPresent(to);
        return kErrorNotDeleted;
    }

private:
    std::wstring target_path_;
    VFile file_;
    std::wstring win32_path_;
    bool discard_ = false;
};

VError Fill(VFile& file, const std::function<VError(VStream&)>& write) {
    VFileStream stream(file);
    if (const VError error = stream.OpenWriting()) return error;
    stream.Fail(write(stream));
    if (const VError error = stream.CloseWriting()) return error;
    return file.Close();
}

}  // namespace

VEmptiedFile::VEmptiedFile(std::wstring_view path) : path_(MakeAbsolutePath(path)) {}

VEmptiedFile::~VEmptiedFile() {
    if (discard_) ::DeleteFileW(MakeWin32Path(path_).c_str());
    if (!old_file_.empty()) Move(old_file_, MakeWin32Path(path_));
}

VError VEmptiedFile::Create() {
    VFile file(path_);
    if (path_.empty() || file.ExistsAsOtherKind()) return kErrorSystemFailure;
    if (file.Exists()) {
        const std::wstring aside = MakeWin32Path(FreePathBeside(path_));
        if (IsProtected(file) || !Move(MakeWin32Path(path_), aside)) return kErrorNotDeleted;
        old_file_ = aside;
        file.ResetState();
    }
    if (const VError error = file.Create(VFile::IfExists::kFail)) return error;
    discard_ = true;
    return file.Close();
}

void VEmptiedFile::Keep() {
    discard_ = false;
    if (!old_file_.empty()) ::DeleteFileW(std::exchange(old_file_, {}).c_str());
}

VError ReplaceFileContents(VFile& target, const std::function<VError(VStream&)>& write) {
    if (target.IsOpen()) return kErrorFileAlreadyOpen;
    target.ResetState();
    const bool exists = target.Exists();
    if (target.ExistsAsOtherKind() || MakeAbsolutePath(target.GetSystemPath()).empty())
        return kErrorSystemFailure;
    if (exists && IsProtected(target)) return kErrorNotDeleted;

    Sibling sibling(target);
    if (const VError error = sibling.Create()) return error;
    if (const VError error = Fill(sibling.File(), write)) return error;
    target.ResetState();
    return sibling.TakeTargetsPlace(exists);
}

}  // namespace oldpack
