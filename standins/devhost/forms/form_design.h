// A form as its file describes it. docs/forms.md gives the syntax.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "abi/event_record.h"
#include "abi/win32.h"

namespace devhost {

enum class ObjectKind {
    kLabel,
    kGroup,
    kEdit,
    kButton,
    kCheck,
    kRadio,
    kPopUp,
    kList,
    kTabs,
    kPicture,
    kArea,
    kValue  ///< A number that does not show.
};

/// What the form itself does when the user has used an object.
struct ObjectAction {
    enum class Verb {
        kSets,     ///< The target gets `number`.
        kToggles,  ///< The target's bits `number` follow a check box.
        kIndexes,  ///< The target gets the selected element, counted from 0.
        kOpens,    ///< The target can be used only while a check box is on.
        kAdds,     ///< The text of `source` joins the target's elements.
        kRemoves,  ///< The target loses its selected element.
    };

    Verb verb;
    std::wstring target;
    int32_t number = 0;
    std::wstring source = {};
};

struct ObjectDesign {
    static constexpr int16_t kEveryPage = 0;

    ObjectKind kind = ObjectKind::kLabel;
    std::wstring name;  ///< May be empty.
    HostRect bounds = {};
    std::wstring title;
    int16_t page = kEveryPage;
    int32_t value = 0;
    std::wstring group;  ///< Of a radio button, or of lists that select and scroll together.
    /// The elements of an array that the plug-in does not fill.
    std::vector<std::wstring> items;
    std::vector<ObjectAction> actions;
    /// The button that takes what is typed into an edit box. Return presses it first.
    std::wstring entering_button;
    bool is_default = false;
    bool accepts = false;
    bool cancels = false;
    /// Pressed for an absent user who cannot cancel.
    bool is_fallback = false;
    bool is_multiline = false;
    bool is_read_only = false;
    /// Whether these are tabs that show the page of the chosen one's number.
    bool turns_pages = false;
    /// Whether the object keeps its distance from the right and the bottom of the window, which the user can
    /// then resize.
    bool stretches = false;
};

struct FormDesign {
    std::wstring title;
    SIZE size = {};
    /// The form's objects, in tab order.
    std::vector<ObjectDesign> objects;
};

/// Throws std::runtime_error, with the line's number, for what it does not understand.
[[nodiscard]] FormDesign ParseFormDesign(std::string_view source);

}  // namespace devhost
