#pragma once

#include <cstring>
#include <memory>
#include <span>

#include "abi/host_value.h"
#include "core/framework.h"
#include "model/cells/range.h"
#include "values/strings/text.h"

namespace oldpack {
class VImageData;
}

/// The arguments and the result slot of one language command.
///
/// Arguments count from 1. Nothing is checked: a handler asks for the kinds that its signature in
/// "abi/command_table.h" gives.
class tsCommandCall {
public:
    tsCommandCall(void* const* arguments, void* result_slot)
        : arguments_(arguments), result_slot_(result_slot) {}

    /// Argument 1, as an area reference.
    [[nodiscard]] uint32_t Area() const { return Load<uint32_t>(Address(1)); }
    /// False where argument 1 stands for all areas, or for the package.
    [[nodiscard]] bool NamesArea() const { return Long(1) > 0; }

    // Reading arguments.

    /// A long, or a time in seconds.
    [[nodiscard]] int32_t Long(int argument) const { return Load<int32_t>(Address(argument)); }
    [[nodiscard]] int16_t Integer(int argument) const { return Load<int16_t>(Address(argument)); }
    /// An integer that is not 0.
    [[nodiscard]] bool Flag(int argument) const { return Integer(argument) != 0; }
    [[nodiscard]] uint8_t Byte(int argument) const { return Load<uint8_t>(Address(argument)); }
    [[nodiscard]] double Real(int argument) const { return Load<double>(Address(argument)); }
    [[nodiscard]] DateRecord Date(int argument) const { return Load<DateRecord>(Address(argument)); }
    /// The text, cut to `longest` characters.
    [[nodiscard]] VText Text(int argument, int32_t longest = INT32_MAX) const;
    /// The BLOB's handle, which stays the host's. May be null.
    [[nodiscard]] HostHandle Blob(int argument) const { return Load<HostHandle>(Address(argument)); }
    /// A copy of the picture; null when the argument holds none.
    [[nodiscard]] std::unique_ptr<VImageData> Picture(int argument) const;
    /// The host's own record, of whatever kind. "commands/array_arguments.h" checks and converts it.
    [[nodiscard]] HostValue& Array(int argument) const { return *static_cast<HostValue*>(Address(argument)); }
    [[nodiscard]] void* Address(int argument) const { return arguments_[argument - 1]; }

    /// Two longs: a column and a row.
    [[nodiscard]] tsCellPosition Cell(int first) const { return {Long(first), Long(first + 1)}; }
    /// Four longs: left, top, right and bottom.
    [[nodiscard]] tsRange Range(int first) const {
        return {Long(first), Long(first + 1), Long(first + 2), Long(first + 3)};
    }

    // Writing arguments.

    void SetLong(int argument, int32_t value) { Store(Address(argument), value); }
    void SetInteger(int argument, int16_t value) { Store(Address(argument), value); }
    void SetDate(int argument, DateRecord value) { Store(Address(argument), value); }
    void SetText(int argument, const VStringView& text);
    void SetCell(int first, tsCellPosition cell) {
        SetLong(first, cell.column);
        SetLong(first + 1, cell.row);
    }

    // The result. Give it last: the dispatcher gives a failed command an empty one.

    void ReturnLong(int32_t value) { Store(result_slot_, int64_t{value}); }
    void ReturnReal(double value) { Store(Load<void*>(result_slot_), value); }
    void ReturnDate(DateRecord value) { Store(Load<void*>(result_slot_), value); }
    void ReturnText(const VStringView& text);
    /// Gives the host the handle, to keep.
    void ReturnBlob(HostHandle handle) { Store(result_slot_, handle); }
    /// Gives the host a new handle with the bytes. Throws `tsLanguageError` when the host has no memory for
    /// it.
    void ReturnBlob(std::span<const uint8_t> bytes);
    /// Gives the host a copy of the picture; an empty one for null.
    void ReturnPicture(const VImageData* picture);

private:
    // The host's storage may be misaligned.
    template <typename T>
    [[nodiscard]] static T Load(const void* address) {
        T value;
        std::memcpy(&value, address, sizeof value);
        return value;
    }
    template <typename T>
    static void Store(void* address, const T& value) {
        std::memcpy(address, &value, sizeof value);
    }

    void* const* arguments_;
    void* result_slot_;
};
