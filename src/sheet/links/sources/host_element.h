#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "abi/host_value.h"
#include "core/framework.h"
#include "core/value.h"
#include "model/styles/cell_style.h"

/// One element of a host array, read and written in place. Unless it has been given the array's owner to
/// keep, it is good only until the host next runs a method.
class tsHostElement {
public:
    /// Nothing unless `index` lies between 1 and the array's size.
    [[nodiscard]] static std::optional<tsHostElement> Of(const HostValue& array, int32_t index,
                                                         std::shared_ptr<const void> owner = nullptr);

    /// An element of the same kind with another value, of which the host does not know.
    [[nodiscard]] tsHostElement With(const VValue& value) const;

    /// Has the elements of a long-integer array shown as times.
    void SetLongAsTime(bool long_as_time) { long_as_time_ = long_as_time; }

    /// The value as formulas see it: integers are reals. The empty value for a kind of array that no cell can
    /// show.
    [[nodiscard]] std::unique_ptr<VValue> NewValue() const;
    /// The value as it is formatted and drawn. A picture stays the array's.
    [[nodiscard]] std::unique_ptr<VValue> NewShownValue() const;
    [[nodiscard]] std::optional<double> GetNumber() const;
    /// Which of a cell's formats apply to the element. None is forced into a text, and a Unicode text has no
    /// format.
    [[nodiscard]] tsStyleFormats ApplicableFormats(tsStyleFormats formats) const;
    /// Converts the value to the array's kind. False when the host does not take it.
    bool Store(const VValue& value);

private:
    tsHostElement() = default;
    [[nodiscard]] HostPicture GetPicture() const;
    bool StorePicture(const VValue& value);

    HostValue array_;
    int32_t index_ = 0;
    bool long_as_time_ = false;
    std::shared_ptr<const void> owner_;
};

/// An array of the host, with the elements of some records from `first` on.
struct tsElements {
    HostValue array;
    int32_t first = 1;
    std::shared_ptr<const void> owner = nullptr;  ///< Null while it is the host's own.
};

/// Whether a whole number or a time of the host has room for a value. Its decimals may be cut.
[[nodiscard]] bool HasRoomFor(const VValue& value, ValueKind kind);

/// Converts the value to the kind of the array, unless that holds pictures. Element 0 may be stored too.
/// False when that has no room for the value, or the host does not take it.
bool StoreArrayElement(HostValue& array, int32_t index, const VValue& value);

/// The kind of value that a field, or an array's elements, of this type have.
[[nodiscard]] ValueKind KindOfValues(HostKind type);

/// The numbers of those elements from `first` to `last` that the array has. Empty unless it holds numbers.
[[nodiscard]] std::vector<double> NumbersOfElements(const HostValue& array, int32_t first, int32_t last);
