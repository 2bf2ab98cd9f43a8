/*
 * Edits one floating picture through working values in unzoomed pixels. Events change position_
 * and size_, and ShowPlacement writes them back to the boxes as pixels or per cent. Nothing
 * reaches the picture before ApplyDialog, which hands the settings and any new source to
 * ChangePictures in one call. given_rect_ keeps the placement from the opening, to tell what the
 * user has changed. The picture may vanish meanwhile, so picture_ is tested before it is used.
 */
#include "dialogs/pictures/picture_dialog.h"

#include <algorithm>
#include <cmath>

#include "dialogs/pictures/paste_pict_field_dialog.h"
#include "dialogs/popup_choices.h"
#include "files/resources/resource_file.h"
#include "host/system/system.h"
#include "sheet/area_command.h"
#include "sheet/gate/user_messages.h"
#include "sheet/pictures/undo_pictures.h"
#include "sheet/tessera.h"
#include "sheet/undo/undo_manager.h"

namespace {

constexpr int32_t kPercent = 100;
constexpr int32_t kMostPercent = 10000;
constexpr wchar_t kPixelFormat[] = L"###0";
constexpr wchar_t kPercentFormat[] = L"####0 %";

constexpr PerAxis<VHostForm::Name> kPositionBoxes = {"vLeft", "vTop"};
constexpr PerAxis<VHostForm::Name> kSizeBoxes = {"vWidth", "vHeight"};

/// Cut to a whole number that is not negative. 0 for a divisor of 0.
int32_t Scaled(double value, int32_t factor, int32_t divisor) {
    if (divisor == 0 || std::isnan(value)) return 0;
    // The product is a double, so it cannot overflow as an integer would, and the clamp comes
    // before the cast because casting a value out of range is undefined. 155 of 200 pixels give
    // 155 * 100 / 200 = 77.5, cut to 77.
    return static_cast<int32_t>(std::clamp<double>(value * factor / divisor, 0, INT32_MAX));
}

}  // namespace

tsPictureDialog::tsPictureDialog(tsTessera& sheet, tsPicture& picture)
    : VDialOrbis(nullptr, "TSPictures"), sheet_(sheet), picture_(&picture) {
    given_rect_ = picture.GetRect(sheet, Zoom::kUnzoomed);
    position_ = {given_rect_.left, given_rect_.top};
    size_ = {given_rect_.width, given_rect_.height};
    natural_size_ = {picture.GetNaturalSize().width, picture.GetNaturalSize().height};
}

bool tsPictureDialog::MayUnlock() const {
    // Where locks do not hold for the present turn, the command's permission does not matter.
    return !sheet_.Turn().DoLocksHold() || sheet_.IsAreaCommandAllowed(area_command::kUnlockCells);
}

bool tsPictureDialog::PrepareDialog() {
    SetArrayFromResource("droMode", kStringListResource, kPictureModeChoiceList);
    return true;
}

bool tsPictureDialog::InitDialog() {
    if (!picture_) return false;
    const tsPictureSettings& settings = picture_->Settings();
    SetObjectValue("cbBackGround", settings.behind_cells);
    SetObjectValue("droMode", settings.display_mode);
    SetObjectValue("cbLocked", settings.locked);
    // Locking is open to everyone; only taking a lock off needs the permission.
    SetObjectEnabled("cbLocked", !settings.locked || MayUnlock());
    for (const Name box : {"cbProportionnal", "cbRelative"}) {
        SetObjectValue(box, 0);
        // Both boxes divide by the natural size, and with a side of 0 Scaled would turn the
        // picture's size into 0.
        SetObjectEnabled(box, natural_size_[Axis::kColumns] > 0 && natural_size_[Axis::kRows] > 0);
    }
    const bool has_source = picture_->GetSource() != nullptr;
    SetObjectValue("cbKeepSize", has_source && settings.keep_size);
    for (const Name object : {"cbKeepSize", "butEdit"}) SetObjectEnabled(object, has_source);
    ShowPlacement();
    return true;
}

// Without a width or a height, nobody could see or click the picture any more.
bool tsPictureDialog::TakeEntry() {
    for (const Axis axis : kBothAxes) {
        // A side that was 0 on opening may stay so, or else the user could not accept the dialog
        // without resizing.
        if (size_[axis] > 0 || SizeOf(given_rect_, axis) == 0) continue;
        VSystem::Beep();
        GotoObject(kSizeBoxes[axis]);
        return false;
    }
    return true;
}

void tsPictureDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    for (const Axis axis : kBothAxes) {
        if (name == kPositionBoxes[axis]) position_[axis] = GetObjectValue(kPositionBoxes[axis]);
        if (name == kSizeBoxes[axis]) TakeSize(axis);
    }
    // Turning the box on keeps the width and makes the height follow it.
    if (name == "cbProportionnal") KeepProportions(Axis::kColumns);
    if (name == "cbRelative") is_relative_ = GetObjectValue("cbRelative") != 0;
    if (name == "butEdit") ChooseSource();
    // Follows every event, since one entry can change the other side, and the unit changes both
    // size boxes.
    ShowPlacement();
}

