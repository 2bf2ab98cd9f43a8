#pragma once

#include <optional>
#include <vector>

#include "core/framework.h"
#include "values/strings/text.h"

/// Which variables, methods and commands of the host a sheet's formulas and bound cells may use.
/// While the restriction is off, all of them; while it is on, those in the lists.
class tsAllowedNames {
public:
    // Without a value until the host's program has given the list.
    std::optional<std::vector<VText>> variables;
    std::optional<std::vector<int16_t>> methods;
    std::optional<std::vector<int16_t>> commands;

    [[nodiscard]] bool IsRestricted() const { return restricted_by_host_ || restricted_by_document_; }
    /// The host's program has the last word.
    void SetRestriction(bool restricted);
    /// A document can restrict itself, but cannot lift what the host's program has set.
    void SetDocumentRestriction(bool restricted) { restricted_by_document_ = restricted; }

    [[nodiscard]] bool IsVariableAllowed(const VStringView& name) const;
    [[nodiscard]] bool IsMethodAllowed(int16_t number) const { return Allows(methods, number); }
    [[nodiscard]] bool IsCommandAllowed(int16_t number) const { return Allows(commands, number); }

private:
    [[nodiscard]] bool Allows(const std::optional<std::vector<int16_t>>& list, int16_t number) const;

    bool restricted_by_host_ = false;
    bool restricted_by_document_ = false;
};
