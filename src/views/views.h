#pragma once

namespace oldpack {

/// Makes the toolkit's process-wide objects: the cursor, the tip and the state of the menus. The host
/// engine, the system services and graphics must be running.
void StartViews();

/// Deletes them, after the last frame and menu is gone and before graphics stop.
void StopViews();

}  // namespace oldpack
