/*
 * Takes Archive_c through round trips and broken files. One test stores nested sections and loads
 * them again with matching calls in the same order, because reading follows the file from front to
 * back. The other loads a file that breaks off midway, then lets a store over that file fail.
 */
#include "fundora/archive.h"

#include <gtest/gtest.h>

#include "support/folders.h"

TEST(Archive, ReadsBackWhatWasStored) {
    const TemporaryFolder folder;
    // Several of these could pass for something else in the file: a number, the word before the
    // version, a brace, a section end or nothing at all. Each must come back as the same text.
    const std::vector<std::string> texts = {"",           "plain", "two words", "-2",        "10",  "version",
                                            "a\"b\\c\nd", "{",     "Größe",     "a=b.c-d_e", "END}"};
    Archive_c archive;
    ASSERT_TRUE(archive.Open(folder / "group", Archive_c::Store));
    archive.WriteSectionBegin("SECTION_GROUP");
    archive.WriteVersionNumber("1.04");
    for (const std::string& text : texts) archive << text << "\n";
    archive.WriteSectionBegin("SECTION_LIMITS");
    archive << -7 << 0.1 << 1e300 << 2.0;
    archive.WriteSectionEnd();
    archive.WriteSectionEnd();
    ASSERT_TRUE(archive.Close());
    EXPECT_TRUE(readFile(folder / "group").starts_with("SECTION_GROUP {\nversion 1.04\n\"\"\nplain\n")) << readFile(folder / "group");

    ASSERT_TRUE(archive.Open(folder / "group", Archive_c::Load));
    EXPECT_FALSE(archive.ReadSectionBegin("SECTION_OPTIONAL")) << "missing, and nothing is consumed";
    ASSERT_TRUE(archive.ReadSectionBegin("SECTION_GROUP"));
    std::string text;
    ASSERT_TRUE(archive.ReadVersionNumber(text));
    EXPECT_EQ(text, "1.04");
    for (const std::string& expected : texts) {
        archive >> text;
        EXPECT_TRUE(archive.Good());
        EXPECT_EQ(text, expected);
    }
    EXPECT_FALSE(archive.ReadSectionBegin("SECTION_OPTIONAL"));
    ASSERT_TRUE(archive.ReadSectionBegin("SECTION_LIMITS"));
    int number = 0;
    double value = 5;
    // The first read takes -7. The second meets 0.1, fails and changes neither the variable nor
    // the reading position, so the double read below still gets 0.1.
    archive >> number >> number;
    EXPECT_FALSE(archive.Good()) << "0.1 is no integer";
    EXPECT_EQ(number, -7);
    archive >> value;
    EXPECT_EQ(value, 0.1);
    EXPECT_FALSE(archive.ReadSectionEnd()) << "two values were left over";
    EXPECT_TRUE(archive.ReadSectionEnd()) << "and skipped with their section";
    archive >> value;
    EXPECT_FALSE(archive.Good());
}

TEST(Archive, TellsADamagedEnd) {
    const TemporaryFolder folder;
    writeFile(folder / "cut", "SECTION_A { 1 SECTION_B { 2 } \"half a te");
    Archive_c archive;
    ASSERT_TRUE(archive.Open(folder / "cut", Archive_c::Load));
    ASSERT_TRUE(archive.ReadSectionBegin("SECTION_A"));
    int number = 0;
    std::string text = "before";
    archive >> number >> text;
    EXPECT_EQ(text, "before") << "a section is no text";
    // The file ends inside an open quote and before the brace that would close SECTION_A.
    EXPECT_FALSE(archive.ReadSectionEnd());
    EXPECT_FALSE(archive.Open(folder / "none", Archive_c::Load));

    // An archive whose sections don't close is not stored over the old file.
    testing::internal::CaptureStdout();
    ASSERT_TRUE(archive.Open(folder / "cut", Archive_c::Store));
    archive.WriteSectionBegin("SECTION_A");
    // SECTION_A is still open here, so Close fails and the old content must survive until then.
    EXPECT_FALSE(archive.Close());
    testing::internal::GetCapturedStdout();
    EXPECT_TRUE(readFile(folder / "cut").ends_with("half a te"));
}
