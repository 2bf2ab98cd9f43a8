/*
 * Checks that resource data is turned from its stored byte order into the native one and back, in
 * place and by resource type. A table holds both forms of a number of layouts and is run in both
 * directions; a compiled icon, an unknown type and pseudo-random bytes cover what the table
 * cannot. A call gives only a type, a size and a pointer, so counts and offsets have to come from
 * the data itself.
 */
#include "files/resources/swap_resource.h"

#include <random>

#include "files/files_fixture.h"
#include "files/resources/fork_format.h"

namespace oldpack {
namespace {

using namespace std::string_literals;

// The data comes in by value, so the swap works on a copy and the caller's string can be used
// again for the other direction.
std::string Swapped(uint8_t direction, OSType type, std::string data) {
    EXPECT_TRUE(SwapRsrcProc(direction, type, data.size(), data.data()));
    return data;
}

TEST(SwapResource, ConvertsTheNumbersOfEachLayoutBothWays) {
    const std::string text(32, 't');
    const struct {
        OSType type;
        // Strings with zeros inside need the s suffix, as a plain literal would end at its first
        // zero: the STR# entry would be empty.
        std::string stored, native;
    } cases[] = {
        {FourCC("STR "), "\2ab", "\2ab"},
        {FourCC("STR#"), "\0\2\1a\1b"s, "\2\0\1a\1b"s},
        {FourCC("XDVE"), "abc", "abc"},
        {FourCC("uset"), "abcde", "badce"},
        {FourCC("OBNX"), "\0\1ABCDabcdTAIL"s, "\1\0DCBAbadcTAIL"s},
        {FourCC("XPRF"),
         "1234\0\x09"
         "ABCDab"
         "c"s,
         "4321\x09\0"
         "DCBAba"
         "c"s},
        {FourCC("XMBR"), text + text + "ab", text + text + "ba"},
        {FourCC("XDLN"), "\0\2ABCD\1xEFGH\0"s, "\2\0DCBA\1xHGFE\0"s},
        {FourCC("XCAT"), "\0\1"s + text + "\0\1ABCDab"s, "\1\0"s + text + "\1\0DCBAba"s},
        {FourCC("macu"), "\0\3\0\2ab----cd----"s, "\3\0\2\0ba----dc----"s},
        {FourCC("umac"),
         "\0\1\0\3"
         "\0\1\0\2----"
         "\0\5\0\4"
         "abcd"s,
         "\1\0\3\0"
         "\1\0\2\0----"
         "\5\0\4\0"
         "abcd"s},
        {FourCC("UMAC"), "ABCD--ab\0\1cdTAIL"s, "DCBA--ba\1\0dcTAIL"s},
        {FourCC("MACU"), "ABCD--ab\0\1cdTAIL"s, "DCBA--ba\1\0dcATLI"s},
    };
    for (const auto& [type, stored, native] : cases) {
        SCOPED_TRACE(stored);
        EXPECT_EQ(Swapped(kSwapToNative, type, stored), native);
        EXPECT_EQ(Swapped(kSwapToStored, type, native), stored);
    }
}

TEST(SwapResource, FindsTheColorTableOfAnIcon) {
    const auto resources = fork_format::DecodeFile(CompileResources(R"(resource 'cicn' 1 { "#o"; "o#" })"));
    const std::string icon = Swapped(kSwapToNative, FourCC("cicn"), TextOfBytes(resources->front().data));
    // 0xC0 is a mask row with both pixels set; 0x80 and 0x40 are the rows "#o" and "o#", where #
    // is the set pixel.
    EXPECT_EQ(icon.substr(82, 8),
              "\xC0\0\xC0\0"
              "\x80\0\x40\0"s);
    // The colour count is in native order, 1 for two colours, and the pixel rows at the end read 1
    // 0 and 0 1.
    EXPECT_EQ(icon.substr(96),
              "\1\0"
              "\0\0\xFF\xFF\xFF\xFF\xFF\xFF"
              "\1\0\0\0\0\0\0\0"
              "\1\0\0\1"s);
}

TEST(SwapResource, LeavesAnUnknownTypeAlone) {
    std::string data = "abcd";
    EXPECT_FALSE(SwapRsrcProc(kSwapToNative, FourCC("TR# "), data.size(), data.data()));
    EXPECT_EQ(data, "abcd");
}

TEST(SwapResource, StaysWithinArbitraryDataAndCanBeUndone) {
    std::mt19937 random(1);
    for (OSType type : {FourCC("cicn"), FourCC("pltt"), FourCC("FGET"), FourCC("XCAT"), FourCC("XDLN"),
                        FourCC("XMNU"), FourCC("WINU"), FourCC("winu"), FourCC("uwin")}) {
        SCOPED_TRACE(type);
        for (int32_t size = 0; size < 200; ++size) {
            // The 16 bytes past the size given to the swap are a guard: a write beyond that size
            // changes them.
            std::string stored(size + 16, 0);
            // About two thirds of the bytes are 0 or 1, so many two-byte counts are 257 or less
            // and some fit within the data.
            for (char& byte : stored) byte = static_cast<char>(random() % 3 == 0 ? random() : random() % 2);
            std::string data = stored;
            SwapRsrcProc(kSwapToNative, type, size, data.data());
            ASSERT_EQ(data.substr(size), stored.substr(size));
            SwapRsrcProc(kSwapToStored, type, size, data.data());
            ASSERT_EQ(data, stored);
        }
    }
}

}  // namespace
}  // namespace oldpack
