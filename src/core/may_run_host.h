#pragma once

/// Marks a function during which the host may run a method of its program. Such a method may change or close
/// the sheet. All services of the host that do so have the mark, and whatever calls them in `sheet/links`,
/// the sheet, its editor and its area. Anywhere else, a function without the mark may do so too. An override
/// has the mark of its base.
#define MAY_RUN_HOST
