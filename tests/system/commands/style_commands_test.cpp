// Attributes, borders and the document's lists.

#include "system/command_fixture.h"

namespace {

using StyleCommands = CommandTest;

TEST_F(StyleCommands, EveryAttributeHasAFieldOfItsOwn) {
    Run("189 $s \"Own\"\n189 $s \"Base\"\n211 $s \"&9\"\n204 $s \"a\"\n204 $s \"b\"\n204 $s \"c\"");
    const std::vector<int> values = {1,   0,   1,   0,   2,   1,   256, 257, 258, 21, 8, 111,
                                     112, 113, 114, 115, 116, 117, 118, 1,   253, 5,  1, 0,
                                     1,   0,   0,   0,   0,   2,   1,   3,   0,   1};
    for (size_t attribute = 0; attribute < values.size(); ++attribute) {
        Run("196 $s 1 " + std::to_string(attribute) + " " + std::to_string(values[attribute]));
    }
    for (size_t attribute = 0; attribute < values.size(); ++attribute) {
        EXPECT_EQ(Run("print 197 $s 1 " + std::to_string(attribute)), std::to_string(values[attribute]))
            << attribute;
    }
    EXPECT_EQ(Run("196 $s 1 0 255\n196 $s 1 7 -1\n196 $s 1 21 128\nprint 197 $s 1 0\nprint 197 $s 1 7\nprint "
                  "197 $s 1 22"),
              "2|65535|2");
}

TEST_F(StyleCommands, ValuesAreChecked) {
    ExpectErrors({{"83 $s 1 1 0 2", 47},   {"83 $s 1 1 33 -1", 47},    {"83 $s 1 1 4 9", 49},
                  {"83 $s 1 1 5 9", 51},   {"83 $s 1 1 6 1", 50},      {"83 $s 1 1 7 19", 50},
                  {"83 $s 1 1 9 22", 44},  {"83 $s 1 1 10 9", 45},     {"83 $s 1 1 19 65537", 52},
                  {"83 $s 1 1 20 254", 5}, {"83 $s 1 1 29 4", 40},     {"83 $s 1 1 30 0", 40},
                  {"83 $s 1 1 31 4", 41},  {"83 $s 1 1 100 32001", 5}, {"83 $s 1 1 34 0", 28},
                  {"84 $s 1 1 -1", 28},    {"85 $s 2 1 1 1 0 0", 60},  {"86 $s 1 1 1 65536 0", 61},
                  {"196 $s 9 0 0", 49},    {"196 $s -1 100 0", 28}});
}

TEST_F(StyleCommands, ARangeAnswersWhatItsCellsShare) {
    ExpectOutputs({
        {"85 $s 1 1 5 5 20 14\n83 $s 2 2 22 1\nprint 86 $s 1 1 5 5 20\nprint 86 $s 1 1 5 5 22", "14|2"},
        {"f = 198 $s \"Georgia\"\n83 $s 1 1 19 $f\nprint 86 $s 1 1 1 2 19\nprint 84 $s 9 9 30", "65535|3"},
        {"h = 189 $s \"Heading\"\n196 $s $h 23 1\n85 $s 1 7 9 7 4 $h\n83 $s 1 8 4 $h\nprint 86 $s 1 7 1 8 23",
         "1"},
        {"85 $s 1 7 1 8 4 0\nprint 86 $s 1 7 1 8 23\nprint 84 $s 2 7 23", "0|1"},
        {"196 $s 65535 20 30\nprint 84 $s 9 9 20\n196 $s 65533 20 31\nprint 197 $s 65533 20", "30|31"},
    });
}

TEST_F(StyleCommands, WrappingGrowsTheRowsThatNeedIt) {
    Run("95 $s 1 2 \"many words that cannot possibly share one line of a narrow column\"");
    const int before = std::stoi(Run("print 76 $s 2"));
    Run("85 $s 1 1 1 2147483647 33 1");
    EXPECT_GT(std::stoi(Run("print 76 $s 2")), 2 * before);
    EXPECT_EQ(Run("print 76 $s 3"), Run("print 76 $s 0"));
}

TEST_F(StyleCommands, Borders) {
    const std::string line = " $style $color\nprint $style\nprint $color";
    EXPECT_EQ(Run("223 $s 63 1 -1\n223 $s 34 14 255\n224 $s 32" + line), "14|255");
    EXPECT_EQ(Run("224 $s 1" + line), "1|-1");
    EXPECT_EQ(Run("39 $s 4 0\n222 $s 1 1 2147483647 3\nprint 40 $s 4"), "1");
    ExpectErrors({{"223 $s 0 1 0", 36},
                  {"223 $s 64 1 0", 36},
                  {"223 $s 0 15 0", 37},
                  {"224 $s 3 $a $b", 36},
                  {"224 $s 257 $a $b", 36},
                  {"222 $s 1 0 1 1", 61}});
}

TEST_F(StyleCommands, StyleSheets) {
    ExpectOutputs({
        {"print 189 $s \"One\"\nprint 189 $s \"Two\"\nprint 191 $s \"two\"\nprint 191 $s \"Six\"",
         "1|2|2|65535"},
        {"193 $s 1 \"One\"\n193 $s 2 \"Deux\"\nprint 194 $s 2\nprint 192 $s 2\nprint 192 $s 3", "Deux|2|0"},
        {"190 $s 1\n189 $s \"Three\"\n195 $s $ids $names\nprint $ids\nprint $names", "2 3|Deux Three"},
    });
    const std::string long_name = "189 $s \"" + std::string(50, 'x') + "\"";
    ExpectErrors({{"189 $s \"three\"", 85},
                  {"193 $s 2 \"Three\"", 85},
                  {"190 $s 1", 49},
                  {"194 $s 65535", 49},
                  {long_name, 0},
                  {long_name, 85},
                  {"195 $s $names $names", 8},
                  {"195 $s $ids $ids", 9}});
}

TEST_F(StyleCommands, FontsFormatsAndFilters) {
    ExpectOutputs({
        {"f = 198 $s \"Georgia\"\nprint 202 $s $f\n199 $s $f\nprint 200 $s \"Georgia\"\n203 $s $i $t\nprint "
         "$t",
         "Georgia|0|Arial"},
        {"print 204 $s \"0.0\"\nprint 204 $s \"0.0\"\n208 $s 256 \"#\"\nprint 206 $s \"#\"\nprint 209 $s 256",
         "256|256|256|#"},
        {"210 $s $i $t\nprint $i\n205 $s 256\n210 $s $i $t\nprint $i", "256|"},
        {"print 211 $s \"&9\"\n215 $s 1 \"&a\"\nprint 213 $s \"&a\"\nprint 216 $s 1\n212 $s 1\n217 $s $i "
         "$t\nprint $t",
         "1|1|&a|"},
    });
    ExpectErrors(
        {{"199 $s $f", 52}, {"202 $s 0", 52}, {"205 $s 256", 50}, {"208 $s 1 \"\"", 50}, {"216 $s 1", 51}});
}

}  // namespace
