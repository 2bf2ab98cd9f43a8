#pragma once

#include "core/framework.h"
#include "host/engine/engine_types.h"
#include "values/strings/text.h"

/// Names a variable of the host.
struct tsVariableName {
    static constexpr int32_t kLongest = 31;

    /// Takes the scope from the name's prefix.
    [[nodiscard]] static tsVariableName Parse(const VStringView& name);
    /// Reads the scope and the name. Throws `tsLanguageError`.
    [[nodiscard]] static tsVariableName Read(VStream& stream);

    /// The name, with the host's prefix for an interprocess variable. The lists of allowed names use this
    /// form.
    [[nodiscard]] VText GetDisplayName() const;

    /// The same for names that mean one variable: the host ignores their case.
    [[nodiscard]] size_t GetKey() const;

    /// The name of the whole array, without the index in braces that a row or an element has behind it.
    [[nodiscard]] tsVariableName WithoutIndex() const;

    VStr<kLongest> bare;
    VariableScope scope = VariableScope::kProcess;
};

/// Stores the name of a variable or a method as older documents do, in Mac Roman, and one that needs other
/// letters in Unicode.
void WriteHostName(const VStringView& name, VStream& stream);
