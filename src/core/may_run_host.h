#pragma once

/// Marks the host's services during which a method of its program may run, which may change or close the
/// sheet, and what leads there from `sheet/links`, the sheet, its editor and its area. Elsewhere, no mark
/// proves nothing. An override has the mark of its base.
#define MAY_RUN_HOST
