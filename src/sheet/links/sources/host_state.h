#pragma once

#include <memory>
#include <vector>

#include "abi/database.h"
#include "core/framework.h"
#include "core/value.h"

/// What a field, or an array beside others, holds for one record.
struct tsSign {
    size_t field;
    size_t value;  ///< A hash.
};

/// The fields of a table's records by which these are told apart.
struct tsRecordFields {
    HostField own;  ///< Whose value is shown. It is the last one, unless it is plain.
    std::vector<HostField> all;
};
using tsSharedFields = std::shared_ptr<const tsRecordFields>;

/// What the host holds behind a cell at one moment.
///
/// The host has no number for a record that outlasts its selection, nor for an element of an array. So one is
/// known by its place and by all that it holds.
struct tsHostState {
    int32_t place = 0;  ///< Where the record or element is. 1 for a variable, and 0 for nothing.
    std::shared_ptr<const VValue> value = nullptr;
    size_t own = 0;  ///< The field of this value, the array or the variable.
    /// A hash of each field, that of the value among them.
    std::vector<tsSign> signs = {};
    /// A hash of the texts and whole numbers beside an element. Programs work out all else from these.
    size_t names = 0;
    /// How many elements the array has, or how many records the field of a bound cell may be of.
    int32_t list_size = 0;
    tsSharedFields fields = nullptr;  ///< Null for a variable or an array.

    [[nodiscard]] bool IsNothing() const { return place == 0; }
    /// Changes the state to what it is to be once `held` has been stored.
    void SetValue(std::shared_ptr<const VValue> held);
};

// The three functions below compare the fields that both states know of: arrays are linked and unlinked, and
// the host may not tell of a field.

/// Whether the value is as it was known.
[[nodiscard]] bool HasSameValue(const tsHostState& known, const tsHostState& present);
/// Whether all beside the value is as it was known.
[[nodiscard]] bool HasSameRest(const tsHostState& known, const tsHostState& present);
/// Whether the value and all beside it are as they were known.
[[nodiscard]] bool IsUnchanged(const tsHostState& known, const tsHostState& present);

/// The kind and the datum of a value, or nothing for null: equal values have equal bytes.
[[nodiscard]] std::string BytesOf(const VValue* value);
/// A hash of a value. A whole number or a time has the same as its real, which a list of records gives in its
/// place.
[[nodiscard]] size_t HashOf(const VValue* value);

/// The fields by which the records of `own`'s table are told apart. `own` may have the number 0, for no
/// field. Null when the host tells of none.
[[nodiscard]] tsSharedFields FieldsOfRecords(HostField own);
/// The state of a record, from the values of all these fields. No state when one is missing.
[[nodiscard]] tsHostState StateOfRecord(int32_t position, tsSharedFields fields,
                                        std::vector<std::unique_ptr<VValue>> values);
/// The state of the current record of `own`'s table. No state when there is none, or the host does not tell.
/// `known` are the fields of the state that this is to be compared with.
[[nodiscard]] tsHostState StateOfCurrentRecord(HostField own, const tsSharedFields& known = nullptr);
