/*
 * Lays out the sheet's pages, shows one as a picture and prints on request. `PrepareDialog` has to
 * fill `pages_` before `ShowPage` can use it, and `InitDialog` then shows the first page. The
 * buttons go through `TurnTo`, which refreshes the pages before it picks one, while a zoom change
 * goes straight to the displayer. Errors in laying out, drawing or printing are reported by
 * alerts.
 */
#include "dialogs/printing/print_preview_dialog.h"

#include <algorithm>

#include "core/is_between.h"
#include "forms/area/plug_in.h"
#include "graphics/pictures/picture.h"
#include "host/engine/engine.h"
#include "host/plugin_strings.h"
#include "host/system/system.h"
#include "sheet/area_command.h"
#include "sheet/events/language_errors.h"
#include "sheet/printing/page_layout.h"
#include "sheet/printing/print_sheet.h"
#include "sheet/printing/sheet_printing.h"
#include "sheet/tessera.h"

namespace {

constexpr int16_t kZoomList = 12273;
constexpr int32_t kActualSizeItem = 5;
constexpr int16_t kPageNumberList = 12356;
constexpr int16_t kPageNumberItem = 165;

/// Large enough for the whole page, as far as the screen is.
VRect WindowFrameFor(VExtent page) {
    constexpr VExtent kAroundPage{25, 90};
    constexpr VExtent kLeftFree{30, 130};
    constexpr VPoint kCorner{20, 55};
    const VRect screen = VSystem::GetScreenRect();
    const HostBar bar = gEngine->GetHostBarHeight();
    const int32_t bar_height = bar.shown ? bar.height : 0;
    // The page's size plus a border, unless the screen has less room. On a screen 1000 wide, a
    // page of 600 gets a window of 625, and one of 1200 gets 970.
    return {kCorner.x, kCorner.y + bar_height,
            std::min(page.width + kAroundPage.width, screen.width - kLeftFree.width),
            std::min(page.height + kAroundPage.height, screen.height - kLeftFree.height - bar_height)};
}

/// Takes the text before the next mark, if that is `mark`, off the pattern, and the mark with it.
std::optional<std::wstring_view> TakeUpTo(std::wstring_view& pattern, std::wstring_view mark) {
    // Only the first place with the mark's first character is tried. If another mark stands there,
    // the pattern is left as it was.
    const size_t place = pattern.find(mark.front());
    if (place == pattern.npos || !pattern.substr(place).starts_with(mark)) return std::nullopt;
    // The view moves past the mark, while the old one is cut down to the text before it.
    return std::exchange(pattern, pattern.substr(place + mark.size())).substr(0, place);
}

}  // namespace

std::wstring FormatPageNumber(std::wstring_view pattern, int32_t page, int32_t count) {
    // The marks are taken from left to right: "Page %1 of %2" gives "Page " and then " of ", so
    // page 3 of 12 reads "Page 3 of 12".
    const std::wstring prefix(TakeUpTo(pattern, L"%1").value_or(L""));
    const std::wstring middle(TakeUpTo(pattern, L"%2").value_or(L"/"));
    return prefix + std::to_wstring(page) + middle + std::to_wstring(count);
}

tsPrintPreviewDialog::tsPrintPreviewDialog(tsTessera& sheet)
    : VDialOrbis(nullptr, "TSPrintPreview"), sheet_(sheet), output_(sheet) {
    SetWindowStyle(VFormStyle::kDocument, true, false, true);
    SetWindowFrame(WindowFrameFor(GetPageSize(sheet)));
}

std::unique_ptr<VPlugIn> tsPrintPreviewDialog::CreateAreaObject(const VObjectName& name,
                                                                AreaParameters& parameters) {
    if (name != "vPreview") return nullptr;
    auto area = std::make_unique<VPlugIn>(this, L"vPreview", parameters);
    displayer_ = &area->MakeSubFrame<tsPageDisplayer>();
    area->SetContentView(displayer_);
    return area;
}

bool tsPrintPreviewDialog::PrepareDialog() {
    AttachArea("vPreview");
    SetArrayFromResource("arZoom", FourCC("STR#"), kZoomList);
    // The result is false when the layout fails, after the alert.
    return AlertingOfErrors([&] { pages_.emplace(sheet_, *sheet_.Printing().GetPrintSession(), true); });
}

bool tsPrintPreviewDialog::InitDialog() {
    // Only the list needs setting, as the displayer itself starts at 100 percent.
    SetObjectValue("arZoom", kActualSizeItem);
    SetObjectEnabled("bPrint", sheet_.IsAreaCommandAllowed(area_command::kPrint));
    return ShowPage(1);
}

void tsPrintPreviewDialog::HandleObjectEvent(const VObjectName& name, int16_t /*page*/) {
    if (name == "bPrevious") TurnTo(page_ - 1);
    if (name == "bNext") TurnTo(page_ + 1);
    // Asked again at the click, because the button's state was set when the dialog opened.
    if (name == "bPrint" && sheet_.IsAreaCommandAllowed(area_command::kPrint)) Print();
    if (name == "arZoom" && displayer_)
        displayer_->SetZoom(GetArrayElementText("arZoom", GetObjectValue("arZoom")).GetLong());
}

bool tsPrintPreviewDialog::ShowPage(int32_t number) {
    const int32_t count = pages_->GetPageCount();
    // A number out of range leaves the current page, its picture and the buttons alone. With no
    // pages at all, even 1 is refused.
    if (!IsBetween(number, 1, count)) return false;
    page_ = number;
    std::shared_ptr<VPicture> picture;
    AlertingOfErrors([&] {
        picture = pages_->MakePicture(number);
        RequireDirectly(picture != nullptr, kErrorCommandFailed);
    });
    // After a failure the picture is null, which empties the view rather than leaving the previous
    // page under the new number.
    if (displayer_) displayer_->SetPicture(picture);
    SetObjectEnabled("bPrevious", number > 1);
    SetObjectEnabled("bNext", number < count);
    SetObjectText("pageholder",
                  FormatPageNumber(PlugInString(kPageNumberList, kPageNumberItem), number, count));
    return picture != nullptr;
}

void tsPrintPreviewDialog::TurnTo(int32_t number) {
    // The refresh may leave fewer pages: a wish for page 5 shows page 3 when only three remain.
    if (AlertingOfErrors([&] { pages_->Refresh(*sheet_.Printing().GetPrintSession()); }))
        ShowPage(std::min(number, pages_->GetPageCount()));
}

void tsPrintPreviewDialog::Print() {
    AlertingOfErrors([&] { PrintSheet(sheet_, {.dialog = true, .page = page_}); });
    // Done even when printing failed. It lays the pages out again and stays on the current one if
    // it still exists.
    TurnTo(page_);
}
