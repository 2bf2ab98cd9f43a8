/*
 * Checks the print settings of a sheet: the placeholders in page texts, the stored form, and the
 * print area as lines come and go. Stored settings are compared as bytes, since equal bytes after
 * loading and saving again show that nothing was lost. The print area has no undo step of its own,
 * but it follows the steps that insert or delete lines, in both directions. So the order of edits,
 * choices and undos matters in the last two tests.
 */
#include "sheet/printing/print_settings.h"

#include "sheet/editing/edit_lines.h"
#include "sheet/printing/sheet_printing.h"
#include "support/test_sheet.h"
#include "values/stored_bytes.h"

namespace {

using enum tsPageTextPosition;

StoredBytes Saved(const tsPrintSettings& settings) {
    return BytesWrittenBy([&](VStream& stream) { settings.WriteToStream(stream); }, ByteOrder::kBigEndian);
}

tsPrintSettings Loaded(const StoredBytes& bytes) {
    StoredBytesReader stream(bytes);
    tsPrintSettings settings;
    settings.ReadFromStream(stream);
    return settings;
}

TEST(PrintSettings, ExpandPlaceholders) {
    const tsPageFacts facts = {
        VText(L"A name that is longer than the #limit"), 3, 12, {}, 13 * 3600 + 5 * 60 + 9};
    // A sign that starts no known placeholder stays as it is, so of the two in a row the first
    // remains and the second belongs to the p. Case counts: F is the name, cut here to 31
    // characters, while f means nothing.
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {
        {L"Page #p of #P", L"Page 3 of 12"},           {L"#x #f #", L"#x #f #"},      {L"##p#p", L"#33"},
        {L"#F.", L"A name that is longer than the ."}, {L"#H #h", L"13:05:09 13:05"},
    };
    for (const auto& [text, expanded] : cases)
        EXPECT_EQ(tsPrintSettings::ExpandPlaceholders(text, facts).View(), expanded);
    // What has been put in is not searched again: the sign at the end of the name does not join
    // the p behind it.
    EXPECT_EQ(tsPrintSettings::ExpandPlaceholders(L"#Fp", {VText(L"No.#"), 7}).View(), L"No.#p");
}

TEST(PrintSettings, SurviveSaving) {
    tsPrintSettings settings;
    settings.margins.top = 20;
    settings.centered = true;
    settings.titles[Axis::kRows] = {1, 2};
    settings.print_area.Add(Block(L"B2:C9"));
    settings.SetText(kTopLeft, VText(L"Gone"));
    // An empty text removes the entry, which is why nothing is found there after loading.
    settings.SetText(kTopLeft, VText());
    settings.SetText(kBottomCenter, VText(L"#p"));
    // The page's own number does not need the count of all pages; only the capital P does.
    EXPECT_FALSE(settings.UsesPageCount());
    settings.SetText(kBottomRight, VStr<255>(L"of #P"));

    const StoredBytes bytes = Saved(settings);
    // Pins the stored form itself. Saving and loading could change together and still agree with
    // each other.
    EXPECT_EQ(StoredBytes(bytes.begin(), bytes.begin() + 23),
              (StoredBytes{0, 1, 0, 16, 0, 20, 0, 16, 0, 16, 1, 0, 1, 1, 0, 0, 0, 0, 1, 0, 0, 0, 2}));
    const tsPrintSettings loaded = Loaded(bytes);
    EXPECT_EQ(Saved(loaded), bytes);
    EXPECT_FALSE(loaded.GetText(kTopLeft));
    EXPECT_EQ(loaded.GetText(kBottomRight).value().View(), L"of #P");
    EXPECT_TRUE(loaded.UsesPageCount());

    // Data that end early must be refused wherever they are cut, not filled up with defaults.
    for (size_t size = 1; size < bytes.size(); ++size) {
        EXPECT_THROW(Loaded({bytes.begin(), bytes.begin() + size}), tsLanguageError) << size;
    }
    StoredBytes newer = bytes;
    newer[1] = 2;
    EXPECT_THROW(Loaded(newer), tsLanguageError);
}

TEST(PrintSettings, ThePrintAreaFollowsTheLinesAndComesBackWithUndo) {
    const TestSheet sheet;
    tsTitleSpan& titles = sheet->Printing().Settings().titles[Axis::kRows];
    titles = {3, 4};
    const auto area = [&] { return sheet->Printing().Settings().print_area.GetRanges(); };
    sheet.Select(L"B2:C4");
    sheet->Printing().SetPrintAreaFromSelection();
    // The rows go in between rows 2 and 4 of the area, so it grows by two, to row 6.
    sheet->InsertLines(Axis::kRows, 3, 2, AdjustSelection::kYes);
    EXPECT_EQ(area(), std::vector{Block(L"B2:C6")});
    EXPECT_EQ(std::pair(titles.first, titles.last), std::pair(3, 4)) << "the titles go by their numbers";

    // Both columns of the area go, which leaves it empty until Undo brings them back.
    sheet->DeleteLines(Axis::kColumns, 2, 2, AdjustSelection::kYes);
    EXPECT_TRUE(sheet->Printing().IsPrintAreaEmpty());
    sheet->UndoMgr().Undo();
    EXPECT_EQ(area(), std::vector{Block(L"B2:C6")});
    sheet->UndoMgr().Redo();
    EXPECT_TRUE(sheet->Printing().IsPrintAreaEmpty());

    InsertLinesAsEdit(*sheet, {Axis::kRows, 3, 2}, AdjustSelection::kYes);
    sheet.Select(L"B3:C4");
    sheet->Printing().SetPrintAreaFromSelection();
    // Undo takes rows 3 and 4 away again, and these are all that the area consists of.
    sheet->UndoMgr().Undo();
    EXPECT_TRUE(sheet->Printing().IsPrintAreaEmpty());
    {
        // The history does not record this row, yet the step that is redone next has to come out
        // one row lower, and the area with it.
        const StUndoSuspension no_undo(sheet->UndoMgr());
        sheet->InsertLines(Axis::kRows, 1, 1, AdjustSelection::kYes);
    }
    sheet->UndoMgr().Redo();
    EXPECT_EQ(area(), std::vector{Block(L"B4:C5")});
}

TEST(PrintSettings, AChoiceAfterADeletionStaysAndLetsItBeUndone) {
    const TestSheet sheet;
    sheet.Enter(L"A5", L"typed");
    tsSheetPrinting& printing = sheet->Printing();
    sheet->DeleteLines(Axis::kRows, 5, 1, AdjustSelection::kYes);
    sheet.Select(L"B2:C6");
    printing.SetPrintAreaFromSelection();

    // One Undo reaches the deletion, as the choice in between is no step. Row 5 comes back inside
    // the chosen B2:C6, which therefore ends at row 7.
    sheet->UndoMgr().Undo();
    EXPECT_EQ(sheet->GetCellText(At(L"A5")).View(), L"typed");
    EXPECT_EQ(printing.Settings().print_area.GetRanges(), std::vector{Block(L"B2:C7")});
    sheet->UndoMgr().Redo();
    sheet->UndoMgr().Undo();
    EXPECT_EQ(printing.Settings().print_area.GetRanges(), std::vector{Block(L"B2:C7")});
}

}  // namespace
