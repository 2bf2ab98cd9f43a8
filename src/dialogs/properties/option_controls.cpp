/*
 * Shows an option's value in the form's visible controls; nothing here reads them back.
 * `ShowOptionInControls` picks the manner by option: radio buttons, a pop-up, the state of
 * dependent fields, or check boxes for single bits. The box names are built from a stem and a
 * running number, so the order of the bit tables has to match the numbering on the form.
 */
#include "dialogs/properties/option_controls.h"

#include <span>

#include "forms/dialog/host_form.h"
#include "sheet/settings.h"

namespace {

using enum tsDisplayOption;

/// The values of the radio buttons, in their order.
constexpr int32_t kSelectionModes[] = {0, 7, 8, 9, 4, 5, 6, 1, 2, 3};

// The bits of check boxes, in their order.
constexpr int32_t kSelectionBits[] = {
    drag_source::kCell,   drag_source::kBlock,           drag_source::kSeveralBlocks,
    drag_source::kColumn, drag_source::kAdjacentColumns, drag_source::kSeparateColumns,
    drag_source::kRow,    drag_source::kAdjacentRows,    drag_source::kSeparateRows};
// Shared by three runs of boxes that differ in their first number. The fourth bit, for example,
// belongs to "cbTrigger24", "cbTrigger4" and "cbTrigger14".
constexpr int32_t kClickBits[] = {click_kind::kPlain,       click_kind::kDouble,
                                  click_kind::kWithAlt,     click_kind::kWithAlt << 1,
                                  click_kind::kWithShift,   click_kind::kWithShift << 1,
                                  click_kind::kWithControl, click_kind::kWithControl << 1};
constexpr int32_t kMovingKeyBits[] = {allowed_action::kArrows, allowed_action::kReturn, allowed_action::kTab};
constexpr int32_t kEditingKeyBits[] = {edit_start::kTyping, edit_start::kEnter, edit_start::kArrival};

/// Check boxes whose names end in consecutive numbers, a bit each.
struct BoxRun {
    tsDisplayOption option;
    /// The box that is on while no bit of the option is.
    const char* none;
    const char* stem;
    // The number of the box for the first bit; the others follow without gaps.
    int32_t first_number;
    std::span<const int32_t> bits;
};

// An option may have two runs when its boxes are not numbered in one sequence. Both then name the
// same box for "none".
constexpr BoxRun kBoxRuns[] = {
    {kDragSources, "cbDragMode0", "cbDragMode", 1, kSelectionBits},
    {kHostAreaOptions, "cbDropMode0", "cbDropMode", 1, kSelectionBits},
    {kAllowedActions, "cbTriggerSel", "cbTrigger", 21, kClickBits},
    {kAllowedActions, "cbTriggerSel", "cbTrigger", 41, kMovingKeyBits},
    {kEditStartActions, "cbTriggerSaisie", "cbTrigger", 1, kClickBits},
    {kEditStartActions, "cbTriggerSaisie", "cbTrigger", 31, kEditingKeyBits},
    {kDragStartActions, "cbTriggerGD", "cbTrigger", 11, kClickBits},
};

void ShowBits(VHostForm& form, const BoxRun& run, int32_t value) {
    // Tests the whole value, not just the bits of this run, so two runs of one option agree on the
    // box.
    form.SetObjectValue(run.none, value == 0);
    int32_t number = run.first_number;
    for (const int32_t bit : run.bits)
        form.SetObjectValue(run.stem + std::to_string(number++), (value & bit) != 0);
}

void ShowSelectionMode(VHostForm& form, int32_t mode) {
    // The index is the button's number and the table gives its mode, so mode 7 turns on
    // "rbSelectMode1". A mode that is not in the table turns all the buttons off.
    for (size_t button = 0; button < std::size(kSelectionModes); ++button) {
        form.SetObjectValue("rbSelectMode" + std::to_string(button), mode == kSelectionModes[button]);
    }
}

void ShowInPopUp(VHostForm& form, tsDisplayOption option, int32_t value) {
    // The last two ways to break a line share an item.
    const bool shares_item = option == kReturnKeyMode && tsReturnMode{value} == tsReturnMode::kWithShift;
    // Values count from 0 and items from 1, so 0 selects item 1. The mode that shares an item is
    // not raised, which puts it on the item of the value just below. `INT32_MAX` is left alone
    // because adding 1 would overflow.
    const int32_t item = shares_item || value == INT32_MAX ? value : value + 1;
    form.SetObjectValue("_tsPop" + std::to_string(static_cast<int32_t>(option)), item);
}

}  // namespace

std::string ValueObjectOf(tsDisplayOption option) {
    return "cb" + std::to_string(static_cast<int32_t>(option));
}

void ShowOptionInControls(VHostForm& form, tsDisplayOption option, int32_t value) {
    switch (option) {
        case kSelectionMode: return ShowSelectionMode(form, value);
        case kDropMode:
        case kArrowKeyMode:
        case kEnterAction:
        case kReturnKeyMode: return ShowInPopUp(form, option, value);
        // The width can be typed only while the row headers are shown; its value is kept
        // meanwhile.
        case kRowHeadersShown: return form.SetObjectEnterable(ValueObjectOf(kRowHeaderWidth), value != 0);
        case kColumnHeadersShown:
            return form.SetObjectEnterable(ValueObjectOf(kColumnHeaderHeight), value != 0);
        case kSelectionShown:
            form.SetObjectEnabled(ValueObjectOf(kCurrentCellShown), value != 0);
            return form.SetObjectEnabled(ValueObjectOf(kSelectionShownWhileInactive), value != 0);
        default:
            // The loop goes on after a match, since `kAllowedActions` and `kEditStartActions` have
            // two runs each. An option without a run changes nothing here.
            for (const BoxRun& run : kBoxRuns) {
                if (run.option == option) ShowBits(form, run, value);
            }
    }
}
