/*
 * Cuts a stream, read whole beforehand, into lines that are views into the reader's own bytes,
 * with `taken_` marking where the next one begins.
 */
#include "documents/line_reader.h"

#include "documents/import_target.h"

tsLineReader::tsLineReader(VStream& stream, char line_end) : bytes_(ReadRest(stream)), line_end_(line_end) {}

std::optional<std::string_view> tsLineReader::Next() {
    const std::string_view bytes(reinterpret_cast<const char*>(bytes_.data()), bytes_.size());
    const std::string_view rest = bytes.substr(taken_);
    if (rest.empty()) return std::nullopt;
    // Without a line end, `find` gives `npos` and the line takes all that is left.
    const std::string_view line = rest.substr(0, rest.find(line_end_));
    taken_ += line.size();
    if (taken_ < bytes.size()) ++taken_;
    if (taken_ < bytes.size() && bytes[taken_] == '\n') ++taken_;
    return line;
}
