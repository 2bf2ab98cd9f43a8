/*
 * Tests the find and replace dialogs and the commands that repeat them. Expect queues what the
 * user does in the next dialog, and Run selects a cell if one is given, then carries out the
 * command that opens it. Both dialogs share their criteria, which outlast a dialog even when it is
 * cancelled, so later steps often build on what earlier ones typed. The search goes down one
 * column after another and starts over at the end. Results are read from cell texts, styles, the
 * selection and the messages shown.
 */
#include "dialogs/search/search_dialog.h"
#include "host/plugin_strings.h"
#include "sheet/events/host_hooks.h"
#include "support/area_dialog_test.h"
#include "support/canvas.h"

namespace {

using namespace area_command;

// The values are the places of the pages in vTab, where the text page is the first.
enum Page { kFontPage = 2, kColorsPage, kFormatsPage };

class SearchDialogs : public AreaDialogTest {
protected:
    using Texts = std::vector<std::wstring>;

    // The texts differ in length and case. As whole cells, "pear" matches A2 and C1, since case
    // does not count, while "pearl" in A3 matches only as a part.
    SearchDialogs() {
        for (const auto& [cell, text] : {std::pair{L"A2", L"pear"}, {L"A3", L"pearl"}, {L"C1", L"Pear"}})
            sheet_.SetCellValue(At(cell), std::make_unique<VText>(text));
    }
    // The criteria do not belong to one sheet or dialog, so without this the next test would start
    // with those of the last.
    ~SearchDialogs() override { tsSearchDialog::ClearCriteria(); }

    [[nodiscard]] std::wstring TextAt(std::wstring_view cell) const {
        return sheet_.GetCellText(At(cell)).ToWide();
    }
};

TEST_F(SearchDialogs, FindEndsAtAMatchAndCanBeRepeated) {
    Select(L"A1");
    EXPECT_FALSE(sheet_.IsCommandEnabled(kFindAgain));
    // In this dialog bReplace goes to the next match and bSelect selects all of them. "plum" is
    // not found and the dialog stays open; "pear" is found and closes it, so no Escape is needed.
    Expect(L"TSSearch")
        .Type(L"vToFind", L"plum")
        .Click(L"bReplace")
        .Type(L"vToFind", L"pear")
        .Screenshot(L"TSSearch1")
        .Click(L"bReplace");
    Run(kFind);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A2"));
    EXPECT_TRUE(sheet_.IsCommandEnabled(kFindAgain));
    EXPECT_FALSE(sheet_.IsCommandEnabled(kReplaceAgain));
    // From A2 the search goes on to C1 and then starts over at the top.
    for (const wchar_t* next : {L"C1", L"A2"}) {
        Run(kFindAgain);
        EXPECT_EQ(sheet_.GetCurrentCell(), At(next));
    }
    // Nothing has been given to replace with, so even when the disabled command is run the text
    // stays.
    Run(kReplaceAgain);
    EXPECT_EQ(TextAt(L"A2"), L"pear");

    // With r2 a part of a cell is enough, so bSelect also takes A3. "rl" is typed after that and
    // the dialog is cancelled, but it is what the next search looks for.
    Expect(L"TSSearch")
        .Then(ShowsText(L"vToFind", L"pear"))
        .Click(L"r2")
        .Click(L"bSelect")
        .Type(L"vToFind", L"rl")
        .Escape();
    Run(kFind);
    EXPECT_EQ(sheet_.GetSelection(), (VCellRangeList{Block(L"A2:A3"), Block(L"C1")}));
    Run(kFindAgain);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A3"));

    // Typing goes on at a match that shows.
    sheet_.ShowLine(Axis::kRows, 2, false);
    Expect(L"TSSearch").Type(L"vToFind", L"pear").Click(L"bSelect").Escape();
    // A2 is a match as well, but its row is hidden, so the current cell has to be A3.
    Run(L"C1", kFind);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A3"));

    // Neither a text nor a style is given, so there is nothing to look for and Run returns false.
    Expect(L"TSSearch").Type(L"vToFind", L"").Click(L"bSelect");
    EXPECT_FALSE(tsSearchDialog(sheet_).Run());
}

// The entry bar showed the hidden match, but what was typed then went into the cell beside it.
TEST_F(SearchDialogs, FindGoesToNoHiddenMatch) {
    sheet_.ShowLine(Axis::kRows, 2, false);
    Expect(L"TSSearch").Type(L"vToFind", L"pear").Click(L"bReplace");
    Run(L"A1", kFind);
    // Row 2 with A2 is hidden, and "pearl" in A3 is no match for the whole cell, which leaves C1.
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"C1"));

    sheet_.ShowLine(Axis::kColumns, 3, false);
    alerts_.TakeShown();
    // Now both matches are hidden. The current cell stays where it is, and the message names the
    // first of them.
    Run(L"A1", kFindAgain);
    EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A1"));
    EXPECT_EQ(alerts_.TakeShown(), Texts{MessageText(tsMessage::kFoundUnseen) + L"A2"});
}

