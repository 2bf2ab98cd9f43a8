/*
 * Holds the state of one form between the user and the plug-in. What the user does changes the
 * objects at once but only queues the news of it in `pending_`; the plug-in hears nothing until
 * `Deliver` works through that queue, stopping at an entry that ends a step. Changes by name go
 * through `Apply`, which stores those made before the form has a name, for `Open` to repeat on the
 * designed objects. `focused_` points into `objects_`, so `Close` must clear it before `Open`
 * rebuilds them.
 */
#include "devhost/forms/form.h"

#include <algorithm>
#include <stdexcept>

#include "devhost/encoding.h"
#include "devhost/forms/form_window.h"
#include "devhost/forms/object_actions.h"

namespace devhost {

Form::Form(Host& host) : host_(host) {}

Form::~Form() {
    Close();
}

void Form::Open(std::wstring name, const FormDesign& design, const std::wstring& title, HostRect frame) {
    Close();
    name_ = std::move(name);
    objects_.clear();
    for (const ObjectDesign& object : design.objects) objects_.emplace_back(object);
    // A page chosen before opening is kept in `page_`, and the new tab objects have yet to be told
    // of it.
    SetPage(page_);
    // With a name set, `Apply` works on the designed objects instead of storing the change again.
    for (const auto& early : std::exchange(early_changes_, {})) Apply(early.first, early.second);
    window_ =
        std::make_unique<FormWindow>(host_, *this, title.empty() ? design.title : title, design.size, frame);
    window_->OpenAreas();
    Refresh();
}

void Form::Close() {
    if (window_) window_->CloseAreas();
    window_.reset();
    pending_.clear();
    focused_ = nullptr;
    is_edited_ = is_updating_ = false;
}

FormObject* Form::Find(std::wstring_view pattern) {
    const auto found = std::ranges::find_if(objects_, [&](const FormObject& object) {
        // The pattern "@" alone would also match an empty name.
        return !object.name.empty() && MatchesName(object.name, pattern);
    });
    return found == objects_.end() ? nullptr : &*found;
}

FormObject& Form::At(std::wstring_view pattern) {
    if (FormObject* object = Find(pattern)) return *object;
    throw std::runtime_error("no object " + Encode(pattern, Encoding::kUtf8));
}

void Form::Apply(std::wstring_view pattern, const Change& change) {
    if (name_.empty()) {
        early_changes_.emplace_back(pattern, change);
        // A stand-in, so that what was set can be read back.
        if (pattern.find(L'@') == pattern.npos && !Find(pattern))
            objects_.emplace_back(ObjectDesign()).name = pattern;
    }
    for (FormObject& object : objects_) {
        if (object.name.empty() || !MatchesName(object.name, pattern)) continue;
        change(object);
        LeadGroup(object);
    }
    Refresh();
}

void Form::LeadGroup(const FormObject& object) {
    for (FormObject& other : objects_) {
        // A radio button that goes on turns the rest of its group off; one that goes off leaves
        // them as they are. Lists copy the number either way.
        if (other.IsRadioBeside(object) && object.number != 0) other.number = 0;
        if (other.IsListBeside(object)) other.number = object.number;
    }
}

void Form::Refresh() {
    if (window_ && !is_updating_) window_->Refresh();
}

void Form::SetUpdating(bool updating) {
    is_updating_ = updating;
    Refresh();
}

void Form::SetPage(int16_t page) {
    page_ = page;
    for (FormObject& object : objects_) {
        if (object.turns_pages) object.number = page;
    }
    Refresh();
}

bool Form::IsShown(const FormObject& object) const {
    return object.visible && (object.page == ObjectDesign::kEveryPage || object.page == page_);
}

void Form::Focus(FormObject& object) {
    if (focused_ == &object) return;
    // The events are queued as data change, losing focus, getting focus. `focused_` must still be
    // the old object for the first two.
    CommitEdit();
    if (focused_) Report(FormEvent::kLosingFocus, *focused_);
    if (window_) window_->PassAreaFocus(focused_, object);
    focused_ = &object;
    Report(FormEvent::kGettingFocus, object);
}

void Form::CommitEdit() {
    // Only `Type` sets the flag, after it has moved the focus, so `focused_` is not null below.
    // Clearing it here makes an edit report once.
    if (!std::exchange(is_edited_, false)) return;
    focused_->ApplyLimits();
    Report(FormEvent::kDataChange, *focused_);
    Refresh();
}

void Form::Click(FormObject& object) {
    CommitEdit();
    if (object.kind == ObjectKind::kCheck) {
        // Two states go 0, 1, 0; three go 0, 1, 2, 0.
        object.number = (static_cast<int32_t>(object.number) + 1) % (object.three_state ? 3 : 2);
    } else if (object.kind == ObjectKind::kRadio || object.kind == ObjectKind::kButton) {
        object.number = 1;
        LeadGroup(object);
    }
    ReportClick(object);
}

void Form::Type(FormObject& object, std::wstring text) {
    Focus(object);
    // The key is worked out from the new text: "ab" gives "b", and an empty text gives a
    // backspace. The unsigned casts below keep codes above 127 from turning negative.
    const std::string last = Encode(text.empty() ? L"\b" : text.substr(text.size() - 1), Encoding::kMacRoman);
    Report(FormEvent::kKeystroke, object, static_cast<uint8_t>(last[0]));
    object.SetTyped(std::move(text));
    is_edited_ = true;
    Report(FormEvent::kAfterKeystroke, object, static_cast<uint8_t>(last[0]));
    Refresh();
}

void Form::Choose(FormObject& object, int32_t element) {
    CommitEdit();
    object.number = element;
    LeadGroup(object);
    if (object.turns_pages) page_ = static_cast<int16_t>(element);
    ReportClick(object);
}

void Form::DoubleClick(FormObject& object) {
    Report(FormEvent::kDoubleClick, object);
}

bool Form::ClickButtonThat(bool ObjectDesign::*flag) {
    const auto button = std::ranges::find_if(
        objects_, [&](const FormObject& object) { return object.*flag && IsUsable(object); });
    if (button == objects_.end()) return false;
    Click(*button);
    return true;
}

void Form::Return() {
    if (focused_ && focused_->kind == ObjectKind::kButton && IsUsable(*focused_)) return Click(*focused_);
    // The entering button counts only while the edit box holds text that has not been committed.
    FormObject* entering = is_edited_ ? Find(focused_->entering_button) : nullptr;
    if (entering && IsUsable(*entering)) return Click(*entering);
    ClickButtonThat(&ObjectDesign::is_default);
}

bool Form::Escape() {
    if (std::ranges::any_of(objects_, &ObjectDesign::cancels)) return ClickButtonThat(&ObjectDesign::cancels);
    Abandon();
    return true;
}

void Form::Report(FormEvent event, const FormObject& object, int64_t message) {
    if (!window_) return;
    // The record is filled in now, since the pointer may be elsewhere by the time of delivery.
    const EventRecord record = {.what = message != 0 ? EventCode::kKeyDown : EventCode::kNull,
                                .message = message,
                                .where = window_->PointerWithin(object)};
    pending_.push_back({.event = event, .object = object.name, .record = record});
}

void Form::ReportClick(const FormObject& object) {
    if (object.accepts) AddTypedTexts(*this);
    RunActions(*this, object);
    Report(FormEvent::kClick, object);
    // The step is queued behind the click, so the procedure hears of the click before `Deliver`
    // returns the step.
    pending_.push_back({.step = Step{object.name, object.accepts || object.cancels, object.cancels}});
    Refresh();
}

std::optional<Form::Step> Form::Deliver(FormEventProc procedure) {
    while (!pending_.empty()) {
        Happening next = std::move(pending_.front());
        // The entry comes off before the call because the procedure may change the queue: `End`
        // puts its step in front, and the loop meets it next.
        pending_.pop_front();
        if (next.step) return next.step;
        const CountedText255 name = ToCounted(next.object);
        if (procedure) procedure(Reference(), &next.record, &name, next.event);
    }
    return std::nullopt;
}

}  // namespace devhost
