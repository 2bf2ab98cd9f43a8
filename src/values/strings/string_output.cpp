// Copying a string's text out, into buffers, handles and other strings.

#include <algorithm>

#include "core/memory/memory_manager.h"
#include "values/intl/intl_manager.h"
#include "values/strings/string.h"
#include "values/strings/transcoded_text.h"

namespace oldpack {

// Copies text out as wide units or as bytes of a requested set. ToChars and ToUniChars write no
// more than the buffer holds and return the count written. The C and Pascal forms hold back room
// for a terminator or length unit and use that count to fill it in. Handles take the way through
// ToBytes, because their size must be known before the copy.
std::wstring VString::ToWide() const {
    if (IsUnicode()) return std::wstring(VStringView(*this).View());
    return GetDefaultIntlMgr().BytesToUni(char_set_, GetRawBytes());
}

std::string VString::ToBytes(CharSet set, const VIntlMgr* converter) const {
    return std::string(TranscodedText(GetRawBytes(), char_set_, Resolve(set), converter));
}

// Adds no terminator. UTF-8 is kept out of ByteSet and goes through the manager, even from a byte
// string, which VStringView widens first.
int32_t VString::ToChars(std::span<char> buffer, CharSet set, const VIntlMgr* converter) const {
    if (set != CharSet::kUtf8) set = ByteSet(set);
    if (IsUnicode() || set == CharSet::kUtf8) {
        const VIntlMgr& manager = converter ? *converter : GetDefaultIntlMgr();
        return static_cast<int32_t>(manager.UniToBytes(set, VStringView(*this), buffer).produced);
    }
    const TranscodedText bytes(GetRawBytes(), char_set_, set);
    return static_cast<int32_t>(std::string_view(bytes).copy(buffer.data(), buffer.size()));
}

void VString::ToCString(char* buffer, int32_t size, CharSet set, const VIntlMgr* converter) const {
    if (size < 1) return;
    // With a size of 10, at most 9 bytes of text are written and the zero follows the last one; a
    // size of 1 yields just the zero.
    buffer[ToChars({buffer, static_cast<size_t>(size - 1)}, set, converter)] = '\0';
}

void VString::ToPString(std::span<uint8_t> buffer, CharSet set) const {
    if (buffer.empty()) return;
    // The count must fit the single length byte, however large the buffer is.
    const size_t room = std::min<size_t>(buffer.size() - 1, kMaxPStringLength);
    buffer[0] = static_cast<uint8_t>(ToChars({reinterpret_cast<char*>(buffer.data() + 1), room}, set));
}

void VString::ToPString(uint8_t* buffer, int32_t size, CharSet set) const {
    // In the string's own set, size counts text alone, so the buffer needs size + 1 bytes: 33 for
    // a size of 32. In another set the length byte is included, giving 32.
    const int32_t room = ByteSet(set) == char_set_ ? size : size - 1;
    ToPString({buffer, static_cast<size_t>(std::max(room, 0)) + 1}, set);
}

int32_t VString::ToUniChars(std::span<wchar_t> buffer, const VIntlMgr* converter) const {
    if (IsUnicode())
        return static_cast<int32_t>(VStringView(*this).View().copy(buffer.data(), buffer.size()));
    const VIntlMgr& manager = converter ? *converter : GetDefaultIntlMgr();
    return static_cast<int32_t>(manager.BytesToUni(char_set_, GetRawBytes(), buffer).produced);
}

void VString::ToUniCString(wchar_t* buffer, int32_t capacity) const {
    if (capacity < 1) return;
    buffer[ToUniChars({buffer, static_cast<size_t>(capacity - 1)})] = L'\0';
}

void VString::ToUniPString(wchar_t* buffer, int32_t capacity) const {
    // The capacity follows the same counting, and the length unit is written even when no text
    // fits.
    const size_t room = std::clamp<int32_t>(IsUnicode() ? capacity : capacity - 1, 0, UINT16_MAX);
    buffer[0] = static_cast<wchar_t>(ToUniChars({buffer + 1, room}));
}

bool VString::ToHandle(VHandle handle, CharSet set, Terminator terminator) const {
    std::string bytes = ToBytes(set);
    if (terminator == Terminator::kKeep)
        bytes.append(Resolve(set) == CharSet::kUtf16 ? sizeof(wchar_t) : 1, '\0');
    // Resizing comes before locking, and a failure returns before any text is written.
    if (!gMemoryMgr->SetHandleSize(handle, static_cast<uint32_t>(bytes.size()))) return false;
    const VHandleLock lock(handle);
    std::copy_n(bytes.begin(), lock.Size(), lock.Data());
    return true;
}

VHandle VString::NewHandleFromText(CharSet set, Terminator terminator) const {
    VOwnedHandle handle(gMemoryMgr->NewEmptyHandle());
    // The handle stays owned until it is filled; only success passes it to the caller.
    return ToHandle(handle.Get(), set, terminator) ? handle.Detach() : nullptr;
}

std::unique_ptr<VString> VString::CloneString() const {
    return std::unique_ptr<VString>(static_cast<VString*>(Clone().release()));
}

void VString::GetString(VString& target, const VValue* format) const {
    target.FromString(*this);
    if (format) target.ApplyTextFormat(*format);
}

}  // namespace oldpack
