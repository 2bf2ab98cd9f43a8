#pragma once

#include <gtest/gtest.h>

#include <string>
#include <string_view>

#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

/// "B3" as a position, and "B3:D4" or "B3" as a range.
[[nodiscard]] tsCellPosition At(std::wstring_view name);
[[nodiscard]] tsRange Block(std::wstring_view name);

/// In place of the sheet's document.
void StartNewDocument(tsTessera& sheet);

/// A new document of 800 by 600 pixels that belongs to no area and no window.
class TestSheet {
public:
    TestSheet();

    tsTessera& operator*() const { return *sheet_; }
    tsTessera* operator->() const { return sheet_.get(); }

    /// As the user would type it.
    void Enter(std::wstring_view cell, std::wstring_view text) const;
    /// What the cell shows, and what it offers for editing.
    [[nodiscard]] std::wstring Shown(std::wstring_view cell) const;
    [[nodiscard]] std::wstring Typed(std::wstring_view cell) const;
    void Select(std::wstring_view range) const { Select(Block(range)); }
    void Select(const tsRange& range) const;

private:
    VOwnedFrame<tsTessera> sheet_;
};

namespace oldpack {

void PrintTo(VCellPosition cell, std::ostream* out);
void PrintTo(const VCellRange& range, std::ostream* out);

}  // namespace oldpack
