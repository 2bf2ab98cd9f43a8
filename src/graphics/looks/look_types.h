// The vocabulary that controls and looks share. The numbers are those of resources and of the host.
#pragma once

#include <cstdint>
#include <string>

namespace oldpack {

enum class LookKind : int32_t {
    kInherited = -2,  ///< this and every lower number: keep the look in force
    kDefault = -1,
    kMac = 1,
    kWindows = 2,
    kWindows2 = 3,
    kCop = 4,
    kCop2 = 5,
    kSystem = 6,
    kPrint = 7,
};

enum class LookPart : int32_t {
    kBackground = 0,
    kSeparator = 1,  ///< along the top of the rectangle, or along its left when it has no width
    kIndicator = 2,
    kListItem = 3,
    kEditField = 4,
    kMenuTitle = 5,
    kMenuItem = 6,
    kMenuSeparator = 7,  ///< in a rectangle of height 0
    kMenuButton = 8,
    kPushButton = 9,
    kToolButton = 10,
    kButtonLabel = 11,
    kRadioButton = 12,
    kCheckBox = 13,
    kGripper = 14,
    kToolSeparator = 15,
    kRaisedBorder = 16,
    kSunkenBorder = 17,
    kEtchedFrame = 18,
    kScrollTrackH = 19,
    kScrollTrackV = 20,
    kScrollThumbH = 21,
    kScrollThumbV = 22,
    kScrollCorner = 23,
    kSplitBox1 = 24,  ///< of a split area whose direction flag is set
    kSplitBox0 = 25,
    kArrowLeft = 26,
    kArrowRight = 27,
    kArrowUp = 28,
    kArrowDown = 29,
    kDropDownButton = 30,
    kProgressFill = 31,
    kPopupBox = 32,
    kPopupText = 33,
    kComboBox = 34,
    kComboText = 35,
    kScrollBar = 36,  ///< a whole bar; themed look only
    kRaisedPanel = 37,
    kHeaderItem = 39,
    kHeaderItemLeft = 40,
    kHeaderItemRight = 41,
    kSortArrowUp = 42,
    kSortArrowDown = 43,
    kGridHeader = 44,
    kTreeExpander = 45,
};

/// A closed list of codes, not flags.
enum class LookState : int32_t {
    kNormal = 0,
    kOn = 1,
    kMixed = 2,
    kHot = 3,
    kHotOn = 4,  ///< also an off push button shown held down
    kHotMixed = 5,
    kPressed = -100,  ///< also a selected list row or menu entry
    kPressedOn = -99,
    kPressedMixed = -97,
    kDisabled = -96,
    kDisabledOn = -95,
    kDisabledMixed = -94,
    kInactive = -93,  ///< a scroll bar that is neither active nor disabled
};

/// Up to `kCyan` the colours are the same in every look; the roles after it are each look's own. Some
/// looks define further numbers, up to 71.
enum class LookColor : int32_t {
    kWhite = 0,
    kGray1,
    kGray2,
    kGray3,
    kGray4,
    kGray5,
    kGray6,
    kGray7,
    kGray8,
    kGray9,
    kBlack = 10,
    kRed,
    kGreen,
    kBlue,
    kYellow,
    kMagenta,
    kCyan = 16,
    kFace = 17,
    kGrowBox = 18,
    kLight = 19,
    kHighlight = 20,
    kShadow = 21,
    kDarkShadow = 22,
    kScrollBar = 23,
    kCaptionText = 24,
    kWindowText = 25,
    kButtonText = 26,
    kWindow = 27,
    kSelectedText = 28,
    kGrayText = 29,
    kSelection = 30,
    kMenuText = 31,
    kMenuSelectedText = 32,
    kMenu = 33,
    kMenuSelection = 34,
    kToolTipText = 35,
    kToolTip = 36,
};

enum class LookFont : int32_t {
    kMenuTitle = 0,
    kMenu = 1,
    kControl = 2,
    kButtonAlternate = 3,
    kIconTitle = 4,
    kField = 5,
    kSerif = 6,
    kSansSerif = 7,
};

enum class LookMetric : int32_t {
    kProportionalThumb = 0,  ///< 1 when a thumb's length shows the visible share
    kScrollArrowWidth = 1,
    kScrollBarWidth = 2,
    kScrollThumbMin = 3,
    kScrollArrowsTogether = 4,
    kSmallScrollBarWidth = 5,
    kThemed = 6,  ///< 1 while a visual theme is drawing
    kSpare7 = 7,
    kDropDownButtonWidth = 8,
    kSpare9 = 9,
    kSpare10 = 10,
    kSpare11 = 11,
    kSpare12 = 12,
    kExpanderHeight = 13,
    kExpanderWidth = 14,
};

struct LookFontInfo {
    std::wstring name;
    uint16_t size = 0;  ///< in points
    bool bold = false;
    bool italic = false;
};

struct LookScrollBarValues {
    int32_t minimum = 0;
    int32_t maximum = 0;
    int32_t value = 0;
    int32_t page_size = 0;
    int32_t pressed_part = 0;
};

/// What a few parts need to know beyond their state.
struct LookExtra {
    LookScrollBarValues scroll_bar = {};  ///< `kScrollBar`
    bool sort_up = false;                 ///< the header items
    bool sort_down = false;               ///< the header items
    bool expanded = false;                ///< `kTreeExpander`
};

}  // namespace oldpack
