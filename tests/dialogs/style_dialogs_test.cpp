/*
 * Plays scripted visits to the dialogs for cell styles, default styles, formats and input filters,
 * and compares the document's styles before and after. A test queues its visits with Expect in the
 * order in which the dialogs open, then starts them with Run; the steps play during that call, so
 * results are checked after it or in a Then step. Cells and style sheets refer to fonts, formats
 * and filters by id, which is why several tests check that ids survive deletion, undo and changes
 * made while a dialog is open. The last test opens no dialog and counts the pixels of a drawn
 * sample.
 */
#include "dialogs/styles/style_preview.h"
#include "dialogs/styles/text_list_dialog.h"
#include "support/area_dialog_test.h"
#include "support/canvas.h"

namespace {

using namespace area_command;
using devhost::Form;

// These are the values that vTab takes. Its pages count from 1, so kEntryPage is 5.
enum Page { kFontPage = 1, kColorsPage, kAlignmentPage, kFormatsPage, kEntryPage };

class StyleDialogs : public AreaDialogTest {
protected:
    /// For `Visit::Then`: what the user types when next asked.
    auto Answer(std::optional<std::wstring> text) {
        // The step just installs the reply, so it must stand before the click or choice that makes
        // the dialog ask. The text is captured by copy because both lambdas run after Answer has
        // returned. A reply stays in force until another Answer replaces it.
        return
            [=, this](Form&) { alerts_.GetUser().request = [=](const auto&, const auto&) { return text; }; };
    }
    // Row 9 stands for a row without a style of its own. The sizes are taken unzoomed, so the zoom
    // of the sheet has no part in the comparison.
    [[nodiscard]] std::vector<int32_t> DefaultSizes() const {
        return {sheet_.GetRowHeight(9, Zoom::kUnzoomed),
                sheet_.GetBandSize(PanePart::kRowHeader, Zoom::kUnzoomed),
                sheet_.GetBandSize(PanePart::kColumnHeader, Zoom::kUnzoomed)};
    }

