// Changing parts of a string's text.

#include <algorithm>
#include <optional>

#include "values/intl/intl_manager.h"
#include "values/strings/find_literally.h"
#include "values/strings/text.h"
#include "values/strings/transcoded_text.h"

namespace oldpack {
namespace {

/// The part of a range that lies inside a text. Offsets count from 0.
struct Span {
    int32_t offset;
    int32_t count;
};

// Turns a 1-based range into an offset and a count that fit the text. The sums use 64 bits, so a
// huge count cannot overflow. With first -1, count 4 and length 10, begin is -2 raised to 0 and
// end is 2, which leaves two units. A negative count gives an empty span.
Span Clip(int32_t first, int32_t count, int32_t length) {
    const int64_t begin = std::clamp<int64_t>(int64_t{first} - 1, 0, length);
    const int64_t end = std::clamp<int64_t>(int64_t{first} - 1 + count, begin, length);
    return {static_cast<int32_t>(begin), static_cast<int32_t>(end - begin)};
}

/// What an argument puts in the place of a directive; none when it is not of the directive's type.
std::optional<VText> ArgumentText(wchar_t directive, const VString::FormatArgument& argument) {
    VText text;
    if (directive == L'S' && std::holds_alternative<const VString*>(argument)) {
        // A null pointer yields an empty text rather than none, so its directive is removed
        // instead of staying in the string.
        if (const VString* string = std::get<const VString*>(argument)) text.AppendString(*string);
    } else if (directive == L'd' && std::holds_alternative<int32_t>(argument)) {
        text.AppendLong(std::get<int32_t>(argument));
    } else if (directive == L's' && std::holds_alternative<const char*>(argument)) {
        text.AppendCString(std::get<const char*>(argument), CharSet::kMac);
    } else {
        return std::nullopt;
    }
    return text;
}

}  // namespace

void VString::KeepRange(int32_t first, int32_t count) {
    const Span kept = Clip(first, count, GetLength());
    if (kept.count == 0) return Clear();
    // The tail is cut first, while the offset still counts from the old start. KeepRange(3, 2) on
    // "abcdef" shortens it to "abcd", and the splice then drops two units to leave "cd".
    StoreLength(kept.offset + kept.count);
    Splice(0, kept.offset, {});
}

void VString::DeleteRange(int32_t first, int32_t count) {
    const Span removed = Clip(first, count, GetLength());
    Splice(removed.offset, removed.count, {});
}

void VString::InsertString(const VString& other, int32_t position) {
    Insert(TranscodedText(other.GetRawBytes(), other.char_set_, char_set_), position);
}

void VString::InsertString(std::wstring_view text, int32_t position) {
    Insert(TranscodedText(text, char_set_), position);
}

void VString::InsertUniChar(wchar_t unit, int32_t position) {
    const TranscodedText units(std::wstring_view(&unit, 1), char_set_);
    // One wide unit can take several bytes in this string's set, so the room needed is known after
    // transcoding. The character goes in whole or not at all.
    const int64_t count = std::string_view(units).size() / GetCharSize();
    if (GetLength() + count <= GetCapacity()) Insert(units, position);
}

// Clip serves here to bound the position: 0 or less inserts at the start, and 9 in a text of
// length 5 gives offset 5, the end.
void VString::Insert(std::string_view raw_units, int32_t position) {
    Splice(Clip(position, 0, GetLength()).offset, 0, raw_units);
}

void VString::ReplaceRange(const VString& other, int32_t first, int32_t count) {
    ReplaceWithin(TranscodedText(other.GetRawBytes(), other.char_set_, char_set_), first, count);
}

void VString::ReplaceRange(std::wstring_view text, int32_t first, int32_t count) {
    ReplaceWithin(TranscodedText(text, char_set_), first, count);
}

void VString::ReplaceWithin(std::string_view raw_units, int32_t first, int32_t count) {
    // A start behind the last unit changes nothing, whereas Insert would append there. An empty
    // string therefore stays empty for a start of 1.
    if (first > GetLength()) return;
    const Span removed = Clip(first, count, GetLength());
    const int64_t inserted = raw_units.size() / GetCharSize();
    // All or nothing: with 10 units and a capacity of 12, putting 5 in place of 2 would need 13,
    // so the string keeps its text.
    if (GetLength() - removed.count + inserted <= GetCapacity())
        Splice(removed.offset, removed.count, raw_units);
}

// Searches a copy and builds the result apart, so inserted text is never searched again. `copied`
// counts the source units already dealt with. Replacing "-" by "+" in "a-b-c" finds 2 and copies
// "a", finds 4 and copies "b", then adds the tail "c".
void VString::Replace(const VStringView& pattern, const VStringView& replacement, int32_t start,
                      uint32_t count) {
    if (pattern.IsEmpty()) return;
    const VText source = VStringView(*this).View();
    std::wstring result;
    int32_t copied = 0;
    for (; count > 0; --count) {
        const int32_t found = FindLiterally(source, pattern, start);
        if (found == 0) break;
        result.append(source.View().substr(copied, found - 1 - copied)).append(replacement.View());
        start = found + pattern.GetLength();
        copied = start - 1;
    }
    // Without a match the string is not written at all.
    if (copied > 0) FromUniChars(result.append(source.View().substr(copied)));
}

void VString::ToUpperCase(CaseTable table) {
    ChangeCase(&VIntlMgr::ToUpperText, table);
}

void VString::ToLowerCase(CaseTable table) {
    ChangeCase(&VIntlMgr::ToLowerText, table);
}

// Unicode text is changed in its own buffer, where the span fixes the length. Text in another set
// takes a detour through wide characters and is stored again.
void VString::ChangeCase(void (VIntlMgr::*change)(std::span<wchar_t>, CaseTable) const, CaseTable table) {
    const VIntlMgr& manager = GetIntlManager();
    if (IsUnicode()) {
        (manager.*change)({static_cast<wchar_t*>(units_), static_cast<size_t>(GetLength())}, table);
    } else {
        std::wstring units = ToWide();
        (manager.*change)(units, table);
        FromUniChars(units);
    }
}

void VString::TrimChar(wchar_t unit) {
    int32_t last = GetLength();
    while (last > 0 && GetUniChar(last) == unit) --last;
    // Trailing units go first, and `last` then bounds the count of leading ones. A string made up
    // of `unit` alone thus ends with length 0 and nothing left to delete.
    StoreLength(last);
    int32_t leading = 0;
    while (leading < last && GetUniChar(leading + 1) == unit) ++leading;
    DeleteRange(1, leading);
}

bool VString::Unquote(wchar_t quote) {
    const int32_t length = GetLength();
    // The length test keeps a lone quote from serving as both the opening and the closing one.
    if (length < 2 || GetUniChar(1) != quote || GetUniChar(length) != quote) return false;
    KeepRange(2, length - 2);
    return true;
}

bool VString::RemoveLeadingChar(wchar_t unit) {
    if (IsEmpty() || GetUniChar(1) != unit) return false;
    DeleteRange(1, 1);
    return true;
}

// Tells whether the backslash was there before the call, so the result is false even when one has
// just been added.
bool VString::EndsWithBackslash(bool add_missing) {
    if (GetUniChar(GetLength()) == L'\\') return true;
    if (add_missing) AppendUniChar(L'\\');
    return false;
}

void VString::RemoveExtension() {
    if (const int32_t dot = FindUniChar(L'.', GetLength(), SearchDirection::kBackward)) StoreLength(dot - 1);
}

// Each directive other than "%%" uses up one argument, even if the type does not fit; the
// directive then stays in the text. Work stops when the arguments run out or a "%" is the last
// unit.
void VString::FormatString(std::initializer_list<FormatArgument> arguments) {
    constexpr int32_t kDirectiveLength = 2;
    const FormatArgument* argument = arguments.begin();
    int32_t position = FindUniChar(L'%');
    while (position != 0 && position < GetLength() && argument != arguments.end()) {
        const wchar_t directive = GetUniChar(position + 1);
        const int32_t old_length = GetLength();
        if (directive != L'%') {
            if (const auto text = ArgumentText(directive, *argument++)) {
                ReplaceRange(*text, position, kDirectiveLength);
            }
        }
        // Continues behind the inserted text, so a "%" inside an argument is not taken for a
        // directive. Putting 150 into "%d of %d" grows the length from 8 to 9, and the search goes
        // on at 1 + 2 + 1 = 4.
        position = FindUniChar(L'%', position + kDirectiveLength + GetLength() - old_length);
    }
}

}  // namespace oldpack