TEST_F(SearchDialogs, FontsAndFormatsAreRememberedByTheirTexts) {
    // Adds the font and the format to the tables of the sheet it is given, so the ids it uses
    // depend on that sheet.
    const auto give_style = [](tsTessera& sheet, std::wstring_view cells) {
        tsDocumentStyles& styles = sheet.Styles();
        sheet.ApplyStyle(Block(cells),
                         {.font = {.id = styles.fonts.GetOrAdd(L"Rare")},
                          .formats = {.numeric = styles.custom_formats.GetOrAdd(L"0 kg"), .date_time = 1}});
    };
    give_style(sheet_, L"D4:F9");
    Expect(L"TSSearch")
        .Choose(L"vTab", kFontPage)
        .Choose(L"arFontNames", L"Rare")
        .Click(L"chkStandard")
        .Then(ShowsValue(L"chkBold", 0))
        .Click(L"chkFace")
        .Screenshot(L"TSSearch2")
        .Choose(L"vTab", kColorsPage)
        .Screenshot(L"TSSearch3")
        .Choose(L"vTab", kFormatsPage)
        .Choose(L"arNumericFormats", L"0 kg")
        .Choose(L"arDateTimeFormats", L"3/5/2024")
        .Screenshot(L"TSSearch4")
        .Click(L"bSelect")
        .Escape();
    Run(kFind);
    // Opened again, the dialog must still have the font name switched on as a criterion.
    Expect(L"TSSearch")
        .Then([](devhost::Form& form) {
            EXPECT_EQ(form.At(L"vTab").ElementTexts(),
                      (std::vector<std::wstring>{L"Text", L"Font", L"Colors", L"Formats"}));
        })
        .Then(ShowsValue(L"chkName", 1))
        .Escape();
    Run(kFind);
    EXPECT_EQ(sheet_.GetSelection(), VCellRangeList{Block(L"D4:F9")});

    // In the other document, the same ids stand for other texts.
    const OffScreenArea other;
    tsDocumentStyles& styles = other.Sheet().Styles();
    other.Sheet().ApplyStyle(
        Block(L"B2:C9"), {.font = {.id = styles.fonts.GetOrAdd(L"Common")},
                          .formats = {.numeric = styles.custom_formats.GetOrAdd(L"0 m"), .date_time = 1}});
    // "Common" and "0 m" have the ids here that "Rare" and "0 kg" have in the first sheet. A
    // search that compared ids would stop in B2:C9.
    tsSearchDialog::FindAgain(other.Sheet());
    EXPECT_FALSE(Block(L"B2:C9").Contains(other.Sheet().GetCurrentCell()));
    // Looking for a font must not add it to the other document's table.
    EXPECT_FALSE(styles.fonts.FindByText(L"Rare"));
    give_style(other.Sheet(), L"H2:J9");
    // Now the texts exist here too, under other ids, and the same search finds them.
    tsSearchDialog::FindAgain(other.Sheet());
    EXPECT_TRUE(Block(L"H2:J9").Contains(other.Sheet().GetCurrentCell()));
}

