#pragma once

#include "views/scrolling/scrolled_view.h"

namespace oldpack {

/// The pop-up content of a drop-down of icons. It draws nothing of its own.
class VIconDropDownList : public VScrolledView {
public:
    using VScrolledView::VScrolledView;
};

}  // namespace oldpack
