// Comparing strings and searching in them.

#include <algorithm>

#include "values/intl/intl_manager.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

// Compares strings and searches in them, leaving the matching of characters to the manager from
// GetIntlManager(). The overloads for C strings, Pascal strings and wide text wrap their argument
// and end in CompareText, while CompareTextNoWildcard and CompareCharByChar go to CompareUnits.
// Positions count from 1, so a result of 0 can mean that nothing was found.
constexpr int32_t kNotFound = 0;

}  // namespace

int32_t VString::CompareText(const VStringView& other, CaseMode mode) const {
    return GetIntlManager().CompareStrings(*this, other, mode);
}

// A null on either side is left to CompareText, so both comparisons agree on nulls and
// CompareUnits gets non-null operands.
int32_t VString::CompareTextNoWildcard(const VStringView& other, CaseMode mode) const {
    if (IsNull() || other.IsNull()) return CompareText(other, mode);
    return GetIntlManager().CompareUnits(VStringView(*this), other, mode);
}

int32_t VString::CompareToCString(const char* text, CharSet set, CaseMode mode) const {
    VText other;
    other.FromCString(text, ByteSet(set));
    return CompareText(other, mode);
}

int32_t VString::CompareToPString(const uint8_t* text, CharSet set, CaseMode mode) const {
    VText other;
    other.FromPString(text, ByteSet(set));
    return CompareText(other, mode);
}

int32_t VString::CompareToUniCString(const wchar_t* text, CaseMode mode) const {
    return CompareText(text, mode);
}

int32_t VString::CompareToUniPString(const wchar_t* text, CaseMode mode) const {
    // The first unit holds the length, so the text starts at the second one and needs no
    // terminator.
    return CompareText(std::wstring_view(text + 1, text[0]), mode);
}

// Different lengths settle the result at once; CompareUnits runs just for texts of equal length.
int32_t VString::CompareCharByChar(const char* ansi_text, CaseMode mode) const {
    const VStringView units(*this);
    const VText other(ansi_text, CharSet::kAnsi);
    if (units.GetLength() != other.GetLength()) return CompareOrdered(other.GetLength(), units.GetLength());
    return GetIntlManager().CompareUnits(units, other, mode);
}

int32_t VString::CompareTo(const VValue& other, CaseMode mode) const {
    if (other.GetKind() == ValueKind::kString) return CompareText(static_cast<const VString&>(other), mode);
    VStr<kMaxPStringLength> text;
    other.GetString(text);
    return CompareText(text, mode);
}

// Compares the pattern with the slice at each offset. In "banana", "na" from start 4 fails at
// offset 3 and matches at offset 4, which gives 5. A start below 1 counts as 1, and a pattern
// longer than the text makes last_offset negative, so the loop never runs.
int32_t VString::Find(const VStringView& pattern, int32_t start, CaseMode mode) const {
    const VStringView text(*this);
    if (start > text.GetLength() || pattern.IsNull()) return kNotFound;
    const VIntlMgr& manager = GetIntlManager();
    const int32_t last_offset = text.GetLength() - pattern.GetLength();
    for (int32_t offset = std::max(start, 1) - 1; offset <= last_offset; ++offset) {
        const std::wstring_view place = text.View().substr(offset, pattern.GetLength());
        if (manager.CompareUniText(place, pattern, mode) == 0) return offset + 1;
    }
    return kNotFound;
}

// A start outside the text ends the loop at once, in both directions, so callers may pass the
// length of an empty string.
int32_t VString::FindUniChar(wchar_t unit, int32_t start, SearchDirection direction) const {
    const int32_t step = direction == SearchDirection::kForward ? 1 : -1;
    const int32_t length = GetLength();
    for (int32_t position = start; position >= 1 && position <= length; position += step) {
        if (GetUniChar(position) == unit) return position;
    }
    return kNotFound;
}

bool VString::BeginsWith(const VStringView& pattern, CaseMode mode) const {
    const VStringView text(*this);
    if (text.IsEmpty() || pattern.IsNull() || pattern.GetLength() > text.GetLength()) return false;
    return GetIntlManager().CompareUniText(text.View().substr(0, pattern.GetLength()), pattern, mode) == 0;
}

bool VString::EndsWith(const VStringView& pattern, CaseMode mode) const {
    if (pattern.IsEmpty()) return true;
    // The one position where the pattern can end with the text: ".txt" in "report.txt" gives 10 -
    // 4 + 1 = 7. A longer pattern gives a start below 1, which Find would raise to 1, hence the
    // test before the call.
    const int32_t start = VStringView(*this).GetLength() - pattern.GetLength() + 1;
    return start >= 1 && Find(pattern, start, mode) == start;
}

bool VString::ContainsCString(const char* ansi_text, CaseMode mode) const {
    const VStringView text(*this);
    const VText pattern(ansi_text, CharSet::kAnsi);
    const VIntlMgr& manager = GetIntlManager();
    const auto matches = [&](wchar_t a, wchar_t b) { return manager.CompareChar(a, b, mode) == 0; };
    // The empty pattern needs its own test, because a search in an empty text would return the end
    // and look like a failure.
    return pattern.IsEmpty() || std::search(text.begin(), text.end(), pattern.View().begin(),
                                            pattern.View().end(), matches) != text.end();
}

int32_t VString::CountChar(char ansi_byte) const {
    const VStringView text(*this);
    const wchar_t unit = GetIntlManager().AnsiByteToUnit(ansi_byte);
    return static_cast<int32_t>(std::count(text.begin(), text.end(), unit));
}

}  // namespace oldpack
