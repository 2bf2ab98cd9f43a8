/*
 * Checks how a document's styles are merged, numbered, stored and looked up. Small helpers build
 * styles with one attribute set, and the tests combine these so that an attribute from the wrong
 * source shows in a comparison. First come operations on a single style, then the lists that give
 * texts their ids, then shared style objects and styled ranges, and last the order in which a
 * whole document's sources make up the style of one cell. Each test makes its own lists, so their
 * order does not matter.
 */
#include <gtest/gtest.h>

#include <random>

#include "model/stored_form.h"
#include "model/styles/document_styles.h"
#include "model/styles/legacy_style.h"

namespace {

constexpr uint32_t kRed = 0x0000FF;
constexpr uint32_t kGreen = 0x00FF00;

constexpr tsCellStyle WithBack(uint32_t color) {
    return {.back_color = tsColorPair::Both(color)};
}
// The other attributes stay unset. A merge may then fill them, and an exact comparison shows one
// that should not be there.
constexpr tsCellStyle WithSize(uint16_t size) {
    return {.font = {.size = size}};
}

// Takes the strong style by value, so the caller's style stays as it is. The weak one fills just
// what the strong one leaves unset: red over a style of size 9 gives both, size 14 over size 9
// stays 14.
tsCellStyle Both(tsCellStyle strong, const tsCellStyle& weak) {
    MergeCellStyle(strong, weak);
    return strong;
}

tsCellStyle CompleteStyle() {
    return Both({.style_sheet = 7}, tsDocumentStyles().MakeDefaultCellStyle(L"Arial", 10));
}

TEST(CellStyle, OperationsReachEveryAttribute) {
    // A style with every attribute set goes through the operations one after another, so an
    // attribute that one of them forgets makes a comparison fail.
    const tsCellStyle complete = CompleteStyle();
    EXPECT_TRUE(CellStyleIsComplete(complete));
    EXPECT_EQ(Both({}, complete), complete);

    tsCellStyle style = complete;
    // Unlike a merge, an overlay replaces what is already set: the complete style has a
    // background, and it must become red.
    OverlayCellStyle(style, WithBack(kRed));
    EXPECT_TRUE(CellStyleMatches(WithBack(kRed), style));
    EXPECT_FALSE(CellStyleMatches(complete, style));

    // The two styles differ in the background alone. The result is false for that difference, and
    // the background becomes unset while the rest stays.
    EXPECT_FALSE(IntersectCellStyle(style, complete));
    EXPECT_EQ(style.back_color, tsColorPair());
    // Of the font, the size alone must be left, so its other attributes have to be cleared by bits
    // of their own and not by kStyleMaskFont.
    ClearCellStyleByMask(style, kStyleMaskAll & ~(kStyleMaskFont | kStyleMaskFontSize));
    EXPECT_EQ(style, WithSize(10));
    RemoveCellStyleAttributes(style, complete);
    EXPECT_TRUE(CellStyleIsEmpty(style));
}

TEST(CellStyle, StoredForm) {
    tsCellStyle style{
        .locked = tsFlag::kOn, .wrap = tsFlag::kOn, .style_sheet = 0x0102, .back_color = {kRed, kGreen}};
    style.font = {.id = 3, .size = 12, .minus_color = {1, 2}};
    style.font.face[kFaceBold] = tsFlag::kOn;
    style.font.face[kFaceExtend] = tsFlag::kOff;
    style.placement.rotation = tsRotation::kUpwards;
    style.formats = {.numeric = 256, .picture = 5, .forced_text = tsFlag::kOff};
    tsRangeStyleList list;
    list.Add({{1, 1, 0x7FFFFFF0, 1}, style});

    const Bytes stored = StoredForm(list);
    const Bytes expected{1,   2,   2,   2,    2,   0,   1,    2,    255, 255, 0,   0,   0,   255, 0,   0,
                         255, 0,   0,   3,    0,   12,  0x6A, 0xA0, 255, 255, 255, 255, 255, 255, 255, 255,
                         255, 255, 255, 255,  255, 255, 255,  255,  0,   0,   0,   1,   0,   0,   0,   2,
                         255, 255, 3,   0x40, 1,   0,   255,  255,  255, 255, 255, 255, 0,   5};
    // The style is the last part of the stored entry, so the list's header and the range before it
    // are left out of this comparison.
    EXPECT_EQ(Bytes(stored.end() - kStoredStyleSize, stored.end()), expected);
    // The range was added with 0x7FFFFFF0 as its end. Once read back it must still reach
    // kEndOfSheet.
    EXPECT_EQ(ReadBack<tsRangeStyleList>(stored).FindAt({kEndOfSheet, 1})->style, style);
    ExpectDamageIsRefused(list);
}

TEST(CellStyle, FromLegacyRecord) {
    tsFontNameList fonts;
    // The size 0x10C is 256 + 12, and 12 must come out: the bit above the low byte is not part of
    // the size.
    const tsCellStyle style = ConvertLegacyCellStyle(
        {.font_size = 0x10C, .face = 2, .text_color = kRed, .placement = 0x7E, .flags = 0x8000}, {}, fonts);
    EXPECT_EQ(style.locked, tsFlag::kOn);
    EXPECT_EQ(style.font.size, 12);
    EXPECT_EQ(GetStyleFace(style.font.face), 2);
    EXPECT_EQ(style.font.minus_color.odd, kRed);
    EXPECT_EQ(style.placement, (tsTextPlacement{tsHorizontalAlignment::kRight, tsVerticalAlignment::kStandard,
                                                tsRotation::kNone}));
}

TEST(DocumentLists, GiveEachTextOneIdAndNeverReuseIt) {
    tsCustomFormatList formats;
    const std::wstring long_text(45, L'#');
    EXPECT_EQ(formats.GetOrAdd(L"abc"), 256);
    EXPECT_EQ(formats.GetOrAdd(L"abc"), 256);
    // Here the @ is an ordinary character. As a wildcard it would find "abc" and answer 256.
    EXPECT_EQ(formats.GetOrAdd(L"a@"), 257);
    EXPECT_EQ(formats.GetOrAdd(long_text), 258);
    // The text is cut from 45 to 40 characters when it is added. The search has to cut it too, or
    // the same long text would get a second id.
    EXPECT_EQ(formats.GetOrAdd(long_text), 258);
    EXPECT_EQ(formats.FindById(258)->GetLength(), 40);
    EXPECT_EQ(formats.GetPositionOfId(258), 3);
    formats.RemoveById(258);
    // Positions count from 1, so 0 can say that the id is not in the list.
    EXPECT_EQ(formats.GetPositionOfId(258), 0);
    // The highest id left is 257, yet the next one is 259. The counter is therefore stored with
    // the list, not worked out from its entries, and cells that still hold 258 cannot come to show
    // another format.
    EXPECT_EQ(ReadBack<tsCustomFormatList>(StoredForm(formats)).GetOrAdd(L"new"), 259);
}

// A format is shown as it was entered. A font has the same name in any case.
TEST(DocumentLists, FormatsMayDifferInCaseAlone) {
    tsCustomFormatList formats;
    const uint16_t metres = formats.GetOrAdd(L"0 m");
    const uint16_t millions = formats.GetOrAdd(L"0 M");
    EXPECT_NE(millions, metres);
    EXPECT_EQ(formats.FindByText(L"0 M"), millions);
    // In a search the @ stands for whatever follows. Both formats fit "0 @", and the one added
    // first is the answer.
    EXPECT_EQ(formats.FindByText(L"0 @"), metres);

    tsFontNameList fonts;
    EXPECT_EQ(fonts.GetOrAdd(L"Arial"), fonts.GetOrAdd(L"ARIAL"));
}

TEST(DocumentLists, ARemovedFontIsAddedAgainForItsNumber) {
    tsFontNameList fonts;
    const uint16_t id = fonts.GetIdForMacFont(4);
    EXPECT_EQ(fonts.GetIdForMacFont(4), id);
    fonts.RemoveById(id);
    // The id found for font number 4 may be remembered, but must not be answered once its entry is
    // gone.
    EXPECT_TRUE(fonts.FindById(fonts.GetIdForMacFont(4)));
}

TEST(DocumentLists, StoredForm) {
    tsInputFilterList filters;
    filters.GetOrAdd(L"&9");
    Bytes expected{0, 1, 0, 2, 0, 0, 0, 1, 0, 1, 0, 2, 0, '&', 0, '9'};
    // A header of 8 bytes and one entry of 126. What the text leaves of its entry is expected as
    // zeros.
    expected.resize(8 + 126);
    EXPECT_EQ(StoredForm(filters), expected);

    expected[3] = 1;     // A next id that is taken.
    expected[10] = 255;  // A length beyond the text area.
    filters = ReadBack<tsInputFilterList>(expected);
    EXPECT_LE(filters.FindById(1)->GetLength(), 30);
    // The stored counter says 1, which "&9" has. The new text must get 2, or two entries would
    // share an id.
    EXPECT_EQ(filters.GetOrAdd(L"other"), 2);

    tsStyleSheetList sheets;
    sheets.SetStyle(sheets.GetOrAdd(L"Heading"), WithSize(14));
    EXPECT_EQ(StoredForm(sheets).size(), 8u + 148);
    EXPECT_EQ(*ReadBack<tsStyleSheetList>(StoredForm(sheets)).GetStyle(1), WithSize(14));
    ExpectDamageIsRefused(sheets);
}

TEST(StyleIDList, SharesMergesAndPermutes) {
    tsStyleIDList list;
    list.SetStyleForAll(WithSize(9), kStyleMaskNone, 3);
    // The three cells share one object.
    EXPECT_EQ(list.GetStyleObject(1)->GetRefCount(), 3);
    list.SetStyle(1, WithBack(kRed), kStyleMaskNone);
    // The mask names what is cleared, and the size belongs to the font. Nothing is left for cell
    // 3, which therefore has no object at all later on.
    list.SetStyle(3, WithSize(20), kStyleMaskFont);
    // Each place names the old one it takes from: 1 gets the emptied 3, 2 gets the red 1, and 3
    // gets 2, which the change to cell 1 must not have touched.
    list.Permute(std::vector{3, 1, 2});
    EXPECT_EQ(list.GetStyleObject(1), nullptr);
    EXPECT_EQ(list.GetStyleObject(2)->GetStyle(), Both(WithBack(kRed), WithSize(9)));
    EXPECT_EQ(list.GetStyleObject(3)->GetStyle(), WithSize(9));
}

TEST(RangeStyles, ABlockInsideAnEntrySplitsItInOrder) {
    tsRangeStyleList list;
    list.ApplyStyle({}, {2, 2, 6, 6}, WithBack(kRed), {});
    list.ApplyStyle({}, {3, 3, 4, 4}, WithSize(9), {});
    std::vector<tsRange> ranges;
    list.GetEntries().ForEach([&](const tsRangeStyle& entry) { ranges.push_back(entry.range); });
    // Two strips run past the block on either side, two shorter ones fill the gaps between them,
    // and the block itself comes last. No cell is in two entries.
    EXPECT_EQ(ranges,
              std::vector<tsRange>({{2, 2, 2, 6}, {5, 2, 6, 6}, {3, 2, 4, 2}, {3, 5, 4, 6}, {3, 3, 4, 4}}));
}

TEST(RangeStyles, AgreeWithStylingEachCell) {
    constexpr int32_t kSide = 12;
    std::mt19937 random(2);
    const auto any_line = [&] { return static_cast<int32_t>(1 + random() % kSide); };
    const auto any_cell = [&] { return tsCellPosition{any_line(), any_line()}; };
    tsStyleSheetList sheets;
    const tsCellStyle named{.style_sheet = sheets.GetOrAdd(L"Named")};
    const tsCellStyle choices[] = {WithBack(kRed), WithBack(kGreen), WithSize(9), WithSize(14), named};

    tsRangeStyleList list;
    // The plain model: one style for each cell, empty until a step reaches it.
    std::map<tsCellPosition, tsCellStyle> expected;
    for (int step = 0; step < 300; ++step) {
        const tsRange range = tsRange::Between(any_cell(), any_cell());
        const tsCellStyle& style = choices[random() % std::size(choices)];
        const bool clear = random() % 3 == 0;
        clear ? list.ClearAttributes({}, range, kStyleMaskBackColor | kStyleMaskStyleSheet)
              : list.ApplyStyle({}, range, style, sheets);

        uint64_t visited = 0;
        list.ForEachPart({1, 1, kSide, kSide}, [&](const tsRange& part, const tsCellStyle* found) {
            for (int32_t i = 0; i < kSide * kSide; ++i) {
                const tsCellPosition cell{1 + i / kSide, 1 + i % kSide};
                if (!part.Contains(cell)) continue;
                tsCellStyle& wanted = expected[cell];
                if (range.Contains(cell) && clear)
                    ClearCellStyleByMask(wanted, kStyleMaskBackColor | kStyleMaskStyleSheet);
                // A style that names a style sheet replaces what the cell had. Other styles are
                // merged over it.
                if (range.Contains(cell) && !clear) wanted = style == named ? style : Both(style, wanted);
                // No entry for a part means the same as an empty style.
                EXPECT_EQ(found ? *found : tsCellStyle(), wanted);
                ++visited;
            }
            return HasFailure();
        });
        // A gap between the parts gives fewer than 144 visits, an overlap more.
        ASSERT_EQ(visited, kSide * kSide) << "step " << step;
    }
}

TEST(DocumentStyles, EarlierSourcesWin) {
    tsDocumentStyles styles;
    styles.default_cell = styles.MakeDefaultCellStyle(L"", 0);
    styles.default_header = WithSize(30);
    const uint16_t named = styles.style_sheets.GetOrAdd(L"Named");
    styles.style_sheets.SetStyle(named, {.locked = tsFlag::kOn, .font = {.size = 20}});
    styles.range_styles.Add({{1, 1, 5, 5}, Both({.style_sheet = named}, Both(WithSize(14), WithBack(kRed)))});
    const auto own = MakeRef<tsStyleObject>(WithBack(kTransparentColor));

    const tsCellStyle style = styles.EffectiveStyle({2, 2}, own.Get(), tsStyleDefaults::kWith);
    // Transparent is a value like others, not an unset one, so it hides the red of the range.
    EXPECT_EQ(style.back_color.even, kTransparentColor);
    // The range's own 14 comes before the 20 of the style sheet that it names.
    EXPECT_EQ(style.font.size, 14);
    EXPECT_EQ(style.locked, tsFlag::kOn);
    EXPECT_EQ(styles.fonts.FindById(style.font.id)->ToWide(), L"Courier");
    // The header has a default of its own. Nothing of the default cell style may be mixed in.
    EXPECT_EQ(styles.EffectiveStyle({2, kHeaderLine}, nullptr, tsStyleDefaults::kWith), WithSize(30));
    EXPECT_EQ(styles.EffectiveStyle({9, 9}, nullptr, tsStyleDefaults::kWithout), tsCellStyle());
}

TEST(DocumentStyles, AChainOfStyleSheetsEndsWhereItCloses) {
    tsDocumentStyles styles;
    const uint16_t outer = styles.style_sheets.GetOrAdd(L"Outer");
    const uint16_t inner = styles.style_sheets.GetOrAdd(L"Inner");
    styles.style_sheets.SetStyle(outer, Both({.style_sheet = inner}, WithSize(14)));
    styles.style_sheets.SetStyle(inner, Both({.style_sheet = outer}, Both(WithSize(9), WithBack(kRed))));
    // Outer gives 14 and leads to inner, which adds red and leads back to outer, where the search
    // ends. The green passed in comes last and loses to the red.
    EXPECT_EQ(styles.ResolveCellStyle({.style_sheet = outer}, WithBack(kGreen)),
              Both({.style_sheet = inner}, Both(WithSize(14), WithBack(kRed))));
}

}  // namespace
