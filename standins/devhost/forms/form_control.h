#pragma once

#include <string>
#include <vector>

#include "devhost/forms/form_object.h"

namespace devhost {

/// The native control that shows an object, and goes with its parent. Pictures and areas have none.
class FormControl {
public:
    /// The arrow keys move between a control that `joins_previous` and the one made before it.
    FormControl(HWND parent, int id, const FormObject& object, HFONT font, bool joins_previous);

    [[nodiscard]] HWND Handle() const { return handle_; }
    /// Touches only what differs, so that the caret and the scroll position stay.
    void Show(const FormObject& object, bool shown);

    /// With "\r" between lines, as the host has it.
    [[nodiscard]] std::wstring Text() const;
    /// From 1; 0 for none.
    [[nodiscard]] int32_t SelectedElement() const;

private:
    void ShowElements(const FormObject& object);
    void Place(HostRect bounds);
    LRESULT Send(UINT message, WPARAM wparam = 0, LPARAM lparam = 0) const;

    ObjectKind kind_;
    HWND handle_ = nullptr;
    HostRect bounds_ = {};
    std::vector<std::wstring> elements_;
};

}  // namespace devhost
