#include "documents/line_reader.h"

#include <algorithm>

#include "model/language_error.h"
#include "values/streams/stream.h"

tsLineReader::tsLineReader(VStream& stream, char line_end)
    : stream_(stream), start_(stream.GetPosition()), line_end_(line_end) {}

std::optional<std::string_view> tsLineReader::Next() {
    if (after_line_end_ && (taken_ < buffer_.size() || Refill()) && buffer_[taken_] == '\n') ++taken_;

    size_t end = buffer_.find(line_end_, taken_);
    while (end == buffer_.npos) {
        const size_t searched = buffer_.size() - taken_;
        if (!Refill()) break;
        end = buffer_.find(line_end_, searched);
    }
    if (taken_ == buffer_.size()) return std::nullopt;

    after_line_end_ = end != buffer_.npos;
    const std::string_view line = std::string_view(buffer_).substr(0, end).substr(taken_);
    taken_ += line.size() + (after_line_end_ ? 1 : 0);
    return line;
}

void tsLineReader::Rewind() {
    stream_.SetPosition(start_);
    buffer_.clear();
    taken_ = 0;
    after_line_end_ = false;
}

bool tsLineReader::Refill() {
    constexpr uint32_t kBytesAtOnce = 0x10000;
    const uint32_t count = std::min(stream_.GetRemaining(), kBytesAtOnce);
    if (count > 0) {
        buffer_.erase(0, std::exchange(taken_, 0));
        buffer_.resize(buffer_.size() + count);
        stream_.GetBlock(&buffer_[buffer_.size() - count], count);
    }
    RequireDirectly(stream_.Ok(), kErrorFileAccess);
    return count > 0;
}
