#pragma once

#include <cstdint>

#include "core/object.h"

namespace oldpack {

/// Hears how a long operation advances.
class VProgressCallBack : public VObject {
public:
    /// `amount` is what has been done since the last call. True asks the operation to stop.
    virtual bool Progress(uint32_t amount) = 0;
};

}  // namespace oldpack
