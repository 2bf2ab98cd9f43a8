/*
 * Handles keys, mouse, focus and edit commands for the text of a cell. A key goes to the sheet
 * first and comes back through `Type`, which refuses what is not for the text. The base class
 * edits, while the code here decides how the caret and the selection move, with a record of which
 * end Shift moves. Subclasses hear of the result through `TextChanged`.
 */
#include "sheet/input/cell_text_edit.h"

#include "graphics/painter/port_setter.h"
#include "host/engine/current_native_event.h"
#include "host/scrap/clip_scrap.h"
#include "host/system/system.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"
#include "values/strings/whole_characters.h"
#include "views/input/key_switch.h"

namespace {

/// Alt with a letter, for which Windows types nothing. AltGr may come with the same modifier, and does type.
bool IsMenuKey(const VKeySwitch& key) {
    if (!key.IsAltKeyDown()) return false;
    const StCurrentNativeEvent native;
    // A native event without a character message means that the key types nothing. Without a
    // native event, the key does not count as a menu key.
    return native.Get() && native.Get()->GetCharMessage().message == WM_NULL;
}

}  // namespace

bool TypesCharacter(const VKeySwitch& key) {
    // The delete character lies above the space, so the first comparison lets it through and it
    // needs a test of its own.
    return key.GetCharacter() >= L' ' && key.GetCharacter() != char_code::kDelete && !IsMenuKey(key);
}

tsFrameTextEdit::tsFrameTextEdit(VView* parent, tsTessera& sheet, TextOptions options)
    : VFrameTextEdit(parent, options, VRect{}), sheet_(sheet) {
    SetCursor(cursor::kText);
}

void tsFrameTextEdit::ReplaceText(const VStringView& text, TextScope scope) {
    SetText(text, scope);
    SetModified(true);
}

// ---- The mouse and the focus

bool tsFrameTextEdit::MouseDown(VClic& click) {
    const VWeakRef<VFrame> self(this);
    // Taking the focus can run other code that destroys this editor, so `self` is tested before
    // the base class gets the click.
    if (IsVisible() && RequestFocus() && self) VFrameTextEdit::MouseDown(click);
    return true;
}

void tsFrameTextEdit::GainFocus() {
    if (!IsVisible()) return;
    VFrameTextEdit::GainFocus();
    Activate(true);
}

void tsFrameTextEdit::LoseFocus(VFrame* next) {
    // A hidden editor ignores `GainFocus`, so the loss is passed on only if the focus is really
    // here.
    if (HasFocus()) VFrameTextEdit::LoseFocus(next);
}

// ---- Keys

void tsFrameTextEdit::MarkModified() {
    SetModified(true);
    TextChanged();
}

KeyResult tsFrameTextEdit::KeyDown(VKeySwitch& key) {
    return sheet_.KeyDown(key);
}

bool tsFrameTextEdit::Type(VKeySwitch& key) {
    if (!IsVisible() || !HasFocus() || !TakesKey(key)) return false;
    const StPortSetter port(GetPort());
    HandleKey(key);
    // Called for each key that was taken, even if it only caused a beep or left the caret where it
    // was.
    TextChanged();
    return true;
}

bool tsFrameTextEdit::TakesKey(const VKeySwitch& key) const {
    switch (key.GetKey()) {
        case key::kReturn: return sheet_.Editor().BreaksLine(key);
        case key::kHome:
        case key::kEnd:
        case key::kLeft:
        case key::kRight:
        case key::kUp:
        case key::kDown:
        case key::kBackspace:
        case key::kDelete: return !key.IsControlKeyDown();
        default: return !key.IsControlKeyDown() && TypesCharacter(key);
    }
}

void tsFrameTextEdit::HandleKey(VKeySwitch& key) {
    switch (key.GetKey()) {
        case key::kLeft: return MoveByCharacter(Direction::kBackward, key.IsShiftKeyDown());
        case key::kRight: return MoveByCharacter(Direction::kForward, key.IsShiftKeyDown());
        case key::kHome:
        case key::kUp: return MoveByLine(Direction::kBackward, key);
        case key::kEnd:
        case key::kDown: return MoveByLine(Direction::kForward, key);
        case key::kReturn:
        case key::kBackspace:
        case key::kDelete: {
            // Built from the key alone, so that modifiers held down with it do not reach the base
            // class.
            VKeySwitch plain(0, key.GetKey());
            VFrameTextEdit::KeyDown(plain);
            return;
        }
        default:
            // What is selected gets replaced and does not count. With 32000 characters and one of
            // them selected, 31999 remain and the key types; with none selected, it beeps.
            if (GetCharCount() - GetSelection().Length() < kLongestText) {
                VFrameTextEdit::KeyDown(key);
            } else {
                VSystem::Beep();
            }
    }
}

int32_t tsFrameTextEdit::StepFrom(int32_t position, Direction direction) const {
    const int32_t step = direction == Direction::kForward ? 1 : -1;
    position = std::clamp(position + step, 0, GetCharCount());
    // Never stops within a character of two units. If one takes up 4 to 6, a step forward from 4
    // reaches 5, which is inside, and goes on to 6; a step back from 6 ends at 4.
    return IsInsideCharacter(GetText(), position) ? position + step : position;
}

