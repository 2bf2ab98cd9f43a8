/*
 * Saves sheets in the native form, loads the bytes into another sheet and checks what comes back,
 * both for documents as written and for ones altered, cut short or of an older kind. Furnish fills
 * source_ with content of many kinds, Saved turns it into bytes, Load puts them into target_, and
 * ExpectFurnished asks for the same content again, so those two functions must be changed
 * together. Tests that alter bytes find the place by searching for a known pattern and so depend
 * on the layout of the records. Screen resolution and default printer outlive a test, which is why
 * ScopeExit puts them back.
 */
#include "documents/native/native_document.h"

#include <random>

#include "core/scope_exit.h"
#include "documents/native/stored_panes.h"
#include "graphics/graphics.h"
#include "graphics/pictures/image_data.h"
#include "graphics/pictures/pict_data.h"
#include "graphics/print/print_session.h"
#include "graphics/print/printer.h"
#include "model/allowed_names.h"
#include "model/borders/edge_list.h"
#include "model/cells/cell_names.h"
#include "model/formula/code/token_code.h"
#include "sheet/content/header.h"
#include "sheet/content/sheet_document.h"
#include "sheet/input/sheet_editor.h"
#include "sheet/pictures/picture_list.h"
#include "sheet/printing/range_picture.h"
#include "sheet/printing/sheet_printing.h"
#include "support/processor_time.h"
#include "support/saved_document.h"
#include "values/arrays/number_arrays.h"

