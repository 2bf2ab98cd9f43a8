#include "sheet/links/sources/host_state.h"

#include <algorithm>

#include "graphics/pictures/image_data.h"
#include "host/engine/engine.h"
#include "sheet/links/sources/host_fields.h"
#include "values/streams/handle_stream.h"

namespace {

std::string BytesOfPicture(const VImageData& picture) {
    VOwnedHandle bytes;
    VHandleStream stream(bytes);
    if (stream.OpenWriting() != kNoError) return {};
    picture.SaveToStream(stream);
    stream.CloseWriting();
    const VHandleLock lock(bytes);
    return std::string(lock.Bytes().begin(), lock.Bytes().end());
}

std::string BytesOfText(const VString& text) {
    const std::wstring characters = text.ToWide();
    return std::string(reinterpret_cast<const char*>(characters.data()), characters.size() * sizeof(wchar_t));
}

std::string BytesOfDatum(const VValue& value) {
    std::string bytes(value.GetDataSize(), '\0');
    value.WriteToPtr(reinterpret_cast<uint8_t*>(bytes.data()));
    return bytes;
}

}  // namespace

tsRecordFields FieldsOfRecords(HostField except) {
    tsRecordFields fields;
    const int16_t last = gEngine->GetMaxFieldNumber(except.table);
    for (HostField field{except.table, 1}; field.field <= last; ++field.field) {
        const HostKind type = TypeOfField(field);
        if (field == except || !IsPlainFieldType(type)) continue;
        if (gEngine->IsFieldFlagged(field)) {
            fields.naming.push_back(field);
        } else if (type != HostKind::kReal) {
            fields.others.push_back(field);
        }
    }
    if (fields.naming.empty()) fields.naming.swap(fields.others);
    return fields;
}

std::string BytesOf(const VValue* value) {
    if (!value) return {};
    const std::string kind(1, static_cast<char>(value->GetKind()));
    if (const auto* picture = dynamic_cast<const VImageData*>(value)) return kind + BytesOfPicture(*picture);
    if (const auto* text = dynamic_cast<const VString*>(value)) return kind + BytesOfText(*text);
    return kind + BytesOfDatum(*value);
}

tsHostState StateOfField(HostField field, int32_t position, const tsRecordReader& read) {
    std::vector<HostField> fields = FieldsOfRecords(field).naming;
    fields.insert(fields.begin(), field);
    std::vector<std::unique_ptr<VValue>> values = read(fields);
    return values.size() == fields.size() ? StateOfRecord(field, position, std::move(values)) : tsHostState();
}

tsHostState StateOfRecord(HostField field, int32_t position, std::vector<std::unique_ptr<VValue>> values) {
    if (position < 1 || std::ranges::any_of(values, std::logical_not())) return {};
    std::string name = std::to_string(field.Packed());
    for (size_t index = 1; index < values.size(); ++index) name += ' ' + BytesOf(values[index].get());
    return {std::to_string(position) + ' ' + name, std::move(values.front()), name, name};
}
