#include "devhost/forms/form_control.h"

#include <commctrl.h>

#include <cstring>

namespace devhost {
namespace {

/// Of an opened pop-up.
constexpr int kDropHeight = 240;

struct ControlClass {
    const wchar_t* name = nullptr;
    DWORD style = 0;
    DWORD extended_style = 0;
};

struct ArrayMessages {
    UINT clear, add, select, get_selected;
};

ControlClass ClassOf(const FormObject& object) {
    const DWORD lines = object.is_multiline ? ES_MULTILINE | ES_WANTRETURN | WS_VSCROLL : ES_AUTOHSCROLL;
    const DWORD push = object.is_default ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON;
    switch (object.kind) {
        // What the plug-in puts into a label may hold an ampersand.
        case ObjectKind::kLabel:
            return {L"STATIC", static_cast<DWORD>(object.name.empty() ? 0 : SS_NOPREFIX)};
        case ObjectKind::kGroup: return {L"BUTTON", BS_GROUPBOX};
        case ObjectKind::kEdit: return {L"EDIT", WS_TABSTOP | lines, WS_EX_CLIENTEDGE};
        case ObjectKind::kButton: return {L"BUTTON", WS_TABSTOP | push};
        case ObjectKind::kCheck: return {L"BUTTON", WS_TABSTOP | BS_3STATE};
        case ObjectKind::kRadio: return {L"BUTTON", WS_TABSTOP | BS_AUTORADIOBUTTON};
        case ObjectKind::kPopUp: return {L"COMBOBOX", WS_TABSTOP | WS_VSCROLL | CBS_DROPDOWNLIST};
        case ObjectKind::kList:
            return {L"LISTBOX", WS_TABSTOP | WS_VSCROLL | LBS_NOTIFY | LBS_NOINTEGRALHEIGHT,
                    WS_EX_CLIENTEDGE};
        case ObjectKind::kTabs: return {WC_TABCONTROLW, WS_TABSTOP | WS_CLIPSIBLINGS};
        case ObjectKind::kPicture:
        case ObjectKind::kArea: break;
    }
    return {};
}

ArrayMessages MessagesOf(ObjectKind kind) {
    if (kind == ObjectKind::kPopUp) return {CB_RESETCONTENT, CB_ADDSTRING, CB_SETCURSEL, CB_GETCURSEL};
    if (kind == ObjectKind::kList) return {LB_RESETCONTENT, LB_ADDSTRING, LB_SETCURSEL, LB_GETCURSEL};
    return {TCM_DELETEALLITEMS, TCM_INSERTITEMW, TCM_SETCURSEL, TCM_GETCURSEL};
}

/// An edit box breaks a line only at "\r\n".
std::wstring WithLineFeeds(std::wstring_view text) {
    std::wstring result;
    for (size_t index = 0; index < text.size(); ++index) {
        if (text.substr(index).starts_with(L"\r\n")) continue;
        const bool breaks = text[index] == L'\r' || text[index] == L'\n';
        result += breaks ? std::wstring_view(L"\r\n") : text.substr(index, 1);
    }
    return result;
}

}  // namespace

FormControl::FormControl(HWND parent, int id, const FormObject& object, HFONT font, bool joins_previous)
    : kind_(object.kind) {
    const ControlClass control = ClassOf(object);
    if (!control.name) return;
    if (kind_ == ObjectKind::kTabs) ::InitCommonControls();
    const DWORD style = WS_CHILD | control.style | (joins_previous ? 0 : WS_GROUP);
    handle_ = ::CreateWindowExW(control.extended_style, control.name, L"", style, 0, 0, 0, 0, parent,
                                ParamAddress<HMENU__>(id), nullptr, nullptr);
    Send(WM_SETFONT, reinterpret_cast<WPARAM>(font));
}

void FormControl::Show(const FormObject& object, bool shown) {
    if (!handle_) return;
    Place(object.bounds);
    if (object.HasElements()) {
        ShowElements(object);
    } else if (Text() != object.text) {
        ::SetWindowTextW(handle_, WithLineFeeds(object.text).c_str());
    }
    if (kind_ == ObjectKind::kCheck || kind_ == ObjectKind::kRadio) {
        const bool mixed = object.three_state && object.number == FormObject::kMixed;
        Send(BM_SETCHECK, mixed ? BST_INDETERMINATE : object.number != 0);
    }
    if (kind_ == ObjectKind::kEdit) Send(EM_SETREADONLY, object.is_read_only);
    ::EnableWindow(handle_, object.enabled);
    ::ShowWindow(handle_, shown ? SW_SHOWNA : SW_HIDE);
}

void FormControl::Place(HostRect bounds) {
    if (std::memcmp(&bounds, &bounds_, sizeof bounds) == 0) return;
    bounds_ = bounds;
    const int height = kind_ == ObjectKind::kPopUp ? kDropHeight : bounds.bottom - bounds.top;
    ::MoveWindow(handle_, bounds.left, bounds.top, bounds.right - bounds.left, height, TRUE);
}

void FormControl::ShowElements(const FormObject& object) {
    const ArrayMessages messages = MessagesOf(kind_);
    if (std::vector<std::wstring> texts = object.ElementTexts(); texts != elements_) {
        elements_ = std::move(texts);
        Send(messages.clear);
        for (std::wstring& text : elements_) {
            TCITEMW tab = {};
            tab.mask = TCIF_TEXT;
            tab.pszText = text.data();
            const bool is_tab = kind_ == ObjectKind::kTabs;
            Send(messages.add, is_tab ? elements_.size() : 0,
                 is_tab ? AddressParam(&tab) : AddressParam(text.c_str()));
        }
    }
    const bool selects = object.number >= 1 && object.number <= static_cast<double>(elements_.size());
    const int32_t wanted = selects ? static_cast<int32_t>(object.number) : 0;
    if (SelectedElement() != wanted) Send(messages.select, static_cast<WPARAM>(wanted - 1));
}

std::wstring FormControl::Text() const {
    std::wstring text(static_cast<size_t>(::GetWindowTextLengthW(handle_)), L'\0');
    ::GetWindowTextW(handle_, text.data(), static_cast<int>(text.size()) + 1);
    std::erase(text, L'\n');
    return text;
}

int32_t FormControl::SelectedElement() const {
    return static_cast<int32_t>(Send(MessagesOf(kind_).get_selected)) + 1;
}

LRESULT FormControl::Send(UINT message, WPARAM wparam, LPARAM lparam) const {
    return ::SendMessageW(handle_, message, wparam, lparam);
}

}  // namespace devhost
