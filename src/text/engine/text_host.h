#pragma once

#include <string_view>

#include "graphics/geometry/rect.h"
#include "text/engine/com_ptr.h"
#include "text/text_types.h"

#include <imm.h>
#include <richedit.h>
#include <textserv.h>

namespace oldpack {

/// What the owner of a `CTxtWinHost` hears from the text services.
class ITextHostListener {
public:
    virtual void LinkTouched(const ENLINK& link) = 0;
    /// Text from elsewhere has fallen on a point of the window. False leaves it to the text services.
    virtual bool TextDropped(std::string_view bytes, DroppedTextKind kind, VPoint point) = 0;

protected:
    ~ITextHostListener() = default;
};

/// Gives Windows' rich-edit text services, which keep, lay out and edit the text but own no window, all that
/// a window would give them.
///
/// Until `Start` has succeeded, and after `Stop`, every request does nothing and answers zero. Without a
/// window the text can be measured and drawn, and there is no caret, timer or scroll bar.
class CTxtWinHost final : public ITextHost {
public:
    CTxtWinHost(ITextHostListener& listener, TextOptions options);
    CTxtWinHost(const CTxtWinHost&) = delete;
    CTxtWinHost& operator=(const CTxtWinHost&) = delete;
    ~CTxtWinHost() { Stop(); }

    /// `window` may be null. False when Windows has no text services.
    bool Start(HWND window, VExtent size);
    void Stop();
    [[nodiscard]] HWND GetWindow() const { return window_; }

    /// Straight to the text services.
    LRESULT Send(UINT message, WPARAM wparam = 0, LPARAM lparam = 0) const;
    template <typename Record>
    LRESULT Send(UINT message, WPARAM wparam, Record* record) const {
        return Send(message, wparam, reinterpret_cast<LPARAM>(record));
    }
    /// For the window's messages: what neither the host nor the text services want gets the default
    /// treatment.
    LRESULT HandleMessage(UINT message, WPARAM wparam, LPARAM lparam);

    // Properties

    [[nodiscard]] TextOptions GetOptions() const { return options_; }
    [[nodiscard]] bool Has(TextOptions option) const { return (options_ & option) != 0; }
    void SetOption(TextOptions option, bool on);
    /// The bits of the window's style and extended style that the options ask for.
    [[nodiscard]] DWORD GetWindowStyle() const;
    [[nodiscard]] DWORD GetExtendedWindowStyle() const;

    void SetBackgroundColor(ColorRef color);
    void SetMaxLength(int32_t characters);
    [[nodiscard]] int32_t GetMaxLength() const { return max_length_; }
    /// Merges the parts that `format` names into the format of new text.
    void SetDefaultCharFormat(const CHARFORMAT2W& format);
    void SetDefaultAlignment(WORD alignment);
    void SetParagraphIndents(TextMargins margins);

    // Geometry and drawing: text_host_drawing.cpp

    void SetClientSize(VExtent size);
    [[nodiscard]] const TextInsets& GetInsets() const { return insets_; }
    void SetInsets(const TextInsets& insets);
    /// The client area less the insets.
    [[nodiscard]] VRect GetFormattingRect() const { return WithoutInsets({{}, client_size_}); }

    /// Draws the text, and its background unless that is transparent, as if `bounds` were the client area.
    void Draw(HDC dc, const VRect& bounds);
    /// Frames the window. The outer line is drawn on the parent.
    void DrawSunkenBorder(HDC dc) const;
    /// The room that the text needs on a device when it is given `room`; insets don't count.
    [[nodiscard]] VExtent GetNaturalSize(HDC dc, TXTNATURALSIZE mode, VExtent room);
    /// False for a point outside the client area.
    bool SetCursorAt(VPoint point);
    /// Shows a caret that was made since the last call.
    void RefreshCaret();

    // IUnknown. The text services never outlive their host, so references are not counted.

    HRESULT STDMETHODCALLTYPE QueryInterface(REFIID id, void** face) override;
    ULONG STDMETHODCALLTYPE AddRef() override { return 1; }
    ULONG STDMETHODCALLTYPE Release() override { return 1; }

    // ITextHost: text_host_answers.cpp

