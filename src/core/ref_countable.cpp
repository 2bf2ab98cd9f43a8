#include "core/ref_countable.h"

namespace oldpack {

void IRefCountable::Release() const {
    // The count stays 1 in the destructor, which may therefore retain and release the object.
    if (ref_count_ > 1) {
        --ref_count_;
    } else {
        delete this;
    }
}

}  // namespace oldpack
