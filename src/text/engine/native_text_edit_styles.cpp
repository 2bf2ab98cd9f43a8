#include <algorithm>

#include "host/system/system.h"
#include "text/engine/native_text_edit.h"

namespace oldpack {
namespace {

/// An effect has the same bit in a format's mask and in its effects.
struct Effect {
    std::optional<bool> NativeTextStyle::*part;
    DWORD bit;
};

constexpr Effect kEffects[] = {
    {&NativeTextStyle::bold, CFM_BOLD},
    {&NativeTextStyle::italic, CFM_ITALIC},
    {&NativeTextStyle::underline, CFM_UNDERLINE},
    {&NativeTextStyle::strikeout, CFM_STRIKEOUT},
};

constexpr std::pair<Justification, WORD> kAlignments[] = {
    {Justification::kLeft, PFA_LEFT},
    {Justification::kRight, PFA_RIGHT},
    {Justification::kCenter, PFA_CENTER},
    {Justification::kJustified, PFA_JUSTIFY},
};

CHARFORMAT2W ToCharFormat(const NativeTextStyle& style) {
    auto format = MakeFormat<CHARFORMAT2W>();
    const auto take = [&format](const auto& part, DWORD bit) {
        if (part) format.dwMask |= bit;
        return part.has_value();
    };
    if (take(style.font_name, CFM_FACE)) style.font_name->copy(format.szFaceName, LF_FACESIZE - 1);
    if (take(style.size, CFM_SIZE)) {
        format.yHeight =
            static_cast<LONG>(std::clamp<double>(*style.size * GetTwipsPerPixel(), 0, INT16_MAX));
    }
    if (take(style.char_set, CFM_CHARSET)) format.bCharSet = *style.char_set;
    if (take(style.color, CFM_COLOR)) format.crTextColor = *style.color;
    if (take(style.back_color, CFM_BACKCOLOR)) format.crBackColor = *style.back_color;
    for (const Effect& effect : kEffects) {
        if (take(style.*effect.part, effect.bit) && *(style.*effect.part)) format.dwEffects |= effect.bit;
    }
    return format;
}

NativeTextStyle ToStyle(const CHARFORMAT2W& format) {
    const auto color = [&format](DWORD automatic, int system_color, COLORREF given) {
        return format.dwEffects & automatic ? ::GetSysColor(system_color) : given;
    };
    NativeTextStyle style;
    if (format.dwMask & CFM_FACE)
        style.font_name.emplace(format.szFaceName, ::wcsnlen(format.szFaceName, LF_FACESIZE));
    if (format.dwMask & CFM_SIZE) style.size = format.yHeight / GetTwipsPerPixel();
    if (format.dwMask & CFM_CHARSET) style.char_set = format.bCharSet;
    if (format.dwMask & CFM_COLOR) style.color = color(CFE_AUTOCOLOR, COLOR_WINDOWTEXT, format.crTextColor);
    if (format.dwMask & CFM_BACKCOLOR)
        style.back_color = color(CFE_AUTOBACKCOLOR, COLOR_WINDOW, format.crBackColor);
    for (const Effect& effect : kEffects) {
        if (format.dwMask & effect.bit) style.*effect.part = (format.dwEffects & effect.bit) != 0;
    }
    return style;
}

}  // namespace

void NativeTextEdit::SetCharFormat(const CHARFORMAT2W& format, TextScope scope) {
    if (format.dwMask == 0) return;
    if (scope == TextScope::kWholeText) {
        host_.SetDefaultCharFormat(format);
        host_.Send(EM_SETCHARFORMAT, SCF_ALL, &format);
    }
    // With an empty selection this reaches what is typed next.
    if (scope == TextScope::kSelection || GetSelection().IsEmpty())
        host_.Send(EM_SETCHARFORMAT, SCF_SELECTION, &format);
}

NativeTextStyle NativeTextEdit::GetStyle(TextScope scope) {
    std::optional<StSelection> whole_text;
    if (scope == TextScope::kWholeText) whole_text.emplace(*this, TextRange{});
    auto format = MakeFormat<CHARFORMAT2W>();
    host_.Send(EM_GETCHARFORMAT, SCF_SELECTION, &format);
    NativeTextStyle style = ToStyle(format);
    if (const Justification justification = GetAlignment(); justification != Justification::kMixed) {
        style.justification = justification;
    }
    return style;
}

void NativeTextEdit::SetCharStyle(const NativeTextStyle& style, TextScope scope) {
    NativeTextStyle complete = style;
    if (scope == TextScope::kWholeText) {
        const ENUMLOGFONTW* font =
            style.font_name ? gSystem->FindFontRecord(*style.font_name, false) : nullptr;
        if (style.char_set) {
            // A symbol font shows nothing in another set.
            if (GetStyle(scope).char_set == SYMBOL_CHARSET) complete.char_set = SYMBOL_CHARSET;
        } else if (font) {
            complete.char_set = font->elfLogFont.lfCharSet;
        }
    }
    SetCharFormat(ToCharFormat(complete), scope);
}

void NativeTextEdit::SetAutoTextColor(TextScope scope) {
    auto format = MakeFormat<CHARFORMAT2W>(CFM_COLOR);
    format.dwEffects = CFE_AUTOCOLOR;
    SetCharFormat(format, scope);
}

Justification NativeTextEdit::GetAlignment() const {
    auto format = MakeFormat<PARAFORMAT>();
    host_.Send(EM_GETPARAFORMAT, 0, &format);
    if (!(format.dwMask & PFM_ALIGNMENT)) return Justification::kMixed;
    for (const auto& [justification, alignment] : kAlignments) {
        if (alignment == format.wAlignment) return is_mirrored_ ? Mirrored(justification) : justification;
    }
    return Justification::kDefault;
}

void NativeTextEdit::SetAlignment(Justification justification, TextScope scope) {
    if (is_mirrored_) justification = Mirrored(justification);
    auto format = MakeFormat<PARAFORMAT>(PFM_ALIGNMENT);
    format.wAlignment = PFA_LEFT;
    for (const auto& [known, alignment] : kAlignments) {
        if (known == justification) format.wAlignment = alignment;
    }

    std::optional<StSelection> whole_text;
    if (scope == TextScope::kWholeText) {
        host_.SetDefaultAlignment(format.wAlignment);
        whole_text.emplace(*this, TextRange{});
    }
    host_.Send(EM_SETPARAFORMAT, 0, &format);
}

void NativeTextEdit::SetBullet(bool on, int32_t indent) {
    auto format = MakeFormat<PARAFORMAT>(PFM_NUMBERING | PFM_OFFSET | (on ? 0 : PFM_STARTINDENT));
    if (on) {
        auto old = MakeFormat<PARAFORMAT>();
        host_.Send(EM_GETPARAFORMAT, 0, &old);
        format.wNumbering = PFN_BULLET;
        format.dxOffset = old.dxOffset != 0 ? old.dxOffset : indent;
    }
    host_.Send(EM_SETPARAFORMAT, 0, &format);
}

Justification NativeTextEdit::Mirrored(Justification justification) {
    if (justification == Justification::kLeft) return Justification::kRight;
    return justification == Justification::kRight ? Justification::kLeft : justification;
}

}  // namespace oldpack
