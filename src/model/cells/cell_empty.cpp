/*
 * Saves an empty cell as a kind code and a version; the reading constructor starts after that
 * code.
 */
#include "model/cells/cell_empty.h"

#include "model/stored_data.h"
#include "values/streams/stream.h"

namespace {
constexpr int16_t kVersion = 1;
}

tsCellEmpty::tsCellEmpty(VStream& stream) {
    ReadVersion(stream, kVersion);
}

void tsCellEmpty::WriteToStream(VStream& stream) const {
    stream.PutLong(kEmptyCellCode);
    stream.PutWord(kVersion);
}
