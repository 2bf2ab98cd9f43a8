#pragma once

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
        const auto found = things_.find(name);
        return found == things_.end() ? nullptr : &found->second;
    }
    void Add(std::string_view name, Thing thing) { things_.emplace(name, std::move(thing)); }

private:
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };

    std::unordered_map<std::string, Thing, Hash, std::equal_to<>> things_;
};

}  // namespace devhost
