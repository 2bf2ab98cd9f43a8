#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "core/ref_countable.h"
#include "core/value.h"
#include "values/intl/char_set.h"
#include "values/intl/char_tables.h"
#include "values/intl/conversion.h"
#include "values/strings/string_view.h"

namespace oldpack {

class VIntlConverterData;

/// Language codes that stand for a setting; every other code is a Windows LCID.
inline constexpr int32_t kUserLanguage = 0;
inline constexpr int32_t kSystemLanguage = -1;
inline constexpr int32_t kUnsetLanguage = -2;  ///< Counts as the user's.
inline constexpr int32_t kEnglishLanguage = 1033;

/// What `VIntlMgr::Init` answers when a case or class table is missing.
inline constexpr VError kErrorIntlTableMissing = -8232;

/// Everything that depends on a language: conversion between UTF-16 and its Mac and ANSI sets, the order of
/// texts, upper and lower case, and character classes.
///
/// Without the host's conversion tables it converts Mac Roman and code page 1252; without its case and class
/// tables it knows those of ASCII.
class VIntlMgr : public VObject, public IRefCountable {
public:
    /// At the end of a text, stands for any ending.
    static constexpr wchar_t kWildcard = L'@';

    VIntlMgr();
    ~VIntlMgr() override;

    /// Prepares the manager for a language. May be tried again with another after a failure.
    VError Init(int32_t language);

    [[nodiscard]] int32_t GetLCID() const { return lcid_; }
    [[nodiscard]] int32_t GetRegionCode() const { return region_code_; }
    [[nodiscard]] bool IsComplexScript() const;
    [[nodiscard]] bool IsRightToLeft() const;
    [[nodiscard]] bool IsDoubleByte() const;
    /// The Mac region of a language or else of its primary language.
    [[nodiscard]] static std::optional<int16_t> LookupRegionCode(int32_t lcid);

    // Conversion. `set` is `kMac`, `kAnsi` or `kUtf8`. Each converts whole characters while they fit.

    Conversion BytesToUni(CharSet set, std::string_view source, std::span<wchar_t> target) const;
    /// The Unicode line and paragraph separators become CR in the Mac set and CR LF in ANSI.
    Conversion UniToBytes(CharSet set, std::wstring_view source, std::span<char> target) const;
    /// The whole text. Malformed UTF-8 is converted as far as it can be.
    [[nodiscard]] std::wstring BytesToUni(CharSet set, std::string_view source) const;
    [[nodiscard]] std::string UniToBytes(CharSet set, std::wstring_view source) const;
    [[nodiscard]] std::wstring MacToUni(std::string_view text) const {
        return BytesToUni(CharSet::kMac, text);
    }
    [[nodiscard]] std::wstring AnsiToUni(std::string_view text) const {
        return BytesToUni(CharSet::kAnsi, text);
    }
    [[nodiscard]] std::string UniToMac(std::wstring_view text) const {
        return UniToBytes(CharSet::kMac, text);
    }
    [[nodiscard]] std::string UniToAnsi(std::wstring_view text) const {
        return UniToBytes(CharSet::kAnsi, text);
    }
    /// 0 for a byte that is no character by itself.
    [[nodiscard]] wchar_t ByteToUnit(CharSet set, uint8_t byte) const;
    [[nodiscard]] wchar_t MacByteToUnit(uint8_t byte) const { return ByteToUnit(CharSet::kMac, byte); }
    [[nodiscard]] wchar_t AnsiByteToUnit(uint8_t byte) const { return ByteToUnit(CharSet::kAnsi, byte); }
    /// The host's tables for the language; none when it has none.
    [[nodiscard]] const VIntlConverterData* GetConverterData() const;

    // Order: -1, 0 or 1. Without regard to case, `CompareIgnoringCase` has the order of characters. With it,
    // and with the wildcard, the order is not transitive: never hand that to `std::sort`.

    [[nodiscard]] int32_t CompareChar(wchar_t a, wchar_t b, CaseMode mode) const;
    /// Character by character up to the first zero unit, without the wildcard.
    [[nodiscard]] int32_t CompareUnits(std::wstring_view a, std::wstring_view b, CaseMode mode) const;
    /// When `b` ends in the wildcard, every `a` that begins with the rest of it is equal.
    [[nodiscard]] int32_t CompareUniText(std::wstring_view a, std::wstring_view b, CaseMode mode) const;
    /// `CompareUniText`, with null before everything else.
    [[nodiscard]] int32_t CompareStrings(const VStringView& a, const VStringView& b, CaseMode mode) const;

    // Case and classes.

    [[nodiscard]] wchar_t ToUpperChar(wchar_t unit, CaseTable table = CaseTable::kNormal) const;
    [[nodiscard]] wchar_t ToLowerChar(wchar_t unit, CaseTable table = CaseTable::kNormal) const;
    void ToUpperText(std::span<wchar_t> units, CaseTable table = CaseTable::kNormal) const;
    void ToLowerText(std::span<wchar_t> units, CaseTable table = CaseTable::kNormal) const;
    /// Letters, with which a name begins.
    [[nodiscard]] bool IsInCharSet0(wchar_t unit) const { return classes_[0].Contains(unit); }
    /// Digits.
    [[nodiscard]] bool IsInCharSet1(wchar_t unit) const { return classes_[1].Contains(unit); }
    /// Marks that combine with a letter.
    [[nodiscard]] bool IsInCharSet2(wchar_t unit) const { return classes_[2].Contains(unit); }
    /// White space.
    [[nodiscard]] bool IsInCharSet3(wchar_t unit) const { return classes_[3].Contains(unit); }

    // Length-byte strings in the Mac set.

    /// Cuts the text to `maximum` bytes, or one less where that would split a character.
    void TruncatePString(uint8_t* text, uint8_t maximum) const;
    /// The position of the pattern's Mac bytes within the first 255 of the text's, or 0.
    [[nodiscard]] int32_t FindPString(const VString& pattern, const VString& text) const;

private:
    bool LoadTables();

    int32_t lcid_ = kEnglishLanguage;
    int32_t region_code_ = 0;
    VRef<VIntlConverterData> data_;
    std::array<CaseMapping, 2> lower_;  // By `CaseTable`.
    std::array<CaseMapping, 2> upper_;
    std::array<CharRanges, 4> classes_;
};

/// Makes the root and the default manager. The host's main service entry has to be known.
void InitIntl(int32_t language = kUnsetLanguage);
void DeinitIntl();

/// The manager of the user's language. Before `InitIntl`, one that has none of its tables.
[[nodiscard]] VIntlMgr& GetDefaultIntlMgr();

/// The shared manager of a language, and that of the keyboard's language. None before `InitIntl`.
[[nodiscard]] VRef<VIntlMgr> GetIntlConverter(int32_t language);
[[nodiscard]] VRef<VIntlMgr> GetCurrentIntlMgr();

/// False before `InitIntl`.
[[nodiscard]] bool IsComplexScriptLanguage(int32_t language);
[[nodiscard]] bool IsRightToLeftLanguage(int32_t language);
[[nodiscard]] bool IsDoubleByteLanguage(int32_t language);

}  // namespace oldpack
