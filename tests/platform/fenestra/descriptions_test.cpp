#include "fenestra/check.h"
#include "fenestra/commands.h"
#include "fenestra/dialogs.h"
#include "fenestra/frames.h"
#include "fenestra/menus.h"
#include "fenestra/objects.h"
#include "fenestra/services.h"
#include "kit.h"
#include "support/folders.h"
#include "ulmen/display.h"

using namespace fenestra;

// The descriptions that ship with the system (data/kit), read from the run folder.

namespace {

std::string messages;
int keepMessage(const char* text) {
    messages += text;
    return 1;
}

class ShippedDescriptions : public Kit {
protected:
    static void SetUpTestSuite() {
        kitSetDisplayHandler(keepMessage);
        EXPECT_EQ(dau_addresourcefile((runFolder() + "/bin/vorskgirdex_resources.dll").c_str()), 0);
        EXPECT_EQ(das_readail((runFolder() + "/messages/enu/generated.ail").c_str(), nullptr), 0);
        EXPECT_EQ(das_readail((runFolder() + "/messages/enu/texts.ail").c_str(), nullptr), 0);
        kitSetDisplayHandler(nullptr);
    }
    void TearDown() override {  // frames stay: the toolbars stand in one
        das_sendmessage("INTERRUPT");
        trace.clear();
    }
};

// A system that takes every pick.
int pick() {
    trace += "pick ";
    return 0;
}

int create(void*, void*, const char* parameter) {
    trace += "create(" + std::string(parameter) + ") ";
    return 0;
}

int nothing() { return 0; }
const da_userfunc_entry_t everything[] = {{"acmd_pick_gl_position", da_bind<pick>},
                                          {"acmd_pick_gl_object_sequence", da_bind<pick>},
                                          {"acmdCheckNextPointAlreadyAdded", da_bind<nothing>},
                                          {"acmd_check_start_parts_picking", da_bind<nothing>},
                                          {"acmd_create_column", da_bind<create>},
                                          {"acmd_create_part_by_two_points", da_bind<create>},
                                          {"acmd_create_bolt", da_bind<create>},
                                          {nullptr, nullptr}};

}  // namespace

TEST_F(ShippedDescriptions, FitTogether) {
    EXPECT_EQ(messages, "");
    std::string broken;
    for (const std::string& line : FindBrokenLinks())
        if (line.find("test_") == std::string::npos) broken += line + '\n';
    for (const std::string& line : FindUnknownToSystem())
        if (line.find("there is no text") != std::string::npos) broken += line + '\n';
    EXPECT_EQ(broken, "");
}

TEST_F(ShippedDescriptions, ShowTheMainFrameAndTheLogin) {
    ASSERT_EQ(dad_displaydialog("dia_login", "dia_login", nullptr), 0);
    EXPECT_NE(dao_findobject(dao_findobject(1, "frame", "dia_login", 0), "optionmenu", "RoleOM", 0), 0);
    ASSERT_EQ(daf_displayhostedmdiframe("main_frame"), 0);
    int value = 0;
    EXPECT_EQ(daf_gettooloptionvalue("main_frame", "sel_parts", &value), 0);
    EXPECT_EQ(value, 1);
    EXPECT_EQ(dam_getcheckvalue("bell_enabled", &value), 0);
    EXPECT_EQ(value, 1);
    EXPECT_EQ(dam_disableaction("parts_grp"), 0);
    EXPECT_FALSE(drive::RunAction("CreateColumn"));
    EXPECT_EQ(dam_enableaction("parts_grp"), 0);
    EXPECT_TRUE(drive::ChooseMenu("main_menu", "Tools/Switches/Bell"));
    dam_getcheckvalue("bell_enabled", &value);
    EXPECT_EQ(value, 0);
    EXPECT_NE(dau_loadbitmap("CreateColumn", nullptr), 0) << "each tool button has a picture";
    EXPECT_EQ(dam_attachpopupmenu("View_01", "mdl_cp_del_prp_inq_popup"), 0) << "made of its parts";
}

TEST_F(ShippedDescriptions, CommandsAskForWhatTheyNeed) {
    da_addcallbacks(everything);
    ASSERT_EQ(daf_displayhostedmdiframe("main_frame"), 0);
    struct Case {
        const char *toolbar, *action, *messages, *trace;
    };
    for (const auto& [toolbar, action, messages, wanted] : {
             Case{"qz_model2_toolbar_steel", "CreateColumn", "GL_CLICK1 GL_CLICK1", "pick create() pick create() "},
             Case{"qz_model2_toolbar_concrete", "CreateConcreteBeam", "GL_CLICK1 GL_CLICK1 GL_CLICK1",
                  "pick pick create(concrete_beam) pick "},
             Case{"qz_model2_toolbar_steel", "CreateBolts", "GL_CLICK2 GL_CLICK1 GL_CLICK1 GL_CLICK2 GL_CLICK1 GL_CLICK1",
                  "pick pick pick pick pick pick create() "},
         }) {
        EXPECT_TRUE(drive::PressToolButton(toolbar, action)) << action;
        std::string_view rest = messages;
        while (!rest.empty()) {
            const std::string message(rest.substr(0, rest.find(' ')));
            EXPECT_EQ(das_sendmessage(message.c_str()), 0) << action << ' ' << message;
            rest.remove_prefix(std::min(rest.size(), message.size() + 1));
        }
        EXPECT_EQ(TakeTrace(), wanted) << action;
        das_sendmessage("INTERRUPT");
    }
}
