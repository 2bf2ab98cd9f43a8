#include "graphics/pictures/quicktime_data.h"

#include "values/streams/stream.h"

namespace oldpack {

VError VQTimeData::LoadFromStream(VStream& stream, OSType) {
    return ReadStoredBytes(stream) ? kErrorNotSupported : stream.GetError();
}

}  // namespace oldpack
