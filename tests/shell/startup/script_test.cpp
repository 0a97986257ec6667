#include "shell/startup/appl_script.h"

#include <gtest/gtest.h>

#include "base/tools/tool_strlist.h"
#include "shell/startup/appl_environments.h"
#include "shell/startup/appl_login_dialog.h"
#include "support/system.h"

namespace {
std::string printed;
void print(const char* text) { printed += text; }
}  // namespace

TEST(Script, DoesWhatAUserDoesAndTellsWhatHappened) {
    System system;
    tool_strlist_t names, paths;
    vgGetAvailableEnvironments(&names, &paths, nullptr);
    LegacyLoginDialog_c().Show(&names, &paths, {});
    vgFreeStringTable(&names);
    vgFreeStringTable(&paths);

    const struct {
        const char* line;
        int isDone;
        const char* answer;
    } cases[] = {
        {"  # a remark", 1, ""},
        {"set dia_login RoleOM \"Concrete detailer\"", 1, ""},
        {"value dia_login RoleOM", 1, "Concrete detailer\n"},
        {"show dia_login", 1, "= \"Concrete detailer\""},
        {"set dia_login RoleOM Painter", 0, "Could not be done: set dia_login RoleOM Painter\n"},
        {"dance", 0, "Could not be done: dance\n"},
        {"log on", 1, ""},
        {"push dia_login login_ok", 1, "Reading initialization file"},
        {"show nothing", 0, "Could not be done"},
    };
    for (const auto& [line, isDone, answer] : cases) {
        printed.clear();
        EXPECT_EQ(vgRunScriptLine(line, print), isDone) << line << '\n' << printed;
        EXPECT_NE(printed.find(answer), std::string::npos) << line << '\n' << printed;
    }
}
