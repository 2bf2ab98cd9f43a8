/*
 * Checks conversions between wide text and UTF-8, code page bytes and HTML. Most cases state how
 * much room the target has and how much of the source may be used, because the converters fill a
 * caller's buffer and report progress in a Conversion. The code page tests build tables first and
 * then hand them to a codec, so both must agree on the layout.
 */
#include <gtest/gtest.h>

#include "values/intl/byte_codec.h"
#include "values/intl/code_page_tables.h"
#include "values/intl/html_text.h"
#include "values/intl/script_groups.h"
#include "values/intl/utf8.h"
#include "values/stored_bytes.h"
#include "values/strings/byte_string.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

TEST(Utf8, Decodes) {
    const struct {
        std::string_view source;
        size_t room;
        std::wstring_view units;
        size_t consumed;
        bool succeeded;
    } cases[] = {
        {"a\xC3\xA9\xE2\x82\xAC", 3, L"aé€", 6, true},
        {"\xF0\x9F\x98\x80", 2, L"\xD83D\xDE00", 4, true},
        {"\xF0\x9F\x98\x80", 1, L"", 0, false},
        {"ab", 1, L"a", 1, false},
        {"\xA9", 1, L"©", 1, true},
        {"\xE2\x82", 1, L"", 0, true},
        {"\xF7\xBF\xBF\xBF", 2, L"", 4, false},
        {"\xED\xA0\x80", 1, L"\xD800", 3, true},
    };
    // A character without enough room is not consumed and the call fails, but a sequence cut off
    // at the end of the source succeeds with nothing consumed, so that a caller can supply the
    // rest. A stray continuation byte such as A9 is taken as the character of that number.
    for (const auto& [source, room, units, consumed, succeeded] : cases) {
        SCOPED_TRACE(room);
        std::wstring target(room, 0);
        const Conversion result = Utf8ToUni(source, target);
        // The part of the target beyond produced is no result, so it is cut off first.
        EXPECT_EQ(target.substr(0, result.produced), units);
        EXPECT_EQ(result.consumed, consumed);
        EXPECT_EQ(result.succeeded, succeeded);
    }
}

TEST(Utf8, Encodes) {
    const struct {
        std::wstring_view source;
        size_t room;
        std::string_view bytes;
        bool succeeded;
    } cases[] = {
        {L"aé€", 6, "a\xC3\xA9\xE2\x82\xAC", true},
        {L"\xD83D\xDE00", 4, "\xF0\x9F\x98\x80", true},
        {L"\xD83Dz", 4, "\xED\xA0\xBDz", true},
        {L"a\xD83D", 4, "a", true},
        {L"€", 2, "", false},
    };
    // A high surrogate followed by "z" is encoded alone in three bytes. At the end of the source
    // it is held back, as its partner may still come.
    for (const auto& [source, room, bytes, succeeded] : cases) {
        SCOPED_TRACE(room);
        std::string target(room, 0);
        const Conversion result = UniToUtf8(source, target);
        EXPECT_EQ(target.substr(0, result.produced), bytes);
        EXPECT_EQ(result.succeeded, succeeded);
    }
}

void ExpectBuiltTablesConvert(int32_t language, std::wstring_view text, std::string_view bytes) {
    const std::optional<CodePageTables> tables =
        BuildCodePageTables(language, CharSet::kAnsi, {.strict = true});
    ASSERT_TRUE(tables);
    // The codec receives bare pointers into the tables, which stay alive until this function
    // returns.
    const VByteCodec codec = VByteCodec::FromRecordTables(tables->to_uni.data(), tables->from_uni.data());

    // No set has the Thai letter, and run tables drop what they lack.
    std::string encoded(bytes.size(), 0);
    // The target has exactly the expected size, so a substitute byte for the dropped letter would
    // leave too little room.
    EXPECT_TRUE(codec.FromUni(std::wstring(L"ก").append(text), encoded, "\r").succeeded);
    EXPECT_EQ(encoded, bytes);
    std::wstring decoded(text.size(), 0);
    EXPECT_TRUE(codec.ToUni(bytes, decoded).succeeded);
    EXPECT_EQ(decoded, text);
}

TEST(CodePageTables, AreBuiltInTheFormThatTheCodecReads) {
    ExpectBuiltTablesConvert(0x0409, L"aé€", "a\xE9\x80");
    // B1 is a character by itself here, while 82 and 8A each lead a second byte.
    ExpectBuiltTablesConvert(0x0411, L"aあｱ漢", "a\x82\xA0\xB1\x8A\xBF");

    VText dump;
    ASSERT_TRUE(BuildCodePageTables(0x0409, CharSet::kAnsi, {.dump = &dump}));
    EXPECT_TRUE(dump.BeginsWith(L"WIN \r\nno reversible :0x"));
    EXPECT_FALSE(BuildCodePageTables(0, CharSet::kMac));
    EXPECT_EQ(ScriptGroupOfLanguage(0x0429), 5);
}

TEST(Html, EscapesCharacters) {
    EXPECT_EQ(TextToHtml(L"A\"&<\u00A0€♦\r\n\x80"), "A&quot;&amp;&lt;&nbsp;&euro;&diams;<br>&#10;&#128;");
    // A surrogate pair becomes one number, 0x1F600 = 128512; a lone half is written with its own
    // value, 0xD83D = 55357.
    EXPECT_EQ(TextToHtml(L"\xD83D\xDE00\xD83Dz"), "&#128512;&#55357;z");
    const auto write = [](VStream& stream) { VMacText(L"é").WriteHtmlText(stream); };
    EXPECT_EQ(BytesWrittenBy(write), (StoredBytes{'&', 'e', 'a', 'c', 'u', 't', 'e', ';'}));
}

TEST(Html, NamesColours) {
    EXPECT_EQ(ColorToHtml(0x0000FF, HtmlQuoting::kQuoted), "red");
    // The low byte is red and the high one blue, so 0xFFFF00 is blue plus green. In the same way
    // 0x05AB12 is written with 12 first.
    EXPECT_EQ(ColorToHtml(0xFFFF00), "aqua");
    EXPECT_EQ(ColorToHtml(0xD3D3D3), "lightgrey");
    EXPECT_EQ(ColorToHtml(0x05AB12), "#12AB05");
    // Quotes go around a number but not around a name such as red.
    EXPECT_EQ(ColorToHtml(0x05AB12, HtmlQuoting::kQuoted), "\"#12AB05\"");
}

}  // namespace
}  // namespace oldpack
