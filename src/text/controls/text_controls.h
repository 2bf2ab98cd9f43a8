#pragma once

namespace oldpack {

/// Lets bars make edit boxes and drop-downs.
void StartTextControls();

}  // namespace oldpack
