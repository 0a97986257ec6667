/*
 * Lists a multiuser server's clients in the dialog and disconnects one of them, with a scripted
 * client in place of a real server. The action is first run without a server, then again once the
 * client is set, connected and multiuser mode is on.
 */
#include <gtest/gtest.h>

#include "base/kit/dialog_kit_helpers.h"
#include "base/model_library.h"
#include "support/system.h"

namespace drive = fenestra::drive;

namespace {

struct Server_s : model::ServerClient_i {
    std::vector<model::ServerClient_s> clients = {{"anna", "m10", "", ""}, {"anna", "m2", "", ""}, {"bo", "m3", "", ""}};
    bool Connect(const std::string&) override { return true; }
    double GetVersion() override { return 2.1; }
    std::string GetVersionText() override { return "2.1"; }
    std::vector<model::ServerClient_s> GetClients() override { return clients; }
    bool DisconnectClient(const std::string& user, const std::string& model) override {
        return std::erase_if(clients, [&](const auto& each) { return each.user == user && each.model == model; }) == 1;
    }
};

}  // namespace

TEST(ActiveUsers, AreListedWithAllTheirModelsAndDisconnected) {
    constexpr char dialog[] = "diaActiveMultiusers", table[] = "tableActiveMultiusers";
    System system;
    system.NewModel();
    system.Answer("single", 1);
    ASSERT_TRUE(drive::RunAction("ActiveMultiusers"));
    models().SetServerClient(std::make_unique<Server_s>());
    // The percent sign must reach the title as it stands, not be taken for a format.
    models().SetServerName("tcpip:100%s,1238");
    ASSERT_TRUE(models().ConnectServer());
    models().SetMultiUser(true);
    ASSERT_TRUE(drive::RunAction("ActiveMultiusers"));
    EXPECT_EQ(diaGetFrameTitle(dialog), std::string("Active users on the server 100%s:1238 (v2.1)"));
    const auto isBefore = [&](const char* a, const char* b) { return drive::Dump(dialog).find(a) < drive::Dump(dialog).find(b); };
    // The models are sorted by number, where plain text order would put m10 first.
    EXPECT_TRUE(isBefore("m2", "m3") && isBefore("m3", "m10")) << drive::Dump(dialog);
    // Row 1 is m2; anna's other model, m10, must stay in the list.
    drive::SelectRows(dialog, table, {1});
    system.Press(dialog, "kick");
    system.Press(dialog, "refresh");
    EXPECT_EQ(drive::Dump(dialog).find("m2"), std::string::npos);
    EXPECT_NE(drive::Dump(dialog).find("m10"), std::string::npos);
    drive::CloseFrame(dialog);
    models().SetMultiUser(false);
    models().SetServerClient(nullptr);
}