namespace {

// The calls build on each other: the name Rate exists before the formula that uses it, the
// formulas are entered before recalculation is turned off, and the split is made before the panes
// are frozen. Whatever is added here needs its check in ExpectFurnished.
void Furnish(const TestSheet& sheet) {
    tsDocumentStyles& styles = sheet->Styles();
    sheet->Document().info.SetTitle(L"Budget");
    sheet.Enter(L"A1", L"2.5");
    sheet.Enter(L"B1", L"Z\u00FCrich \u6771\u4EAC");
    sheet->AddCellName(At(L"A1"), L"Rate");
    sheet.Enter(L"A2", L"=SUM(A1:A1)*Rate");
    // The formula ends in an operator and so has no result. It is here for its text, which must
    // come back as typed.
    sheet.Enter(L"B2", L"=1+Rate+");

    // The size 7 comes from the style sheet, while the font and the number format are the cell's
    // own. Reading 7 at A2 after loading needs the link between cell and style sheet to survive.
    const uint16_t named = sheet->GetOrAddStyleSheet(L"Named");
    styles.style_sheets.SetStyle(named, {.font = {.size = 7}});
    sheet->ApplyStyle(Block(L"A2"), {.style_sheet = named,
                                     .font = {.id = styles.fonts.GetOrAdd(L"Tahoma")},
                                     .formats = {.numeric = styles.custom_formats.GetOrAdd(L"0.000")}});
    sheet->ApplyStyle(Block(L"D1:F90"), {.wrap = tsFlag::kOn});
    sheet->ApplyStyle(Block(L"C7"), {.locked = tsFlag::kOn});
    sheet->Edges().SetEdges(Axis::kRows, Block(L"A3:C3"), {kBorderThinnest});

    // One picture lies on the sheet at E5 and another is the value of cell C1.
    // LosesOnlyThePicturesThatAreRefused counts two metafiles and depends on this.
    sheet->Pictures().AddPictureFromData(At(L"E5"), GetRangePicture(*sheet, Block(L"A1:B2")));
    sheet->SetCellValue(At(L"C1"), GetRangePicture(*sheet, Block(L"A1")));

    const VText title(L"Place");
    sheet->SetLineTitle(Axis::kColumns, 2, &title, /*own_title=*/true);
    sheet->ResizeLine(Axis::kColumns, 2, 123);
    sheet->ShowLine(Axis::kRows, 9, false);
    sheet->Printing().Settings().print_area = tsRangeList({Block(L"A1:C20")});
    sheet->SetAutoRecalc(false);
    sheet->CreateSplit(Axis::kRows, 1, 100);
    sheet->FreezePanes(/*restrict_editing=*/false);
    sheet->SetZoom(150);
    sheet->SetBandSize(PanePart::kRowHeader, 151);
    sheet.Select(L"B12:C14");
}

void ExpectFurnished(const TestSheet& sheet) {
    EXPECT_EQ(sheet->Document().info.GetTitle(), L"Budget");
    EXPECT_EQ(sheet.Shown(L"B1"), L"Z\u00FCrich \u6771\u4EAC");
    // A1 is 2.5 and is also Rate, so SUM(A1:A1)*Rate is 2.5 * 2.5 = 6.25, and the format 0.000
    // adds the last zero.
    EXPECT_EQ(sheet.Shown(L"A2"), L"6.250");
    EXPECT_EQ(sheet.Typed(L"A2"), L"=SUM(A1:A1)*Rate");
    EXPECT_EQ(sheet.Typed(L"B2"), L"=1+Rate+");

    const tsCellStyle style = sheet->GetCellStyle(At(L"A2"));
    EXPECT_EQ(style.font.size, 7);
    // The id is looked up by name in the fonts of the sheet being checked, so the test does not
    // rely on the number it had in the source.
    EXPECT_EQ(style.font.id, sheet->Styles().fonts.GetOrAdd(L"Tahoma"));
    EXPECT_EQ(sheet->GetCellStyle(At(L"E50")).wrap, tsFlag::kOn);
    EXPECT_EQ(sheet->GetCellStyle(At(L"C7")).locked, tsFlag::kOn);

    EXPECT_EQ(sheet->Pictures().GetCount(), 1);
    EXPECT_EQ(sheet->GetValueKindAt(At(L"C1")), ValueKind::kPicture);

    EXPECT_EQ(sheet->GetLineTitle(Axis::kColumns, 2), L"Place");
    EXPECT_EQ(sheet->Lines(Axis::kColumns).GetSize(2, Zoom::kUnzoomed), 123);
    EXPECT_FALSE(sheet->Lines(Axis::kRows).IsShown(9));
    EXPECT_EQ(sheet->Printing().Settings().print_area, tsRangeList({Block(L"A1:C20")}));
    EXPECT_FALSE(sheet->IsAutoRecalc());
    EXPECT_TRUE(sheet->IsFrozen());
    EXPECT_EQ(sheet->GetPaneCount(Axis::kRows), 2);
    EXPECT_EQ(sheet->GetZoomPercent(), 150);
    EXPECT_EQ(sheet->GetRowHeaderWidth(Zoom::kUnzoomed), 151);
    EXPECT_EQ(sheet->GetSelection(), VCellRangeList{Block(L"B12:C14")});
}

// Two 32-bit numbers in the byte order of the machine, columns first; 3 and 3 give 03 00 00 00 03
// 00 00 00 where the low byte leads. A cell's position is stored in the same form, which lets one
// test find the record of C3 with it.
std::array<uint8_t, 8> CountBytes(int32_t columns, int32_t rows) {
    return std::bit_cast<std::array<uint8_t, 8>>(std::array{columns, rows});
}

/// Where the document of a sheet has its grid's size.
Bytes::iterator FindCounts(Bytes& saved, const TestSheet& sheet) {
    // The first match is taken, so the same pair must not occur ahead of the grid's counts. EXPECT
    // stands here because ASSERT cannot be used in a function that returns a value.
    const auto found = std::ranges::search(
        saved, CountBytes(sheet->Lines(Axis::kColumns).GetCount(), sheet->Lines(Axis::kRows).GetCount()));
    EXPECT_FALSE(found.empty());
    return found.begin();
}

/// An empty sheet as the older kind of document has it.
Bytes OlderDocument(int32_t shown_columns, int32_t shown_rows) {
    const TestSheet sheet;
    Bytes bytes = Saved(sheet);
    bytes[0] = 'K';

    constexpr std::string_view kFirstBlock = "IPSF";
    bytes.erase(std::ranges::search(bytes, kFirstBlock).begin(), bytes.end());
    // Counted back from the end once the blocks are gone: the current cell takes 2 * 4 bytes, a
    // selection of one range 4 + 16 and the default header style 64, together 92. The new byte
    // thus lands just ahead of the header style. A change in the size of a stored style must be
    // followed here.
    constexpr int32_t kSelectionAndHeaderStyle = 2 * 4 + (4 + 16) + 64;
    bytes.insert(bytes.end() - kSelectionAndHeaderStyle, 1);  // The menu bar is shown.
    std::ranges::copy(CountBytes(shown_columns, shown_rows), std::back_inserter(bytes));
    bytes.resize(bytes.size() + 6 * sizeof(uint32_t));

    // Two counts of 4 bytes, two header sizes of 2 and two default line sizes of 4 make 20; the
    // name restriction follows as a 4-byte number and is cut out. The place is searched for after
    // the other edits, as these may have moved the bytes.
    constexpr int32_t kCountsAndSizes = 2 * 4 + 2 * 2 + 2 * 4;
    const auto restriction = FindCounts(bytes, sheet) + kCountsAndSizes;
    bytes.erase(restriction, restriction + sizeof(uint32_t));
    return bytes;
}

// Googletest makes a new object for each test, so each starts with a furnished source_ and a new
// target_, and what it does to them cannot reach the next.
class NativeDocument : public testing::Test {
protected:
    NativeDocument() { Furnish(source_); }

