// Sheets that read each other by address, by name and by text show what they would if all of them were
// computed afresh, whichever of them changes, closes, opens again or meets another record.

#include <memory>
#include <vector>

#include "devhost/window/area_window.h"
#include "documents/native/native_document.h"
#include "robustness/cases.h"
#include "sheet/editing/edit_lines.h"
#include "sheet/shared_state.h"
#include "support/sample_database.h"
#include "support/test_host.h"
#include "support/test_sheet.h"
#include "values/streams/handle_stream.h"

namespace {

constexpr const wchar_t* kAreas[] = {L"Stock", L"Orders", L"Costs", L"Sales", L"Taxes", L"Report"};
constexpr int32_t kRows = 6;

/// "@" is an area further up, "#" the row above, and "&" any row of another area.
constexpr std::wstring_view kFormulas[] = {
    L"=@.A&+1",
    L"=SUM(@.A1:A&)+A#",
    L"=@.Rate*2",
    L"=Rate+1",
    L"=CELL(\"A#\")+1",
    L"=SUM(RANGE(\"A1\";\"A#\"))",
    L"=[Products]Price+@.A&",
    L"=A#*2",
};

class RandomAreas : public testing::Test {
protected:
    struct Area {
        std::unique_ptr<devhost::AreaWindow> window;
        std::unique_ptr<VOwnedHandle> closed;  ///< The document while the area is closed.
    };

    [[nodiscard]] static tsTessera& SheetOf(const Area& area) {
        return *tsSharedState::FindSheet(area.window->Reference());
    }

    void Note(size_t index, const std::wstring& text) const {
        const std::wstring line = kAreas[index] + (L' ' + text);
        case_->Note({line.begin(), line.end()});
    }

    void Open(size_t index) {
        Area& area = areas_[index];
        Note(index, L"opens");
        area.window = std::make_unique<devhost::AreaWindow>(TestHost(), kAreas[index],
                                                            devhost::AreaSetup{.object_name = kAreas[index]});
        if (!area.closed) return;
        VHandleStream stream(*area.closed);
        stream.OpenReading();
        ReadDocument(SheetOf(area), stream);
        area.closed.reset();
    }

    void Close(size_t index) {
        Area& area = areas_[index];
        Note(index, L"closes");
        area.closed = std::make_unique<VOwnedHandle>();
        VHandleStream stream(*area.closed);
        stream.OpenWriting();
        WriteDocument(SheetOf(area), stream);
        stream.CloseWriting();
        area.window.reset();
    }

    /// Nothing goes in a circle: an area reads those before it, and a row the one above.
    void Enter(size_t index, int32_t row, std::wstring_view text) {
        std::wstring entry;
        for (const wchar_t mark : text) {
            switch (mark) {
                case L'@': entry += kAreas[index == 0 ? 0 : case_->Below(index)]; break;
                case L'#': entry += std::to_wstring(row - 1); break;
                case L'&': entry += std::to_wstring(1 + case_->Below(kRows)); break;
                default: entry += mark;
            }
        }
        Note(index, L'A' + std::to_wstring(row) + L": " + entry);
        SheetOf(areas_[index]).SetCellValue({1, row}, std::make_unique<VText>(entry));
    }

    [[nodiscard]] std::wstring Results() const {
        std::wstring results;
        for (size_t index = 0; index < areas_.size(); ++index) {
            if (!areas_[index].window) continue;
            results += L'\n';
            results += kAreas[index];
            for (int32_t row = 1; row <= 2 * kRows; ++row)
                results += L'|' + SheetOf(areas_[index]).GetCellText({1, row}).ToWide();
        }
        return results;
    }

    void ChangeAnArea() {
        const size_t index = case_->Below(areas_.size());
        const int32_t row = 1 + static_cast<int32_t>(case_->Below(kRows));
        if (!areas_[index].window) {
            Open(index);
        } else if (case_->OneIn(6)) {
            Close(index);
            if (case_->OneIn(2)) Open(index);
        } else if (case_->OneIn(12)) {
            Note(index, L"gets row " + std::to_wstring(row));
            InsertLinesAsEdit(SheetOf(areas_[index]), {Axis::kRows, row, 1}, AdjustSelection::kNo);
        } else if (index > 0 && row > 1 && case_->OneIn(2)) {
            Enter(index, row, case_->OneOf(kFormulas));
        } else {
            Enter(index, row, std::to_wstring(case_->Below(100)));
        }
    }

    /// The host does not tell of it, and sheets follow with their next change.
    void GoToAnotherRecord() {
        const auto record = static_cast<int32_t>(1 + case_->Below(3));
        case_->Note("record " + std::to_string(record));
        database_.Products().Goto(record);
        for (const Area& area : areas_) {
            if (area.window) SheetOf(area).RecalcVolatileCells();
        }
    }

    void Run(Case& current) {
        case_ = &current;
        areas_ = std::vector<Area>(std::size(kAreas));
        for (size_t index = 0; index < areas_.size(); ++index) {
            Open(index);
            SheetOf(areas_[index]).AddCellName({1, 1}, VText(L"Rate"));
            for (int32_t row = 1; row <= kRows; ++row)
                Enter(index, row,
                      index == 0 || row == 1 ? std::wstring_view(L"5") : current.OneOf(kFormulas));
        }
        for (int step = 0; step < 30 && !HasFailure(); ++step) {
            current.OneIn(8) ? GoToAnotherRecord() : ChangeAnArea();
            const std::wstring results = Results();
            if (!current.OneIn(3)) continue;
            for (const Area& area : areas_) {
                if (area.window) SheetOf(area).Recalculate(tsRecalculation::kAll);
            }
            EXPECT_EQ(results, Results());
        }
        areas_.clear();
    }

private:
    SampleDatabase database_;
    std::vector<Area> areas_;
    Case* case_ = nullptr;
};

TEST_F(RandomAreas, ShowNoResultThatIsOlderThanWhatItReads) {
    RunCases(10, [&](Case& current) { Run(current); });
}

}  // namespace
