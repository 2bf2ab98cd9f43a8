/*
 * Decodes the bytes again only when they hold a question mark, to tell a real one from a lost
 * letter.
 */
#include "documents/ansi_text.h"

#include <algorithm>

std::string tsAnsiText::Encode(const VString& text) {
    std::string bytes = text.ToBytes(CharSet::kAnsi);
    if (has_lost_letters_ || std::ranges::find(bytes, '?') == bytes.end()) return bytes;
    VText read_again;
    read_again.FromBytes(bytes, CharSet::kAnsi);
    has_lost_letters_ = read_again.View() != text.ToWide();
    return bytes;
}
