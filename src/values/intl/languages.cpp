/*
 * Looks up a language's code, name and GDI character set by number, reads locale names from a
 * resource, and turns bytes into strings. Both language tables are keyed by the same primary
 * language numbers: `LanguageOf` scans the first for codes and names, and `GetLanguageCharSet`
 * scans the second. The default variants ask the default manager for its LCID on each call. The
 * locale list is not cached either, so each request for it or for one of its names reads the
 * resource again.
 */
#include "values/intl/languages.h"

#include <algorithm>
#include <initializer_list>

#include "abi/win32.h"
#include "core/ascii.h"
#include "core/byte_reader.h"
#include "core/is_one_of.h"
#include "values/host_services.h"
#include "values/intl/intl_manager.h"
#include "values/strings/string.h"

namespace oldpack {
namespace {

constexpr OSType kLocaleNameResource = FourCC("XDLN");
constexpr int16_t kLocaleNameResourceID = 128;

// A value-initialized one has the number 0, which no table entry uses, and empty texts;
// `LanguageOf` answers that for an unknown language.
struct Language {
    uint8_t primary_language;
    std::string_view code;
    std::string_view name;
};

/// Croatian and Serbian share a number, which finds the first.
constexpr Language kLanguages[] = {
    {54, "AF", "Afrikaans"},
    {28, "SQ", "Albanian"},
    {1, "AR", "Arabic"},
    {77, "AS", "Assamese"},
    {44, "AZ", "Azerbaijani"},
    {35, "BE", "Byelorussian"},
    {2, "BG", "Bulgarian"},
    {69, "BN", "Bengali - Bangla"},
    {3, "CA", "Catalan"},
    {5, "CS", "Czech"},
    {6, "DA", "Danish"},
    {7, "DE", "German"},
    {101, "DIV", "Divehi"},
    {8, "EL", "Greek"},
    {9, "EN", "English - American"},
    {10, "ES", "Spanish"},
    {37, "ET", "Estonian"},
    {45, "EU", "Basque"},
    {56, "FO", "Faeroese"},
    {11, "FI", "Finnish"},
    {12, "FR", "French"},
    {41, "FA", "Persian"},
    {86, "GL", "Galician"},
    {71, "GU", "Gujarati"},
    {57, "HI", "Hindi"},
    {26, "HR", "Croatian"},
    {14, "HU", "Hungarian"},
    {43, "HY", "Armenian"},
    {33, "IN", "Indonesian"},
    {15, "IS", "Icelandic"},
    {16, "IT", "Italian"},
    {13, "IW", "Hebrew"},
    {17, "JA", "Japanese"},
    {55, "KA", "Georgian"},
    {63, "KK", "Kazakh"},
    {75, "KN", "Kannada"},
    {18, "KO", "Korean"},
    {96, "KS", "Kashmiri"},
    {87, "KOK", "Konkani"},
    {64, "KY", "Kirghiz"},
    {39, "LT", "Lithuanian"},
    {38, "LV", "Latvian - Lettish"},
    {47, "MK", "Macedonian"},
    {76, "ML", "Malayalam"},
    {88, "MNI", "Manipuri"},
    {80, "MN", "Mongolian"},
    {78, "MR", "Marathi"},
    {62, "MS", "Malay"},
    {97, "NE", "Nepali"},
    {19, "NL", "Dutch"},
    {20, "NO", "Norwegian"},
    {72, "OR", "Oriya"},
    {70, "PA", "Punjabi"},
    {21, "PL", "Polish"},
    {22, "PT", "Portuguese"},
    {24, "RO", "Romanian"},
    {25, "RU", "Russian"},
    {79, "SA", "Sanskrit"},
    {89, "SD", "Sindhi"},
    {27, "SK", "Slovak"},
    {36, "SL", "Slovenian"},
    {26, "SR", "Serbian"},
    {29, "SV", "Swedish"},
    {65, "SW", "Swahili"},
    {90, "SYR", "Syriac"},
    {73, "TA", "Tamil"},
    {74, "TE", "Tegulu"},
    {30, "TH", "Thai"},
    {31, "TR", "Turkish"},
    {68, "TT", "Tatar"},
    {34, "UK", "Ukrainian"},
    {32, "UR", "Urdu"},
    {67, "UZ", "Uzbek"},
    {42, "VI", "Vietnamese"},
    {4, "ZH", "Chinese"},
};

// No number stands in two rows, so the order of the rows does not matter. A number that is in none
// of them gets `DEFAULT_CHARSET`.
const struct {
    uint8_t char_set;
    std::initializer_list<int32_t> primary_languages;
} kCharSets[] = {
    {ANSI_CHARSET, {3,  6,  7,  9,  10, 11, 12, 15, 16, 19, 20, 22, 28, 29, 33, 43, 45, 47, 54, 56, 57,
                    62, 65, 69, 70, 71, 72, 73, 74, 75, 76, 77, 78, 79, 86, 87, 88, 89, 90, 96, 97, 101}},
    {SHIFTJIS_CHARSET, {17}},
    {HANGUL_CHARSET, {18}},
    {CHINESEBIG5_CHARSET, {4}},
    {GREEK_CHARSET, {8}},
    {VIETNAMESE_CHARSET, {31, 42}},
    {HEBREW_CHARSET, {13}},
    {ARABIC_CHARSET, {1, 32, 41}},
    {RUSSIAN_CHARSET, {2, 25, 34, 35, 44, 55, 63, 64, 68, 80}},
    {THAI_CHARSET, {30}},
    {EASTEUROPE_CHARSET, {5, 14, 21, 24, 26, 27, 36, 37, 38, 39, 67}},
};

Language LanguageOf(int32_t lcid) {
    // The cast drops the sublanguage and sort bits: 1033 (0x0409) and 2057 (0x0809) both become 9
    // and find "EN".
    const auto found = std::ranges::find(kLanguages, static_cast<uint8_t>(lcid), &Language::primary_language);
    return found == std::end(kLanguages) ? Language{} : *found;
}

}  // namespace

std::string_view GetLanguageCode(int32_t lcid) {
    return LanguageOf(lcid).code;
}

std::string_view GetLanguageName(int32_t lcid) {
    return LanguageOf(lcid).name;
}

std::string_view GetDefaultLanguageCode() {
    return GetLanguageCode(GetDefaultIntlMgr().GetLCID());
}

std::string_view GetDefaultLanguageName() {
    return GetLanguageName(GetDefaultIntlMgr().GetLCID());
}

// The whole name has to match, so "english - american" finds "EN" but "English" alone finds
// nothing. The way back can differ: "Serbian" gives "SR", while its number 26 gives "HR".
std::string_view FindLanguageCode(std::string_view name) {
    for (const Language& language : kLanguages) {
        if (std::ranges::equal(language.name, name, {}, ToAsciiLower, ToAsciiLower)) return language.code;
    }
    return {};
}

uint8_t GetLanguageCharSet(int32_t language) {
    // Only a code below 1 is resolved through a manager. Without a manager it stays below 1,
    // matches no row and ends as `DEFAULT_CHARSET`.
    if (const VRef<VIntlMgr> manager = language < 1 ? GetIntlConverter(language) : nullptr) {
        language = static_cast<uint8_t>(manager->GetLCID());
    }
    for (const auto& [char_set, primary_languages] : kCharSets) {
        // A positive argument is compared whole, not cut to its low byte: 9 gives `ANSI_CHARSET`,
        // but the full LCID 1033 matches no row.
        if (IsOneOf(language, primary_languages)) return char_set;
    }
    return DEFAULT_CHARSET;
}

// The resource holds a 16-bit count, then for each locale a 32-bit LCID and a counted string in
// the Mac set.
std::vector<LocaleName> ListLocaleNames() {
    const std::vector<uint8_t> resource = ReadPlugInResource(kLocaleNameResource, kLocaleNameResourceID);
    VByteReader reader(resource, ByteOrder::kNative);
    std::vector<LocaleName> locales;
    for (uint16_t left = reader.U16(); left > 0; --left) {
        const int32_t lcid = reader.I32();
        const std::string_view name = reader.CountedString();
        // Checked after both reads and before the entry is added, so a resource that ends early
        // still yields the entries that were read whole.
        if (!reader.Ok()) break;
        locales.push_back({lcid, GetDefaultIntlMgr().MacToUni(name)});
    }
    return locales;
}

std::wstring GetLocaleName(int32_t lcid) {
    const std::vector<LocaleName> locales = ListLocaleNames();
    // Compares the full LCID, unlike the language lookups, so two locales of one language keep
    // separate names. For many names, calling `ListLocaleNames` once saves reading the resource
    // each time.
    const auto found = std::ranges::find(locales, lcid, &LocaleName::lcid);
    return found == locales.end() ? std::wstring() : found->name;
}

bool CopyIfSameKind(std::span<const char> source, CharSet source_set, std::span<char>& target,
                    CharSet target_set) {
    // `target` is left as it was here, contents and size, so the caller can still convert into all
    // of it.
    if (source_set != target_set) return false;
    // Cutting `target` first makes its size the count to copy: 10 bytes into room for 4 copy 4,
    // and 3 bytes into room for 8 leave a target of 3. No terminator is added.
    target = target.first(std::min(source.size(), target.size()));
    std::ranges::copy(source.first(target.size()), target.begin());
    return true;
}

int32_t MultiByteToString(std::string_view bytes, uint32_t code_page, VString& text) {
    // One unit per byte is enough for UTF-8, whose four-byte sequences become two units. A result
    // that did not fit would make the call fail, not overrun the buffer.
    std::wstring units(bytes.size(), 0);
    const auto convert = [&](uint32_t page) {
        // UTF-8 fails when asked for precomposed characters.
        const DWORD flags = MB_ERR_INVALID_CHARS | (page == CP_UTF8 ? 0 : MB_PRECOMPOSED);
        // With `MB_ERR_INVALID_CHARS`, a byte that the page cannot map makes the call answer 0
        // instead of being replaced, and that 0 is what leads to the second attempt.
        return ::MultiByteToWideChar(page, flags, bytes.data(), bytes.size(), units.data(), units.size());
    };
    int length = convert(code_page);
    if (length < 1) length = convert(CP_ACP);
    // Empty input also ends here, since Windows answers 0 for a length of 0 on both attempts.
    if (length < 1) {
        text.Clear();
    } else {
        // The buffer is usually longer than the result, so only the units that were written are
        // passed on.
        text.FromUniChars({units.data(), static_cast<size_t>(length)});
    }
    return text.GetLength();
}

}  // namespace oldpack
