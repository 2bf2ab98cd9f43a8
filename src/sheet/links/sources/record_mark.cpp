#include "sheet/links/sources/record_mark.h"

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

tsRecordMark::tsRecordMark(HostField field)
    : field_(field), record_(StateOfCurrentRecord({field.table, 0})), content_(HashOfField(field)) {}

VAnswer<bool> tsRecordMark::IsOnCurrentRecord() const {
    const VAnswer<int32_t> current = gEngine->GetSelectedRecordNumber(field_.table);
    if (!current.IsRefused() && *current < 1) return false;
    const tsHostState present = StateOfCurrentRecord({field_.table, 0}, record_.fields);
    if (record_.IsNothing() || present.IsNothing()) return std::nullopt;
    // A program may have found others, of which one has the same place.
    const bool is_in_place = present.place == record_.place && present.list_size >= record_.list_size;
    const bool is_alike = Compare(record_, present) != tsLikeness::kNone;
    // The field may hold much, and is read only in doubt.
    if (is_in_place && is_alike) return true;
    VAnswer<bool> has_content = HasFormerContent();
    if (is_in_place || is_alike) return has_content;
    // A program may have renamed the record and found it again. A copy of the record would be just so.
    if (has_content.IsRefused() || content_ == HashOf({})) return false;
    return *has_content ? VAnswer<bool>(std::nullopt) : false;
}

VAnswer<bool> tsRecordMark::HasFormerContent() const {
    const std::optional<size_t> content = HashOfField(field_);
    if (content && copies_.contains(*content)) return true;
    if (!content || !content_) return std::nullopt;
    return *content == *content_;
}

void tsRecordMark::NoteCopy(std::span<const uint8_t> bytes) {
    copies_.insert(HashOf(bytes));
}
