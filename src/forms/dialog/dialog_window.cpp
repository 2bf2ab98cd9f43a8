// A dialog's window and its pop-up menus.

#include "abi/mac_layer/windows.h"
#include "forms/dialog/dial_orbis.h"
#include "views/menus/text_menu.h"

namespace oldpack {
namespace {

constexpr int32_t kKeepSide = -1;
constexpr int16_t kWithSizeBox = 4;
constexpr int16_t kWithZoomBox = 8;

std::optional<int16_t> WindowKindOf(VFormStyle style, bool size_box, bool zoom_box) {
    using mac::WindowVariant;
    const auto kind = [](WindowVariant variant) { return static_cast<int16_t>(variant); };
    switch (style) {
        case VFormStyle::kModal: return kind(WindowVariant::kModalDialog);
        case VFormStyle::kMovableModal: return kind(WindowVariant::kMovableDialog);
        case VFormStyle::kPlainBox: return kind(WindowVariant::kPlainBox);
        case VFormStyle::kShadowBox: return kind(WindowVariant::kShadowBox);
        case VFormStyle::kDocument:
            if (zoom_box)
                return kind(size_box ? WindowVariant::kZoomDocument : WindowVariant::kFixedZoomDocument);
            return kind(size_box ? WindowVariant::kDocument : WindowVariant::kFixedDocument);
        case VFormStyle::kFloating:
        case VFormStyle::kPalette:
            return kFloatingFormWindow + (size_box ? kWithSizeBox : 0) + (zoom_box ? kWithZoomBox : 0);
    }
    return std::nullopt;
}

VRect ClientOnScreen(HWND window) {
    RECT client = {};
    ::GetClientRect(window, &client);
    ::MapWindowPoints(window, nullptr, reinterpret_cast<POINT*>(&client), 2);
    return VRect(client);
}

}  // namespace

void VDialOrbis::ShowForm(bool show) {
    mac::SetWindowVisible(window_, show);
    hidden_ = !show;
}

void VDialOrbis::SelectForm() {
    if (window_ && !hidden_) ::BringWindowToTop(GetNativeWindow());
}

void VDialOrbis::SetWindowStyle(VFormStyle style, bool size_box, bool zoom_box, bool open_flag) {
    if (window_) return;
    open_flag_ = open_flag;
    if (const auto kind = WindowKindOf(style, size_box, zoom_box)) window_kind_ = kind;
}

void VDialOrbis::SetWindowSize(int32_t width, int32_t height) {
    const std::optional<VExtent> size = GetWindowSize();
    if (!size) return;
    Ask(Service::kSizeFormWindow, {},
        {.param2 = width == kKeepSide ? size->width : width,
         .param3 = height == kKeepSide ? size->height : height});
}

std::optional<VExtent> VDialOrbis::GetWindowSize() const {
    if (!window_) return std::nullopt;
    return ClientOnScreen(GetNativeWindow()).Size();
}

void VDialOrbis::SetWindowFrame(const VRect& frame) {
    if (!window_) {
        frame_ = frame;
        return;
    }
    mac::MoveWindowContent(window_, static_cast<int16_t>(frame.left), static_cast<int16_t>(frame.top));
    mac::SizeWindowContent(window_, static_cast<int16_t>(frame.width), static_cast<int16_t>(frame.height));
}

VRect VDialOrbis::GetWindowFrame() {
    if (window_) frame_ = ClientOnScreen(GetNativeWindow());
    return frame_;
}

void VDialOrbis::SetWindowTitle(const VStringView& title) {
    title_ = title.View();
    if (window_) ::SetWindowTextW(GetNativeWindow(), title_.c_str());
}

void VDialOrbis::PopUpMenu(VResourceFile_base& file, int16_t menu_id, VPoint where, Name object,
                           bool small_font) {
    VTextMenu menu(this, command_id::kNone, &file, menu_id);
    TrackMenuAt(menu, where, object, small_font);
}

void VDialOrbis::TrackMenuAt(VMenu& menu, VPoint where, Name object, bool small_font) {
    const VRect frame = GetWindowFrame();
    where.MoveBy(frame.left, frame.top);
    if (!object.empty()) {
        const VRect rect = GetObjectRect(object);
        where.MoveBy(rect.left, rect.top);
    }
    menu.SetSmallFont(small_font);
    menu.TrackPopup(where);
}

}  // namespace oldpack
