#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "text/engine/text_host.h"

namespace oldpack {

class VClic;
class VFrameTextEdit;
class VKeySwitch;

/// The engine behind a `VFrameTextEdit`, whose header states the contracts that the two share.
///
/// With an owner window it has a child window in it. That window acts on no key or button but hands them to
/// the host, so that they pass the host's event handling and the area before `KeyDown` and `Click` give them
/// to the text services. When Windows has no text services, the engine holds no text.
class NativeTextEdit final : private ITextHostListener {
public:
    struct Zoom {
        int32_t numerator = 1;
        int32_t denominator = 1;
    };

    enum class OptionResult : uint8_t { kDone = 0, kUnknown = 1, kNeedsMultiLine = 4 };

    /// `bounds` lie in the owner window. The window and the frame may be null. It starts hidden.
    NativeTextEdit(const VRect& bounds, HWND owner_window, VFrameTextEdit* frame, TextOptions options,
                   TextMargins margins = {});
    ~NativeTextEdit();

    OptionResult SetOption(TextOptions option, bool on);
    [[nodiscard]] TextOptions GetOptions() const {
        return host_.GetOptions() | text_option::kVerticalWriting;
    }

    // The text

    [[nodiscard]] int32_t GetTextLength() const;
    [[nodiscard]] std::wstring GetText(TextRange range = {}) const;
    void SetText(std::wstring_view text, TextScope scope);
    [[nodiscard]] std::string GetStyledText(TextRange range);
    void SetStyledText(std::string_view rtf, TextScope scope);
    /// The text in the ANSI set. The selection's lines end in CR LF.
    [[nodiscard]] std::string GetPlainTextBytes(TextScope scope) const;
    /// Replaces the selection by a text in the ANSI set.
    void SetPlainTextBytes(std::string_view bytes) { StreamIn(SF_TEXT | SFF_SELECTION, bytes); }
    [[nodiscard]] std::optional<TextRange> FindText(std::wstring_view text, TextSearch search) const;
    void SetMaxLength(int32_t characters);
    [[nodiscard]] int32_t GetMaxLength() const { return max_length_; }

    void Cut() { host_.Send(WM_CUT); }
    void Copy() { host_.Send(WM_COPY); }
    void Paste();
    void Clear() { SetText({}, TextScope::kSelection); }
    void Undo() { host_.Send(EM_UNDO); }
    void Redo() { host_.Send(EM_REDO); }
    [[nodiscard]] bool CanUndo() const { return host_.Send(EM_CANUNDO) != 0; }
    [[nodiscard]] bool CanRedo() const { return host_.Send(EM_CANREDO) != 0; }
    void ClearUndo() { host_.Send(EM_EMPTYUNDOBUFFER); }

    // The selection and positions

    [[nodiscard]] TextRange GetSelection() const;
    [[nodiscard]] bool IsSelectionStartActive() const;
    void SetSelection(TextRange range);
    [[nodiscard]] int32_t GetCharIndexAt(VPoint point) const;
    [[nodiscard]] VPoint GetCharPosition(int32_t index) const;
    [[nodiscard]] int32_t GetLineCount() const { return static_cast<int32_t>(host_.Send(EM_GETLINECOUNT)); }
    [[nodiscard]] int32_t GetFirstVisibleChar() const {
        return GetCharIndexAt(host_.GetFormattingRect().Position());
    }
    void ScrollToSelection(bool to_end);
    /// A positive amount moves the text right or down, except that pages, which are vertical only, count
    /// towards the end of the text.
    void ScrollBy(int32_t amount, TextScrollUnit unit, bool vertical);

    // Styles: native_text_edit_styles.cpp

    [[nodiscard]] NativeTextStyle GetStyle(TextScope scope);
    /// Sets all parts of a style but the justification.
    void SetCharStyle(const NativeTextStyle& style, TextScope scope);
    void SetAutoTextColor(TextScope scope);
    [[nodiscard]] Justification GetAlignment() const;
    void SetAlignment(Justification justification, TextScope scope);
    /// Gives the selected paragraphs a bullet. Those without a hanging indent get `indent`, in twips.
    void SetBullet(bool on, int32_t indent);
    void SetBackgroundColor(ColorRef color) { host_.SetBackgroundColor(color); }

    // Geometry, drawing and measuring: native_text_edit_drawing.cpp

    void SetBounds(const VRect& bounds);
    void AddInsets(const TextInsets& insets);
    void SetClipRect(const std::optional<VRect>& clip);
    [[nodiscard]] Zoom GetZoom() const { return zoom_; }
    void SetZoom(Zoom zoom);

    /// Draws what the window shows, scroll bars and border included.
    void DrawWindow(HDC dc, VPoint position);
    void DrawInto(HDC dc, const VRect& bounds) { host_.Draw(dc, bounds); }
    /// Draws the whole text into the bounds, minding a mirrored device and a right-aligned text that ends in
    /// a space.
    void DrawText(HDC dc, const VRect& bounds);
    /// The room that the text needs, in pixels of the device, by default the screen. With `fit`, only the
    /// whole lines that the bounds hold count.
    [[nodiscard]] VExtent GetNaturalSize(HDC dc = nullptr, bool fit = false);
    /// The room that the text needs, in points on the device. A pixel of the screen becomes a point.
    [[nodiscard]] VExtent GetPrintSize(HDC dc);

