#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "devhost/value.h"
#include "graphics/pictures/image_data.h"
#include "robustness/mutation.h"
#include "support/test_area.h"

/// A small area, off screen or in a window that is never shown, driven by scripts that know it as `$s`. No
/// variable outlives it.
class ScriptedArea {
public:
    struct OffScreen {};

    explicit ScriptedArea(devhost::AreaSetup setup = {});
    explicit ScriptedArea(OffScreen);
    ~ScriptedArea();

    [[nodiscard]] tsTessera& Sheet() const { return *tsPlugIn::Find(reference_)->GetSheet(); }
    /// Only of an area that has one.
    [[nodiscard]] SheetWindow& Window() const { return *window_; }

    [[nodiscard]] bool IsOpen() const { return tsPlugIn::Find(reference_) != nullptr; }
    /// Without a question, even in the middle of a call. The window stays.
    void Close();

    /// Answers the first language error, or 0. A line that cannot be understood fails the test.
    int Try(std::string_view script);
    /// Answers what the script prints, its lines joined by "|". A language error fails the test.
    std::string Run(std::string_view script);
    /// What the scripts' alerts have said since this was last asked, in UTF-8.
    std::string TakeAlerts() { return std::exchange(alerts_, {}); }
    [[nodiscard]] static devhost::Value& Variable(std::wstring_view name);

    /// Fills the top left corner with a little of everything that commands can put into a document.
    void Furnish();
    /// Does nothing off screen, or once the area is closed.
    void Draw();
    /// Fails the test unless a new document can be loaded and computed.
    void ExpectWorking();

private:
    void SetVariables() const;

    std::unique_ptr<SheetWindow> window_;
    uint32_t reference_;
    std::string alerts_;
};

/// A picture of a few bytes.
[[nodiscard]] std::unique_ptr<VImageData> MakeSmallMetafile();
[[nodiscard]] Bytes MakeSmallPict();
