// Sheet areas for tests: one without a form, and one in a window of the dev host.
#pragma once

#include <string>
#include <vector>

#include "area/sheet_area.h"
#include "devhost/services/methods.h"
#include "devhost/window/area_window.h"
#include "support/test_sheet.h"

class OffScreenArea {
public:
    OffScreenArea() = default;
    OffScreenArea(const OffScreenArea&) = delete;
    OffScreenArea& operator=(const OffScreenArea&) = delete;
    ~OffScreenArea() { area_.Dispose(); }

    tsPlugIn& operator*() const { return area_; }
    tsPlugIn* operator->() const { return &area_; }
    [[nodiscard]] tsTessera& Sheet() const { return *area_.GetSheet(); }

private:
    tsPlugIn& area_ = tsPlugIn::MakeOffScreen();
};

/// The window is not shown until `Show`. The area has the focus.
class SheetWindow : public devhost::AreaWindow {
public:
    explicit SheetWindow(devhost::AreaSetup setup = {}, SIZE size = {640, 400});

    [[nodiscard]] tsPlugIn& PlugIn() const;
    [[nodiscard]] tsTessera& Sheet() const { return *PlugIn().GetSheet(); }
    EventRecord Send(AreaEvent code) const { return Area().Send(code); }
    /// A key event without a Windows message behind it. `modifiers` are the `kEvent...` bits.
    AreaAnswer PressKey(UINT virtual_key, uint16_t modifiers = 0) const;
    /// Serves the window until the delayed updates have come through.
    void Settle();
};

/// A host method that writes down its whole-number arguments, for a scope.
class RecordingMethod {
public:
    using Call = std::vector<int32_t>;

    /// `then` runs after each call is written down, and gives its result.
    explicit RecordingMethod(std::wstring name, std::function<devhost::Value()> then = nullptr);
    RecordingMethod(const RecordingMethod&) = delete;
    RecordingMethod& operator=(const RecordingMethod&) = delete;
    ~RecordingMethod();

    [[nodiscard]] const std::wstring& Name() const { return name_; }
    /// The calls since the last time.
    std::vector<Call> TakeCalls() { return std::exchange(calls_, {}); }

private:
    std::wstring name_;
    std::vector<Call> calls_;
};
