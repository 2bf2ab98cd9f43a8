/*
 * Stores a block as a tag, the absolute position of its end, and the contents. The writer does not
 * know the end when it opens a block, so it leaves a zero and `CloseBlock` goes back to fill it;
 * the reader takes the end at once and moves there on closing. `positions_` works as a stack, so
 * blocks close in the reverse order of opening.
 */
#include "documents/block_stream.h"

#include "values/streams/stream.h"

namespace {

constexpr OSType kHeaderTag = FourCC("TSDW");
constexpr uint32_t kFormatVersion = 1;
constexpr uint32_t kNewestDocumentVersion = 9;

}  // namespace

bool tsBlockStream::CanOpenBlock() {
    if (state_ == kNoError && positions_.size() == kMaxDepth) state_ = kErrorBlockMisuse;
    return state_ == kNoError;
}

VError tsStreamWriter::OpenBlock(OSType tag) {
    if (!CanOpenBlock()) return state_;
    stream_.PutLong(static_cast<int32_t>(tag));
    positions_.push_back(stream_.GetPosition());
    return state_ = stream_.PutLong(0);
}

VError tsStreamWriter::CloseBlock() {
    if (state_ != kNoError) return state_;
    if (positions_.empty()) return state_ = kErrorBlockMisuse;
    // Setting the position could clear an error of the block's contents.
    if (!stream_.Ok()) return state_ = stream_.GetError();
    const uint32_t end = stream_.GetPosition();
    // For a block opened at 100, the tag takes 100 to 103 and the slot for the end 104 to 107.
    // Contents of 20 bytes end at 128, which is written at 104 before the stream returns to 128.
    stream_.SetPosition(positions_.back());
    positions_.pop_back();
    state_ = stream_.PutLong(static_cast<int32_t>(end));
    return state_ != kNoError ? state_ : state_ = stream_.SetPosition(end);
}

VError tsStreamReader::OpenBlock(OSType& tag) {
    if (!CanOpenBlock()) return state_;
    tag = stream_.GetUnsignedLong();
    positions_.push_back(stream_.GetUnsignedLong());
    return state_ = stream_.GetError();
}

VError tsStreamReader::CloseBlock() {
    if (state_ != kNoError || positions_.empty()) return state_;
    const uint32_t end = positions_.back();
    positions_.pop_back();
    if (end == VStream::kNoPosition) return state_ = kErrorBlockMisuse;
    // A reader already at or past the end stays where it is.
    if (end > stream_.GetPosition() && end <= INT32_MAX) state_ = stream_.SetPosition(end);
    return state_;
}

VError tsDocumentWriter::WriteHeader() {
    if (OpenBlock(kHeaderTag) != kNoError) return state_;
    stream_.PutLong(kFormatVersion);
    stream_.PutLong(static_cast<int32_t>(document_version_));
    return CloseBlock();
}

VError tsDocumentReader::ReadHeader() {
    if (state_ != kNoError) return state_;
    OSType tag = 0;
    OpenBlock(tag);
    const uint32_t format_version = stream_.GetUnsignedLong();
    document_version_ = stream_.GetUnsignedLong();
    CloseBlock();
    // Tested even after a stream error, which `kErrorUnknownHeader` then replaces. Lower versions
    // pass.
    if (tag != kHeaderTag || format_version > kFormatVersion || document_version_ > kNewestDocumentVersion)
        state_ = kErrorUnknownHeader;
    return state_;
}
