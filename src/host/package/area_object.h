#pragma once

#include <cstdint>

#include "abi/area_event.h"

class tsSheetOwner;

namespace oldpack {

class VWindow;

/// The top bits of an area reference: what the object behind it is.
enum class AreaRole : uint32_t {
    kDesign = 0x10000000,     ///< In the host's form editor.
    kForm = 0x20000000,       ///< In a running form.
    kOffScreen = 0x30000000,  ///< Without a form.
    kOutput = 0x40000000,     ///< In a list.
    kPrinting = 0x50000000,
};

inline constexpr uint32_t kAreaSerialMask = 0x07FFFFFF;

[[nodiscard]] constexpr AreaRole RoleOfReference(uint32_t reference) {
    return static_cast<AreaRole>(reference & ~kAreaSerialMask);
}

/// What the package needs of the objects that stand for the host's areas.
///
/// Such an object registers itself with the package when it is made, writing its reference through
/// AreaParameters::reference, and unregisters itself when it is destroyed.
class IAreaObject {
public:
    virtual ~IAreaObject() = default;

    /// Answers go into the event record.
    virtual void HandleAreaEvent(AreaParameters& parameters) = 0;
    /// Closes the object before it is deleted.
    virtual void Shutdown() = 0;
    /// Shuts the object down and deletes it. One that is still at work may put both off, but is unregistered
    /// at once.
    virtual void Dispose() {
        Shutdown();
        delete this;
    }

    [[nodiscard]] virtual uint32_t GetAreaReference() const = 0;
    [[nodiscard]] virtual VWindow* GetWindow() const = 0;
    /// Whether the area has the focus. At most one area of a form has it.
    [[nodiscard]] virtual bool HasFocus() const { return false; }
    /// Whether somebody is in the midst of an entry in the area.
    [[nodiscard]] virtual bool IsTypedIn() const { return false; }
    /// The object as the owner of a sheet; null for one that holds none. Every language command asks, and a
    /// dynamic_cast is slow.
    [[nodiscard]] virtual tsSheetOwner* AsSheetArea() { return nullptr; }
    /// Asked of a form area after the host's close event, which the area may refuse.
    [[nodiscard]] virtual bool HasClosed() const { return true; }
};

}  // namespace oldpack
