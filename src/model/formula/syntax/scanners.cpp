/*
 * Reads the literals and names of a formula: names, quoted strings, numbers, dates, times and
 * field references. Each scanner takes its characters from the cursor and throws `tsEncodeError`
 * when they do not form a whole item; the cursor is not put back then. Dates and times are read as
 * quoted strings first and converted afterwards. The syntax decides whether separators are the
 * fixed English ones or those of the user's system.
 */
#include "model/formula/syntax/scanners.h"

#include <algorithm>
#include <charconv>
#include <string>

#include "core/ascii.h"
#include "core/framework.h"
#include "model/formula/host_access.h"
#include "model/host_syntax.h"
#include "values/date.h"
#include "values/host_services.h"
#include "values/hour.h"
#include "values/intl/intl_manager.h"
#include "values/strings/text.h"

namespace {

template <typename Predicate>
std::wstring_view TakeWhile(tsFormulaCursor& cursor, Predicate belongs) {
    const std::wstring_view rest = cursor.Rest();
    return cursor.Take(std::find_if_not(rest.begin(), rest.end(), belongs) - rest.begin());
}

std::wstring_view TakeNameCharacters(tsFormulaCursor& cursor) {
    const VIntlMgr& intl = GetDefaultIntlMgr();
    return TakeWhile(cursor, [&](wchar_t unit) {
        return unit == L'_' || intl.IsInCharSet0(unit) || intl.IsInCharSet1(unit) || intl.IsInCharSet2(unit);
    });
}

/// Whether there is no second decimal separator, and the thousands stand in groups of three, which follow
/// neither a 0 nor the decimals. "1,20,300" and "1.5,250" are arguments by mistake, and "0,075" has another
/// country's decimal separator. They are not 120300, 1.525 and 75.
bool IsOneNumber(std::wstring_view number, wchar_t separator, wchar_t decimal_separator) {
    constexpr size_t kGroupDigits = 3;
    const std::wstring_view integer = number.substr(0, number.find(decimal_separator));
    // Without a decimal separator `integer` is the whole number, and `min` keeps the start of the
    // fraction from passing the end, where `substr` would throw.
    const std::wstring_view fraction = number.substr(std::min(integer.size() + 1, number.size()));
    if (!std::ranges::all_of(fraction, IsAsciiDigit)) return false;
    const size_t first = integer.find(separator);
    if (first == integer.npos) return true;
    if (first == 0 || first > kGroupDigits || integer.front() == L'0') return false;
    for (size_t at = first; at < integer.size(); ++at) {
        // From the first separator on, every fourth character must be one, and no other. In
        // "1,234,567" they stand at 1 and 5; in "1,20,300" the second stands at 4 and fails.
        if ((integer[at] == separator) != ((at - first) % (kGroupDigits + 1) == 0)) return false;
    }
    // The last group must be complete as well: "1,234" leaves 4 characters from the separator on,
    // "1,23" only 3.
    return (integer.size() - first) % (kGroupDigits + 1) == 0;
}

// Checks the shape and length only, so month 99 passes here.
bool IsIsoDate(std::wstring_view text) {
    constexpr std::wstring_view kForm = L"0000-00-00";
    return std::ranges::equal(text, kForm, [](wchar_t unit, wchar_t form) {
        return form == L'0' ? IsAsciiDigit(unit) : unit == form;
    });
}

/// Takes the digits, and the first decimal separator.
double ToReal(std::wstring_view number, wchar_t decimal_separator) {
    const size_t point = number.find(decimal_separator);
    std::string plain;
    for (size_t index = 0; index < number.size(); ++index) {
        if (IsAsciiDigit(number[index])) plain += static_cast<char>(number[index]);
        if (index == point) plain += '.';
    }
    double real = 0;
    // `from_chars` expects a "." whatever the locale, which is why the separator was replaced. A
    // number beyond the range of a double fails here.
    if (std::from_chars(plain.data(), plain.data() + plain.size(), real).ec != std::errc()) {
        throw tsEncodeError();
    }
    return real;
}

}  // namespace

wchar_t DecimalSeparator(tsSyntax syntax) {
    return syntax == tsSyntax::kEnglish ? L'.' : gHostSyntax.decimal_separator;
}

