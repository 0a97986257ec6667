#include <gtest/gtest.h>

#include "fenestra/dialogs.h"
#include "fenestra/drive.h"
#include "model/model_support.h"
#include "support/system.h"

namespace drive = fenestra::drive;

TEST(Privileges, OpenWithTheModelsPassword) {
    System system;
    system.NewModel();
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

    EXPECT_FALSE(isAccepted("dia_enter_model_password", stored.c_str(), nullptr));
    EXPECT_FALSE(isAccepted("dia_enter_model_password", "", nullptr));
    EXPECT_TRUE(isAccepted("dia_enter_model_password", "sesame", nullptr));
    models().SetAttribute(project, "PrivilegeModelPwd", std::string("plain"));  // as earlier versions stored it
    EXPECT_TRUE(isAccepted("dia_enter_model_password", "plain", nullptr));
}
