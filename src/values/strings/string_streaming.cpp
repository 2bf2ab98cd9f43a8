// A string on a stream and in raw memory.

#include <algorithm>
#include <cstring>

#include "values/intl/html_text.h"
#include "values/streams/stream.h"
#include "values/strings/string.h"

namespace oldpack {
namespace {

// Stores a string on a stream as length, set code and units with their closing zero, or as a bare
// length when empty. Loading reads straight into the string when the sets match and there is room,
// and otherwise goes through a temporary buffer and FromBytes. Raw memory uses a shorter layout
// with a length unit and a spare unit. Unknown set codes are read as ANSI.
CharSet StoredSet(int32_t code) {
    const auto set = static_cast<CharSet>(code);
    return set == CharSet::kMac || set == CharSet::kUtf16 ? set : CharSet::kAnsi;
}

uint32_t UnitSize(CharSet set) {
    return set == CharSet::kUtf16 ? sizeof(wchar_t) : sizeof(char);
}

VError ReadUnits(VStream& stream, CharSet set, void* units, uint32_t count) {
    return set == CharSet::kUtf16 ? stream.GetWords(units, count) : stream.GetBlock(units, count);
}

}  // namespace

VError VString::SaveToStream(VStream& stream, OSType format) const {
    SaveKind(stream, format);
    if (format == kFormatWithKind) stream.PutLong(static_cast<int32_t>(GetStorageKind()));
    stream.PutLong(GetLength());
    // No set code follows an empty string, and loading stops at the same point.
    if (IsEmpty()) return stream.GetError();

    stream.PutLong(static_cast<int32_t>(char_set_));
    const uint32_t count = static_cast<uint32_t>(GetLength()) + 1;
    return IsUnicode() ? stream.PutWords(units_, count) : stream.PutBlock(units_, count);
}

VError VString::LoadFromStream(VStream& stream, OSType /*format*/) {
    const int32_t length = stream.GetLong();
    if (length < 1) {
        Clear();
        // A stored empty string is reported by its own code, even though the stream is fine.
        return stream.Ok() ? kErrorEmptyString : stream.GetError();
    }

    const CharSet set = StoredSet(stream.GetLong());
    const uint32_t count = static_cast<uint32_t>(length) + 1;
    // Checked before any memory is reserved for the stored length.
    if (!stream.Require(count, UnitSize(set))) return stream.GetError();

    if (set == char_set_ && Reserve(length)) {
        // Whatever is stored as the terminator, a zero takes its place.
        StoreLength(ReadUnits(stream, set, units_, count) == kNoError ? length : 0);
        return stream.GetError();
    }
    if (length > GetCapacity()) {
        // Steps over the units so that the next read starts behind them: 300 units of UTF-16 take
        // 301 * 2 = 602 bytes.
        stream.SetPosition(stream.GetPosition() + count * UnitSize(set));
        return kErrorNoMemory;
    }
    std::string units(size_t{count} * UnitSize(set), '\0');
    if (ReadUnits(stream, set, units.data(), count) == kNoError) {
        // The stored zero is left out of the conversion; 3 units of UTF-16 are read as 8 bytes and
        // 6 are converted.
        FromBytes(std::string_view(units).substr(0, units.size() - UnitSize(set)), set);
    }
    return stream.GetError();
}

void VString::WriteHtmlText(VStream& stream) const {
    stream.PutCString(TextToHtml(VStringView(*this)));
}

// In raw memory: a length unit, at most 255 units in UTF-16 or else in ANSI, and a spare unit.

uint32_t VString::GetDataSize() const {
    // "abc" needs 10 bytes in UTF-16 and 5 in a byte set.
    return (std::min(GetLength(), kMaxPStringLength) + 2) * GetCharSize();
}

uint8_t* VString::WriteToPtr(uint8_t* target) const {
    const uint32_t size = GetDataSize();
    std::memset(target, 0, size);
    if (IsUnicode()) {
        const auto length = static_cast<wchar_t>(std::min(GetLength(), kMaxPStringLength));
        StoreScalar(target, length);
        std::memcpy(target + sizeof length, units_, length * sizeof(wchar_t));
    } else {
        // One byte is held back, so the spare stays zero from the memset.
        ToPString({target, size - 1}, CharSet::kAnsi);
    }
    return target + size;
}

const uint8_t* VString::LoadFromPtr(const uint8_t* source) {
    const size_t unit_size = GetCharSize();
    const size_t length = IsUnicode() ? LoadScalar<wchar_t>(source) : source[0];
    FromBytes({reinterpret_cast<const char*>(source + unit_size), length * unit_size},
              IsUnicode() ? CharSet::kUtf16 : CharSet::kAnsi);
    // FromBytes leaves the flag alone for ANSI bytes in an ANSI string, so a null string would
    // stay null.
    SetNull(false);
    return source + (length + 2) * unit_size;
}

}  // namespace oldpack
