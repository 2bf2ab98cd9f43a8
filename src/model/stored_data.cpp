#include "model/stored_data.h"

#include "host/language_error.h"
#include "values/streams/stream.h"

void CheckStream(const VStream& stream) {
    if (!stream.Ok()) throw tsLanguageError(kErrorDamagedData);
}

int16_t ReadVersion(VStream& stream, int16_t newest) {
    const int16_t version = stream.GetWord();
    CheckStream(stream);
    if (version > newest) throw tsLanguageError(kErrorNewerVersion);
    return version;
}

int32_t ReadCount(VStream& stream, int32_t item_size) {
    const int32_t count = stream.GetLong();
    if (!stream.Ok() || !stream.Require(count, item_size)) throw tsLanguageError(kErrorDamagedData);
    return count;
}
