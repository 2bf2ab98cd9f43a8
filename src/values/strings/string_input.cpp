// Setting a string, and appending to it, from texts of every kind and from other values.

#include "core/memory/memory_manager.h"
#include "values/strings/pstring.h"
#include "values/strings/text.h"
#include "values/strings/transcoded_text.h"

namespace oldpack {
namespace {

// Sets or extends a string from wide text, byte text, length-prefixed text, handles and other
// values. A source is first cut down to a view, then TranscodedText turns it into units of the
// target's own character set, and Assign or Append stores these. Null pointers count as empty
// text. The null flag is kept apart from the text, so several setters clear it in a step of their
// own after storing.
template <typename Unit>
std::basic_string_view<Unit> ViewOrEmpty(const Unit* text) {
    return text ? std::basic_string_view<Unit>(text) : std::basic_string_view<Unit>();
}

std::string_view PStrViewOrEmpty(const uint8_t* text) {
    return text ? PStrView(text) : std::string_view();
}

// Searches whole units in UTF-16, since a byte search would stop at the zero half of a letter such
// as 0x0041. Without a zero, find gives npos and the whole text stays.
std::string_view UpToFirstZero(std::string_view raw_units, CharSet set) {
    if (set != CharSet::kUtf16) return raw_units.substr(0, raw_units.find('\0'));
    const std::wstring_view units(reinterpret_cast<const wchar_t*>(raw_units.data()),
                                  raw_units.size() / sizeof(wchar_t));
    return RawBytes(units.substr(0, units.find(L'\0')));
}

// Removes at most one zero unit, so byte text ending in two zeros keeps the first.
std::string_view WithoutTerminator(std::string_view raw_units, CharSet set) {
    const std::string_view terminator("\0\0", set == CharSet::kUtf16 ? sizeof(wchar_t) : sizeof(char));
    if (raw_units.ends_with(terminator)) raw_units.remove_suffix(terminator.size());
    return raw_units;
}

}  // namespace

void VString::FromString(const VString& other) {
    // Copying null also empties this string, so there is nothing left to convert.
    SetNull(other.IsNull());
    if (IsNull()) return;
    const CharSet set = other.char_set_;
    Assign(TranscodedText(UpToFirstZero(other.GetRawBytes(), set), set, char_set_,
                          other.IsUnicode() ? nullptr : &GetIntlManager()));
}

void VString::FromString(std::wstring_view text) {
    FromUniChars(text);
    SetNull(false);
}

void VString::FromUniCString(const wchar_t* text) {
    FromString(ViewOrEmpty(text));
}

void VString::FromUniChars(std::wstring_view units, const VIntlMgr* converter) {
    Assign(TranscodedText(units, char_set_, converter));
}

void VString::FromChar(char byte, CharSet set) {
    SetByteText({&byte, 1}, set);
}

void VString::FromCString(const char* text, CharSet set) {
    SetByteText(ViewOrEmpty(text), set);
}

void VString::FromPString(const uint8_t* text, CharSet set) {
    SetByteText(PStrViewOrEmpty(text), set);
}

void VString::SetByteText(std::string_view bytes, CharSet set) {
    Assign(TranscodedText(bytes, ByteSet(set), char_set_, &GetIntlManager()));
    SetNull(false);
}

void VString::FromBytes(std::string_view bytes, CharSet set, const VIntlMgr* converter) {
    set = Resolve(set);
    const TranscodedText units(bytes, set, char_set_, converter);
    // Units that cannot be converted leave both the old text and the null flag as they were.
    if (!units.Succeeded()) return;
    Assign(units);
    // Bytes already in this string's own byte set, and UTF-16 put into a byte string, leave the
    // null flag alone; LoadFromPtr therefore clears it itself.
    if (IsUnicode() || (set != char_set_ && set != CharSet::kUtf16)) SetNull(false);
}

void VString::FromHandle(VHandle handle, CharSet set) {
    // Emptying first makes a null handle, or a failed conversion, end as an empty string that is
    // not null.
    Clear();
    if (!handle) return;
    // The view passed on points into the handle's memory, so the lock must last until FromBytes
    // has returned.
    const VHandleLock lock(handle);
    FromBytes(WithoutTerminator({reinterpret_cast<const char*>(lock.Data()), lock.Size()}, Resolve(set)),
              set);
}

void VString::AttachHandle(VOwnedHandle handle) {
    FromHandle(handle.Get());
    DeleteRange(static_cast<int32_t>(handle.Size() / GetCharSize()), kUnlimited);
}

// A null string holds no units, so appending one adds nothing.
void VString::AppendString(const VString& other) {
    const CharSet set = other.char_set_;
    Append(TranscodedText(UpToFirstZero(other.GetRawBytes(), set), set, char_set_,
                          other.IsUnicode() ? nullptr : &GetIntlManager()));
}

bool VString::AppendUniChars(std::wstring_view units) {
    return Append(TranscodedText(units, char_set_));
}

void VString::AppendUniCString(const wchar_t* text) {
    AppendUniChars(ViewOrEmpty(text));
}

void VString::AppendChar(char byte, CharSet set) {
    AppendByteText({&byte, 1}, set);
}

void VString::AppendCString(const char* text, CharSet set) {
    AppendByteText(ViewOrEmpty(text), set);
}

void VString::AppendPString(const uint8_t* text, CharSet set) {
    AppendByteText(PStrViewOrEmpty(text), set);
}

void VString::AppendByteText(std::string_view bytes, CharSet set) {
    Append(TranscodedText(bytes, ByteSet(set), char_set_, &GetIntlManager()));
}

void VString::AppendBytes(std::string_view bytes, CharSet set) {
    const TranscodedText units(bytes, Resolve(set), char_set_);
    if (!units.Succeeded()) return;
    Append(units);
    // Here only a Unicode target loses its null flag.
    if (IsUnicode()) SetNull(false);
}

void VString::AppendValueText(const VValue& value) {
    if (!value.IsNull()) AppendString(TextOf(value));
}

void VString::SetNull(bool null) {
    // Keeps the rule that a null string has no text; clearing the flag leaves the text alone.
    if (null) SetEmpty();
    VValue::SetNull(null);
}

void VString::Clear() {
    SetEmpty();
    SetNull(false);
}

void VString::FromNumericValue(const VValue& source) {
    // The flag is settled before the source writes its text, because setting null afterwards would
    // wipe it.
    SetNull(source.IsNull());
    if (!IsNull()) source.GetString(*this);
}

void VString::FromValue(const VValue& source) {
    FromNumericValue(source);
}

VText TextOf(const VValue& value, const VValue* format) {
    VText text;
    value.GetString(text, format);
    return text;
}

}  // namespace oldpack
