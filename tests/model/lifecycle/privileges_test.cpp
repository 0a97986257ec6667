/*
 * Checks how a model's password governs the numbering privilege, by driving the two password
 * dialogs as a user would. The first test covers what the dialogs accept and what is stored in the
 * model; the second puts a restricting privileges file into the office folder and tries to get
 * round it. The order matters there: the password is set while numbering is still allowed, then
 * the office takes over.
 */
#include <gtest/gtest.h>

#include "fenestra/dialogs.h"
#include "fenestra/drive.h"
#include "fundora/directory.h"
#include "support/model_support.h"
#include "support/system.h"

namespace drive = fenestra::drive;

TEST(Privileges, OpenWithTheModelsPassword) {
    System system;
    system.NewModel();
    // Presses OK and takes any dialog state other than 3 as accepted. The dialog is deleted either
    // way, so one that was refused doesn't stay open for the next call. Without a confirmation
    // that field is left alone.
    const auto isAccepted = [&](const char* dialog, const char* password, const char* confirmation) {
        dad_displaydialog(dialog, dialog, nullptr);
        drive::Type(dialog, "password", password);
        if (confirmation) drive::Type(dialog, "confirmation", confirmation);
        system.Press(dialog, "password_ok");
        const bool isGone = dad_getdialogstate(dialog) != 3;
        dad_deletedialog(dialog);
        return isGone;
    };
    const int project = models().GetModelObject();
    std::string stored;
    EXPECT_FALSE(isAccepted("dia_set_model_password", "sesame", "sesam"));
    EXPECT_FALSE(models().GetAttribute(project, "PrivilegeModelPwd", stored));
    EXPECT_TRUE(isAccepted("dia_set_model_password", "sesame", "sesame"));
    ASSERT_TRUE(models().GetAttribute(project, "PrivilegeModelPwd", stored));
    EXPECT_EQ(stored.find("sesame"), std::string::npos);

    // The stored form itself must not open the model, so reading the attribute doesn't give away
    // the password.
    EXPECT_FALSE(isAccepted("dia_enter_model_password", stored.c_str(), nullptr));
    EXPECT_FALSE(isAccepted("dia_enter_model_password", "", nullptr));
    EXPECT_TRUE(isAccepted("dia_enter_model_password", "sesame", nullptr));
    models().SetAttribute(project, "PrivilegeModelPwd", std::string("plain"));  // as earlier versions stored it
    EXPECT_TRUE(isAccepted("dia_enter_model_password", "plain", nullptr));
}

TEST(Privileges, WhomTheOfficeRestrictsCannotFreeHimself) {
    constexpr const char *setting = "dia_set_model_password", *entering = "dia_enter_model_password";
    System system;
    system.NewModel();
    const auto mayNumber = [] { return models().GetPrivilege(901, "PerformNumbering") == 4; };
    const auto choose = [&](const char* password) {
        drive::Type(setting, "password", password);
        drive::Type(setting, "confirmation", password);
        system.Press(setting, "password_ok");
    };
    const auto enter = [&](const char* password) {
        EXPECT_TRUE(drive::RunAction("EnterPrivilegePassword"));
        drive::Type(entering, "password", password);
        system.Press(entering, "password_ok");
        return mayNumber();
    };
    ASSERT_TRUE(drive::RunAction("SetPrivilegePassword"));
    choose("sesame");
    ASSERT_TRUE(drive::RunAction("SetPrivilegePassword"));  // and left open

    writeFile(system / "office/privileges.inp", "PerformNumbering * 0\n");
    writeFile(system / "hall/attributes/privileges.inp", "PerformNumbering * 4\n");  // his own
    const auto goToOffice = [&] {
        sysSystemDirectories_c::SetFirmDirectory(system / "office");
        models().LoadPrivileges();
    };
    goToOffice();
    EXPECT_FALSE(mayNumber());
    // The dialog was opened before the restriction, yet neither a new password nor an empty one
    // may replace "sesame" through it. The two calls of enter below prove that.
    for (const char* password : {"mine", ""}) choose(password);
    dad_deletedialog(setting);
    EXPECT_FALSE(enter("mine"));
    EXPECT_TRUE(enter("sesame"));
    ASSERT_TRUE(drive::RunAction("SetPrivilegePassword"));
    EXPECT_EQ(drive::Dump(setting), "") << "who was given the password doesn't give another one";

    ASSERT_TRUE(system.SaveModel());
    system.CloseModel();
    ASSERT_TRUE(system.OpenModel());
    goToOffice();
    EXPECT_FALSE(mayNumber()) << "it was given for one session";
    EXPECT_TRUE(enter("sesame"));
    // The firm directory is set through a static function and outlives this System, so it is
    // emptied for the tests that follow.
    sysSystemDirectories_c::SetFirmDirectory("");
}
