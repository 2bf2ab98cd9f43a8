/*
 * Prints a table's form either on a printer, page by page, or into one tall bitmap. Both ways
 * describe a `Page` in points, open a `PassiveArea` for printing, ask it through `StartPrinting`
 * how tall it wants to be, and have it draw in a band under the heading. On paper, `PrintPages`
 * repeats the band until the area has nothing left or makes no progress. For a picture, the page
 * is made as tall as the area needs, recorded as a metafile and played onto the bitmap.
 */
#include "devhost/table_forms/form_printing.h"

#include <algorithm>
#include <filesystem>
#include <memory>
#include <stdexcept>

#include "abi/mac_layer/form_printing.h"
#include "devhost/host.h"
#include "devhost/services/printing.h"
#include "devhost/table_forms/passive_area.h"
#include "devhost/window/png_file.h"

namespace devhost {
namespace {

constexpr int kPointsPerInch = 72;

// The margin of a page, in points.
constexpr int kMargin = 36;
constexpr int kHeadingSize = 12;
// The heading takes up twice its own size, so the area starts at 36 + 24 = 60 points.
constexpr int kAreaTop = kMargin + 2 * kHeadingSize;
constexpr int kPictureWidth = 612;
// In points. It limits the size of the bitmap and keeps the band's edges within the 16 bits that
// `Band` casts them to.
constexpr int kTallestPicture = 12'000;

struct PortDisposer {
    void operator()(mac::Port port) const { mac::DisposePort(port); }
};
using OwnedPort = std::unique_ptr<mac::PortRecord, PortDisposer>;
using OwnedDC = std::unique_ptr<HDC__, decltype(&::DeleteDC)>;

void Require(bool succeeded, const char* failure) {
    if (!succeeded) throw std::runtime_error(failure);
}

/// How the points of a page map to a device's pixels.
struct Page {
    // A printer's pixels count from the corner of its printable area, so the offset is negative
    // there: at 600 pixels per inch, with an unprintable edge of 100 pixels, x = 36 gives 300 -
    // 100 = 200.
    [[nodiscard]] POINT ToDevice(int x, int y) const {
        return {::MulDiv(x, resolution.cx, kPointsPerInch) + offset.x,
                ::MulDiv(y, resolution.cy, kPointsPerInch) + offset.y};
    }
    /// The room for a band of that height, below the heading.
    [[nodiscard]] HostRect Band(int64_t height) const {
        return {kAreaTop, kMargin, static_cast<int16_t>(kAreaTop + height),
                static_cast<int16_t>(size.cx - kMargin)};
    }
    // A page 792 points high has room for 792 - 36 - 60 = 696, which makes a band from 60 to 756.
    [[nodiscard]] int64_t Room() const { return size.cy - kMargin - kAreaTop; }