    const TestSheet source_;
    const TestSheet target_;
};

}  // namespace

TEST_F(NativeDocument, ComesBackWholeAndSavesTheSameAgain) {
    target_.Enter(L"Z9", L"from before");
    const Bytes saved = Saved(source_);
    ASSERT_EQ(Load(target_, saved), kErrorNone);
    EXPECT_EQ(Body(Saved(target_)), Body(saved));
    ExpectFurnished(target_);
    EXPECT_EQ(target_.Shown(L"Z9"), L"");

    target_.Enter(L"A1", L"3");  // The checked build looks at all formulas after a change.
    // The document brought recalculation back switched off. With it on again, A2 must follow the
    // new A1: 3 * 3 = 9.
    target_->SetAutoRecalc(true);
    EXPECT_EQ(target_.Shown(L"A2"), L"9.000");
}

// Where a pixel is no whole number of twips, each opening once took one off every line, until texts were cut.
TEST_F(NativeDocument, KeepsAllSizesOnAnyScreen) {
    const ScopeExit back([dpi = gScreenDpiX] { gScreenDpiX = dpi; });
    // With 1440 twips to the inch, a pixel is 1440 / 168 = 8.57 twips here. A row of 20 pixels is
    // 171.4 twips; stored as 171 it is 19.95 pixels, which must be rounded and not cut to give 20
    // again.
    gScreenDpiX = 168;
    source_->ResizeLine(Axis::kRows, 3, 20);
    source_->ResizeLine(Axis::kRows, 0, 22);
    source_->Pictures().GetPicture(1)->Settings().size = {50, 60};
    ASSERT_EQ(Load(target_, Saved(source_)), kErrorNone);
    ExpectFurnished(target_);
    EXPECT_EQ(target_->Lines(Axis::kRows).GetSize(3, Zoom::kUnzoomed), 20);
    EXPECT_EQ(target_->Lines(Axis::kRows).GetSize(0, Zoom::kUnzoomed), 22);
    EXPECT_EQ(target_->Pictures().GetPicture(1)->Settings().size, (PerAxis<double>{50, 60}));
}