TEST_F(SearchDialogs, ReplaceChangesTheNextCellOrEachOnce) {
    // Programs take the event for an entry of the person's, and a replacement is none.
    RecordingMethod changed(L"Changed");
    sheet_.HostHooks().events.Set(static_cast<int32_t>(tsHostEvent::kCellChanged), changed.Name());
    Expect(L"TSReplace")
        .Type(L"vToFind", L"pear")
        .Type(L"vReplaceBy", L"fig")
        .Screenshot(L"TSReplace1")
        .Click(L"bReplace");
    Run(L"A1", kReplace);
    // A single replacement changes the next match, A2, and leaves C1 as it was.
    EXPECT_EQ(TextAt(L"A2") + TextAt(L"C1"), L"figPear");
    EXPECT_TRUE(sheet_.IsCommandEnabled(kReplaceAgain));
    Run(kReplaceAgain);
    EXPECT_EQ(TextAt(L"C1"), L"fig");

    // Only the size to look for is chosen, so the size stays.
    sheet_.ApplyStyle(Block(L"A2:A3"), {.font = {.size = 14}});
    Expect(L"TSReplace")
        .Type(L"vToFind", L"fig")
        .Type(L"vReplaceBy", L"fig fig")
        .Click(L"r2")
        .Choose(L"vTab", kFontPage)
        .Choose(L"arSearchFontSizes", L"14")
        .Choose(L"arSearchFontNames", 1)
        .Click(L"chkReplaceBold")
        .Screenshot(L"TSReplace2")
        .Click(L"bReplaceAll")
        .Escape();
    Run(kReplace);
    // C1 contains "fig" but lacks size 14, and A3 has the size but not the text, so only A2 is
    // changed.
    EXPECT_EQ(TextAt(L"A2") + TextAt(L"C1"), L"fig figfig");
    // A3 had the same style as A2 and was not touched. With bold added, it is what A2 must look
    // like now, size 14 included.
    tsStyleFont font = StyleAt(L"A3").font;
    font.face[kFaceBold] = tsFlag::kOn;
    EXPECT_EQ(StyleAt(L"A2").font, font);
    EXPECT_TRUE(changed.TakeCalls().empty());
}

// The replacement would be black on black, and plain.
TEST_F(SearchDialogs, AStyleThatIsOnlyLookedForStays) {
    tsCellStyle looks{.back_color = tsColorPair::Both(MakeRGB(255, 255, 0)), .formats = {.numeric = 3}};
    looks.font.face[kFaceBold] = tsFlag::kOn;
    sheet_.ApplyStyle(Block(L"A2:A3"), looks);
    const tsCellStyle before = StyleAt(L"A2");
    Expect(L"TSSearch")
        .Choose(L"vTab", kColorsPage)
        .Choose(L"arEvenBackColors", L"Yellow")
        .Choose(L"vTab", kFontPage)
        .Click(L"chkBold")
        .Escape();
    // The yellow background and the bold face are now criteria, and the replace dialog below takes
    // them over.
    Run(L"A1", kFind);
    Expect(L"TSReplace")
        .Type(L"vToFind", L"pear")
        .Type(L"vReplaceBy", L"fig")
        .Choose(L"vTab", kFormatsPage)
        .Choose(L"arSearchNumericFormats", L"0.00")
        .Click(L"bReplaceAll")
        .Escape();
    Run(L"A1", kReplace);
    EXPECT_EQ(TextAt(L"A2"), L"fig");
    // The background, face and number format were only looked for, so the new text must keep all
    // of them.
    EXPECT_EQ(StyleAt(L"A2"), before);
}

// Cells that have only the beginning of what is sought were changed, too.
TEST_F(SearchDialogs, ReplaceTakesLongTextsAsTheyAre) {
    const std::wstring clause(300, L'x');
    const std::wstring other(600, L'y');
    sheet_.SetCellValue(At(L"B1"), std::make_unique<VText>(clause + L"1"));
    sheet_.SetCellValue(At(L"B2"), std::make_unique<VText>(clause + L"2"));
    // The two cells differ only in their 301st character, so the whole text has to be compared to
    // leave B1 alone.
    Expect(L"TSReplace")
        .Type(L"vToFind", clause + L"2")
        .Type(L"vReplaceBy", other)
        .Click(L"r2")
        .Click(L"bReplaceAll")
        .Escape();
    Run(L"A1", kReplace);
    EXPECT_EQ(TextAt(L"B1"), clause + L"1");
    EXPECT_EQ(TextAt(L"B2"), other);
    // Both fields must come back uncut when the dialog is opened again.
    Expect(L"TSReplace")
        .Then(ShowsText(L"vToFind", clause + L"2"))
        .Then(ShowsText(L"vReplaceBy", other))
        .Escape();
    Run(kReplace);
}

