#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "core/ref_countable.h"
#include "text/text_types.h"
#include "views/frames/frame.h"

namespace oldpack {

class NativeTextEdit;
class VFrameTextEditDropInfo;
class VIntlMgr;
struct WideRGB;

/// How a text is measured; see `VFrameTextEdit::GetTextExtent`.
struct TextMeasuring {
    /// In points on the current port's device rather than in pixels of the screen. A printing port implies
    /// it.
    bool for_device = false;
    /// On a device: as it is laid out in a metafile. On the screen: only the lines that fit the frame count.
    bool through_metafile = false;
};

/// Editable, styled text.
///
/// With a parent that is in a native window, the editor has a child window of its own, which holds the
/// keyboard focus while the frame does. What is typed or clicked there goes to the host, and comes back
/// through the area as `KeyDown`, `MouseDown` and `MouseUp`. Without one it can only measure and draw.
///
/// Lines end with a single carriage return. Ranges are cut to the text.
class VFrameTextEdit : public VFrame {
public:
    /// Takes a text that has fallen on the editor. If it answers false, that is inserted where it fell.
    using DropHandler = std::function<bool(VFrameTextEdit&, const VFrameTextEditDropInfo&)>;

    /// An editor without bounds fills its parent.
    VFrameTextEdit(VView* parent, TextOptions options, const std::optional<VRect>& bounds = std::nullopt,
                   TextMargins margins = {});
    ~VFrameTextEdit() override;

    // Options

    /// `option` is one bit of `text_option`; any other value is ignored, and reads as off.
    void SetOption(TextOptions option, bool on);
    [[nodiscard]] bool GetOption(TextOptions option) const;
    void SetOptions(TextOptions options);
    [[nodiscard]] TextOptions GetOptions() const;

    // The text. Setting it does not count as a modification.

    [[nodiscard]] std::wstring GetText(TextRange range = {}) const;
    [[nodiscard]] int32_t GetCharCount() const;
    /// Replaces the text or the selection. A whole new text takes the style last given to the whole text.
    void SetText(const VStringView& text, TextScope scope = TextScope::kWholeText);
    void SetTextFromBytes(std::string_view mac_roman, TextScope scope = TextScope::kWholeText);
    /// The text with its styles, as RTF.
    [[nodiscard]] std::string GetStyledText(TextRange range = {});
    void SetStyledText(std::string_view rtf, TextScope scope = TextScope::kWholeText);
    /// Where `text` occurs first, if at all.
    [[nodiscard]] std::optional<TextRange> FindText(const VStringView& text, TextSearch search = {}) const;
    void SetMaxLength(int32_t characters);
    [[nodiscard]] int32_t GetMaxLength() const;

    // Editing. All that change the text mark it modified.

    void Cut();
    void Copy();
    void Paste();
    /// Deletes the selection.
    void Clear();
    void Undo();
    void Redo();
    [[nodiscard]] bool CanUndo() const;
    [[nodiscard]] bool CanRedo() const;
    void ClearUndo();
    /// Inserts and selects a dropped text. With `move_selection` the selected text goes away first.
    void InsertTextAt(const VStringView& text, int32_t position, bool move_selection);
    void InsertStyledTextAt(std::string_view rtf, int32_t position, bool move_selection);

    /// Has the host's spell checker, if there is one, go through the text and correct it.
    void CheckSpelling();

    enum class Composition : uint8_t { kLeave, kComplete, kCompleteSilently };
    /// What the input method has pending can be completed before the answer; silently, the host is not told.
    [[nodiscard]] bool IsModified(Composition composition = Composition::kLeave);
    void SetModified(bool modified);
    void MarkModified() override { SetModified(true); }

    // The selection and positions. Points are in frame coordinates.

    [[nodiscard]] TextRange GetSelection() const;
    /// Whether the start is the end that moves when the selection is extended.
    [[nodiscard]] bool IsSelectionStartActive() const;
    void SetSelection(int32_t start, int32_t end);
    void SelectAll();
    [[nodiscard]] int32_t GetCharIndexAt(VPoint point) const;
    [[nodiscard]] VPoint GetCharPosition(int32_t index) const;
    /// The number of lines, at least 1.
    [[nodiscard]] int32_t GetLineCount() const;
    [[nodiscard]] int32_t GetFirstVisibleChar() const;
    /// Makes the line of the selection's start, or end, the first visible one.
    void ScrollToSelection(bool to_end);
    /// A positive amount moves the text right or down. Vertically only lines count.
    void ScrollBy(int32_t amount, TextScrollUnit unit, bool vertical);

    // Styles: frame_text_edit_styles.cpp

    [[nodiscard]] NativeTextStyle GetTextStyle(TextScope scope = TextScope::kSelection) const;
    void SetTextStyle(const NativeTextStyle& style, TextScope scope = TextScope::kSelection);