    // This refers to the sheet's live styles, so changes made by a dialog or by undo show here at
    // once. A test that needs the earlier state has to take a copy.
    tsDocumentStyles& styles_ = sheet_.Styles();
};

TEST_F(StyleDialogs, EveryPageReachesTheCellsInOneStepThatRepeats) {
    const uint16_t format = styles_.custom_formats.GetOrAdd(L"0 kg");
    styles_.input_filters.GetOrAdd(L"ab");
    // Added second, this filter is entry 3 of arInputFilters, as one entry stands before the
    // filters there.
    const uint16_t filter = styles_.input_filters.GetOrAdd(L"a@");
    const tsCellStyle before = StyleAt(L"B2");
    // A visit that ends with Escape must leave no undo step, although a box was ticked in it.
    Expect(L"TSStyles").Click(L"chkBold").Escape();
    Run(L"B2:C3", kCellStyle);
    EXPECT_FALSE(sheet_.UndoMgr().CanUndo());

    // The order of the steps matters. Yellow is chosen before e2 and fills both background colors,
    // while red comes after it and reaches just the odd text color. chkReturn and the numeric
    // format are set before r4 and chkForcedText disable their controls, and both settings must
    // still reach the cells.
    Expect(L"TSStyles")
        .Choose(L"arFontNames", L"Tahoma")
        .Then(Answer(L"200"))
        .Choose(L"arFontSizes", L"Other...")
        .Choose(L"arFontSizes", L"18")
        .Click(L"chkItalic")
        .Click(L"x2")
        .Screenshot(L"TSStyles1")
        .Choose(L"vTab", kColorsPage)
        .Choose(L"arBackColors", L"Yellow")
        .Click(L"e2")
        .Choose(L"arTextColors", L"Red")
        .Screenshot(L"TSStyles2")
        .Click(L"e3")
        .Then(ShowsValue(L"arTextColors", 0))
        .Click(L"chkTextColor")
        .Choose(L"vTab", kAlignmentPage)
        .Click(L"h4")
        .Click(L"v1")
        .Click(L"chkReturn")
        .Click(L"r4")
        .Then(IsDisabled(L"chkReturn"))
        .Screenshot(L"TSStyles3")
        .Choose(L"vTab", kFormatsPage)
        .Choose(L"arNumericFormats", L"0 kg")
        .Choose(L"arDateTimeFormats", L"Year")
        .Choose(L"arPictureFormats", L"Tiled")
        .Click(L"chkForcedText")
        .Then(IsDisabled(L"arNumericFormats"))
        .Screenshot(L"TSStyles4")
        .Choose(L"vTab", kEntryPage)
        .Choose(L"arInputFilters", 3)
        .Click(L"chkLocked")
        .Screenshot(L"TSStyles5")
        .Click(L"bOK");
    Run(kCellStyle);

    // Starting from the old style makes the comparison cover the fields that the visit did not
    // touch as well. C3 is the far corner of the selection, so the style has to reach more than
    // the active cell.
    tsCellStyle expected = before;
    expected.font.id = styles_.fonts.FindByText(L"Tahoma").value();
    expected.font.size = 18;
    expected.font.face[kFaceItalic] = expected.font.face[kFaceExtend] = tsFlag::kOn;
    expected.font.text_color.odd = kRedRGB;
    expected.back_color = tsColorPair::Both(MakeRGB(255, 255, 0));
    expected.placement = {tsHorizontalAlignment::kRight, tsVerticalAlignment::kTop, tsRotation::kUpwards};
    expected.formats = {format, 0, 0, 11, 3, tsFlag::kOn};
    expected.input_filter = filter;
    expected.wrap = expected.locked = tsFlag::kOn;
    EXPECT_EQ(StyleAt(L"C3"), expected);
    EXPECT_EQ(sheet_.GetUndoText(), L"Undo Style") << "and not after the height of a row";

    Run(L"E5", kRepeat);
    EXPECT_EQ(StyleAt(L"E5"), expected);
    // E5 now has turned text, so chkReturn has to be disabled from the start. The Escape adds no
    // step, which leaves two to undo: the repeat on E5 and the dialog's own on B2:C3.
    Expect(L"TSStyles").Then(IsDisabled(L"chkReturn")).Escape();
    Run(kCellStyle);
    sheet_.UndoMgr().Undo();
    sheet_.UndoMgr().Undo();
    EXPECT_EQ(StyleAt(L"C3"), before);
    EXPECT_FALSE(sheet_.UndoMgr().CanUndo());
}

TEST_F(StyleDialogs, UndoBringsBackTheOwnStylesOfEveryRangeWhereverTheSelectionHasGone) {
    // The four cells cover the cases: A1 and C5 have a size of their own inside the selection, C6
    // has none, and F1 lies outside it.
    const auto sizes = [&] {
        std::vector<int> found;
        for (const wchar_t* cell : {L"A1", L"C5", L"C6", L"F1"}) found.push_back(StyleAt(cell).font.size);
        return found;
    };
    for (const wchar_t* cell : {L"A1", L"C5", L"F1"}) sheet_.ApplyStyle(Block(cell), {.font = {.size = 24}});
    const std::vector<int> before = sizes();
    // C5 is selected twice, within C1:D20 and by itself. If the ranges were recorded and changed
    // one after the other, the second record of C5 would hold the new 18 instead of 24, and undo
    // could bring back the wrong one.
    sheet_.SetSelectionList({Block(L"A1"), Block(L"C1:D20"), Block(L"C5")}, SelectionChange::kReplace,
                            At(L"A1"), RedrawMode::kNone);
    Expect(L"TSStyles").Choose(L"arFontSizes", L"18").Click(L"bOK");
    Run(kCellStyle);

    // Moving the selection away first shows that undo works on the ranges kept in the step, not on
    // what is selected now.
    Select(L"F1");
    sheet_.UndoMgr().Undo();
    EXPECT_EQ(sizes(), before);
    sheet_.UndoMgr().Redo();
    EXPECT_EQ(sizes(), (std::vector{18, 18, 18, 24}));
}

TEST_F(StyleDialogs, WhatTheCellsDifferInStays) {
    const uint16_t format = styles_.custom_formats.GetOrAdd(L"(##)");
    // A1 gets a style that differs from the untouched A2 in many fields, so the dialog opened on
    // A1:A2 has no common value to show for them. Some color pairs also differ within themselves.
    tsCellStyle odd_one{
        .locked = tsFlag::kOn,
        .hidden = tsFlag::kOn,
        .spell_check = tsFlag::kOn,
        .wrap = tsFlag::kOn,
        .style_sheet = sheet_.GetOrAddStyleSheet(L"Odd"),
        .input_filter = styles_.input_filters.GetOrAdd(L"a@"),
        .back_color = {kRedRGB, kWhiteRGB},
        .font = {.id = styles_.fonts.GetOrAdd(L"Other"),
                 .size = 24,
                 .text_color = {kBlackRGB, kRedRGB},
                 .zero_color = tsColorPair::Both(kRedRGB),
                 .minus_color = tsColorPair::Both(kWhiteRGB)},
        .placement = {tsHorizontalAlignment::kRight, tsVerticalAlignment::kTop, tsRotation::kUpwards},
        .formats = {3, format, format, 3, 3, tsFlag::kOn}};
    odd_one.font.face[kFaceBold] = odd_one.font.face[kFaceCondense] = tsFlag::kOn;
    sheet_.ApplyStyle(Block(L"A1"), odd_one);
    const std::vector before = {StyleAt(L"A1"), StyleAt(L"A2")};
    const int32_t fonts = styles_.fonts.GetCount();

    // A list shows 0 and a check box 2 where the cells differ. bStandard replaces the mixed state
    // and bRestore brings it back. Ticking chkName while no font is chosen must then change
    // nothing, neither in the cells nor in the number of fonts.
    Expect(L"TSStyles")
        .Then(ShowsValue(L"arFontNames", 0))
        .Then(ShowsValue(L"chkName", 0))
        .Then(ShowsValue(L"chkBold", 2))
        .Then(ShowsValue(L"x0", 0))
        .Then(ShowsValue(L"arDateTimeFormats", 0))
        .Click(L"bStandard")
        .Then(ShowsValue(L"chkBold", 0))
        .Click(L"bRestore")
        .Click(L"chkName")
        .Click(L"bOK");
    Run(L"A1:A2", kCellStyle);
    EXPECT_EQ((std::vector{StyleAt(L"A1"), StyleAt(L"A2")}), before);
    EXPECT_EQ(styles_.fonts.GetCount(), fonts);

    Expect(L"TSStyles")
        .Then(ShowsValue(L"arBaseStyles", 1))
        .Click(L"chkStyle")
        .Click(L"chkFace")
        .Choose(L"vTab", kFormatsPage)
        .Then(ShowsValue(L"arNumericFormats", 1))
        .Click(L"chkNumericFormat")
        .Click(L"chkDateTimeFormat")
        .Click(L"bOK");
    Run(kCellStyle);
    // The four clicks end in two ways: A1 keeps its style sheet and its numeric format 3, while
    // its bold and condensed face and its date format are cleared.
    EXPECT_EQ(StyleAt(L"A1").style_sheet, before[0].style_sheet);
    EXPECT_EQ(StyleAt(L"A1").formats.numeric, 3);
    EXPECT_EQ(GetStyleFace(StyleAt(L"A1").font.face), 0);
    EXPECT_EQ(StyleAt(L"A1").formats.date_time, kNoFormat);
}

TEST_F(StyleDialogs, AFormatThatIsDeletedMeanwhileIsNotApplied) {
    styles_.custom_formats.GetOrAdd(L"0 kg");
    // The formats dialog opens inside the click on bEditFormats, and the remaining steps of this
    // visit go on once it has closed. By then the chosen "0 kg" is gone, so the list has to fall
    // back to entry 1, and the new "(##)" can be chosen.
    Expect(L"TSStyles")
        .Choose(L"vTab", kFormatsPage)
        .Choose(L"arNumericFormats", L"0 kg")
        .Click(L"bEditFormats")
        .Then(ShowsValue(L"arNumericFormats", 1))
        .Choose(L"arStringFormats", L"(##)")
        .Click(L"bOK");
    Expect(L"TSFormats")
        .Choose(L"arStrings", 1)
        .Click(L"bDelete")
        .Type(L"vString", L"(##)")
        .Click(L"bAdd")
        .Screenshot()
        .Click(L"bOK");
    Run(L"A1", kCellStyle);
    EXPECT_EQ(StyleAt(L"A1").formats.numeric, kNoFormat);
    EXPECT_EQ(StyleAt(L"A1").formats.string, styles_.custom_formats.FindByText(L"(##)"));
}

TEST_F(StyleDialogs, ANewFormatLeavesTheStylesBeforeItToUndo) {
    const tsCellStyle before = StyleAt(L"A1");
    Expect(L"TSStyles").Choose(L"arFontSizes", L"18").Click(L"bOK");
    Run(L"A1", kCellStyle);
    Expect(L"TSStyles").Choose(L"vTab", kFormatsPage).Click(L"bEditFormats").Escape();
    Expect(L"TSFormats").Type(L"vString", L"0 kg").Click(L"bAdd").Click(L"bOK");
    Run(kCellStyle);
    // One undo has to reach the size change. The added format must therefore neither put a step of
    // its own on top nor discard the earlier ones.
    sheet_.UndoMgr().Undo();
    EXPECT_EQ(StyleAt(L"A1"), before);
}

// Otherwise the form would close, and drop what was typed.
TEST_F(StyleDialogs, ATypedFormatIsAddedWithoutTheButton) {
    const auto press_return = [](devhost::Form& form) { form.Return(); };
    // Only its case tells it from the one that is typed.
    const uint16_t other = styles_.custom_formats.GetOrAdd(L"0 KG");
    Expect(L"TSStyles").Choose(L"vTab", kFormatsPage).Click(L"bEditFormats").Escape();
    // The first Return adds the typed text and keeps the form open; the second closes it. The
    // format stays in the document even though the styles dialog behind it is left with Escape.
    Expect(L"TSFormats").Type(L"vString", L"0 kg").Then(press_return).Then(press_return);
    Run(L"A1", kCellStyle);
    EXPECT_NE(styles_.custom_formats.FindByText(L"0 kg"), other);

    Expect(L"TSStyles").Choose(L"vTab", kFormatsPage).Click(L"bEditFormats").Escape();
    // Here bOK is clicked while the text is merely typed, and it has to take the text in as Return
    // does.
    Expect(L"TSFormats").Type(L"vString", L"0 m").Click(L"bOK");
    Run(L"A1", kCellStyle);
    EXPECT_TRUE(styles_.custom_formats.FindByText(L"0 m"));
}

// The format's first 40 characters would show -1234.56 as -1,235.
TEST_F(StyleDialogs, AFormatThatIsTooLongIsGivenBack) {
    // The two parts have 9 and 33 characters, 42 together, which is two more than the 40 allowed.
    const std::wstring too_long =
        L"#,##0.00 "
        " EUR;[in brackets] (#,##0.00 EUR)";
    ASSERT_GT(too_long.size(), 40u);
    Expect(L"TSStyles").Choose(L"vTab", kFormatsPage).Click(L"bEditFormats").Escape();
    const auto press_return = [](devhost::Form& form) { form.Return(); };
    Expect(L"TSFormats")
        .Type(L"vString", too_long.c_str())
        .Then(press_return)
        .Then(ShowsText(L"vString", too_long.c_str()))
        .Type(L"vString", L"0 cm")
        .Click(L"bOK");
    Run(L"A1", kCellStyle);
    // A count of one shows that neither the long text nor a shortened form of it was added on the
    // way.
    ASSERT_EQ(styles_.custom_formats.GetCount(), 1);
    EXPECT_TRUE(styles_.custom_formats.FindByText(L"0 cm"));
}

// Otherwise cells that a program has styled meanwhile would lose their font.
TEST_F(StyleDialogs, UndoTakesANewFontOutOfTheListUnlessSomethingElseHasIt) {
    // Each entry names a font that is new to the list and says who else takes it before the undo:
    // nobody, a single cell, a block of cells or a style sheet. All but the first must keep the
    // font in the list.
    const std::pair<const wchar_t*, std::function<void(const tsCellStyle&)>> others[] = {
        {L"Tahoma", nullptr},
        {L"Liberation Mono", [&](const tsCellStyle& style) { sheet_.ApplyStyle(Block(L"C3"), style); }},
        {L"Liberation Sans", [&](const tsCellStyle& style) { sheet_.ApplyStyle(Block(L"C3:F9"), style); }},
        {L"Liberation Serif",
         [&](const tsCellStyle& style) {
             sheet_.SetStyleSheetStyle(sheet_.GetOrAddStyleSheet(L"Total"), style);
         }},
    };
    for (const auto& [name, give] : others) {
        Expect(L"TSStyles").Choose(L"arFontNames", name).Click(L"bOK");
        Run(L"A1", kCellStyle);
        const uint16_t font = StyleAt(L"A1").font.id;
        if (give) give({.font = {.id = font}});
        sheet_.UndoMgr().Undo();
        EXPECT_EQ(styles_.fonts.FindById(font) != nullptr, give != nullptr) << name;
        // Redo has to give A1 the same id as before, even where undo had removed the font. Cells
        // store the id, so a font that returned under another one would be lost to them.
        sheet_.UndoMgr().Redo();
        EXPECT_EQ(StyleAt(L"A1").font.id, font);
        EXPECT_NE(styles_.fonts.FindById(font), nullptr);
    }
}

TEST_F(StyleDialogs, AListOfTheDocumentChangesOnlyWhenConfirmed) {
    // The filter can be deleted from a cell as well, which then has none.
    sheet_.ApplyStyle(Block(L"A1"), {.input_filter = styles_.input_filters.GetOrAdd(L"&9")});
    const uint16_t kept = styles_.input_filters.GetOrAdd(L"&a");
    sheet_.SetModified(false);
    // Typing a filter that exists selects its entry, here 2, and disables bAdd, so the list gets
    // no duplicates. The filter "&@" is really added, but to the dialog's own state, which Escape
    // drops.
    Expect(L"TSFilters")
        .Then(IsDisabled(L"bDelete"))
        .Type(L"vString", L"&a")
        .Then(ShowsValue(L"arStrings", 2))
        .Then(IsDisabled(L"bAdd"))
        .Screenshot()
        .Type(L"vString", L"&@")
        .Click(L"bAdd")
        .Escape();
    EXPECT_FALSE(tsFiltersDialog(sheet_).Run());
    EXPECT_EQ(styles_.input_filters.GetCount(), 2);

    Expect(L"TSFilters")
        .Choose(L"arStrings", 1)
        .Click(L"bDelete")
        .Then(ShowsText(L"vString", L"&a"))
        .Click(L"bOK");
    EXPECT_TRUE(tsFiltersDialog(sheet_).Run());
    // With entry 1 deleted, "&a" moves up from position 2 to 1 but must keep its id, since cells
    // refer to filters by id.
    EXPECT_EQ(styles_.input_filters.GetIdAt(1), kept);
    EXPECT_TRUE(sheet_.IsModified());

    Expect(L"TSFilters").Type(L"vString", L"&x").Click(L"bAdd").Click(L"bOK");
    EXPECT_TRUE(tsFiltersDialog(sheet_).Run());
    // The step puts back the one deleted entry, not the whole list as it was, so the later "&x"
    // survives both undo and redo.
    sheet_.UndoMgr().Undo();
    EXPECT_TRUE(styles_.input_filters.FindByText(L"&9")) << "somebody typed it";
    EXPECT_TRUE(styles_.input_filters.FindByText(L"&x")) << "and this one, after the deletion";
    sheet_.UndoMgr().Redo();
    EXPECT_FALSE(styles_.input_filters.FindByText(L"&9"));
    EXPECT_TRUE(styles_.input_filters.FindByText(L"&x"));
}

TEST_F(StyleDialogs, TheDefaultStylesAndTheirSizesAreOneStep) {
    const tsDocumentStyles before = styles_;
    // The sizes are taken before the next line sets a size of 36, and the undo at the end has to
    // arrive at them again with that style still in place.
    const std::vector<int32_t> sizes = DefaultSizes();
    sheet_.ApplyStyle({1, kHeaderLine, 1, kHeaderLine}, {.font = {.size = 36}});
    // The three entries are edited in one visit: the default cell, the default header and the
    // print style. bRestore takes back the bold of the entry shown, the header, and leaves the 14
    // chosen for the first entry alone.
    Expect(L"TSDefaultStyles")
        .Choose(L"arFontSizes", L"14")
        .Then([](Form& form) { EXPECT_FALSE(form.At(L"x3").visible || form.At(L"h4").visible); })
        .Screenshot(L"TSDefaultStyles1")
        .Choose(L"arStyles", 2)
        .Click(L"chkBold")
        .Click(L"bRestore")
        .Choose(L"arFontSizes", L"24")
        .Then(IsDisabled(L"h0"))
        .Then(IsDisabled(L"r0"))
        .Then(IsDisabled(L"arStringFormats"))
        .Choose(L"arStyles", 3)
        .Click(L"chkItalic")
        .Click(L"bOK");
    Run(kDefaultStyles);

    tsCellStyle header = before.default_header;
    header.font.size = 24;
    EXPECT_EQ(styles_.default_header, header);
    EXPECT_EQ(styles_.default_cell.font.size, 14);
    EXPECT_EQ(sheet_.GetStyleSheetStyle(kStyleIdPrint)->font.face[kFaceItalic], tsFlag::kOn);
    for (size_t i = 0; i < sizes.size(); ++i) EXPECT_GT(DefaultSizes()[i], sizes[i]);

    EXPECT_EQ(sheet_.GetUndoText(), L"Undo Style Sheets");
    // One undo has to take back the edited styles together with the row height and header bands
    // that grew with them.
    sheet_.UndoMgr().Undo();
    EXPECT_EQ(styles_.default_cell, before.default_cell);
    EXPECT_EQ(DefaultSizes(), sizes);
}

TEST_F(StyleDialogs, StyleSheetsAreMadeEditedRenamedAndDeleted) {
    sheet_.GetOrAddStyleSheet(L"Old");
    alerts_.GetUser().confirm = [](const auto&) { return true; };
    // The deletion is confirmed when asked, yet the style sheet must remain in the document
    // because the dialog itself is cancelled.
    Expect(L"TSDefaultStyles").Choose(L"arStyles", L"Old").Click(L"bDelStyle").Escape();
    Run(kDefaultStyles);
    EXPECT_EQ(styles_.style_sheets.GetCount(), 1);

    // Three fixed entries come first, so "Old" is entry 4 and the new "Total" is entry 5. Renamed
    // to "Grand total" it sorts ahead of "Old" and moves to 4. The name "cells" is refused because
    // it is already taken.
    Expect(L"TSDefaultStyles")
        .Then(IsDisabled(L"bDelStyle"))
        .Then(Answer(L"cells"))
        .Click(L"bNewStyle")
        .Then([&](Form&) {
            EXPECT_EQ(alerts_.TakeShown().back(), L"A style sheet of this name already exists.");
        })
        .Then(Answer(L"Total"))
        .Click(L"bNewStyle")
        .Then(ShowsValue(L"arStyles", 5))
        .Then(ShowsValue(L"arStringFormats", 1))
        .Then(ShowsValue(L"x3", 1))
        .Choose(L"arFontSizes", L"12")
        .Choose(L"arFontNames", L"Tahoma")
        .Choose(L"arFontNames", L"Not set")
        .Screenshot(L"TSDefaultStyles1s")
        .Choose(L"vTab", kColorsPage)
        .Choose(L"arBackColors", L"None")
        .Screenshot(L"TSDefaultStyles2")
        .Choose(L"vTab", kAlignmentPage)
        .Click(L"h2")
        .Click(L"r1")
        .Screenshot(L"TSDefaultStyles3")
        .Click(L"r4")
        .Choose(L"vTab", kFormatsPage)
        .Choose(L"arNumericFormats", L"0.00")
        .Screenshot(L"TSDefaultStyles4")
        .Choose(L"vTab", kEntryPage)
        .Screenshot(L"TSDefaultStyles5")
        .Then(Answer(L"Grand total"))
        .Click(L"bRenameStyle")
        .Then(ShowsValue(L"arStyles", 4))
        .Choose(L"arStyles", L"Old")
        .Click(L"bDelStyle")
        .Choose(L"arStyles", L"Grand total")
        .Then(ShowsValue(L"arNumericFormats", 5))
        .Click(L"bOK");
    Run(kDefaultStyles);
    ASSERT_EQ(styles_.style_sheets.GetCount(), 1);
    // Just the settings left in force may appear; the font that was set back to "Not set" must
    // leave no trace. The numeric format is id 3 although the dialog showed it as entry 5, so
    // positions in the list are not ids.
    EXPECT_EQ(*styles_.style_sheets.GetStyle(styles_.style_sheets.FindByText(L"Grand total").value()),
              (tsCellStyle{.back_color = tsColorPair::Both(kTransparentColor),
                           .font = {.size = 12},
                           .placement = {.horizontal = tsHorizontalAlignment::kCenter},
                           .formats = {.numeric = 3}}));

    Expect(L"TSStyles").Choose(L"arBaseStyles", L"Grand total").Click(L"chkSize").Click(L"bOK");
    Run(L"A1", kCellStyle);
    EXPECT_EQ(StyleAt(L"A1").font.size, 12);
}

// Cells go by the ids of the fonts and style sheets that the host's program adds while the dialog is open.
TEST_F(StyleDialogs, WhatAProgramAddsMeanwhileStays) {
    sheet_.GetOrAddStyleSheet(L"Old");
    uint16_t font = 0;
    uint16_t total = 0;
    // The first step acts as the program: it changes the document after the dialog has opened.
    // Both sides then add a font and a style sheet, so a dialog that wrote its own lists over the
    // document's would drop entries or give one id to two of them.
    Expect(L"TSDefaultStyles")
        .Then([&](Form&) {
            font = styles_.fonts.GetOrAdd(L"Georgia");
            total = sheet_.GetOrAddStyleSheet(L"Total");
            styles_.default_cell.font.size = 14;
        })
        .Then(Answer(L"Heading"))
        .Click(L"bNewStyle")
        .Choose(L"arFontNames", L"Tahoma")
        .Choose(L"arStyles", L"Old")
        .Choose(L"arFontSizes", L"12")
        .Click(L"bOK");
    Run(kDefaultStyles);
    EXPECT_EQ(styles_.fonts.FindById(font)->View(), L"Georgia");
    EXPECT_EQ(styles_.style_sheets.FindById(total)->View(), L"Total");
    // The name is looked up again on each call and the style is returned by value, so a later undo
    // cannot change a result already taken.
    const auto style_of = [&](const wchar_t* name) {
        return *styles_.style_sheets.GetStyle(styles_.style_sheets.FindByText(name).value());
    };
    EXPECT_NE(style_of(L"Heading").font.id, font);
    EXPECT_NE(styles_.fonts.FindById(style_of(L"Heading").font.id), nullptr);
    EXPECT_EQ(style_of(L"Old").font.size, 12);
    EXPECT_EQ(styles_.default_cell.font.size, 14) << "nobody has changed it in the dialog";

    // Programs find style sheets by their names, so no two may have the same. Whatever runs while somebody
    // reads so finds the whole step done, and may take it back.
    alerts_.GetUser().alert = [&](const auto&) {
        // This runs inside Run, while the alert is shown. The size is already 18, and the style
        // sheet is still found as "Old" because the renaming was refused.
        EXPECT_EQ(style_of(L"Old").font.size, 18);
        sheet_.UndoMgr().Undo();
    };
    // "New" is free when it is typed and is taken by the program just before bOK. The renaming
    // therefore fails at the very end, while the change of size goes through until the alert's
    // handler undoes it, which leaves 12.
    Expect(L"TSDefaultStyles")
        .Choose(L"arStyles", L"Old")
        .Choose(L"arFontSizes", L"18")
        .Then(Answer(L"New"))
        .Click(L"bRenameStyle")
        .Then([&](Form&) { sheet_.GetOrAddStyleSheet(L"New"); })
        .Click(L"bOK");
    Run(kDefaultStyles);
    EXPECT_EQ(alerts_.TakeShown().back(), L"A style sheet of this name already exists.");
    EXPECT_EQ(style_of(L"Old").font.size, 12);
}

TEST_F(StyleDialogs, TheSampleIsAlignedInItsCellHoweverItIsTurned) {
    tsCellStyle style = styles_.default_cell;
    style.font.text_color.odd = kRedRGB;
    for (const tsRotation rotation :
         {tsRotation::kNone, tsRotation::kDownwards, tsRotation::kUpsideDown, tsRotation::kUpwards}) {
        SCOPED_TRACE(static_cast<int>(rotation));
        // Returns the percentage of the red pixels that lie in the area. The divisor is at least
        // 1, so a sample without any red gives 0 and fails the checks instead of dividing by zero.
        const auto count_red = [&](tsHorizontalAlignment horizontal, tsVerticalAlignment vertical,
                                   VRect area) {
            style.placement = {horizontal, vertical, rotation};
            Canvas canvas(200, 200);
            DrawStyleSample(canvas, {200, 200}, style, styles_.fonts, false);
            EXPECT_EQ(canvas.At(99, 99) & 0xFF, 0xFFu) << "no background is white";
            return canvas.Count(kRedRGB, area) * 100 / std::max(canvas.Count(kRedRGB), 1);
        };
        // Each area is one quarter of the canvas, given as left, top, width and height. Left and
        // top refer to the cell and not to the turned text, so the same quarter is expected for
        // each rotation. The bound of 80 leaves room for text that crosses the middle.
        EXPECT_GT(count_red(tsHorizontalAlignment::kLeft, tsVerticalAlignment::kTop, {0, 0, 100, 100}), 80);
        EXPECT_GT(count_red(tsHorizontalAlignment::kRight, tsVerticalAlignment::kTop, {100, 0, 100, 100}),
                  80);
        EXPECT_GT(count_red(tsHorizontalAlignment::kLeft, tsVerticalAlignment::kBottom, {0, 100, 100, 100}),
                  80);
    }
}

}  // namespace