// A beep would leave people to guess whether the sheet has been searched at all.
TEST_F(SearchDialogs, SayWhatWasNotFound) {
    // Returns the message if there was exactly one, and otherwise their number, so "0" means that
    // none was shown.
    const auto run = [&](CommandID command, const wchar_t* text, const wchar_t* button) {
        Expect(command == kFind ? L"TSSearch" : L"TSReplace").Type(L"vToFind", text).Click(button).Escape();
        alerts_.TakeShown();
        Run(L"A1", command);
        const Texts shown = alerts_.TakeShown();
        return shown.size() == 1 ? shown[0] : std::to_wstring(shown.size());
    };
    const std::wstring nothing_found = MessageText(tsMessage::kNothingFound);
    const std::wstring nothing_to_replace = MessageText(tsMessage::kNothingToReplace);
    EXPECT_EQ(run(kFind, L"plum", L"bReplace"), nothing_found);
    EXPECT_EQ(run(kFind, L"plum", L"bSelect"), nothing_found);
    EXPECT_EQ(run(kReplace, L"plum", L"bReplace"), nothing_to_replace);
    EXPECT_EQ(run(kReplace, L"plum", L"bReplaceAll"), nothing_to_replace);
    EXPECT_EQ(run(kReplace, L"pear", L"bReplaceAll"), L"0") << "nothing to tell";

    // Where nobody may go, it says where the text is.
    sheet_.SetCellValue(At(L"B7"), std::make_unique<VText>(L"fig"));
    sheet_.Options().selection_mode = SelectionKind::kNothing;
    Expect(L"TSSearch").Type(L"vToFind", L"fig").Click(L"bReplace");
    Run(kFind);
    EXPECT_EQ(alerts_.TakeShown(), Texts{MessageText(tsMessage::kFoundUnseen) + L"B7"});
}

// Otherwise each click would change the first cell again, and never come to the others.
TEST_F(SearchDialogs, ReplacingAgainLeavesACellThatStillMatches) {
    Expect(L"TSReplace")
        .Type(L"vToFind", L"ear")
        .Type(L"vReplaceBy", L"ears")
        .Click(L"r2")
        .Click(L"bReplace");
    Run(L"A1", kReplace);
    Expect(L"TSReplace").Click(L"bReplace");
    // "pears" in A2 still contains "ear", but the second replacement must move on to "pearl" in
    // A3.
    Run(kReplace);
    EXPECT_EQ(TextAt(L"A2"), L"pears");
    EXPECT_EQ(TextAt(L"A3"), L"pearsl");

    // Undo takes back the change in A3. Of the two replacements that follow, one makes it again
    // and the other changes C1.
    sheet_.UndoMgr().Undo();
    Run(kReplaceAgain);
    Run(kReplaceAgain);
    EXPECT_EQ(TextAt(L"A3"), L"pearsl");
    EXPECT_EQ(TextAt(L"C1"), L"Pears");

    // Nor does it stay at one that is locked.
    sheet_.ApplyStyle(Block(L"A2"), {.locked = tsFlag::kOn});
    // Started from A1, the search passes over the locked A2. A3 matches again and gets its second
    // "s".
    Run(L"A1", kReplaceAgain);
    EXPECT_EQ(TextAt(L"A2"), L"pears");
    EXPECT_EQ(TextAt(L"A3"), L"pearssl");

    // But what has just been changed may be looked for next.
    sheet_.ApplyStyle(Block(L"C1"), {.font = {.size = 12}});
    // The first round turns size 12 into 14, and the second looks for 14 in the very cell that was
    // just changed. As the criteria are new, that cell may not be skipped.
    for (const auto& [size, next] : {std::pair(L"12", L"14"), std::pair(L"14", L"18")}) {
        Expect(L"TSReplace")
            .Type(L"vToFind", L"")
            .Choose(L"vTab", kFontPage)
            .Choose(L"arSearchFontSizes", size)
            .Choose(L"arReplaceFontSizes", next)
            .Click(L"bReplace");
        Run(kReplace);
    }
    EXPECT_EQ(StyleAt(L"C1").font.size, 18);
}

