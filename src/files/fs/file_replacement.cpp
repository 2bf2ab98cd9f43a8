#include "files/fs/file_replacement.h"

#include "abi/win32.h"
#include "files/fs/file.h"
#include "files/fs/file_stream.h"
#include "files/fs/path_text.h"

namespace oldpack {
namespace {

/// A new file beside the target, which is deleted again unless it takes the target's place.
class Sibling {
public:
    explicit Sibling(const VFile& target)
        : target_path_(MakeAbsolutePath(target.GetSystemPath())),
          file_(FreePathBeside(target_path_), target.GetType(), target.GetCreator(),
                VFile::Extension::kKeep) {}
    ~Sibling() {
        file_.Close();
        if (discard_) file_.Delete();
    }

    VFile& File() { return file_; }

    VError Create() {
        const VError error = file_.Create(VFile::IfExists::kFail);
        discard_ = error == kNoError;
        return error;
    }

    VError TakeTargetsPlace(bool target_exists) {
        const std::wstring from = MakeWin32Path(file_.GetSystemPath());
        const std::wstring to = MakeWin32Path(target_path_);
        // ReplaceFileW keeps the target's access list and creation date, where the volume can do that.
        discard_ =
            !(target_exists && ::ReplaceFileW(to.c_str(), from.c_str(), nullptr,
                                              REPLACEFILE_IGNORE_MERGE_ERRORS, nullptr, nullptr)) &&
            !::MoveFileExW(from.c_str(), to.c_str(), MOVEFILE_REPLACE_EXISTING | MOVEFILE_WRITE_THROUGH);
        if (!discard_) return kNoError;
        if (!target_exists) return kErrorSystemFailure;
        // Should the old file be gone by now, the new one is all that is left of the document.
        discard_ = ::GetFileAttributesW(to.c_str()) != INVALID_FILE_ATTRIBUTES;
        return kErrorNotDeleted;
    }

private:
    static std::wstring FreePathBeside(std::wstring_view path) {
        const std::wstring stem = WithTrailingSeparator(GetFolderPathFromPath(path)) + L"~" +
                                  std::to_wstring(::GetCurrentProcessId()) + L"-";
        for (int number = 1;; ++number) {
            VFile candidate(stem + std::to_wstring(number) + L".tmp");
            if (candidate.GetState() == VPath::State::kMissing) return candidate.GetSystemPath();
        }
    }

    std::wstring target_path_;
    VFile file_;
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

VError ReplaceFileContents(VFile& target, const std::function<VError(VStream&)>& write) {
    if (target.IsOpen()) return kErrorFileAlreadyOpen;
    target.ResetState();
    const bool exists = target.Exists();
    if (target.ExistsAsOtherKind() || MakeAbsolutePath(target.GetSystemPath()).empty())
        return kErrorSystemFailure;
    if (exists) {
        // Swapping names could get round the protection of a file that is read-only or in use.
        VFile probe(target);
        if (probe.Open(VFile::Access::kWrite) != kNoError) return kErrorNotDeleted;
    }

    Sibling sibling(target);
    if (const VError error = sibling.Create()) return error;
    if (const VError error = Fill(sibling.File(), write)) return error;
    target.ResetState();
    return sibling.TakeTargetsPlace(exists);
}

}  // namespace oldpack
