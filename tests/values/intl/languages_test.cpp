/*
 * Checks language lookups, packed code page tables, stepping through double-byte text and the
 * keyboard settings taken from the host. The lookups are plain questions to tables, with an empty
 * or default answer for unknown input. The packed tables are built and then read by a codec in
 * both directions. For the keyboard manager, spies play the host: one supplies a settings block,
 * another takes it back, and a third records what is stored.
 */
#include "values/intl/languages.h"

#include <gtest/gtest.h>

#include "abi/keyboard_settings.h"
#include "support/test_host.h"
#include "values/intl/byte_codec.h"
#include "values/intl/code_page_tables.h"
#include "values/intl/keyboard_manager.h"
#include "values/intl/keyboard_names.h"
#include "values/intl/text_char_iterator.h"
#include "values/strings/text.h"

namespace oldpack {
namespace {

constexpr int32_t kJapanese = 0x0411;

TEST(Languages, AreLookedUp) {
    // 0x081A has the primary language 0x1A, which it shares with Croatian, so the answer is HR.
    EXPECT_EQ(GetLanguageCode(0x081A), "HR");
    EXPECT_EQ(GetLanguageName(0x04FF), "");
    EXPECT_EQ(FindLanguageCode("gERMAN"), "DE");
    EXPECT_EQ(GetLanguageCharSet(31), 163);
    EXPECT_EQ(GetLanguageCharSet(200), DEFAULT_CHARSET);
    // The lookup is by primary language, so the sublanguage bits are removed from the user's
    // locale first.
    EXPECT_EQ(GetLanguageCharSet(kUserLanguage), GetLanguageCharSet(PRIMARYLANGID(::GetUserDefaultLCID())));
    EXPECT_EQ(GetLocaleName(0x0414), L"Norwegian (Bokmål)");
    EXPECT_EQ(GetLocaleName(0x0C14), L"");
    EXPECT_EQ(GetDefaultLanguageCode(), GetLanguageCode(::GetUserDefaultLCID()));

    // The search compares the name field of each entry by projection, so no complete entry has to
    // be built.
    const auto german =
        std::ranges::find(GetKeyboardNameTable(), std::string_view("DC_GERMAN"), &KeyboardName::name);
    EXPECT_EQ(german->language, 0x0407);
    EXPECT_EQ(german->layout.number, 3);

    std::array<char, 2> room;
    std::span<char> target = room;
    // Different sets would need a conversion, so nothing is copied. For equal sets the copy is cut
    // to the room: "abc" in two bytes leaves "ab".
    EXPECT_FALSE(CopyIfSameKind("abc", CharSet::kMac, target, CharSet::kAnsi));
    EXPECT_TRUE(CopyIfSameKind("abc", CharSet::kMac, target, CharSet::kMac));
    EXPECT_EQ(std::string_view(target.data(), target.size()), "ab");

    VText text;
    // The result counts wide units, not bytes: three bytes make two units. An unknown code page
    // still gives one unit for each byte of "abc".
    EXPECT_EQ(MultiByteToString("a\x82\xA0", 932, text), 2);
    EXPECT_EQ(text.View(), L"aあ");
    EXPECT_EQ(MultiByteToString("abc", 12345, text), 3);
    EXPECT_EQ(MultiByteToString("", 1252, text), 0);
}

TEST(PackedTables, AreBuiltInTheFormThatTheCodecReads) {
    const struct {
        int32_t language;
        CharSet set;
        bool euro_by_rule;
        std::wstring_view units;
        std::string_view bytes;
        std::wstring_view back;
    } cases[] = {
        {kEnglishLanguage, CharSet::kMac, false, L"aé²√½€", "a\x8E\xC3\xC3\xDA\xDB", L"aé²²½€"},
        {kEnglishLanguage, CharSet::kAnsi, true, L"€ÿ漢", "\x80\xFF?", {L"\0ÿ?", 3}},
        {kJapanese, CharSet::kAnsi, false, L"aあｱ¥", "a\x82\xA0\xB1\x81\x8F", L"aあｱ￥"},
    };
    // The back column differs from units where a conversion loses something. The signs for squared
    // and root both become C3, which is read back as squared, and the yen sign returns in its
    // full-width form. With euro_by_rule the euro is encoded as 80, but the table gives 0 for that
    // byte.
    for (const auto& [language, set, euro_by_rule, units, bytes, back] : cases) {
        SCOPED_TRACE(static_cast<int>(language));
        const auto tables = BuildPackedTables(language, set, {.euro_by_rule = euro_by_rule});
        ASSERT_TRUE(tables);
        const VByteCodec codec = VByteCodec::FromPackedTables(tables->to_uni.data(), tables->from_uni.data());
        std::string encoded(bytes.size(), 0);
        codec.FromUni(units, encoded, "\r");
        EXPECT_EQ(encoded, bytes);
        std::wstring decoded(back.size(), 0);
        codec.ToUni(bytes, decoded);
        EXPECT_EQ(decoded, back);
    }
    EXPECT_FALSE(BuildPackedTables(0, CharSet::kMac));
    // UTF-8 is refused as a code page for these tables.
    EXPECT_FALSE(BuildPackedTables(kEnglishLanguage, CharSet::kAnsi, {.code_page = CP_UTF8}));
}

TEST(TextCharIterator, CountsTwoBytesAsOneCharacter) {
    const VRef<VIntlMgr> japanese = GetIntlConverter(kJapanese);
    // The literal is split because the compiler would otherwise read the B as a further digit of
    // the hexadecimal escape.
    VTextCharIterator text(
        "A\x81\x40"
        "B",
        CharSet::kAnsi, *japanese);
    int32_t offset = -1;
    // Offsets run from -1 to 5, and -1 as an index means no character starts there. Offset 2 is
    // the second byte of a character; offset 4 is the end and has index 3.
    for (const int32_t index : {-1, 0, 1, -1, 2, 3, -1}) {
        EXPECT_EQ(text.CharIndexOfOffset(offset++).value_or(-1), index);
    }
    // A lead byte at the end has nothing to lead.
    EXPECT_EQ(VTextCharIterator("A\x81", CharSet::kAnsi, *japanese).CharIndexOfOffset(3), std::nullopt);
    EXPECT_FALSE(VTextCharIterator("", CharSet::kAnsi, *japanese).Step());
    // Without the Japanese manager the offset is itself the index, even beyond the three bytes of
    // text.
    EXPECT_EQ(VTextCharIterator("A\x81\x40", CharSet::kAnsi).CharIndexOfOffset(5), 5);
}

TEST(KeyboardManager, TakesTheHostsSettingsAndGivesTheBlockBack) {
    const KeyboardRecord records[] = {{L"One", 1, 2, L"two", 3, L"three"}, {L"Other"}};
    KeyboardBlock block = {3, 1, 0, 2, sizeof(KeyboardRecord), records};
    // The block is captured by reference and copied at each call, so a later change to it reaches
    // the next load.
    const ServiceSpy get(Service::kGetKeyboardSettingsData, [&](ServiceRecord& record) {
        record.handle = mac::NewHandleFromData(&block, sizeof block);
    });
    const ServiceSpy release(Service::kReleaseKeyboardSettingsData, [](ServiceRecord& record) {
        mac::DisposeHandle(static_cast<mac::Handle>(record.handle));
    });
    const HostLeakCheck leaks;

    // Declared after the leak check and the spies, so it is destroyed first, while the release
    // service is still replaced.
    VKeyboardManager manager;
    manager.LoadSettings();
    const std::vector<VKeyboardInfo>& keyboards = manager.GetSettings()->keyboards;
    ASSERT_EQ(keyboards.size(), 2u);
    EXPECT_EQ(keyboards[0].third_text, L"three");
    EXPECT_EQ(keyboards[1].name, L"Other");
    EXPECT_EQ(manager.UsesAutomaticFonts(), false);

    const ServiceSpy store(Service::kRegisterKeyboardSettings, [](ServiceRecord&) {});
    // With false the host is not called at all.
    manager.StoreSettings(false);
    EXPECT_TRUE(store.Calls().empty());
    manager.StoreSettings(true);
    EXPECT_EQ(store.Calls().size(), 1u);

    // A block with this version yields no keyboards, and the font setting becomes unknown rather
    // than false. The list is fetched anew, since the reference above belongs to the first load.
    block.version = -1;
    manager.LoadSettings();
    EXPECT_TRUE(manager.GetSettings()->keyboards.empty());
    EXPECT_EQ(manager.UsesAutomaticFonts(), std::nullopt);
}

}  // namespace
}  // namespace oldpack
