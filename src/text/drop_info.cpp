/*
 * Turns the bytes of a dropped text into plain wide text according to their kind. ANSI is
 * converted, UTF-16 is copied, and any other kind is read by a temporary rich text editor without
 * a window.
 */
#include "text/drop_info.h"

#include <cstring>

#include "text/engine/native_text_edit.h"
#include "values/intl/intl_manager.h"

namespace oldpack {

std::wstring VFrameTextEditDropInfo::GetText() const {
    if (kind_ == DroppedTextKind::kAnsi) return GetDefaultIntlMgr().AnsiToUni(bytes_);
    if (kind_ == DroppedTextKind::kUtf16) {
        // An odd last byte is left out: 7 bytes give 3 characters, and just 6 bytes are copied.
        std::wstring text(bytes_.size() / sizeof(wchar_t), L'\0');
        std::memcpy(text.data(), bytes_.data(), text.size() * sizeof(wchar_t));
        return text;
    }
    NativeTextEdit reader({}, nullptr, nullptr, text_option::kRichText);
    reader.SetStyledText(bytes_, TextScope::kWholeText);
    return reader.GetText();
}

}  // namespace oldpack
