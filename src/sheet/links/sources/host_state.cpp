/*
 * Builds a fingerprint of a host record and compares two of them taken at different times.
 * FieldsOfRecords picks the fields, StateOfCurrentRecord reads their values, and StateOfRecord
 * turns these into a place, one hash per field and the shown value. HasSameValue looks at the hash
 * of the own field, HasSameRest at the others, and IsUnchanged at both. The hashes come from
 * HashOf, which works on the bytes of BytesOf, so a change to either alters the comparisons.
 */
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

/// `place` is where it most likely is.
const tsSign* FindSign(const std::vector<tsSign>& signs, size_t field, size_t place) {
    // Two states made from the same fields have their signs in the same order, so the guess then
    // spares the search.
    if (place < signs.size() && signs[place].field == field) return &signs[place];
    const auto found = std::ranges::find(signs, field, &tsSign::field);
    return found != signs.end() ? &*found : nullptr;
}

}  // namespace

void tsHostState::SetValue(std::shared_ptr<const VValue> held) {
    const auto sign = std::ranges::find(signs, own, &tsSign::field);
    if (sign != signs.end()) sign->value = HashOf(held.get());
    value = std::move(held);
}

// A state that lacks the field counts as the same, even one of nothing; in IsUnchanged it is
// HasSameRest that turns the latter down.
bool HasSameValue(const tsHostState& known, const tsHostState& present) {
    const tsSign* before = FindSign(known.signs, known.own, 0);
    const tsSign* now = FindSign(present.signs, known.own, 0);
    return !before || !now || before->value == now->value;
}

// Say fields 1, 2 and 5 are known and 2 is the own one. If just 2 has changed, the rest is the
// same; if 5 has, it is not. A field that `present` lacks is passed over.
bool HasSameRest(const tsHostState& known, const tsHostState& present) {
    size_t index = 0;
    const auto is_kept = [&](const tsSign& sign) {
        const tsSign* now = FindSign(present.signs, sign.field, index++);
        return sign.field == known.own || !now || now->value == sign.value;
    };
    return !present.IsNothing() && std::ranges::all_of(known.signs, is_kept);
}

bool IsUnchanged(const tsHostState& known, const tsHostState& present) {
    return HasSameRest(known, present) && HasSameValue(known, present);
}

tsSharedFields FieldsOfRecords(HostField own) {
    tsRecordFields fields{.own = own};
    const int16_t last = gEngine->GetMaxFieldNumber(own.table);
    bool is_any_known = false;
    for (HostField field{own.table, 1}; field.field <= last; ++field.field) {
        // A deleted field leaves its number unused, which is no refusal.
        const HostKind type = gEngine->GetFieldType(field).value_or(HostKind::kUndefined);
        is_any_known |= type != HostKind::kUndefined;
        if (!IsPlainFieldType(type)) continue;
        fields.all.push_back(field);
    }
    // There is at least the one that is shown. Records would be taken for one another.
    if (!is_any_known) {
        StUnreadData::Note();
        return nullptr;
    }
    // A picture field is not plain, so it is put in here: with alpha, picture and real as fields 1
    // to 3 and 2 as the own one, the order is 1, 3, 2.
    if (own.field > 0 && std::ranges::count(fields.all, own) == 0) fields.all.push_back(own);
    return std::make_shared<const tsRecordFields>(std::move(fields));
}

std::string BytesOf(const VValue* value) {
    if (!value) return {};
    // The leading kind keeps values of different kinds with like data apart, and an empty text
    // apart from null.
    const std::string kind(1, static_cast<char>(value->GetKind()));
    if (const auto* picture = dynamic_cast<const VImageData*>(value)) return kind + BytesOfPicture(*picture);
    if (const auto* text = dynamic_cast<const VString*>(value)) return kind + BytesOfText(*text);
    return kind + BytesOfDatum(*value);
}

size_t HashOf(const VValue* value) {
    if (value && IsOneOf(value->GetKind(), {ValueKind::kWord, ValueKind::kLong, ValueKind::kHour})) {
        // Without this, a long 3 from the record and a real 3 from a list would differ, and the
        // record would seem changed.
        const VReal number(value->GetKind() == ValueKind::kHour ? GetTimeOf(*value) : value->GetReal());
        return HashOf(&number);
    }
    return std::hash<std::string>()(BytesOf(value));
}

tsHostState StateOfRecord(int32_t position, tsSharedFields fields,
                          std::vector<std::unique_ptr<VValue>> values) {
    // One missing value voids the whole state. `fields` must not be null when the position is 1 or
    // more.
    if (position < 1 || values.size() != fields->all.size() ||
        std::ranges::any_of(values, std::logical_not())) {
        return {};
    }
    tsHostState state{.place = position, .own = static_cast<size_t>(fields->own.Packed())};
    for (size_t index = 0; index < values.size(); ++index) {
        const HostField field = fields->all[index];
        state.signs.push_back({static_cast<size_t>(field.Packed()), HashOf(values[index].get())});
        // The value is moved out after it has been hashed. When `own` has the number 0, no field
        // matches and `value` stays null.
        if (field == fields->own) state.value = std::move(values[index]);
    }
    state.fields = std::move(fields);
    return state;
}

tsHostState StateOfCurrentRecord(HostField own, const tsSharedFields& known) {
    const VAnswer<int32_t> answer = gEngine->GetSelectedRecordNumber(own.table);
    if (answer.IsRefused()) StUnreadData::Note();
    const int32_t position = answer.IsRefused() ? 0 : *answer;
    tsSharedFields fields = known ? known : FieldsOfRecords(own);
    if (position < 1 || !fields || fields->own != own) return {};
    std::vector<std::unique_ptr<VValue>> values;
    for (const HostField field : fields->all) {
        // A null is kept in the list too, so that StateOfRecord finds it and returns no state.
        values.push_back(gEngine->GetFieldValue(field));
        if (!values.back()) StUnreadData::Note();
    }
    tsHostState state = StateOfRecord(position, std::move(fields), std::move(values));
    state.list_size = gEngine->CountRecordsInSelection(own.table).Or(0);
    return state;
}
