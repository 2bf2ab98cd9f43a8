/*
 * Sets up a window with a sheet and gives the tests short calls for keys, cell contents and
 * selections. Keys are dispatched by direct calls, so a test can check their effect at once, while
 * Put writes a cell without any typing.
 */
#pragma once

#include <gtest/gtest.h>

#include "sheet/events/host_hooks.h"
#include "sheet/input/edit_box.h"
#include "sheet/input/input_editor.h"
#include "sheet/input/sheet_editor.h"
#include "support/test_area.h"
#include "support/test_sheet.h"
#include "views/grid/cell_scrolled_view.h"
#include "views/input/key_switch.h"

/// A sheet in a form, whose keys go straight to the frame that has the focus.
class InputTest : public testing::Test {
protected:
    static constexpr KeyModifiers kControl{.control = true};
    static constexpr KeyModifiers kShift{.shift = true};

    InputTest() { sheet_.Settings().ask_to_save = 0; }

    // The focus is looked up anew for each key, so a key can reach an editor that the key before
    // it opened.
    KeyResult Send(VKeySwitch key) { return sheet_.GetFocusFrame()->DispatchKeyDown(key); }
    KeyResult Press(KeyCode key, KeyModifiers held = {}) { return Send({0, key, held}); }
    void Type(std::wstring_view text) {
        for (const wchar_t character : text) Send({character, key::kNone});
    }

    void Put(std::wstring_view cell, std::wstring_view text) {
        sheet_.SetCellValue(At(cell), std::make_unique<VText>(text));
    }
    // The top left cell of the range becomes the current one, without a redraw.
    void Select(std::wstring_view range) {
        sheet_.SetSelection(Block(range), SelectionChange::kReplace, {Block(range).left, Block(range).top},
                            RedrawMode::kNone);
    }

    std::wstring Shown(std::wstring_view cell) { return sheet_.GetCellText(At(cell)).ToWide(); }
    tsEditBox& Box() { return *editor_.GetEditBox(); }
    tsInputEditor& Entry() { return *editor_.GetEntryEditor(); }
    VCellScrolledView& Part(PanePart part = PanePart::kCells) {
        return *VCellView::GetPartView(sheet_.GetCurrentPane(), part);
    }

    // The order of these three matters, since each reference is initialized from the member above
    // it.
    SheetWindow window_;
    tsTessera& sheet_ = window_.Sheet();
    tsSheetEditor& editor_ = sheet_.Editor();
};