// Panes are stored in pixels. On another screen, those of 3 frozen lines would be too large or too small for
// 3.
TEST_F(NativeDocument, FreezesTheSameLinesOnAnyScreen) {
    const ScopeExit back([dpi = gScreenDpiX] { gScreenDpiX = dpi; });
    for (const int32_t percent : {100, 150}) {
        const TestSheet source;
        // The first pane contains the header too, so its size is that of the header plus three
        // rows of 20 pixels, and in the other direction plus two columns of 80.
        source->CreateSplit(Axis::kRows, 1, source->GetColumnHeaderHeight(Zoom::kUnzoomed) + 3 * 20);
        source->CreateSplit(Axis::kColumns, 1, source->GetRowHeaderWidth(Zoom::kUnzoomed) + 2 * 80);
        source->FreezePanes(/*restrict_editing=*/false);
        source->SetZoom(percent);
        const PerAxis<tsFrozenLines> frozen = source->Settings().frozen;
        Bytes saved = Saved(source);
        // Each round opens what the one before saved at another resolution, so small errors would
        // add up. The second percentage starts with the 120 left by the first; the real value
        // returns when the test ends.
        for (const int32_t dpi : {168, 96, 120}) {
            gScreenDpiX = dpi;
            ASSERT_EQ(Load(target_, saved), kErrorNone);
            for (const Axis axis : kBothAxes) {
                EXPECT_EQ(target_->Settings().frozen[axis].count, frozen[axis].count) << dpi;
                // The last pane must begin right where the frozen lines end, or lines would be
                // missing between the two or shown twice.
                const int32_t end = target_->Lines(axis).GetEnd(frozen[axis].count, Zoom::kZoomed);
                EXPECT_EQ(target_->GetLastPane()->GetScrolledView()->GetScrollPosition(axis), end) << dpi;
            }
            saved = Saved(target_);
        }
    }
}

// A program may size and scroll the panes of frozen lines. Opened again, such a sheet had 11 titles, or 1, in
// place of 2.
TEST_F(NativeDocument, FreezesTheSameLinesHoweverAProgramShowsThem) {
    const TestSheet source;
    for (const Axis axis : kBothAxes) {
        const int32_t end = source->Lines(axis).GetEnd(2, Zoom::kZoomed);
        source->CreateSplit(axis, 1, source->GetBandSize(HeaderOf(Across(axis)), Zoom::kUnzoomed) + end);
    }
    source->FreezePanes(/*restrict_editing=*/true);
    const auto expect_two_titles = [&] {
        ASSERT_EQ(Load(target_, Saved(source)), kErrorNone);
        for (const Axis axis : kBothAxes) EXPECT_EQ(target_->Settings().frozen[axis].count, 2);
    };
    for (const int32_t change : {-15, 10, 20, 200}) {
        for (const Axis axis : kBothAxes) {
            SCOPED_TRACE(change);
            const int32_t size = source->GetPaneSize(axis, 1);
            source->SetPaneSize(axis, 1, size + change);
            expect_two_titles();
            // Back to the former size, so that each change is tried by itself.
            source->SetPaneSize(axis, 1, size);
        }
    }
    for (const int32_t first : {2, 3, 9}) {
        SCOPED_TRACE(first);
        const int32_t start = source->Lines(Axis::kRows).GetStart(first, Zoom::kZoomed);
        source->FindPane({1, 1})->MoveContentOrigin({0, start});
        expect_two_titles();
        source->FindPane({1, 1})->MoveContentOrigin({0, -start});
    }
}

// Only there does the cell have its frame.
TEST_F(NativeDocument, OpensInThePaneOfItsCurrentCell) {
    const TestSheet source;
    source->CreateSplit(Axis::kRows, 1, 80);
    source->FreezePanes(/*restrict_editing=*/false);
    for (const auto& [cell, pane_row] : {std::pair(At(L"B1"), 1), {At(L"B9"), 2}}) {
        source->SelectCell(cell, SelectionChange::kReplace, cell, RedrawMode::kNow);
        ASSERT_EQ(Load(target_, Saved(source)), kErrorNone);
        EXPECT_EQ(target_->GetCurrentPane()->GetIndex(), (VPaneIndex{1, pane_row}));
    }
}

TEST_F(NativeDocument, OpensAtItsCurrentCellWhateverTheZoom) {
    for (const int32_t percent : {50, 100, 200}) {
        const TestSheet source;
        source->SetZoom(percent);
        // Z300 is far from the first cell, so the sheet must be scrolled to show it. After the
        // first round target_ still has the zoom of the round before, and a position worked out
        // with that could miss the cell.
        source.Select(L"Z300");
        ASSERT_EQ(Load(target_, Saved(source)), kErrorNone);
        EXPECT_TRUE(target_->IsCellVisible(target_->GetCurrentPane(), At(L"Z300"))) << percent;
    }
}

