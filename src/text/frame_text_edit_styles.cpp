#include "host/system/system.h"
#include "text/engine/native_text_edit.h"
#include "text/frame_text_edit.h"
#include "values/strings/text.h"
#include "views/windows/native_window.h"

namespace oldpack {
namespace {

constexpr double kDefaultFontSize = 12;
constexpr int16_t kPasswordFontNumber = 102;

ColorRef Narrowed(const WideRGB& color) {
    const auto narrow = [](uint16_t channel) {
        return static_cast<uint8_t>(channel / (UINT16_MAX / UINT8_MAX));
    };
    return MakeRGB(narrow(color.red), narrow(color.green), narrow(color.blue));
}

}  // namespace

NativeTextStyle VFrameTextEdit::GetTextStyle(TextScope scope) const {
    return engine_->GetStyle(scope);
}

void VFrameTextEdit::SetTextStyle(const NativeTextStyle& style, TextScope scope) {
    engine_->SetCharStyle(style, scope);
    if (style.justification) SetJustification(*style.justification, scope);
}

void VFrameTextEdit::SetFontName(const VStringView& name, TextScope scope) {
    SetTextStyle({.font_name = std::wstring(name.View())}, scope);
}

bool VFrameTextEdit::GetFontNameP(std::span<uint8_t> name, TextScope scope) const {
    const std::optional<std::wstring> font = GetTextStyle(scope).font_name;
    if (font) VText(*font).ToPString(name);
    return !font;
}

void VFrameTextEdit::SetFontById(int16_t number, TextScope scope) {
    SetOption(text_option::kPassword, number == kPasswordFontNumber);
    VText name;
    VSystem::GetFontName(number, name, false);
    SetFontName(name, scope);
}

void VFrameTextEdit::SetCharSet(uint8_t char_set, TextScope scope) {
    SetTextStyle({.char_set = char_set}, scope);
}

void VFrameTextEdit::SetFontSize(double size, TextScope scope) {
    SetTextStyle({.size = size == 0 ? kDefaultFontSize : size}, scope);
}

std::optional<double> VFrameTextEdit::GetFontSize(TextScope scope) const {
    const std::optional<double> size = GetTextStyle(scope).size;
    return size == 0.0 ? kDefaultFontSize : size;
}

void VFrameTextEdit::SetTextColor(const WideRGB& color, TextScope scope) {
    SetTextColor(Narrowed(color), scope);
}

void VFrameTextEdit::SetAutoTextColor(TextScope scope) {
    engine_->SetAutoTextColor(scope);
}

void VFrameTextEdit::SetTextBackColor(ColorRef color, TextScope scope) {
    SetTextStyle({.back_color = color}, scope);
}

void VFrameTextEdit::SetTextBackColor(const WideRGB& color, TextScope scope) {
    SetTextBackColor(Narrowed(color), scope);
}

void VFrameTextEdit::SetJustification(Justification justification, TextScope scope) {
    const bool is_whole = scope == TextScope::kWholeText;
    if (is_whole && justification_ == justification) return;
    engine_->SetAlignment(justification, scope);
    justification_ = is_whole ? std::optional(justification) : std::nullopt;
}

Justification VFrameTextEdit::GetJustification() const {
    return engine_->GetAlignment();
}

void VFrameTextEdit::SetBackgroundColor(ColorRef color) {
    engine_->SetBackgroundColor(color);
}

void VFrameTextEdit::SetBackgroundColor(const WideRGB& color) {
    SetBackgroundColor(Narrowed(color));
}

}  // namespace oldpack