std::wstring_view ScanFormulaName(tsFormulaCursor& cursor) {
    std::wstring_view name = TakeNameCharacters(cursor);
    // The host's character classes may count the space as a word character.
    while (name.starts_with(L' ')) name.remove_prefix(1);
    while (name.ends_with(L' ')) name.remove_suffix(1);
    // Tested after trimming, so a name of nothing but spaces is an error too.
    if (name.empty()) throw tsEncodeError();
    return name;
}

std::wstring_view ScanFormulaString(tsFormulaCursor& cursor) {
    // The first character, whatever it is, also serves as the closing mark. There is no escape, so
    // the text ends at the next one.
    const std::wstring_view mark = cursor.Take();
    const std::wstring_view text = cursor.Take(cursor.Rest().find(mark));
    // Without a closing mark `find` gives `npos`, the rest is taken as text, and nothing is left
    // to take here.
    if (cursor.Take().empty()) throw tsEncodeError();
    return text;
}

double ScanFormulaNumber(tsFormulaCursor& cursor, tsSyntax syntax) {
    const wchar_t decimal = DecimalSeparator(syntax);
    const wchar_t thousands = syntax == tsSyntax::kEnglish ? L'\0' : gHostSyntax.thousands_separator;
    std::wstring_view number = TakeWhile(
        cursor, [=](wchar_t unit) { return IsAsciiDigit(unit) || unit == decimal || unit == thousands; });
    // Where the space separates thousands, those behind the number are still blanks.
    while (number.ends_with(L' ')) number.remove_suffix(1);
    // A number may begin with the decimal separator but not end with one: ".5" is read and "5." is
    // not.
    if (number.empty() || !IsAsciiDigit(number.back())) throw tsEncodeError();
    // If both separators are the same character, grouping cannot be checked, and `ToReal` takes
    // the first one as the decimal point.
    if (thousands != decimal && !IsOneNumber(number, thousands, decimal)) throw tsEncodeError();
    return ToReal(number, decimal);
}

int64_t ScanFormulaDate(tsFormulaCursor& cursor, tsSyntax syntax) {
    const VText text = ScanFormulaString(cursor);
    VDate date(text.GetDate());
    // Older files have it as its writer's country does.
    if (syntax == tsSyntax::kEnglish && IsIsoDate(text.View())) date.FromISOText(text);
    if (date.IsValid()) return date.GetSeconds();
    // The empty date has zeros, or nothing at all.
    const auto says_more = [](wchar_t unit) { return IsAsciiLetter(unit) || (unit >= L'1' && unit <= L'9'); };
    // If the date is not valid, a text like "00/00/00" counts as empty and gives 0, while one with
    // a letter or a digit from 1 to 9 is a mistake.
    if (std::ranges::any_of(text.View(), says_more)) throw tsEncodeError();
    return 0;
}

int32_t ScanFormulaTime(tsFormulaCursor& cursor, tsSyntax syntax) {
    std::wstring text(ScanFormulaString(cursor));
    // `GetHour` gets the text with the local separator, so the colons of the English form are
    // exchanged before it.
    if (syntax == tsSyntax::kEnglish) std::ranges::replace(text, L':', GetLocaleSettings().time_separator);
    const int32_t seconds = VText(text).GetHour();
    if (seconds == kNoTime) throw tsEncodeError();
    return seconds;
}

std::optional<HostField> ScanFieldReference(tsFormulaCursor& cursor) {
    // Kept so that the reference can be cut out whole, brackets included, from the length that the
    // cursor has covered.
    const std::wstring_view start = cursor.Rest();
    if (cursor.AcceptKeyword(gHostSyntax.table_open)) {
        // Anything may stand between the brackets. If the closing one is missing, the rest is
        // taken and the check below throws.
        cursor.Take(cursor.Rest().find(gHostSyntax.table_close));
        if (!cursor.AcceptKeyword(gHostSyntax.table_close)) throw tsEncodeError();
    }
    if (TakeNameCharacters(cursor).empty()) throw tsEncodeError();

    VText reference(start.substr(0, start.size() - cursor.Rest().size()));
    reference.TrimChar(L' ');
    return host_access::FindField(reference);
}
