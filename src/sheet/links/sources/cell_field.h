#pragma once

#include "core/may_run_host.h"
#include "sheet/links/sources/bound_cell.h"

/// A cell that is bound to a field of its table's current record.
class tsCellField final : public tsBoundCell {
public:
    explicit tsCellField(HostField field) : field_(field) {}
    /// Reads what follows the kind's code. Throws `tsLanguageError`.
    explicit tsCellField(VStream& stream);

    [[nodiscard]] HostField GetField() const { return field_; }

    std::unique_ptr<tsCellData> Clone() const override { return std::make_unique<tsCellField>(*this); }
    bool IsField() const override { return true; }
    /// Whether the host keeps a person from writing the field. False if it does not tell.
    bool IsReadOnly() const override;
    /// The field's name, as in "[Table]Field".
    VText GetLinkName(FieldNumbering numbering = FieldNumbering::kDisplayed) const override;
    tsHostState GetHostState(tsTessera&, const tsSharedFields& known) const override;

    /// The kind of the field's type, with or without a current record.
    ValueKind GetValueKind(tsTessera&, tsCellPosition) override;
    std::unique_ptr<VValue> GetValueCopy(tsTessera&, tsCellPosition) override;
    std::optional<VText> GetEditText(tsTessera&, tsCellPosition) override;
    /// Stores the value in the current record, which is saved only if a list shows it too, but no form.
    MAY_RUN_HOST bool StoreValue(tsTessera&, tsCellPosition, std::unique_ptr<VValue> value) override;
    void WriteToStream(VStream& stream) const override;

private:
    bool RegisterLink(const HostLink& link) override;

    HostField field_;
};
