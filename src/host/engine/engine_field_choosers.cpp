/*
 * Lets the user pick a field, either through the host's own chooser or through a menu with a
 * submenu for each table. The menu takes its tables and fields from the host and leaves out the
 * excluded types. Its items share one command and differ in their parameter, the packed table and
 * field numbers.
 */
#include <algorithm>

#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "views/menus/text_menu.h"

namespace oldpack {
namespace {

/// The types of fields that a menu leaves out.
struct TypeFilter {
    // The list belongs to the caller and must outlive the filter.
    std::span<const HostKind> excluded;
    HostVariant variant;

    [[nodiscard]] bool Admits(HostField field) const {
        // An empty list lets a field through without asking the host for its type.
        return excluded.empty() || std::find(excluded.begin(), excluded.end(),
                                             gEngine->GetFieldType(field, variant)) == excluded.end();
    }

    [[nodiscard]] bool AdmitsAnyOf(int16_t table) const {
        // Stops at the first field that passes, so that a table with none gets no submenu.
        for (int16_t field = gEngine->CountFields(table, variant); field >= 1; --field) {
            if (Admits({table, field})) return true;
        }
        return false;
    }
};

void AddFieldItems(VTextMenu& menu, CommandID command, int16_t table, const TypeFilter& filter) {
    menu.ShowAmpersands();
    const int32_t last = gEngine->GetMaxFieldNumber(table, filter.variant);
    // The counter is wider than a field number: an int16_t could not pass a last number of 32767,
    // and the loop would not end.
    for (int32_t number = 1; number <= last; ++number) {
        const HostField field = {table, static_cast<int16_t>(number)};
        // Numbers run up to the highest one, so those that are not visible have to be skipped
        // here.
        if (!gEngine->IsFieldVisible(field, filter.variant) || !filter.Admits(field)) continue;
        menu.AddItem<VMenuItemText>(command, gEngine->GetFieldName(field, filter.variant))
            .SetParameter(field.Packed());
    }
}

}  // namespace

HostField VEngine::ChooseFieldAt(POINT where, int16_t table, HostVariant variant) {
    // With 5 tables, a table of 0 or 7 is not passed on, and the host offers its general chooser
    // instead.
    const bool has_table = table >= 1 && table <= CountTables(variant);
    ServiceRecord record = RecordFor(has_table ? HostField{table} : HostField{}, variant);
    record.param1 = where.x;
    record.param2 = where.y;
    CallHost(has_table ? Service::kChooseFieldOfTable : Service::kChooseField, record);
    return {record.table, record.field};
}

std::unique_ptr<VTextMenu> VEngine::NewFieldMenu(ICommandOwner* owner, const VStringView& title,
                                                 CommandID command, std::span<const HostKind> excluded_types,
                                                 HostVariant variant) {
    const TypeFilter filter = {excluded_types, variant};
    auto menu = std::make_unique<VTextMenu>(owner, command);
    menu->SetTitle(title);
    menu->ShowAmpersands();

    const int32_t table_count = CountTables(variant);
    for (int32_t number = 1; number <= table_count; ++number) {
        const auto table = static_cast<int16_t>(number);
        if (!IsTableListable(table, variant) || !filter.AdmitsAnyOf(table)) continue;
        // The submenu keeps a plain pointer to the main menu. Moving the unique_ptr at the end
        // leaves that menu at the same address.
        auto fields = std::make_unique<VTextMenu>(menu.get(), command);
        AddFieldItems(*fields, command, table, filter);
        menu->AddItem<VMenuItemSub>(command, GetTableName(table, variant)).SetSubMenu(std::move(fields));
    }
    // Null tells the caller that no table had anything to offer.
    return menu->CountItems() > 0 ? std::move(menu) : nullptr;
}

}  // namespace oldpack
