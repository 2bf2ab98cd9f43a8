#pragma once

#include <array>
#include <memory>
#include <optional>

#include "abi/win32.h"
#include "graphics/geometry/rect.h"

namespace oldpack {

/// Whether this version of Windows is one that comes with visual themes; they may be switched off.
bool SystemHasThemes();

enum class ThemeClass : uint8_t {
    kButton,
    kToolBar,
    kHeader,
    kScrollBar,
    kEdit,
    kComboBox,
    kRebar,
    kTreeView
};

/// One picture of a visual theme. The numbers are those of <vssym32.h>.
struct ThemeElement {
    ThemeClass theme_class;
    int part;
    int state;
};

/// The way into the visual-styles library of Windows, which is loaded when it is first needed. Without
/// the library, or without one of its entries, nothing is themed. A class is opened once and stays open as
/// long as this object lives.
class CXPTheme {
public:
    CXPTheme();
    ~CXPTheme();

    bool IsAppThemed();

    /// Rectangles are in device coordinates. An element that the theme lacks draws nothing and has no size.
    void DrawThemeBackground(HDC dc, ThemeElement element, const VRect& rect);
    /// The size that the element has when it is drawn, in `room` if that is given.
    std::optional<VExtent> GetDrawnSize(HDC dc, ThemeElement element,
                                        std::optional<VRect> room = std::nullopt);
    /// The size of the element's picture.
    std::optional<VExtent> GetTrueSize(HDC dc, ThemeElement element, const VRect& room);

private:
    struct Library;

    const Library& Entries();
    /// Null when the class can't be opened; the next call tries again.
    HANDLE OpenClass(ThemeClass theme_class);
    std::optional<VExtent> GetThemePartSize(HDC dc, ThemeElement element, std::optional<VRect> room,
                                            int kind);

    std::unique_ptr<Library> library_;
    std::array<HANDLE, static_cast<size_t>(ThemeClass::kTreeView) + 1> open_classes_ = {};
};

}  // namespace oldpack
