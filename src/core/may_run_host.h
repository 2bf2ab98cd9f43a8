#pragma once

/// Marks the host's services during which a method of its program may run, which may change or close the
/// sheet, and what leads there from `sheet/links`. An override has the mark of its base.
#define MAY_RUN_HOST
