#include "devhost/drags/side_windows.h"

#include "abi/mac_layer/system.h"
#include "devhost/drags/drag_list.h"
#include "devhost/host.h"
#include "devhost/script/script_state.h"

namespace devhost {
namespace {

constexpr LONG kGap = 8;
constexpr LONG kMainWidth = 760;
constexpr LONG kWidth = 480;
constexpr LONG kListHeight = 160;
constexpr LONG kAreaHeight = 480;

}  // namespace

SideWindows::SideWindows(Host& host, AreaWindow& main) : host_(host), main_(main) {
    host_.Get<ScriptState>().side_windows = this;
}

SideWindows::~SideWindows() {
    host_.Get<ScriptState>().side_windows = nullptr;
    main_.SetCompanion(nullptr);
    second_.reset();
    mac::SetMainWindow(main_.Handle());
}

RECT SideWindows::MakeRoom(LONG top, LONG height) const {
    RECT main = {};
    ::GetWindowRect(main_.Handle(), &main);
    ::MoveWindow(main_.Handle(), main.left, main.top, kMainWidth, main.bottom - main.top, TRUE);
    const LONG left = main.left + kMainWidth + kGap;
    return {left, main.top + top, left + kWidth, main.top + top + height};
}

uint32_t SideWindows::OpenArea() {
    if (second_ && second_->Reference() != 0) return second_->Reference();
    main_.SetCompanion(nullptr);
    second_.reset();
    second_ = std::make_unique<AreaWindow>(host_, L"Second area", AreaSetup{.object_name = L"Second"});
    mac::SetMainWindow(main_.Handle());
    main_.SetCompanion(second_.get());

    const RECT frame = MakeRoom(kListHeight + kGap, kAreaHeight);
    ::SetWindowLongPtrW(second_->Handle(), GWLP_HWNDPARENT, reinterpret_cast<LONG_PTR>(main_.Handle()));
    // A window manager gives the keyboard back only to a window that the task bar shows too.
    ::SetWindowLongW(second_->Handle(), GWL_EXSTYLE,
                     ::GetWindowLongW(second_->Handle(), GWL_EXSTYLE) | WS_EX_APPWINDOW);
    ::MoveWindow(second_->Handle(), frame.left, frame.top, kWidth, kAreaHeight, FALSE);
    ShowOpenWindows();
    return second_->Reference();
}

void SideWindows::OpenList(const std::vector<std::wstring>& elements, std::wstring method) {
    list_ = std::make_shared<DragList>(host_, main_.Handle(), MakeRoom(0, kListHeight), elements,
                                       std::move(method));
    host_.Get<Drags>().Add(list_);
    ShowOpenWindows();
}

void SideWindows::Show() {
    main_.Show();
    ShowOpenWindows();
}

void SideWindows::ShowOpenWindows() {
    if (!::IsWindowVisible(main_.Handle())) return;
    if (second_ && second_->Reference() != 0) ::ShowWindow(second_->Handle(), SW_SHOWNOACTIVATE);
    if (list_) ::ShowWindow(list_->Window(), SW_SHOWNOACTIVATE);
}

}  // namespace devhost
