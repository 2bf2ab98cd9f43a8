#pragma once

#include <vector>

namespace oldpack {

/// The base of scope guards that others look for, and which are listed as long as they are in scope. The
/// host's processes take turns, each on a stack of its own. So a guard may end before a newer one. What
/// others change in it is `mutable`, as a guard may be a constant.
template <typename Guard>
class StListed {
public:
    StListed(const StListed&) = delete;
    StListed& operator=(const StListed&) = delete;

protected:
    StListed() { listed_.push_back(static_cast<Guard*>(this)); }
    ~StListed() {
        // Mostly it is the newest, and every command has some.
        listed_.back() == this ? listed_.pop_back() : void(std::erase(listed_, static_cast<Guard*>(this)));
    }

    /// The oldest comes first.
    [[nodiscard]] static const std::vector<Guard*>& GetListed() { return listed_; }

private:
    static inline std::vector<Guard*> listed_;
};

}  // namespace oldpack
