#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <utility>

#include "devhost/forms/form_object.h"
#include "devhost/value.h"

namespace devhost {

class FormWindow;
class Host;

/// One instance of a form: its objects, and what the user has done to them that the plug-in has yet to
/// hear. The window's controls and the tests act through the same members.
class Form {
public:
    using Change = std::function<void(FormObject&)>;

    /// What ends one of the plug-in's steps.
    struct Step {
        std::wstring object;
        bool closing = false;
        bool cancelled = false;
    };

    explicit Form(Host& host);
    Form(const Form&) = delete;
    Form& operator=(const Form&) = delete;
    ~Form();

    [[nodiscard]] HostForm Reference() const { return AddressParam(this); }
    [[nodiscard]] const std::wstring& Name() const { return name_; }

    /// Makes the window, hidden, and applies the changes made so far. An empty frame centres the window.
    void Open(std::wstring name, const FormDesign& design, const std::wstring& title, HostRect frame);
    /// Closes the window. The objects can still be read afterwards.
    void Close();
    /// Null unless the form is open.
    [[nodiscard]] FormWindow* Window() const { return window_.get(); }

    // ---- Objects ----

    [[nodiscard]] std::deque<FormObject>& Objects() { return objects_; }
    /// The first that matches, or null.
    [[nodiscard]] FormObject* Find(std::wstring_view pattern);
    /// Throws std::runtime_error when there is none.
    [[nodiscard]] FormObject& At(std::wstring_view pattern);
    /// Changes every object that matches. Before the form opens, any name will do.
    void Apply(std::wstring_view pattern, const Change& change);
    /// Brings the window up to date, at once unless an update is under way.
    void Refresh();
    void SetUpdating(bool updating);

    [[nodiscard]] int16_t Page() const { return page_; }
    void SetPage(int16_t page);
    [[nodiscard]] bool IsShown(const FormObject& object) const;
    [[nodiscard]] bool IsUsable(const FormObject& object) const { return object.enabled && IsShown(object); }
    /// The object with the focus, or null.
    [[nodiscard]] FormObject* Focused() const { return focused_; }

    // ---- What the user does ----

    /// Gives an object the focus. Leaving an edit box reports a change of its text.
    void Focus(FormObject& object);
    /// Presses a button, or switches a box.
    void Click(FormObject& object);
    /// Replaces the text of an edit box.
    void Type(FormObject& object, std::wstring text);
    void Choose(FormObject& object, int32_t element);
    void DoubleClick(FormObject& object);
    /// Presses the focused button, the one for what has just been typed, or else the default one.
    void Return();
    /// Presses the first usable button with that flag; false when there is none.
    bool ClickButtonThat(bool ObjectDesign::*flag);
    /// Escape or the close box. False, and nothing happens, when the form has a cancel button that cannot be
    /// used.
    bool Escape();
    /// Ends the form without a button.
    void Abandon() { pending_.push_back({.step = Step{L"", true, true}}); }

    // ---- The plug-in's side ----

    [[nodiscard]] bool HasPending() const { return !pending_.empty(); }
    /// Tells the plug-in of the pending events, up to the first that ends a step.
    std::optional<Step> Deliver(FormEventProc procedure);
    /// Ends the form for the plug-in: the present step returns without a name.
    void End() { pending_.push_front({.step = Step{}}); }

    void* user_data = nullptr;
    /// The value of an object that the plug-in asked for last, whose storage stays the host's.
    Value lent_value;
    FormWindowProc modeless_procedure = nullptr;

private:
    struct Happening {
        std::optional<Step> step = std::nullopt;
        FormEvent event = {};
        std::wstring object = {};
        EventRecord record = {};
    };

    void Report(FormEvent event, const FormObject& object, int64_t message = 0);
    void ReportClick(const FormObject& object);
    void CommitEdit();
    /// Brings the other radio buttons or lists of its group in line with the object.
    void LeadGroup(const FormObject& object);

    Host& host_;
    std::wstring name_;
    std::deque<FormObject> objects_;
    /// Changes that were made before the design was known.
    std::vector<std::pair<std::wstring, Change>> early_changes_;
    std::deque<Happening> pending_;
    std::unique_ptr<FormWindow> window_;
    FormObject* focused_ = nullptr;
    bool is_edited_ = false;
    bool is_updating_ = false;
    int16_t page_ = 1;
};

}  // namespace devhost
