#include "files/fs/shell_link.h"

#include "files/fs/path_text.h"
#include "files/fs/win32_support.h"
// After Win32 itself.
#include <shlobj.h>

namespace oldpack {
namespace {

constexpr int kLongestChain = 16;

/// The shell's link object through its two interfaces. COM must be started while it lives.
struct ShellLink {
    ShellLink() {
        void* object = nullptr;
        if (FAILED(
                ::CoCreateInstance(CLSID_ShellLink, nullptr, CLSCTX_INPROC_SERVER, IID_IShellLinkW, &object)))
            return;
        link.reset(static_cast<IShellLinkW*>(object));
        if (SUCCEEDED(link->QueryInterface(IID_IPersistFile, &object)))
            file.reset(static_cast<IPersistFile*>(object));
    }

    VComPtr<IShellLinkW> link;
    /// Null when the object could not be made.
    VComPtr<IPersistFile> file;
};

std::optional<VLinkTarget> ResolveOnce(std::wstring_view link_path) {
    const ShellLink shell;
    if (!shell.file || FAILED(shell.file->Load(MakeWin32Path(link_path).c_str(), STGM_READ)))
        return std::nullopt;
    shell.link->Resolve(nullptr, SLR_NO_UI | SLR_ANY_MATCH);
    std::wstring path(kLongestPath, L'\0');
    if (FAILED(shell.link->GetPath(path.data(), kLongestPath, nullptr, SLGP_UNCPRIORITY)))
        return std::nullopt;
    path.resize(path.find(L'\0'));
    if (path.empty()) return std::nullopt;
    const DWORD attributes = ::GetFileAttributesW(MakeWin32Path(path).c_str());
    return VLinkTarget{path,
                       attributes != INVALID_FILE_ATTRIBUTES && (attributes & FILE_ATTRIBUTE_DIRECTORY)};
}

}  // namespace

bool IsShellLinkName(std::wstring_view path) {
    return IsSameFileName(GetExtensionFromPath(path), L".LNK");
}

bool CreateShellLink(std::wstring_view link_path, std::wstring_view target_path) {
    const StOleScope ole;
    const ShellLink shell;
    return shell.file && SUCCEEDED(shell.link->SetPath(MakeAbsolutePath(target_path).c_str())) &&
           SUCCEEDED(shell.link->SetDescription(L"")) &&
           SUCCEEDED(shell.file->Save(MakeWin32Path(link_path).c_str(), TRUE));
}

std::optional<VLinkTarget> ResolveShellLink(std::wstring_view link_path) {
    const StOleScope ole;
    std::optional<VLinkTarget> target = ResolveOnce(link_path);
    for (int length = 1; target && !target->is_folder && length < kLongestChain; ++length) {
        std::optional<VLinkTarget> next = ResolveOnce(target->path);
        if (!next) break;
        target = std::move(next);
    }
    return target;
}

}  // namespace oldpack
