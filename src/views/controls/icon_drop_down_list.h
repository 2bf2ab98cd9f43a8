#pragma once

#include "views/scrolling/scrolled_view.h"

namespace oldpack {

/// The pop-up content of a drop-down of icons. It draws nothing of its own. It is there for controls to
/// derive theirs from, though none does so yet.
class VIconDropDownList : public VScrolledView {
public:
    using VScrolledView::VScrolledView;
};

}  // namespace oldpack
