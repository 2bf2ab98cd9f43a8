#pragma once

#include <cstddef>
#include <cstdint>

namespace oldpack {

/// The negative codes of `VFrame::Notify`: the toolkit's own requests and reports. Positive codes
/// are command numbers. Each comment ends with the argument, if there is one; "out" is a
/// `VFrame**` unless another type is named.
namespace notice {

// The top frame hands these to its focus manager.
inline constexpr int32_t kGetFocusMgr = -2000;   ///< Out `VFocusMgr**`.
inline constexpr int32_t kSetFocusable = -1996;  ///< Join or leave the focus chain: flag.
inline constexpr int32_t kWatchFocus = -1995;    ///< Start or stop watching: flag.
inline constexpr int32_t kMakeDefaultFocus = -1994;
inline constexpr int32_t kGetDefaultFocus = -1993;  ///< Out.
inline constexpr int32_t kRequestFocus = -1992;
inline constexpr int32_t kGetFocusFrame = -1991;  ///< Out.
inline constexpr int32_t kGainedFocus = -1990;
inline constexpr int32_t kLostFocus = -1989;  ///< The next focus frame, or null.

constexpr bool IsForFocusMgr(int32_t code) {
    return code >= kGetFocusMgr && code <= kLostFocus;
}

inline constexpr int32_t kCurrentElementChanged = -1000;
inline constexpr int32_t kFrameLeaves = -999;  ///< Forget every reference to the sender.
inline constexpr int32_t kDeactivate = -998;
inline constexpr int32_t kActivate = -997;
inline constexpr int32_t kMayTakeFocus = -996;  ///< May the focus move into the area?
inline constexpr int32_t kIsActive = -995;
inline constexpr int32_t kClose = -994;
inline constexpr int32_t kFocusWillChange = -993;
inline constexpr int32_t kDragBar = -992;             ///< A grip was pressed: `VClic*`.
inline constexpr int32_t kScrollHorizontally = -989;  ///< Pixels.
inline constexpr int32_t kScrollVertically = -988;    ///< Pixels.
inline constexpr int32_t kScrollBoth = -987;          ///< The pair dx, dy.
inline constexpr int32_t kGetFrameUnderMouse = -984;  ///< Out.
inline constexpr int32_t kContentSizeChanged = -983;  ///< The redraw mode.
inline constexpr int32_t kSplitAreaPressed = -978;    ///< `VClic*`.
inline constexpr int32_t kSplitBarPressed = -977;     ///< `VClic*`.
inline constexpr int32_t kSplitBarDragged = -976;     ///< The pair position, distance.
inline constexpr int32_t kRemoveSplit = -975;         ///< The bar's position.
inline constexpr int32_t kGetFocusedPane = -974;      ///< Out: a pointer to a view pointer.
inline constexpr int32_t kDrawSizeBox = -973;         ///< `VPainter*`, or null.
inline constexpr int32_t kScrollBegins = -972;
inline constexpr int32_t kScrollEnds = -971;
inline constexpr int32_t kBarsChanged = -970;  ///< The owner may save the arrangement.
inline constexpr int32_t kCaptureMouse = -964;
inline constexpr int32_t kReleaseMouse = -963;
inline constexpr int32_t kGetCaptureFrame = -962;  ///< Out.
inline constexpr int32_t kUpdateNow = -961;
inline constexpr int32_t kRedrawNow = -960;         ///< `VRedrawNowParam*`, or null.
inline constexpr int32_t kSetActiveDragger = -959;  ///< `VDragger*`, or null.

}  // namespace notice

/// What travels with a notification: a number, a pair of numbers or a pointer. The code tells
/// which; a pointer is read as exactly the type it was sent as.
class VNoticeArgument {
public:
    VNoticeArgument() = default;
    VNoticeArgument(int32_t number) : first_(number) {}
    VNoticeArgument(int32_t first, int32_t second) : first_(first), second_(second) {}
    VNoticeArgument(std::nullptr_t) {}
    template <typename T>
    VNoticeArgument(T* pointer) : pointer_(pointer) {}

    [[nodiscard]] int32_t Number() const { return first_; }
    [[nodiscard]] int32_t Second() const { return second_; }
    [[nodiscard]] bool Flag() const { return first_ != 0; }
    template <typename T>
    [[nodiscard]] T* As() const {
        return static_cast<T*>(const_cast<void*>(pointer_));
    }

    /// Fills the output of a query.
    template <typename T>
    void Answer(T value) const {
        if (T* out = As<T>()) *out = value;
    }

private:
    const void* pointer_ = nullptr;
    int32_t first_ = 0;
    int32_t second_ = 0;
};

}  // namespace oldpack
