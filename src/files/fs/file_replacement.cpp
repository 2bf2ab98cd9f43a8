#include "files/fs/file_replacement.h"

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

std::wstring FreePathBeside(std::wstring_view path) {
    const std::wstring stem = WithTrailingSeparator(GetFolderPathFromPath(path)) + L"~" +
                              std::to_wstring(::GetCurrentProcessId()) + L"-";
    for (int number = 1;; ++number) {
        VFile candidate(stem + std::to_wstring(number) + L".tmp");
        if (candidate.GetState() == VPath::State::kMissing) return candidate.GetSystemPath();
    }
}

VError Fill(VFile& file, const std::function<VError(VStream&)>& write) {
    VFileStream stream(file);
    if (const VError error = stream.OpenWriting()) return error;
    stream.Fail(write(stream));
    if (const VError error = stream.CloseWriting()) return error;
    return file.Close();
}

}  // namespace

VFileReplacement::VFileReplacement(const VFile& target)
    : target_path_(MakeAbsolutePath(target.GetSystemPath())),
      file_(std::make_unique<VFile>(target_path_.empty() ? L"" : FreePathBeside(target_path_),
                                    target.GetType(), target.GetCreator(), VFile::Extension::kKeep)) {}

VFileReplacement::~VFileReplacement() {
    file_->Close();
    if (discard_) file_->Delete();
}

VError VFileReplacement::Create() {
    VFile target(target_path_);
    if (target_path_.empty() || target.ExistsAsOtherKind()) return kErrorSystemFailure;
    // Swapping names could get round the protection of a file that is read-only or in use.
    replaces_ = target.Exists();
    if (replaces_ && (IsMarkedReadOnly(target) || target.Open(VFile::Access::kWrite) != kNoError))
        return kErrorNotDeleted;
    const VError error = file_->Create(VFile::IfExists::kFail);
    discard_ = error == kNoError;
    return error;
}

VError VFileReplacement::TakeTargetsPlace() {
    const std::wstring from = MakeWin32Path(file_->GetSystemPath());
    const std::wstring to = MakeWin32Path(target_path_);
    if (!replaces_) {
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
    // Should the old file be out of its place even now, nothing that holds the document is deleted.
    discard_ = IsPresent(to);
    return kErrorNotDeleted;
}

VError ReplaceFileContents(VFile& target, const std::function<VError(VStream&)>& write) {
    if (target.IsOpen()) return kErrorFileAlreadyOpen;
    target.ResetState();
    VFileReplacement replacement(target);
    if (const VError error = replacement.Create()) return error;
    if (const VError error = Fill(replacement.File(), write)) return error;
    target.ResetState();
    return replacement.TakeTargetsPlace();
}

}  // namespace oldpack
