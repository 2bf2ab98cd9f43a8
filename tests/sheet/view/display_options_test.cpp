/*
 * Writes options of a sheet by number and reads them back, to pin down what is stored, clamped,
 * inverted or refused. Bad input is reported by an exception, which a helper turns into an error
 * kind that a table can hold. The last test works through the defaults that the process shares, so
 * it has to clean up after itself.
 */
#include "sheet/view/display_options.h"

#include "core/scope_exit.h"
#include "sheet/shared_state.h"
#include "support/test_sheet.h"

namespace {

using enum tsDisplayOption;

// Gives kErrorNone when the call returns; an exception of another type passes through.
TSLanguageErrorKind ErrorOfSetting(tsTessera& sheet, int32_t option, int32_t value) {
    try {
        SetDisplayOption(sheet, tsDisplayOption{option}, value);
        return kErrorNone;
    } catch (const tsLanguageError& error) {
        return error.Kind();
    }
}

TEST(DisplayOptions, EachReadsBackAndLeavesTheOthersAlone) {
    const TestSheet sheet;
    const auto read_all = [&] {
        std::vector<int32_t> values;
        // A number without an option holds -1, so that the index stays the option's number.
        for (int32_t option = 0; option <= 40; ++option)
            values.push_back(IsDisplayOption(option) ? GetDisplayOption(*sheet, tsDisplayOption{option})
                                                     : -1);
        return values;
    };
    for (const int32_t option : {0,  1,  2,  3,  4,  5,  6,  7,  8,  9,  12, 13, 14, 15, 16,
                                 17, 18, 19, 20, 21, 22, 23, 24, 31, 32, 34, 35, 37, 40}) {
        std::vector<int32_t> expected = read_all();
        // The new value differs from the one read: 1 becomes 0, while 0 or 3 becomes 1.
        expected[option] = expected[option] == 1 ? 0 : 1;
        SetDisplayOption(*sheet, tsDisplayOption{option}, expected[option]);
        EXPECT_EQ(read_all(), expected) << option;
    }
}

TEST(DisplayOptions, BadNumbersAndValuesAreRefused) {
    const TestSheet sheet;
    const int32_t cases[][3] = {{0, 10, 30}, {0, -1, 30}, {8, 5, 32},  {9, 4, 33},  {10, 1, 29}, {11, 1, 29},
                                {14, 3, 48}, {15, 3, 34}, {20, 2, 35}, {38, 0, 28}, {41, 0, 28}, {-1, 0, 28}};
    for (const auto& [option, value, error] : cases)
        EXPECT_EQ(ErrorOfSetting(*sheet, option, value), error) << option;
    // One sheet serves the whole table, so a change by any refused value shows here.
    EXPECT_FALSE(sheet->IsModified());
}

TEST(DisplayOptions, ZoomIsClampedAndReadsBackExactly) {
    const TestSheet sheet;
    // In double arithmetic 0.29 * 100 cut to a whole number is 28, and 57 and 113 likewise lose
    // one, so a zoom kept as a fraction would have to be rounded.
    for (const auto& [given, kept] : {std::pair{10, 25}, {29, 29}, {57, 57}, {113, 113}, {5000, 1000}}) {
        SetDisplayOption(*sheet, kZoom, given);
        EXPECT_EQ(GetDisplayOption(*sheet, kZoom), kept);
    }
}

TEST(DisplayOptions, UndoRecordingReadsBackInverted) {
    const TestSheet sheet;
    for (const int32_t record : {0, 1}) {
        SCOPED_TRACE(record);
        SetDisplayOption(*sheet, kUndoRecording, record);
        EXPECT_EQ(sheet->UndoMgr().IsRecording(), record == 1);
        EXPECT_EQ(GetDisplayOption(*sheet, kUndoRecording), 1 - record);
    }
}

TEST(DisplayOptions, NewDocumentsTakeThePackagesDefaults) {
    auto& defaults = tsSharedState::Get().Options().default_properties;
    // The defaults outlive this test, and later sheets would start with them.
    const ScopeExit restore([&] { defaults = {}; });
    defaults[9] = 3;
    defaults[36] = 150;
    defaults[38] = 1;
    defaults[39] = 0;
    const TestSheet sheet;
    sheet->ResetToNewDocument();
    EXPECT_EQ(sheet->GetZoomPercent(), 150);
    EXPECT_FALSE(sheet->IsModified()) << "by an option that counts as a change of the document";
    EXPECT_FALSE(sheet->UndoMgr().IsRecording());
    // A single 1 must suffice, however often the default 0 has been applied.
    SetDisplayOption(*sheet, kUndoRecording, 1);
    EXPECT_TRUE(sheet->UndoMgr().IsRecording()) << "after the second document too";
}

}  // namespace
