#include "values/intl/keyboard_names.h"

namespace oldpack {
namespace {

// The input sources are given without the domain in front, which nothing on Windows needs.
using Layout = MacKeyboardLayout;

constexpr Layout kNone = {"", 0, 0, ""};
constexpr Layout kByelorussian = {"", 0, 0, "keylayout.Byelorussian"};
constexpr Layout kArabic = {"Arabic", -17920, 1, "keylayout.Arabic"};
constexpr Layout kAustralian = {"Australian", 15, 1, "keylayout.Australian"};
constexpr Layout kAustrian = {"Austrian", 92, 1, "keylayout.Austrian"};
constexpr Layout kBelgian = {"Belgian", 6, 1, "keylayout.Belgian"};
constexpr Layout kBrazilian = {"Brazilian", 71, 1, "keylayout.Brazilian"};
constexpr Layout kBritish = {"British", 2, 1, "keylayout.British"};
constexpr Layout kBulgarian = {"Bulgarian", 19528, 1, "keylayout.Bulgarian"};
constexpr Layout kCanadian = {"Canadian French - CSA", 80, 1, "keylayout.Canadian-CSA"};
constexpr Layout kCroatian = {"Croatian", -68, 1, "keylayout.Croatian"};
constexpr Layout kCzech = {"Czech", 30776, 1, "keylayout.Czech"};
constexpr Layout kDanish = {"Danish", 9, 1, "keylayout.Danish"};
constexpr Layout kDutch = {"Dutch", 26, 1, "keylayout.Dutch"};
constexpr Layout kEstonian = {"Estonian", 30764, 1, "keylayout.Estonian"};
constexpr Layout kFaroese = {"Faroese", -47, 1, "keylayout.Faroese"};
constexpr Layout kFinnish = {"Finnish", 17, 1, "keylayout.Finnish"};
constexpr Layout kFrench = {"French", 1, 1, "keylayout.French"};
constexpr Layout kGerman = {"German", 3, 1, "keylayout.German"};
constexpr Layout kGreek = {"Greek", -18944, 1, "keylayout.Greek"};
constexpr Layout kHebrew = {"Hebrew", -18432, 1, "keylayout.Hebrew"};
constexpr Layout kHungarian = {"Hungarian", 30763, 1, "keylayout.Hungarian"};
constexpr Layout kIcelandic = {"Icelandic", -21, 1, "keylayout.Icelandic"};
constexpr Layout kItalian = {"Italian - Pro", 223, 1, "keylayout.Italian"};
constexpr Layout kJapanese = {"KANA", 16384, 1, "inputmethod.Kotoeri.Japanese"};
constexpr Layout kKorean = {"KOREAN", 17408, 1, "inputmethod.Korean.2SetKorean"};
constexpr Layout kLatvian = {"Latvian", 30765, 1, "keylayout.Latvian"};
constexpr Layout kLithuanian = {"Lithuanian", 30761, 1, "keylayout.Lithuanian"};
constexpr Layout kNorwegian = {"Norwegian", 12, 1, "keylayout.Norwegian"};
constexpr Layout kNorwegianExtended = {"Norwegian Extended", -12, 1, "keylayout.NorwegianExtended"};
constexpr Layout kPolish = {"Polish", 30762, 1, "keylayout.Polish"};
constexpr Layout kPortuguese = {"Portuguese", 10, 1, "keylayout.Portuguese"};
constexpr Layout kRomanian = {"Romanian", -39, 1, "keylayout.Romanian"};
constexpr Layout kRussian = {"Russian", 19456, 1, "keylayout.Russian"};
constexpr Layout kSerbian = {"Serbian", 19521, 1, "keylayout.Serbian"};
constexpr Layout kSerbianLatin = {"Serbian-Latin", -19521, 1, "keylayout.Serbian-Latin"};
constexpr Layout kSimplifiedChinese = {"SIMPLIFIED CHINESE", 28672, 1, "inputmethod.SCIM.ITABC"};
constexpr Layout kSlovak = {"Slovak", 30777, 1, "keylayout.Slovak"};
constexpr Layout kSlovenian = {"Slovenian", -66, 1, "keylayout.Slovenian"};
constexpr Layout kSpanish = {"Spanish", 8, 1, "keylayout.Spanish"};
constexpr Layout kSwedish = {"Swedish", 224, 1, "keylayout.Swedish"};
constexpr Layout kSwissFrench = {"Swiss French", 18, 1, "keylayout.SwissFrench"};
constexpr Layout kSwissGerman = {"Swiss German", 19, 1, "keylayout.SwissGerman"};
constexpr Layout kThai = {"Thai", -26624, 1, "keylayout.Thai"};
constexpr Layout kTraditionalChinese = {"TRADITIONAL CHINESE", 16896, 1, "inputmethod.TCIM.Cangjie"};
constexpr Layout kTurkish = {"Turkish", -24, 1, "keylayout.Turkish"};
constexpr Layout kUS = {"U.S.", 0, 1, "keylayout.US"};
constexpr Layout kUkrainian = {"Ukrainian", 19518, 1, "keylayout.Ukrainian"};
constexpr Layout kVietnamese = {"Vietnamese", -31232, 1, "keylayout.Vietnamese"};

constexpr KeyboardName kKeyboardNames[] = {
    {"DC_AFRIKAANS", 0x0436, kUS},
    {"DC_ALBANIAN", 0x041C, kNone},
    {"DC_ARABIC_SAUDI_ARABIA", 0x0401, kArabic},
    {"DC_ARABIC_IRAQ", 0x0801, kArabic},
    {"DC_ARABIC_EGYPT", 0x0C01, kArabic},
    {"DC_ARABIC_LIBYA", 0x1001, kArabic},
    {"DC_ARABIC_ALGERIA", 0x1401, kArabic},
    {"DC_ARABIC_MOROCCO", 0x1801, kArabic},
    {"DC_ARABIC_TUNISIA", 0x1C01, kArabic},
    {"DC_ARABIC_OMAN", 0x2001, kArabic},
    {"DC_ARABIC_YEMEN", 0x2401, kArabic},
    {"DC_ARABIC_SYRIA", 0x2801, kArabic},
    {"DC_ARABIC_JORDAN", 0x2C01, kArabic},
    {"DC_ARABIC_LEBANON", 0x3001, kArabic},
    {"DC_ARABIC_KUWAIT", 0x3401, kArabic},
    {"DC_ARABIC_UAE", 0x3801, kArabic},
    {"DC_ARABIC_BAHRAIN", 0x3C01, kArabic},
    {"DC_ARABIC_QATAR", 0x4001, kArabic},
    {"DC_BASQUE", 0x042D, kNone},
    {"DC_BELARUSIAN", 0x0423, kByelorussian},
    {"DC_BULGARIAN", 0x0402, kBulgarian},
    {"DC_CATALAN", 0x0403, kNone},
    {"DC_CHINESE_TRADITIONAL", 0x0404, kTraditionalChinese},
    {"DC_CHINESE_SIMPLIFIED", 0x0804, kSimplifiedChinese},
    {"DC_CHINESE_HONGKONG", 0x0C04, kTraditionalChinese},
    {"DC_CHINESE_SINGAPORE", 0x1004, kTraditionalChinese},
    {"DC_CROATIAN", 0x041A, kCroatian},
    {"DC_CZECH", 0x0405, kCzech},
    {"DC_DANISH", 0x0406, kDanish},
    {"DC_DUTCH", 0x0413, kDutch},
    {"DC_DUTCH_BELGIAN", 0x0813, kBelgian},
    {"DC_ENGLISH_US", 0x0409, kUS},
    {"DC_ENGLISH_UK", 0x0809, kBritish},
    {"DC_ENGLISH_AUSTRALIA", 0x0C09, kAustralian},
    {"DC_ENGLISH_CANADA", 0x1009, kUS},
    {"DC_ENGLISH_NEWZEALAND", 0x1409, kUS},
    {"DC_ENGLISH_EIRE", 0x1809, kUS},
    {"DC_ENGLISH_SOUTH_AFRICA", 0x1C09, kUS},
    {"DC_ENGLISH_JAMAICA", 0x2009, kUS},
    {"DC_ENGLISH_CARIBBEAN", 0x2409, kUS},
    {"DC_ENGLISH_BELIZE", 0x2809, kUS},
    {"DC_ENGLISH_TRINIDAD", 0x2C09, kUS},
    {"DC_ESTONIAN", 0x0425, kEstonian},
    {"DC_FAEROESE", 0x0438, kFaroese},
    {"DC_FARSI", 0x0429, kArabic},
    {"DC_FINNISH", 0x040B, kFinnish},
    {"DC_FRENCH", 0x040C, kFrench},
    {"DC_FRENCH_BELGIAN", 0x080C, kBelgian},
    {"DC_FRENCH_CANADIAN", 0x0C0C, kCanadian},
    {"DC_FRENCH_SWISS", 0x100C, kSwissFrench},
    {"DC_FRENCH_LUXEMBOURG", 0x140C, kFrench},
    {"DC_GERMAN", 0x0407, kGerman},
    {"DC_GERMAN_SWISS", 0x0807, kSwissGerman},
    {"DC_GERMAN_AUSTRIAN", 0x0C07, kAustrian},
    {"DC_GERMAN_LUXEMBOURG", 0x1007, kGerman},
    {"DC_GERMAN_LIECHTENSTEIN", 0x1407, kGerman},
    {"DC_GREEK", 0x0408, kGreek},
    {"DC_HEBREW", 0x040D, kHebrew},
    {"DC_HUNGARIAN", 0x040E, kHungarian},
    {"DC_ICELANDIC", 0x040F, kIcelandic},
    {"DC_INDONESIAN", 0x0421, kNone},
    {"DC_ITALIAN", 0x0410, kItalian},
    {"DC_ITALIAN_SWISS", 0x0810, kItalian},
    {"DC_JAPANESE", 0x0411, kJapanese},
    {"DC_KOREAN_WANSUNG", 0x0412, kKorean},
    {"DC_KOREAN_JOHAB", 0x0812, kKorean},
    {"DC_LATVIAN", 0x0426, kLatvian},
    {"DC_LITHUANIAN", 0x0427, kLithuanian},
    {"DC_NORWEGIAN", 0x0414, kNorwegian},
    {"DC_NORWEGIAN_NYNORSK", 0x0814, kNorwegianExtended},
    {"DC_POLISH", 0x0415, kPolish},
    {"DC_PORTUGUESE", 0x0816, kPortuguese},
    {"DC_PORTUGUESE_BRAZILIAN", 0x0416, kBrazilian},
    {"DC_ROMANIAN", 0x0418, kRomanian},
    {"DC_RUSSIAN", 0x0419, kRussian},
    {"DC_SERBIAN_LATIN", 0x081A, kSerbianLatin},
    {"DC_SERBIAN_CYRILLIC", 0x0C1A, kSerbian},
    {"DC_SLOVAK", 0x041B, kSlovak},
    {"DC_SLOVENIAN", 0x0424, kSlovenian},
    {"DC_SPANISH_CASTILLAN", 0x040A, kSpanish},
    {"DC_SPANISH_MEXICAN", 0x080A, kSpanish},
    {"DC_SPANISH_MODERN", 0x0C0A, kSpanish},
    {"DC_SPANISH_GUATEMALA", 0x100A, kSpanish},
    {"DC_SPANISH_COSTA_RICA", 0x140A, kSpanish},
    {"DC_SPANISH_PANAMA", 0x180A, kSpanish},
    {"DC_SPANISH_DOMINICAN_REPUBLIC", 0x1C0A, kSpanish},
    {"DC_SPANISH_VENEZUELA", 0x200A, kSpanish},
    {"DC_SPANISH_COLOMBIA", 0x240A, kSpanish},
    {"DC_SPANISH_PERU", 0x280A, kSpanish},
    {"DC_SPANISH_ARGENTINA", 0x2C0A, kSpanish},
    {"DC_SPANISH_ECUADOR", 0x300A, kSpanish},
    {"DC_SPANISH_CHILE", 0x340A, kSpanish},
    {"DC_SPANISH_URUGUAY", 0x380A, kSpanish},
    {"DC_SPANISH_PARAGUAY", 0x3C0A, kSpanish},
    {"DC_SPANISH_BOLIVIA", 0x400A, kSpanish},
    {"DC_SPANISH_EL_SALVADOR", 0x440A, kSpanish},
    {"DC_SPANISH_HONDURAS", 0x480A, kSpanish},
    {"DC_SPANISH_NICARAGUA", 0x4C0A, kSpanish},
    {"DC_SPANISH_PUERTO_RICO", 0x500A, kSpanish},
    {"DC_SWEDISH", 0x041D, kSwedish},
    {"DC_SWEDISH_FINLAND", 0x081D, kSwedish},
    {"DC_THAI", 0x041E, kThai},
    {"DC_TURKISH", 0x041F, kTurkish},
    {"DC_UKRAINIAN", 0x0422, kUkrainian},
    {"DC_VIETNAMESE", 0x042A, kVietnamese},
};
static_assert(sizeof kKeyboardNames == 3780);

}  // namespace

std::span<const KeyboardName> GetKeyboardNameTable() {
    return kKeyboardNames;
}

}  // namespace oldpack
