#include "model/stored_data.h"

#include "model/language_error.h"
#include "values/streams/stream.h"

void CheckData(bool sound) {
    if (!sound) throw tsLanguageError(kErrorDamagedData);
}

void CheckStream(const VStream& stream) {
    CheckData(stream.Ok());
}

int16_t ReadVersion(VStream& stream, int16_t newest) {
    const int16_t version = stream.GetWord();
    CheckStream(stream);
    if (version > newest) throw tsLanguageError(kErrorNewerVersion);
    return version;
}

int32_t ReadCount(VStream& stream, int32_t item_size) {
    const int32_t count = stream.GetLong();
    CheckData(stream.Ok() && stream.Require(count, item_size));
    return count;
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
    stream_.SetPosition(end);
}
