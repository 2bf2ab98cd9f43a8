/*
 * Remembers a table's current record and a hash of one field, so that later calls can tell whether
 * that record is still current and whether the field has been written. It keeps hashes in place of
 * the bytes.
 */
#include "area/record_mark.h"

#include <functional>
#include <string_view>

#include "host/engine/engine.h"

namespace {

size_t HashOf(std::span<const uint8_t> bytes) {
    return std::hash<std::string_view>()({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

std::optional<size_t> HashOfField(HostField field) {
    const std::optional<std::vector<uint8_t>> bytes = gEngine->GetFieldData(field);
    return bytes ? std::optional(HashOf(*bytes)) : std::nullopt;
}

}  // namespace

tsRecordMark::tsRecordMark(tsTessera& sheet, HostField field)
    : field_(field), record_(ReadCurrentRecord(sheet, field.table)), content_(HashOfField(field)) {}

bool tsRecordMark::IsOnCurrentRecord(tsTessera& sheet) const {
    return IsStillCurrent(sheet, record_);
}

VAnswer<bool> tsRecordMark::HasNewContent() const {
    const std::optional<size_t> content = HashOfField(field_);
    // This comes before the test for missing hashes: a noted copy counts as no news even if the
    // first reading found nothing.
    if (content && copies_.contains(*content)) return false;
    if (!content || !content_) return std::nullopt;
    return *content != *content_;
}

void tsRecordMark::NoteCopy(std::span<const uint8_t> bytes) {
    copies_.insert(HashOf(bytes));
}
