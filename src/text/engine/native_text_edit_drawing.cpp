#include <algorithm>

#include "graphics/gdi/gdi_objects.h"
#include "text/engine/native_text_edit.h"
#include "text/engine/text_device.h"

namespace oldpack {
namespace {

using namespace text_option;

/// A width that stands for no limit, and what it becomes for a printer.
constexpr int32_t kUnlimitedWidth = 32000;
constexpr int32_t kUnlimitedPrintWidth = 100000;

bool IsMirrored(HDC dc) {
    const DWORD layout = ::GetLayout(dc);
    return layout != GDI_ERROR && (layout & LAYOUT_RTL) != 0;
}

}  // namespace

void NativeTextEdit::SetBounds(const VRect& bounds) {
    if (std::exchange(bounds_, bounds) == bounds) return;
    if (const HWND window = GetWindow()) {
        ::SetWindowPos(window, nullptr, bounds.left, bounds.top, bounds.width, bounds.height,
                       SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOCOPYBITS | SWP_DEFERERASE);
    } else {
        host_.SetClientSize(bounds.Size());
    }
}

void NativeTextEdit::AddInsets(const TextInsets& insets) {
    const TextInsets& old = host_.GetInsets();
    host_.SetInsets(
        {old.left + insets.left, old.top + insets.top, old.right + insets.right, old.bottom + insets.bottom});
}

void NativeTextEdit::SetClipRect(const std::optional<VRect>& clip) {
    if (std::exchange(clip_, clip) == clip || !GetWindow()) return;
    // The window owns its region, and cuts it to its own size.
    const HRGN region =
        clip ? ::CreateRectRgn(clip->left, clip->top, clip->Right(), clip->Bottom()) : nullptr;
    ::SetWindowRgn(GetWindow(), region, FALSE);
    // What the old region hid still shows the window underneath.
    host_.TxInvalidateRect(nullptr, FALSE);
}

void NativeTextEdit::SetZoom(Zoom zoom) {
    zoom_ = zoom;
    host_.Send(EM_SETZOOM, zoom.numerator, LPARAM{zoom.denominator});
}

// The text services forget the zoom when they get a new text.
void NativeTextEdit::ResendZoom() {
    if (zoom_.numerator != zoom_.denominator) SetZoom(zoom_);
}

void NativeTextEdit::DrawWindow(HDC dc, VPoint position) {
    const HWND window = GetWindow();
    if (!window || !host_.Has(kShown) || bounds_.IsEmpty()) return;
    ResendZoom();

    const VExtent size = bounds_.Size();
    const MemoryDC buffer(dc, size);
    if (host_.Has(kTransparent)) {
        ::BitBlt(buffer.Get(), 0, 0, size.width, size.height, dc, position.x, position.y, SRCCOPY);
    } else {
        ::PatBlt(buffer.Get(), 0, 0, size.width, size.height, WHITENESS);
    }

    RECT client = {};
    ::GetClientRect(window, &client);
    VRect content(client);
    if (content.Size() != size) {
        const DWORD layout = ::SetLayout(buffer.Get(), 0);
        ::SendMessageW(window, WM_PRINT, reinterpret_cast<WPARAM>(buffer.Get()),
                       PRF_CHECKVISIBLE | PRF_NONCLIENT);
        ::SetLayout(buffer.Get(), layout);
        if (host_.Has(kScrollBarOnLeft) && !IsMirrored(dc)) content.left = size.width - content.width;
    }
    host_.Draw(buffer.Get(), content);
    if (host_.Has(kSunkenBorder)) host_.DrawSunkenBorder(buffer.Get());

    // The caret inverts what is under it, so it must not be painted over.
    const bool has_caret = ::HideCaret(window);
    ::BitBlt(dc, position.x, position.y, size.width, size.height, buffer.Get(), 0, 0, SRCCOPY);
    if (has_caret) ::ShowCaret(window);
}

void NativeTextEdit::DrawText(HDC dc, const VRect& bounds) {
    ResendZoom();
    const Justification alignment = GetAlignment();
    Justification drawn = alignment;
    VRect place = bounds;
    if (!host_.Has(kRichText) && IsMirrored(dc)) {
        drawn = Mirrored(alignment);
    } else if (alignment == Justification::kRight && !host_.Has(kWordWrap) && GetText().ends_with(L' ')) {
        // Right alignment would let the space hang outside.
        drawn = Justification::kLeft;
        place.width = GetNaturalSize().width;
        place.left = bounds.Right() - place.width;
    }

    if (drawn != alignment) SetAlignment(drawn, TextScope::kWholeText);
    host_.Draw(dc, place);
    if (drawn != alignment) SetAlignment(alignment, TextScope::kWholeText);
}

VExtent NativeTextEdit::GetNaturalSize(HDC dc, bool fit) {
    ResendZoom();
    const ScreenDC screen;
    const HDC device = dc ? dc : screen.Get();
    const VExtent room = host_.GetFormattingRect().Size();
    VExtent text = fit ? FitToWholeLines(device, room)
                       : host_.GetNaturalSize(device, TXTNS_FITTOCONTENT, {room.width, 1});
    // Not all text services count the spaces at the end, where the caret is while one types.
    if (!dc && !host_.Has(kWordWrap)) text.width = std::max(text.width, GetLastLineWidth());
    const TextInsets& insets = host_.GetInsets();
    return {text.width + insets.left + insets.right, text.height + insets.top + insets.bottom};
}

int32_t NativeTextEdit::GetLastLineWidth() const {
    const std::wstring text = GetText();
    const auto line_start = static_cast<int32_t>(text.rfind(L'\r') + 1);
    return GetCharPosition(static_cast<int32_t>(text.size())).x - GetCharPosition(line_start).x;
}

VExtent NativeTextEdit::FitToWholeLines(HDC dc, VExtent room) {
    const VExtent content = host_.GetNaturalSize(dc, TXTNS_FITTOCONTENT, {room.width, 1});
    if (room.height >= content.height) return content;

    // Finds the least height that still holds as many lines as the room does.
    const auto rounded = [&](int32_t height) {
        return host_.GetNaturalSize(dc, TXTNS_ROUNDTOLINE, {room.width, height}).height;
    };
    const int32_t all_lines = rounded(room.height);
    int32_t low = rounded(1);
    int32_t high = all_lines;
    while (high - low > 1) {
        const int32_t middle = (low + high + 1) / 2;
        (rounded(middle) < all_lines ? low : high) = middle;
    }
    return {content.width, std::min(high, content.height)};
}

VExtent NativeTextEdit::GetPrintSize(HDC dc) {
    const StPlainDevice device(dc);
    const int32_t device_resolution = ::GetDeviceCaps(dc, LOGPIXELSY);
    const int32_t screen_resolution = GetScreenResolution();
    if (device_resolution <= 0) return {};
    int32_t width = host_.GetFormattingRect().width;
    if (width == kUnlimitedWidth) width = kUnlimitedPrintWidth;

    const Zoom zoom = zoom_;
    SetZoom({screen_resolution, kPointsPerInch});
    const VExtent size = host_.GetNaturalSize(dc, TXTNS_FITTOCONTENT,
                                              {::MulDiv(width, device_resolution, screen_resolution), 1});
    SetZoom(zoom);

    const auto to_points = [device_resolution](int64_t pixels) {
        return static_cast<int32_t>((std::max<int64_t>(pixels, 0) * kPointsPerInch + device_resolution - 1) /
                                    device_resolution);
    };
    return {to_points(size.width), to_points(size.height)};
}

}  // namespace oldpack
