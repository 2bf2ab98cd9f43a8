#include "files/fs/folder.h"

#include "abi/win32.h"
#include "files/fs/directory_reader.h"
#include "files/fs/file.h"
#include "files/fs/path_text.h"
// After Win32 itself.
#include <shlobj.h>

namespace oldpack {
namespace {

std::wstring GetSpecialFolderPath(VFolder::Special folder) {
    const int id = folder == VFolder::Special::kDocuments       ? CSIDL_PERSONAL
                   : folder == VFolder::Special::kCommonStartUp ? CSIDL_COMMON_STARTUP
                                                                : CSIDL_APPDATA;
    wchar_t path[MAX_PATH] = {};
    ::SHGetFolderPathW(nullptr, id, nullptr, SHGFP_TYPE_CURRENT, path);
    return path;
}

VError SetCurrentFolder(std::wstring_view path) {
    return ::SetCurrentDirectoryW(MakeWin32Path(path).c_str()) ? kNoError : kErrorSystemFailure;
}

VError DeleteEntry(const VFolder& parent, const VDirectoryEntry& entry, VFolder::Depth depth) {
    if (!entry.is_folder) return VFile(parent, entry.name).Delete();
    VFolder folder(parent, entry.name);
    if (entry.is_redirected) {
        return ::RemoveDirectoryW(MakeWin32Path(folder.GetSystemPath()).c_str()) ? kNoError
                                                                                 : kErrorNotDeleted;
    }
    return depth == VFolder::Depth::kRecursive ? folder.DeleteAll() : folder.Delete();
}

}  // namespace

VFolder::VFolder(std::wstring_view path) : VPath(WithTrailingSeparator(path)) {}

VFolder::VFolder(const VPath& parent, std::wstring_view name)
    : VFolder(std::wstring(parent.GetPathString()).append(name)) {}

VFolder::VFolder(Special folder) : VFolder(GetSpecialFolderPath(folder)) {}

void VFolder::SetPathText(std::wstring_view path) {
    path_ = WithTrailingSeparator(path);
}

std::wstring VFolder::GetFullPath() const {
    VFolder found(path_);
    return std::wstring(found.Exists() ? WithoutTrailingSeparator(found.path_) : std::wstring_view());
}

std::unique_ptr<VFolder> VFolder::CreatePath(std::wstring_view path) {
    const std::wstring absolute = MakeAbsolutePath(WithTrailingSeparator(path));
    if (absolute.empty()) return nullptr;
    // From the deepest folder that exists: the levels above it, such as a server's name, need not be folders.
    std::vector<VFolder> missing;
    for (std::wstring level = absolute; !VFolder(level).Exists();) {
        missing.emplace_back(level);
        level = WithTrailingSeparator(GetParentPathText(level));
        if (level == missing.back().path_) return nullptr;
    }
    for (auto folder = missing.rbegin(); folder != missing.rend(); ++folder) {
        if (folder->Create(IfExists::kFail) != kNoError) return nullptr;
    }
    return std::make_unique<VFolder>(absolute);
}

VError VFolder::Create(IfExists if_exists) {
    if (Exists()) {
        if (if_exists == IfExists::kFail) return kErrorFileExists;
        if (const VError error = Delete()) return error;
    }
    if (!::CreateDirectoryW(MakeWin32Path(path_).c_str(), nullptr)) return kErrorFolderNotCreated;
    state_ = State::kExists;
    return kNoError;
}

VError VFolder::Delete() {
    if (!Exists()) return kErrorFileNotFound;
    if (!IsEmpty()) return kErrorFolderNotEmpty;
    if (!::RemoveDirectoryW(MakeWin32Path(path_).c_str())) return kErrorNotDeleted;
    state_ = State::kMissing;
    return kNoError;
}

VError VFolder::DeleteContents(Depth depth) {
    if (!Exists()) return kErrorFileNotFound;
    VDirectoryReader reader(path_);
    while (const std::optional<VDirectoryEntry> entry = reader.Next()) {
        if (entry->name.starts_with(L'.')) continue;
        if (const VError error = DeleteEntry(*this, *entry, depth)) return error;
    }
    return kNoError;
}

VError VFolder::DeleteAll(bool contents_only) {
    const VError error = DeleteContents(Depth::kRecursive);
    return error != kNoError || contents_only ? error : Delete();
}

VError VFolder::Rename(std::wstring_view name) {
    if (!Exists()) return kErrorFileNotFound;
    ResetState();
    if (!IsPlainFileName(name)) return kErrorBadFileName;
    const std::wstring new_path = WithTrailingSeparator(GetParentPathText(path_)).append(name);
    if (!::MoveFileW(MakeWin32Path(WithoutTrailingSeparator(path_)).c_str(),
                     MakeWin32Path(new_path).c_str())) {
        return kErrorFileNotFound;
    }
    SetPathText(new_path);
    return kNoError;
}

bool VFolder::IsEmpty() {
    return Exists() && !IsRootPath(path_) && !VDirectoryReader(path_).Next();
}

std::unique_ptr<VFolder> VFolder::GetCurrentFolder() {
    const std::wstring path = MakeAbsolutePath(L".");
    return path.empty() ? nullptr : std::make_unique<VFolder>(path);
}

VError VFolder::MakeCurrent() {
    return Exists() ? SetCurrentFolder(path_) : kErrorSystemFailure;
}

VError VFolder::MakeCurrentSaving() {
    const std::unique_ptr<VFolder> current = GetCurrentFolder();
    if (!current || !Exists()) return kErrorSystemFailure;
    saved_current_ = current->path_;
    return MakeCurrent();
}

VError VFolder::RestoreCurrent() {
    return saved_current_ ? SetCurrentFolder(*saved_current_) : kErrorSystemFailure;
}

VError VFolder::SetToCurrent() {
    const std::unique_ptr<VFolder> current = GetCurrentFolder();
    if (!current) return kErrorSystemFailure;
    path_ = current->path_;
    ResetState();
    return kNoError;
}

}  // namespace oldpack
