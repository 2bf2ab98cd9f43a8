// Attributes, borders and the document's lists.

#include "system/command_fixture.h"

namespace {

using StyleCommands = CommandTest;

// Sets attributes, borders, style sheets, fonts, formats and filters by script and reads them
// back, mostly as outputs joined by a bar. The rows of a table share one document, so identifiers
// and variables from earlier rows are used in later ones and their order matters. The first test
// writes a style sheet's 34 attributes before it reads any, so two that shared a field would show
// the later value. The sheets, filter and formats are added first because attributes 4 to 8 refer
// to them.
TEST_F(StyleCommands, EveryAttributeHasAFieldOfItsOwn) {
    Run("AddStyleSheet $s \"Own\"\nAddStyleSheet $s \"Base\"\nAddFilter $s \"&9\"\n"
        "AddFormat $s \"a\"\nAddFormat $s \"b\"\nAddFormat $s \"c\"");
    // The position is the attribute's number. Attribute 21 also covers those after it, so their
    // values must agree: 5 is 1 + 4, and 22, 23 and 24 are 1, 0 and 1.
    const std::vector<int> values = {1,   0,   1,   0,   2,   1,   256, 257, 258, 21, 8, 111,
                                     112, 113, 114, 115, 116, 117, 118, 1,   253, 5,  1, 0,
                                     1,   0,   0,   0,   0,   2,   1,   3,   0,   1};
    for (size_t attribute = 0; attribute < values.size(); ++attribute) {
        Run("SetStyleSheetAttribute $s 1 " + std::to_string(attribute) + " " +
            std::to_string(values[attribute]));
    }
    for (size_t attribute = 0; attribute < values.size(); ++attribute) {
        EXPECT_EQ(Run("print GetStyleSheetAttribute $s 1 " + std::to_string(attribute)),
                  std::to_string(values[attribute]))
            << attribute;
    }
    // These inputs leave an attribute open, which reads as 2 for a flag and 65535 for an
    // identifier. Setting 21 to 128 opens 22 too, although it was 1 before.
    EXPECT_EQ(Run("SetStyleSheetAttribute $s 1 0 255\nSetStyleSheetAttribute $s 1 7 -1\n"
                  "SetStyleSheetAttribute $s 1 21 128\nprint GetStyleSheetAttribute $s 1 0\n"
                  "print GetStyleSheetAttribute $s 1 7\nprint GetStyleSheetAttribute $s 1 22"),
              "2|65535|2");
}

TEST_F(StyleCommands, ValuesAreChecked) {
    // Many values are one past the largest accepted above, such as 22 for attribute 9 or 254 for
    // attribute 20. Font 65537 is 65536 + 1 and would pass as font 1 if cut to 16 bits. Attribute
    // 100 is known for cells, where a bad value is a bad choice, but not for style sheets, where
    // the selector itself is refused.
    ExpectErrors({{"SetCellAttribute $s 1 1 0 2", kErrorBadFlag},
                  {"SetCellAttribute $s 1 1 33 -1", kErrorBadFlag},
                  {"SetCellAttribute $s 1 1 4 9", kErrorNoSuchStyleSheet},
                  {"SetCellAttribute $s 1 1 5 9", kErrorNoSuchFilter},
                  {"SetCellAttribute $s 1 1 6 1", kErrorNoSuchFormat},
                  {"SetCellAttribute $s 1 1 7 19", kErrorNoSuchFormat},
                  {"SetCellAttribute $s 1 1 9 22", kErrorBadDateTimeFormat},
                  {"SetCellAttribute $s 1 1 10 9", kErrorBadPictureFormat},
                  {"SetCellAttribute $s 1 1 19 65537", kErrorNoSuchFont},
                  {"SetCellAttribute $s 1 1 20 254", kErrorBadChoice},
                  {"SetCellAttribute $s 1 1 29 4", kErrorBadAlignment},
                  {"SetCellAttribute $s 1 1 30 0", kErrorBadAlignment},
                  {"SetCellAttribute $s 1 1 31 4", kErrorBadRotation},
                  {"SetCellAttribute $s 1 1 100 32001", kErrorBadChoice},
                  {"SetCellAttribute $s 1 1 34 0", kErrorBadSelector},
                  {"GetCellAttribute $s 1 1 -1", kErrorBadSelector},
                  {"SetRangeAttribute $s 2 1 1 1 0 0", kErrorColumnOutside},
                  {"GetRangeAttribute $s 1 1 1 65536 0", kErrorRowOutside},
                  {"SetStyleSheetAttribute $s 9 0 0", kErrorNoSuchStyleSheet},
                  {"SetStyleSheetAttribute $s -1 100 0", kErrorBadSelector}});
}

TEST_F(StyleCommands, ARangeAnswersWhatItsCellsShare) {
    // A range answers with the common value, or with 2 or 65535 where its cells differ. In the
    // heading rows the cells get attribute 23 from their style sheet; taking the sheet from column
    // 1 leaves column 2 with it. An untouched cell follows sheet 65535, so 30 set there shows up
    // in cell 9 9.
    ExpectOutputs({
        {"SetRangeAttribute $s 1 1 5 5 20 14\nSetCellAttribute $s 2 2 22 1\n"
         "print GetRangeAttribute $s 1 1 5 5 20\nprint GetRangeAttribute $s 1 1 5 5 22",
         "14|2"},
        {"f = AddFont $s \"Georgia\"\nSetCellAttribute $s 1 1 19 $f\n"
         "print GetRangeAttribute $s 1 1 1 2 19\nprint GetCellAttribute $s 9 9 30",
         "65535|3"},
        {"h = AddStyleSheet $s \"Heading\"\nSetStyleSheetAttribute $s $h 23 1\n"
         "SetRangeAttribute $s 1 7 9 7 4 $h\nSetCellAttribute $s 1 8 4 $h\n"
         "print GetRangeAttribute $s 1 7 1 8 23",
         "1"},
        {"SetRangeAttribute $s 1 7 1 8 4 0\nprint GetRangeAttribute $s 1 7 1 8 23\n"
         "print GetCellAttribute $s 2 7 23",
         "0|1"},
        {"SetStyleSheetAttribute $s 65535 20 30\nprint GetCellAttribute $s 9 9 20\n"
         "SetStyleSheetAttribute $s 65533 20 31\nprint GetStyleSheetAttribute $s 65533 20",
         "30|31"},
    });
}

TEST_F(StyleCommands, WrappingGrowsTheRowsThatNeedIt) {
    Run("SetCellString $s 1 2 \"many words that cannot possibly share one line of a narrow column\"");
    const int before = std::stoi(Run("print GetRowHeight $s 2"));
    // The range runs to the largest 32-bit row, so the command has to cope with a whole column and
    // still change only the row whose text needs more lines.
    Run("SetRangeAttribute $s 1 1 1 2147483647 33 1");
    EXPECT_GT(std::stoi(Run("print GetRowHeight $s 2")), 2 * before);
    // Row 0 gives the usual height, which the empty row 3 must still have although it wraps as
    // well.
    EXPECT_EQ(Run("print GetRowHeight $s 3"), Run("print GetRowHeight $s 0"));
    // No other attribute does.
    EXPECT_EQ(Run("SetCellString $s 1 7 \"heading\"\nSetCellAttribute $s 1 7 20 24\n"
                  "SetCellAttribute $s 1 7 31 1\nprint GetRowHeight $s 7"),
              Run("print GetRowHeight $s 0"));
}

TEST_F(StyleCommands, Borders) {
    const std::string line = " $style $color\nprint $style\nprint $color";
    EXPECT_EQ(Run("SetBorderLines $s 63 1 -1\nSetBorderLines $s 34 14 255\nGetBorderLine $s 32" + line),
              "14|255");
    EXPECT_EQ(Run("GetBorderLine $s 1" + line), "1|-1");
    EXPECT_EQ(Run("SetSheetProperty $s $Modified 0\nApplyBorders $s 1 1 2147483647 3\n"
                  "print GetSheetProperty $s $Modified"),
              "1");
    ExpectErrors({{"SetBorderLines $s 0 1 0", kErrorBadBorderLines},
                  {"SetBorderLines $s 64 1 0", kErrorBadBorderLines},
                  {"SetBorderLines $s 0 15 0", kErrorBadBorderStyle},
                  {"GetBorderLine $s 3 $a $b", kErrorBadBorderLines},
                  {"GetBorderLine $s 257 $a $b", kErrorBadBorderLines},
                  {"ApplyBorders $s 1 0 1 1", kErrorRowOutside}});
}

TEST_F(StyleCommands, StyleSheets) {
    // Names are found whatever their case, and 65535 means that there is none. Giving a sheet the
    // name it already has is no clash. The number of a deleted sheet is not given out again here:
    // after 1 is deleted, the next sheet is 3.
    ExpectOutputs({
        {"print AddStyleSheet $s \"One\"\nprint AddStyleSheet $s \"Two\"\n"
         "print FindStyleSheet $s \"two\"\nprint FindStyleSheet $s \"Six\"",
         "1|2|2|65535"},
        {"SetStyleSheetName $s 1 \"One\"\nSetStyleSheetName $s 2 \"Deux\"\n"
         "print GetStyleSheetName $s 2\nprint GetStyleSheetAt $s 2\nprint GetStyleSheetAt $s 3",
         "Deux|2|0"},
        {"DeleteStyleSheet $s 1\nAddStyleSheet $s \"Three\"\nListStyleSheets $s $ids $names\n"
         "print $ids\nprint $names",
         "2 3|Deux Three"},
    });
    // Used twice below: the first time the name is new and accepted, the second time the same line
    // fails because the sheet is there.
    const std::string long_name = "AddStyleSheet $s \"" + std::string(50, 'x') + "\"";
    ExpectErrors({{"AddStyleSheet $s \"three\"", kErrorStyleSheetExists},
                  {"SetStyleSheetName $s 2 \"Three\"", kErrorStyleSheetExists},
                  {"DeleteStyleSheet $s 1", kErrorNoSuchStyleSheet},
                  {"GetStyleSheetName $s 65535", kErrorNoSuchStyleSheet},
                  {long_name, 0},
                  {long_name, 85},
                  {"ListStyleSheets $s $names $names", kErrorNotANumericArray},
                  {"ListStyleSheets $s $ids $ids", kErrorNotATextArray}});
}

TEST_F(StyleCommands, FontsFormatsAndFilters) {
    // Adding the same format again gives the old number, 256, instead of a second entry. Changing
    // a text keeps the number, so it is found by the new text at once. The lists show that
    // deleting takes the entry out.
    ExpectOutputs({
        {"f = AddFont $s \"Georgia\"\nprint GetFontName $s $f\nDeleteFont $s $f\n"
         "print FindFont $s \"Georgia\"\nListFonts $s $i $t\nprint $t",
         "Georgia|0|Arial"},
        {"print AddFormat $s \"0.0\"\nprint AddFormat $s \"0.0\"\nSetFormatText $s 256 \"#\"\n"
         "print FindFormat $s \"#\"\nprint GetFormatText $s 256",
         "256|256|256|#"},
        {"ListFormats $s $i $t\nprint $i\nDeleteFormat $s 256\nListFormats $s $i $t\nprint $i", "256|"},
        {"print AddFilter $s \"&9\"\nSetFilterText $s 1 \"&a\"\nprint FindFilter $s \"&a\"\n"
         "print GetFilterText $s 1\nDeleteFilter $s 1\nListFilters $s $i $t\nprint $t",
         "1|1|&a|"},
    });
    // The variable $f still holds the number of the font deleted above. Format 1 is refused
    // because the document's own formats start at 256.
    ExpectErrors({{"DeleteFont $s $f", kErrorNoSuchFont},
                  {"GetFontName $s 0", kErrorNoSuchFont},
                  {"DeleteFormat $s 256", kErrorNoSuchFormat},
                  {"SetFormatText $s 1 \"\"", kErrorNoSuchFormat},
                  {"GetFilterText $s 1", kErrorNoSuchFilter}});
}

}  // namespace