TEST_F(NativeDocument, IsReadInTheOtherByteOrder) {
    const Bytes swapped = Saved(source_, ByteOrder::kBigEndian);
    ASSERT_EQ(std::string(swapped.begin(), swapped.begin() + 4), "TESS");
    ASSERT_EQ(Load(target_, swapped), kErrorNone);
    ExpectFurnished(target_);
}

// A sheet in a record's field has no other copy, and half of one would be saved over it.
TEST_F(NativeDocument, OneThatIsNotWholeLeavesTheSheetItsHistoryAndItsEntryAlone) {
    Bytes foreign = Saved(source_), newer = foreign;
    const Bytes whole = foreign;
    // One changed bit in the signature makes the document foreign. Byte 4 is the low byte of the
    // version, which follows the four bytes of the signature.
    foreign[0] ^= 1;
    newer[4] = kDocumentVersion + 1;
    target_.Enter(L"A1", L"=6*7");
    // Cleared after the entry, so that a load which marks the sheet as modified is noticed below.
    // The entry's undo step remains and is what Undo takes back at the end.
    target_->SetModified(false);
    target_->Editor().StartEditingCurrentCell(tsEditStart::kWithContent);
    ASSERT_TRUE(target_->IsEditing());

    EXPECT_EQ(Load(target_, foreign), kErrorNotADocument);
    EXPECT_EQ(Load(target_, newer), kErrorNewerVersion);
    // The cuts start at 8 bytes, which hold just signature and version, and stop short of the last
    // 20. Steps of 13 let them fall at changing places within the fields: 8, 21, 34 and so on.
    constexpr size_t kUnreadTail = 5 * sizeof(uint32_t);
    for (size_t size = 8; size < whole.size() - kUnreadTail; size += 13)
        ASSERT_EQ(Load(target_, std::span(whole).first(size)), kErrorDamagedData) << size;

    EXPECT_TRUE(target_->IsEditing());
    EXPECT_FALSE(target_->IsModified());
    EXPECT_EQ(target_.Shown(L"A1"), L"42");
    target_->UndoMgr().Undo();
    EXPECT_EQ(target_.Shown(L"A1"), L"");
}

// A method of the host may have made the grid smaller in the midst of a command.
TEST_F(NativeDocument, OpensAgainThoughSomethingLiesOutsideItsGrid) {
    const VText title(L"Beyond");
    for (const Axis axis : kBothAxes) {
        // Three past the last line. One coordinate of D4 is moved out at a time, giving a cell
        // beyond the last column in one round and beyond the last row in the other.
        const int32_t line = source_->Lines(axis).GetCount() + 3;
        source_->ResizeLine(axis, line, 33);
        source_->SetLineTitle(axis, line, &title, /*own_title=*/true);
        tsCellPosition outside = At(L"D4");
        outside[axis] = line;
        source_->SetCellValue(outside, std::make_unique<VReal>(1));
    }
    ASSERT_EQ(Load(target_, Saved(source_)), kErrorNone);
    ExpectFurnished(target_);
}

// Other hosts have cells outside their grid, and later versions have more kinds of values and functions.
TEST_F(NativeDocument, IsNotRefusedForWhatOnlyOneCellHas) {
    const TestSheet sheet;
    sheet.Enter(L"A1", L"1");
    sheet.Enter(L"C3", L"2.5");
    const Bytes saved = Saved(sheet);
    // The record is found by its position, column 3 and row 3. Counted from there, the position
    // fills 8 bytes, the cell's kind is at 8 and the kind of its value at 14.
    const size_t record = std::ranges::search(saved, CountBytes(3, 3)).begin() - saved.begin();
    constexpr size_t kCellKind = 8, kValueKind = 14;
    const struct {
        size_t place;
        uint8_t byte;
        TSLanguageErrorKind error;
    } cases[] = {
        {3, 0x7F, kErrorNone},
        {kValueKind, 99, kErrorNone},
        {kCellKind, 99, kErrorDamagedData},
    };
    // Byte 3 is the high byte of the column, so 0x7F moves the cell to column 0x7F000003. That and
    // an unknown value cost just this cell, while an unknown kind of cell refuses the document.
    // The refused case has to come last: the 1 it expects in A1 is from the load before.
    for (const auto& [place, byte, error] : cases) {
        Bytes changed = saved;
        changed[record + place] = byte;
        target_.Enter(L"C3", L"old");
        ASSERT_EQ(Load(target_, changed), error) << place;
        EXPECT_EQ(target_.Shown(L"C3"), error == kErrorNone ? L"" : L"old") << place;
        EXPECT_EQ(target_.Shown(L"A1"), L"1") << place;
    }
}

