/*
 * Runs a table's form in a window whose menu steps through the records, adds one and prints. The
 * areas may hold contents that the record still lacks, so `Save` comes before moving on or
 * printing: it has the areas store them, then saves the table. `Show` goes the other way, making a
 * record current and having the areas load it. While the window exists, the table's idle setting
 * is off.
 */
#include "devhost/table_forms/record_window.h"

#include <filesystem>
#include <stdexcept>

#include "devhost/database/table.h"
#include "devhost/encoding.h"
#include "devhost/host.h"
#include "devhost/services/alerts.h"
#include "devhost/table_forms/form_printing.h"

namespace devhost {
namespace {

constexpr wchar_t kMenu[] = L"&Record";
constexpr SIZE kSize = {860, 480};
constexpr int16_t kEveryPage = 0;
constexpr int16_t kLaterPage = 2;

}  // namespace

RecordWindow::RecordWindow(Host& host, TableForm form)
    : host_(host),
      form_(std::move(form)),
      table_(form_.GetTable(host)),
      window_(host, form_.Heading(host),
              {.object_name = form_.object_name,
               .table = form_.table,
               .form_page = kEveryPage,
               .stored_data = form_.stored_data},
              kSize) {
    table_.settings.idle = false;
    for (const std::wstring& name : form_.other_areas) {
        other_areas_.push_back(std::make_unique<FormArea>(
            host_, mac::GetWindowPort(window_.Handle()), HostRect{0, 0, kSize.cy, kSize.cx},
            AreaSetup{.object_name = name, .table = form_.table, .form_page = kLaterPage}));
    }
    window_.Area().ShowPage(1, 0);
    window_.Area().Focus();
    window_.Area().will_close = [this] { Save(); };
    AddMenu();
}

RecordWindow::~RecordWindow() {
    // `will_close` leads to `Save`, which uses the other areas, so the area is closed here, while
    // the members still exist.
    window_.Area().Close(true);
    table_.settings.idle = true;
}

void RecordWindow::SendToAreas(AreaEvent code) {
    window_.Area().Send(code);
    for (const auto& area : other_areas_) area->Send(code);
}

void RecordWindow::Save() {
    // Has to come before the table is saved, or the record would miss what the areas hold. At
    // position 0 there is no record to save.
    SendToAreas(AreaEvent::kStoreDocument);
    if (table_.Position() != 0 && !table_.Save()) host_.Get<Alerts>().Alert(L"The record cannot be saved.");
}

void RecordWindow::Goto(int32_t position) {
    // Checked before saving, so a step past either end does nothing at all.
    if (position < 1 || position > table_.SelectionSize()) return;
    Save();
    Show(position);
}

void RecordWindow::Show(int32_t position) {
    table_.Goto(position);
    SendToAreas(AreaEvent::kLoadDocument);
    window_.SetTitle(form_.Heading(host_));
}

void RecordWindow::AddRecord() {
    Save();
    table_.AddRecord({});
    // Relies on a new record being the last of the selection.
    Show(table_.SelectionSize());
}

void RecordWindow::AddMenu() {
    AddStep(L"&Previous", -1);
    AddStep(L"&Next", 1);
    window_.Menus().Add(kMenu, {L"Ne&w Record", [this] { AddRecord(); }});
    window_.Menus().Add(kMenu, {});
    AddPrinting(L"Print &Form", [this] { PrintForm(host_, form_); });
    AddPrinting(L"Print Form to P&icture", [this] {
        const std::wstring file = std::filesystem::absolute(L"form.png");
        PrintFormToPicture(host_, form_, file);
        host_.Get<Alerts>().Alert(L"Printed to " + file);
    });
}

void RecordWindow::AddStep(const std::wstring& title, int32_t step) {
    window_.Menus().Add(kMenu, {title, [this, step] { Goto(table_.Position() + step); },
                                [this, step] {
                                    // The same range as in `Goto`: at record 1 of 3, a step of -1
                                    // leads to 0 and is ruled out, while a step of 1 leads to 2.
                                    const int32_t position = table_.Position() + step;
                                    return position >= 1 && position <= table_.SelectionSize();
                                }});
}

void RecordWindow::AddPrinting(const std::wstring& title, std::function<void()> print) {
    window_.Menus().Add(kMenu, {title, [this, print = std::move(print)] {
                                    // Printing opens an area of its own, which does not see what
                                    // this window's areas have yet to store.
                                    Save();
                                    // File system errors are runtime errors too, so a former file
                                    // that cannot be removed also ends in an alert.
                                    try {
                                        print();
                                    } catch (const std::runtime_error& failure) {
                                        host_.Get<Alerts>().Alert(Decode(failure.what(), Encoding::kUtf8));
                                    }
                                }});
}

}  // namespace devhost
