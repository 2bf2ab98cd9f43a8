#pragma once

#include <optional>
#include <string>
#include <vector>

#include "abi/area_event.h"
#include "abi/mac_layer/ports.h"
#include "devhost/forms/form_control.h"
#include "devhost/services/native_events.h"
#include "devhost/window/modal_scope.h"

namespace devhost {

class Form;
class Host;

/// The window of an open form: a native control for each object, and the plug-in's areas.
class FormWindow {
public:
    /// Hidden. `frame`, unless it is empty, is the client area on the screen.
    FormWindow(Host& host, Form& form, const std::wstring& title, SIZE size, HostRect frame);
    FormWindow(const FormWindow&) = delete;
    FormWindow& operator=(const FormWindow&) = delete;
    ~FormWindow();

    [[nodiscard]] HWND Handle() const { return window_; }
    [[nodiscard]] mac::Port Port() const { return port_; }
    /// Null for an object without a control.
    [[nodiscard]] HWND ControlOf(const FormObject& object) const;

    /// Shows the window with the focus on the form's focused object, or on its first. A modal one
    /// disables all others for as long as it lives.
    void Show(bool modal);
    /// Makes the controls show what the objects hold.
    void Refresh();
    void MoveFocusTo(const FormObject& object);
    /// Handles the waiting messages until the form has something for the plug-in, then gives the areas idle
    /// time.
    void Pump();
    /// Shows the window, and saves its client area as a PNG file.
    void SaveScreenshot(const std::wstring& path);
    /// On the screen: the pointer or, when that is elsewhere, the object's corner.
    [[nodiscard]] HostPoint PointerWithin(const FormObject& object) const;

    void OpenAreas();
    void CloseAreas();
    /// `where` is within the area.
    void ClickArea(FormObject& area, POINT where);
    /// Gives the area the focus and presses a virtual key.
    void PressKeyInArea(FormObject& area, UINT key);
    /// Tells those of the two that are areas. `from` may be null.
    void PassAreaFocus(FormObject* from, FormObject& to);

private:
    static LRESULT CALLBACK Procedure(HWND window, UINT message, WPARAM wparam, LPARAM lparam);
    /// Nothing leaves the message to the system.
    std::optional<LRESULT> HandleMessage(const MSG& message);
    void StretchObjects();
    void HandleCommand(int id, int code);
    void HandlePopUp(FormObject& object, FormControl& control, int code);
    void FollowFocus();
    /// Null unless the id is a control's.
    [[nodiscard]] FormObject* ObjectOf(int id) const;
    void DrawListRow(const DRAWITEMSTRUCT& row);
    /// The usable picture or area at a point of the window, or null.
    [[nodiscard]] FormObject* DrawnObjectAt(POINT where) const;
    void HandleMouse(const MSG& message);
    /// False leaves a message of the queue to the controls.
    bool OfferToAreas(const MSG& message);
    AreaAnswer SendInput(FormObject& area, const NativeEvents::Event& input);
    [[nodiscard]] bool IsFocusableArea(FormObject& object);
    void FocusArea(FormObject& area);
    void Paint();
    AreaAnswer SendToArea(FormObject& area, EventRecord event);

    Host& host_;
    Form& form_;
    HWND owner_;
    HWND window_;
    mac::Port port_;
    HFONT font_;
    SIZE size_;  ///< For which the objects are laid out.
    /// The controls, in the order of the form's objects.
    std::vector<FormControl> controls_;
    bool is_refreshing_ = false;
    /// Whether keys have led to another element in the pop-up that was opened last.
    bool keys_have_moved_ = false;
    std::optional<ModalScope> modal_;
};

}  // namespace devhost