TEST_F(NativeDocument, KeepsAFunctionOfALaterVersion) {
    const auto replace = [](Bytes& document, TSFormulaToken from, TSFormulaToken to) {
        const auto found = std::ranges::search(document, std::bit_cast<std::array<uint8_t, 2>>(from));
        ASSERT_FALSE(found.empty());
        std::ranges::copy(std::bit_cast<std::array<uint8_t, 2>>(to), found.begin());
    };
    constexpr TSFormulaToken kKnown = FunctionToken(tsFunction::kVariance);
    constexpr TSFormulaToken kLater = TokenAfter(TSFormulaToken::kFunctionBase, kFunctionCount + 9);
    const TestSheet sheet;
    sheet.Enter(L"A1", L"7");
    sheet.Enter(L"C3", L"=VARIANCE(A1:A2)+1");
    Bytes later = Saved(sheet);
    replace(later, kKnown, kLater);

    ASSERT_EQ(Load(target_, later), kErrorNone);
    // The new row moves C3 to C4 and its range to A2:A3. The stored result, 0 for the variance of
    // the single number 7 plus 1, must survive this.
    target_->InsertLines(Axis::kRows, 1, 1, AdjustSelection::kYes);
    EXPECT_EQ(target_.Shown(L"C4"), L"1") << "as it was stored";
    // A2 is in the moved range, so the stored result no longer holds, and without the function
    // there is no number to replace it.
    target_.Enter(L"A2", L"8");
    EXPECT_EQ(target_->GetCellNumber(At(L"C4")), std::nullopt);
    EXPECT_NE(target_.Shown(L"C4"), L"");
    // The text given for the unknown function must be accepted when typed. This makes a second
    // formula with the same token, hence the two calls of replace below, each of which changes the
    // first occurrence.
    target_.Enter(L"C5", target_.Typed(L"C4") + L"+1");

    Bytes saved = Saved(target_);
    replace(saved, kLater, kKnown);
    replace(saved, kLater, kKnown);
    ASSERT_EQ(Load(target_, saved), kErrorNone);
    // With the function known again both are calculated: the variance of the single number 8 is 0,
    // so C4 is 0 + 1 and C5 is 0 + 1 + 1.
    EXPECT_EQ(target_.Typed(L"C4"), L"=VARIANCE(A2:A3)+1");
    EXPECT_EQ(target_.Shown(L"C4"), L"1");
    EXPECT_EQ(target_.Shown(L"C5"), L"2");
}

// Other hosts write such lines, as Tessera once did, and one of them kept the whole document from opening.
TEST_F(NativeDocument, OpensThoughItHasLinesOutsideItsGrid) {
    const VText title(L"Beyond");
    for (const Axis axis : kBothAxes) {
        source_->ResizeLine(axis, 40, 33);
        source_->SetHeaderSettings(axis, 40, {.page_break = true});
        source_->SetLineTitle(axis, 40, &title, /*own_title=*/true);
    }
    Bytes saved = Saved(source_);
    std::ranges::copy(CountBytes(30, 39), FindCounts(saved, source_));

    ASSERT_EQ(Load(target_, saved), kErrorNone);
    ExpectFurnished(target_);
    EXPECT_EQ(target_->Lines(Axis::kRows).GetCount(), 39);
    target_->SetLineCount(Axis::kRows, 50);
    EXPECT_NE(target_->GetLineTitle(Axis::kRows, 40), L"Beyond");
}

