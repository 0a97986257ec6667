/*
 * Writes settings files in the style of batch files, reads them with applReadSettingsFile and
 * compares the options, the copied files and the log with what the lines ask for. The System of
 * each test comes first, as it supplies the folder and the log. The result tells whether a line
 * failed, but reading goes on after a failure, so the tests also look at options set further down.
 * Lines that are merely unknown are logged and do not make the result false.
 */
#include "base/options/appl_settings_file.h"

#include <gtest/gtest.h>

#include "base/options/opt_options.h"
#include "support/system.h"

namespace {
std::string option(const char* name) { return optOptions_c::Get().GetString(name); }
}  // namespace

TEST(SettingsFile, SetsOptionsAndPassesOverTheRest) {
    System system;
    // Called below with a backslash and a relative path, which is resolved although the test does
    // not change the working folder.
    writeFile(system / "more/called.ini", "set QZ_AUTOSAVE_DIRECTORY=called\n");
    // An unknown variable leaves its bare name, a doubled percent sign becomes one, and blanks
    // around name and value go. QZ_PIXEL_TOLERANCE is set first, so the next line can build 120
    // from 12 and a 0. The last line has no line break and must count all the same.
    writeFile(system / "site.ini",
              "[Section]\r\n"
              "@echo off\r\n"
              "rem set QZ_FIRM=remark\r\n"
              "/* set QZ_FIRM=block\r\n*/\r\n"
              "nonsense that nobody knows\r\n\r\n"
              "  SET   QZ_FIRM  =  a=b %QZT_NOWHERE% 100%%  \r\n"
              "set QZ_PROJECT=hall\r\n"
              "set QZ_SHOW_DEBUGMENU=Yes\r\nset QZ_VIEW_LOG=on\r\n"
              "set QZ_PIXEL_TOLERANCE=12\r\n"
              "set QZT_SITE=%QZ_PIXEL_TOLERANCE%0\r\n"
              "set =nothing\r\nset nothing\r\n"
              "call more\\called.ini\r\n"
              "copy site.ini nowhere\\at\\all\r\n"
              "set QZ_LOG_FILE_NAME=last");
    EXPECT_TRUE(applReadSettingsFile(system / "site.ini", 0));
    const std::string log = system.TakeLog();
    for (const char* told : {"Passed over line '[Section]'", "Passed over line 'nonsense that", "There is no option 'QZT_SITE'"})
        EXPECT_NE(log.find(told), std::string::npos) << told << "\n" << log;
    // Remarks and echo lines are dropped without a word, and a known option that is set is not
    // mentioned either.
    for (const char* sound : {"echo", "remark", "QZ_PIXEL_TOLERANCE"}) EXPECT_EQ(log.find(sound), std::string::npos) << log;

    // QZ_PROJECT itself stays empty: its value goes to QZ_PROJECT_DEFAULT. QZT_SITE is set
    // although the log says there is no such option.
    const std::pair<const char*, const char*> cases[] = {
        {"QZ_FIRM", "a=b QZT_NOWHERE 100%"}, {"QZ_PROJECT", ""},  {"QZ_PROJECT_DEFAULT", "hall"},      {"QZ_SHOW_DEBUGMENU", "TRUE"},
        {"QZ_PIXEL_TOLERANCE", "12"},        {"QZT_SITE", "120"}, {"QZ_AUTOSAVE_DIRECTORY", "called"}, {"QZ_LOG_FILE_NAME", "last"}};
    for (const auto& [name, value] : cases) EXPECT_EQ(option(name), value) << name;
    // Yes counts as true, but on does not.
    EXPECT_FALSE(optOptions_c::Get().GetBool("QZ_VIEW_LOG"));
}

