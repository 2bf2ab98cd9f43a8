/*
 * Compiles small resource sources held in memory and compares the resulting bytes, or the message
 * of the error, with what is expected. CompileFiles hands the compiler a reader that looks paths
 * up in a map, so no disk is touched. DataOf goes one step further, decodes the compiled file and
 * returns the bytes of its first resource. Expected bytes are string literals with the suffix s,
 * without which they would end at their first zero byte.
 */
#include <gtest/gtest.h>

#include "files/resources/fork_format.h"
#include "resource_compiler/compiler.h"

namespace resource_compiler {
namespace {

using namespace std::string_literals;
using Sources = std::map<std::string, std::string>;

/// Compiles those of the files that end in ".rsrc".
std::vector<uint8_t> CompileFiles(const Sources& files) {
    // The other files are reached only through an include. The map is ordered, so the sources are
    // compiled in the order of their paths.
    std::vector<std::string> sources;
    for (const auto& [path, text] : files) {
        if (path.ends_with(".rsrc")) sources.push_back(path);
    }
    return Compile(sources, [&](const std::string& path) {
        // An empty optional tells the compiler that the file cannot be read.
        return files.contains(path) ? std::optional(files.at(path)) : std::nullopt;
    });
}

std::string DataOf(const Sources& files) {
    const std::vector<uint8_t> data =
        oldpack::fork_format::DecodeFile(CompileFiles(files)).value().at(0).data;
    return {data.begin(), data.end()};
}

std::string DataOf(const std::string& source) {
    return DataOf(Sources{{"a.rsrc", source}});
}

TEST(ResourceCompiler, WritesTheClassicLayout) {
    const std::vector<uint8_t> file = CompileFiles({{"a.rsrc", R"(resource 'STR ' 258 "Hi" name="N")"}});
    // The data starts at 0x100 and the map at 0x107. The data takes 7 bytes, a length of four
    // bytes and then "\2Hi", and the map takes 0x34, or 52.
    const std::string header =
        "\0\0\1\0"
        "\0\0\1\7"
        "\0\0\0\7"
        "\0\0\0\x34"s;
    // The map repeats the header. Its types start at 0x1C = 28 and its names at 0x32 = 50. The
    // count of types is stored less one, hence 0. The reference lies 0x0A behind the start of the
    // types, at 38, and begins with the id 258 as "\1\2".
    const std::string map = header + std::string(8, 0) +
                            "\0\x1C\0\x32"
                            "\0\0"
                            "STR \0\0\0\x0A"s +
                            "\1\2\0\0"
                            "\0\0\0\0"
                            "\0\0\0\0"
                            "\1N"s;
    EXPECT_EQ(std::string(file.begin(), file.end()), header + std::string(240, 0) + "\0\0\0\3\2Hi"s + map);
}

TEST(ResourceCompiler, EncodesStringListsInMacRoman) {
    // The number 3 skips the second place, which becomes an empty string, so the count is 4. A #
    // inside quotes is text and not a comment, and the parts joined by + form one string of 5
    // characters.
    EXPECT_EQ(DataOf(R"(resource 'STR#' 1 {
                            "é…"  # a comment
                            3 "a\"#\r" + \
                              "b"
                            "z"
                        })"),
              "\0\4"
              "\2\x8E\xC9"
              "\0"
              "\5a\"#\rb"
              "\1z"s);
}

TEST(ResourceCompiler, EncodesPlainDataWithConstantsAndIncludes) {
    // kSize is used in a.rsrc but defined in b.rsrc, which comes later, so constants must be known
    // across all sources. The include is found relative to the folder of the file that names it.
    // size=4 covers the length byte, "ab" and one zero as filling, whereas text "c" has no length
    // byte.
    EXPECT_EQ(
        DataOf({{"res/a.rsrc", "resource 'DATA' -5 { u8 1 -1; u16 kSize\n include \"parts/rest.inc\" }"},
                {"res/parts/rest.inc", R"(u32 'TESS' 0x10; string "ab" size=4; text "c"; zeros 2)"},
                {"res/b.rsrc", "define kSize 258"}}),
        "\1\xFF"
        "\1\2"
        "TESS\0\0\0\x10"
        "\2ab\0"
        "c"
        "\0\0"s);
}

TEST(ResourceCompiler, EncodesACursorsImageMaskAndHotSpot) {
    // The # sets a bit in both image and mask, the o in the mask only. The first row thus gives
    // 0x8001 and 0xC001, and the other 15 rows give 30 zero bytes each time. The hot spot is
    // written with y before x.
    std::string source = "resource 'CURS' 1 hot_x=3 hot_y=5 {\n\"#o.............#\"\n";
    for (int row = 1; row < 16; ++row) source += "\"................\"\n";
    const std::string blank(30, 0);
    EXPECT_EQ(DataOf(source + "}"), "\x80\x01" + blank + "\xC0\x01" + blank + "\0\5\0\3"s);
}

TEST(ResourceCompiler, EncodesAColorIcon) {
    // A row of three pixels: transparent, yellow and black.
    const std::string icon = DataOf(R"(resource 'cicn' 1 { color "y" 0xFFEE00; ".y#" })");
    EXPECT_EQ(icon.substr(4, 10),
              "\x80\4"
              "\0\0\0\0\0\1\0\3"s);  // Row bytes and bounds.
    // The mask covers the second and third pixel, binary 011, and the black and white image has
    // only the third, binary 001.
    EXPECT_EQ(icon.substr(82, 4),
              "\x60\0"
              "\x20\0"s);  // The mask and the black and white image.
    // The color table stores its count less one, so 2 stands for three colors: white, the yellow
    // and black. Each 8-bit part is doubled to 16 bits, 0xEE to 0xEEEE. The pixels 0, 1 and 2
    // follow, one byte each, filled up to the 4 bytes of a row.
    EXPECT_EQ(icon.substr(92),
              "\0\2"
              "\0\0\xFF\xFF\xFF\xFF\xFF\xFF"
              "\0\1\xFF\xFF\xEE\xEE\0\0"
              "\0\2\0\0\0\0\0\0"
              "\0\1\2\0"s);
}

TEST(ResourceCompiler, ReportsMistakesWithTheirPlace) {
    // The line is the one where the mistake stands, except that an unclosed block is reported
    // where it was opened. After the entry 2, the next number must be at least 3, so a repeated 2
    // is refused. The file that includes itself shows that a limit on depth ends the recursion.
    const std::pair<std::string, std::string> cases[] = {
        {"\nresource 'STR ' 1 \"open", "a.rsrc:2: error: the closing quote is missing"},
        {"resource 'STR ' 1 \"Ж\"", "a.rsrc:1: error: the text has a character that Mac Roman lacks"},
        {"resource 'STR#' 1 {\n 2 \"b\"\n 2 \"c\"\n}", "a.rsrc:3: error: expected a number from 3 to 32767"},
        {"resource 'STR#' 1 {\n \"" + std::string(256, 'x') + "\" }",
         "a.rsrc:2: error: the text has more than 255 characters"},
        {"resource 'DATA' 1 {\n u8 1", "a.rsrc:1: error: the block is never closed"},
        {"resource 'DATA' 1 { u16 kMissing }", "a.rsrc:1: error: no constant is named kMissing"},
        {"resource 'DATA' 1 nmae=\"x\"", "a.rsrc:1: error: unknown field nmae"},
        {"resource 'FMAP' 1 {\n knid 'TESS' }", "a.rsrc:2: error: unexpected statement knid"},
        {"resource 'FPUT' 1 default=0 flags=bold", "a.rsrc:1: error: bold is not one of any_kind"},
        {"resource 'DATA' 1\nresource 'DATA' 1",
         "a.rsrc:2: error: this type and id are used already at a.rsrc:1"},
        {"resource 'cicn' 1 {\n\"##\"\n\"#\"\n}", "a.rsrc:3: error: this row is not as long as the first"},
        {"include \"gone.inc\"", "a.rsrc:1: error: cannot read gone.inc"},
        {"include \"a.rsrc\"", "a.rsrc:1: error: blocks or includes nest too deeply"},
    };
    for (const auto& [source, message] : cases) {
        try {
            CompileFiles({{"a.rsrc", source}});
            // Does not end the test, so the remaining cases still run.
            ADD_FAILURE() << "accepted: " << source;
        } catch (const SourceError& error) {
            EXPECT_EQ(error.what(), message);
        }
    }
}

}  // namespace
}  // namespace resource_compiler
