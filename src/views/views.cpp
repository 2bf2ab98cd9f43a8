#include "views/views.h"

#include "views/menus/menu_lines.h"
#include "views/menus/menu_marks.h"
#include "views/windows/cursor.h"
#include "views/windows/tip.h"

namespace oldpack {

void StartViews() {
    gCursor = std::make_unique<VCursor>();
    gTip = std::make_unique<VTip>();
}

void StopViews() {
    ReleaseMenuMarks();
    WinMenuLine::RemoveAll();
    gTip.reset();
    gCursor.reset();
}

}  // namespace oldpack
