/*
 * Drives a rich edit engine by messages sent through host_, either in a window of its own or
 * without one when there is no owner window. The constructor starts the host and then sets
 * alignment, language, events and margins; later changes of options go through SetOption, which
 * keeps the host's flags and the engine's state in step. Text passes as UTF-16 by message or as
 * RTF by stream callbacks. Positions count UTF-16 units, and a negative end means the end of the
 * text.
 */
#include "text/engine/native_text_edit.h"

#include <algorithm>
#include <bit>

#include <tom.h>

#include "core/is_one_of.h"
#include "core/saturated.h"
#include "host/engine/engine.h"
#include "values/intl/intl_manager.h"
#include "values/intl/intl_root.h"

namespace oldpack {
namespace {

using namespace text_option;

constexpr UINT kUtf16CodePage = 1200;
constexpr IID kTextDocumentId = {
    0x8CC497C0, 0xA1DF, 0x11CE, {0x80, 0x98, 0x00, 0xAA, 0x00, 0x47, 0xBE, 0x5D}};
// SetOption refuses these while the editor has a single line, and turns them off when it becomes
// one.
constexpr TextOptions kNeedingMultiLine[] = {kVerticalScrollBar, kHorizontalScrollBar, kAutoScrollVertically};
constexpr int32_t kPixelsPerColumn = 16;

// Passes the record's address, so the record must live until the message has been handled. The
// callers use named locals for this.
template <typename Record>
WPARAM AsWParam(const Record& record) {
    return reinterpret_cast<WPARAM>(&record);
}

DWORD CALLBACK ReadStreamCallback(DWORD_PTR cookie, BYTE* buffer, LONG capacity, LONG* count) {
    // The cookie points to a view of what is still unread. Each call copies at most `capacity`
    // bytes and shortens the view; once it is empty the count is 0, which ends the stream.
    auto& rest = *reinterpret_cast<std::string_view*>(cookie);
    *count = static_cast<LONG>(rest.copy(reinterpret_cast<char*>(buffer), capacity));
    rest.remove_prefix(*count);
    return 0;
}

DWORD CALLBACK WriteStreamCallback(DWORD_PTR cookie, BYTE* bytes, LONG size, LONG* count) {
    reinterpret_cast<std::string*>(cookie)->append(reinterpret_cast<const char*>(bytes), size);
    *count = size;
    return 0;
}

}  // namespace

NativeTextEdit::NativeTextEdit(const VRect& bounds, HWND owner_window, VFrameTextEdit* frame,
                               TextOptions options, TextMargins margins)
    : owner_window_(owner_window), frame_(frame), host_(*this, options & kAll & ~kShown), bounds_(bounds) {
    last_key_down_.message = WM_KEYDOWN;
    const HWND window = owner_window ? CreateControlWindow(bounds) : nullptr;
    // Serves as the size when there is no window. With one, its true client area replaces this,
    // since a border or scroll bar takes room from the bounds.
    RECT client = VRect::Signed(0, 0, bounds.width, bounds.height).ToRECT();
    if (window) {
        process_ = gEngine->GetCurrentProcess();
        is_mirrored_ = (::GetWindowLongW(window, GWL_EXSTYLE) & WS_EX_LAYOUTRTL) != 0;
        ::GetClientRect(window, &client);
    }
    host_.Start(window, {client.right, client.bottom});
    if (window) ::SetWindowLongPtrW(window, GWLP_USERDATA, reinterpret_cast<LONG_PTR>(this));

    SetAlignment(Justification::kLeft, TextScope::kWholeText);
    // Without an answer from the keyboard settings the engine's own setting for automatic fonts
    // stays. Otherwise just that one bit changes.
    if (const std::optional<bool> automatic = gIntlRoot->Keyboard().UsesAutomaticFonts()) {
        const LRESULT others = host_.Send(EM_GETLANGOPTIONS) & ~IMF_AUTOFONT;
        host_.Send(EM_SETLANGOPTIONS, 0, *automatic ? others | IMF_AUTOFONT : others);
    }
    // Adds to the present mask, so that the events already asked for are kept.
    host_.Send(EM_SETEVENTMASK, 0, host_.Send(EM_GETEVENTMASK) | ENM_DRAGDROPDONE | ENM_DROPFILES);
    SetLinkDetection(host_.Has(kDetectLinks));
    SetRightToLeft(host_.Has(kRightToLeft));
    // Margins are insets around a text of several lines, but paragraph indents in a single line.
    if (host_.Has(kMultiLine)) {
        AddInsets({.left = margins.left, .right = margins.right});
    } else {
        host_.SetParagraphIndents(margins);
    }
    // Comes last, so that the user cannot undo the setup above.
    ClearUndo();
}

NativeTextEdit::~NativeTextEdit() {
    if (const HWND window = GetWindow()) {
        SetFocused(false);
        ::DestroyWindow(window);
    }
}

NativeTextEdit::OptionResult NativeTextEdit::SetOption(TextOptions option, bool on) {
    // Takes exactly one known option at a time. Combined flags, zero and vertical writing are
    // refused as unknown.
    if (!std::has_single_bit(option) || !(option & kAll & ~kVerticalWriting)) return OptionResult::kUnknown;
    if (!host_.Has(kMultiLine) && IsOneOf(option, kNeedingMultiLine)) return OptionResult::kNeedsMultiLine;
    // Stops here when nothing changes, so Show and the other steps below run only on a real
    // change.
    if (host_.Has(option) == on) return OptionResult::kDone;
    if (option == kMultiLine && !on) {
        // These options cannot stay on in a single line. They are cleared before kMultiLine
        // itself.
        for (const TextOptions dependent : kNeedingMultiLine) host_.SetOption(dependent, false);
    }

    host_.SetOption(option, on);
    switch (option) {
        case kShown: Show(on); break;
        case kRedrawSuspended: SetRedrawSuspended(on); break;
        case kRightToLeft: SetRightToLeft(on); break;
        case kDetectLinks: SetLinkDetection(on); break;
    }
    return OptionResult::kDone;
}

void NativeTextEdit::SetRightToLeft(bool on) {
    // The mask names one effect, so the other bidirectional settings are left alone.
    const BIDIOPTIONS options = {sizeof options, BOM_CONTEXTREADING,
                                 static_cast<WORD>(on ? BOE_CONTEXTREADING : 0)};
    host_.Send(EM_SETBIDIOPTIONS, 0, &options);
}

void NativeTextEdit::SetLinkDetection(bool on) {
    const LRESULT others = host_.Send(EM_GETEVENTMASK) & ~LRESULT{ENM_LINK};
    // Two settings work together: the event mask lets link notices through, and the automatic
    // detection finds the addresses in the text.
    host_.Send(EM_SETEVENTMASK, 0, others | (on ? ENM_LINK : 0));
    host_.Send(EM_AUTOURLDETECT, on);
}

int32_t NativeTextEdit::GetTextLength() const {
    // Asks for the exact number of characters; without GTL_PRECISE the engine may answer with a
    // larger estimate.
    const GETTEXTLENGTHEX request = {GTL_NUMCHARS | GTL_PRECISE, kUtf16CodePage};
    return static_cast<int32_t>(host_.Send(EM_GETTEXTLENGTHEX, AsWParam(request)));
}

std::wstring NativeTextEdit::GetText(TextRange range) const {
    // One more than the length, for the terminating null that the engine writes.
    std::wstring text(GetTextLength() + 1, L'\0');
    const GETTEXTEX request = {static_cast<DWORD>(text.size() * sizeof(wchar_t)), GT_DEFAULT, kUtf16CodePage,
                               nullptr, nullptr};
    const auto length = static_cast<int32_t>(host_.Send(EM_GETTEXTEX, AsWParam(request), text.data()));
    // Limits the range to the text. With 5 characters, {3, -1} gives the last two, and {8, 10}
    // becomes {5, 5}, an empty text, where substr would otherwise throw.
    const int32_t end = range.end < 0 ? length : std::min(range.end, length);
    const int32_t start = std::clamp(range.start, 0, end);
    return text.substr(start, end - start);
}

void NativeTextEdit::SetText(std::wstring_view text, TextScope scope) {
    // The earlier state is put back at the end, so a caller that had already suspended redrawing
    // keeps it suspended.
    const bool was_suspended = host_.Has(kRedrawSuspended);
    SetOption(kRedrawSuspended, true);

    const bool is_whole = scope == TextScope::kWholeText;
    auto default_format = MakeFormat<CHARFORMAT2W>();
    // Read before the text is replaced and applied to all of it afterwards, so that new text does
    // not take over the formatting of the old.
    if (is_whole) host_.Send(EM_GETCHARFORMAT, SCF_DEFAULT, &default_format);

    const SETTEXTEX request = {static_cast<DWORD>(ST_KEEPUNDO | (is_whole ? 0 : ST_SELECTION)),
                               kUtf16CodePage};
    // The copy supplies the terminating null, which a string view need not have.
    host_.Send(EM_SETTEXTEX, AsWParam(request), std::wstring(text).c_str());
    if (is_whole) {
        // Language and link marks are left out, as they belong to particular pieces of text and
        // not to the whole.
        default_format.dwMask &= ~(CFM_LCID | CFM_LINK);
        host_.Send(EM_SETCHARFORMAT, SCF_ALL, &default_format);
        // The text services follow the caret to the end, which only someone who is typing wants.
        if (!GetWindow()) SetSelection({0, 0});
        if (::GetFocus() != GetWindow()) ScrollToStart();
    }
    SetOption(kRedrawSuspended, was_suspended);
}

std::string NativeTextEdit::GetStyledText(TextRange range) {
    const bool is_whole = range.start == 0 && (range.end < 0 || range.end >= GetTextLength());
    std::optional<StSelection> selection;
    // Held in the optional so that the temporary selection lasts until StreamOut has run. The
    // whole text needs none, and the user's selection is then not touched.
    if (!is_whole) selection.emplace(*this, range);
    return StreamOut(SF_RTF | (is_whole ? 0 : SFF_SELECTION));
}

void NativeTextEdit::SetStyledText(std::string_view rtf, TextScope scope) {
    if (scope == TextScope::kSelection) {
        // This message recognizes RTF by its opening characters and replaces the selection while
        // keeping the undo list. Streaming, used below, replaces the whole contents.
        const SETTEXTEX request = {ST_KEEPUNDO | ST_SELECTION, CP_ACP};
        host_.Send(EM_SETTEXTEX, AsWParam(request), (std::string(rtf) + '\0').c_str());
    } else {
        StreamIn(SF_RTF, rtf);
    }
}

std::string NativeTextEdit::GetPlainTextBytes(TextScope scope) const {
    if (scope == TextScope::kWholeText) return GetDefaultIntlMgr().UniToAnsi(GetText());
    return StreamOut(SF_TEXT | SFF_SELECTION);
}

void NativeTextEdit::StreamIn(WPARAM format, std::string_view bytes) {
    // The engine calls back during the send, so pointing to the local view is enough.
    EDITSTREAM stream = {reinterpret_cast<DWORD_PTR>(&bytes), 0, ReadStreamCallback};
    host_.Send(EM_STREAMIN, format, &stream);
}

std::string NativeTextEdit::StreamOut(WPARAM format) const {
    std::string bytes;
    EDITSTREAM stream = {reinterpret_cast<DWORD_PTR>(&bytes), 0, WriteStreamCallback};
    host_.Send(EM_STREAMOUT, format, &stream);
    // Drops a terminating null that the engine may have streamed along with the text.
    if (bytes.ends_with('\0')) bytes.pop_back();
    return bytes;
}

std::optional<TextRange> NativeTextEdit::FindText(std::wstring_view text, TextSearch search) const {
    const std::wstring wanted(text);
    FINDTEXTEXW request = {{0, kEndOfText}, wanted.c_str(), {}};
    host_.Send(EM_FINDTEXTEXW,
               FR_DOWN | (search.match_case ? FR_MATCHCASE : 0) | (search.whole_word ? FR_WHOLEWORD : 0),
               &request);
    const TextRange found = {request.chrgText.cpMin, request.chrgText.cpMax};
    // The engine reports -1 for both ends when nothing is found, which makes an empty range.
    return found.IsEmpty() ? std::nullopt : std::optional(found);
}

void NativeTextEdit::SetMaxLength(int32_t characters) {
    max_length_ = characters;
    host_.SetMaxLength(characters);
}

void NativeTextEdit::Paste() {
    if (host_.Has(kRichText)) {
        host_.Send(WM_PASTE);
    } else {
        // Asks for Unicode text only, so that formatting and objects from the clipboard stay out
        // of a plain editor.
        host_.Send(EM_PASTESPECIAL, CF_UNICODETEXT);
    }
}

TextRange NativeTextEdit::GetSelection() const {
    CHARRANGE range = {};
    host_.Send(EM_EXGETSEL, 0, &range);
    // The text services count a last line end that is no part of the text.
    const int32_t length = GetTextLength();
    // With 5 characters, selecting everything can be reported as 0 to 6; it is returned as 0 to 5,
    // so that it compares equal to the length.
    return {std::min<int32_t>(range.cpMin, length), std::min<int32_t>(range.cpMax, length)};
}

// The plain selection messages do not tell which end moves when it is extended, so the engine's
// document object is asked. A failure at any step counts as false.
bool NativeTextEdit::IsSelectionStartActive() const {
    IUnknown* editor = nullptr;
    host_.Send(EM_GETOLEINTERFACE, 0, &editor);
    if (!editor) return false;
    // The temporary pointer gives back the reference to the editor at the end of this statement;
    // the document holds one of its own.
    const auto document = QueryComInterface<ITextDocument>(*ComPtr<IUnknown>(editor), kTextDocumentId);
    ITextSelection* selection = nullptr;
    if (!document || FAILED(document->GetSelection(&selection)) || !selection) return false;
    LONG flags = 0;
    return SUCCEEDED(ComPtr<ITextSelection>(selection)->GetFlags(&flags)) && (flags & tomSelStartActive) != 0;
}

void NativeTextEdit::SetSelection(TextRange range) {
    // Nor is that line end ever selected.
    const int32_t length = GetTextLength();
    const auto inside = [length](int32_t index) { return index < 0 ? length : std::min(index, length); };
    // A negative index means the end: with 5 characters {0, -1} becomes {0, 5}, and {7, 9} becomes
    // {5, 5}.
    range = {inside(range.start), inside(range.end)};
    // An unchanged selection is not sent, which spares the engine's reaction to a new one.
    if (range != GetSelection()) host_.Send(EM_SETSEL, range.start, LPARAM{range.end});
}

int32_t NativeTextEdit::GetCharIndexAt(VPoint point) const {
    const POINTL position = {point.x, point.y};
    return static_cast<int32_t>(host_.Send(EM_CHARFROMPOS, 0, &position));
}

VPoint NativeTextEdit::GetCharPosition(int32_t index) const {
    POINTL position = {};
    host_.Send(EM_POSFROMCHAR, AsWParam(position), LPARAM{index});
    return {position.x, position.y};
}

void NativeTextEdit::ScrollToSelection(bool to_end) {
    const TextRange selection = GetSelection();
    const LRESULT line = host_.Send(EM_EXLINEFROMCHAR, 0, LPARAM{to_end ? selection.end : selection.start});
    // EM_LINESCROLL moves relative to the present position, so the text returns to the start
    // first. The line number then is the distance to scroll.
    ScrollToStart();
    was_scrolled_ = true;
    host_.Send(EM_LINESCROLL, 0, line);
}

void NativeTextEdit::ScrollToStart() {
    const POINT start = {};
    host_.Send(EM_SETSCROLLPOS, 0, &start);
}

void NativeTextEdit::ScrollBy(int32_t amount, TextScrollUnit unit, bool vertical) {
    was_scrolled_ = true;
    if (unit == TextScrollUnit::kPages) {
        if (vertical) host_.ScrollPages(amount);
    } else if (vertical && unit == TextScrollUnit::kLines) {
        host_.Send(EM_LINESCROLL, 0, -LPARAM{amount});
    } else {
        POINT position = {};
        host_.Send(EM_GETSCROLLPOS, 0, &position);
        LONG& moved = vertical ? position.y : position.x;
        // Positive amounts scroll towards the start, so they are subtracted: 3 lines sideways move
        // the position 48 pixels back. The 64-bit product cannot overflow, and the result is
        // limited before it is stored.
        moved = Saturated(moved - int64_t{amount} * (unit == TextScrollUnit::kLines ? kPixelsPerColumn : 1));
        host_.Send(EM_SETSCROLLPOS, 0, &position);
    }
}

}  // namespace oldpack
