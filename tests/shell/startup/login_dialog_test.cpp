/*
 * Goes through the login dialog twice at the start and once from the menu. The lists of
 * environments fill the dialog, a role is chosen, and the options show whether the settings of
 * that role are in force. At the start OK applies them at once; from the menu they are just
 * remembered until the next login.
 */
#include "shell/startup/appl_login_dialog.h"

#include <gtest/gtest.h>

#include "base/options/opt_options.h"
#include "base/tools/tool_strlist.h"
#include "shell/startup/appl_environments.h"
#include "support/system.h"

TEST(LoginDialog, OffersEnvironmentsWithTheirRolesAndRemembersTheChoice) {
    System system;
    tool_strlist_t names, paths;
    int commonFound = 0;
    ASSERT_GE(vgGetAvailableEnvironments(&names, &paths, &commonFound), 1);
    EXPECT_EQ(commonFound, 1) << "the folder of what all environments share is none of them";
    EXPECT_STREQ(names.items[names.count - 1], "Default imperial") << "the usual one comes first";

    LegacyLoginDialog_c login;
    ASSERT_TRUE(login.Show(&names, &paths, {}));
    EXPECT_EQ(fenestra::drive::Text("dia_login", "EnvironmentOM"), "Default metric");
    EXPECT_EQ(fenestra::drive::Text("dia_login", "RoleOM"), "All");
    EXPECT_TRUE(fenestra::drive::Choose("dia_login", "RoleOM", "Steel detailer"));
    system.Press("dia_login", "login_ok");
    EXPECT_TRUE(optOptions_c::Get().GetBool("QZ_DISABLE_REBAR_MODELING")) << "the role's settings hold";

    // Opened again with the same lists, the dialog must begin with the role confirmed before, not
    // with All.
    ASSERT_TRUE(login.Show(&names, &paths, {}));
    EXPECT_EQ(fenestra::drive::Text("dia_login", "RoleOM"), "Steel detailer");

    // From the menu: for the next start
    system.Run("acmdDisplayNextLoginDialog");
    EXPECT_TRUE(fenestra::drive::Choose("dia_login", "RoleOM", "Concrete detailer"));
    system.Press("dia_login", "login_ok");
    // The option must still be off here; otherwise the check after vgLoginAsLastTime would prove
    // nothing.
    EXPECT_FALSE(optOptions_c::Get().GetBool("QZ_ENABLE_POUR_MANAGEMENT"));
    EXPECT_EQ(vgLoginAsLastTime(), 1);
    EXPECT_TRUE(optOptions_c::Get().GetBool("QZ_ENABLE_POUR_MANAGEMENT"));
    // The caller owns both tables, and they are needed until the last Show.
    vgFreeStringTable(&names);
    vgFreeStringTable(&paths);
}