    void SetFontName(const VStringView& name, TextScope scope = TextScope::kWholeText);
    /// Writes the name as a length-byte string. True, with `name` as it was, for mixed fonts.
    bool GetFontNameP(std::span<uint8_t> name, TextScope scope = TextScope::kWholeText) const;
    /// `number` is the emulation layer's for a font. One of these numbers stands for masked characters.
    void SetFontById(int16_t number, TextScope scope = TextScope::kWholeText);
    void SetCharSet(uint8_t char_set, TextScope scope = TextScope::kWholeText);
    /// `size` is in pixels; 0 stands for 12.
    void SetFontSize(double size, TextScope scope = TextScope::kWholeText);
    /// The size in pixels, or none for mixed sizes.
    [[nodiscard]] std::optional<double> GetFontSize(TextScope scope = TextScope::kWholeText) const;
    void SetBold(bool on, TextScope scope = TextScope::kWholeText) { SetTextStyle({.bold = on}, scope); }
    void SetItalic(bool on, TextScope scope = TextScope::kWholeText) { SetTextStyle({.italic = on}, scope); }
    void SetUnderline(bool on, TextScope scope = TextScope::kWholeText) {
        SetTextStyle({.underline = on}, scope);
    }
    void SetStrikeout(bool on, TextScope scope = TextScope::kWholeText) {
        SetTextStyle({.strikeout = on}, scope);
    }
    void SetTextColor(ColorRef color, TextScope scope = TextScope::kWholeText) {
        SetTextStyle({.color = color}, scope);
    }
    void SetTextColor(const WideRGB& color, TextScope scope = TextScope::kWholeText);
    void SetAutoTextColor(TextScope scope = TextScope::kWholeText);
    void SetTextBackColor(ColorRef color, TextScope scope = TextScope::kWholeText);
    void SetTextBackColor(const WideRGB& color, TextScope scope = TextScope::kWholeText);
    void SetJustification(Justification justification, TextScope scope = TextScope::kWholeText);
    /// The justification of the selected paragraphs.
    [[nodiscard]] Justification GetJustification() const;
    void SetBackgroundColor(ColorRef color);
    void SetBackgroundColor(const WideRGB& color);

    // Geometry

    /// Puts the editor's window where the frame is. It follows the frame's window origin by itself.
    void UpdateEngineRect(RedrawMode mode = RedrawMode::kInvalidate);
    /// Narrows the room for the text further.
    void SetTextInsets(const TextInsets& insets);
    /// Shows only the part `clip` of the editor's window, by default all.
    void SetClipRect(const std::optional<VRect>& clip);
    /// The dots per inch that the text is laid out for; 0 stands for the screen's.
    void SetResolution(double resolution);
    /// The editor's own window, or null if it has none.
    [[nodiscard]] HWND GetEngineWindow() const;

    // Measuring, and drawing elsewhere: frame_text_edit_drawing.cpp

    /// The room that the text needs; a wrapping text keeps to the frame's width.
    [[nodiscard]] VExtent GetTextExtent(TextMeasuring measuring = {});
    /// Draws the text with a painter or, without one, into the current port. There, `rect` is in points with
    /// `print` and on a printing port.
    void DrawInto(VPainter* painter, const VRect& rect, bool print);

    // Input: frame_text_edit_input.cpp

    /// Gives the editor a click, without focus handling or notifications.
    void PassMouseEvent(const VClic& click);
    void Activate(bool active);
    [[nodiscard]] bool IsInputMethodEnabled() const;
    void EnableInputMethod(bool enable);
    /// Takes the shared converter of a language; at first it has the user's.
    void SetScript(int32_t language);
    /// The converter's language, or `kUnsetLanguage` without one.
    [[nodiscard]] int32_t GetScriptCode() const;
    /// Sets which events the owner cares about. False, with no change, for a filter that is not valid.
    bool SetEventFilter(const TextEventFilter& filter);
    [[nodiscard]] const TextEventFilter& GetEventFilter() const;
    /// Whether a detected link opens only while Ctrl is held.
    void SetLinkNeedsControl(bool needs);
    [[nodiscard]] bool GetLinkNeedsControl() const;
    /// Sets the handler, and answers the previous one.
    DropHandler SetDropHandler(DropHandler handler);
    bool CallDropHandler(const VFrameTextEditDropInfo& drop);

    void SetPosition(int32_t left, int32_t top, RedrawMode mode) override;
    void SetSize(int32_t width, int32_t height, RedrawMode mode) override;
    void UpdateWindowOrigin() override;
    void SetHidden(bool hidden) override;
    void Draw(VPainter& painter) override;
    bool MouseDown(VClic& click) override;
    bool MouseUp(VClic& click) override;
    /// Takes every key. One without an event record is named by its character or its key code.
    KeyResult KeyDown(VKeySwitch& key) override;
    /// While the editor has the focus, it is not transparent.
    void GainFocus() override;
    void LoseFocus(VFrame* next) override;
    void Idle(bool after_user_event) override;

private:
    void InsertAt(int32_t position, bool move_selection, const std::function<void()>& insert);
    void DrawThroughMetafile(HDC dc, const VRect& rect);
    [[nodiscard]] VExtent MeasureThroughMetafile(HDC dc);

    std::unique_ptr<NativeTextEdit> engine_;
    DropHandler drop_handler_;
    /// The last justification given to the whole text, unless a part has had another since.
    std::optional<Justification> justification_;
    VRef<VIntlMgr> converter_;
    bool modified_ = false;
    bool transparent_without_focus_ = false;
};

}  // namespace oldpack
