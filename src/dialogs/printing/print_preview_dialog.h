#pragma once

#include <optional>

#include "dialogs/printing/page_displayer.h"
#include "forms/dialog/dial_orbis.h"
#include "sheet/input/output.h"
#include "sheet/printing/sheet_pages.h"

/// Shows a sheet's printed pages one at a time, and prints them. It closes at once, with an alert, when there
/// is no page to show.
class tsPrintPreviewDialog : public VDialOrbis {
public:
    explicit tsPrintPreviewDialog(tsTessera& sheet);

private:
    std::unique_ptr<VPlugIn> CreateAreaObject(const VObjectName& name, AreaParameters& parameters) override;
    bool PrepareDialog() override;
    bool InitDialog() override;
    void HandleObjectEvent(const VObjectName& name, int16_t page) override;

    /// Shows that page, if there is one. False when it gives no picture.
    bool ShowPage(int32_t number);
    /// Counts the pages anew, as the sheet or the paper may have changed, and shows one of them.
    void TurnTo(int32_t number);
    void Print();

    tsTessera& sheet_;
    const StOutput output_;
    std::optional<tsSheetPages> pages_;
    int32_t page_ = 1;
    VWeakRef<tsPageDisplayer> displayer_;  ///< Null when the host has made no area.
};

/// "Page %1 of %2" with the two numbers. What the pattern has after "%2" is not used, and without the marks
/// only a slash parts the numbers.
[[nodiscard]] std::wstring FormatPageNumber(std::wstring_view pattern, int32_t page, int32_t count);