void tsPictureDialog::ApplyDialog() {
    if (!picture_) return;
    tsPictureSettings settings = picture_->Settings();
    // The lock is read anew here, as it may differ from what the box showed on opening. Without
    // the permission a locked picture stays locked, whatever the box says.
    const bool locked = GetObjectValue("cbLocked") != 0 || (settings.locked && !MayUnlock());
    // Unlocking together with other changes is accepted, and so is locking; only a picture that
    // was locked and stays so refuses them all.
    if (settings.locked && locked) return AlertUser(sheet_, tsMessage::kPictureIsLocked);

    // The host's program may have moved it, or the cells beneath, while the dialog was open.
    VRect rect = picture_->GetRect(sheet_, Zoom::kUnzoomed);
    // A value the user left alone gives way to the present one. Opened at 100 and since moved to
    // 140, the picture stays at 140; if the user typed 120, it goes to 120.
    const auto chosen = [](int32_t now, int32_t given, int32_t present) {
        return now == given ? present : now;
    };
    for (const Axis axis : kBothAxes) {
        rect = WithSpan(rect, axis, chosen(position_[axis], StartOf(given_rect_, axis), StartOf(rect, axis)),
                        chosen(size_[axis], SizeOf(given_rect_, axis), SizeOf(rect, axis)));
    }
    settings.SetFromRect(sheet_, rect, Zoom::kUnzoomed);
    settings.behind_cells = GetObjectValue("cbBackGround") != 0;
    settings.locked = locked;
    settings.display_mode = GetObjectValue("droMode");

    std::unique_ptr<tsPicture> source;
    if (picture_->GetSource()) {
        settings.keep_size = GetObjectValue("cbKeepSize") != 0;
        // Must come after SetFromRect, whose size it replaces: a new source starts at its own
        // natural size unless the size is to be kept.
        if (new_picture_ && !settings.keep_size) settings.size = new_picture_->GetNaturalLengths();
        source = std::move(new_picture_);
    }
    if (locked) picture_->SetSelected(false);
    ChangePictures(sheet_, {{picture_, settings}}, tsNudge::kNo, std::move(source));
}

void tsPictureDialog::ShowPlacement() {
    for (const Axis axis : kBothAxes) {
        const int32_t extent = sheet_.Lines(axis).GetExtent(Zoom::kUnzoomed);
        ShowNumber(kPositionBoxes[axis], kPixelFormat, position_[axis], 0, extent);
        if (is_relative_) {
            // The per cent is cut for display only. 155 of 200 pixels show as 77, but size_ keeps
            // 155 until an entry changes it.
            ShowNumber(kSizeBoxes[axis], kPercentFormat, Scaled(size_[axis], kPercent, natural_size_[axis]),
                       1, kMostPercent);
        } else {
            ShowNumber(kSizeBoxes[axis], kPixelFormat, size_[axis], 0, extent);
        }
    }
}

void tsPictureDialog::ShowNumber(Name name, const VStringView& format, double value, double minimum,
                                 double maximum) {
    SetObjectFormat(name, format);
    SetObjectReal(name, value);
    SetObjectMinimum(name, minimum);
    SetObjectMaximum(name, maximum);
}

void tsPictureDialog::TakeSize(Axis axis) {
    // Only a height in per cent may have a fraction.
    const bool is_whole = !is_relative_ || axis == Axis::kColumns;
    const double typed = is_whole ? GetObjectValue(kSizeBoxes[axis]) : GetObjectReal(kSizeBoxes[axis]);
    // With a natural width of 200, an entry of 50 per cent gives 50 * 200 / 100 = 100 pixels. In
    // pixels the factor and the divisor are both 100, so 50 stays 50.
    size_[axis] = Scaled(typed, is_relative_ ? natural_size_[axis] : kPercent, kPercent);
    KeepProportions(axis);
}

void tsPictureDialog::KeepProportions(Axis axis) {
    if (GetObjectValue("cbProportionnal") == 0) return;
    // For a natural size of 200 by 100, a width of 150 gives a height of 150 * 100 / 200 = 75.
    size_[Across(axis)] = Scaled(size_[axis], natural_size_[Across(axis)], natural_size_[axis]);
}

void tsPictureDialog::ChooseSource() {
    if (!picture_) return;
    // Starts from the source chosen last in this dialog, or else from the picture's own.
    tsPastePictFieldDialog dialog(sheet_, (new_picture_ ? *new_picture_ : *picture_).GetSource());
    ShowForm(false);
    // Cancelling keeps an earlier choice. Accepting with nothing chosen gives null, which drops
    // it, and the picture's own source is offered again.
    if (dialog.Run()) new_picture_ = dialog.TakePicture();
    ShowForm(true);
}