// What was typed there could be seen, but was neither found by a program nor saved.
TEST_F(NativeDocument, OfTheOlderKindHasAGridForAllThatItShows) {
    // Both sheets start with the same grid, and the older document states the shown counts apart
    // from it. Five columns are fewer than the grid has, so it keeps its columns and shows five;
    // seven rows more than it has make it grow.
    const int32_t rows = target_->Lines(Axis::kRows).GetCount();
    ASSERT_EQ(Load(target_, OlderDocument(5, rows + 7)), kErrorNone);
    const VGridLines& columns = target_->Lines(Axis::kColumns);
    EXPECT_EQ(columns.GetShownCount(), 5);
    EXPECT_GT(columns.GetCount(), 5);
    EXPECT_EQ(target_->Lines(Axis::kRows).GetCount(), rows + 7);
    EXPECT_EQ(target_->Lines(Axis::kRows).GetShownCount(), rows + 7);
}

TEST_F(NativeDocument, MaySetTheNameRestrictionButNotLiftTheHosts) {
    const Bytes free = Saved(source_);
    source_->AllowedNames().SetRestriction(true);

    ASSERT_EQ(Load(target_, Saved(source_)), kErrorNone);
    EXPECT_TRUE(target_->AllowedNames().IsRestricted());
    ASSERT_EQ(Load(target_, free), kErrorNone);
    EXPECT_FALSE(target_->AllowedNames().IsRestricted());

    // Now the restriction is set on the sheet itself and not by a document, and the same bytes
    // that ended the restriction above must leave it.
    target_->AllowedNames().SetRestriction(true);
    ASSERT_EQ(Load(target_, free), kErrorNone);
    EXPECT_TRUE(target_->AllowedNames().IsRestricted());
}

TEST_F(NativeDocument, KeepsASelectionOfSeveralRangesInItsOrder) {
    std::mt19937 random(1);
    const auto any_cell = [&] {
        return tsCellPosition{1 + int32_t(random() % 6), 11 + int32_t(random() % 6)};
    };
    // Column 9 lies outside the cells drawn below, which are in columns 1 to 6, so no removal can
    // leave the selection empty.
    source_->SetSelection(tsRange::OfLines(Axis::kColumns, 9, 9), SelectionChange::kAdd, kChooseCell,
                          RedrawMode::kNone);
    for (int32_t step = 0; step < 60; ++step) {
        source_->SetSelection(tsRange::Between(any_cell(), any_cell()),
                              step % 3 == 2 ? SelectionChange::kRemove : SelectionChange::kAdd, kChooseCell,
                              RedrawMode::kNone);
        if (step % 10 == 9) source_->DeleteLines(Axis::kRows, any_cell().row, 1, AdjustSelection::kYes);
        ASSERT_EQ(Load(target_, Saved(source_)), kErrorNone);
        ASSERT_EQ(target_->GetSelection(), source_->GetSelection()) << step;
        ASSERT_EQ(target_->GetCurrentCell(), source_->GetCurrentCell()) << step;
    }
}

TEST_F(NativeDocument, WithAPrintSessionOpensWhereThereIsNoPrinter) {
    source_->Printing().SetPrintSession(std::make_unique<VPrintSession>());
    const Bytes with_printer = Saved(source_);

    char device[256] = {};
    ::GetProfileStringA("windows", "device", "", device, sizeof device);
    // Declared before the setting is changed, so that the default printer comes back even when an
    // ASSERT leaves the test early.
    const ScopeExit restore([&] { ::WriteProfileStringA("windows", "device", device); });
    ::WriteProfileStringA("windows", "device", "No such printer,winspool,Ne99:");
    ASSERT_FALSE(VPrinter::OpenDefault());

    source_->Printing().SetPrintSession(std::make_unique<VPrintSession>());
    for (const Bytes& saved : {with_printer, Saved(source_)}) {
        ASSERT_EQ(Load(target_, saved), kErrorNone);
        ExpectFurnished(target_);
    }
}

