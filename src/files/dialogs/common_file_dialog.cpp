/*
 * Fills an OPENFILENAMEW from the filter and shows the system's open or save dialog with it. The
 * constructor sets what stays fixed, and Run adds the name, the entry and the flags just before
 * the call. The record points into strings that the object owns, so these must stay unchanged
 * while the dialog is up. System messages reach the object through Hook, which passes them to
 * HandleMessage. The chosen entry goes back to the filter, while the chosen path stays in the
 * buffer.
 */
#include "files/dialogs/common_file_dialog.h"

#include <dlgs.h>

#include <algorithm>

#include "core/is_one_of.h"
#include "files/dialogs/dialog_texts.h"
#include "files/dialogs/file_filter.h"
#include "files/fs/folder.h"
#include "files/fs/win32_support.h"
#include "host/system/modal_scope.h"
#include "host/system/system.h"

namespace oldpack {
namespace {

/// A child dialog in the host's module, and the push button in it.
constexpr int kExtraButtonTemplate = 6701;
constexpr int kExtraButton = 6702;

/// Languages whose characters the template's font lacks.
constexpr LANGID kSystemFontLanguages[] = {1028, 1037, 1041, 1042, 2052, 2066, 3076, 4100, 5124};

// Null makes the system use its own default, such as its usual title. The pointer leads into the
// caller's string, which therefore has to outlive the record.
const wchar_t* TextOrNull(const std::wstring& text) {
    return text.empty() ? nullptr : text.c_str();
}

// The origin is always (0, 0), so `right` and `bottom` are the width and the height.
RECT ClientRectOf(HWND window) {
    RECT rect = {};
    ::GetClientRect(window, &rect);
    return rect;
}

void MatchWidthOfParent(HWND dialog) {
    ::SetWindowPos(dialog, nullptr, 0, 0, ClientRectOf(::GetParent(dialog)).right,
                   ClientRectOf(dialog).bottom, SWP_NOMOVE | SWP_NOZORDER);
}

}  // namespace

VCommonFileDialog::VCommonFileDialog(Purpose purpose, VFileDialogFilter& filter)
    : purpose_(purpose),
      filter_(filter),
      type_list_(purpose == Purpose::kOpen ? BuildOpenTypeList(filter) : BuildSaveTypeList(filter)) {
    const VFileDialogOptions& options = filter.Options();
    if (options.initial_folder) initial_folder_ = options.initial_folder->GetFullPath();
    record_.lStructSize = sizeof record_;
    record_.hwndOwner = gSystem->GetMainWindow();
    record_.hInstance = gSystem->GetMainInstance();
    record_.lpstrFilter = TextOrNull(type_list_);
    record_.lpstrInitialDir = TextOrNull(initial_folder_);
    record_.lpstrTitle = TextOrNull(options.title);
    // The template and the hook have no effect until GetFlags adds the flags that enable them.
    record_.lpTemplateName = MAKEINTRESOURCEW(kExtraButtonTemplate);
    record_.lpfnHook = Hook;
    record_.lCustData = reinterpret_cast<LPARAM>(this);
}

DWORD VCommonFileDialog::GetFlags() const {
    const VFileDialogOptions& options = filter_.Options();
    DWORD flags = OFN_ENABLESIZING | OFN_LONGNAMES | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY;
    // A hook or a template needs OFN_EXPLORER as well, or the system falls back to the old style
    // of dialog.
    if (!options.extra_button.empty()) flags |= OFN_EXPLORER | OFN_ENABLETEMPLATE | OFN_ENABLEHOOK;
    if (purpose_ == Purpose::kSave) {
        // With a single entry the user cannot change the type, so there is nothing for the hook to
        // follow.
        if (filter_.GetFilters().size() > 1) flags |= OFN_ENABLEHOOK;
        return flags | OFN_EXPLORER | OFN_SHAREAWARE | OFN_OVERWRITEPROMPT;
    }
    if (options.multiple_selection) flags |= OFN_EXPLORER | OFN_ALLOWMULTISELECT;
    if (options.keep_links) flags |= OFN_NODEREFERENCELINKS;
    return flags | OFN_FILEMUSTEXIST;
}

bool VCommonFileDialog::Run(std::wstring_view proposed_name) {
    buffer_ = proposed_name;
    // The system reads the proposed name from this buffer and writes its answer over it. The added
    // zeros end the name, and the extra unit keeps room for one even after a very long name.
    buffer_.resize(std::max<size_t>(kLongestPath, buffer_.size() + 1));
    record_.lpstrFile = buffer_.data();
    record_.nMaxFile = buffer_.size();
    record_.nFilterIndex = filter_.GetChosenEntry();
    record_.Flags = GetFlags();
    if (purpose_ == Purpose::kSave) {
        // With this, the system adds the chosen entry's extension to a bare name before it asks about
        // replacing.
        default_extension_ = CompleteSavePath(L"", filter_.GetChosenKind()).erase(0, 1);
        // The system wants the extension without its dot, so ".txt" has become "txt". A kind
        // without an extension gives null, and nothing is added to the name.
        record_.lpstrDefExt = TextOrNull(default_extension_);
    }

    const StOleScope ole;
    const StModalScope modal(record_.hwndOwner);
    // The extra button also ends here, as it cancels the dialog. Only its result in the filter
    // tells the two apart.
    if (!(purpose_ == Purpose::kOpen ? ::GetOpenFileNameW(&record_) : ::GetSaveFileNameW(&record_)))
        return false;
    filter_.SetChosenEntry(record_.nFilterIndex);
    return true;
}

UINT_PTR CALLBACK VCommonFileDialog::Hook(HWND dialog, UINT message, WPARAM word, LPARAM pointer) {
    if (message == WM_INITDIALOG) {
        ::SetWindowLongPtrW(dialog, GWLP_USERDATA, reinterpret_cast<OPENFILENAMEW*>(pointer)->lCustData);
    }
    // Messages that come before WM_INITDIALOG, such as WM_SETFONT, find no object yet and get the
    // default treatment.
    auto* self = reinterpret_cast<VCommonFileDialog*>(::GetWindowLongPtrW(dialog, GWLP_USERDATA));
    return self ? self->HandleMessage(dialog, message, word, pointer) : FALSE;
}

UINT_PTR VCommonFileDialog::HandleMessage(HWND dialog, UINT message, WPARAM word, LPARAM pointer) {
    // The hook may also run just to follow the chosen type. Then no template was loaded, and its
    // child dialog has no button.
    const bool has_button = ::GetDlgItem(dialog, kExtraButton) != nullptr;
    if (message == WM_INITDIALOG && has_button) SetUpExtraButton(dialog);
    if (message == WM_SIZE && has_button) KeepExtraButtonAtRightEdge(dialog, LOWORD(pointer));
    if (message == WM_COMMAND && LOWORD(word) == kExtraButton) {
        filter_.SetExtraButtonResult(true);
        ::PostMessageW(::GetParent(dialog), WM_COMMAND, IDCANCEL, 0);
        return TRUE;
    }
    if (message != WM_NOTIFY) return FALSE;

    const auto& notice = *reinterpret_cast<const OFNOTIFYW*>(pointer);
    // Only now has the system finished its layout. The resizing sends WM_SIZE, which in turn moves
    // the button to the edge.
    if (notice.hdr.code == CDN_INITDONE && has_button) MatchWidthOfParent(dialog);
    if (notice.hdr.code == CDN_TYPECHANGE && purpose_ == Purpose::kSave)
        FollowChosenEntry(::GetParent(dialog));
    // Nonzero keeps an item in the list. For the other notices zero stands for the default, which
    // for CDN_FILEOK is to accept the file.
    return notice.hdr.code == CDN_INCLUDEITEM;
}

void VCommonFileDialog::SetUpExtraButton(HWND dialog) {
    // Has to be known before the first WM_SIZE is handled, or the whole width would count as
    // growth.
    width_ = ClientRectOf(dialog).right;
    ::SetDlgItemTextW(dialog, kExtraButton, filter_.Options().extra_button.c_str());
    if (IsOneOf(::GetSystemDefaultLangID(), kSystemFontLanguages)) {
        ::SendDlgItemMessageW(dialog, kExtraButton, WM_SETFONT, 0, TRUE);
    }
}

void VCommonFileDialog::KeepExtraButtonAtRightEdge(HWND dialog, int width) {
    // Each change counts once, as the new width replaces the old one here. From 300 to 420, a
    // child at 200 moves to 320; when the dialog shrinks, the growth is negative and it moves
    // back.
    const int growth = width - std::exchange(width_, width);
    for (HWND child = ::GetWindow(dialog, GW_CHILD); child; child = ::GetWindow(child, GW_HWNDNEXT)) {
        POINT corner = {};
        ::MapWindowPoints(child, dialog, &corner, 1);
        ::SetWindowPos(child, nullptr, corner.x + growth, corner.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    }
}

void VCommonFileDialog::FollowChosenEntry(HWND system_dialog) {
    // The combo box counts from 0, the filter's entries from 1. The entry is set first because the
    // filter and the kind asked for below depend on it.
    filter_.SetChosenEntry(::SendDlgItemMessageW(system_dialog, cmb1, CB_GETCURSEL, 0, 0) + 1);
    const HWND name_field = ::GetDlgItem(system_dialog, cmb13);
    if (!name_field || !filter_.GetChosenFilter()) return;
    // The count given to GetWindowTextW includes the closing zero, but its result does not:
    // "a.txt" needs six units and is then cut to five.
    std::wstring name(::GetWindowTextLengthW(name_field) + 1, L'\0');
    name.resize(::GetWindowTextW(name_field, name.data(), name.size()));
    ::SetWindowTextW(name_field, ChangeNameExtension(name, filter_.GetChosenKind()).c_str());
}

}  // namespace oldpack
