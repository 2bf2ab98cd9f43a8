/*
 * Shows a list box whose elements can be dragged out and which takes drops from areas. A press on
 * an element stores its text in the list's variable and runs the drag; `Begin` then copies the
 * variable to the drag's pasteboard. `Drop` runs the method and appends its answer.
 */
#include "devhost/drags/drag_list.h"

#include "devhost/host.h"
#include "devhost/pasteboards/pasteboards.h"
#include "devhost/services/methods.h"
#include "devhost/services/variables.h"

namespace devhost {

// The object's address goes into the window before `Procedure` is installed, because `Procedure`
// reads it at every message. The standard procedure is fetched before it is replaced.
DragList::DragList(Host& host, HWND owner, RECT frame, const std::vector<std::wstring>& elements,
                   std::wstring method)
    : host_(host),
      method_(std::move(method)),
      list_(::CreateWindowExW(WS_EX_TOOLWINDOW, L"LISTBOX", L"List",
                              WS_POPUP | WS_CAPTION | WS_VSCROLL | LBS_NOINTEGRALHEIGHT, frame.left,
                              frame.top, frame.right - frame.left, frame.bottom - frame.top, owner, nullptr,
                              nullptr, nullptr)),
      standard_procedure_(reinterpret_cast<WNDPROC>(::GetWindowLongPtrW(list_, GWLP_WNDPROC))) {
    ::SetWindowLongPtrW(list_, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));
    ::SetWindowLongPtrW(list_, GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(Procedure));
    ::SendMessageW(list_, WM_SETFONT, reinterpret_cast<WPARAM>(::GetStockObject(DEFAULT_GUI_FONT)), FALSE);
    for (const std::wstring& element : elements) Append(element);
}

// Messages sent during the destruction still reach `Procedure`, which works because the members
// outlive this body.
DragList::~DragList() {
    ::DestroyWindow(list_);
}

RECT DragList::Bounds() const {
    RECT bounds = {};
    ::GetClientRect(list_, &bounds);
    return bounds;
}

void DragList::Append(std::wstring text) {
    ::SendMessageW(list_, LB_ADDSTRING, 0, reinterpret_cast<LPARAM>(text.c_str()));
    // The list box does not sort, so an element has the same index here and in the window.
    elements_.push_back(std::move(text));
}

LRESULT CALLBACK DragList::Procedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam) {
    auto* self = reinterpret_cast<DragList*>(::GetWindowLongPtrW(window, GWLP_USERDATA));
    switch (message) {
        case WM_LBUTTONDOWN:
        // The standard procedure does not see the press, so its own mouse tracking cannot compete
        // with the drag.
        case WM_LBUTTONDBLCLK: self->Press(lparam); return 0;
        // Closing is ignored; the window lasts as long as the object.
        case WM_CLOSE: return 0;
        default: return ::CallWindowProcW(self->standard_procedure_, window, message, wparam, lparam);
    }
}

void DragList::Press(LPARAM point) {
    const LRESULT hit = ::SendMessageW(list_, LB_ITEMFROMPOINT, 0, point);
    // A nonzero high word means a point outside the client area; the low word is the item's index.
    if (HIWORD(hit) != 0 || LOWORD(hit) >= elements_.size()) return;
    ::SendMessageW(list_, LB_SETCURSEL, LOWORD(hit), 0);
    // This has to come before `Run`, during which `Begin` reads the variable.
    host_.Get<Variables>().Set(Name(), Value::Text(elements_[LOWORD(hit)]));
    POINT start = {LOWORD(point), HIWORD(point)};
    ::ClientToScreen(list_, &start);
    // `Run` returns when the drag is over. `shared_from_this` needs the list to be owned by a
    // shared pointer.
    host_.Get<Drags>().Run(shared_from_this(), kForeignDragAction, start);
}

void DragList::Begin(void* drag) {
    host_.Get<Pasteboards>().OfDrag(drag).PutText(host_.Get<Variables>().At(Name()).AsText());
}

void DragList::Drop(const HostDropRecord& record) {
    const Methods& methods = host_.Get<Methods>();
    const Value source = Value::Long(static_cast<int32_t>(record.source_object));
    if (std::wstring text = methods.Run(methods.NumberOf(method_), {source}).AsText(); !text.empty())
        Append(std::move(text));
}

}  // namespace devhost
