#include "sheet/links/sources/record_mark.h"

#include <functional>
#include <string_view>

#include "host/engine/engine.h"

namespace {

std::optional<int32_t> PositionOfRecord(int16_t table) {
    return gEngine->GetSelectedRecordNumber(table).ToOptional();
}

/// Nothing also for a table in which no field names a record.
std::optional<std::string> NameOfRecord(const tsSharedFields& fields) {
    if (!fields) return std::nullopt;
    std::string name;
    for (const HostField field : fields->naming) {
        const std::unique_ptr<VValue> value = gEngine->GetFieldValue(field);
        if (!value) return std::nullopt;
        name += ' ' + BytesOf(value.get());
    }
    return name.empty() ? std::nullopt : std::optional(std::move(name));
}

size_t HashOf(std::span<const uint8_t> bytes) {
    return std::hash<std::string_view>()({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

std::optional<size_t> HashOfField(HostField field) {
    const std::optional<std::vector<uint8_t>> bytes = gEngine->GetFieldData(field);
    return bytes ? std::optional(HashOf(*bytes)) : std::nullopt;
}

/// 1 for a sign that is as it was, -1 for one that is not, 0 when the host does not tell.
template <typename T>
int Compare(const std::optional<T>& before, const std::optional<T>& now) {
    if (!before || !now) return 0;
    return *before == *now ? 1 : -1;
}

}  // namespace

tsRecordMark::tsRecordMark(HostField field)
    : field_(field),
      position_(PositionOfRecord(field.table)),
      naming_(FieldsOfRecords(field)),
      name_(NameOfRecord(naming_)),
      content_(HashOfField(field)) {}

VAnswer<bool> tsRecordMark::IsOnCurrentRecord() const {
    const std::optional<int32_t> current = PositionOfRecord(field_.table);
    if (current && *current < 1) return false;
    const int position = Compare(position_, current);
    const int name = Compare(name_, NameOfRecord(naming_));
    const bool is_certain = position == name && position != 0;
    // The field may hold much, and is read only if the others leave a doubt.
    const int signs = position + name + (is_certain ? 0 : CompareContent());
    if (signs == 0) return std::nullopt;
    return signs > 0;
}

int tsRecordMark::CompareContent() const {
    const std::optional<size_t> content = HashOfField(field_);
    return content && copies_.contains(*content) ? 1 : Compare(content_, content);
}

void tsRecordMark::NoteCopy(std::span<const uint8_t> bytes) {
    copies_.insert(HashOf(bytes));
}
