#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace oldpack {

/// The name of a form's object, as the host reports it.
class VObjectName {
public:
    explicit VObjectName(std::string_view name) : name_(name) {}

    /// Case does not matter, and a final "@" in the pattern stands for any rest: `name == "arLink@"`.
    [[nodiscard]] bool operator==(std::string_view pattern) const;
    /// The digit that tells the members of a family apart: 3 for "h3".
    [[nodiscard]] int16_t FamilyDigit() const;

    [[nodiscard]] std::string_view View() const { return name_; }

private:
    std::string name_;
};

}  // namespace oldpack
