#include "text/engine/text_host.h"

#include <algorithm>

#include "graphics/gdi/gdi_objects.h"
#include "graphics/geometry/units.h"
#include "host/system/system.h"
#include "text/engine/text_drop_target.h"

namespace oldpack {
namespace {

using namespace text_option;

constexpr IID kTextServicesId = {
    0x8D33F740, 0xCF58, 0x11CE, {0xA8, 0x9D, 0x00, 0xAA, 0x00, 0x6C, 0xAD, 0xC5}};
constexpr IID kTextHostId = {0xD764B0BB, 0x39E9, 0x4307, {0x9C, 0xA7, 0x70, 0x7F, 0xB2, 0xC1, 0xB6, 0x89}};

constexpr std::wstring_view kDefaultFont = L"Arial";
constexpr int32_t kDefaultFontSize = 10;

/// An option that the text services know as a property bit.
struct Property {
    TextOptions option;
    DWORD bit;
    bool is_set_with_option;
};

constexpr Property kProperties[] = {
    {kMultiLine, TXTBIT_MULTILINE, true},
    {kRichText, TXTBIT_RICHTEXT, true},
    {kReadOnly, TXTBIT_READONLY, true},
    {kPassword, TXTBIT_USEPASSWORD, true},
    {kWordWrap, TXTBIT_WORDWRAP, true},
    {kKeepSelectionVisible, TXTBIT_HIDESELECTION, false},
    {kDragOut, TXTBIT_DISABLEDRAG, false},
    {kTransparent, TXTBIT_BACKSTYLECHANGE, true},
    {kVerticalScrollBar, TXTBIT_SCROLLBARCHANGE, true},
    {kHorizontalScrollBar, TXTBIT_SCROLLBARCHANGE, true},
};

constexpr DWORD kOptionStyles = WS_VSCROLL | WS_HSCROLL | WS_DISABLED;
constexpr DWORD kRightToLeftStyles = WS_EX_RIGHT | WS_EX_RTLREADING;
constexpr TextOptions kWindowOptions =
    kVerticalScrollBar | kHorizontalScrollBar | kEnabled | kScrollBarOnLeft | kRightToLeft;

/// The library stays loaded for the life of the process.
PCreateTextServices LoadTextServices() {
    const auto load = [](const wchar_t* name) {
        return ::LoadLibraryExW(name, nullptr, LOAD_LIBRARY_SEARCH_SYSTEM32);
    };
    HMODULE library =
        VSystem::GetSystemVersion() == SystemVersion::kWindows81 ? nullptr : load(L"msftedit.dll");
    if (!library) library = load(L"Riched20.dll");
    if (!library) return nullptr;
    return reinterpret_cast<PCreateTextServices>(
        reinterpret_cast<void*>(::GetProcAddress(library, "CreateTextServices")));
}

ComPtr<ITextServices> MakeTextServices(ITextHost& host) {
    static const PCreateTextServices create = LoadTextServices();
    IUnknown* object = nullptr;
    if (!create || FAILED(create(nullptr, &host, &object))) return nullptr;
    return QueryComInterface<ITextServices>(*ComPtr<IUnknown>(object), kTextServicesId);
}

CHARFORMAT2W InitDefaultCharFormat() {
    auto format = MakeFormat<CHARFORMAT2W>(CFM_ALL | CFM_BACKCOLOR);
    format.dwEffects = CFE_AUTOBACKCOLOR;
    format.yHeight = kDefaultFontSize * GetTwipsPerPixel();
    format.crTextColor = kBlackRGB;
    format.bCharSet = DEFAULT_CHARSET;
    format.bPitchAndFamily = VARIABLE_PITCH | FF_SWISS;
    kDefaultFont.copy(format.szFaceName, LF_FACESIZE - 1);
    return format;
}

PARAFORMAT2 InitDefaultParaFormat() {
    auto format = MakeFormat<PARAFORMAT2>(PFM_ALL);
    format.wAlignment = PFA_LEFT;
    format.rgxTabs[0] = lDefaultTab;
    return format;
}

void MergeCharFormat(CHARFORMAT2W& into, const CHARFORMAT2W& format) {
    // Each effect has the bit of its mask.
    const DWORD effects = format.dwMask & (CFM_EFFECTS | CFM_BACKCOLOR | CFM_DISABLED);
    into.dwMask |= effects;
    into.dwEffects = (into.dwEffects & ~effects) | (format.dwEffects & effects);
    if (format.dwMask & CFM_COLOR) into.crTextColor = format.crTextColor;
    if (format.dwMask & CFM_BACKCOLOR) into.crBackColor = format.crBackColor;
    if (format.dwMask & CFM_CHARSET) into.bCharSet = format.bCharSet;
    if (format.dwMask & CFM_OFFSET) into.yOffset = format.yOffset;
    if (format.dwMask & CFM_SIZE) into.yHeight = format.yHeight;
    if (format.dwMask & CFM_FACE) std::copy_n(format.szFaceName, LF_FACESIZE, into.szFaceName);
}

/// What a border keeps free, by the system font's measures.
TextInsets BorderInsets() {
    const ScreenDC screen;
    const StSelectedObject font(screen.Get(), ::GetStockObject(SYSTEM_FONT));
    TEXTMETRICW metrics = {};
    ::GetTextMetricsW(screen.Get(), &metrics);
    const int32_t side = metrics.tmAveCharWidth / 2;
    return {side, metrics.tmHeight / 4, side, metrics.tmHeight / 4 - 1};
}

void ReplaceWindowBits(HWND window, int index, DWORD mask, DWORD bits) {
    const auto kept = static_cast<DWORD>(::GetWindowLongW(window, index)) & ~mask;
    ::SetWindowLongW(window, index, static_cast<LONG>(kept | bits));
}

}  // namespace

int32_t GetScreenResolution() {
    return ::GetDeviceCaps(ScreenDC().Get(), LOGPIXELSY);
}

int32_t GetTwipsPerPixel() {
    return std::max(1, ::MulDiv(1, kTwipsPerInch, GetScreenResolution()));
}

CTxtWinHost::CTxtWinHost(ITextHostListener& listener, TextOptions options)
    : listener_(listener),
      options_(options),
      char_format_(InitDefaultCharFormat()),
      para_format_(InitDefaultParaFormat()) {}

bool CTxtWinHost::Start(HWND window, VExtent size) {
    window_ = window;
    client_size_ = size;
    if (Has(kSunkenBorder)) insets_ = BorderInsets();

    // Only services that were born rich can be switched both ways.
    const TextOptions options = std::exchange(options_, options_ | kRichText);
    services_ = MakeTextServices(*this);
    options_ = options;
    if (!services_) return false;

    if (!InPlaceActivate() && window_) {
        services_.reset();
        return false;
    }
    Announce(TXTBIT_RICHTEXT | TXTBIT_DISABLEDRAG | TXTBIT_CLIENTRECTCHANGE);
    SetDefaultCharFormat(InitDefaultCharFormat());
    SetMaxLength(max_length_);

    IDropTarget* target = nullptr;
    if (window_ && services_->TxGetDropTarget(&target) == S_OK) {
        drop_target_ = MakeTextDropTarget(ComPtr<IDropTarget>(target), window_, listener_);
        UpdateDropRegistration();
    }
    return true;
}

void CTxtWinHost::Stop() {
    drop_target_.reset();
    UpdateDropRegistration();
    InPlaceDeactivate();
    services_.reset();
    window_ = nullptr;
}

bool CTxtWinHost::InPlaceActivate() {
    const RECT client = GetFormattingRect().ToRECT();
    // The text may be drawn before the text services have answered.
    is_in_place_active_ = true;
    is_in_place_active_ = services_ && SUCCEEDED(services_->OnTxInPlaceActivate(&client));
    return is_in_place_active_;
}

bool CTxtWinHost::InPlaceDeactivate() {
    if (services_ && SUCCEEDED(services_->OnTxInPlaceDeactivate())) is_in_place_active_ = false;
    return !is_in_place_active_;
}

LRESULT CTxtWinHost::Send(UINT message, WPARAM wparam, LPARAM lparam) const {
    LRESULT result = 0;
    if (services_) services_->TxSendMessage(message, wparam, lparam, &result);
    return result;
}

void CTxtWinHost::SetOption(TextOptions option, bool on) {
    if (Has(option) == on) return;
    options_ ^= option;
    if (option & kWindowOptions) ApplyWindowStyles();
    if (option & (kReadOnly | kAcceptDrops)) UpdateDropRegistration();
    for (const Property& property : kProperties) {
        if (property.option == option) Announce(property.bit);
    }
}

DWORD CTxtWinHost::GetWindowStyle() const {
    return (Has(kVerticalScrollBar) ? WS_VSCROLL : 0) | (Has(kHorizontalScrollBar) ? WS_HSCROLL : 0) |
           (Has(kEnabled) ? 0 : WS_DISABLED);
}

DWORD CTxtWinHost::GetExtendedWindowStyle() const {
    return (Has(kScrollBarOnLeft) ? WS_EX_LEFTSCROLLBAR : 0) | (Has(kRightToLeft) ? kRightToLeftStyles : 0);
}

void CTxtWinHost::ApplyWindowStyles() {
    if (!window_) return;
    ReplaceWindowBits(window_, GWL_STYLE, kOptionStyles, GetWindowStyle());
    ReplaceWindowBits(window_, GWL_EXSTYLE, WS_EX_LEFTSCROLLBAR | WS_EX_LAYOUTRTL | kRightToLeftStyles,
                      GetExtendedWindowStyle());
    ::SetWindowPos(window_, nullptr, 0, 0, 0, 0,
                   SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void CTxtWinHost::UpdateDropRegistration() {
    const bool wanted = drop_target_ && Has(kAcceptDrops) && !Has(kReadOnly);
    if (wanted == is_drop_registered_) return;
    if (!wanted) ::RevokeDragDrop(window_);
    is_drop_registered_ = wanted && SUCCEEDED(::RegisterDragDrop(window_, drop_target_.get()));
}

DWORD CTxtWinHost::GetPropertyBits() const {
    DWORD bits = (selects_words_ ? TXTBIT_AUTOWORDSEL : 0) | (saves_selection_ ? TXTBIT_SAVESELECTION : 0);
    for (const Property& property : kProperties) {
        if (Has(property.option) == property.is_set_with_option) bits |= property.bit;
    }
    return bits & ~(TXTBIT_BACKSTYLECHANGE | TXTBIT_SCROLLBARCHANGE);
}

void CTxtWinHost::Announce(DWORD properties) {
    // Bits that are no states but reports of a change.
    constexpr DWORD kChangeBits = TXTBIT_SELBARCHANGE | ~DWORD{TXTBIT_VIEWINSETCHANGE - 1};
    if (services_)
        services_->OnTxPropertyBitsChange(properties, (GetPropertyBits() | kChangeBits) & properties);
}

// Text services may keep their own copy of a property instead of asking the host again, so these setters send
// the matching message too.

void CTxtWinHost::SetMaxLength(int32_t characters) {
    constexpr int32_t kStandardLimit = 65536;
    max_length_ = characters == 0 ? kStandardLimit : characters;
    Announce(TXTBIT_MAXLENGTHCHANGE);
    Send(EM_EXLIMITTEXT, 0, LPARAM{max_length_});
}

void CTxtWinHost::SetDefaultCharFormat(const CHARFORMAT2W& format) {
    MergeCharFormat(char_format_, format);
    Announce(TXTBIT_CHARFORMATCHANGE);
    Send(EM_SETCHARFORMAT, SCF_DEFAULT, &format);
}

void CTxtWinHost::SetParagraphIndents(TextMargins margins) {
    auto format = MakeFormat<PARAFORMAT>(PFM_STARTINDENT | PFM_RIGHTINDENT);
    para_format_.dxStartIndent = format.dxStartIndent = margins.left * GetTwipsPerPixel();
    para_format_.dxRightIndent = format.dxRightIndent = margins.right * GetTwipsPerPixel();
    Announce(TXTBIT_PARAFORMATCHANGE);
    Send(EM_SETPARAFORMAT, 0, &format);
}

void CTxtWinHost::SetDefaultAlignment(WORD alignment) {
    para_format_.wAlignment = alignment;
    Announce(TXTBIT_PARAFORMATCHANGE);
}

void CTxtWinHost::SetDefaultOffset(int32_t offset) {
    para_format_.dxOffset = offset;
    Announce(TXTBIT_PARAFORMATCHANGE);
}

void CTxtWinHost::SetFormattingRect(const RECT* rect) {
    const TextInsets border = Has(kSunkenBorder) ? BorderInsets() : TextInsets{};
    const RECT room = {border.left, border.top, client_size_.width - border.right,
                       client_size_.height - border.bottom};
    RECT part = {};
    if (!rect || !::IntersectRect(&part, &room, rect)) return SetInsets(border);
    SetInsets({part.left, part.top, client_size_.width - part.right, client_size_.height - part.bottom});
}

void CTxtWinHost::SetBackgroundColor(std::optional<ColorRef> color) {
    has_system_background_ = !color;
    const ColorRef wanted = color ? *color : ::GetSysColor(COLOR_WINDOW);
    if (std::exchange(background_, wanted) == wanted) return;
    Send(WM_SYSCOLORCHANGE);
    TxInvalidateRect(nullptr, TRUE);
}

HRESULT CTxtWinHost::QueryInterface(REFIID id, void** face) {
    *face = id == IID_IUnknown || id == kTextHostId ? static_cast<ITextHost*>(this) : nullptr;
    if (id == ITextEditControl::kId) *face = static_cast<ITextEditControl*>(this);
    return *face ? S_OK : E_NOINTERFACE;
}

}  // namespace oldpack
