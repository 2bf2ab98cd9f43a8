/*
 * Runs the window of an open form, between Windows, the form and the areas' procedures. Pump
 * offers each queued message to the areas first, then to dialog navigation, then to normal
 * dispatch; what reaches the window itself goes through HandleMessage, which turns it into calls
 * on the form. Refresh works the other way and writes the objects' values into the controls.
 * Controls, objects and control ids share one index, so their order must not change while the
 * window lives. Areas get nothing before OpenAreas has created them.
 */
#include "devhost/forms/form_window.h"

#include <commctrl.h>

#include <algorithm>
#include <stdexcept>

#include "abi/mac_layer/windows.h"
#include "devhost/encoding.h"
#include "devhost/forms/form.h"
#include "devhost/host.h"
#include "devhost/pictures/rendering.h"
#include "devhost/services/areas.h"
#include "devhost/services/processes.h"
#include "devhost/window/input_events.h"
#include "devhost/window/png_file.h"

namespace devhost {
namespace {

constexpr wchar_t kWindowClass[] = L"DevHostDialog";
// Without WS_VISIBLE the window stays hidden until Show, which leaves time to open the areas
// first.
constexpr DWORD kStyle = WS_POPUP | WS_CAPTION | WS_SYSMENU;
constexpr DWORD kExtendedStyle = WS_EX_DLGMODALFRAME | WS_EX_CONTROLPARENT;
// A negative height measures the characters themselves, without the leading above them.
constexpr int kFontHeight = -11;
/// Above the numbers that Windows sends for Return and Escape.
constexpr int kFirstControlID = 100;
/// An area is never told of pages: it gets no events while its own does not show.
constexpr int16_t kAlwaysVisible = -1;
constexpr int32_t kTopLeftPictureMode = 1;

RECT ToRect(HostRect rect) {
    return {rect.left, rect.top, rect.right, rect.bottom};
}

/// Selects the text of an edit box.
void FocusControl(HWND control) {
    ::SetFocus(control);
    // Only controls that report this flag understand EM_SETSEL; 0 to -1 selects everything.
    if (::SendMessageW(control, WM_GETDLGCODE, 0, 0) & DLGC_HASSETSEL)
        ::SendMessageW(control, EM_SETSEL, 0, -1);
}

/// Whether the key works the form, also while an area has the focus.
bool IsFormKey(WPARAM key) {
    return key == VK_TAB || key == VK_ESCAPE;
}

/// The next row after the selected one, from 0, that begins with the character; -1 when there is none.
LRESULT NextRowWith(const FormObject& list, wchar_t initial) {
    const size_t count = list.elements.size();
    // The selected number counts from 1, so as a row from 0 it already means the next one. With 2
    // of 5 selected the search runs through rows 2, 3, 4, 0, 1; with 5 of 5 the remainder wraps it
    // to row 0. The selected row comes last.
    const auto start = static_cast<size_t>(std::clamp<double>(list.number, 0, static_cast<double>(count)));
    for (size_t step = 0; step < count; ++step) {
        const size_t row = (start + step) % count;
        if (IsSameName(list.elements[row].text.substr(0, 1), {&initial, 1})) return static_cast<LRESULT>(row);
    }
    return -1;
}

/// A little above the middle of the owner, or of the screen.
RECT CentredOver(HWND owner, SIZE size) {
    // Works out a client area, to which the caller adds the frame. Over an owner from 0 to 1000
    // across and 0 to 800 down, a size of 400 by 200 gets left 300 and top 200. The lower limit of
    // 32 keeps the caption on the screen when the owner is small or lies far up or left.
    RECT outer = {};
    ::GetWindowRect(owner ? owner : ::GetDesktopWindow(), &outer);
    constexpr LONG kRoomForFrame = 32;
    const LONG left = std::max(kRoomForFrame, (outer.left + outer.right - size.cx) / 2);
    const LONG top = std::max(kRoomForFrame, outer.top + (outer.bottom - outer.top - size.cy) / 3);
    return {left, top, left + size.cx, top + size.cy};
}

HWND MakeWindow(WNDPROC procedure, HWND owner, const std::wstring& title, SIZE size, HostRect frame,
                DWORD style) {
    // Registering fails once the class exists. The result is ignored, since the window is then
    // made from the class that is already there.
    WNDCLASSW window_class = {};
    window_class.lpfnWndProc = procedure;
    window_class.hCursor = ::LoadCursorA(nullptr, reinterpret_cast<LPCSTR>(IDC_ARROW));
    window_class.hbrBackground = ::GetSysColorBrush(COLOR_BTNFACE);
    window_class.lpszClassName = kWindowClass;
    ::RegisterClassW(&window_class);
    // A frame without width counts as none. Either rectangle is a client area, which the next call
    // enlarges by the caption and borders.
    RECT outer = frame.right > frame.left ? ToRect(frame) : CentredOver(owner, size);
    ::AdjustWindowRectEx(&outer, style, FALSE, kExtendedStyle);
    const HWND window = ::CreateWindowExW(kExtendedStyle, kWindowClass, title.c_str(), style, outer.left,
                                          outer.top, outer.right - outer.left, outer.bottom - outer.top,
                                          owner, nullptr, nullptr, nullptr);
    if (!window) throw std::runtime_error("cannot make a window");
    return window;
}

DWORD StyleOf(Form& form) {
    return std::ranges::any_of(form.Objects(), &FormObject::stretches) ? kStyle | WS_THICKFRAME : kStyle;
}

HFONT MakeDialogFont() {
    LOGFONTW font = {};
    font.lfHeight = kFontHeight;
    font.lfCharSet = DEFAULT_CHARSET;
    // The structure starts zeroed and at most 31 characters are copied, so the name stays
    // terminated.
    std::wstring_view(L"Tahoma").copy(font.lfFaceName, LF_FACESIZE - 1);
    return ::CreateFontIndirectW(&font);
}

}  // namespace

FormWindow::FormWindow(Host& host, Form& form, const std::wstring& title, SIZE size, HostRect frame)
    : host_(host),
      form_(form),
      owner_(::GetActiveWindow()),
      window_(MakeWindow(Procedure, owner_, title, size, frame, StyleOf(form))),
      port_(mac::NewWindowPort(window_)),
      font_(MakeDialogFont()),
      size_(size) {
    // Must come before the controls are made, so that they get the final bounds. For a design of
    // 300 by 200 in a frame of 340 by 220, a stretching object grows by 40 and 20 here.
    StretchObjects();
    const std::deque<FormObject>& objects = form_.Objects();
    // For the first object, index - 1 wraps round to the largest size_t, fails the bounds check
    // and gives null, as does the place after the last object.
    const auto at = [&](size_t index) { return index < objects.size() ? &objects[index] : nullptr; };
    for (size_t index = 0; index < objects.size(); ++index) {
        controls_.emplace_back(window_, kFirstControlID + static_cast<int>(index), objects[index],
                               at(index - 1), at(index + 1), font_);
    }
    // Tabs lie behind the controls of their pages.
    for (const FormObject& object : form_.Objects()) {
        if (object.kind != ObjectKind::kTabs) continue;
        ::SetWindowPos(ControlOf(object), HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    }
    ::SetWindowLongPtrW(window_, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
}

// The window's pointer to this object goes first, so that the messages sent by DestroyWindow get
// default handling. The font goes last, after the controls that use it.
FormWindow::~FormWindow() {
    ::SetWindowLongPtrW(window_, GWLP_USERDATA, 0);
    modal_.reset();  // First, or another program would get the keyboard.
    mac::DisposePort(port_);
    ::DestroyWindow(window_);
    ::DeleteObject(font_);
}

// Compares addresses, so the object must be the form's own; a copy finds nothing.
HWND FormWindow::ControlOf(const FormObject& object) const {
    for (size_t index = 0; index < controls_.size(); ++index) {
        if (&form_.Objects()[index] == &object) return controls_[index].Handle();
    }
    return nullptr;
}

void FormWindow::Show(bool modal) {
    // Comes before the visibility check, so a window already shown can still become modal. A later
    // call with false does not undo it.
    if (modal && !modal_) modal_.emplace(window_);
    if (::IsWindowVisible(window_)) return;
    for (FormObject& object : form_.Objects()) {
        const HWND control = ControlOf(object);
        // Asks the areas, which must be open by now: one without a reference counts as not
        // focusable, and Tab would pass it by.
        if (IsFocusableArea(object))
            ::SetWindowLongW(control, GWL_STYLE, ::GetWindowLongW(control, GWL_STYLE) | WS_TABSTOP);
    }
    ::ShowWindow(window_, SW_SHOWNORMAL);
    ::SetForegroundWindow(window_);
    if (const FormObject* focused = form_.Focused()) return MoveFocusTo(*focused);
    // The form has no focused object yet, so Windows picks the first tab stop and FollowFocus
    // reports it to the form.
    FocusControl(::GetNextDlgTabItem(window_, nullptr, FALSE));
    FollowFocus();
}

void FormWindow::Refresh() {
    // Changing a control makes it send notifications such as EN_CHANGE. HandleCommand drops them
    // while this is set, or the form would take its own values for the user's input.
    is_refreshing_ = true;
    for (size_t index = 0; index < controls_.size(); ++index) {
        const FormObject& object = form_.Objects()[index];
        controls_[index].Show(object, form_.IsShown(object));
        const RECT bounds = ToRect(object.bounds);
        // Pictures and areas are painted by the window itself, so their part of it has to be
        // marked for Paint.
        if (object.IsDrawn()) ::InvalidateRect(window_, &bounds, TRUE);
    }
    is_refreshing_ = false;
    // A control that can no longer be used would swallow the keys.
    if (const FormObject* focused = form_.Focused();
        focused && !form_.IsUsable(*focused) && ::GetActiveWindow() == window_) {
        ::SetFocus(::GetNextDlgTabItem(window_, ControlOf(*focused), FALSE));
    }
}

void FormWindow::MoveFocusTo(const FormObject& object) {
    const HWND control = ControlOf(object);
    // In a hidden window nothing happens yet: Show puts the focus on the form's focused object
    // later.
    if (!control || !::IsWindowVisible(window_)) return;
    ::SetFocus(control);
    if (object.kind == ObjectKind::kEdit) ::SendMessageW(control, EM_SETSEL, 0, -1);
}

void FormWindow::Pump() {
    // Stops as soon as the form has something pending and leaves the other messages queued for the
    // next call.
    for (MSG message; !form_.HasPending() && ::PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);) {
        // The areas come first, because IsDialogMessageW would use up keys such as the arrows and
        // Return.
        if (!OfferToAreas(message) && !::IsDialogMessageW(window_, &message)) {
            ::TranslateMessage(&message);
            ::DispatchMessageW(&message);
        }
        // Tab or a click can move the focus without a word to the form, so it is compared after
        // each message.
        FollowFocus();
    }
    // An event is taken even when no object has the focus, so that the loop always empties what
    // was posted.
    while (const auto posted = host_.Get<NativeEvents>().TakePosted()) {
        if (FormObject* focused = form_.Focused()) SendInput(*focused, *posted);
    }
    for (FormObject& object : form_.Objects()) SendToArea(object, MakeAreaEvent(AreaEvent::kIdle));
    host_.Get<Processes>().Yield();
}

void FormWindow::FollowFocus() {
    const HWND focus = ::GetFocus();
    if (!focus || ::GetParent(focus) != window_) return;
    if (FormObject* object = ObjectOf(::GetDlgCtrlID(focus))) form_.Focus(*object);
}

void FormWindow::SaveScreenshot(const std::wstring& path) {
    // The pixels are copied from the window on the screen, so it has to be shown and fully redrawn
    // first.
    Show(false);
    ::RedrawWindow(window_, nullptr, nullptr,
                   RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN | RDW_UPDATENOW);
    RECT client = {};
    ::GetClientRect(window_, &client);
    const HDC window_dc = ::GetDC(window_);
    const std::unique_ptr<HBITMAP__, decltype(&::DeleteObject)> bitmap(
        ::CreateCompatibleBitmap(window_dc, client.right, client.bottom), ::DeleteObject);
    const HDC dc = ::CreateCompatibleDC(window_dc);
    ::SelectObject(dc, bitmap.get());
    ::BitBlt(dc, 0, 0, client.right, client.bottom, window_dc, 0, 0, SRCCOPY);
    ::DeleteDC(dc);
    ::ReleaseDC(window_, window_dc);
    // The device context is deleted before this, as a bitmap cannot be deleted while it is
    // selected in one.
    SaveAsPng(bitmap.get(), path);
}

HostPoint FormWindow::PointerWithin(const FormObject& object) const {
    // The rectangle is mapped as two points, so that it can be compared with the pointer, which is
    // in screen coordinates.
    RECT bounds = ToRect(object.bounds);
    ::MapWindowPoints(window_, nullptr, reinterpret_cast<POINT*>(&bounds), 2);
    POINT pointer = {};
    ::GetCursorPos(&pointer);
    if (!::IsWindowVisible(window_) || !::PtInRect(&bounds, pointer)) pointer = {bounds.left, bounds.top};
    return {static_cast<int16_t>(pointer.y), static_cast<int16_t>(pointer.x)};
}

LRESULT CALLBACK FormWindow::Procedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    // Null while the window is being made and once the destructor has begun; such messages go to
    // the system.
    auto* self = reinterpret_cast<FormWindow*>(::GetWindowLongPtrW(window, GWLP_USERDATA));
    const MSG whole = WholeMessage(window, message, wparam, lparam);
    const std::optional<LRESULT> answer = self ? self->HandleMessage(whole) : std::nullopt;
    return answer ? *answer : ::DefWindowProcW(window, message, wparam, lparam);
}

std::optional<LRESULT> FormWindow::HandleMessage(const MSG& message) {
    switch (message.message) {
        case WM_PAINT: Paint(); return 0;
        case WM_SIZE: StretchObjects(); return 0;
        case WM_CLOSE: form_.Escape(); return 0;
        case WM_COMMAND: HandleCommand(LOWORD(message.wParam), HIWORD(message.wParam)); return 0;
        case WM_NOTIFY:
            if (const auto* notice = ParamAddress<NMHDR>(message.lParam);
                notice->code == static_cast<UINT>(TCN_SELCHANGE)) {
                // A new tab is passed on as a list's new selection, so tabs and lists share one
                // path to Form::Choose.
                HandleCommand(static_cast<int>(notice->idFrom), LBN_SELCHANGE);
            }
            return 0;
        case WM_DRAWITEM: DrawListRow(*ParamAddress<DRAWITEMSTRUCT>(message.lParam)); return TRUE;
        case WM_CHARTOITEM: {
            const FormObject* list = ObjectOf(::GetDlgCtrlID(ParamAddress<HWND__>(message.lParam)));
            // A row makes the list box act on that row; -1 leaves the key to its default action.
            return list ? NextRowWith(*list, LOWORD(message.wParam)) : -1;
        }
        case WM_NEXTDLGCTL:  // The access key of a label.
            // With a nonzero low word, wParam is the control's handle. Otherwise it gives the
            // direction, and nonzero means the previous control.
            FocusControl(LOWORD(message.lParam) != 0
                             ? reinterpret_cast<HWND>(message.wParam)
                             : ::GetNextDlgTabItem(window_, ::GetFocus(), message.wParam != 0));
            return 0;
        case WM_SETFOCUS:
            // When the window itself gets the focus, it hands it on to the control, or typed keys
            // would go nowhere.
            if (const FormObject* focused = form_.Focused()) ::SetFocus(ControlOf(*focused));
            return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONUP:
        case WM_RBUTTONDOWN:
        case WM_RBUTTONUP:
        case WM_MOUSEMOVE: HandleMouse(message); return 0;
        default: return std::nullopt;
    }
}

void FormWindow::StretchObjects() {
    RECT client = {};
    ::GetClientRect(window_, &client);
    // Stores the new size along with reading the old one, so each change is applied once: from 300
    // to 340 wide adds 40 to the right edge, and back to 300 takes them off again.
    const SIZE former = std::exchange(size_, {client.right, client.bottom});
    for (FormObject& object : form_.Objects()) {
        if (!object.stretches) continue;
        object.bounds.right += static_cast<int16_t>(size_.cx - former.cx);
        object.bounds.bottom += static_cast<int16_t>(size_.cy - former.cy);
        // The host's own record of the area is brought up to date before the event, so that the
        // procedure finds the new bounds there.
        if (object.area_reference != 0) host_.Get<Areas>().At(object.area_reference).bounds = object.bounds;
        SendToArea(object, MakeAreaEvent(AreaEvent::kGeometryChanged));
        ::InvalidateRect(window_, nullptr, TRUE);
    }
}

void FormWindow::HandleCommand(int id, int code) {
    if (is_refreshing_) return;
    // Dialog navigation sends these two ids for Escape and Return. Both lie below the first
    // control's id, so the index check further down ends the call.
    if (id == IDCANCEL) form_.Escape();
    if (id == IDOK) form_.Return();
    const auto index = static_cast<size_t>(id - kFirstControlID);
    if (index >= controls_.size()) return;
    FormObject& object = form_.Objects()[index];
    if (object.kind == ObjectKind::kEdit) {
        if (code == EN_CHANGE) form_.Type(object, controls_[index].Text());
    } else if (!object.HasElements()) {
        if (code == BN_CLICKED) form_.Click(object);
    } else if (object.kind == ObjectKind::kPopUp) {
        HandlePopUp(object, controls_[index], code);
    } else if (code == LBN_SELCHANGE) {
        form_.Choose(object, controls_[index].SelectedElement());
    } else if (code == LBN_DBLCLK && object.kind == ObjectKind::kList) {
        form_.DoubleClick(object);
    }
}

/// In an open list the keys only lead to an element: Return chooses it, and Escape or a click elsewhere goes
/// back to the old one. A click on an element is reported after the list has closed.
void FormWindow::HandlePopUp(FormObject& object, FormControl& control, int code) {
    // Until Form::Choose is called, the object's number is still the old element, which tells
    // whether the control has moved on.
    const bool is_new = control.SelectedElement() != static_cast<int32_t>(object.number);
    switch (code) {
        case CBN_DROPDOWN: keys_have_moved_ = false; return;
        case CBN_SELCHANGE:
            if (control.IsListOpen()) {
                // Only notes the move, as the user may still cancel.
                keys_have_moved_ = true;
            } else if (is_new || !keys_have_moved_) {
                // A click on the element already selected counts as a choice too, provided that no
                // keys have moved the selection since the list opened.
                form_.Choose(object, control.SelectedElement());
            }
            return;
        case CBN_SELENDOK:
            // With element 2 selected, arrows to 4 and Return choose 4; arrows to 3 and back
            // choose nothing. Without keys this is left to CBN_SELCHANGE, or a click would be
            // reported twice.
            if (keys_have_moved_ && is_new) form_.Choose(object, control.SelectedElement());
            return;
        // The object still holds the old element, so showing it again undoes what the keys did.
        case CBN_SELENDCANCEL: control.ShowSelection(object); return;
        default: return;
    }
}

FormObject* FormWindow::ObjectOf(int id) const {
    // One comparison covers both ends: id 100 gives 0, while 99 gives -1, which the cast turns
    // into the largest size_t.
    const auto index = static_cast<size_t>(id - kFirstControlID);
    return index < controls_.size() ? &form_.Objects()[index] : nullptr;
}

void FormWindow::DrawListRow(const DRAWITEMSTRUCT& row) {
    const FormObject* list = ObjectOf(static_cast<int>(row.CtlID));
    if (!list) return;
    FormControl::DrawRow(*list, row);
    // A list tells nobody that it scrolls, but it has to draw the rows that appear.
    const std::optional<int32_t> top_row = controls_[row.CtlID - kFirstControlID].TakeScroll();
    for (size_t index = 0; top_row && index < controls_.size(); ++index) {
        // The list that scrolled is not beside itself, so only its neighbours are moved.
        if (form_.Objects()[index].IsListBeside(*list)) controls_[index].ScrollTo(*top_row);
    }
}

FormObject* FormWindow::DrawnObjectAt(POINT where) const {
    for (FormObject& object : form_.Objects()) {
        const RECT bounds = ToRect(object.bounds);
        // Where objects overlap, the first in the form's order wins. PtInRect leaves out the right
        // and bottom edges.
        if (object.IsDrawn() && form_.IsUsable(object) && ::PtInRect(&bounds, where)) return &object;
    }
    return nullptr;
}

void FormWindow::HandleMouse(const MSG& message) {
    FormObject* object = DrawnObjectAt(PointOf(message));
    if (!object) return;
    // The focus moves before the input is sent, so that the area already has it when the press
    // arrives.
    if (message.message == WM_LBUTTONDOWN || message.message == WM_RBUTTONDOWN) FocusArea(*object);
    SendInput(*object, {message, message});
    if (message.message == WM_LBUTTONDOWN) form_.Click(*object);
}

bool FormWindow::OfferToAreas(const MSG& message) {
    // The queue belongs to the whole thread, so messages for other windows turn up here as well.
    if (message.hwnd != window_ && !::IsChild(window_, message.hwnd)) return false;
    if (message.message == WM_MOUSEWHEEL) {
        // The wheel works on what lies under the pointer, whatever has the focus, and its position
        // is in screen coordinates. An object found there keeps the message even if it makes no
        // use of it.
        POINT where = PointOf(message);
        ::ScreenToClient(window_, &where);
        FormObject* object = DrawnObjectAt(where);
        if (object) SendInput(*object, {message, message});
        return object != nullptr;
    }
    FormObject* area = form_.Focused();
    const bool is_key = message.message == WM_KEYDOWN || message.message == WM_KEYUP;
    if (!is_key || IsFormKey(message.wParam) || !area || area->area_reference == 0) return false;
    MSG typed = message;
    // Translating puts the character in the queue. It is taken out at once, so that the area gets
    // key and character as one event and no control sees the character later.
    if (::TranslateMessage(&message)) ::PeekMessageW(&typed, message.hwnd, WM_CHAR, WM_CHAR, PM_REMOVE);
    // An unused Return goes on to the form, where it can still work as its default action. Other
    // keys end here, used or not.
    return SendInput(*area, {message, typed}) != AreaAnswer::kNotUsed || message.wParam != VK_RETURN;
}

AreaAnswer FormWindow::SendInput(FormObject& area, const NativeEvents::Event& input) {
    const std::optional<EventRecord> event = TranslateInput(input);
    if (!event) return AreaAnswer::kNotUsed;
    // A named local lives until the area's procedure has returned; a temporary would end on this
    // line.
    const NativeEvents::Current current(host_.Get<NativeEvents>(), input);
    return SendToArea(area, *event);
}

bool FormWindow::IsFocusableArea(FormObject& object) {
    return SendToArea(object, MakeAreaEvent(AreaEvent::kIsFocusable)) == AreaAnswer::kFocusable;
}

void FormWindow::FocusArea(FormObject& area) {
    if (!IsFocusableArea(area)) return;
    MoveFocusTo(area);
    // Tells the form at once and does not wait for the next FollowFocus.
    form_.Focus(area);
}

void FormWindow::PassAreaFocus(FormObject* from, FormObject& to) {
    // The old area gives the focus up before the new one takes it. SendToArea skips whichever is
    // not an area.
    if (from) SendToArea(*from, MakeAreaEvent(AreaEvent::kGiveUpFocus));
    SendToArea(to, MakeAreaEvent(AreaEvent::kTakeFocus));
}

void FormWindow::PressKeyInArea(FormObject& area, UINT key) {
    FocusArea(area);
    // Takes the path of a real key, which leads to the object that the form has focused. Tab and
    // Escape therefore never reach the area.
    for (const UINT message : {WM_KEYDOWN, WM_KEYUP}) OfferToAreas({window_, message, key, 0, 0, {}});
}

void FormWindow::Paint() {
    // BeginPaint also marks the window as painted; without it Windows would keep sending WM_PAINT.
    PAINTSTRUCT paint;
    ::BeginPaint(window_, &paint);
    for (FormObject& object : form_.Objects()) {
        if (!form_.IsShown(object)) continue;
        if (!object.picture.empty()) {
            Rendering(object.picture).Draw(paint.hdc, ToRect(object.bounds), kTopLeftPictureMode, 1, false);
        }
        if (object.draw) object.draw(paint.hdc);
        // Comes last, so that an area draws over its picture.
        SendToArea(object, MakeAreaEvent(AreaEvent::kUpdate));
    }
    ::EndPaint(window_, &paint);
}

void FormWindow::OpenAreas() {
    for (FormObject& object : form_.Objects()) {
        if (!object.area_procedure) continue;
        // Lives only for this pass, so the area's procedure can read it only during the create
        // event.
        AreaCreationRecord creation = {.is_enterable = true, .form_page = kAlwaysVisible};
        EventRecord create = MakeAreaEvent(AreaEvent::kCreate);
        create.message = AddressParam(&creation);
        SendToArea(object, create);
        // The procedure stores its reference while it handles the create event. If it is still 0,
        // the area did not open and gets no further events.
        if (object.area_reference == 0) continue;
        Areas::Area& area = host_.Get<Areas>().At(object.area_reference);
        area.window = window_;
        area.bounds = object.bounds;
    }
}

void FormWindow::CloseAreas() {
    for (FormObject& object : form_.Objects()) {
        object.draw = nullptr;
        EventRecord close = MakeAreaEvent(AreaEvent::kClose);
        close.message = kForcedClose;
        SendToArea(object, close);
        // The reference is cleared only after the close event, which needs it. From then on
        // SendToArea sends this area nothing.
        if (object.area_reference != 0) host_.Get<Areas>().Forget(std::exchange(object.area_reference, 0));
    }
}

void FormWindow::ClickArea(FormObject& area, POINT where) {
    // From the area to the window, then to the screen: 5, 7 in an area at 50, 30 gives 55, 37 in
    // the window.
    POINT point = {area.bounds.left + where.x, area.bounds.top + where.y};
    ::ClientToScreen(window_, &point);
    FocusArea(area);
    for (const EventCode code : {EventCode::kMouseDown, EventCode::kMouseUp}) {
        SendToArea(area,
                   {.what = code, .where = {static_cast<int16_t>(point.y), static_cast<int16_t>(point.x)}});
    }
    form_.Click(area);
}

AreaAnswer FormWindow::SendToArea(FormObject& area, EventRecord event) {
    // A reference of 0 means not yet open or already closed, so only the create event may pass.
    // Callers can thus send to any object without checking its kind.
    if (!area.area_procedure || (area.area_reference == 0 && AreaEventOf(event) != AreaEvent::kCreate))
        return AreaAnswer::kNotUsed;
    // The procedure draws in the current port, so the form's is set for the call and the former
    // one put back, which also keeps nested calls in order.
    const mac::Port outer_port = mac::GetPort();
    mac::SetPort(port_);
    const CountedText255 name = ToCounted(area.name);
    HostRect bounds = area.bounds;
    // The reference is the object's own, so the procedure can set it. Name and bounds are copies,
    // and changes to them are lost; the answer comes back in the event.
    area.area_procedure(&area.area_reference, &name, &bounds, &event);
    mac::SetPort(outer_port);
    return AnswerOf(event);
}

}  // namespace devhost
