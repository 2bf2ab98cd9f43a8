/*
 * Reads and writes the values of database fields, as framework values or as raw bytes. Writing
 * first asks for the field's type, which decides how the value goes into the record: as a picture,
 * as a handle of bytes, as a host text or as a plain number or date. The record then goes to the
 * host through Store. Ownership differs by kind, as a host text stays with the plug-in while a
 * picture or handle passes to the host.
 */
#include "core/memory/handle_bytes.h"
#include "graphics/pictures/image_data.h"
#include "host/engine/engine.h"
#include "host/engine/host_call.h"
#include "values/blob.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

bool PutBlob(std::span<const uint8_t> bytes, ServiceRecord& record) {
    record.data_handle = NewLayerHandle(bytes).release();
    // The size field has 16 bits. A blob of 32767 bytes is given its size, while one of 40000 gets
    // kWholeHandle in its place.
    record.data_size = bytes.size() <= INT16_MAX ? static_cast<int16_t>(bytes.size()) : kWholeHandle;
    return record.data_handle != nullptr;
}

// The field's type, not the value's, picks the conversion. False means that nothing was put in the
// record for the host to store. After true for a text type, the caller owns the new host text.
bool PutSingleValue(const VValue& value, HostKind type, WideServiceRecord& record) {
    if (!value.IsComparable()) return false;
    ServiceRecord& data = record.main;
    switch (type) {
        case HostKind::kAlpha:
        case HostKind::kText: {
            const VAnswer<HostText> text = gEngine->NewHostText(TextOf(value));
            if (!text.IsRefused()) record.host_text = *text;
            return !text.IsRefused();
        }
        case HostKind::kReal: data.real = value.GetReal(); return true;
        case HostKind::kDate: data.date = value.GetDate(); return true;
        // Booleans share the integer's place in the record, as times share that of the long.
        case HostKind::kBoolean: data.integer_value = value.GetBoolean(); return true;
        case HostKind::kInteger: data.integer_value = value.GetWord(); return true;
        case HostKind::kLong: data.long_value = value.GetLong(); return true;
        case HostKind::kTime: data.long_value = value.GetHour(); return true;
        default: return false;
    }
}

/// The host takes over the record's picture or handle, even when it fails.
bool Store(WideServiceRecord& record) {
    return CallHost(Service::kSetFieldValue, record);
}

/// Uses the picture up.
std::optional<std::vector<uint8_t>> BytesOfPicture(HostPicture picture) {
    mac::OwnedHandle data = gEngine->GetPictureFieldData(picture);
    // The picture's own data is the second choice, used when the field data is there but empty.
    // Both reads need the picture, so it is disposed of only afterwards.
    if (data && mac::GetHandleSize(data.get()) == 0) data = gEngine->GetPictureData(picture);
    gEngine->DisposePicture(picture);
    if (!data) return std::nullopt;
    return CopyOfBytes(data.get());
}

}  // namespace

std::unique_ptr<VValue> VEngine::GetFieldValue(HostField field, HostVariant variant) {
    WideServiceRecord record = {.main = RecordFor(field, variant)};
    return CallHost(Service::kGetFieldValue, record) ? NewValueFromFieldAnswer(record) : nullptr;
}

std::unique_ptr<VValue> VEngine::GetFieldValueEx(HostField field, int16_t first, int16_t second,
                                                 HostVariant variant) {
    WideServiceRecord record = {.main = RecordFor(field, variant)};
    record.main.param1 = first;
    record.main.param2 = second;
    return CallHost(Service::kGetFieldValueEx, record) ? NewValueFromFieldAnswer(record) : nullptr;
}

bool VEngine::SetFieldValue(const VValue& value, HostField field, HostVariant variant) {
    const std::optional<HostKind> type = GetFieldType(field, variant);
    WideServiceRecord record = {.main = RecordFor(field, variant)};
    if (type == HostKind::kPictureField) {
        const VAnswer<HostPicture> picture = PictureToHostPicture(dynamic_cast<const VImageData*>(&value));
        // Nothing has been handed to the host yet, so there is nothing to store or free.
        if (picture.IsRefused()) return false;
        record.picture = *picture;
        return Store(record);
    }
    if (type == HostKind::kBlob) {
        const auto* blob = dynamic_cast<const VBlob*>(&value);
        // A value that is not a blob is refused before a handle is made.
        return blob && PutBlob(blob->GetData(), record.main) && Store(record);
    }
    // A field without a type matches neither kind above and ends here.
    if (!type || !PutSingleValue(value, *type, record)) return false;

    // Kept aside because the host gets the record and may change it, while this text must still be
    // disposed of.
    const HostText text = record.host_text;
    const bool stored = Store(record);
    if (type == HostKind::kAlpha || type == HostKind::kText) DisposeHostText(text);
    return stored;
}

std::optional<std::vector<uint8_t>> VEngine::GetFieldData(HostField field, HostVariant variant) {
    const std::optional<HostKind> type = GetFieldType(field, variant);
    // Other types have no raw bytes to give, and neither does a field whose type is unknown.
    if (type != HostKind::kPictureField && type != HostKind::kBlob) return std::nullopt;
    WideServiceRecord record = {.main = RecordFor(field, variant)};
    if (!CallHost(Service::kGetFieldValue, record)) return std::nullopt;

    if (type == HostKind::kPictureField) return BytesOfPicture(record.picture);
    // An empty blob gives an empty vector, which callers can tell from the nullopt of a failure.
    if (SizeOfData(record.main) == 0) return std::vector<uint8_t>();
    return CopyOfBytes(record.main.data_handle);
}

bool VEngine::SetFieldData(std::span<const uint8_t> bytes, HostField field, HostVariant variant) {
    const std::optional<HostKind> type = GetFieldType(field, variant);
    WideServiceRecord record = {.main = RecordFor(field, variant)};
    if (type == HostKind::kBlob) return PutBlob(bytes, record.main) && Store(record);
    if (type != HostKind::kPictureField) return false;

    // The bytes go into a new picture, which belongs to this method until Store is called. If they
    // cannot be set, the picture has to be disposed of here.
    record.picture = NewPicture();
    if (!record.picture) return false;
    if (SetPictureFieldData(record.picture, bytes)) return Store(record);
    DisposePicture(record.picture);
    return false;
}

}  // namespace oldpack
