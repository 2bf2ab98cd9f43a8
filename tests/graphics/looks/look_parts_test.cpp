/*
 * Draws the parts of the looks into off-screen canvases and compares the pixels. The classic look
 * is checked exactly, through DrawClassic(), which turns colors into letters for their roles so
 * that the expected rows name no color values. For the themed look the thumb arithmetic is tested
 * apart from the drawing, and the drawing test is skipped when visual styles are off. At the end
 * one sheet for each of five looks takes every part through all the states and checks which parts
 * leave ink.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "graphics/looks/cop_look.h"
#include "graphics/looks/print_look.h"
#include "graphics/looks/themed_look.h"
#include "graphics/looks/themed_scroll_bar.h"
#include "graphics/painter/painter_guards.h"
#include "support/canvas.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

using enum LookState;

// Differs from black and white, so a part that paints either is still told from an untouched
// pixel.
constexpr ColorRef kBackdrop = MakeRGB(255, 240, 200);
// The order gives the columns of the sheets below. A new state has to be added by hand to be drawn
// there.
constexpr LookState kAllStates[] = {
    kNormal,    kOn,           kMixed,    kHot,        kHotOn,         kHotMixed, kPressed,
    kPressedOn, kPressedMixed, kDisabled, kDisabledOn, kDisabledMixed, kInactive};

/// A string a row, in the look's roles: 'f' face, 'h' highlight, 's' shadow, '#' black, '.' untouched.
Drawing DrawClassic(LookPart part, LookState state, const VRect& rect, VExtent canvas_size,
                    const LookExtra& extra = {}) {
    VWinLookHandler look;
    Canvas canvas(canvas_size.width, canvas_size.height, kBackdrop);
    EXPECT_TRUE(look.DrawPart(canvas, part, state, rect, nullptr, extra));
    Drawing rows = canvas.Rows();
    for (int32_t y = 0; y < canvas_size.height; ++y) {
        for (int32_t x = 0; x < canvas_size.width; ++x) {
            // Later matches win where two roles share a color: shadow over highlight, highlight
            // over face. Black stays '#' unless a role is black as well.
            if (canvas.At(x, y) == look.GetColor(LookColor::kFace)) rows[y][x] = 'f';
            if (canvas.At(x, y) == look.GetColor(LookColor::kHighlight)) rows[y][x] = 'h';
            if (canvas.At(x, y) == look.GetColor(LookColor::kShadow)) rows[y][x] = 's';
        }
    }
    return rows;
}

// The part fills the whole canvas here, so this form can't show whether a part paints outside its
// rectangle; the one above can.
Drawing DrawClassic(LookPart part, LookState state, VExtent size, const LookExtra& extra = {}) {
    return DrawClassic(part, state, {{}, size}, size, extra);
}

TEST(WindowsLook, ButtonsHaveTheFrameOfTheirKindAndState) {
    // The lower right edge is two deep, black outside and shadow inside, so a 5 by 4 button keeps
    // just two face pixels.
    EXPECT_EQ(DrawClassic(LookPart::kPushButton, kNormal, {5, 4}),
              (Drawing{"hhhh#", "hffs#", "hsss#", "#####"}));
    EXPECT_EQ(DrawClassic(LookPart::kPushButton, kPressed, {5, 4}),
              (Drawing{"####h", "#ffhh", "#hhhh", "hhhhh"}));
    // The part counts as drawn, since DrawPart returns true, but no pixel is touched.
    EXPECT_EQ(DrawClassic(LookPart::kPushButton, kDisabledOn, {3, 2}), (Drawing{"...", "..."}));
    EXPECT_EQ(DrawClassic(LookPart::kToolButton, kNormal, {3, 3}), (Drawing{"fff", "fff", "fff"}));
    // The raised and the pressed frame below swap highlight and shadow. The last row and column
    // belong to the lower right edge in both, corners included.
    EXPECT_EQ(DrawClassic(LookPart::kToolButton, kHot, {3, 3}), (Drawing{"hhs", "hfs", "sss"}));
    EXPECT_EQ(DrawClassic(LookPart::kGridHeader, kPressed, {3, 3}), (Drawing{"ssh", "sfh", "hhh"}));
}

TEST(WindowsLook, LinesAndBordersReachTheirEnds) {
    // The rectangle has no width and a height of 2, yet the line is two pixels wide, shadow and
    // highlight, and covers rows 0 to 2: its end is included.
    EXPECT_EQ(DrawClassic(LookPart::kSeparator, kNormal, {1, 0, 0, 2}, {4, 4}),
              (Drawing{".sh.", ".sh.", ".sh.", "...."}));
    // Borders leave their inside untouched, unlike the buttons above, which fill it with the face
    // color.
    EXPECT_EQ(DrawClassic(LookPart::kRaisedBorder, kNormal, {4, 3}), (Drawing{"hhhh", "h..s", "hsss"}));
    EXPECT_EQ(DrawClassic(LookPart::kSunkenBorder, kPressed, {4, 3}), (Drawing{"####", "#..h", "#hhh"}));
    EXPECT_EQ(DrawClassic(LookPart::kGripper, kNormal, {7, 4}),
              (Drawing{".......", ".hhhhs.", ".h...s.", ".sssss."}));
    EXPECT_EQ(DrawClassic(LookPart{38}, kNormal, {3, 3}), (Drawing{"###", "#h#", "###"}));
}

TEST(WindowsLook, AHeaderItemShowsOneSortArrow) {
    // With both flags set the up arrow wins. It widens downwards by two pixels a row: 1, 3, 5 and
    // 7 in rows 2 to 5.
    EXPECT_EQ(DrawClassic(LookPart::kHeaderItem, kPressed, {14, 8}, {.sort_up = true, .sort_down = true}),
              (Drawing{"ssssssssssssss", "sffffffffffffs", "sffffsfffffffs", "sfffsssffffffs",
                       "sffsssssfffffs", "sfsssssssffffs", "sffffffffffffs", "ssssssssssssss"}));
}

TEST(WindowsLook, ArrowsAreCenteredAndMarksDifferByState) {
    const Drawing up = DrawClassic(LookPart::kArrowUp, kNormal, {16, 16});
    // The tip is at column 7 and the base spans columns 4 to 10, three to each side of it. In an
    // even width the spare pixel falls to the right.
    EXPECT_EQ(up[5], "fhfffff#ffffffs#");
    EXPECT_EQ(up[8], "fhff#######fffs#");
    // In this state the arrow button and the scroll thumb give the same pixels.
    EXPECT_EQ(DrawClassic(LookPart::kArrowUp, kOn, {16, 16}),
              DrawClassic(LookPart::kScrollThumbV, kOn, {16, 16}));

    for (const LookPart part : {LookPart::kCheckBox, LookPart::kRadioButton}) {
        SCOPED_TRACE(static_cast<int>(part));
        const auto mark = [part](LookState state) { return DrawClassic(part, state, {20, 16}); };
        EXPECT_EQ(mark(kHot), mark(kNormal));
        // Each state is compared with the normal mark and with an empty drawing, but not with the
        // other states.
        for (const LookState state :
             {kOn, kMixed, kPressed, kPressedOn, kPressedMixed, kDisabled, kDisabledOn, kDisabledMixed}) {
            EXPECT_NE(mark(state), mark(kNormal));
            EXPECT_NE(mark(state), Drawing(16, std::string(20, '.')));
        }
    }
}

TEST(ThemedLook, PlacesTheThumb) {
    // The track is 100 long and a thumb at least 17. A missing thumb becomes {-1, -1}, which no
    // placed thumb can equal.
    const auto place = [](LookScrollBarValues values) {
        const ThumbPlace thumb = PlaceThumb(values, 100, 17).value_or(ThumbPlace{-1, -1});
        return VPoint{thumb.offset, thumb.length};
    };
    // The shortest thumb leaves 100 - 17 = 83 to travel; half of that is 41.5, cut to 41.
    EXPECT_EQ(place({.maximum = 100, .value = 50}), (VPoint{41, 17}));
    // A page as large as the range takes half the track, and at the maximum the thumb ends with
    // the track: 50 + 50 = 100.
    EXPECT_EQ(place({.maximum = 100, .value = 100, .page_size = 100}), (VPoint{50, 50}));
    EXPECT_EQ(place({.minimum = 10, .maximum = 20, .value = 10}), (VPoint{0, 17}));
    // 83 times this value exceeds 32 bits, so the product needs a wider type to reach the end of
    // the travel.
    EXPECT_EQ(place({.maximum = INT32_MAX, .value = INT32_MAX, .page_size = 500}), (VPoint{83, 17}));
    // An empty range has no thumb, nor has a track with no room beyond the shortest thumb.
    EXPECT_EQ(place({.minimum = 5, .maximum = 5}), (VPoint{-1, -1}));
    EXPECT_FALSE(PlaceThumb({.maximum = 100}, 17, 17));
}

TEST(ThemedLook, DrawsAtThePaintersOrigin) {
    VXPLookHandler look;
    if (!look.GetMetric(LookMetric::kThemed)) GTEST_SKIP() << "visual styles are off";
    Canvas canvas(140, 40, kBackdrop);
    canvas.PushOrigin(10, 5);
    look.DrawPart(canvas, LookPart::kScrollBar, kNormal, {2, 3, 120, 17}, nullptr,
                  {.scroll_bar = {.maximum = 9}});
    // Origin (10, 5) and rectangle corner (2, 3) add up to (12, 8). Drawn without the painter's
    // origin, the bar would start at (2, 3).
    EXPECT_EQ(canvas.Ink(), VRect(12, 8, 120, 17));
    EXPECT_GT(look.GetMetric(LookMetric::kExpanderWidth), 5);
}

/// A row for each part and a column for each state. TESSERA_SCREENSHOTS names a folder to keep it in.
void DrawSheetOfParts(VLookHandler& look, const std::string& name) {
    constexpr VExtent kCell = {84, 26};
    // Counts on kTreeExpander being the last part: one added after it would be left off the sheet.
    constexpr int32_t kPartCount = static_cast<int32_t>(LookPart::kTreeExpander) + 1;
    Canvas canvas(kCell.width * std::size(kAllStates), kCell.height * kPartCount, kBackdrop);
    for (int32_t row = 0; row < kPartCount; ++row) {
        const VText title(L"Kind " + std::to_wstring(row));
        VRect cell(0, row * kCell.height, kCell.width, kCell.height);
        for (const LookState state : kAllStates) {
            const bool on = state == kOn;
            // Filled by position, so the order of LookExtra's members matters here.
            const LookExtra extra = {{0, 10, 3, 5, 5}, on, state == kMixed, on};
            {
                // Keeps a part that overshoots from inking the next cell, where a blank part would
                // then pass as drawn. The scope ends before the cell moves on, since nested clips
                // would intersect to nothing.
                const StClip clip(canvas, cell);
                look.DrawPart(canvas, LookPart{row}, state, cell.InsetBy(3, 3), &title, extra);
            }
            const bool blank = canvas.Ink(cell).IsEmpty();
            if (state == kNormal) {
                // Only the normal state has to leave ink. The scroll corner is the exception: it
                // must stay blank in every look but this one.
                const bool frames_corner = dynamic_cast<VCopLookHandler*>(&look) != nullptr;
                EXPECT_EQ(blank, LookPart{row} == LookPart::kScrollCorner && !frames_corner)
                    << name << " " << row;
            }
            cell.MoveBy(kCell.width, 0);
        }
    }
    // Without the variable nothing is written. The name becomes the file's, "out" and "mac_parts"
    // giving out/mac_parts.bmp, so each look needs a name of its own.
    if (const char* folder = std::getenv("TESSERA_SCREENSHOTS"))
        canvas.SaveAsBmp((folder + ("/" + name) + ".bmp").c_str());
}

TEST(Looks, DrawEveryPartInEveryState) {
    VWinLookHandler classic;
    DrawSheetOfParts(classic, "classic_parts");
    // Not skipped when visual styles are off, so this look must leave ink in its parts without
    // them too.
    VXPLookHandler themed;
    DrawSheetOfParts(themed, "themed_parts");
    VMacLookHandler mac;
    DrawSheetOfParts(mac, "mac_parts");
    VPrintLookHandler print;
    DrawSheetOfParts(print, "print_parts");
    VCopLookHandler alternative;
    DrawSheetOfParts(alternative, "alternative_parts");
}

}  // namespace
}  // namespace oldpack
