// The stored form of a print session: its tag, a version, and tagged blocks.
#include "graphics/print/print_session_root.h"
#include "values/streams/stream.h"

namespace oldpack {
namespace {

// SaveToStream writes this number. ReadBlocks hands the version it finds to ReadBlock and refuses
// none by its value.
constexpr int32_t kVersion = 3;
constexpr int32_t kTagSize = sizeof(OSType);
constexpr OSType kPageTag = FourCC("UPRI");
constexpr OSType kMacRecordTag = FourCC("MPRI");
constexpr OSType kOtherRecordTag = FourCC("CPRI");

/// The printer margins are not stored. Mind the order of the others.
void ReadPage(VStream& stream, VPageRecord& page) {
    page.paper_code = stream.GetWord();
    page.landscape = static_cast<uint8_t>(stream.GetWord()) != 0;
    for (int32_t* length : {&page.paper.width, &page.paper.height, &page.margins.left, &page.margins.right,
                            &page.margins.top, &page.margins.bottom}) {
        *length = stream.GetLong();
    }
    page.scale = stream.GetWord();
    if (page.scale <= 0) page.scale = kActualScale;
    page.horizontal_resolution = stream.GetUnsignedWord();
    page.vertical_resolution = stream.GetUnsignedWord();
}

// Mirrors ReadPage field by field. The block carries no length, so the two must agree on its 34
// bytes: five words and six longs.
void WritePage(VStream& stream, const VPageRecord& page) {
    stream.PutWord(page.paper_code);
    stream.PutWord(page.landscape);
    for (const int32_t length : {page.paper.width, page.paper.height, page.margins.left, page.margins.right,
                                 page.margins.top, page.margins.bottom}) {
        stream.PutLong(length);
    }
    stream.PutWord(page.scale);
    // A resolution of 40000 goes out as -25536, the same 16 bits, which GetUnsignedWord reads back
    // as 40000.
    stream.PutWord(static_cast<int16_t>(page.horizontal_resolution));
    stream.PutWord(static_cast<int16_t>(page.vertical_resolution));
}

}  // namespace

// The results have an order of precedence: a stream error, then a page that no longer equals the
// stored one, then the lack of a printer record. ResetToDefaults runs before the comparison, so
// what it changes in page_ counts as an adaptation.
VError VPrintSession_Root::LoadFromStream(VStream& stream, OSType) {
    const StPrinterAccess access(*this, false);
    ClearSettings();
    const VError error = ReadBlocks(stream);
    const bool taken = error == kNoError && from_printer_;
    if (!taken) ResetToDefaults();
    if (error != kNoError) return error;
    if (!SameRecord(stored_page_, page_)) return kErrorPrintSettingsAdapted;
    return taken ? kNoError : kErrorNoPrinterRecord;
}

VError VPrintSession_Root::ReadBlocks(VStream& stream) {
    const OSType first_tag = stream.GetUnsignedLong();
    if (first_tag != kTag && first_tag != ByteSwapped(kTag)) return kErrorNotPrintSettingsBlock;
    // A reversed tag means that the block has the opposite order to the one the stream is reading
    // in. A stream that swaps and still sees the tag reversed therefore goes native, and one that
    // doesn't swap goes big-endian.
    const bool swapped = stream.NeedsSwap() != (first_tag != kTag);
    const StByteOrder order(stream, swapped ? ByteOrder::kBigEndian : ByteOrder::kNative);

    const int32_t version = stream.GetLong();
    while (stream.GetRemaining() >= kTagSize) {
        if (ReadBlock(stream, stream.GetUnsignedLong(), version)) continue;
        // An unknown tag ends the session without an error. The stream goes back four bytes, so
        // the next reader finds that tag again.
        if (stream.Ok()) stream.MovePosition(-kTagSize);
        break;
    }
    return stream.GetError();
}

bool VPrintSession_Root::ReadBlock(VStream& stream, OSType tag, int32_t) {
    switch (tag) {
        case kPageTag:
            ReadPage(stream, page_);
            // Kept apart from page_, so that LoadFromStream can tell whether page_ changed
            // afterwards.
            stored_page_ = page_;
            stored_page_valid_ = true;
            return true;
        case kMacRecordTag:
        case kOtherRecordTag: KeepForeignRecord(tag, ReadRecordBytes(stream, stream.GetLong())); return true;
        default: return false;
    }
}

std::vector<uint8_t> VPrintSession_Root::ReadRecordBytes(VStream& stream, int32_t length) {
    if (!stream.Require(length) || length == 0) return {};
    std::vector<uint8_t> bytes(length);
    if (stream.GetBlock(bytes.data(), length) != kNoError) return {};
    return bytes;
}

// A second record with the same tag replaces the first, but an empty one, as after a failed read,
// leaves it alone.
void VPrintSession_Root::KeepForeignRecord(OSType tag, std::vector<uint8_t> bytes) {
    if (!bytes.empty()) foreign_records_[tag] = std::move(bytes);
}

VError VPrintSession_Root::SaveToStream(VStream& stream, OSType) const {
    // The tag goes first because ReadBlocks works out the byte order from it.
    stream.PutLong(kTag);
    stream.PutLong(kVersion);
    WriteBlocks(stream);
    return stream.GetError();
}

void VPrintSession_Root::WriteBlocks(VStream& stream) const {
    stream.PutLong(kPageTag);
    WritePage(stream, page_);
    for (const OSType tag : {kMacRecordTag, kWindowsRecordTag, kOtherRecordTag}) {
        const auto record = foreign_records_.find(tag);
        if (record == foreign_records_.end()) continue;
        stream.PutLong(static_cast<int32_t>(tag));
        stream.PutLong(static_cast<int32_t>(record->second.size()));
        stream.PutBlock(record->second);
    }
}

}  // namespace oldpack
