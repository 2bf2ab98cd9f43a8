#pragma once

#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "abi/database.h"
#include "core/framework.h"
#include "core/value.h"

/// By what a table's records, or the elements of an array, are told apart, as far as the host has told of it
/// at one moment.
struct tsRecordFields {
    /// The one whose value is shown. Records are not compared by it.
    HostField own;
    /// By which a record of the table is known: those that it is looked up by, which are indexed. Without
    /// any, all others.
    std::vector<HostField> naming;
    bool are_names_indexed = false;
    std::vector<HostField> others;
    std::vector<HostField> reals;
    /// In place of fields, the array that is shown. Programs sort it together with those that are linked
    /// beside it, and so its elements go by these.
    std::wstring array = {};
    std::set<std::wstring> arrays_beside = {};
    /// Of reals, dates, times and booleans, which programs work out from entries as they do fields of reals.
    std::set<std::wstring> worked_out_beside = {};
    size_t id = 0;  ///< Of all these.

    /// Of a record or element of which these are the signs of what names it.
    [[nodiscard]] std::string NameOf(const std::vector<size_t>& names) const;
    /// `field` and all of these, in this order.
    [[nodiscard]] std::vector<HostField> ListAfter(HostField field) const;
};
using tsSharedFields = std::shared_ptr<const tsRecordFields>;

/// What tells a record from its namesakes, as a hash of each value.
struct tsRecordSigns {
    /// What was entered in it.
    std::vector<size_t> entries = {};
    /// Real numbers, and in arrays also dates, times and booleans. They may be entries too, but programs also
    /// work them out from those, and do so again later.
    std::vector<size_t> worked_out = {};

    /// Marks those that are others than `before`: see `kWorkedOut`.
    void MarkChanges(const tsRecordSigns& before);
    void CopyMarks(const tsRecordSigns& marked);
    bool operator==(const tsRecordSigns&) const = default;
};

/// What the host holds behind a cell at one moment.
///
/// The host may go to another record, or sort an array, between any two calls. What was once written there is
/// still there only while both parts are the same.
struct tsHostState {
    /// The variable, or the place of the record or element. Empty for nothing.
    std::string owner;
    std::shared_ptr<const VValue> value;
    /// By what a record or an element of a list is known, wherever in the list it stands.
    std::string name = {};
    /// A hash of each value in the name.
    std::vector<size_t> names = {};
    tsRecordSigns signs = {};
    /// Of a bound cell's field: how many records there are of which it may be.
    int32_t selection_size = 0;
    /// By which it was read; null for a variable. Only states that were read by the same ones can be
    /// compared, as the host may not tell of a field at one time, and tell at another.
    tsSharedFields fields = nullptr;

    [[nodiscard]] bool IsOfTable() const { return fields && fields->array.empty(); }
    /// Whether it is of the same variable, record or element as a former state, and in the same place.
    [[nodiscard]] bool HasOwnerOf(const tsHostState& former) const;
    /// Leaves out what is not among `rest`, for arrays that are beside this one no longer.
    void GoBy(const tsSharedFields& rest);
};

/// The kind and the datum: equal values have equal bytes.
[[nodiscard]] std::string BytesOf(const VValue* value);
/// Marks the hash of a value that may be another by now in the same record. `HashOf` leaves this bit free.
inline constexpr size_t kWorkedOut = 1;
/// Whether a value that was known so is the same now.
[[nodiscard]] constexpr bool IsSameSign(size_t known, size_t now) {
    return (known & ~kWorkedOut) == now;
}
/// The same, but any value may be that of a marked one.
[[nodiscard]] constexpr bool MayBeSameSign(size_t known, size_t now) {
    return known == now || (known & kWorkedOut) != 0;
}
[[nodiscard]] size_t HashOf(const VValue* value);

/// Calls `use` with the field and the sign of each value of a record but its own.
void ForEachSign(auto& state, const auto& use) {
    const auto each = [&use](const std::vector<HostField>& fields, auto& signs) {
        for (size_t index = 0; index < signs.size(); ++index) use(fields[index].Packed(), signs[index]);
    };
    each(state.fields->naming, state.names);
    each(state.fields->others, state.signs.entries);
    each(state.fields->reals, state.signs.worked_out);
}

/// Gives the values of fields of one record; nothing when the host fails.
using tsRecordReader = std::function<std::vector<std::unique_ptr<VValue>>(const std::vector<HostField>&)>;

/// Null when the host tells of none.
[[nodiscard]] tsSharedFields FieldsOfRecords(HostField except);

/// Of a field in the record at a position of its table's selection. The host has no number for a record that
/// outlasts its selection, so the record also goes by the fields that name it: those of `known`, if given.
[[nodiscard]] tsHostState StateOfField(HostField field, int32_t position, tsSharedFields known,
                                       const tsRecordReader& read);
/// The same from the values of the fields that `ListAfter` gives.
[[nodiscard]] tsHostState StateOfRecord(int32_t position, tsSharedFields fields,
                                        std::vector<std::unique_ptr<VValue>> values);