// The search must go on from a cell that cannot be selected alone, and not find it again each time.
TEST_F(SearchDialogs, GoFromMatchToMatchWhereOnlyWholeLinesCanBeSelected) {
    // In these modes, selecting a cell takes in a whole row or column, so the place to go on from
    // cannot be told from the selection alone.
    for (const SelectionKind mode : {SelectionKind::kOneRow, SelectionKind::kColumnBlocks}) {
        sheet_.Options().selection_mode = mode;
        for (const auto& [cell, text] : {std::pair{L"A2", L"Oak"}, {L"A4", L"Oak"}, {L"B3", L"Oak"}})
            sheet_.SetCellValue(At(cell), std::make_unique<VText>(text));
        // "Oakwood" contains "Oak", so a cell that has been done still matches.
        Expect(L"TSReplace")
            .Type(L"vToFind", L"Oak")
            .Type(L"vReplaceBy", L"Oakwood")
            .Click(L"r2")
            .Click(L"bReplace");
        Run(L"A1", kReplace);
        EXPECT_EQ(sheet_.GetCurrentCell(), At(L"A2"));
        // One replacement each for A4 and B3. If the search started over at the selected line, A2
        // would be changed a second time instead.
        for (int more = 0; more < 2; ++more) Run(kReplaceAgain);
        EXPECT_EQ(TextAt(L"A2") + TextAt(L"A4") + TextAt(L"B3"), L"OakwoodOakwoodOakwood");
        // The last change was in B3, so finding starts over at A2. Each time, the match itself
        // must be the current cell and lie within the selection.
        for (const wchar_t* next : {L"A2", L"A4", L"B3"}) {
            Run(kFindAgain);
            EXPECT_EQ(sheet_.GetCurrentCell(), At(next));
            EXPECT_TRUE(sheet_.IsCellSelected(At(next)));
        }
    }
}

TEST_F(SearchDialogs, AStyleAloneIsReplacedInAllOfItsRanges) {
    const tsRange columns = tsRange::OfLines(Axis::kColumns, 5, 6);
    // Columns E and F get the style as a whole, and E3 an exception with another picture format.
    sheet_.ApplyStyle(columns, {.back_color = {.even = kRedRGB, .odd = kRedRGB}, .formats = {.picture = 2}});
    sheet_.ApplyStyle(Block(L"E3"), {.formats = {.picture = 4}});
    Expect(L"TSReplace")
        .Choose(L"vTab", kFormatsPage)
        .Choose(L"arSearchPictureFormats", L"Truncated, centered")
        .Choose(L"arReplacePictureFormats", L"Tiled")
        .Screenshot(L"TSReplace4")
        .Click(L"bReplaceAll")
        .Escape();
    Run(kReplace);
    // The change must reach all rows of the columns, even one as far down as 5000, while E3 did
    // not match and keeps its format.
    for (const wchar_t* cell : {L"E1", L"F1", L"F5000"}) EXPECT_EQ(StyleAt(cell).formats.picture, 3);
    EXPECT_EQ(StyleAt(L"E3").formats.picture, 4);

    // Only the odd rows match: a range for each of them.
    Expect(L"TSReplace")
        .Choose(L"vTab", kFormatsPage)
        .Choose(L"arSearchPictureFormats", L"Tiled")
        .Choose(L"vTab", kColorsPage)
        .Choose(L"arSearchEvenBackColors", L"Green")
        .Choose(L"arSearchOddBackColors", L"Red")
        .Choose(L"arReplaceOddBackColors", L"Blue")
        .Screenshot(L"TSReplace3")
        .Escape();
    // This dialog only sets the criteria. Even rows are red and not green as sought, so only odd
    // rows match.
    Run(kReplace);
    Expect(L"TSSearch").Click(L"bSelect").Escape();
    Run(kFind);
    // Each odd row forms one range: 5 rows would give (5 + 1) / 2 = 3. In row 3 that range is F3
    // alone, as E3 has another picture format.
    EXPECT_EQ(std::ssize(sheet_.GetSelection()), (sheet_.GetRowCount() + 1) / 2);
    Expect(L"TSReplace").Click(L"bReplaceAll").Escape();
    Run(kReplace);
    // The replacement sets only the color for odd rows, and only in those that matched. F5002 is
    // an even row and stays red in both colors.
    EXPECT_EQ(StyleAt(L"F5001").back_color.odd, kBlueRGB);
    EXPECT_EQ(StyleAt(L"F5002").back_color, tsColorPair::Both(kRedRGB));
}

}  // namespace
