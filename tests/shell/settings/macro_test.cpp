/*
 * Runs Lua macros from a list of files and reads back from the log which of them ran and in what
 * order. The environment decides where the copies of the macros go and whether a run is waited
 * for, so the test changes variables through a guard that restores them at the end.
 */
#include "shell/settings/appl_macro.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "base/kit/fenestra_interface.h"
#include "scriva/macro.h"
#include "support/system.h"

namespace {

class Variable {  // of the environment, for the length of a scope
public:
    Variable(const char* name, const std::string& value) : name(name), before(std::getenv(name) ? std::getenv(name) : "") {
        setenv(name, value.c_str(), 1);
    }
    // A variable that was empty before can't be told from one that was missing; both end up unset.
    ~Variable() { before.empty() ? unsetenv(name) : setenv(name, before.c_str(), 1); }

private:
    const char* name;
    std::string before;
};

}  // namespace

TEST(Macros, RunAsCopiesOneAfterTheOther) {
    System system;
    const Variable folder("TMP", system / "");
    writeFile(system / "first.lua", "log('one')");
    writeFile(system / "second macro.lua", "log('two') exit(4)");
    // The double semicolon makes an empty entry, which must not disturb the run.
    const std::string files = system / "first.lua" + ";;" + system / "missing.lua" + ";" + system / "second macro.lua";
    const auto logged = [&] {
        std::string log = system.TakeLog(), found;
        // Gives one digit for each text, so "111" means that all three were logged.
        for (const char* text : {"one", "missing.lua can't be run", "two"}) found += std::to_string(log.find(text) != std::string::npos);
        return found + (log.find("one") < log.find("two") ? "" : " in the wrong order");
    };
    EXPECT_EQ(applRunMacros(files.c_str(), 1), 1);
    EXPECT_EQ(logged(), "111");
    EXPECT_EQ(applRunMacros(nullptr, 1), 0);
    int copies = 0;
    for (const auto& entry : std::filesystem::directory_iterator(system / "")) copies += entry.path().extension() == ".cs";
    // The missing file leaves no copy.
    EXPECT_EQ(copies, 2);

    // Tests may ask for the wait; the event loop runs meanwhile, as macros need it.
    const Variable waits("QAT_WAIT_WHILE_MACRO_RUNNING", "1");
    applRunMacros(files.c_str(), 0);
    EXPECT_FALSE(MacroIsRunning());
    EXPECT_EQ(logged(), "111");

    const Variable isNew("QZT_MACRO_RUN_NEW", "1");
    int code = -1;
    applRunMacros(files.c_str(), 0);
    EXPECT_TRUE(applGetMacroResult(&code));
    // This is the exit(4) of the last macro.
    EXPECT_EQ(code, 4);
}
