#pragma once

#include <memory>

#include "views/controls/control.h"
#include "views/toolkit_resources.h"

namespace oldpack {

/// Reads a control's resource, after the 20 bytes with which all of them begin.
class VControlResource : public VResourceReader {
public:
    /// Only for a source that `NamesResource`. A resource shorter than `size` is not `Ok`.
    VControlResource(const VControlSource& source, OSType type, size_t size);

    /// The source's command, or else the resource's.
    [[nodiscard]] CommandID GetCommandID() const { return command_; }
    [[nodiscard]] CommandID GetStoredCommandID() const { return stored_command_; }
    /// The control's rectangle in its parent's coordinates.
    [[nodiscard]] const VRect& GetBounds() const { return bounds_; }

private:
    CommandID stored_command_;
    CommandID command_;
    VRect bounds_;
};

inline constexpr VRect kBoundsWithoutResource(0, 0, 60, 20);

/// Binds a new control to its command and answers the rest of its resource. Null when the source names no
/// resource, and when that is missing or shorter than `size`: the control then gets `fallback_bounds`.
[[nodiscard]] std::unique_ptr<VControlResource> BindToSource(VControl& control, const VControlSource& source,
                                                             OSType type, size_t size,
                                                             const VRect& fallback_bounds);

}  // namespace oldpack
