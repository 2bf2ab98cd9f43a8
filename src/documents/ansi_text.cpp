#include "documents/ansi_text.h"

#include <algorithm>

#include "abi/win32.h"

bool IsSoundUtf8(std::string_view bytes) {
    return ::MultiByteToWideChar(CP_UTF8, MB_ERR_INVALID_CHARS, bytes.data(), static_cast<int>(bytes.size()),
                                 nullptr, 0) > 0;
}

std::string tsAnsiText::Encode(const VString& text) {
    std::string bytes = text.ToBytes(CharSet::kAnsi);
    if (has_lost_letters_ || std::ranges::find(bytes, '?') == bytes.end()) return bytes;
    VText read_again;
    read_again.FromBytes(bytes, CharSet::kAnsi);
    has_lost_letters_ = read_again.View() != text.ToWide();
    return bytes;
}
