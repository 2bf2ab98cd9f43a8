#include "files/dialogs/file_dialogs.h"

#include "files/dialogs/common_file_dialog.h"
#include "files/dialogs/dialog_texts.h"
#include "files/fs/path_text.h"
#include "files/fs/shell_link.h"
#include "files/fs/win32_support.h"
#include "host/system/modal_scope.h"
#include "host/system/system.h"
// After Win32 itself.
#include <shlobj.h>

namespace oldpack {
namespace {

std::wstring FollowLink(const std::wstring& path) {
    const std::unique_ptr<VPath> target = IsShellLinkName(path) ? VFile(path).ResolveAlias() : nullptr;
    return target ? target->GetSystemPath() : path;
}

}  // namespace

std::unique_ptr<VFile> ShowOpenFileDialog(VGetFileDialogFilter& filter,
                                          std::vector<std::unique_ptr<VFile>>* all_files) {
    VCommonFileDialog dialog(VCommonFileDialog::Purpose::kOpen, filter);
    if (!dialog.Run(filter.Options().default_name)) return nullptr;
    std::vector<std::wstring> paths = SplitOpenSelection(dialog.GetBuffer(), dialog.GetNameOffset());
    if (paths.empty()) return nullptr;
    for (std::wstring& path : paths) {
        if (!filter.Options().keep_links) path = FollowLink(path);
        if (all_files) all_files->push_back(std::make_unique<VFile>(path));
    }
    return std::make_unique<VFile>(paths.front(), GetKindFromFileName(paths.front()), 0,
                                   VFile::Extension::kKeep);
}

std::unique_ptr<VFile> ShowSaveFileDialog(std::wstring_view default_name, VPutFileDialogFilter& filter) {
    VCommonFileDialog dialog(VCommonFileDialog::Purpose::kSave, filter);
    std::wstring proposal = ProposeSaveName(default_name, filter.GetChosenKind());
    while (dialog.Run(proposal) && filter.GetChosenFilter()) {
        const std::wstring confirmed = dialog.GetBuffer().c_str();
        proposal = CompleteSavePath(confirmed, filter.GetChosenKind());
        auto file = std::make_unique<VFile>(proposal, 0, 0, VFile::Extension::kKeep);
        // The extension may lead to a file that the user was not asked about. The dialog then returns with
        // its name.
        if (IsSameFileName(proposal, confirmed) || !VFile(*file).Exists()) return file;
    }
    return nullptr;
}

std::unique_ptr<VFolder> ShowFolderDialog(const VFileDialogFilter& filter) {
    const StOleScope ole;
    wchar_t display_name[MAX_PATH] = {};
    BROWSEINFOW record = {};
    record.hwndOwner = gSystem->GetMainWindow();
    record.pszDisplayName = display_name;
    record.lpszTitle = filter.Options().title.c_str();
    record.ulFlags = BIF_NEWDIALOGSTYLE;
    const StModalScope modal(record.hwndOwner);
    ITEMIDLIST* item = ::SHBrowseForFolderW(&record);
    if (!item) return nullptr;
    gSystem->SetLastBrowsedFolder(item);

    std::wstring path(kLongestPath, L'\0');
    if (!::SHGetPathFromIDListEx(item, path.data(), kLongestPath, GPFIDL_DEFAULT)) return nullptr;
    return std::make_unique<VFolder>(path.c_str());
}

}  // namespace oldpack
