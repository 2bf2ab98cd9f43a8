// Records as plain bytes. The plug-in and the dev host share the headers that describe their records, and
// would agree on a mistake in them: these offsets are written out a second time.
#pragma once

#include <cstdint>
#include <cstring>
#include <vector>

/// The field at an offset of a record.
template <typename T>
[[nodiscard]] T FieldAt(const void* record, size_t offset) {
    T field;
    std::memcpy(&field, static_cast<const uint8_t*>(record) + offset, sizeof field);
    return field;
}

template <typename T>
void PutAt(void* record, size_t offset, T field) {
    std::memcpy(static_cast<uint8_t*>(record) + offset, &field, sizeof field);
}

/// A record of zeros with the fields that are put into it.
class LiteralRecord {
public:
    explicit LiteralRecord(size_t size) : bytes_(size) {}

    template <typename T>
    LiteralRecord&& Put(size_t offset, T field) && {
        PutAt(bytes_.data(), offset, field);
        return std::move(*this);
    }
    template <typename T>
    [[nodiscard]] T Get(size_t offset) const {
        return FieldAt<T>(bytes_.data(), offset);
    }
    [[nodiscard]] void* Data() { return bytes_.data(); }

private:
    std::vector<uint8_t> bytes_;
};
