/*
 * Creates the native Windows control for a form object and keeps it in line with that object. The
 * constructor picks a window class and styles but leaves the control hidden and without a size;
 * `Show` then places it, fills it and sets its state, and can be called again after a change.
 * Places, texts, elements and selections are compared before they are set, because setting them
 * anew would disturb what the user sees. Elements count from 1 in the object and from 0 in the
 * control, so `ShowSelection`, `DrawRow` and `SelectedElement` convert between the two.
 */
#include "devhost/forms/form_control.h"

#include <commctrl.h>
#include <uxtheme.h>

#include <algorithm>
#include <cstring>
#include <utility>

namespace devhost {
namespace {

/// The height of an opened pop-up.
constexpr int kDropHeight = 240;
constexpr int kRowHeight = 15;
constexpr int kRowIndent = 3;

struct ControlClass {
    const wchar_t* name = nullptr;
    DWORD style = 0;
    DWORD extended_style = 0;
};

struct ArrayMessages {
    UINT select, get_selected;
};

ControlClass ClassOf(const FormObject& object) {
    // ES_WANTRETURN lets Return break a line in a dialog instead of pressing the default button.
    const DWORD lines = object.is_multiline ? ES_MULTILINE | ES_WANTRETURN | WS_VSCROLL : ES_AUTOHSCROLL;
    const DWORD push = object.is_default ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON;
    switch (object.kind) {
        // What the plug-in puts into a label may hold an ampersand.
        case ObjectKind::kLabel:
            // Changes by name do not reach an unnamed label, so an ampersand in its text can still
            // mark an access key.
            return {L"STATIC", static_cast<DWORD>(object.name.empty() ? 0 : SS_NOPREFIX)};
        case ObjectKind::kGroup: return {L"BUTTON", BS_GROUPBOX};
        case ObjectKind::kEdit: return {L"EDIT", WS_TABSTOP | lines, WS_EX_CLIENTEDGE};
        case ObjectKind::kButton: return {L"BUTTON", WS_TABSTOP | push};
        // This style does not switch itself when clicked. `Form::Click` works out the next state,
        // and `Show` sets it.
        case ObjectKind::kCheck: return {L"BUTTON", WS_TABSTOP | BS_3STATE};
        case ObjectKind::kRadio: return {L"BUTTON", WS_TABSTOP | BS_AUTORADIOBUTTON};
        case ObjectKind::kPopUp: return {L"COMBOBOX", WS_TABSTOP | WS_VSCROLL | CBS_DROPDOWNLIST};
        case ObjectKind::kList:
            // With LBS_NODATA the list knows only how many rows it has, which Windows allows only
            // for a fixed-height owner-drawn list without sorting or strings.
            return {L"LISTBOX",
                    WS_TABSTOP | WS_VSCROLL | LBS_NOTIFY | LBS_NOINTEGRALHEIGHT | LBS_OWNERDRAWFIXED |
                        LBS_NODATA | LBS_WANTKEYBOARDINPUT,
                    WS_EX_CLIENTEDGE};
        case ObjectKind::kTabs: return {WC_TABCONTROLW, WS_TABSTOP | WS_CLIPSIBLINGS};
        case ObjectKind::kArea: return {L"STATIC"};
        case ObjectKind::kPicture:
        case ObjectKind::kValue: break;
    }
    return {};
}

// Kinds other than a pop-up or a list get the tab messages, so this is meant for objects with
// elements.
ArrayMessages MessagesOf(ObjectKind kind) {
    if (kind == ObjectKind::kPopUp) return {CB_SETCURSEL, CB_GETCURSEL};
    if (kind == ObjectKind::kList) return {LB_SETCURSEL, LB_GETCURSEL};
    return {TCM_SETCURSEL, TCM_GETCURSEL};
}

/// An edit box breaks a line only at "\r\n".
std::wstring WithLineFeeds(std::wstring_view text) {
    std::wstring result;
    for (size_t index = 0; index < text.size(); ++index) {
        // Skips the "\r" of a pair and lets its "\n" write both, so "a\rb\r\nc" becomes
        // "a\r\nb\r\nc" without doubled breaks.
        if (text.substr(index).starts_with(L"\r\n")) continue;
        const bool breaks = text[index] == L'\r' || text[index] == L'\n';
        result += breaks ? std::wstring_view(L"\r\n") : text.substr(index, 1);
    }
    return result;
}

}  // namespace

FormControl::FormControl(HWND parent, int id, const FormObject& object, const FormObject* previous,
                         const FormObject* next, HFONT font)
    : kind_(object.kind) {
    const ControlClass control = ClassOf(object);
    if (!control.name) return;
    if (kind_ == ObjectKind::kTabs) ::InitCommonControls();
    // Each control starts a group of its own unless it continues the radio buttons before it.
    DWORD style = WS_CHILD | WS_GROUP | control.style;
    // The arrow keys move among radio buttons, and lists that scroll together share the last one's bar.
    if (previous && object.IsRadioBeside(*previous)) style &= ~WS_GROUP;
    if (next && object.IsListBeside(*next)) style &= ~WS_VSCROLL;
    handle_ = ::CreateWindowExW(control.extended_style, control.name, L"", style, 0, 0, 0, 0, parent,
                                ParamAddress<HMENU__>(id), nullptr, nullptr);
    Send(WM_SETFONT, reinterpret_cast<WPARAM>(font));
    // A themed page would not have the colour of the controls on it.
    if (kind_ == ObjectKind::kTabs) ::SetWindowTheme(handle_, L" ", L" ");
    // The list asks its parent for a row height while it is being created; this sets the one
    // `DrawRow` is laid out for.
    if (kind_ == ObjectKind::kList) Send(LB_SETITEMHEIGHT, 0, kRowHeight);
}

void FormControl::Show(const FormObject& object, bool shown) {
    if (!handle_) return;
    // A drawn object's control keeps the zero size it was created with.
    if (!object.IsDrawn()) Place(object.bounds);
    if (object.HasElements()) {
        kind_ == ObjectKind::kList ? ShowRows(object) : ShowChoices(object);
        // This must follow the filling, which clears the control's selection when it starts the
        // elements afresh.
        ShowSelection(object);
    } else if (Text() != object.text) {
        ::SetWindowTextW(handle_, WithLineFeeds(object.text).c_str());
    }
    if (kind_ == ObjectKind::kCheck || kind_ == ObjectKind::kRadio) {
        const bool mixed = object.three_state && object.number == FormObject::kMixed;
        // BST_CHECKED is 1 and BST_UNCHECKED is 0, so the comparison serves as the state. Without
        // `three_state`, a mixed number shows as checked.
        Send(BM_SETCHECK, mixed ? BST_INDETERMINATE : object.number != 0);
    }
    if (kind_ == ObjectKind::kEdit) Send(EM_SETREADONLY, object.is_read_only);
    ::EnableWindow(handle_, object.enabled);
    ::ShowWindow(handle_, shown ? SW_SHOWNA : SW_HIDE);
}

void FormControl::Place(HostRect bounds) {
    // `bounds_` starts at zero like the new window, so an unmoved control is not repainted.
    if (std::memcmp(&bounds, &bounds_, sizeof bounds) == 0) return;
    bounds_ = bounds;
    // Windows counts the opened list in the height of a pop-up, so the object's own height is not
    // used.
    const int height = kind_ == ObjectKind::kPopUp ? kDropHeight : bounds.bottom - bounds.top;
    ::MoveWindow(handle_, bounds.left, bounds.top, bounds.right - bounds.left, height, TRUE);
}

void FormControl::ShowRows(const FormObject& object) {
    // Only a new count calls for a reset, which would send the list back to its top; hence the
    // saved top row. Otherwise repainting is enough, as `DrawRow` fetches the texts anew.
    const bool is_resized = Send(LB_GETCOUNT) != std::ssize(object.elements);
    if (is_resized) {
        const LRESULT top_row = Send(LB_GETTOPINDEX);
        Send(LB_RESETCONTENT);
        Send(LB_SETCOUNT, object.elements.size());
        Send(LB_SETTOPINDEX, static_cast<WPARAM>(top_row));
    }
    ::InvalidateRect(handle_, nullptr, is_resized);
}

void FormControl::ShowChoices(const FormObject& object) {
    // Refilling would drop the selection, so it waits until a text or the count differs.
    if (std::ranges::equal(choices_, object.elements, {}, {}, &FormObject::Element::text)) return;
    choices_ = object.ElementTexts();
    const bool is_tabs = kind_ == ObjectKind::kTabs;
    Send(is_tabs ? TCM_DELETEALLITEMS : CB_RESETCONTENT);
    for (std::wstring& text : choices_) {
        TCITEMW tab = {};
        tab.mask = TCIF_TEXT;
        tab.pszText = text.data();
        // The index is never below the number of tabs already there, so each tab goes to the end.
        is_tabs ? Send(TCM_INSERTITEMW, choices_.size(), AddressParam(&tab))
                : Send(CB_ADDSTRING, 0, AddressParam(text.c_str()));
    }
}

void FormControl::ShowSelection(const FormObject& object) {
    // A list reports the row under the mouse only when the button is released.
    if (kind_ == ObjectKind::kList && ::GetCapture() == handle_) return;
    // The range is checked before the number is cut to an integer. With 5 elements, 3 selects
    // index 2, while 0 or 6 gives index -1, which clears the selection.
    const bool selects = object.number >= 1 && object.number <= static_cast<double>(object.elements.size());
    const int32_t wanted = selects ? static_cast<int32_t>(object.number) : 0;
    // Selecting a row again would scroll a list back to it while the user looks elsewhere.
    if (SelectedElement() != wanted) Send(MessagesOf(kind_).select, static_cast<WPARAM>(wanted - 1));
}

void FormControl::DrawRow(const FormObject& list, const DRAWITEMSTRUCT& row) {
    const bool selected = (row.itemState & ODS_SELECTED) != 0;
    // An empty list with the focus asks for row -1. That becomes element 0, for which `ElementAt`
    // gives an empty text.
    const std::wstring text = list.ElementAt(static_cast<int32_t>(row.itemID) + 1).text;
    ::SetBkColor(row.hDC, ::GetSysColor(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
    const int ink = list.enabled ? COLOR_WINDOWTEXT : COLOR_GRAYTEXT;
    ::SetTextColor(row.hDC, ::GetSysColor(selected ? COLOR_HIGHLIGHTTEXT : ink));
    ::ExtTextOutW(row.hDC, row.rcItem.left + kRowIndent, row.rcItem.top + 1, ETO_OPAQUE | ETO_CLIPPED,
                  &row.rcItem, text.data(), static_cast<UINT>(text.size()), nullptr);
    // The focus frame comes last, since the opaque text fills the whole row.
    if ((row.itemState & ODS_FOCUS) != 0) ::DrawFocusRect(row.hDC, &row.rcItem);
}

std::optional<int32_t> FormControl::TakeScroll() {
    const auto top_row = static_cast<int32_t>(Send(LB_GETTOPINDEX));
    // The new row is remembered whether or not it differs, so a scroll is reported once.
    return std::exchange(top_row_, top_row) != top_row ? std::optional(top_row) : std::nullopt;
}

void FormControl::ScrollTo(int32_t top_row) {
    // Remembering the row first keeps `TakeScroll` from reporting this as the user's scrolling.
    top_row_ = top_row;
    Send(LB_SETTOPINDEX, static_cast<WPARAM>(top_row));
}

std::wstring FormControl::Text() const {
    // The length leaves out the terminator, which Windows writes into the string's own closing
    // null; hence the + 1 below.
    std::wstring text(static_cast<size_t>(::GetWindowTextLengthW(handle_)), L'\0');
    ::GetWindowTextW(handle_, text.data(), static_cast<int>(text.size()) + 1);
    std::erase(text, L'\n');
    return text;
}

int32_t FormControl::SelectedElement() const {
    // Windows answers -1 when nothing is selected, which becomes 0.
    return static_cast<int32_t>(Send(MessagesOf(kind_).get_selected)) + 1;
}

LRESULT FormControl::Send(UINT message, WPARAM wparam, LPARAM lparam) const {
    return ::SendMessageW(handle_, message, wparam, lparam);
}

}  // namespace devhost
