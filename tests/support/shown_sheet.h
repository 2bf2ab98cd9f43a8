/*
 * Puts a sheet into a real test window, so that tests can enter text, reach the views of its panes
 * and paint it. The sheet is made as a sub-frame of the window's area and is kept here by
 * reference only.
 */
#pragma once

#include "support/test_sheet.h"
#include "support/test_window.h"

/// A new document in a window of its own.
class ShownSheet {
public:
    explicit ShownSheet(int32_t width = 640, int32_t height = 400)
        : window_(width, height), sheet_(window_.Area().MakeSubFrame<tsTessera>()) {
        window_.Area().SetContentView(&sheet_);
        sheet_.ResetToNewDocument();
        window_.Area().LayoutDockedViews();
    }

    tsTessera& operator*() const { return sheet_; }
    tsTessera* operator->() const { return &sheet_; }
    [[nodiscard]] const TestWindow& Window() const { return window_; }

    /// As the user would type it.
    void Enter(std::wstring_view cell, std::wstring_view text) const {
        sheet_.SetCellValue(At(cell), std::make_unique<VText>(text));
    }
    [[nodiscard]] VCellScrolledView& View(VPaneIndex pane = kFirstPane,
                                          PanePart part = PanePart::kCells) const {
        return *VCellView::GetPartView(sheet_.FindPane(pane), part);
    }
    /// Paints the whole window.
    void Paint() const {
        sheet_.Invalidate();
        TestWindow::Pump();
    }

private:
    // Must be declared before `sheet_`: members are initialized in the order of their declaration,
    // and the sheet is made from this window's area.
    TestWindow window_;
    tsTessera& sheet_;
};
