/*
 * Shows a table's form in two windows: as its designer sees it, and as a list with an area per
 * record. Both create passive areas while the form is being prepared, on the port of its window,
 * and hand them to the `draw` callable of a picture object. That callable shares ownership of the
 * areas, so they last as long as the picture keeps it.
 */
#include "devhost/table_forms/form_views.h"

#include <deque>
#include <memory>

#include "devhost/database/table.h"
#include "devhost/forms/form_window.h"
#include "devhost/forms/forms.h"
#include "devhost/host.h"
#include "devhost/table_forms/passive_area.h"

namespace devhost {
namespace {

/// A record's heading, and its area to the right.
class ListRow {
public:
    static constexpr int16_t kHeight = 40;

    // `RECT` starts with the left edge and `HostRect` with the top, hence the two orders of the
    // same bounds.
    ListRow(Host& host, const TableForm& form, mac::Port port, HostRect bounds)
        : heading_(form.Heading(host)),
          bounds_{bounds.left, bounds.top, bounds.right, bounds.bottom},
          area_(
              host, PassiveArea::Use::kOutput, form, port,
              {bounds.top, static_cast<int16_t>(bounds.left + kHeadingWidth), bounds.bottom, bounds.right}) {}

    void Draw(HDC dc) {
        RECT cell = bounds_;
        ::SelectObject(dc, ::GetStockObject(DEFAULT_GUI_FONT));
        ::SetBkMode(dc, TRANSPARENT);
        ::DrawTextW(dc, heading_.c_str(), -1, &cell, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
        cell.left += kHeadingWidth;
        ::DrawEdge(dc, &cell, EDGE_ETCHED, BF_RECT);
        area_.Send(AreaEvent::kUpdate);
    }

private:
    static constexpr int16_t kHeadingWidth = 160;

    std::wstring heading_;
    RECT bounds_;
    PassiveArea area_;
};

std::shared_ptr<std::deque<ListRow>> MakeRows(Host& host, const TableForm& form, mac::Port port,
                                              HostRect room) {
    // A deque builds the rows in place and does not move them, as an area can be neither copied
    // nor moved. The shared pointer still lets the drawing callable be copied.
    const auto rows = std::make_shared<std::deque<ListRow>>();
    Table& table = form.GetTable(host);
    // Heading and area are made for the table's current record, so the loop has to move it for
    // each row. The former position is put back afterwards.
    const int32_t current = table.Position();
    // A row that fits in part is left out: a height of 210 gives five rows.
    const int32_t fitting = (room.bottom - room.top) / ListRow::kHeight;
    for (int32_t position = 1; position <= fitting && table.Goto(position); ++position) {
        room.bottom = static_cast<int16_t>(room.top + ListRow::kHeight);
        rows->emplace_back(host, form, port, room);
        room.top = room.bottom;
    }
    table.Goto(current);
    return rows;
}

}  // namespace

void RunFormEditor(Host& host, TableForm& form) {
    // The picture owns the area, which so closes before the window does.
    PassiveArea* area = nullptr;
    const auto prepare = [&](Form& editor) {
        FormObject& picture = editor.At(L"vArea");
        const auto design = std::make_shared<PassiveArea>(host, PassiveArea::Use::kDesign, form,
                                                          editor.Window()->Port(), picture.bounds);
        picture.draw = std::bind_front(&PassiveArea::DrawDesign, design);
        area = design.get();
    };
    host.Get<Forms>().Ask(L"HostFormEditor", prepare, [&](Form& editor, const Form::Step& step) {
        if (step.object != L"bProperties") return false;
        // Changes the caller's form and not the area's copy, so a window opened from that form
        // later starts with the new block.
        area->EditProperties(form.stored_data);
        ::SetForegroundWindow(editor.Window()->Handle());
        return false;
    });
}

void RunRecordList(Host& host, const TableForm& form) {
    host.Get<Forms>().Ask(L"HostList", [&](Form& list) {
        FormObject& picture = list.At(L"vRows");
        picture.draw = [rows = MakeRows(host, form, list.Window()->Port(), picture.bounds)](HDC dc) {
            for (ListRow& row : *rows) row.Draw(dc);
        };
    });
}

}  // namespace devhost
