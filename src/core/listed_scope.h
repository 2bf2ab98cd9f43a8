#pragma once

#include <vector>

namespace oldpack {

/// The base of scope guards that other code looks for: each is listed as long as it is in scope. A guard may
/// end before a newer one, as the host's processes take turns, each on a stack of its own. Members that other
/// code changes are `mutable`, as a guard may be a constant.
template <typename Guard>
class StListed {
public:
    StListed(const StListed&) = delete;
    StListed& operator=(const StListed&) = delete;

protected:
    StListed() { listed_.push_back(static_cast<Guard*>(this)); }
    ~StListed() {
        // Mostly the newest guard ends first, and every command has some.
        listed_.back() == this ? listed_.pop_back() : void(std::erase(listed_, static_cast<Guard*>(this)));
    }

    /// The guards that are in scope, the oldest first.
    [[nodiscard]] static const std::vector<Guard*>& GetListed() { return listed_; }

private:
    static inline std::vector<Guard*> listed_;
};

}  // namespace oldpack
