#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>

namespace devhost {

// Every statement looks up a few short names, for which the C library's routines cost more than they save.

/// Compares as few words as there can be, of which the last two may overlap.
inline bool IsSameText(const char* first, const char* second, size_t size) {
    const auto is_same = [&]<typename Word>(Word, size_t index) {
        Word words[2];
        std::memcpy(&words[0], first + index, sizeof(Word));
        std::memcpy(&words[1], second + index, sizeof(Word));
        return words[0] == words[1];
    };
    if (size >= sizeof(uint64_t)) {
        const size_t last = size - sizeof(uint64_t);
        for (size_t index = 0; index < last; index += sizeof(uint64_t)) {
            if (!is_same(uint64_t(), index)) return false;
        }
        return is_same(uint64_t(), last);
    }
    if (size >= sizeof(uint32_t))
        return is_same(uint32_t(), 0) && is_same(uint32_t(), size - sizeof(uint32_t));
    for (size_t index = 0; index < size; ++index) {
        if (first[index] != second[index]) return false;
    }
    return true;
}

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
        return first.size() == second.size() && IsSameText(first.data(), second.data(), first.size());
    }
};

/// Finds things by their names exactly as a script spells them. Lines that follow one another mostly name the
/// same few things, so the last one of each length is at hand.
template <typename Thing>
class NameMap {
public:
    /// Null for an unknown name.
    [[nodiscard]] const Thing* Find(std::string_view name) const {
        const Entry*& last = last_[name.size() % last_.size()];
        if (last && SameSpelling()(last->first, name)) return &last->second;
        const auto found = things_.find(name);
        if (found == things_.end()) return nullptr;
        last = &*found;
        return &found->second;
    }
    void Add(std::string_view name, Thing thing) { things_.emplace(name, std::move(thing)); }

private:
    using Things = std::unordered_map<std::string, Thing, SpellingHash, SameSpelling>;
    using Entry = typename Things::value_type;

    Things things_;
    mutable std::array<const Entry*, 32> last_ = {};
};

}  // namespace devhost
