#include "graphics/gdi/gdi_objects.h"
#include "text/engine/text_host.h"

namespace oldpack {
namespace {

bool IsRightToLeftSystem() {
    const WORD language = PRIMARYLANGID(LANGIDFROMLCID(::GetSystemDefaultLCID()));
    return language == LANG_ARABIC || language == LANG_HEBREW || language == LANG_FARSI;
}

void Fill(HDC dc, const VRect& rect, COLORREF color) {
    if (rect.IsEmpty()) return;
    const StBackColor back(dc, color);
    const RECT edges = rect.ToRECT();
    ::ExtTextOutW(dc, 0, 0, ETO_OPAQUE, &edges, nullptr, 0, nullptr);
}

/// Fills what lies between two nested rectangles.
void FillBetween(HDC dc, const VRect& outer, const VRect& inner, COLORREF color) {
    Fill(dc, VRect::Signed(outer.left, outer.top, outer.width, inner.top - outer.top), color);
    Fill(dc, VRect::Signed(outer.left, inner.Bottom(), outer.width, outer.Bottom() - inner.Bottom()), color);
    Fill(dc, VRect::Signed(outer.left, inner.top, inner.left - outer.left, inner.height), color);
    Fill(dc, VRect::Signed(inner.Right(), inner.top, outer.Right() - inner.Right(), inner.height), color);
}

void FillTopAndLeftEdges(HDC dc, const VRect& rect, int system_color) {
    Fill(dc, {rect.left, rect.top, rect.width, 1}, ::GetSysColor(system_color));
    Fill(dc, {rect.left, rect.top, 1, rect.height}, ::GetSysColor(system_color));
}

void FillRightEdge(HDC dc, const VRect& rect, int system_color) {
    Fill(dc, {rect.Right() - 1, rect.top, 1, rect.height}, ::GetSysColor(system_color));
}

void FillBottomEdge(HDC dc, const VRect& rect, int system_color) {
    Fill(dc, {rect.left, rect.Bottom() - 1, rect.width, 1}, ::GetSysColor(system_color));
}

/// In the coordinates of the window's parent.
VRect OuterBorderOf(HWND window) {
    RECT edges = {};
    ::GetWindowRect(window, &edges);
    ::MapWindowPoints(nullptr, ::GetParent(window), reinterpret_cast<POINT*>(&edges), 2);
    return VRect(edges).InsetBy(-::GetSystemMetrics(SM_CXBORDER), -::GetSystemMetrics(SM_CYBORDER));
}

}  // namespace

void CTxtWinHost::SetClientSize(VExtent size) {
    if (std::exchange(client_size_, size) != size) Announce(TXTBIT_CLIENTRECTCHANGE | TXTBIT_EXTENTCHANGE);
}

void CTxtWinHost::SetInsets(const TextInsets& insets) {
    insets_ = insets;
    Announce(TXTBIT_CLIENTRECTCHANGE | TXTBIT_EXTENTCHANGE);
    TxInvalidateRect(nullptr, TRUE);
}

VRect CTxtWinHost::WithoutInsets(const VRect& rect) const {
    const VRect inner =
        VRect::Signed(rect.left + insets_.left, rect.top + insets_.top,
                      rect.width - insets_.left - insets_.right, rect.height - insets_.top - insets_.bottom);
    return inner.IsEmpty() ? rect : inner;
}

void CTxtWinHost::Draw(HDC dc, const VRect& bounds) {
    const bool is_in_place = WithoutInsets(bounds) == GetFormattingRect();
    const DWORD layout = ::GetLayout(dc);
    if (layout == GDI_ERROR || !(layout & LAYOUT_RTL)) return DrawUnmirrored(dc, bounds, is_in_place);

    // The text services would draw mirrored letters.
    POINT origin = {};
    POINT viewport = {};
    ::LPtoDP(dc, &origin, 1);
    ::SetLayout(dc, layout & ~LAYOUT_RTL);
    ::GetViewportOrgEx(dc, &viewport);
    const int32_t right = origin.x - bounds.left - viewport.x + (IsRightToLeftSystem() ? 1 : 0);
    DrawUnmirrored(dc, {right - bounds.width, bounds.top, bounds.width, bounds.height}, is_in_place);
    ::SetLayout(dc, layout);
}

void CTxtWinHost::DrawUnmirrored(HDC dc, const VRect& bounds, bool is_in_place) {
    if (!services_ || bounds.IsEmpty()) return;
    const VRect inner = WithoutInsets(bounds);
    if (!Has(text_option::kTransparent)) FillBetween(dc, bounds, inner, background_);

    RECT update = inner.ToRECT();
    const RECTL edges = {update.left, update.top, update.right, update.bottom};
    drawn_size_ = inner.Size();
    if (!is_in_place) Announce(TXTBIT_EXTENTCHANGE);
    services_->TxDraw(DVASPECT_CONTENT, 0, nullptr, nullptr, dc, nullptr, &edges, nullptr, &update, nullptr,
                      0, window_ && is_in_place_active_ ? TXTVIEW_ACTIVE : TXTVIEW_INACTIVE);
    drawn_size_.reset();
    if (!is_in_place) Announce(TXTBIT_CLIENTRECTCHANGE | TXTBIT_EXTENTCHANGE);
}

void CTxtWinHost::DrawSunkenBorder(HDC dc) const {
    if (!window_) return;
    const bool has_vertical_bar = HasScrollBar(SB_VERT);
    const bool has_horizontal_bar = HasScrollBar(SB_HORZ);
    RECT edges = {};
    ::GetWindowRect(window_, &edges);
    const VRect whole({}, VRect(edges).Size());
    FillTopAndLeftEdges(dc, whole, COLOR_WINDOWFRAME);

    VRect beside_bars = whole;
    if (has_horizontal_bar) beside_bars.height -= ::GetSystemMetrics(SM_CYHSCROLL);
    if (has_vertical_bar) beside_bars.width -= ::GetSystemMetrics(SM_CXVSCROLL);
    if (Has(text_option::kScrollBarOnLeft)) beside_bars.left = whole.width - beside_bars.width;
    if (!has_vertical_bar) FillRightEdge(dc, beside_bars, COLOR_BTNFACE);
    if (!has_horizontal_bar) FillBottomEdge(dc, beside_bars, COLOR_BTNFACE);

    const HWND parent = ::GetParent(window_);
    const HDC parent_dc = ::GetDC(parent);
    const VRect outer = OuterBorderOf(window_);
    FillTopAndLeftEdges(parent_dc, outer, COLOR_BTNSHADOW);
    FillRightEdge(parent_dc, outer, COLOR_BTNHIGHLIGHT);
    FillBottomEdge(parent_dc, outer, COLOR_BTNHIGHLIGHT);
    ::ReleaseDC(parent, parent_dc);
}

void CTxtWinHost::InvalidateOuterBorder() const {
    if (!::IsWindowVisible(window_)) return;
    const RECT edges = OuterBorderOf(window_).ToRECT();
    ::InvalidateRect(::GetParent(window_), &edges, FALSE);
}

VExtent CTxtWinHost::GetNaturalSize(HDC dc, TXTNATURALSIZE mode, VExtent room) {
    if (!services_) return {};
    const SIZEL extent = {room.width, 1};
    LONG width = room.width;
    LONG height = room.height;
    const HRESULT outcome =
        services_->TxGetNaturalSize(DVASPECT_CONTENT, dc, nullptr, nullptr, mode, &extent, &width, &height);
    // Measuring may leave the text laid out for the room that it was given.
    Announce(TXTBIT_CLIENTRECTCHANGE);
    return SUCCEEDED(outcome) ? VExtent{width, height} : VExtent{};
}

bool CTxtWinHost::SetCursorAt(VPoint point) {
    if (!services_ || !VRect({}, client_size_).ContainsPoint(point)) return false;
    const HDC dc = TxGetDC();
    services_->OnTxSetCursor(DVASPECT_CONTENT, -1, nullptr, nullptr, dc, nullptr, nullptr, point.x, point.y);
    TxReleaseDC(dc);
    return true;
}

void CTxtWinHost::RefreshCaret() {
    if (!std::exchange(has_new_caret_, false)) return;
    TxInvalidateRect(nullptr, TRUE);
    // The text services hide the caret for as long as something is selected.
    CHARRANGE selection = {};
    Send(EM_EXGETSEL, 0, &selection);
    if (selection.cpMin == selection.cpMax) TxShowCaret(TRUE);
}

}  // namespace oldpack
