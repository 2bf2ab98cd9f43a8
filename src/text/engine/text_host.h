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

/// The face by which a text host takes the messages of an edit control.
class ITextEditControl : public IUnknown {
public:
    static constexpr IID kId = {0x0E5C1B8D, 0xDBAE, 0x409D, {0x84, 0x09, 0x76, 0x54, 0x28, 0xE7, 0x47, 0xC7}};

    /// Deals with a message. What nobody wants gets the window's default treatment.
    virtual LRESULT HandleMessage(UINT message, WPARAM wparam, LPARAM lparam) = 0;

protected:
    ~ITextEditControl() = default;
};

/// Gives Windows' rich-edit text services, which keep, lay out and edit the text but own no window, all that
/// a window would give them.
///
/// Until `Start` has succeeded, and after `Stop`, every request does nothing and answers zero. Without a
/// window the text can be measured and drawn, and there is no caret, timer or scroll bar.
class CTxtWinHost final : public ITextHost, public ITextEditControl {
public:
    CTxtWinHost(ITextHostListener& listener, TextOptions options);
    CTxtWinHost(const CTxtWinHost&) = delete;
    CTxtWinHost& operator=(const CTxtWinHost&) = delete;
    ~CTxtWinHost() { Stop(); }

    /// `window` may be null. False when Windows has no text services.
    bool Start(HWND window, VExtent size);
    void Stop();
    [[nodiscard]] HWND GetWindow() const { return window_; }
    /// Only an active text has a place of its own, the client area. `Start` activates and `Stop` deactivates.
    bool InPlaceActivate();
    bool InPlaceDeactivate();
    [[nodiscard]] bool IsInPlaceActive() const { return is_in_place_active_; }

    /// Sends a message straight to the text services.
    LRESULT Send(UINT message, WPARAM wparam = 0, LPARAM lparam = 0) const;
    template <typename Record>
    LRESULT Send(UINT message, WPARAM wparam, Record* record) const {
        return Send(message, wparam, reinterpret_cast<LPARAM>(record));
    }
    LRESULT HandleMessage(UINT message, WPARAM wparam, LPARAM lparam) override;
    /// Scrolls by pages, with a positive count towards the end of the text.
    void ScrollPages(int64_t count);

    // Properties

    [[nodiscard]] TextOptions GetOptions() const { return options_; }
    [[nodiscard]] bool Has(TextOptions option) const { return (options_ & option) != 0; }
    void SetOption(TextOptions option, bool on);
    /// The bits of the window's style and extended style that the options ask for.
    [[nodiscard]] DWORD GetWindowStyle() const;
    [[nodiscard]] DWORD GetExtendedWindowStyle() const;

    /// Without a colour, the background follows the system's window colour.
    void SetBackgroundColor(std::optional<ColorRef> color);
    void SetMaxLength(int32_t characters);
    [[nodiscard]] int32_t GetMaxLength() const { return max_length_; }
    /// Merges the parts that `format` names into the format of new text.
    void SetDefaultCharFormat(const CHARFORMAT2W& format);
    void SetDefaultAlignment(WORD alignment);
    [[nodiscard]] WORD GetDefaultAlignment() const { return para_format_.wAlignment; }
    /// How far a paragraph's later lines are indented from its first, in twips.
    void SetDefaultOffset(int32_t offset);
    [[nodiscard]] int32_t GetDefaultOffset() const { return para_format_.dxOffset; }
    void SetParagraphIndents(TextMargins margins);
    /// Gives new text the automatic colour, greyed when `disabled`.
    void SetDisabledLook(bool disabled);
    /// The index of the character that is underlined as an access key; -1 for none.
    void SetAcceleratorPos(int32_t index);
    /// The margin in which a click selects a line, in hundredths of a millimetre. Answers the previous width.
    int32_t SetSelectionBarWidth(int32_t width);
    /// Masks the text with the character, or no longer with 0. Answers the previous one.
    wchar_t SetPasswordChar(wchar_t character);
    /// Whether the selection outlasts a deactivation.
    void SetSaveSelection(bool save);
    /// Reminds the text services that they may not beep.
    void AnnounceAllowBeep() { Announce(TXTBIT_ALLOWBEEP); }

    // Geometry and drawing: text_host_drawing.cpp

    void SetClientSize(VExtent size);
    [[nodiscard]] const TextInsets& GetInsets() const { return insets_; }
    void SetInsets(const TextInsets& insets);
    /// Sets the insets that leave the part of `rect` within the border; null leaves all of it.
    void SetFormattingRect(const RECT* rect);
    /// The client area less the insets.
    [[nodiscard]] VRect GetFormattingRect() const { return WithoutInsets({{}, client_size_}); }

    /// Draws the text, and its background unless that is transparent, as if `bounds` were the client area.
    void Draw(HDC dc, const VRect& bounds);
    /// Frames the window. The outer line is drawn on the parent.
    void DrawSunkenBorder(HDC dc) const;
    /// The room that the text needs on a device when it is given `room`; insets don't count.
    [[nodiscard]] VExtent GetNaturalSize(HDC dc, TXTNATURALSIZE mode, VExtent room);
    /// Sets the cursor for a point. False if that is outside the client area.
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
    void DrawUnmirrored(HDC dc, const VRect& bounds, bool is_in_place);
    void InvalidateOuterBorder() const;

    // text_host_settings.cpp
    /// The answer to a message that sets or reads a setting; none if the text services must get it too.
    [[nodiscard]] std::optional<LRESULT> HandleSettingMessage(UINT message, WPARAM wparam, LPARAM lparam);
    bool ReplaceText(const wchar_t* text);
    bool SetFont(HFONT font);
    /// An edit control's options, as `ECO_` bits.
    [[nodiscard]] DWORD GetEditOptions() const;
    /// Changes the options by an `ECOOP_` operation with `ECO_` bits.
    void SetEditOptions(WORD operation, DWORD bits);

    // text_host_messages.cpp
    void OnSize(VExtent size);
    void OnShowWindow(bool shown);
    void OnMouseWheel(int32_t notches);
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
    bool has_system_background_ = false;
    int32_t max_length_ = INT32_MAX;
    int32_t accelerator_position_ = -1;
    int32_t selection_bar_width_ = 0;
    wchar_t password_char_ = L'*';
    bool selects_words_ = false;
    bool saves_selection_ = false;
    VExtent client_size_;
    TextInsets insets_;
    /// The size that the text is being drawn in, which may not be the client area's.
    std::optional<VExtent> drawn_size_;
    bool is_in_place_active_ = false;
    bool is_window_shown_ = false;
    /// The hidden window has changed its size, and the text is yet to be laid out for it.
    bool is_size_pending_ = false;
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
