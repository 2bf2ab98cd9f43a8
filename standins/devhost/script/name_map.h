#pragma once

#include <bit>
#include <string>
#include <string_view>
#include <unordered_map>

namespace devhost {

// Every statement looks up a few short names, for which the C library's routines cost more than they save.

/// Not noexcept, so that the map keeps the hash of each name and never computes it again.
struct SpellingHash {
    using is_transparent = void;
    size_t operator()(std::string_view name) const {
        constexpr int kAsciiBits = 7;
        size_t hash = 0;
        for (const unsigned char character : name) hash = std::rotl(hash, kAsciiBits) ^ character;
        return hash;
    }
};

struct SameSpelling {
    using is_transparent = void;
    bool operator()(std::string_view first, std::string_view second) const {
        if (first.size() != second.size()) return false;
        for (size_t index = 0; index < first.size(); ++index) {
            if (first[index] != second[index]) return false;
        }
        return true;
    }
};

/// Finds things by their names exactly as a script spells them.
template <typename Thing>
using NameMap = std::unordered_map<std::string, Thing, SpellingHash, SameSpelling>;

}  // namespace devhost
