#pragma once

#include <array>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>

namespace devhost {

/// Finds things by their names exactly as a script spells them.
template <typename Thing>
class NameMap {
public:
    /// Null for an unknown name.
    [[nodiscard]] const Thing* Find(std::string_view name) const {
        const typename Things::value_type*& recent = recent_[name.size() % recent_.size()];
        if (!recent || recent->first != name) {
            const auto found = things_.find(name);
            if (found == things_.end()) return nullptr;
            recent = &*found;
        }
        return &recent->second;
    }
    void Add(std::string_view name, Thing thing) { things_.emplace(name, std::move(thing)); }

private:
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };

    using Things = std::unordered_map<std::string, Thing, Hash, std::equal_to<>>;

    Things things_;
    /// By their lengths. Scripts repeat a few names from line to line.
    mutable std::array<const typename Things::value_type*, 16> recent_ = {};
};

}  // namespace devhost
