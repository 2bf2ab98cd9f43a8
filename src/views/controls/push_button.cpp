// How push buttons are made, copied and drawn.

#include "views/controls/push_button.h"

#include <algorithm>

#include "graphics/looks/theme.h"
#include "graphics/painter/painter.h"
#include "values/numbers.h"
#include "views/controls/control_resource.h"

namespace oldpack {
namespace {

constexpr size_t kResourceSize = 57;
// The flags share one byte: 0x90 means auto-repeat and frameless.
constexpr uint8_t kAutoRepeatFlag = 0x80;
constexpr uint8_t kToggleFlag = 0x40;
constexpr uint8_t kAlternateFontFlag = 0x20;
constexpr uint8_t kFramelessFlag = 0x10;
constexpr uint8_t kIconSetFlag = 0x08;

constexpr int32_t kSideWithoutContent = 16;
constexpr int32_t kIconMargin = 4;
// Counts both sides together.
constexpr VExtent kTitleMargin = {16, 4};

// Pressed and disabled states have no hot form here and stay as they are.
LookState HotFormOf(LookState state) {
    switch (state) {
        case LookState::kNormal: return LookState::kHot;
        case LookState::kOn: return LookState::kHotOn;
        case LookState::kMixed: return LookState::kHotMixed;
        default: return state;
    }
}

/// How far the icon sinks, down and to the right.
int32_t IconDepthIn(LookState state) {
    if (state == LookState::kPressedOn) return 2;
    return state == LookState::kPressed || state == LookState::kOn || state == LookState::kHotOn ? 1 : 0;
}

}  // namespace

VPushButton::VPushButton(VView* parent) : VControl(parent) {
    // Decides whether the button reacts to the pointer and whether one with an icon is drawn as a
    // tool button. A copy takes the model's setting instead.
    style_.tool_bar_button = SystemHasThemes();
}

VPushButton::VPushButton(VView* parent, const VControlSource& source) : VPushButton(parent) {
    const auto resource = BindToSource(*this, source, FourCC("XBUT"), kResourceSize, kBoundsWithoutResource);
    if (!resource) return;

    const std::wstring title = resource->Text();
    const int16_t icon_id = resource->I16();
    resource->Skip(sizeof(uint16_t));
    const uint8_t flags = resource->U8();
    style_.auto_repeat = flags & kAutoRepeatFlag;
    style_.toggle = flags & kToggleFlag;
    style_.alternate_font = flags & kAlternateFontFlag;
    style_.frameless = flags & kFramelessFlag;

    const bool has_icon_set = flags & kIconSetFlag;
    // The flag decides what the number names: an 'XIC#' list of icons, or a single icon. Zero
    // means no icon.
    if (icon_id != 0 && has_icon_set) {
        LoadIconSet(*source.file, icon_id);
    } else if (icon_id != 0) {
        icons_.normal = std::make_shared<VIcon>(source.file, icon_id);
    }
    // The icons of a set get no margin, so without a title or a larger minimum the button is
    // exactly as big as its normal icon.
    SizeToFit(source.painter, has_icon_set ? 0 : kIconMargin, title, resource->GetBounds());
}

VPushButton::VPushButton(VView* parent, VPainter& painter, std::unique_ptr<VIcon> icon,
                         const VStringView& title, CommandID command)
    : VPushButton(parent) {
    SetCommand(command);
    icons_.normal = std::move(icon);
    SizeToFit(painter, kIconMargin, title, {});
}

VPushButton::~VPushButton() {
    // Otherwise the group's command would go on listing a deleted button among its dependents.
    if (group_) group_->RemoveDependent(*this);
}

void VPushButton::LoadIconSet(VResourceFile_base& file, int16_t id) {
    VResourceReader resource(file, FourCC("XIC#"), id);
    if (!resource.Exists()) return;
    icons_.normal = std::make_shared<VIcon>(&file, resource.I16());
    // The numbers follow the normal icon's in this order. A zero leaves the pointer null, and
    // DrawIconFace then falls back on the normal icon.
    for (std::shared_ptr<VIcon>* icon : {&icons_.pressed, &icons_.mixed, &icons_.disabled}) {
        if (const int16_t icon_id = resource.I16()) *icon = std::make_shared<VIcon>(&file, icon_id);
    }
}

void VPushButton::SizeToFit(VPainter& painter, int32_t icon_margin, const VStringView& title,
                            const VRect& minimum) {
    VExtent size;
    if (icons_.normal) size = {icons_.normal->Width() + icon_margin, icons_.normal->Height() + icon_margin};
    if (!title.IsEmpty()) {
        SetTitle(title);
        painter.SetLookFont(LookFont::kControl);
        size.width += TruncateToPixel(painter.GetStringWidth(title)) + kTitleMargin.width;
        size.height = std::max(size.height, painter.GetLineHeight() + kTitleMargin.height);
    }
    // Each side is settled separately: needs of 20 against a minimum of 24 give 24, and 16 is used
    // only when both are zero.
    const auto side = [](int32_t needed, int32_t least) {
        return needed > 0 || least > 0 ? std::max(needed, least) : kSideWithoutContent;
    };
    size = {side(size.width, minimum.width), side(size.height, minimum.height)};
    SetBounds({minimum.Position(), size}, RedrawMode::kInvalidate);
}

void VPushButton::SetAlternateFont(bool on) {
    if (on == style_.alternate_font) return;
    style_.alternate_font = on;
    if (VFrame::IsVisible()) Invalidate();
}

void VPushButton::SetGroupCommand(CommandID id) {
    // The old group is left first, even if no command is found for the new number.
    if (group_) group_->RemoveDependent(*this);
    group_ = FindCommand(id);
    if (!group_) return;
    group_->AddDependent(*this);
    // The first button to join a group without a value becomes its choice: the group takes the
    // button's command number and that command is turned on. Later buttons find a value and change
    // nothing.
    if (group_->HasLongValue()) return;
    group_->SetValue(std::make_unique<VLong>(GetCommandID()));
    if (VCommand* command = GetCommand()) command->SetValue(std::make_unique<VLong>(command_value::kOn));
}

CommandID VPushButton::GetGroupCommandID() const {
    return group_ ? group_->GetID() : command_id::kNone;
}

VFrame* VPushButton::Clone(VView* parent) const {
    return CloneAs<VPushButton>(parent);
}

void VPushButton::CopyFrom(const VFrame& model) {
    VControl::CopyFrom(model);
    const auto& button = static_cast<const VPushButton&>(model);
    style_ = button.style_;
    // Copies share the icon objects with the model, which works because drawing sets an icon's
    // position each time.
    icons_ = button.icons_;
    if (!button.group_) return;

    SetGroupCommand(button.GetGroupCommandID());
    // The model's links point to its own neighbours, so they are not copied. The copy links to the
    // frame just before it, if that is a push button of the same group; this relies on the earlier
    // button having been copied already.
    if (!button.previous_in_group_ || !GetParent()) return;
    auto* neighbour = dynamic_cast<VPushButton*>(GetParent()->GetSubFrames().Previous(this));
    if (neighbour && neighbour->group_ == group_) {
        neighbour->next_in_group_ = this;
        previous_in_group_ = neighbour;
    }
}

void VPushButton::MouseEnter(VClic& click) {
    VControl::MouseEnter(click);
    SetHot(true);
}

void VPushButton::MouseLeave() {
    VControl::MouseLeave();
    SetHot(false);
}

void VPushButton::SetHot(bool hot) {
    hot &= style_.tool_bar_button;
    // Redraws only when the state really changes.
    if (std::exchange(hot_, hot) != hot) Invalidate();
}

LookState VPushButton::CurrentState() const {
    if (IsFlat()) return LookState::kNormal;
    const VCommand* command = GetCommand();
    // The command's number serves directly as the look state.
    auto state = command && IsEnabled() ? LookState{command->GetValueLong()} : LookState::kDisabled;
    // Neither result has a hot form, so the next line leaves both unchanged.
    if (toggled_on_) state = state == LookState::kNormal ? LookState::kHotOn : LookState::kPressedOn;
    return hot_ ? HotFormOf(state) : state;
}

void VPushButton::Draw(VPainter& painter) {
    const VString* title = GetTitle();
    if (title) painter.SetLookFont(style_.alternate_font ? LookFont::kButtonAlternate : LookFont::kControl);
    const LookState state = CurrentState();
    const VRect bounds = GetLocalBounds();

    if (icons_.normal) {
        const bool lies_flat = style_.tool_bar_button && !IsFlat();
        // Comes before the label, since the face covers the whole button.
        DrawIconFace(painter, lies_flat ? LookPart::kToolButton : LookPart::kPushButton, state);
        const int32_t left = icons_.normal->Width() + kIconMargin;
        const VRect label = VRect::Signed(left, 0, bounds.width - left, bounds.height);
        if (title) painter.DrawPart(LookPart::kButtonLabel, state, label, title);
    } else if (IsFlat()) {
        painter.DrawPart(LookPart::kButtonLabel, state, bounds, title);
        painter.DrawPart(LookPart::kEtchedFrame, state, bounds, title);
    } else {
        painter.DrawPart(LookPart::kPushButton, state, bounds, title);
    }
}

void VPushButton::DrawIconFace(VPainter& painter, LookPart part, LookState state) {
    VPoint position;
    // A frameless button has no face, and its icon neither moves to the centre nor sinks when
    // pressed.
    if (!style_.frameless) {
        DrawPart(painter, part, state);
        const int32_t depth = IconDepthIn(state);
        // An icon 16 wide in a button 20 wide lies at 2, at 3 when pressed and at 4 in the state
        // kPressedOn.
        position = {HalfOf(GetWidth() - icons_.normal->Width()) + depth,
                    HalfOf(GetHeight() - icons_.normal->Height()) + depth};
    }

    // A state without an icon of its own shows the normal one in some mode.
    const auto draw = [&](const std::shared_ptr<VIcon>& own, IconMode substitute_mode) {
        VIcon& icon = own ? *own : *icons_.normal;
        icon.SetPosition(position.x, position.y);
        painter.DrawIcon(icon, own ? IconMode::kNormal : substitute_mode);
    };
    if (state == LookState::kDisabled) {
        draw(icons_.disabled, IconMode::kGrayed);
    } else if (state == LookState::kMixed || state == LookState::kHotMixed) {
        draw(icons_.mixed, IconMode::kEmbossed);
    } else if (state == LookState::kPressed || state == LookState::kOn) {
        draw(icons_.pressed, IconMode::kNormal);
    } else {
        draw(icons_.normal, IconMode::kNormal);
    }
}

void VSwitchButton::SelectChoice(int32_t index) {
    // Choices count from 1, and 0 means none, with an empty title. The limits also hold for an
    // empty list, where the result is 0.
    current_ = std::clamp(index, 0, static_cast<int32_t>(choices_.size()));
    SetTitle(current_ > 0 ? choices_[current_ - 1].c_str() : L"");
}

void VSwitchButton::UpdateFromValue() {
    const VValue* value = GetValue();
    // Without a value no choice is shown.
    SelectChoice(value ? value->GetLong() : 0);
}

bool VSwitchButton::MouseDown(VClic&) {
    // With three choices, presses go from 0 to 1, 2, 3 and back to 1, so a press does not return
    // to 0 while there are choices.
    SelectChoice(current_ < std::ssize(choices_) ? current_ + 1 : 1);
    // Stores the limited number, and does so before the command is sent.
    StoreValue(current_);
    SendCommand();
    return true;
}

}  // namespace oldpack
