#pragma once

#include <cstddef>

namespace oldpack {

/// How far a conversion between character sets came.
struct Conversion {
    size_t consumed = 0;    ///< Units of the source.
    size_t produced = 0;    ///< Units of the target.
    bool succeeded = true;  ///< False when the target ran out of room or the source is malformed.
};

}  // namespace oldpack
