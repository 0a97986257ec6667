/*
 * Feeds one long argument list to the parser and checks what the getters then report about
 * settings, macro and model. The parsed state is global and outlives a call, so the order of steps
 * matters: the settings file and the current folder come first, and a last parse with empty names
 * ends the test.
 */
#include "base/process/appl_command_line.h"

#include <gtest/gtest.h>

#include "base/options/opt_options.h"
#include "support/system.h"

TEST(CommandLine, NamesSettingsMacroAndModel) {
    System system;
    const std::string settings = system / "site.ini";
    writeFile(settings, "set QZ_FIRM=site\n");
    std::filesystem::current_path(system / "");
    // Repeated switches are deliberate: of first.cs and last.cs the later macro wins. The closing
    // -i has no value after it.
    const char* const arguments[] = {"-Ixyz",  settings.c_str(), "-unknown", "models/first", "-i",       "a.ini",
                                     "/app:x", "regServer",      ".",        "-m",           "first.cs", "no_joints",
                                     "-i",     "site.ini",       "-m",       "last.cs",      "-i"};
    applParseCommandLine(std::size(arguments), arguments);
    EXPECT_EQ(optOptions_c::Get().GetString("QZ_FIRM"), "site") << "read at once";
    const std::vector<std::string>& extra = applGetExtraSettingsFiles();  // they add up, also over tests
    // Looks at the last two entries because earlier parses may have filled the front of the list.
    EXPECT_EQ(std::vector(extra.end() - 2, extra.end()), (std::vector<std::string>{"a.ini", settings}))
        << "found again from the model's folder";
    EXPECT_EQ(applGetCommandLineMacro(), "last.cs");
    EXPECT_EQ(applGetCommandLineModel(), "no_joints") << "the switch has capitals, and the last folder wins";
    EXPECT_FALSE(applIsWithoutApplications());

    system.TakeLog();
    applLogCommandLine(std::size(arguments), arguments);
    EXPECT_NE(system.TakeLog().find("  -Ixyz " + settings + "\n  -unknown models/first\n"), std::string::npos);

    const char* const nothing[] = {"-m", "", ""};
    applParseCommandLine(std::size(nothing), nothing);  // the next login would open the model
}
