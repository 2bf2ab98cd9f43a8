/*
 * Checks how texts compare and how patterns are found in them, across wide, Mac and ANSI strings.
 * CompareText gives -1, 0 or 1 and reads a last @ as standing for any rest, while FindLiterally
 * takes @ as a plain character. Positions count from 1, so 0 means not found.
 */
#include <gtest/gtest.h>

#include "values/strings/byte_string.h"
#include "values/strings/find_literally.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

TEST(StringComparison, OrdersTextsOfAnySet) {
    const struct {
        const wchar_t* a;
        const wchar_t* b;
        int32_t ignoring_case;
        int32_t with_case;
    } cases[] = {
        {L"abc", L"ABC", 0, 1},     {L"a", L"B", -1, 1},   {L"abcdef", L"abc", 1, 1},
        {L"", L"a", -1, -1},        {L"é", L"f", -1, -1},  {L"é", L"É", 0, -1},
        {L"Smith", L"sm@", 0, -1},  {L"Sm", L"Sm@", 0, 0}, {L"Smith", L"Smx@", -1, -1},
        {L"Sm@", L"Smith", -1, -1}, {L"a", L"@", 1, 1},    {L"@x", L"@", 0, 0},
    };
    // The @ counts only in the second text: Smith equals sm@, but Sm@ comes before Smith. And é
    // comes before f although its code is higher in both byte sets.
    for (const auto& [a, b, ignoring_case, with_case] : cases) {
        SCOPED_TRACE(testing::Message() << a << " and " << b);
        EXPECT_EQ(VText(a).CompareText(b), ignoring_case);
        EXPECT_EQ(VMacText(a).CompareText(VAnsiText(b), CaseMode::kSensitive), with_case);
    }
    EXPECT_EQ(VText(L"Smith").CompareTextNoWildcard(L"Sm@"), 1);
    EXPECT_EQ(VText(L"arLinkNames").CompareToCString("arLink@"), 0);
    EXPECT_EQ(VText(L"aa").CompareCharByChar("b"), -1);
    EXPECT_NE(VText(L"abc"), L"ABC");
}

TEST(StringComparison, PutsNullFirst) {
    VText null;
    null.SetNull(true);
    EXPECT_EQ(null.CompareText(L""), -1);
    EXPECT_EQ(VText().CompareTextNoWildcard(null), 1);
    EXPECT_EQ(null.CompareText(null), 0);
}

TEST(StringSearch, FindsPatternsAndUnits) {
    const VMacText text = L"abcdCDé";
    EXPECT_EQ(text.Find(L"cd", 0), 3);
    EXPECT_EQ(text.Find(L"cd", 4), 5);
    EXPECT_EQ(text.Find(L"cd", 4, CaseMode::kSensitive), 0);
    EXPECT_EQ(text.Find(L"b@"), 2);
    EXPECT_EQ(text.Find(L"", 8), 0);
    EXPECT_TRUE(text.BeginsWith(L"AB"));
    EXPECT_TRUE(text.EndsWith(L"dÉ"));
    EXPECT_FALSE(text.EndsWith(L"xabcdCDé"));
    EXPECT_EQ(text.FindUniChar(L'é'), 7);
    // The search runs back from position 7 and passes the C at 5, since FindUniChar minds case.
    // Position 8 lies past the seven units, so a search from there finds nothing.
    EXPECT_EQ(text.FindUniChar(L'c', 7, SearchDirection::kBackward), 3);
    EXPECT_EQ(text.FindUniChar(L'c', 8, SearchDirection::kBackward), 0);
    EXPECT_EQ(text.CountChar('\xE9'), 1);
    EXPECT_TRUE(VText(L"aab").ContainsCString("ab"));

    const std::wstring long_pattern(300, L'x');
    EXPECT_EQ(VText(L"a" + long_pattern).Find(long_pattern), 2);
}

TEST(StringSearch, FindsWhatBeginsWithinAnAttempt) {
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {
        {L"aaab", L"AAB"}, {L"ababac", L"abac"}, {L"xéÉé@", L"éé@"}};
    // Each pattern ends its text, so the expected position is the difference of the lengths plus
    // 1: 4 - 3 + 1 = 2 for aaab, where the failed attempt at 1 has already read past the start of
    // the match.
    for (const auto& [text, pattern] : cases)
        EXPECT_EQ(FindLiterally(text, pattern),
                  static_cast<int32_t>(std::wcslen(text) - std::wcslen(pattern)) + 1);
    EXPECT_EQ(FindLiterally(L"abab", L"ab", 2), 3);

    // This would take minutes if each attempt began anew.
    const std::wstring half(400'000, L'a');
    EXPECT_EQ(FindLiterally(half + half, half + L'b'), 0);
}

}  // namespace
}  // namespace oldpack
