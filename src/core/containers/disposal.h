#pragma once

namespace oldpack {

/// What becomes of an element that is removed from a list.
enum class Disposal {
    kDispose,  ///< The list disposes of it; a list that owns objects deletes it.
    kKeep,     ///< Only takes the element out.
};

}  // namespace oldpack
