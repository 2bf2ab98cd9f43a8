#include "documents/line_reader.h"

#include <algorithm>

#include "documents/import_target.h"
#include "values/strings/doubled.h"

namespace {

/// The length of a first line. If its last field opens quotes that another line closes at the end of a field,
/// the lines are one. Not so with a tab between them: our own files have one behind each cell.
size_t LengthWithQuotedLines(std::string_view text, char line_end) {
    size_t end = std::min(text.find(line_end), text.size());
    while (end < text.size()) {
        const size_t start = text.substr(0, end).rfind('\t') + 1;
        if (text[start] != '"' || start + 1 == end) break;
        const size_t length = FindClosingQuote(text.substr(start));
        const size_t quote = start + length;
        if (length == text.npos || quote < end || text.substr(start, length).find('\t') != text.npos) break;
        const std::string_view behind = text.substr(quote + 1);
        if (!behind.empty() && !behind.starts_with('\t') && !behind.starts_with(line_end)) break;
        end = std::min(text.find(line_end, quote), text.size());
    }
    return end;
}

}  // namespace

tsLineReader::tsLineReader(VStream& stream, char line_end, Quotes quotes)
    : bytes_(ReadRest(stream)), line_end_(line_end), quotes_(quotes) {}

std::optional<std::string_view> tsLineReader::Next() {
    const std::string_view bytes(reinterpret_cast<const char*>(bytes_.data()), bytes_.size());
    const std::string_view rest = bytes.substr(taken_);
    if (rest.empty()) return std::nullopt;
    const std::string_view line = rest.substr(
        0, quotes_ == Quotes::kHoldLines ? LengthWithQuotedLines(rest, line_end_) : rest.find(line_end_));
    taken_ += line.size();
    if (taken_ < bytes.size()) ++taken_;
    if (taken_ < bytes.size() && bytes[taken_] == '\n') ++taken_;
    return line;
}
