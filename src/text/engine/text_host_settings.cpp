// The settings of an edit control that the host keeps, and the messages that reach them from outside.

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "core/saturated.h"
#include "graphics/geometry/units.h"
#include "text/engine/text_host.h"

namespace oldpack {
namespace {

using namespace text_option;

constexpr int32_t kStandardSelectionBarWidth = 212;

constexpr std::pair<DWORD, TextOptions> kEditOptions[] = {
    {ECO_AUTOVSCROLL, kAutoScrollVertically},
    {ECO_AUTOHSCROLL, kAutoScrollHorizontally},
    {ECO_NOHIDESEL, kKeepSelectionVisible},
    {ECO_READONLY, kReadOnly},
    {ECO_WANTRETURN, kWantReturn},
};

/// Reads a format record of either of its two sizes. None for any other size.
template <typename Small, typename Large>
std::optional<Large> ReadFormat(LPARAM address) {
    const auto* record = reinterpret_cast<const Small*>(address);
    if (!record || (record->cbSize != sizeof(Small) && record->cbSize != sizeof(Large))) return std::nullopt;
    Large format = {};
    std::memcpy(static_cast<void*>(&format), record, record->cbSize);
    return format;
}

}  // namespace

std::optional<LRESULT> CTxtWinHost::HandleSettingMessage(UINT message, WPARAM wparam, LPARAM lparam) {
    switch (message) {
        case WM_SETTEXT: return ReplaceText(reinterpret_cast<const wchar_t*>(lparam));
        case WM_SETFONT: return SetFont(reinterpret_cast<HFONT>(wparam));
        case EM_GETRECT:
            if (lparam) *reinterpret_cast<RECT*>(lparam) = GetFormattingRect().ToRECT();
            return 0;
        case EM_SETRECT: SetFormattingRect(reinterpret_cast<const RECT*>(lparam)); return 0;
        case EM_LIMITTEXT: lparam = static_cast<LPARAM>(wparam); [[fallthrough]];
        case EM_EXLIMITTEXT: SetMaxLength(lparam < 0 ? INT32_MAX : Saturated(lparam)); return 0;
        case EM_SETREADONLY: SetOption(kReadOnly, wparam != 0); return TRUE;
        case EM_SETOPTIONS: SetEditOptions(LOWORD(wparam), static_cast<DWORD>(lparam)); [[fallthrough]];
        case EM_GETOPTIONS: return GetEditOptions();
        case EM_HIDESELECTION:
            if (lparam) SetOption(kKeepSelectionVisible, wparam == 0);
            break;
        case EM_SETBKGNDCOLOR: {
            const ColorRef previous = background_;
            SetBackgroundColor(wparam ? std::nullopt : std::optional(static_cast<ColorRef>(lparam)));
            return previous;
        }
        case EM_SETCHARFORMAT: {
            std::optional format = ReadFormat<CHARFORMATW, CHARFORMAT2W>(lparam);
            if (!format) return 0;
            if (wparam != SCF_DEFAULT) break;
            if (format->cbSize == sizeof(CHARFORMATW)) format->dwMask &= CFM_ALL;
            SetDefaultCharFormat(*format);
            return 0;
        }
        case EM_SETPARAFORMAT: {
            const std::optional format = ReadFormat<PARAFORMAT, PARAFORMAT2>(lparam);
            if (!format) return 0;
            OnTxParaFormatChange(&*format);
            Announce(TXTBIT_PARAFORMATCHANGE);
            break;
        }
    }
    return std::nullopt;
}

bool CTxtWinHost::ReplaceText(const wchar_t* text) {
    LRESULT ignored = 0;
    if (!services_ ||
        FAILED(services_->TxSendMessage(WM_SETTEXT, 0, reinterpret_cast<LPARAM>(text), &ignored)))
        return false;
    const int32_t length = ::lstrlenW(text);
    if (length > max_length_) SetMaxLength(length);
    return true;
}

bool CTxtWinHost::SetFont(HFONT font) {
    LOGFONTW face = {};
    if (!::GetObjectW(font ? font : ::GetStockObject(SYSTEM_FONT), sizeof face, &face)) return false;
    auto format = MakeFormat<CHARFORMAT2W>(CFM_ALL | CFM_BACKCOLOR);
    format.dwEffects = CFE_AUTOCOLOR | CFE_AUTOBACKCOLOR | (face.lfWeight >= FW_BOLD ? CFE_BOLD : 0) |
                       (face.lfItalic ? CFE_ITALIC : 0) | (face.lfUnderline ? CFE_UNDERLINE : 0) |
                       (face.lfStrikeOut ? CFE_STRIKEOUT : 0);
    format.yHeight = std::abs(::MulDiv(face.lfHeight, kTwipsPerInch, GetScreenResolution()));
    format.bCharSet = face.lfCharSet;
    format.bPitchAndFamily = face.lfPitchAndFamily;
    std::copy_n(face.lfFaceName, LF_FACESIZE - 1, format.szFaceName);
    SetDefaultCharFormat(format);
    return true;
}

DWORD CTxtWinHost::GetEditOptions() const {
    DWORD bits = (selects_words_ ? ECO_AUTOWORDSELECTION : 0) | (saves_selection_ ? ECO_SAVESEL : 0) |
                 (selection_bar_width_ != 0 ? ECO_SELECTIONBAR : 0);
    for (const auto& [bit, option] : kEditOptions) bits |= Has(option) ? bit : 0;
    return bits;
}

void CTxtWinHost::SetEditOptions(WORD operation, DWORD bits) {
    if (!Has(kMultiLine)) bits &= ~DWORD{ECO_SELECTIONBAR};
    const DWORD old = GetEditOptions();
    switch (operation) {
        case ECOOP_SET: break;
        case ECOOP_OR: bits |= old; break;
        case ECOOP_AND: bits &= old; break;
        case ECOOP_XOR: bits ^= old; break;
        default: return;
    }
    for (const auto& [bit, option] : kEditOptions) SetOption(option, (bits & bit) != 0);
    selects_words_ = (bits & ECO_AUTOWORDSELECTION) != 0;
    Announce(TXTBIT_AUTOWORDSEL);
    SetSaveSelection((bits & ECO_SAVESEL) != 0);
    if ((bits ^ old) & ECO_SELECTIONBAR)
        SetSelectionBarWidth(bits & ECO_SELECTIONBAR ? kStandardSelectionBarWidth : 0);
}

void CTxtWinHost::SetSaveSelection(bool save) {
    saves_selection_ = save;
    Announce(TXTBIT_SAVESELECTION);
}

void CTxtWinHost::SetDisabledLook(bool disabled) {
    auto format = MakeFormat<CHARFORMAT2W>(CFM_COLOR | CFM_DISABLED);
    format.dwEffects = CFE_AUTOCOLOR | (disabled ? CFE_DISABLED : 0);
    SetDefaultCharFormat(format);
}

void CTxtWinHost::SetAcceleratorPos(int32_t index) {
    accelerator_position_ = index;
    Announce(TXTBIT_SHOWACCELERATOR);
}

int32_t CTxtWinHost::SetSelectionBarWidth(int32_t width) {
    const int32_t previous = std::exchange(selection_bar_width_, width);
    Announce(TXTBIT_SELBARCHANGE);
    return previous;
}

wchar_t CTxtWinHost::SetPasswordChar(wchar_t character) {
    const wchar_t previous = Has(kPassword) ? password_char_ : 0;
    // Switching the option on again has the text services ask for the character.
    SetOption(kPassword, false);
    if (character != 0) {
        password_char_ = character;
        SetOption(kPassword, true);
    }
    return previous;
}

}  // namespace oldpack