TEST_F(NativeDocument, LosesOnlyThePicturesThatAreRefused) {
    Bytes saved = Saved(source_);
    constexpr std::string_view kMetafileSignature = " EMF";
    int32_t spoilt = 0;
    // The loop ends when the search finds nothing, since an empty subrange counts as false. Each
    // round spoils the first byte of a signature, so the next search goes past it.
    for (; const auto found = std::ranges::search(saved, kMetafileSignature); ++spoilt) found.front() = '?';
    ASSERT_EQ(spoilt, 2);

    ASSERT_EQ(Load(target_, saved), kErrorNone);
    EXPECT_EQ(target_.Shown(L"A2"), L"6.250");
    EXPECT_EQ(target_->GetValueKindAt(At(L"C1")), ValueKind::kEmpty);
    EXPECT_EQ(Load(target_, Saved(target_)), kErrorNone);
}

// No sheet stores ranges that overlap, and these would cut each other into a million.
TEST_F(NativeDocument, ASelectionWhoseRangesCrossDoesNotHoldItUp) {
    VCellRangeList crossing;
    // Columns and rows 2, 4 and so on to 2000: 1000 columns and 1000 rows cross in 1000 * 1000
    // cells. Leaving out the odd lines keeps neighbours apart.
    for (int32_t line = 1; line <= 1000; ++line) {
        for (const Axis axis : kBothAxes) crossing.push_back(tsRange::OfLines(axis, 2 * line, 2 * line));
    }
    const auto bytes_of = [](const VCellRangeList& ranges) {
        VOwnedHandle handle;
        VHandleStream stream(handle);
        stream.OpenWriting();
        // The form is that of a stored selection, a count and then the ranges, so that the bytes
        // of the real one can be found and exchanged.
        stream.PutLong(static_cast<int32_t>(ranges.size()));
        for (const tsRange& range : ranges) WriteRange(range, stream);
        stream.CloseWriting();
        const VHandleLock lock(handle.Get());
        return Bytes(lock.Bytes().begin(), lock.Bytes().end());
    };
    const TestSheet plain;
    plain->SetLineCount(Axis::kColumns, 2000);
    plain->SetLineCount(Axis::kRows, 2000);
    plain.Select(L"B12:C14");
    Bytes saved = Saved(plain);
    const Bytes stored = bytes_of(plain->GetSelection()), planted = bytes_of(crossing);
    const auto place = std::ranges::search(saved, stored).begin();
    ASSERT_NE(place, saved.end());
    saved.insert(saved.erase(place, place + stored.size()), planted.begin(), planted.end());
    // Blocks state their ends as positions.
    constexpr std::string_view kFirstBlock = "IPSF";
    const auto blocks = std::ranges::search(saved, kFirstBlock).begin();
    // The list has grown from one range to 2000, by 1999 * 16 = 31984 bytes, so the stored ends no
    // longer fit and the blocks are blanked.
    std::fill(blocks, saved.end(), 0);

    const double start = ProcessorSeconds();
    ASSERT_EQ(Load(target_, saved), kErrorNone);
    EXPECT_LT(ProcessorSeconds() - start, 5);
    EXPECT_EQ(target_->GetSelection(), VCellRangeList{crossing.front()});
}

TEST(StoredSplits, ThoseBeyondTheMostAreLeftOut) {
    constexpr int32_t kPanes = 40;
    VOwnedHandle handle;
    VHandleStream stream(handle);
    stream.OpenWriting();
    // Written in the order in which StoredSplits reads: the count, the sizes, then three lists of
    // flags.
    stream.PutLong(kPanes);
    VArrayWord sizes(kPanes);
    for (int32_t pane = 1; pane <= kPanes; ++pane) sizes.FromLong(60, pane);
    sizes.SaveToStream(stream);
    for (int32_t flags = 0; flags < 3; ++flags) VArrayBoolean(kPanes).SaveToStream(stream);
    stream.CloseWriting();

    const TestSheet sheet;
    // Forty panes of 60 need 2400 of the 5000, so it is the limit and not a lack of room that cuts
    // their number.
    sheet->SetSize(5000, 600, RedrawMode::kNone);
    stream.OpenReading();
    native_format::StoredSplits splits;
    splits.Read(stream, stream.GetSize());
    splits.Apply(*sheet, Axis::kColumns);
    EXPECT_EQ(sheet->GetPaneCount(Axis::kColumns), tsTessera::kMostPanesPerAxis);
}
