#include "sheet/links/sources/host_state.h"

#include <algorithm>

#include "core/is_one_of.h"
#include "graphics/pictures/image_data.h"
#include "host/engine/engine.h"
#include "model/host_refusals.h"
#include "model/sheet_value.h"
#include "sheet/links/sources/host_fields.h"
#include "values/numbers.h"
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

/// Those of some of the arrays by which `signs` were made.
std::vector<size_t> SignsOf(const std::set<std::wstring>& arrays, const std::vector<size_t>& signs,
                            const std::set<std::wstring>& all) {
    std::vector<size_t> found;
    auto sign = signs.begin();
    for (const std::wstring& array : all) {
        if (arrays.contains(array)) found.push_back(*sign);
        ++sign;
    }
    return found;
}

void Mark(std::vector<size_t>& signs, const std::vector<size_t>& others, const auto& is_marked) {
    for (size_t index = 0; index < std::min(signs.size(), others.size()); ++index) {
        if (is_marked(signs[index], others[index])) signs[index] |= kWorkedOut;
    }
}

}  // namespace

void tsRecordSigns::MarkChanges(const tsRecordSigns& before) {
    Mark(entries, before.entries, std::not_equal_to());
    Mark(worked_out, before.worked_out, std::not_equal_to());
}

void tsRecordSigns::CopyMarks(const tsRecordSigns& marked) {
    const auto is_marked = [](size_t, size_t other) { return (other & kWorkedOut) != 0; };
    Mark(entries, marked.entries, is_marked);
    Mark(worked_out, marked.worked_out, is_marked);
}

std::string tsRecordFields::NameOf(const std::vector<size_t>& names) const {
    std::string name = std::to_string(id);
    for (const size_t sign : names) name += ' ' + std::to_string(sign);
    return name;
}

bool tsHostState::HasOwnerOf(const tsHostState& former) const {
    if (owner != former.owner) return false;
    const bool are_fewer = fields && former.fields && fields->id != former.fields->id;
    return name ==
           (are_fewer
                ? fields->NameOf(SignsOf(fields->arrays_beside, former.names, former.fields->arrays_beside))
                : former.name);
}

void tsHostState::GoBy(const tsSharedFields& rest) {
    if (!rest || !fields || rest->id == fields->id) return;
    names = SignsOf(rest->arrays_beside, names, fields->arrays_beside);
    signs.worked_out = SignsOf(rest->worked_out_beside, signs.worked_out, fields->worked_out_beside);
    name = rest->NameOf(names);
    fields = rest;
}

tsSharedFields FieldsOfRecords(HostField except) {
    tsRecordFields fields;
    fields.own = except;
    const int16_t last = gEngine->GetMaxFieldNumber(except.table);
    bool is_any_known = false;
    for (HostField field{except.table, 1}; field.field <= last; ++field.field) {
        // A deleted field leaves its number unused, which is no refusal.
        const HostKind type = gEngine->GetFieldType(field).value_or(HostKind::kUndefined);
        is_any_known |= type != HostKind::kUndefined;
        if (field == except || !IsPlainFieldType(type)) continue;
        if (gEngine->IsFieldFlagged(field)) {
            fields.naming.push_back(field);
        } else {
            (type == HostKind::kReal ? fields.reals : fields.others).push_back(field);
        }
    }
    // There is at least the one to leave out. Records would be taken for one another.
    if (!is_any_known) {
        StUnreadData::Note();
        return nullptr;
    }
    fields.are_names_indexed = !fields.naming.empty();
    if (!fields.are_names_indexed) fields.naming.swap(fields.others);
    std::string numbers;
    for (const HostField field : fields.ListAfter(except)) numbers += std::to_string(field.Packed()) + ' ';
    fields.id = std::hash<std::string>()(numbers);
    return std::make_shared<const tsRecordFields>(std::move(fields));
}

std::string BytesOf(const VValue* value) {
    if (!value) return {};
    const std::string kind(1, static_cast<char>(value->GetKind()));
    if (const auto* picture = dynamic_cast<const VImageData*>(value)) return kind + BytesOfPicture(*picture);
    if (const auto* text = dynamic_cast<const VString*>(value)) return kind + BytesOfText(*text);
    return kind + BytesOfDatum(*value);
}

size_t HashOf(const VValue* value) {
    // A list of records gives whole numbers and times as reals, and a single field does not.
    if (value && IsOneOf(value->GetKind(), {ValueKind::kWord, ValueKind::kLong, ValueKind::kHour})) {
        const VReal number(value->GetKind() == ValueKind::kHour ? GetTimeOf(*value) : value->GetReal());
        return HashOf(&number);
    }
    return std::hash<std::string>()(BytesOf(value)) & ~kWorkedOut;
}

std::vector<HostField> tsRecordFields::ListAfter(HostField field) const {
    std::vector<HostField> fields{field};
    for (const auto* more : {&naming, &others, &reals})
        fields.insert(fields.end(), more->begin(), more->end());
    return fields;
}

tsHostState StateOfField(HostField field, int32_t position, tsSharedFields known,
                         const tsRecordReader& read) {
    const tsSharedFields fields = known ? std::move(known) : FieldsOfRecords(field);
    if (fields && fields->own != field) return {};
    return fields ? StateOfRecord(position, fields, read(fields->ListAfter(field))) : tsHostState();
}

tsHostState StateOfRecord(int32_t position, tsSharedFields fields,
                          std::vector<std::unique_ptr<VValue>> values) {
    const size_t first_entry = 1 + fields->naming.size();
    const size_t first_real = first_entry + fields->others.size();
    if (position < 1 || values.size() != first_real + fields->reals.size() ||
        std::ranges::any_of(values, std::logical_not())) {
        return {};
    }
    tsHostState state{.owner = std::to_string(position), .value = std::move(values.front())};
    for (size_t index = 1; index < first_entry; ++index) state.names.push_back(HashOf(values[index].get()));
    for (size_t index = first_entry; index < values.size(); ++index)
        (index < first_real ? state.signs.entries : state.signs.worked_out)
            .push_back(HashOf(values[index].get()));
    state.name = fields->NameOf(state.names);
    state.fields = std::move(fields);
    return state;
}
