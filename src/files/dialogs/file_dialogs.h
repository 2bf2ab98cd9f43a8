#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "files/dialogs/file_filter.h"
#include "files/fs/file.h"
#include "files/fs/folder.h"

/// The system's modal dialogs for files and folders, over the application's main window. Each answers
/// null when the user cancels, and leaves the chosen entry in the filter.
namespace oldpack {

/// Answers the first file chosen. With `all_files`, every one is appended there as well.
std::unique_ptr<VFile> ShowOpenFileDialog(VGetFileDialogFilter& filter,
                                          std::vector<std::unique_ptr<VFile>>* all_files = nullptr);

/// The answer ends in the extension of the chosen entry. If that file exists, the user has agreed to
/// replace it.
std::unique_ptr<VFile> ShowSaveFileDialog(std::wstring_view default_name, VPutFileDialogFilter& filter);

/// Uses only the filter's title.
std::unique_ptr<VFolder> ShowFolderDialog(const VFileDialogFilter& filter);

}  // namespace oldpack
