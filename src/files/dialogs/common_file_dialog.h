#pragma once

#include <string>
#include <string_view>

#include "abi/win32.h"
// After Win32 itself.
#include <commdlg.h>

namespace oldpack {

class VFileDialogFilter;

/// One of the system's open and save dialogs, set up from a filter. Its hook gives it the filter's extra
/// button and, when saving, makes the extension in the name field follow the chosen entry.
class VCommonFileDialog {
public:
    enum class Purpose { kOpen, kSave };

    VCommonFileDialog(Purpose purpose, VFileDialogFilter& filter);
    VCommonFileDialog(const VCommonFileDialog&) = delete;
    VCommonFileDialog& operator=(const VCommonFileDialog&) = delete;

    /// Shows the dialog with the filter's chosen entry, and leaves the user's choice there. False when it
    /// was cancelled or failed.
    bool Run(std::wstring_view proposed_name);

    /// After Run; see SplitOpenSelection.
    [[nodiscard]] const std::wstring& GetBuffer() const { return buffer_; }
    [[nodiscard]] size_t GetNameOffset() const { return record_.nFileOffset; }

private:
    [[nodiscard]] DWORD GetFlags() const;

    static UINT_PTR CALLBACK Hook(HWND dialog, UINT message, WPARAM word, LPARAM pointer);
    UINT_PTR HandleMessage(HWND dialog, UINT message, WPARAM word, LPARAM pointer);
    void SetUpExtraButton(HWND dialog);
    void KeepExtraButtonAtRightEdge(HWND dialog, int width);
    void FollowChosenEntry(HWND system_dialog);

    Purpose purpose_;
    VFileDialogFilter& filter_;
    std::wstring type_list_;
    std::wstring initial_folder_;
    std::wstring default_extension_;
    std::wstring buffer_;
    OPENFILENAMEW record_ = {};
    /// The size of the hook's child dialog at its last layout.
    int width_ = 0;
};

}  // namespace oldpack