    // The window: native_text_edit_window.cpp

    [[nodiscard]] HWND GetWindow() const { return host_.GetWindow(); }
    /// Takes the class back at the shut-down, when no editor is left.
    static void UnregisterWindowClass();
    void SetFocused(bool focused);
    void SetActive(bool active);
    void RefreshCaret() { host_.RefreshCaret(); }
    void SetLinkNeedsControl(bool needs) { link_needs_control_ = needs; }
    [[nodiscard]] bool GetLinkNeedsControl() const { return link_needs_control_; }

    // Keys and the mouse: native_text_edit_input.cpp

    /// Gives the text a key. Answers whether it only moves the caret.
    bool KeyDown(const VKeySwitch& key);
    /// Gives the text a click, whose point is in the window's coordinates.
    void Click(const VClic& click);
    bool SetEventFilter(const TextEventFilter& filter);
    [[nodiscard]] const TextEventFilter& GetEventFilter() const { return filter_; }

    // The input method: native_text_edit_input_method.cpp

    void EnableInputMethod(bool enable);
    [[nodiscard]] bool IsInputMethodEnabled() const { return is_input_method_enabled_; }
    /// With `silently` the host doesn't hear that the composition ended.
    void CompleteComposition(bool silently);
    [[nodiscard]] bool IsCompositionChanged() const { return is_composition_changed_; }
    void SetCompositionChanged(bool changed) { is_composition_changed_ = changed; }

private:
    class StSelection;

    void LinkTouched(const ENLINK& link) override;
    bool TextDropped(std::string_view bytes, DroppedTextKind kind, VPoint point) override;

    void SetRightToLeft(bool on);
    void SetLinkDetection(bool on);
    void StreamIn(WPARAM format, std::string_view bytes);
    [[nodiscard]] std::string StreamOut(WPARAM format) const;
    void ScrollToStart();
    void SetCharFormat(const CHARFORMAT2W& format, TextScope scope);
    [[nodiscard]] static Justification Mirrored(Justification justification);
    void ResendZoom();
    [[nodiscard]] int32_t GetLastLineWidth() const;
    [[nodiscard]] VExtent FitToWholeLines(HDC dc, VExtent room);

    [[nodiscard]] HWND CreateControlWindow(const VRect& bounds) const;
    static LRESULT CALLBACK WindowProc(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
    LRESULT HandleWindowMessage(const MSG& message);
    /// The answer to a key, a click or the like; none when the message still needs the default treatment.
    std::optional<LRESULT> HandleInputMessage(const MSG& message);
    void Paint();
    void SetCursor();
    void Show(bool shown);
    void SetRedrawSuspended(bool suspended);

    void PassEventToHost(const MSG& message);
    [[nodiscard]] MSG GetKeyOf(const MSG& typed) const;
    [[nodiscard]] bool MarksModified(const MSG& typed) const;
    void PressEditingKey(const VKeySwitch& key, uint8_t code);
    void PressReturn();
    [[nodiscard]] bool TouchesHalfCharacter() const;
    /// Clicks by the message that the host is handling. False when that is of another kind.
    bool PassNativeClick(const VClic& click);
    /// The point that a press at `point` means, both in `LPARAM`'s form.
    [[nodiscard]] LPARAM InText(LPARAM point) const;
    void KeepSelectionInParagraph(int32_t clicked, const MSG& message);

    [[nodiscard]] LRESULT OfferReconversion(RECONVERTSTRING* record);

    HWND owner_window_;
    VFrameTextEdit* frame_;
    /// The host's process that made the editor.
    int32_t process_ = 0;
    CTxtWinHost host_;
    VRect bounds_;
    std::optional<VRect> clip_;
    Zoom zoom_;
    int32_t max_length_ = INT32_MAX;
    TextEventFilter filter_;
    MSG last_key_down_ = {};
    bool is_mirrored_ = false;
    /// Has the window paint once even without the focus.
    bool was_scrolled_ = false;
    bool link_needs_control_ = false;
    bool is_input_method_enabled_ = true;
    bool is_composition_changed_ = false;
    bool reports_composition_end_ = true;
};

/// Selects a range for a scope.
class NativeTextEdit::StSelection {
public:
    StSelection(NativeTextEdit& engine, TextRange range) : engine_(engine), saved_(engine.GetSelection()) {
        engine_.SetSelection(range);
    }
    StSelection(const StSelection&) = delete;
    StSelection& operator=(const StSelection&) = delete;
    ~StSelection() { engine_.SetSelection(saved_); }

private:
    NativeTextEdit& engine_;
    TextRange saved_;
};

}  // namespace oldpack
