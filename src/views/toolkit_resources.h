#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "core/byte_reader.h"
#include "files/resources/resource_file.h"

namespace oldpack {

/// Reads one resource, which arrives in native byte order. A missing one fails every read.
class VResourceReader : private VLockedResource, public VByteReader {
public:
    VResourceReader(VResourceFile_base& file, OSType type, int16_t id);
    VResourceReader(VResourceFile_base& file, OSType type, std::wstring_view name);

    [[nodiscard]] bool Exists() const { return GetHandle() != nullptr; }
    using VByteReader::Bytes;

    /// Reads a 32-byte text field and resolves it: it may refer to an item of a string list.
    std::wstring Text();
    /// Reads a 16-bit count, cut to the number of records that the rest of the resource can hold.
    int32_t RecordCount(size_t record_size);

    static constexpr size_t kTextFieldSize = 32;

private:
    VResourceReader(VResourceFile_base& file, VResourceHandle resource);

    VResourceFile_base& source_;
};

/// The items of the string list that holds the texts of the edit commands.
enum class EditText : int16_t { kUndo = 1, kRedo = 2, kCannotUndo = 3, kCannotRedo = 4 };

[[nodiscard]] std::wstring GetEditText(EditText text);

/// An item of the string list that names modifiers and keys, without its marker.
[[nodiscard]] std::wstring GetKeyText(int16_t item);

/// What follows the first "%" and its marker character; the whole text when there is no such pair.
[[nodiscard]] std::wstring RemovePercentPrefix(std::wstring_view text);

}  // namespace oldpack
