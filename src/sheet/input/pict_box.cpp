/*
 * Shows a cell's picture and lets the clipboard commands replace it as a whole. Cut, clear and
 * paste go through `Change`, which sets the flag without which `GetValue` reports nothing to
 * store. `Idle` and `Draw` share `marks_shown_`, which has to match what is on the screen, because
 * the marks are drawn by inverting.
 */
#include "sheet/input/pict_box.h"

#include "abi/mac_layer/system.h"
#include "graphics/painter/painter_guards.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/pictures/picture.h"
#include "host/scrap/clip_scrap.h"
#include "host/system/system.h"
#include "sheet/gate/user_messages.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/tessera.h"
#include "views/input/key_switch.h"

namespace {

constexpr int32_t kMarkLength = 5;
constexpr int32_t kMarkThickness = 2;

std::unique_ptr<VPicture> PictureOf(const VValue& value) {
    // The type is tested on the original, which is what allows the static cast of its clone below.
    std::unique_ptr<VValue> copy = dynamic_cast<const VImageData*>(&value) ? value.Clone() : nullptr;
    if (!copy) return nullptr;
    return std::make_unique<VPicture>(std::unique_ptr<VImageData>(static_cast<VImageData*>(copy.release())));
}

}  // namespace

tsPictBox::tsPictBox(VView* parent, tsTessera& sheet)
    : VFrame(parent, {}), sheet_(sheet), last_blink_(VSystem::GetTicks()) {}

tsPictBox::~tsPictBox() = default;

void tsPictBox::SetValue(const VValue& value) {
    // Does not count as a change, so an entry that is only opened and closed stores nothing.
    picture_ = PictureOf(value);
}

std::unique_ptr<VValue> tsPictBox::GetValue() const {
    if (!changed_) return nullptr;
    return picture_ ? picture_->GetData()->Clone() : std::make_unique<VPictData>();
}

void tsPictBox::SetSize(int32_t width, int32_t height, RedrawMode mode) {
    // A cell of 100 by 20 gets a box of 99 by 19.
    VFrame::SetSize(width - 1, height - 1, mode);
}

void tsPictBox::Draw(VPainter& painter) {
    const StClip clip(painter, GetLocalBounds());
    painter.SetFillBackColor(LookColor::kWhite);
    painter.EraseRect(GetLocalBounds());
    if (picture_) {
        picture_->SetBoundsFrom(GetLocalBounds());
        picture_->SetDrawMode(PictureDrawMode::kStretch);
        painter.DrawPicture(*picture_);
    }
    // Comes last: the erasing above has removed the marks, and inverting them any earlier would
    // leave them under the picture.
    if (marks_shown_) InvertMarks(painter);
}

void tsPictBox::InvertMarks(VPainter& painter) const {
    // The stem leaves out the bar's thickness, 5 - 2 = 3, because pixels inverted twice would show
    // as unmarked where the two meet.
    constexpr int32_t kStemLength = kMarkLength - kMarkThickness;
    for (const bool right : {false, true}) {
        for (const bool bottom : {false, true}) {
            painter.InvertRect({right ? GetWidth() - kMarkLength : 0,
                                bottom ? GetHeight() - kMarkThickness : 0, kMarkLength, kMarkThickness});
            painter.InvertRect({right ? GetWidth() - kMarkThickness : 0,
                                bottom ? GetHeight() - kMarkLength : kMarkThickness, kMarkThickness,
                                kStemLength});
        }
    }
}

void tsPictBox::Idle(bool after_user_event) {
    const uint32_t now = VSystem::GetTicks();
    // After a user event, marks that are shown go out at once and hidden ones stay hidden.
    // Otherwise they change once the caret time has passed. The unsigned difference stays right
    // when the tick count wraps around.
    if (after_user_event ? !marks_shown_ : now - last_blink_ <= mac::GetCaretTime()) return;
    last_blink_ = now;
    marks_shown_ = !marks_shown_;
    if (const VDrawScope painter{*this}) InvertMarks(*painter);
}

KeyResult tsPictBox::KeyDown(VKeySwitch& key) {
    const auto kept = [](bool swallowed) { return swallowed ? KeyResult::kHandled : KeyResult::kNotHandled; };
    switch (key.GetKey()) {
        case key::kTab:
        case key::kReturn:
        case key::kEnter:
        // Left to the next key target, which the sheet's editor sets to the sheet, so that these
        // keys can end the entry.
        case key::kEscape: return KeyResult::kNotHandled;
        case key::kLeft:
        case key::kRight: return kept(sheet_.Editor().KeepsArrows(Axis::kHorizontal));
        case key::kUp:
        case key::kDown: return kept(sheet_.Editor().KeepsArrows(Axis::kVertical));
        case key::kBackspace:
        // Swallowed without effect; the picture is removed by the clear command.
        case key::kDelete: return KeyResult::kHandled;
        // Characters are swallowed, as a picture has no use for them, while Control combinations
        // are passed on.
        default: return kept(!key.IsControlKeyDown());
    }
}

bool tsPictBox::AcceptsScrapKind(OSType kind) {
    return kind == kPictureFlavor;
}

EditFlags tsPictBox::GetEditFlags() {
    return edit_flag::kPaste | (picture_ ? edit_flag::kCut | edit_flag::kCopy | edit_flag::kClear : 0);
}

bool tsPictBox::Notify(VObject* sender, int32_t code, VNoticeArgument argument) {
    switch (code) {
        case command_id::kUndo:
        // Taken without doing anything, so that they do not reach `VFrame`.
        case command_id::kRedo: return true;
        case command_id::kCopy: std::ignore = Copy(); return true;
        case command_id::kCut:
            // Only after a successful copy, or the picture would be lost.
            if (Copy()) Change(nullptr);
            return true;
        case command_id::kClear: Change(nullptr); return true;
        case command_id::kPaste:
            if (auto pasted = gClipScrap->GetPicture()) Change(std::make_unique<VPicture>(std::move(pasted)));
            return true;
        default: return VFrame::Notify(sender, code, argument);
    }
}

bool tsPictBox::Copy() const {
    // Without a picture, emptying the clipboard is already a success.
    if (gClipScrap->Clear() && (!picture_ || gClipScrap->PutPicture(*picture_->GetData()))) return true;
    AlertUser(sheet_, tsMessage::kClipboardIsBusy);
    return false;
}

void tsPictBox::Change(std::unique_ptr<VPicture> picture) {
    picture_ = std::move(picture);
    changed_ = true;
    Invalidate();
}
