// The codes, names and character sets of languages.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "values/intl/char_set.h"

namespace oldpack {

class VString;

// Languages go by the low 8 bits of their LCID. An unknown one has empty texts.

/// The language's code, such as "EN".
[[nodiscard]] std::string_view GetLanguageCode(int32_t lcid);
/// The language's name in English.
[[nodiscard]] std::string_view GetLanguageName(int32_t lcid);
[[nodiscard]] std::string_view GetDefaultLanguageCode();
[[nodiscard]] std::string_view GetDefaultLanguageName();
/// The code for an English name, in any case.
[[nodiscard]] std::string_view FindLanguageCode(std::string_view name);

/// GDI's character set for a primary language, or for a code below 1 such as `kUserLanguage`.
[[nodiscard]] uint8_t GetLanguageCharSet(int32_t language);

struct LocaleName {
    int32_t lcid;
    std::wstring name;
};
/// The locales that the plug-in's resource file names.
[[nodiscard]] std::vector<LocaleName> ListLocaleNames();
/// The name of a locale that `ListLocaleNames` has; empty for any other.
[[nodiscard]] std::wstring GetLocaleName(int32_t lcid);

/// Between equal sets, copies what fits and cuts `target` to that. Otherwise false.
bool CopyIfSameKind(std::span<const char> source, CharSet source_set, std::span<char>& target,
                    CharSet target_set);

/// Has Windows convert the bytes, with the system's code page if that one fails; if both do, the string is
/// cleared. Answers its length.
int32_t MultiByteToString(std::string_view bytes, uint32_t code_page, VString& text);

}  // namespace oldpack
