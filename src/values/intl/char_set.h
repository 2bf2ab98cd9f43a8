#pragma once

#include <cstdint>

namespace oldpack {

/// How characters are coded. The numbers are stored in documents.
enum class CharSet : int8_t {
    kOwn = -1,  ///< Whatever the string at hand stores.
    kMac = 0,   ///< The Mac set of the language's script: Mac Roman for Western languages.
    kAnsi = 1,  ///< The Windows code page of the language.
    kUtf16 = 2,
    kUtf8 = 3,  ///< Only as a source or a target: no string stores it.
};

/// Which pair of case tables to use.
enum class CaseTable : uint8_t {
    kNormal,     ///< Keeps accents.
    kAlternate,  ///< Drops them.
};

}  // namespace oldpack
