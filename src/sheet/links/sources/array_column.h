#pragma once

#include <functional>

#include "core/may_run_host.h"
#include "model/allowed_names.h"
#include "sheet/links/sources/host_state.h"
#include "sheet/links/sources/linked_column.h"
#include "sheet/links/sources/variable_name.h"

/// Shows an array of the host, which it looks up for every use. A name that ends with an index in braces
/// names a row of an array of arrays.
class tsLinkedArrayColumn final : public tsLinkedColumn {
public:
    /// The name may begin with the prefix of its scope.
    tsLinkedArrayColumn(int32_t column, const VStringView& name, tsAsker chooser = tsAsker::kProgram)
        : tsLinkedColumn(column), name_(tsVariableName::Parse(name)), chooser_(chooser) {}
    /// Reads what follows the column. Throws `tsLanguageError`.
    tsLinkedArrayColumn(int32_t column, VStream& stream)
        : tsLinkedColumn(column), name_(tsVariableName::Read(stream)), chooser_(tsAsker::kDocument) {}

    /// The array as it is now, in the host's own storage. Nothing when the name leads to none.
    [[nodiscard]] MAY_RUN_HOST std::optional<HostValue> Resolve(tsTessera& sheet);
    /// The array's name, with the index as a plain number. Valid once `Resolve` has found the array.
    [[nodiscard]] VText GetResolvedName() const;
    [[nodiscard]] const tsVariableName& GetName() const { return name_; }
    [[nodiscard]] VariableScope GetScope() const { return name_.scope; }
    /// Whether whoever has chosen the array may use its index, as which the host could run anything. An array
    /// without an index may always show.
    [[nodiscard]] bool IsAllowed(const tsTessera& sheet) const;

    std::unique_ptr<tsLinkedColumn> Clone() const override {
        return std::make_unique<tsLinkedArrayColumn>(*this);
    }
    tsColumnSource GetSource() const override { return tsColumnSource::kArray; }
    VText GetSourceName() const override { return name_.GetDisplayName(); }
    MAY_RUN_HOST std::optional<int32_t> GetSourceCount(tsTessera& sheet) override;
    MAY_RUN_HOST HostKind GetHostType(tsTessera& sheet) override;

    MAY_RUN_HOST std::optional<tsHostElement> FindElement(Context context, int32_t record,
                                                          const VView*) override;
    MAY_RUN_HOST std::optional<tsElements> Fetch(Context context, tsRecordSpan records) override;
    MAY_RUN_HOST size_t FindOwnField(tsTessera& sheet) override;
    MAY_RUN_HOST std::vector<tsHostState> GetHostStates(Context context, tsRecordSpan records,
                                                        const tsSharedFields&) override;
    /// Where there is no element, there is nothing to edit.
    MAY_RUN_HOST VAnswer<bool> LoadAndCheckLock(Context context, int32_t record) override;
    MAY_RUN_HOST bool SetValue(Context context, int32_t record, const VValue& value) override;

private:
    /// The text between the braces.
    [[nodiscard]] std::optional<std::wstring_view> GetIndexText() const;
    /// Calls `take` with the value of each of these records that the array has.
    MAY_RUN_HOST void ReadValues(
        tsTessera& sheet, tsRecordSpan records,
        const std::function<void(int32_t record, std::unique_ptr<VValue> value)>& take);
    void WriteSource(VStream& stream) const override;
    bool RegisterLink(const HostLink& link) override;
    [[nodiscard]] const tsVariableName* GetShownVariable() const override { return &name_; }
    void HostDataChanged(tsTessera& sheet) override;

    tsVariableName name_;
    tsAsker chooser_;
    /// The value of the index, kept from finding the array until the host changes it.
    std::optional<int32_t> row_;
};
