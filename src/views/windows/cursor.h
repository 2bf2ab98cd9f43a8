#pragma once

#include <memory>

#include "abi/host_value.h"
#include "views/windows/cursor_id.h"

namespace oldpack {

/// Sets the mouse cursor through the host.
class VCursor {
public:
    /// Shows the watch.
    VCursor();
    VCursor(const VCursor&) = delete;
    VCursor& operator=(const VCursor&) = delete;
    ~VCursor();

    /// Does nothing for the current id unless forced. A missing resource gives the default cursor.
    void SetCursor(CursorID id, bool force = false);
    [[nodiscard]] CursorID GetCursorId() const { return id_; }

    /// The cursor for dragging a rectangle (1) or one of its eight handles (2 to 9).
    [[nodiscard]] static CursorID GetDirectionCursor(int32_t direction);
    /// Exchanges the two diagonal sizing cursors, for a drag that crosses the opposite edge.
    void ToggleDirectionCursor();

    void SetCursorShown(bool shown);
    void RestoreCursor();

private:
    void Apply();
    void DisposeOwnedHandle();

    CursorID id_ = cursor::kInitial;
    /// The host handle that holds a copy of the current cursor's resource.
    HostHandle owned_handle_ = nullptr;
};

/// Exists from start-up to shut-down.
extern std::unique_ptr<VCursor> gCursor;

}  // namespace oldpack
