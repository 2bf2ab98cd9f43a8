#include "files/fs/path.h"

#include <algorithm>

#include "files/fs/file_iterator.h"
#include "files/fs/path_text.h"
#include "files/fs/security.h"
#include "files/fs/win32_support.h"
// After Win32 itself.
#include <shlobj.h>

namespace oldpack {
namespace {

/// Without the system's message box for a drive that is not ready.
DWORD GetAttributesQuietly(std::wstring_view path) {
    const UINT former_mode = ::SetErrorMode(SEM_FAILCRITICALERRORS | SEM_NOOPENFILEERRORBOX);
    const DWORD attributes = ::GetFileAttributesW(MakeWin32Path(path).c_str());
    ::SetErrorMode(former_mode);
    return attributes;
}

}  // namespace

VPath::State VPath::GetState() {
    if (state_ != State::kUnexamined) return state_;
    const std::wstring path = GetSystemPath();
    // With its separator, a folder's path would not find a file that is in the way.
    const std::wstring_view item = IsFolder() ? WithoutTrailingSeparator(path) : std::wstring_view(path);
    const DWORD attributes = GetAttributesQuietly(item);
    if (attributes == INVALID_FILE_ATTRIBUTES) return state_ = State::kMissing;

    if (const std::wstring absolute = MakeAbsolutePath(path); absolute != path) SetPathText(absolute);
    const bool is_folder = (attributes & FILE_ATTRIBUTE_DIRECTORY) != 0;
    return state_ = is_folder == IsFolder() ? State::kExists : State::kOtherKind;
}

bool VPath::Exists() {
    return GetState() >= State::kExists;
}

std::wstring VPath::GetName() const {
    return std::wstring(GetNameFromPath(path_, {.strip_trailing_separator = IsFolder()}));
}

std::unique_ptr<VFolder> VPath::GetParent() const {
    std::wstring path = GetSystemPath();
    // Windows takes either separator.
    std::ranges::replace(path, L'/', kPathSeparator);
    return path.empty() ? nullptr : std::make_unique<VFolder>(GetParentPathText(path));
}

bool VPath::RevealInShell(bool select_first_item) {
    if (!Exists()) return false;
    if (IsFolder() && select_first_item) {
        VFileIterator items(VFolder(path_), {.hidden = true, .resolve_links = true});
        if (const std::unique_ptr<VPath> first = items.First()) {
            first->RevealInShell();
            return true;
        }
    }
    const StOleScope ole;
    const VShellPtr<ITEMIDLIST> item(::ILCreateFromPathW(GetFullPath().c_str()));
    if (item) ::SHOpenFolderAndSelectItems(item.get(), 0, nullptr, 0);
    return false;
}

VError VPath::GrantAccessToEveryone() {
    const DWORD inheritance = OBJECT_INHERIT_ACE | (IsFolder() ? CONTAINER_INHERIT_ACE : 0);
    VAccessControlList list;
    // Another user of the machine replaces a shared file with a new one, and so has to be able to delete it.
    // Nobody but the owner needs the rights to execute the item, or to change its access list or its owner.
    constexpr DWORD kShared = FILE_GENERIC_READ | FILE_GENERIC_WRITE | DELETE;
    list.AddAllowed(GetWellKnownSid(WellKnownAccount::kEveryone), kShared, inheritance);
    // The list replaces the item's own, so its owner needs an entry to go on deleting and replacing it.
    list.AddAllowed(GetCurrentUserSid(), FILE_ALL_ACCESS, inheritance);
    ACL* acl = list.BuildAcl();
    if (!acl) return kErrorSystemFailure;
    VSecurityAttributes security(acl);
    const std::wstring path = MakeWin32Path(GetSystemPath());
    return ::SetFileSecurityW(path.c_str(), DACL_SECURITY_INFORMATION, security.GetDescriptor())
               ? kNoError
               : kErrorSystemFailure;
}

bool VPath::CanWrite() {
    return Exists() && MayWriteTo(MakeWin32Path(GetSystemPath()));
}

}  // namespace oldpack
