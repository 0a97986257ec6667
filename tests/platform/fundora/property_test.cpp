/*
 * Follows a few properties through their levels: defaults, a firm file, a model file and the
 * user's own changes. A value loaded at a higher level covers the lower one without erasing it.
 * Later the user's changes are saved and a damaged file is loaded. The handler is a single shared
 * instance, so file paths are cleared and it is deleted at the end.
 */
#include "fundora/property.h"

#include <gtest/gtest.h>

#include "fundora/directory.h"
#include "support/folders.h"

TEST(Property, TheHighestLevelWins) {
    const TemporaryFolder folder;
    auto* handler = sysPropertyHandler_c::CreateInstance();
    ASSERT_TRUE(handler->Register({.name = "T_COLOUR", .type = 4, .level = sysModel, .defaultValue = "red"}));
    ASSERT_TRUE(handler->Register({.name = "T_COUNT", .type = 2, .level = sysUser, .defaultValue = "3"}));
    ASSERT_TRUE(handler->Register({.name = "T_PATH", .type = 4, .level = sysProject}));
    // A name can be registered once only.
    EXPECT_FALSE(handler->Register({.name = "T_PATH"}));

    writeFile(folder / "options.ini", "# no\nset T_COLOUR = green \nT_COUNT=4\nT_COUNT=many\nT_OTHER=1\nbroken\n");
    writeFile(folder / "model.ini", "T_COLOUR=blue\n");
    EXPECT_EQ(sysGetProperty("T_COLOUR"), "red");
    // "set", blanks around the sign, unknown names and broken lines don't stop the load. "many" is
    // no number, so T_COUNT keeps the 4 from the line before.
    EXPECT_TRUE(handler->LoadFile(sysFirm, folder / "options.ini"));
    EXPECT_EQ(sysGetProperty("T_COLOUR"), "green");
    EXPECT_EQ(sysGetProperty("T_COUNT"), "4");
    sysSetIniFile(sysModel, folder / "model.ini");
    // The filter refuses "blue", so the firm's value remains visible although the load succeeds.
    EXPECT_TRUE(sysLoadProperties(sysModel, [](std::string_view, std::string_view text) { return text != "blue"; }));
    EXPECT_EQ(sysGetProperty("T_COLOUR"), "green");
    EXPECT_TRUE(sysLoadProperties(sysModel));
    EXPECT_EQ(sysGetProperty("T_COLOUR"), "blue");
    // Without the model's value the firm's shows again, as it was never overwritten.
    handler->ResetLevel(sysModel);
    EXPECT_EQ(sysGetProperty("T_COLOUR"), "green");

    EXPECT_FALSE(sysSetProperty("T_UNKNOWN", "1"));
    EXPECT_FALSE(sysSetProperty("T_COUNT", "a few"));
    EXPECT_TRUE(sysSetProperty("T_PATH", "/a"));
    // Setting a property also changes the environment.
    EXPECT_STREQ(getenv("T_PATH"), "/a");

    // What the user had before the login's end is the default: only later changes are saved.
    sysSetPropertyValuesAsDefault(sysUser);
    sysSetIniFile(sysUser, folder / "user.ini");
    EXPECT_TRUE(handler->Save(sysUser, true));
    EXPECT_EQ(readFile(folder / "user.ini"), "");
    EXPECT_TRUE(sysSetPropertyInt("T_COUNT", 5));
    EXPECT_TRUE(handler->Close(true));
    EXPECT_EQ(readFile(folder / "user.ini"), "T_COUNT=5\n");

    // A damaged file is told and kept.
    writeFile(folder / "user.ini", std::string("T_COUNT=7\n\0\0\0\xFF", 14));
    testing::internal::CaptureStdout();
    // The file's length of 14 is given explicitly, because its zero bytes would otherwise end the
    // text. The load fails and the file is renamed.
    EXPECT_FALSE(handler->LoadFile(sysUser, folder / "user.ini"));
    EXPECT_NE(testing::internal::GetCapturedStdout().find("damaged; it is kept as"), std::string::npos);
    EXPECT_EQ(tool_get_dir_nfiles("user.ini.damaged_*", folder.path().string()), 1);

    sysSetIniFile(sysModel, {});
    sysSetIniFile(sysUser, {});
    sysPropertyHandler_c::DeleteInstance();
}