    SIZE size;
    SIZE resolution;
    POINT offset = {};
};

Page PageOf(HDC printer) {
    const auto ask = [&](int capability) { return ::GetDeviceCaps(printer, capability); };
    const SIZE resolution = {ask(LOGPIXELSX), ask(LOGPIXELSY)};
    return {{::MulDiv(ask(PHYSICALWIDTH), kPointsPerInch, resolution.cx),
             ::MulDiv(ask(PHYSICALHEIGHT), kPointsPerInch, resolution.cy)},
            resolution,
            {-ask(PHYSICALOFFSETX), -ask(PHYSICALOFFSETY)}};
}

void DrawHeading(HDC dc, const Page& page, const std::wstring& heading) {
    LOGFONTW description = {};
    description.lfHeight = -::MulDiv(kHeadingSize, page.resolution.cy, kPointsPerInch);
    description.lfWeight = FW_BOLD;
    std::wstring_view(L"Arial").copy(description.lfFaceName, LF_FACESIZE - 1);
    // The former font is kept to be selected again, because a font must not be deleted while it is
    // selected.
    const HGDIOBJ former = ::SelectObject(dc, ::CreateFontIndirectW(&description));
    const POINT corner = page.ToDevice(kMargin, kMargin);
    ::TextOutW(dc, corner.x, corner.y, heading.data(), static_cast<int>(heading.size()));
    ::DeleteObject(::SelectObject(dc, former));
}

/// The height that the area asks for, in points.
int64_t StartPrinting(PassiveArea& area) {
    // An area that does not answer that it prints counts as having no height.
    const bool prints = AnswerOf(area.Send(AreaEvent::kPrintStart)) == AreaAnswer::kPrints;
    return prints ? area.Send(AreaEvent::kPrintHeight).message : 0;
}

void PrintBand(PassiveArea& area, HDC printer, const Page& page, int64_t height) {
    const HostRect band = page.Band(height);
    // Clipping here cuts off what the area draws beyond the right and bottom edges of its band.
    const POINT corner = page.ToDevice(band.right, band.bottom);
    ::SaveDC(printer);
    ::IntersectClipRect(printer, 0, 0, corner.x, corner.y);
    area.SetBounds(band);
    area.Send(AreaEvent::kPrintBand);
    ::RestoreDC(printer, -1);
}

bool PrintPages(Host& host, const TableForm& form, HDC printer) {
    const Page page = PageOf(printer);
    // Declared before the area, whose destructor still sends an event through this port.
    const OwnedPort port(mac::NewDevicePort(printer));
    mac::SetPrintingOffset(port.get(), page.offset);
    PassiveArea area(host, PassiveArea::Use::kPrinting, form, port.get(), page.Band(page.Room()));
    bool has_waited = false;
    // With room for 696, a wanted height of 1500 takes three pages if each band is used in full:
    // 696, 696 and 108. A wanted height of zero still yields one page with the heading.
    for (int64_t wanted = StartPrinting(area);;) {
        if (::StartPage(printer) <= 0) return false;
        DrawHeading(printer, page, form.Heading(host));
        if (wanted > 0) PrintBand(area, printer, page, std::min(wanted, page.Room()));
        if (::EndPage(printer) <= 0) return false;
        // An area that has nothing left may still ask for the room of its headers.
        if (wanted <= page.Room()) return true;
        const int64_t left = area.Send(AreaEvent::kPrintHeight).message;
        // A row that had no room in the band comes on the next page.
        if (left <= 0 || (left >= wanted && has_waited)) return true;
        // Remembers a round without progress. A second one in a row ends the printing, or an area
        // that never shrinks would fill pages for ever.
        has_waited = left >= wanted;
        wanted = left;
    }
}

/// Records the area on the whole page, in points.
HENHMETAFILE RecordArea(PassiveArea& area, const Page& page) {
    const OwnedDC screen(::CreateCompatibleDC(nullptr), ::DeleteDC);
    // The frame is measured in hundredths of a millimetre. Converting by the screen's size makes
    // one point of the page one pixel of the recording: on a screen 500 mm and 2000 pixels wide,
    // 612 becomes 15300.
    const auto hundredths = [&](int units, int millimetres, int pixels) {
        return ::MulDiv(units, ::GetDeviceCaps(screen.get(), millimetres) * 100,
                        ::GetDeviceCaps(screen.get(), pixels));
    };
    const RECT frame = {0, 0, hundredths(page.size.cx, HORZSIZE, HORZRES),
                        hundredths(page.size.cy, VERTSIZE, VERTRES)};
    const HDC recorder = ::CreateEnhMetaFileW(nullptr, nullptr, &frame, nullptr);
    Require(recorder, "cannot record a picture");
    area.SetBounds(page.Band(page.Room()));
    // The temporary port is gone at the end of this statement, before the recorder is closed.
    area.Send(AreaEvent::kPrintBand, nullptr, OwnedPort(mac::NewDevicePort(recorder)).get());
    return ::CloseEnhMetaFile(recorder);
}

}  // namespace

void PrintForm(Host& host, const TableForm& form, const std::wstring& file) {
    Printing& printing = host.Get<Printing>();
    const OwnedDC printer(::CreateDCW(nullptr, printing.PrinterName().c_str(), nullptr, nullptr), ::DeleteDC);
    Require(printer != nullptr, "there is no printer");
    const std::wstring title = form.Heading(host);
    const std::wstring path = file.empty() ? file : std::filesystem::absolute(file).wstring();
    // The printer writes over a former file, and leaves the end of a longer one.
    if (!path.empty()) std::filesystem::remove(path);
    const DOCINFOW job = {sizeof job, title.c_str(), path.empty() ? nullptr : path.c_str(), nullptr, 0};
    Require(::StartDocW(printer.get(), &job) > 0, "the printer refuses the job");
    const bool printed = PrintPages(host, form, printer.get());
    // The last operand makes an aborted job count as failed even when the abort itself succeeds.
    Require((printed ? ::EndDoc(printer.get()) : ::AbortDoc(printer.get())) > 0 && printed,
            "the form could not be printed");
    if (file.empty()) printing.DeliverPrintedFile();
}

void PrintFormToPicture(Host& host, const TableForm& form, const std::wstring& file) {
    // Starts with empty bounds, since the height of the page depends on the area's answer;
    // `RecordArea` sets the real ones.
    PassiveArea area(host, PassiveArea::Use::kPrinting, form, mac::GetDefaultPort(), {});
    // An area of 300 points makes a page of 60 + 300 + 36 = 396, whose room is again 300, so a
    // single band holds it.
    const int64_t height = kAreaTop + StartPrinting(area) + kMargin;
    Require(height <= kTallestPicture, "the form is too tall for a picture");
    // The plug-in has recorded it in pixels of the screen.
    const OwnedDC screen(::CreateCompatibleDC(nullptr), ::DeleteDC);
    const int resolution = ::GetDeviceCaps(screen.get(), LOGPIXELSX);
    const Page page = {{kPictureWidth, static_cast<LONG>(height)}, {resolution, resolution}};
    const std::unique_ptr<HENHMETAFILE__, decltype(&::DeleteEnhMetaFile)> picture(RecordArea(area, page),
                                                                                  ::DeleteEnhMetaFile);

    // At 96 pixels per inch, 612 by 396 points become 816 by 528 pixels.
    const POINT corner = page.ToDevice(page.size.cx, page.size.cy);
    const RECT bounds = {0, 0, corner.x, corner.y};
    const std::unique_ptr<HBITMAP__, decltype(&::DeleteObject)> bitmap(
        ::CreateBitmap(corner.x, corner.y, 1, 32, nullptr), ::DeleteObject);
    Require(picture && bitmap, "cannot make a picture");
    {
        // The block deletes the DC first, so that the bitmap is no longer selected when it is
        // saved.
        const OwnedDC dc(::CreateCompatibleDC(nullptr), ::DeleteDC);
        ::SelectObject(dc.get(), bitmap.get());
        ::PatBlt(dc.get(), 0, 0, corner.x, corner.y, WHITENESS);
        DrawHeading(dc.get(), page, form.Heading(host));
        ::PlayEnhMetaFile(dc.get(), picture.get(), &bounds);
    }
    SaveAsPng(bitmap.get(), file);
}

}  // namespace devhost
