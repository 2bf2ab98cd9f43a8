#pragma once

#include <optional>
#include <string>
#include <vector>

#include "devhost/forms/form_object.h"

namespace devhost {

/// The native control that shows an object, and goes with its parent. A picture has none, and an area's has
/// no size: it only holds the focus. A list keeps no texts, but has its parent call `DrawRow`.
class FormControl {
public:
    /// `previous` and `next` are the object's neighbours in the design, or null.
    FormControl(HWND parent, int id, const FormObject& object, const FormObject* previous,
                const FormObject* next, HFONT font);

    [[nodiscard]] HWND Handle() const { return handle_; }
    /// Touches only what differs, so that the caret and the scroll position stay.
    void Show(const FormObject& object, bool shown);

    /// The text of an edit box, with "\r" between its lines, as the host has it.
    [[nodiscard]] std::wstring Text() const;
    /// The selected element of a list or a pop-up, from 1; 0 for none.
    [[nodiscard]] int32_t SelectedElement() const;
    void ShowSelection(const FormObject& object);
    /// Whether the list of a pop-up is open.
    [[nodiscard]] bool IsListOpen() const { return Send(CB_GETDROPPEDSTATE) != 0; }

    // ---- Lists ----

    static void DrawRow(const FormObject& list, const DRAWITEMSTRUCT& row);
    /// The first row that shows, from 0, if the list has scrolled since the last call or `ScrollTo`.
    [[nodiscard]] std::optional<int32_t> TakeScroll();
    void ScrollTo(int32_t top_row);

private:
    void ShowRows(const FormObject& object);
    void ShowChoices(const FormObject& object);
    void Place(HostRect bounds);
    LRESULT Send(UINT message, WPARAM wparam = 0, LPARAM lparam = 0) const;

    ObjectKind kind_;
    HWND handle_ = nullptr;
    HostRect bounds_ = {};
    std::vector<std::wstring> choices_;
    int32_t top_row_ = 0;
};

}  // namespace devhost
