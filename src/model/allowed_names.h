#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/framework.h"
#include "values/strings/text.h"

namespace oldpack {
class VEngineObject;
}

/// Who would have the host read, change or run something.
enum class tsAsker : uint8_t {
    kProgram,   ///< The host's own program, which is free.
    kPerson,    ///< Whoever works with the sheet.
    kDocument,  ///< A stored document, and any cell: it does not tell who has filled it.
};

/// Which variables, methods and commands of the host a sheet may use. While the restriction is off, all of
/// them; while it is on, a person and a document are kept to those in the lists.
///
/// Whatever gives the host a name, an expression or a statement that it did not write itself asks here first.
class tsAllowedNames {
public:
    // The lists. None has a value until the host's program has given it.
    std::optional<std::vector<VText>> variables;
    std::optional<std::vector<int16_t>> methods;
    std::optional<std::vector<int16_t>> commands;

    [[nodiscard]] bool IsRestricted() const { return restricted_by_host_ || restricted_by_document_; }
    /// Sets the restriction for the host's program, which has the last word.
    void SetRestriction(bool restricted);
    /// A document can restrict itself, but cannot lift what the host's program has set.
    void SetDocumentRestriction(bool restricted) { restricted_by_document_ = restricted; }

    [[nodiscard]] bool AllowsVariable(tsAsker asker, const VStringView& name) const;
    [[nodiscard]] bool AllowsMethod(tsAsker asker, const VStringView& name) const;
    [[nodiscard]] bool AllowsCommand(tsAsker asker, int16_t number) const;
    /// An expression can run anything, so it has to be a whole number, or an allowed variable or method by
    /// its name alone.
    [[nodiscard]] bool AllowsExpression(tsAsker asker, const VStringView& expression) const;
    /// Whether the source of a value may be read. A picture's field is free, as fields are everywhere.
    [[nodiscard]] bool AllowsSource(tsAsker asker, const VEngineObject& source) const;

    // The values of an expression and of a source. What is not free to run anything gets that of the listed
    // name itself: a stored expression may hold more than its text shows, and a variable's name may run a
    // method.

    [[nodiscard]] std::unique_ptr<VValue> Evaluate(tsAsker asker, const VStringView& expression) const;
    [[nodiscard]] std::unique_ptr<VValue> GetValueOf(tsAsker asker, const VEngineObject& source) const;

    /// A statement has to be an allowed command by its name alone.
    [[nodiscard]] bool AllowsStatement(tsAsker asker, const VStringView& statement) const;

private:
    [[nodiscard]] bool IsFree(tsAsker asker) const { return asker == tsAsker::kProgram || !IsRestricted(); }
    /// The listed method that the expression names and nothing more; else empty.
    [[nodiscard]] std::wstring FindListedMethod(const VStringView& expression) const;

    bool restricted_by_host_ = false;
    bool restricted_by_document_ = false;
};
