#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "abi/database.h"
#include "core/framework.h"
#include "core/value.h"

/// The fields by which a table's records are told apart, as far as the host has told of them at one moment.
struct tsRecordFields {
    /// By which a record of the table is known: those that it is looked up by, which are indexed. Without
    /// any, all others.
    std::vector<HostField> naming;
    std::vector<HostField> others;
    std::vector<HostField> reals;
    size_t id = 0;  ///< Of this selection of fields.

    /// `field` and all of these, in this order.
    [[nodiscard]] std::vector<HostField> ListAfter(HostField field) const;
};
using tsSharedFields = std::shared_ptr<const tsRecordFields>;

/// What the host holds behind a cell at one moment.
///
/// The host may go to another record, or sort an array, between any two calls. What was once written there is
/// still there only while both parts are the same.
struct tsHostState {
    /// The variable; the field and its record; or the element and what stands beside it. Empty for nothing.
    std::string owner;
    std::unique_ptr<VValue> value;
    /// By what a record or an element of a list is known, wherever in the list it stands.
    std::string name = {};
    /// A hash of each field in the name.
    std::vector<size_t> names = {};
    // What tells it from its namesakes, as a hash of each value.

    /// What else was entered in the record.
    std::vector<size_t> entries = {};
    /// Real numbers may be entries too, but programs also work them out from those, and do so again later.
    std::vector<size_t> reals = {};
    /// Of a bound cell's field: how many records there are of which it may be.
    int32_t selection_size = 0;
    /// By which it was read; null for anything but a record. Only states that were read by the same ones can
    /// be compared, as the host may not tell of a field at one time, and tell at another.
    tsSharedFields fields = nullptr;
};

/// The kind and the datum: equal values have equal bytes.
[[nodiscard]] std::string BytesOf(const VValue* value);
/// Marks the hash of a value that may be another by now in the same record. `HashOf` leaves this bit free.
inline constexpr size_t kWorkedOut = 1;
[[nodiscard]] size_t HashOf(const VValue* value);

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