void tsFrameTextEdit::MoveByCharacter(Direction direction, bool extend) {
    auto [start, end] = GetSelection();
    if (extend) {
        // An empty selection lets the direction choose the moving end; otherwise the same end goes
        // on moving. If the start of 3 to 5 moves, left gives 2 to 5 and right gives 4 to 5.
        start_moves_ = start == end ? direction == Direction::kBackward : DoesStartMove();
        int32_t& moving = start_moves_ ? start : end;
        moving = StepFrom(moving, direction);
        return Extend({start, end});
    }
    start_moves_ = false;
    if (direction == Direction::kBackward && start == 0) return;
    const int32_t caret = StepFrom(direction == Direction::kBackward ? start : end, direction);
    SetSelection(caret, caret);
}

void tsFrameTextEdit::MoveByLine(Direction direction, VKeySwitch& key) {
    if (key.IsShiftKeyDown()) return ExtendByLine(direction);
    start_moves_ = false;
    const int32_t limit = direction == Direction::kBackward ? 0 : GetCharCount();
    // Equal heights mean that the caret is already in the first or last line, where the base class
    // has no line to go to. The caret then jumps to the very start or end of the text.
    if (GetCharPosition(GetSelection().end).y == GetCharPosition(limit).y) {
        SetSelection(limit, limit);
    } else {
        VFrameTextEdit::KeyDown(key);
    }
}

// The mouse and Select All leave selections of their own.
bool tsFrameTextEdit::DoesStartMove() const {
    // `start_moves_` holds only for the selection that `Extend` made last. If the current one
    // differs, something else has made it and the base class knows its active end.
    return GetSelection() == extended_ ? start_moves_ : IsSelectionStartActive();
}

void tsFrameTextEdit::Extend(TextRange selection) {
    extended_ = selection;
    SetSelection(selection.start, selection.end);
}

void tsFrameTextEdit::ExtendByLine(Direction direction) {
    const TextRange selection = GetSelection();
    // Must be asked before the selection collapses below, as it compares the current selection
    // with the last extended one.
    start_moves_ = DoesStartMove();
    const int32_t fixed = start_moves_ ? selection.end : selection.start;
    const int32_t moving = start_moves_ ? selection.start : selection.end;

    // With only the moving end left as a caret, the arrow starts from there. The arrow carries no
    // Shift, or `MoveByLine` would call this method again without end.
    SetSelection(moving, moving);
    VKeySwitch arrow(0, direction == Direction::kBackward ? key::kUp : key::kDown);
    MoveByLine(direction, arrow);
    const int32_t reached = GetSelection().end;
    // The moving end may have crossed the fixed one. If the end of 3 to 8 moves up to 1, the
    // selection becomes 1 to 3 and its start moves from then on. This is set after `MoveByLine`,
    // which resets it.
    start_moves_ = reached < fixed;
    Extend({std::min(fixed, reached), std::max(fixed, reached)});
}

// ---- The edit commands

bool tsFrameTextEdit::AcceptsScrapKind(OSType kind) {
    return kind == kTextFlavor;
}

EditFlags tsFrameTextEdit::GetEditFlags() {
    const int32_t length = GetCharCount();
    if (length == 0) return edit_flag::kPaste;
    const TextRange selection = GetSelection();
    return edit_flag::kPaste | edit_flag::kClear | (selection.Length() < length ? edit_flag::kSelectAll : 0) |
           (selection.IsEmpty() ? 0 : edit_flag::kCut | edit_flag::kCopy);
}

bool tsFrameTextEdit::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    if (!command_id::IsEditCommand(code)) return VFrameTextEdit::Notify(sender, code, argument);
    DoEditCommand(code);
    // Edit commands count as handled even if they do nothing here, so the base class does not see
    // them.
    return true;
}

// Copied cells end with one, which would make a text of a number.
void tsFrameTextEdit::PasteWithoutLastLineEnd() {
    const int32_t start = GetSelection().start;
    const VWeakRef<VFrame> self(this);
    Paste();
    if (!self) return;
    const int32_t end = GetSelection().end;
    // Pasting "12" with a line end at position 0 puts the caret at 3. The unit from 2 to 3 is the
    // line end, which is selected and cleared, leaving "12". If the caret has not advanced, there
    // is nothing to strip.
    if (end <= start || GetText({end - 1, end}) != L"\r") return;
    SetSelection(end - 1, end);
    Clear();
}

void tsFrameTextEdit::DoEditCommand(CommandID command) {
    const VWeakRef<VFrame> self(this);
    switch (command) {
        case command_id::kCopy: return Copy();
        case command_id::kSelectAll: SelectAll(); return TextChanged();
        case command_id::kCut: Cut(); break;
        case command_id::kClear: Clear(); break;
        case command_id::kPaste:
            // A refused answer from the clipboard counts as no text.
            if (!gClipScrap->HasFlavor(kTextFlavor).Or(false)) return;
            PasteWithoutLastLineEnd();
            break;
        default: return;
    }
    // The commands that end with `break` change the text, and the editor may be gone after them.
    // Copying returns earlier, as it changes neither text nor selection.
    if (self) TextChanged();
}
