#include "maclayer/character_tables.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <string>

#include "abi/mac_layer/scripts.h"
#include "abi/win32.h"

namespace mac {
namespace {

constexpr size_t kUnitCount = 0x10000;

struct Range {
    size_t first;
    size_t last;
};

constexpr Range kSurrogates = {0xD800, 0xDFFF};
/// Latin and Greek. In other scripts a mark makes another letter.
constexpr std::array<Range, 3> kAccentedLetters = {{{0x00C0, 0x024F}, {0x0386, 0x03CE}, {0x1E00, 0x1EFF}}};

/// Every unit at its own index, with zeros for the surrogates, which must not pair up.
std::wstring AllUnits() {
    std::wstring units(kUnitCount, L'\0');
    std::iota(units.begin(), units.end(), L'\0');
    std::fill(&units[kSurrogates.first], &units[kSurrogates.last + 1], L'\0');
    return units;
}

std::wstring WithoutAccents(std::wstring units) {
    for (const Range range : kAccentedLetters) {
        for (size_t unit = range.first; unit <= range.last; ++unit) {
            std::array<wchar_t, 8> parts;
            if (::FoldStringW(MAP_COMPOSITE, &units[unit], 1, parts.data(), parts.size()) > 1)
                units[unit] = parts[0];
        }
    }
    return units;
}

template <typename Predicate>
std::vector<Range> RangesWhere(Predicate holds) {
    std::vector<Range> ranges;
    for (size_t unit = 0; unit < kUnitCount; ++unit) {
        if (!holds(unit)) continue;
        if (ranges.empty() || ranges.back().last + 1 != unit) ranges.push_back({unit, unit});
        ranges.back().last = unit;
    }
    return ranges;
}

/// With `replacements`, each range is followed by its share of them.
std::vector<uint16_t> WriteRanges(const std::vector<Range>& ranges, const wchar_t* replacements = nullptr) {
    std::vector<uint16_t> words = {static_cast<uint16_t>(ranges.size())};
    for (const auto [first, last] : ranges) {
        words.push_back(static_cast<uint16_t>(first));
        words.push_back(static_cast<uint16_t>(last));
        if (replacements) words.insert(words.end(), replacements + first, replacements + last + 1);
    }
    return words;
}

std::vector<uint16_t> CaseTable(const std::wstring& units, DWORD mapping) {
    std::wstring mapped(kUnitCount, L'\0');
    ::LCMapStringW(LOCALE_INVARIANT, mapping, units.data(), kUnitCount, mapped.data(), kUnitCount);
    const auto changes = [&](size_t unit) { return mapped[unit] != L'\0' && mapped[unit] != unit; };
    return WriteRanges(RangesWhere(changes), mapped.data());
}

std::vector<WORD> TypesOf(const std::wstring& units, DWORD kind) {
    std::vector<WORD> types(kUnitCount);
    ::GetStringTypeW(kind, units.data(), kUnitCount, types.data());
    return types;
}

}  // namespace

std::vector<CharacterTable> MakeCharacterTables() {
    const std::wstring units = AllUnits();
    const std::wstring bare_units = WithoutAccents(units);
    const std::vector<WORD> types = TypesOf(units, CT_CTYPE1);
    const std::vector<WORD> details = TypesOf(units, CT_CTYPE3);

    // Windows counts spacing accents such as "^" among the non-spacing characters, but also as punctuation.
    const auto is_mark = [&](size_t unit) {
        return (details[unit] & C3_NONSPACING) && !(types[unit] & C1_PUNCT);
    };
    const auto of_type = [&](WORD type) {
        return WriteRanges(RangesWhere([&](size_t unit) { return (types[unit] & type) != 0; }));
    };
    return {
        {kLowerCaseResource, 0, CaseTable(units, LCMAP_LOWERCASE)},
        {kAlternateLowerCaseResource, 0, CaseTable(bare_units, LCMAP_LOWERCASE)},
        {kUpperCaseResource, 0, CaseTable(units, LCMAP_UPPERCASE)},
        {kAlternateUpperCaseResource, 0, CaseTable(bare_units, LCMAP_UPPERCASE)},
        {kCharClassResource, 0, of_type(C1_ALPHA)},
        {kCharClassResource, 1, of_type(C1_DIGIT)},
        {kCharClassResource, 2, WriteRanges(RangesWhere(is_mark))},
        {kCharClassResource, 3, of_type(C1_SPACE)},
    };
}

}  // namespace mac
