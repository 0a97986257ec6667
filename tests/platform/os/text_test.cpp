/*
 * Tests the conversions between code pages, UTF-16 and UTF-8, comparison without case, and the
 * locale numbers that decide the code page. Fixed samples cover the known pages, and random bytes
 * make sure that damaged input still ends in valid UTF-8. The locale test changes the thread's
 * locale and sets it to 1033 at the end.
 */
#include "os/text.h"

#include <gtest/gtest.h>

#include <random>

TEST(Text, ConvertsCodePages) {
    struct Case_s {
        int page;
        const char *utf8, *bytes;
    };
    // Some strings are split or use \x64 for d because a hex escape takes in every hex digit that
    // follows: \xDF before e would be read as \xDFe. In page 950 the second byte of the character
    // is a plain W, so a byte below 0x80 isn't always a letter of its own.
    for (const Case_s& c : {Case_s{1252, "Größe 5 €",
                                   "Gr\xF6\xDF"
                                   "e 5 \x80"},
                            {932, "柱 100", "\x92\x8C 100"},
                            {936, "柱", "\xD6\xF9"},
                            {950, "柱", "\xACW"},
                            {949, "한", "\xC7\xD1"},
                            {1250, "Łódź", "\xA3\xF3\x64\x9F"},
                            {1251, "Балка", "\xC1\xE0\xEB\xEA\xE0"}}) {
        EXPECT_EQ(os::FromCodePage(c.bytes, c.page), c.utf8) << c.page;
        EXPECT_EQ(os::ReadAsUtf8(c.bytes, c.page), c.utf8);
        EXPECT_EQ(os::ReadAsUtf8(c.utf8, c.page), c.utf8) << "valid UTF-8 is no code page";
    }
    // Valid UTF-8 is kept, and the stray byte FF is taken as the character with that number, ÿ.
    EXPECT_EQ(os::FromCodePage("柱\xFF", 65001), "柱ÿ");
    EXPECT_EQ(os::FromCodePage("\xF6", 12345), "ö") << "an unknown page is taken as Western";
    // The length is given because the text holds zero bytes, at which a plain literal would end.
    // The first two bytes tell the byte order, overrule the code page and don't appear in the
    // result.
    EXPECT_EQ(os::ReadAsUtf8(std::string("\xFF\xFE\x41\0\xF6\0", 6), 1252), "Aö");
    EXPECT_EQ(os::ReadAsUtf8(std::string("\xFE\xFF\0A\0\xF6", 6), 1252), "Aö");
}

TEST(Text, SurvivesAnyBytes) {
    // The fixed seed gives the same bytes on each run, so a failure can be repeated.
    std::mt19937 random(5);
    for (int i = 0; i < 2000; ++i) {
        std::string bytes(random() % 20, 0);
        // About two of three bytes are 0x80 or above, which makes broken and half-finished
        // sequences frequent.
        for (char& c : bytes) c = static_cast<char>(random() % 3 ? 0x80 + random() % 128 : random() % 128);
        const std::u16string wide = os::ToUtf16(bytes);
        const std::string text = os::FromUtf16(wide);
        ASSERT_TRUE(os::IsUtf8(text));
        ASSERT_EQ(os::ToUtf16(text), wide);
        // The way through UTF-16 leaves the text unchanged exactly if it was valid; damaged bytes
        // come out as something else.
        ASSERT_EQ(text == bytes, os::IsUtf8(bytes));
        for (const int page : {932, 936, 949, 950, 1252}) ASSERT_TRUE(os::IsUtf8(os::FromCodePage(bytes, page)));
        os::ToLower(bytes);
    }
    // The first character lies beyond U+FFFF and needs two UTF-16 units, which must be joined
    // again.
    EXPECT_EQ(os::FromUtf16(os::ToUtf16("😀柱ö")), "😀柱ö");
    EXPECT_EQ(os::ToLower("TRÄGER Ł柱"), "träger ł柱");
    EXPECT_EQ(os::ToUpper("träger ß"), "TRÄGER ß");
    EXPECT_EQ(os::CompareNoCase("Ärger", "äRGER"), 0);
    EXPECT_LT(os::CompareNoCase("a", "B"), 0);
    EXPECT_GT(os::CompareNoCase("ab", "A"), 0);
}

TEST(Text, KnowsLocalesByNumber) {
    // The small numbers name a language without a country: 1033 is 1024 + 9, and 9 alone gives en.
    // Setting a locale also switches the ANSI code page.
    for (const auto& [id, name, page] : {std::tuple{1033, "en-US", 1252},
                                         {9, "en", 1252},
                                         {1041, "ja-JP", 932},
                                         {2052, "zh-CN", 936},
                                         {1028, "zh-TW", 950},
                                         {25, "ru", 1251},
                                         {18, "ko", 949},
                                         {1045, "pl-PL", 1250}}) {
        EXPECT_TRUE(os::SetThreadLocale(id));
        EXPECT_EQ(os::GetThreadLocale(), id);
        EXPECT_EQ(os::LocaleName(id), name);
        EXPECT_EQ(os::AnsiCodePage(), page);
    }
    EXPECT_FALSE(os::SetThreadLocale(99999));
    EXPECT_FALSE(os::SetThreadLocale(0));
    os::SetThreadLocale(1033);
}
