/*
 * Checks the per-language managers that convert, compare and classify characters, and the root
 * object that hands them out. A lookup by language leads to a shared manager, whose converter data
 * may come from a related language or the Western group. The default manager is global state, so
 * the test that replaces it must put it back. The last test uses a manager with no tables, which
 * has to rely on built-in rules.
 */
#include "values/intl/intl_manager.h"

#include <gtest/gtest.h>

#include "abi/win32.h"
#include "values/intl/converter_data.h"
#include "values/intl/intl_root.h"
#include "values/intl/mac_ansi.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

constexpr int32_t kJapanese = 0x0411;
constexpr int32_t kRussian = 0x0419;

TEST(IntlManager, IsMadeOnceALanguage) {
    EXPECT_EQ(GetIntlConverter(kUserLanguage).Get(), &GetDefaultIntlMgr());
    // The locale identifier also carries sort bits, which the macro strips before the comparison.
    EXPECT_EQ(GetDefaultIntlMgr().GetLCID(), LANGIDFROMLCID(::GetUserDefaultLCID()));
    EXPECT_EQ(GetIntlConverter(kRussian), GetIntlConverter(kRussian));
    EXPECT_TRUE(IsDoubleByteLanguage(kJapanese));
    EXPECT_TRUE(IsRightToLeftLanguage(0x040D));
    EXPECT_TRUE(IsComplexScriptLanguage(0x0439));
    EXPECT_FALSE(IsRightToLeftLanguage(0x0439));
    // Groups count from 0, so the count itself is one past the last group.
    EXPECT_FALSE(gIntlRoot->GetConverterData(kScriptGroupCount));
}

TEST(IntlManager, OfAnotherLanguageMayBecomeTheDefault) {
    gIntlRoot->SetDefault(kRussian);
    EXPECT_EQ(VText(L"Ж").ToBytes(CharSet::kAnsi), "\xC6");
    // Restores the global default for the tests that follow. The check after it expects a user
    // language whose ANSI set lacks this letter.
    gIntlRoot->SetDefault(kUserLanguage);
    EXPECT_EQ(VText(L"Ж").ToBytes(CharSet::kAnsi), "?");
}

TEST(IntlManager, FallsBackToThePrimaryLanguageAndThenToTheWesternGroup) {
    const auto data_of = [](int32_t language) { return GetIntlConverter(language)->GetConverterData(); };
    // Without this, the last comparison would also pass with null on both sides.
    ASSERT_NE(data_of(kEnglishLanguage), nullptr);
    // 0x0819 and 0x0419 share the primary language 0x19, so they share data; 0x0439 has no data of
    // its own and gets the Western group's.
    EXPECT_EQ(data_of(0x0819), data_of(kRussian));
    EXPECT_EQ(data_of(0x0439), data_of(kEnglishLanguage));
}

TEST(IntlManager, ConvertsInItsLanguage) {
    VText text;
    text.SetIntlManager(kRussian);
    text.AppendCString("\xC6");
    EXPECT_EQ(text.View(), L"Ж");

    EXPECT_EQ(ConvertMacToAnsi("\x8E\xDB\xAD"), "\xE9\x80\x80");
    // The mapping is not reversible: A4 and 80 both become DB, and DB goes back to 80.
    EXPECT_EQ(ConvertAnsiToMac("\xE9\x80\xA4"), "\x8E\xDB\xDB");
    // Japanese bytes pass through unchanged, although the same bytes are converted for the default
    // language.
    EXPECT_EQ(ConvertMacToAnsi("\x8E\xDB", *GetIntlConverter(kJapanese)), "\x8E\xDB");
    EXPECT_EQ(ConvertMacToAnsi("\x86", *GetIntlConverter(kRussian)), "\xC6");
}

TEST(IntlManager, KeepsDoubleByteCharactersWhole) {
    const VRef<VIntlMgr> japanese = GetIntlConverter(kJapanese);
    EXPECT_EQ(japanese->UniToAnsi(L"aあ"), "a\x82\xA0");
    // The final 82 leads a character that never comes, so it is dropped.
    EXPECT_EQ(japanese->AnsiToUni("a\x82\xA0\x82"), L"aあ");

    std::array<char, 3> room;
    // The first two characters need 2 + 1 bytes and fill the room; the third is left unconsumed.
    const Conversion cut = japanese->UniToBytes(CharSet::kAnsi, L"あaa", room);
    EXPECT_FALSE(cut.succeeded);
    EXPECT_EQ(cut.consumed, 2u);
    // The second character would need bytes 3 and 4, so one byte stays unused rather than holding
    // half of it.
    EXPECT_EQ(japanese->UniToBytes(CharSet::kAnsi, L"ああ", room).produced, 2u);

    uint8_t counted[] = {3, 'a', 0x82, 0xA0};
    // The first byte is the length. Cutting at 2 would split 82 A0, so the text shrinks to 1.
    japanese->TruncatePString(counted, 2);
    EXPECT_EQ(counted[0], 1);
    // The second byte of the first character is that of an "A".
    EXPECT_EQ(japanese->FindPString(VText(L"A"), VText(L"アA")), 3);
}

TEST(IntlManager, KnowsTheCharactersOfNames) {
    const VIntlMgr& manager = GetDefaultIntlMgr();
    const auto in_name = [&](wchar_t unit) {
        return manager.IsInCharSet0(unit) || manager.IsInCharSet1(unit) || manager.IsInCharSet2(unit);
    };
    for (const wchar_t letter : std::wstring_view(L"aZéЖあ")) EXPECT_TRUE(manager.IsInCharSet0(letter));
    EXPECT_TRUE(in_name(L'7') && in_name(L'\u0301'));
    EXPECT_FALSE(manager.IsInCharSet0(L'7'));
    for (const wchar_t other : std::wstring_view(L" .,;:!?\"'`~#$%&()[]{}+-*/\\^<=>@|×÷≠≤◊†")) {
        EXPECT_FALSE(in_name(other)) << static_cast<int>(other);
    }
    EXPECT_EQ(manager.ToUpperChar(L'ж'), L'Ж');
    // The alternate table also removes the accent.
    EXPECT_EQ(manager.ToUpperChar(L'é', CaseTable::kAlternate), L'E');
}

TEST(IntlManager, WorksWithoutAnyTables) {
    const VIntlMgr bare;
    EXPECT_EQ(bare.MacToUni("a\x8E"), L"aé");
    EXPECT_EQ(bare.UniToAnsi(L"€あ"), "\x80?");
    EXPECT_EQ(bare.ToLowerChar(L'Q'), L'q');

    const uint8_t cut_short[] = {1, 0, 'a', 0, 'z', 0, 'A', 0};
    EXPECT_FALSE(CaseMapping::Parse(cut_short));
}

}  // namespace
}  // namespace oldpack
