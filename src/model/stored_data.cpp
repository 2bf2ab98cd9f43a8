/*
 * Readers turn a failed stream or an implausible number into an exception, while writers leave the
 * error in the stream for a later check.
 */
#include "model/stored_data.h"

#include "graphics/pictures/image_data.h"
#include "model/language_error.h"
#include "values/streams/stream.h"
#include "values/value.h"

void CheckData(bool sound) {
    if (!sound) throw tsLanguageError(kErrorDamagedData);
}

void CheckStream(const VStream& stream) {
    CheckData(stream.Ok());
}

int16_t ReadVersion(VStream& stream, int16_t newest) {
    const int16_t version = stream.GetWord();
    // Comes before the comparison, since a number from a failed stream means nothing.
    CheckStream(stream);
    if (version > newest) throw tsLanguageError(kErrorNewerVersion);
    return version;
}

int32_t ReadCount(VStream& stream, int32_t item_size) {
    const int32_t count = stream.GetLong();
    // Checked before the caller sees the count, so it can size its storage by it.
    CheckData(stream.Ok() && stream.Require(count, item_size));
    return count;
}

bool IsStorableKind(ValueKind kind) {
    // Relies on the order of `ValueKind`: a kind inserted before `kString` becomes storable here.
    return (kind <= ValueKind::kString && kind != ValueKind::kBigLong) || kind == ValueKind::kPicture ||
           kind == ValueKind::kLong8;
}

void WriteValue(const VValue& value, VStream& stream) {
    const VError error = IsStorableKind(value.GetKind()) ? stream.PutValue(value) : kErrorNotSupported;
    // An error while the stream is still sound means that only the value was refused, so something
    // else can be written in its place.
    if (error == kNoError || !stream.Ok()) return;
    const auto* picture = dynamic_cast<const VImageData*>(&value);
    if (picture && picture->GetSize() == VExtent()) {
        stream.PutValue(VEmpty());
    } else {
        stream.Fail(error);
    }
}

tsStreamPlaceholder::tsStreamPlaceholder(VStream& stream) : stream_(stream), position_(stream.GetPosition()) {
    stream.PutLong(0);
}

void tsStreamPlaceholder::Fill(uint32_t value) const {
    // Setting the position would clear the error.
    if (!stream_.Ok()) return;
    const uint32_t end = stream_.GetPosition();
    stream_.SetPosition(position_);
    stream_.PutLong(value);
    // Goes back to the end, so that later writes do not overwrite what follows the placeholder.
    stream_.SetPosition(end);
}
