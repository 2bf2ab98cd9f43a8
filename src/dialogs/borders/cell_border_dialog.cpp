/*
 * Lets border lines be edited on a copy, while the given ones are kept for restoring. The chooser
 * and the preview are created on request and held by weak references, which is why each use tests
 * them first. An event changes the copy or the chooser's colour, and then the preview is given the
 * whole copy. A line is read from the chooser when a box or preset is used, so a later change of
 * colour or style leaves lines that are already set alone.
 */
#include "dialogs/borders/cell_border_dialog.h"

#include "dialogs/borders/border_chooser.h"
#include "dialogs/borders/border_viewer.h"
#include "dialogs/popup_choices.h"
#include "files/resources/resource_file.h"
#include "forms/area/plug_in.h"
#include "views/scrolling/view_scroller.h"

namespace {

struct LineBox {
    std::string_view name;
    tsBorderSide side;
};

constexpr LineBox kLineBoxes[] = {
    {"chkTop", kBorderTop},   {"chkHInner", kBorderInnerHorizontal}, {"chkBottom", kBorderBottom},
    {"chkLeft", kBorderLeft}, {"chkVInner", kBorderInnerVertical},   {"chkRight", kBorderRight},
};

struct Preset {
    std::string_view button;
    uint8_t drawn_sides;
    uint8_t erased_sides = 0;
};

// A side in neither mask keeps its line: "bBorder" leaves the inner lines as they are, while
// "bBottom" erases every side but its own.
constexpr Preset kPresets[] = {
    {"bNone", 0, kBorderAllSides},
    {"bBottom", kBorderBottom, kBorderAllSides & ~kBorderBottom},
    {"bBorder", kBorderLeft | kBorderTop | kBorderRight | kBorderBottom},
    {"bAll", kBorderInnerVertical | kBorderInnerHorizontal},
    {"bColumn", kBorderInnerVertical},
    {"bRow", kBorderInnerHorizontal},
};

}  // namespace

tsCellBorderDialog::tsCellBorderDialog(const tsBorders& borders, PerAxis<bool> spans)
    : VDialOrbis(nullptr, "TSCellBorder"), given_(borders), edited_(borders), spans_(spans) {}

bool tsCellBorderDialog::PrepareDialog() {
    AttachArea("vChooser");
    AttachArea("vPreview");
    SetArrayFromResource("arColors", kStringListResource, kColorChoiceList);
    return true;
}

std::unique_ptr<VPlugIn> tsCellBorderDialog::CreateAreaObject(const VObjectName& name,
                                                              AreaParameters& parameters) {
    if (name != "vChooser" && name != "vPreview") return nullptr;
    auto area =
        std::make_unique<VPlugIn>(this, std::wstring(name.View().begin(), name.View().end()), parameters);
    if (name == "vChooser") {
        auto& scroller = area->MakeSubFrame<VViewScroller>(VScrollerOptions());
        area->SetContentView(&scroller);
        chooser_ = &scroller.MakeSubFrame<tsBorderChooser>();
        scroller.SetScrolledView(chooser_, Relayout::kYes);
        area->SetFocusable(true);
        chooser_->MakeDefaultFocus();
    } else {
        viewer_ = &area->MakeSubFrame<tsBorderViewer>(spans_);
        area->SetContentView(viewer_);
    }
    return area;
}

bool tsCellBorderDialog::InitDialog() {
    // "bRestore" comes through here too, so the copy has to start over from the given lines.
    edited_ = given_;
    for (const LineBox& box : kLineBoxes) SetObjectEnabled(box.name, HasSides(box.side));
    // Only the drawn sides count. "bNone" draws nothing and is always enabled, while "bAll" needs
    // both several columns and several rows.
    for (const Preset& preset : kPresets) SetObjectEnabled(preset.button, HasSides(preset.drawn_sides));
    SetObjectValue("arColors", 1);
    if (chooser_) chooser_->Reset();
    if (viewer_) viewer_->SetBorders(edited_);
    return true;
}

void tsCellBorderDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name == "bRestore") InitDialog();
    if (name == "arColors" && chooser_) {
        uint32_t color = chooser_->GetLineColor();
        // The current colour goes in as the starting value, and the chooser is touched only when
        // the call reports a choice.
        const bool chosen = ColorFromPopupChoice(static_cast<int16_t>(GetObjectValue("arColors")), color);
        if (chosen && chooser_) chooser_->SetLineColor(color);
    }
    for (const Preset& preset : kPresets) {
        if (name == preset.button) ApplyPreset(preset.drawn_sides, preset.erased_sides);
    }
    for (const auto& [box, side] : kLineBoxes) {
        // Clearing a box brings back the line that was given at the start, which need not be an
        // empty one.
        if (name == box) edited_[side] = GetObjectValue(box) == 1 ? CurrentLineFor(side) : given_[side];
    }
    if (viewer_) viewer_->SetBorders(edited_);
}

void tsCellBorderDialog::ApplyPreset(uint8_t drawn_sides, uint8_t erased_sides) {
    for (const auto& [box, side] : kLineBoxes) {
        const bool drawn = (drawn_sides & side) != 0;
        if (drawn) edited_[side] = CurrentLineFor(side);
        // Erasing comes after drawing and would win for a side in both masks. Sides that the
        // selection lacks change in the copy as well, though their boxes are left alone.
        if ((erased_sides & side) != 0) edited_[side] = {kBorderNone, 0, 0, 0};
        if (HasSides(side)) SetObjectValue(box, drawn);
    }
}

bool tsCellBorderDialog::HasSides(uint8_t sides) const {
    // An inner vertical line needs several columns and an inner horizontal one several rows. A
    // mask without inner sides always passes.
    return ((sides & kBorderInnerVertical) == 0 || spans_[Axis::kColumns]) &&
           ((sides & kBorderInnerHorizontal) == 0 || spans_[Axis::kRows]);
}

tsBorderLine tsCellBorderDialog::CurrentLineFor(tsBorderSide side) const {
    tsBorderLine line = chooser_ ? chooser_->GetLine() : tsBorderLine();
    // The chooser offers a style in one orientation, so the right and bottom sides take it
    // mirrored.
    if (side == kBorderRight || side == kBorderBottom) MirrorBorderStyle(line);
    return line;
}
