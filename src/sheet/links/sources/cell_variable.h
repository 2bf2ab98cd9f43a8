#pragma once

#include "sheet/links/sources/bound_cell.h"
#include "sheet/links/sources/variable_name.h"

/// A cell that is bound to a variable. A variable that the sheet does not allow is neither read nor written:
/// the cell has no value then, and shows a refusal.
class tsCellVariable final : public tsBoundCell {
public:
    /// The name may begin with the prefix of its scope.
    explicit tsCellVariable(const VStringView& name) : name_(tsVariableName::Parse(name)) {}
    /// Reads what follows the kind's code. Throws `tsLanguageError`.
    explicit tsCellVariable(VStream& stream);

    [[nodiscard]] const tsVariableName& GetName() const { return name_; }

    std::unique_ptr<tsCellData> Clone() const override { return std::make_unique<tsCellVariable>(*this); }
    bool IsVariable() const override { return true; }
    VText GetLinkName(FieldNumbering = FieldNumbering::kDisplayed) const override {
        return name_.GetDisplayName();
    }
    tsHostState GetHostState(tsTessera& sheet, const tsSharedFields&) const override;

    ValueKind GetValueKind(tsTessera& sheet, tsCellPosition position) override;
    std::unique_ptr<VValue> GetValueCopy(tsTessera& sheet, tsCellPosition) override;
    /// The variable's value, or its name in place of a value that may not be read.
    std::unique_ptr<VValue> GetContentValue(tsTessera& sheet, tsCellPosition position) override;
    std::optional<VText> GetEditText(tsTessera& sheet, tsCellPosition position) override;
    VText GetDisplayText(tsTessera& sheet, tsCellPosition position, const tsCellStyle& style) override;
    /// Stores the value in the variable. A boolean or numeric one keeps its kind.
    bool StoreValue(tsTessera& sheet, tsCellPosition position, std::unique_ptr<VValue> value) override;
    void WriteToStream(VStream& stream) const override;

private:
    [[nodiscard]] bool IsAllowed(const tsTessera& sheet) const;
    std::unique_ptr<VValue> GetShownValue(tsTessera& sheet) override;
    bool RegisterLink(const HostLink& link) override;
    [[nodiscard]] const tsVariableName* GetShownVariable() const override { return &name_; }

    tsVariableName name_;
};
