// Formulas whose methods change what the window shows.

#include <chrono>
#include <set>

#include "area/sheet_area.h"
#include "devhost/database/links.h"
#include "devhost/services/variables.h"
#include "sheet/content/compute_formulas.h"
#include "sheet/editing/line_reordering.h"
#include "sheet/editing/move_cells.h"
#include "sheet/links/column_checks.h"
#include "sheet/links/sheet_links.h"
#include "sheet/links/sources/array_column.h"
#include "support/sample_database.h"
#include "support/test_area.h"
#include "support/test_host.h"
#include "values/numbers.h"

namespace {

using devhost::Value;

// GetDIBits reads a bitmap and not a window, so the client area is first copied into a bitmap of
// its size. The result has one number for each pixel, row by row from the top, and two results are
// equal only if no pixel differs.
std::vector<uint32_t> PixelsOf(HWND window) {
    RECT area;
    ::GetClientRect(window, &area);
    std::vector<uint32_t> pixels(static_cast<size_t>(area.right) * area.bottom);
    const HDC window_dc = ::GetDC(window);
    const HDC dc = ::CreateCompatibleDC(window_dc);
    const HBITMAP bitmap = ::CreateCompatibleBitmap(window_dc, area.right, area.bottom);
    // The former object is kept to be selected again below, because GetDIBits requires that the
    // bitmap is in no device context.
    const HGDIOBJ before = ::SelectObject(dc, bitmap);
    ::BitBlt(dc, 0, 0, area.right, area.bottom, window_dc, 0, 0, SRCCOPY);
    ::SelectObject(dc, before);
    // The negative height asks for the top row first. At 32 bits a pixel no row needs padding, so
    // width times height numbers hold them all.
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

    // The first settling must have called the method, or the silence after it would prove nothing.
    // TakeCalls empties the record, so the second count holds just the calls of the second
    // settling.
    void ExpectRestAfterSettling(RecordingMethod& method) {
        window_.Settle();
        EXPECT_GT(method.TakeCalls().size(), 0u);
        window_.Settle();
        EXPECT_EQ(method.TakeCalls().size(), 0u) << "in idle time";
    }

    /// For one that changes the host's data each time. The formula follows that, but not all the time.
    void ExpectPeaceAfterSettling(RecordingMethod& method) {
        size_t calls = 0;
        size_t latest = 0;
        // Runs at least 12 rounds, and more while the latest one brought over two calls: with two
        // calls in the twelfth it ends there, with three in each it goes on to the limit of 200.
        for (int rounds = 0; rounds < 12 || (latest > 2 && rounds < 200); ++rounds) {
            window_.Settle();
            latest = method.TakeCalls().size();
            calls += latest;
        }
        EXPECT_GT(calls, 0u);
        const auto start = std::chrono::steady_clock::now();
        // The limit grows with the time taken, so that a slow machine does not fail the test. Four
        // rounds in half a second must bring fewer than 8 + 4 * 0.5 = 10 calls.
        for (int rounds = 0; rounds < 4; ++rounds) window_.Settle();
        const std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - start;
        EXPECT_LT(static_cast<double>(method.TakeCalls().size()), 8 + 4 * seconds.count());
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
    // B1 reads the cell that its own method changes: each call adds 1 to A5 and so puts the result
    // of B1 out of date again.
    Enter(L"B1", L"=Next+A5");
    Enter(L"B2", L"=Next");
    ExpectRestAfterSettling(next);
}

TEST_F(FormulaMethods, OneThatCountsUpAVariableInACellLeavesTheWindowInPeace) {
    count_ = Value::Real(0);
    Sheet().SetVariableCell(At(L"A1"), L"Count");
    RecordingMethod next(L"Next", [&] {
        count_ = Value::Real(count_.AsReal() + 1);
        return Value::Real(1);
    });
    Enter(L"B1", L"=Next");
    ExpectPeaceAfterSettling(next);
}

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
        // Taken before the forced repaint. If settling had left an old number standing somewhere,
        // the repaint would change its pixels.
        const std::vector<uint32_t> shown = PixelsOf(window_.Handle());
        ::RedrawWindow(window_.Handle(), nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
        EXPECT_TRUE(shown == PixelsOf(window_.Handle())) << number;
    }
}

// Each method copies a cell to the next one, and builds on what a formula further down has yet to write.
TEST_F(FormulaMethods, ASumFollowsMethodsThatBuildOnEachOther) {
    constexpr int32_t kMethods = 12;
    std::vector<std::unique_ptr<RecordingMethod>> methods;
    for (int32_t row = 1; row <= kMethods; ++row) {
        const std::wstring name = L"Step" + std::to_wstring(row);
        methods.push_back(std::make_unique<RecordingMethod>(name, [&, row] {
            const double number = Sheet().GetCellNumber({1, row}).value_or(0);
            Sheet().SetCellValue({1, row + 1}, std::make_unique<VReal>(number), tsEntry::kRaw);
            return Value::Real(number);
        }));
        // Step1 copies A1 to A2 and Step12 copies A12 to A13, but the formulas stand in reverse,
        // Step1 in B12 and Step12 in B1. Going down the column meets the end of the chain first.
        Sheet().SetCellValue({2, kMethods + 1 - row}, std::make_unique<VText>(L'=' + name));
    }
    Enter(L"C1", L"=SUM(B1:B12)");
    window_.Settle();
    Enter(L"A1", L"10");
    window_.Settle();
    EXPECT_EQ(Sheet().GetCellNumber(At(L"B1")), 10) << "in the window";
    Enter(L"A1", L"20");
    // No settling comes between the entry and this read, so the read itself has to bring the whole
    // chain up to date: twelve results of 20 are 240.
    EXPECT_EQ(Sheet().GetCellNumber(At(L"C1")), 240) << "for a program that reads it once";
}

// The first one would take all of the host's stack, and the second one all of its time.
TEST_F(FormulaMethods, OneThatAlwaysReplacesOrMovesItsFormulaComesToRest) {
    int32_t calls = 0;
    // Each call writes another text into the formula's own cell, first =Replace+1, then
    // =Replace+2, so what stands there is again a formula without a result.
    RecordingMethod replace(
        L"Replace", [&] { return Enter(L"B1", (L"=Replace+" + std::to_wstring(++calls)).c_str()), Value(); });
    RecordingMethod move(L"Move", [&] {
        Sheet().InsertLines(Axis::kRows, 1, 1, AdjustSelection::kYes);
        return Value();
    });
    Enter(L"B1", L"=Replace");
    ExpectRestAfterSettling(replace);
    Enter(L"B1", L"=Move");
    ExpectRestAfterSettling(move);
}

// Whoever goes through the cells would meet the formula again in the next one, for ever.
TEST_F(FormulaMethods, OneThatAlwaysMovesItsFormulaOnIsCalledAFewTimes) {
    constexpr tsRange kColumn{2, 1, 2, kEndOfSheet};
    // Each move gets the number of the call, which is also the row of the formula as long as the
    // calls move it down one by one: the first finds it in B1, the second in B2.
    const std::pair<const char*, std::function<void(int32_t)>> moves[] = {
        {"InsertCells",
         [&](int32_t) {
             MoveCells(Sheet(), kColumn, {2, 2}, tsMoveKind::kInsertShiftDown);
         }},
        {"Move Cells",
         [&](int32_t row) {
             MoveCells(Sheet(), {2, row, 2, row}, {2, row + 1}, tsMoveKind::kBlock);
         }},
        {"a sort",
         [&](int32_t row) {
             const tsRange cells{2, row, 2, row + 1};
             ReorderLines(Sheet(), Axis::kRows, cells, cells, {1, 0});
         }},
        {"another cell",
         [&](int32_t row) {
             Sheet().SetCellValue({2, row}, std::make_unique<VText>());
             Sheet().SetCellValue({2, row + 1}, std::make_unique<VText>(L"=Move"));
         }},
    };
    for (const auto& [name, move] : moves) {
        int32_t calls = 0;
        const RecordingMethod method(L"Move", [&] {
            // The limit ends the test even if the calls would not end by themselves. It then fails
            // below instead of hanging.
            if (++calls < 100) move(calls);
            return Value();
        });
        Enter(L"B1", L"=Move");
        ComputeFormulas(Sheet(), {tsRange::WholeSheet()});
        EXPECT_LT(calls, 10) << name;
        // After fewer than ten calls the formula is in row 10 at most, so the next case starts
        // without it.
        Sheet().DeleteLines(Axis::kRows, 1, 10, AdjustSelection::kYes);
    }
}

TEST_F(FormulaMethods, OneThatMovesEachOfItsFormulasOnceGivesThemAllTheirResults) {
    constexpr int32_t kFormulas = 12;
    std::set<int32_t> to_move;
    RecordingMethod method(L"Move", [&] {
        // The latest call is already recorded when the function runs, and its first argument is
        // the number in the formula, 3 for =Move(3). The set lets each number move the cells just
        // once.
        const int32_t number = method.TakeCalls().back().front();
        if (to_move.erase(number) != 0)
            MoveCells(Sheet(), {2, 1, 2, kEndOfSheet}, {2, 2}, tsMoveKind::kInsertShiftDown);
        return Value::Real(number);
    });
    for (int32_t row = 1; row <= kFormulas; ++row)
        Sheet().SetCellValue({2, row}, std::make_unique<VText>(L"=Move(" + std::to_wstring(row) + L')'));
    // The set is still empty here, so the formulas get their first results without a move.
    Sheet().Recalculate(tsRecalculation::kAll);
    for (int32_t number = 1; number <= kFormulas; ++number) to_move.insert(number);
    ComputeFormulas(Sheet(), {tsRange::WholeSheet()});
    // Twelve moves by one row take the formula with number 1 from B1 to B13 and the one with 12 to
    // B24, and each must hold its own number.
    for (int32_t number = 1; number <= kFormulas; ++number)
        EXPECT_EQ(Sheet().GetCellNumber({2, kFormulas + number}), number);
}

TEST_F(FormulaMethods, OneThatChangesALinkedArrayLeavesTheWindowInPeace) {
    for (const bool is_text : {false, true}) {
        SCOPED_TRACE(is_text ? "another text" : "one number more");
        Value& list = TestHost().Get<devhost::Variables>().At(L"list");
        int32_t calls = 0;
        RecordingMethod next(L"Next", [&] {
            ++calls;
            // The text array keeps its length of one and changes its content. The other array
            // grows too, to {3, 3, 3} at the third call.
            list = is_text ? Value::TextArray({std::to_wstring(calls)})
                           : Value::RealArray(std::vector<double>(calls, calls));
            return Value::Real(1);
        });
        list = is_text ? Value::TextArray({L"0"}) : Value::RealArray({0});
        Sheet().Links().AttachColumns(1, 0, {std::make_shared<tsLinkedArrayColumn>(1, L"list")});
        Enter(L"C1", L"=Next");
        ExpectPeaceAfterSettling(next);
        Sheet().Links().LeaveRange();
    }
}

TEST_F(FormulaMethods, OneThatChangesARecordEachTimeLeavesTheWindowInPeace) {
    const SampleDatabase database;
    Sheet().Links().AttachColumns(1, SampleDatabase::kProducts,
                                  MakeRecordColumns(SampleDatabase::kProducts, 1,
                                                    std::array{tsRecordSource{SampleDatabase::kPrice, {}}}));
    Sheet().SetFieldCell(At(L"C1"), SampleDatabase::kPrice);
    double price = 0;
    RecordingMethod raise(L"Raise", [&] {
        // C1 holds the price field, so the number goes on into the record. The formula sums column
        // A, which lists prices, and a call can thereby change its own argument.
        Store(L"C1", ++price);
        return Value::Real(1);
    });
    Enter(L"B1", L"=Raise(SUM(A1:A3))");
    ExpectPeaceAfterSettling(raise);
}

}  // namespace