TEST(SettingsFile, ConditionsAndCopies) {
    System system;
    writeFile(system / "from/a 1.txt", "1");
    writeFile(system / "from/a 2.txt", "2");
    std::filesystem::create_directory(system / "to");
    // The slash binds tighter than the plus, so each path is complete before the texts are joined.
    // Paths with blanks need the quotes; the condition uses a star and the copy a question mark,
    // and the redirection to nul must not become part of the target.
    writeFile(system / "site.ini", "if EXIST \"" + system / "from/a*.txt" +
                                       "\" set QZ_FIRM=there\n"
                                       "if not exist " +
                                       system / "from/b.txt" +
                                       " set QZ_SNAPSHOT_DIRECTORY=missing\n"
                                       "copy /Y \"" +
                                       system / "from/a ?.txt" + "\" \"" + system / "to" +
                                       "\" > nul\n"
                                       "if EXIST " +
                                       system / "from/b.txt" +
                                       " set QZ_FIRM=never\n"
                                       "set QZ_AUTOSAVE_DIRECTORY=after\n");
    EXPECT_FALSE(applReadSettingsFile(system / "site.ini", 0)) << "a condition that does not hold counts as a failed line";
    EXPECT_EQ(option("QZ_FIRM"), "there");
    EXPECT_EQ(option("QZ_SNAPSHOT_DIRECTORY"), "missing");
    EXPECT_EQ(option("QZ_AUTOSAVE_DIRECTORY"), "after");
    EXPECT_EQ(readFile(system / "to/a 2.txt"), "2");

    EXPECT_TRUE(applReadSettingsFile(system / "site.ini", 1)) << "another pass knows neither, and sets no user option";
}

TEST(SettingsFile, OddFilesAreReadAsFarAsTheyAreSound) {
    System system;
    const std::string wide = "set QZ_FIRM=h\xE4lle\r\nset QZ_SNAPSHOT_DIRECTORY=x\r\n";  // Latin letters are the same in both
    // The mark of little-endian UTF-16. The low byte comes first, so each Latin byte is followed
    // by a zero.
    std::string utf16 = "\xFF\xFE";
    for (const char c : wide) {
        utf16 += c;
        utf16 += '\0';
    }
    // The second call in the file that calls itself differs in case and has a dot in its path, yet
    // it must not lead to endless reading.
    const struct {
        const char* what;
        std::string content;
        bool isGood;
    } cases[] = {
        {"ANSI", wide, true},
        {"UTF-16", utf16, true},
        {"UTF-8 with a mark",
         "\xEF\xBB\xBF"
         "set QZ_FIRM=h\xC3\xA4lle\nset QZ_SNAPSHOT_DIRECTORY=x",
         true},
        {"a line of a megabyte", "set QZ_SYSTEM=" + std::string(1 << 20, 'x') + "\nset QZ_FIRM=h\xC3\xA4lle\nset QZ_SNAPSHOT_DIRECTORY=x",
         false},
        {"a file that calls itself", "set QZ_FIRM=h\xC3\xA4lle\ncall odd.ini\ncall ./ODD.ini\nset QZ_SNAPSHOT_DIRECTORY=x", false},
        {"a missing file", "call nowhere.ini\nset QZ_FIRM=h\xC3\xA4lle\nset QZ_SNAPSHOT_DIRECTORY=x", false},
    };
    for (const auto& [what, content, isGood] : cases) {
        // Emptied so that a value from the case before cannot pass for one that this file has set.
        for (const char* name : {"QZ_FIRM", "QZ_SNAPSHOT_DIRECTORY"}) optOptions_c::Get().SetString(name, "");
        writeFile(system / "odd.ini", content);
        EXPECT_EQ(applReadSettingsFile(system / "odd.ini", 0), isGood) << what;
        EXPECT_EQ(option("QZ_FIRM"), "h\xC3\xA4lle") << what;
        EXPECT_EQ(option("QZ_SNAPSHOT_DIRECTORY"), "x") << what << ": the lines after it count, too";
        const std::string log = system.TakeLog();
        // A dash and a blank in the log stand for a reported failure: there must be one exactly
        // when the result is false.
        EXPECT_EQ(log.find("- ") != std::string::npos, !isGood) << what << "\n" << log;
        // A line of a megabyte must not be copied into the log in full.
        EXPECT_LT(log.size(), 5000u) << what;
    }
}
