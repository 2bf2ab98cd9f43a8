#include "values/intl/text_order.h"

#include <algorithm>
#include <array>
#include <compare>
#include <map>
#include <unordered_map>

#include "abi/win32.h"
#include "core/ascii.h"
#include "core/value.h"

namespace oldpack {
namespace {

constexpr wchar_t kBeforeDigits = L'0' - 1;
constexpr wchar_t kBehindAll = 0xFFFF;

struct Place {
    wchar_t simple;  ///< The simple character that it equals or follows, or `kBehindAll`.
    /// Empty for an equal one. Else the order among those that follow the same.
    std::string key;

    friend auto operator<=>(const Place&, const Place&) = default;
};

/// The system compares two characters as it does the bytes of their keys.
std::string SortKeyOf(wchar_t unit) {
    constexpr DWORD kFlags = LCMAP_SORTKEY | NORM_IGNOREKANATYPE | NORM_IGNOREWIDTH | NORM_IGNORECASE;
    std::array<wchar_t, 32> key = {};
    const int size = ::LCMapStringW(LOCALE_USER_DEFAULT, kFlags, &unit, 1, key.data(), sizeof key);
    return {reinterpret_cast<const char*>(key.data()), static_cast<size_t>(size)};
}

/// Finds the places. In some languages, the letters A to Z have another order than their codes.
class Alphabet {
public:
    Alphabet() {
        for (wchar_t simple = 1; simple < kSimpleOrderLimit; ++simple)
            simple_.emplace(SortKeyOf(simple), ToAsciiUpper(simple));
        for (size_t index = 0; index < letters_.size(); ++index)
            letters_[index] = {SortKeyOf(static_cast<wchar_t>(L'A' + index)),
                               static_cast<wchar_t>(L'A' + index)};
        std::ranges::sort(letters_);
    }

    [[nodiscard]] Place FindPlace(wchar_t unit) const {
        std::string key = SortKeyOf(unit);
        if (const auto equal = simple_.find(key); equal != simple_.end()) return {equal->second, {}};
        const auto next = std::ranges::upper_bound(letters_, key, {}, &Letter::first);
        if (next == letters_.begin()) return {kBeforeDigits, std::move(key)};
        return {next == letters_.end() ? kBehindAll : std::prev(next)->second, std::move(key)};
    }

private:
    using Letter = std::pair<std::string, wchar_t>;

    std::unordered_map<std::string, wchar_t> simple_;
    std::array<Letter, 26> letters_;
};

/// For a character that does not compare by its code.
const Place& PlaceOf(wchar_t unit) {
    static const Alphabet alphabet;
    static std::unordered_map<wchar_t, Place> known;
    const auto [entry, is_new] = known.try_emplace(unit);
    if (is_new) entry->second = alphabet.FindPlace(unit);
    return entry->second;
}

}  // namespace

int32_t CompareIgnoringCase(wchar_t a, wchar_t b) {
    if (std::max(a, b) < kSimpleOrderLimit) return CompareOrdered(ToAsciiUpper(a), ToAsciiUpper(b));
    if (a < kSimpleOrderLimit) return -CompareIgnoringCase(b, a);
    const Place& place = PlaceOf(a);
    if (b >= kSimpleOrderLimit) return CompareOrdered(place, PlaceOf(b));
    const int32_t order = CompareOrdered(place.simple, ToAsciiUpper(b));
    return order == 0 && !place.key.empty() ? 1 : order;
}

std::wstring GetCompareKey(std::wstring_view text) {
    static std::map<Place, wchar_t> firsts;
    std::wstring key(text.substr(0, text.find(L'\0')));
    for (wchar_t& unit : key) {
        if (unit < kSimpleOrderLimit) {
            unit = ToAsciiUpper(unit);
        } else {
            const Place& place = PlaceOf(unit);
            unit = place.key.empty() ? place.simple : firsts.emplace(place, unit).first->second;
        }
    }
    return key;
}

}  // namespace oldpack