    HDC TxGetDC() override;
    INT TxReleaseDC(HDC dc) override;
    BOOL TxShowScrollBar(INT bar, BOOL show) override;
    BOOL TxEnableScrollBar(INT bar, INT arrows) override;
    BOOL TxSetScrollRange(INT bar, LONG minimum, INT maximum, BOOL redraw) override;
    BOOL TxSetScrollPos(INT bar, INT position, BOOL redraw) override;
    void TxInvalidateRect(LPCRECT rect, BOOL erase) override;
    void TxViewChange(BOOL update) override;
    BOOL TxCreateCaret(HBITMAP bitmap, INT width, INT height) override;
    BOOL TxShowCaret(BOOL show) override;
    BOOL TxSetCaretPos(INT x, INT y) override;
    BOOL TxSetTimer(UINT id, UINT timeout) override;
    void TxKillTimer(UINT id) override;
    void TxScrollWindowEx(INT dx, INT dy, LPCRECT scrolled, LPCRECT clip, HRGN update_region,
                          LPRECT update_rect, UINT flags) override;
    void TxSetCapture(BOOL capture) override;
    void TxSetFocus() override;
    void TxSetCursor(HCURSOR cursor, BOOL is_text) override;
    BOOL TxScreenToClient(LPPOINT point) override;
    BOOL TxClientToScreen(LPPOINT point) override;
    HRESULT TxActivate(LONG* old_state) override;
    HRESULT TxDeactivate(LONG new_state) override;
    HRESULT TxGetClientRect(LPRECT rect) override;
    HRESULT TxGetViewInset(LPRECT inset) override;
    HRESULT TxGetCharFormat(const CHARFORMATW** format) override;
    HRESULT TxGetParaFormat(const PARAFORMAT** format) override;
    COLORREF TxGetSysColor(int index) override;
    HRESULT TxGetBackStyle(TXTBACKSTYLE* style) override;
    HRESULT TxGetMaxLength(DWORD* length) override;
    HRESULT TxGetScrollBars(DWORD* bars) override;
    HRESULT TxGetPasswordChar(wchar_t* character) override;
    HRESULT TxGetAcceleratorPos(LONG* position) override;
    HRESULT TxGetExtent(LPSIZEL extent) override;
    HRESULT OnTxCharFormatChange(const CHARFORMATW* format) override;
    HRESULT OnTxParaFormatChange(const PARAFORMAT* format) override;
    HRESULT TxGetPropertyBits(DWORD mask, DWORD* bits) override;
    HRESULT TxNotify(DWORD code, void* record) override;
    HIMC TxImmGetContext() override;
    void TxImmReleaseContext(HIMC context) override;
    HRESULT TxGetSelectionBarWidth(LONG* width) override;

private:
    /// Tells the text services to read these properties again.
    void Announce(DWORD properties);
    [[nodiscard]] DWORD GetPropertyBits() const;
    void ApplyWindowStyles();
    void UpdateDropRegistration();
    [[nodiscard]] bool HasScrollBar(INT bar) const;
    [[nodiscard]] VRect WithoutInsets(const VRect& rect) const;
    void DrawUnmirrored(HDC dc, const VRect& bounds);
    void InvalidateOuterBorder() const;

    // text_host_messages.cpp
    [[nodiscard]] bool HandleDialogKey(WPARAM virtual_key) const;
    [[nodiscard]] bool IsDialogCharacter(WPARAM character) const;
    void PressDefaultButton() const;

    ITextHostListener& listener_;
    TextOptions options_;
    HWND window_ = nullptr;
    ComPtr<ITextServices> services_;
    ComPtr<IDropTarget> drop_target_;
    CHARFORMAT2W char_format_;
    PARAFORMAT2 para_format_;
    ColorRef background_ = kWhiteRGB;
    int32_t max_length_ = INT32_MAX;
    VExtent client_size_;
    TextInsets insets_;
    /// The size that the text is being drawn in, which may not be the client area's.
    std::optional<VExtent> drawn_size_;
    bool is_drop_registered_ = false;
    bool is_in_dialog_ = false;
    bool has_new_caret_ = false;
};

/// The screen's vertical dots per inch.
[[nodiscard]] int32_t GetScreenResolution();
/// Character sizes are in pixels for us and in twips for the text services.
[[nodiscard]] int32_t GetTwipsPerPixel();

/// A zeroed format record that knows its size.
template <typename Format>
[[nodiscard]] Format MakeFormat(DWORD mask = 0) {
    Format format = {};
    format.cbSize = sizeof format;
    format.dwMask = mask;
    return format;
}

}  // namespace oldpack
