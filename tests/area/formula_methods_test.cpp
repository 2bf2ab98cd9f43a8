// Formulas whose methods change what the window shows.

#include "area/sheet_area.h"
#include "devhost/services/variables.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "values/numbers.h"

namespace {

using devhost::Value;

std::vector<uint32_t> PixelsOf(HWND window) {
    RECT area;
    ::GetClientRect(window, &area);
    std::vector<uint32_t> pixels(static_cast<size_t>(area.right) * area.bottom);
    const HDC window_dc = ::GetDC(window);
    const HDC dc = ::CreateCompatibleDC(window_dc);
    const HBITMAP bitmap = ::CreateCompatibleBitmap(window_dc, area.right, area.bottom);
    const HGDIOBJ before = ::SelectObject(dc, bitmap);
    ::BitBlt(dc, 0, 0, area.right, area.bottom, window_dc, 0, 0, SRCCOPY);
    ::SelectObject(dc, before);
    BITMAPINFO format = {.bmiHeader = {.biSize = sizeof(BITMAPINFOHEADER),
                                       .biWidth = area.right,
                                       .biHeight = -area.bottom,
                                       .biPlanes = 1,
                                       .biBitCount = 32}};
    ::GetDIBits(dc, bitmap, 0, area.bottom, pixels.data(), &format, DIB_RGB_COLORS);
    ::DeleteObject(bitmap);
    ::DeleteDC(dc);
    ::ReleaseDC(window, window_dc);
    return pixels;
}

class FormulaMethods : public testing::Test {
protected:
    FormulaMethods() { window_.Show(); }
    ~FormulaMethods() override { TestHost().Get<devhost::Variables>().Clear(); }

    void Enter(const wchar_t* cell, const wchar_t* text) {
        Sheet().SetCellValue(At(cell), std::make_unique<VText>(text));
    }
    void Store(const wchar_t* cell, double number) {
        Sheet().SetCellValue(At(cell), std::make_unique<VReal>(number), tsEntry::kRaw);
    }
    [[nodiscard]] tsTessera& Sheet() const { return window_.Sheet(); }

    void ExpectRestAfterSettling(RecordingMethod& method) {
        window_.Settle();
        EXPECT_GT(method.TakeCalls().size(), 0u);
        window_.Settle();
        EXPECT_EQ(method.TakeCalls().size(), 0u) << "in idle time";
    }

    SheetWindow window_;
    Value& count_ = TestHost().Get<devhost::Variables>().At(L"Count");
};

TEST_F(FormulaMethods, TwoThatStoreTheSameEachTimeComeToRest) {
    RecordingMethod first(L"First", [&] {
        Store(L"A5", 1);
        return Value::Real(1);
    });
    RecordingMethod second(L"Second", [&] {
        Store(L"A6", 2);
        return Value::Real(2);
    });
    Enter(L"B1", L"=First");
    Enter(L"B2", L"=Second");
    ExpectRestAfterSettling(first);
    EXPECT_EQ(Sheet().GetCellNumber(At(L"A6")), 2);
}

TEST_F(FormulaMethods, OneThatStoresSomethingNewEachTimeComesToRest) {
    RecordingMethod next(L"Next", [&] {
        Store(L"A5", Sheet().GetCellNumber(At(L"A5")).value_or(0) + 1);
        return Value::Real(1);
    });
    Enter(L"B1", L"=Next+A5");
    Enter(L"B2", L"=Next");
    ExpectRestAfterSettling(next);
}

TEST_F(FormulaMethods, OneThatCountsUpAVariableInACellComesToRest) {
    count_ = Value::Real(0);
    Sheet().SetVariableCell(At(L"A1"), L"Count");
    RecordingMethod next(L"Next", [&] {
        count_ = Value::Real(count_.AsReal() + 1);
        return Value::Real(1);
    });
    Enter(L"B1", L"=Next");
    ExpectRestAfterSettling(next);

    // Anybody else's change of the variable still counts.
    count_ = Value::Real(100);
    ExpectRestAfterSettling(next);
}

// The window showed the value from before.
TEST_F(FormulaMethods, TheWindowShowsWhatAMethodHasWritten) {
    Sheet().SetVariableCell(At(L"D1"), L"Count");
    const RecordingMethod both(L"Both", [&] {
        const double number = Sheet().GetCellNumber(At(L"A1")).value_or(0);
        Store(L"A5", number);
        count_ = Value::Real(number);
        return Value::Real(number);
    });
    Enter(L"B1", L"=Both");
    for (const wchar_t* number : {L"10", L"222"}) {
        Enter(L"A1", number);
        window_.Settle();
        const std::vector<uint32_t> shown = PixelsOf(window_.Handle());
        ::RedrawWindow(window_.Handle(), nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
        EXPECT_TRUE(shown == PixelsOf(window_.Handle())) << number;
    }
}

// Three cells showed 10 and their sum 21, until everything was calculated anew.
TEST_F(FormulaMethods, ASumFollowsMethodsThatBuildOnEachOther) {
    const auto copy = [&](const wchar_t* from, const wchar_t* to) {
        return [&, from, to] {
            const double number = Sheet().GetCellNumber(At(from)).value_or(0);
            Store(to, number);
            return Value::Real(number);
        };
    };
    const RecordingMethod first(L"First", copy(L"A1", L"A2"));
    const RecordingMethod second(L"Second", copy(L"A2", L"A3"));
    const RecordingMethod third(L"Third", copy(L"A3", L"A4"));
    Enter(L"B1", L"=Third");
    Enter(L"B2", L"=Second");
    Enter(L"B3", L"=First");
    Enter(L"B4", L"=SUM(B1:B3)");
    window_.Settle();
    Enter(L"A1", L"10");
    window_.Settle();
    EXPECT_EQ(Sheet().GetCellNumber(At(L"B4")), 30);
}

}  // namespace
