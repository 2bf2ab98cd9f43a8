// The colours, fonts and sizes of the Windows look.
#include "graphics/looks/windows_look.h"

#include <cstddef>
#include <cstdlib>

#include "graphics/gdi/gdi_objects.h"
#include "graphics/geometry/units.h"
#include "graphics/looks/bevelled_parts.h"
#include "host/system/system.h"

namespace oldpack {
namespace {

constexpr uint16_t kDocumentFontSize = 10;

struct SystemColor {
    LookColor index;
    int system_index;
};

// `GetColor` searches this from the top, so the first entry for an index counts. The entries hold
// system indices and not colours, so each lookup gets the user's current setting.
constexpr SystemColor kSystemColors[] = {
    {LookColor::kFace, COLOR_BTNFACE},
    {LookColor::kGrowBox, COLOR_BTNFACE},
    {LookColor::kLight, COLOR_3DLIGHT},
    {LookColor::kHighlight, COLOR_BTNHIGHLIGHT},
    {LookColor::kShadow, COLOR_BTNSHADOW},
    {LookColor::kDarkShadow, COLOR_3DDKSHADOW},
    {LookColor::kScrollBar, COLOR_SCROLLBAR},
    {LookColor::kCaptionText, COLOR_CAPTIONTEXT},
    {LookColor::kWindowText, COLOR_WINDOWTEXT},
    {LookColor::kButtonText, COLOR_BTNTEXT},
    {LookColor::kWindow, COLOR_WINDOW},
    {LookColor::kSelectedText, COLOR_HIGHLIGHTTEXT},
    {LookColor::kGrayText, COLOR_GRAYTEXT},
    {LookColor::kSelection, COLOR_HIGHLIGHT},
    {LookColor::kMenuText, COLOR_BTNTEXT},
    {LookColor::kMenuSelectedText, COLOR_HIGHLIGHTTEXT},
    {LookColor::kMenu, COLOR_MENU},
    {LookColor::kMenuSelection, COLOR_HIGHLIGHT},
    {LookColor::kToolTipText, COLOR_INFOTEXT},
    {LookColor::kToolTip, COLOR_INFOBK},
    {LookColor{59}, COLOR_WINDOWTEXT},
    {LookColor{60}, COLOR_BTNFACE},
    {LookColor{61}, COLOR_HIGHLIGHTTEXT},
    {LookColor{62}, COLOR_HIGHLIGHT},
    {LookColor{65}, COLOR_GRAYTEXT},
    {LookColor{66}, COLOR_HIGHLIGHT},
    {LookColor{67}, COLOR_BTNFACE},
    {LookColor{68}, COLOR_HIGHLIGHTTEXT},
    {LookColor{69}, COLOR_WINDOWTEXT},
    {LookColor{70}, COLOR_WINDOWTEXT},
    {LookColor{71}, COLOR_WINDOWTEXT},
};

// A font stays empty when the system didn't answer for it, and `GetFont` then has nothing to offer
// for the kinds that use it.
struct InterfaceFonts {
    std::optional<LOGFONTW> menu;
    std::optional<LOGFONTW> message;
    std::optional<LOGFONTW> icon_title;
};

InterfaceFonts ReadInterfaceFonts() {
    InterfaceFonts fonts;
    NONCLIENTMETRICSW metrics = {};
    // The size stops after the last font that is read. The member that follows it,
    // `iPaddedBorderWidth`, came with Windows Vista, and earlier systems refuse a size that
    // includes it.
    metrics.cbSize = offsetof(NONCLIENTMETRICSW, lfMessageFont) + sizeof metrics.lfMessageFont;
    if (::SystemParametersInfoW(SPI_GETNONCLIENTMETRICS, metrics.cbSize, &metrics, 0)) {
        fonts.menu = metrics.lfMenuFont;
        fonts.message = metrics.lfMessageFont;
    }
    LOGFONTW icon_title = {};
    if (::SystemParametersInfoW(SPI_GETICONTITLELOGFONT, sizeof icon_title, &icon_title, 0))
        fonts.icon_title = icon_title;
    return fonts;
}

/// Asking the system is slow, and every new painter asks. An answer serves for a moment, too short for
/// anybody to see a changed setting arrive late.
const InterfaceFonts& GetInterfaceFonts() {
    constexpr ULONGLONG kFreshMilliseconds = 250;
    static InterfaceFonts fonts;
    static ULONGLONG stale_at = 0;
    // `stale_at` starts at 0, so the first call always reads. A failed read is kept for the same
    // time as a good one. The returned reference stays valid, but a later call may replace what it
    // refers to.
    if (const ULONGLONG now = ::GetTickCount64(); now >= stale_at) {
        fonts = ReadInterfaceFonts();
        stale_at = now + kFreshMilliseconds;
    }
    return fonts;
}

const std::optional<LOGFONTW>& SystemFontFor(LookFont kind) {
    const InterfaceFonts& fonts = GetInterfaceFonts();
    if (kind == LookFont::kIconTitle) return fonts.icon_title;
    // Relies on the order of `LookFont`: kinds before `kIconTitle` get the menu font, those after
    // it the message font. Moving an enumerator can change its font.
    return kind < LookFont::kIconTitle ? fonts.menu : fonts.message;
}

/// Whether the usual serif and sans-serif faces can write the user's language.
bool IsWesternUser() {
    // The primary language leaves out the region, so German counts the same in Austria as in
    // Germany.
    const WORD language = PRIMARYLANGID(::GetUserDefaultLangID());
    return language == LANG_NEUTRAL || language == LANG_GERMAN || language == LANG_ENGLISH ||
           language == LANG_FRENCH;
}

}  // namespace

// The fixed colours come first, then the two exceptions for certain systems, then the table. The
// exceptions have to stay before the search, because the table has entries for the same indices
// and would answer otherwise.
ColorRef VWinLookHandler::GetColor(LookColor index) const {
    if (index <= LookColor::kCyan) return GetFixedLookColor(index);
    if (index == LookColor::kMenuText && VSystem::GetSystemVersion() == SystemVersion::kNT4) {
        return ::GetSysColor(COLOR_MENUTEXT);
    }
    if (index == LookColor::kMenu && VSystem::GetSystemVersion() == SystemVersion::kXP)
        return ::GetSysColor(COLOR_BTNFACE);
    for (const SystemColor& color : kSystemColors) {
        if (color.index == index) return ::GetSysColor(color.system_index);
    }
    return kUndefinedColor;
}

std::optional<LookFontInfo> VWinLookHandler::GetFont(HDC dc, LookFont kind) const {
    if (kind < LookFont::kMenuTitle || kind > LookFont::kSansSerif) return std::nullopt;
    // For other users the document faces fall through to a system font, like the interface kinds.
    if (kind >= LookFont::kSerif && IsWesternUser()) {
        return LookFontInfo{.name = kind == LookFont::kSerif ? L"Times New Roman" : L"Arial",
                            .size = kDocumentFontSize};
    }
    const std::optional<LOGFONTW>& font = SystemFontFor(kind);
    if (!font) return std::nullopt;
    // The system gives the height in pixels of the screen, which a printer's would shrink to a point or two.
    const bool on_display = dc && ::GetDeviceCaps(dc, TECHNOLOGY) == DT_RASDISPLAY;
    // The height has to be divided by the resolution it was given for, so a null or non-display
    // `dc` is replaced by the screen. A height of -12 at 96 dpi becomes 12 * 72 / 96 = 9 points.
    // The sign is dropped because a negative `lfHeight` just means that the height is that of the
    // characters, not of the cell.
    const int dpi = ::GetDeviceCaps(on_display ? dc : ScreenDC().Get(), LOGPIXELSY);
    // Weights above 500 count as bold, so semibold at 600 does and medium doesn't.
    return LookFontInfo{
        .name = font->lfFaceName,
        .size = static_cast<uint16_t>(::MulDiv(std::abs(font->lfHeight), kPointsPerInch, dpi)),
        .bold = font->lfWeight > FW_MEDIUM,
        .italic = font->lfItalic != 0};
}

int32_t VWinLookHandler::GetMetric(LookMetric index) const {
    switch (index) {
        case LookMetric::kProportionalThumb: return 1;
        case LookMetric::kScrollArrowWidth: return ::GetSystemMetrics(SM_CXHSCROLL);
        case LookMetric::kScrollBarWidth:
        case LookMetric::kSmallScrollBarWidth: return ::GetSystemMetrics(SM_CXVSCROLL);
        case LookMetric::kScrollThumbMin: return ::GetSystemMetrics(SM_CXHTHUMB);
        case LookMetric::kSpare7:
        case LookMetric::kDropDownButtonWidth:
        // This call is virtual, so a derived look that has its own scroll bar width passes it on
        // to these metrics. Such a look must not answer `kScrollBarWidth` by asking for one of
        // these, or the calls would never end.
        case LookMetric::kSpare9: return GetMetric(LookMetric::kScrollBarWidth);
        case LookMetric::kSpare10: return 18;
        case LookMetric::kSpare11: return 12;
        case LookMetric::kSpare12: return 17;
        case LookMetric::kExpanderHeight:
        case LookMetric::kExpanderWidth: return kExpanderSize;
        default: return 0;
    }
}

}  // namespace oldpack
