#pragma once

#include <memory>

#include "abi/win32.h"

#include <unknwn.h>

namespace oldpack {

struct ComReleaser {
    void operator()(IUnknown* object) const { object->Release(); }
};

/// Owns one reference to a COM object.
template <typename Interface>
using ComPtr = std::unique_ptr<Interface, ComReleaser>;

/// The interface `id` of the object, or null when it lacks that.
template <typename Interface>
ComPtr<Interface> QueryComInterface(IUnknown& object, const IID& id) {
    void* face = nullptr;
    return ComPtr<Interface>(SUCCEEDED(object.QueryInterface(id, &face)) ? static_cast<Interface*>(face)
                                                                         : nullptr);
}

}  // namespace oldpack
