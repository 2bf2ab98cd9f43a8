#pragma once

#include <cstdint>

#include "abi/four_cc.h"
#include "core/errors.h"
#include "core/memory/handle.h"

namespace oldpack {

class VStream;

/// The root of the framework's classes: an object that may know how to store itself.
///
/// Objects are not copied or compared by default; the operators here only raise a developer warning. A class
/// that can be copied writes its own copy operations and does not call these.
class VObject {
public:
    VObject() = default;
    VObject(const VObject& other);
    VObject& operator=(const VObject& other);
    virtual ~VObject() = default;

    /// Always false: see the class.
    bool operator==(const VObject& other) const;

    /// Reads or writes the object. The meaning of `format` is each class's own. Without an override, the
    /// answer is kErrorNotSupported.
    virtual VError LoadFromStream(VStream& stream, OSType format = 0);
    virtual VError SaveToStream(VStream& stream, OSType format = 0) const;

    /// `LoadFromHandle`, `LoadFromPtr` and `SaveToHandle` run LoadFromStream or SaveToStream over memory, and
    /// answer the first error.
    virtual VError LoadFromHandle(VHandle handle, OSType format = 0);
    virtual VError LoadFromPtr(const void* bytes, uint32_t size, OSType format = 0);
    /// A null `handle` receives a new one, which the caller owns even when saving fails.
    virtual VError SaveToHandle(VHandle& handle, OSType format = 0) const;

    /// The number of bytes SaveToStream would write; 0 when the class does not tell.
    [[nodiscard]] virtual uint32_t GetStreamSize(OSType format = 0) const;
};

}  // namespace oldpack
