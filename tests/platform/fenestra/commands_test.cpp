#include "fenestra/commands.h"

#include <chrono>

#include "fenestra/frames.h"
#include "fenestra/inside/actions.h"
#include "fenestra/menus.h"
#include "fenestra/objects.h"
#include "fenestra/services.h"
#include "fenestra/workareas.h"
#include "kit.h"

using namespace fenestra;

namespace {

// Hooks of the system: what is announced, and how contexts come and go.
int noteInput(int, int, const char* input) {
    trace += '<' + std::string(input) + "> ";
    return 0;
}

int noteBegin() {
    trace += "{ ";
    return 0;
}

int noteEnd() {
    trace += "} ";
    return 0;
}

int interrupt() {
    trace += "! ";
    return das_sendmessage("INTERRUPT");
}

void SetHooks() {
    dao_setattributes(dao_findobject(1, "globals", "globals", 0), {{"INPUTINFOCALLBACK", da_bind<noteInput>},
                                                                   {"CREATECONTEXT", da_bind<noteBegin>},
                                                                   {"DELETECONTEXT", da_bind<noteEnd>},
                                                                   {"INTERRUPTCALLBACK", da_bind<interrupt>}});
}

const char* const inputs = R"(
input test_point CURSORCALLBACK noteThird CURSORCALLBACKPARAMETER moves {
  on FNK_EVENT_CLICK1 CALLBACK takePoint
  on typed CALLBACK noteState CALLBACKPARAMETER typed
  on wrong CALLBACK refuseCase CALLBACKPARAMETER AGAIN
  on done CALLBACK noteState CALLBACKPARAMETER done CASE READY
  on nothing CALLBACK refuseCase CALLBACKPARAMETER UNKNOWN
}
)";

}  // namespace

TEST_F(Kit, CommandsGoTheirWay) {
    Describe(inputs);
    SetHooks();
    struct Case {
        const char *why, *states, *messages, *trace;
    };
    for (const auto& [why, states, messages, wanted] : {
             Case{"runs through and ends",
                  "state a CALLBACK noteState CALLBACKPARAMETER x; state b CALLBACK noteState CALLBACKPARAMETER $parameter", "",
                  "{ x1 own2 } "},
             Case{"waits, and goes on with the next state", "state a INPUT test_point; state b CALLBACK noteState CALLBACKPARAMETER b",
                  "typed", "{ <test_point> typed1 b2 } "},
             Case{"a refused input stays", "state a INPUT test_point; state b CALLBACK noteState", "nothing", "{ <test_point> no:UNKNOWN "},
             Case{"a refusal with a way goes it", "state a INPUT test_point { case AGAIN NEXT a }; state b CALLBACK noteState", "wrong",
                  "{ <test_point> no:AGAIN <test_point> "},
             Case{"an event brings its case",
                  "state a INPUT test_point { case READY NEXT c }; state b CALLBACK noteState; state c CALLBACK noteLed", "done",
                  "{ <test_point> done1 led:READY } "},
             Case{"a case chooses the state",
                  "state a CALLBACK takeCase CALLBACKPARAMETER C { case C NEXT c }; state b CALLBACK noteState; state c CALLBACK noteLed",
                  "", "{ case:C led:C } "},
             Case{"a case without a row is the default", "state a CALLBACK takeCase CALLBACKPARAMETER C; state b CALLBACK noteLed", "",
                  "{ case:C led:null } "},
             Case{"NEXT leads back", "state a INPUT test_point; state b CALLBACK noteState CALLBACKPARAMETER b NEXT a", "typed",
                  "{ <test_point> typed1 b2 <test_point> "},
             Case{"END as a case", "state a CALLBACK takeCase CALLBACKPARAMETER END NEXT a", "", "{ case:END } "},
             Case{"a subcommand shares the context",
                  "state a SUBCOMMAND test_sub SUBCOMMANDPARAMETER inner; state b CALLBACK noteState CALLBACKPARAMETER b", "typed",
                  "{ inner1 <test_point> typed2 b3 } "},
             Case{"a subcommand ends itself only", "state a SUBCOMMAND test_ender; state b CALLBACK noteState CALLBACKPARAMETER b", "",
                  "{ case:END b1 } "},
             Case{"an unknown input ends it", "state a INPUT test_missing", "", "{ } "},
         }) {
        Describe(
            std::string("subcommand test_sub { state s CALLBACK noteState CALLBACKPARAMETER $parameter; state w INPUT test_point "
                        "}\nsubcommand test_ender { state e CALLBACK takeCase CALLBACKPARAMETER END; state never CALLBACK noteState }\n"
                        "command test_way {") +
            states + "}");
        trace.clear();
        EXPECT_EQ(das_startcommand("test_way", "own"), 0) << why;
        if (*messages) {
            EXPECT_EQ(das_sendmessage(messages), 0) << why;
        }
        EXPECT_EQ(trace, wanted) << why;
        das_sendmessage("INTERRUPT");
    }
    EXPECT_EQ(das_sendmessage("typed"), FNK_ERROR_REFUSED) << "nobody waits";
    EXPECT_EQ(das_startcommand("test_unknown", nullptr), FNK_ERROR_REFUSED);
}

TEST_F(Kit, CommandsNestAndEnd) {
    Describe(std::string(inputs) + R"(
command test_pick { state a INPUT test_point INPUTPARAMETER $parameter; state b CALLBACK noteState CALLBACKPARAMETER picked }
command test_zoom TRANSIENT TRUE { state a INPUT test_point; state b CALLBACK noteState CALLBACKPARAMETER zoomed }
command test_starter { state a CALLBACK startInside CALLBACKPARAMETER test_pick; state b CALLBACK noteState CALLBACKPARAMETER after }
command test_itself { state a CALLBACK startInside CALLBACKPARAMETER test_itself }
command test_suicide { state a CALLBACK interruptInside; state b CALLBACK noteState CALLBACKPARAMETER never }
command test_circle { state a CALLBACK countUp NEXT a }
)");
    SetHooks();
    das_startcommand("test_pick", "mine");
    das_startcommand("test_zoom", nullptr);
    EXPECT_STREQ(das_getcommandname(), "test_zoom");
    das_sendmessage("typed");
    EXPECT_STREQ(das_getcommandparameter(), "mine");
    EXPECT_EQ(TakeTrace(), "{ <test_point> { <test_point> typed1 zoomed2 } <test_point> ") << "the zoomed command is announced again";

    das_startcommand("test_zoom", nullptr);
    drive::Key(27, true);
    EXPECT_EQ(TakeTrace(), "{ <test_point> } <test_point> ") << "Esc ends only a transient command";
    drive::Key(27, true);
    EXPECT_EQ(TakeTrace(), "! <INTERRUPT> } ");
    EXPECT_EQ(das_getcommandname(), nullptr);

    das_startcommand("test_pick", nullptr);
    das_startcommand("test_zoom", nullptr);
    das_startcommand("test_pick", nullptr);
    EXPECT_EQ(TakeTrace(), "{ <test_point> { <test_point> ! <INTERRUPT> } } { <test_point> ") << "a new command ends all that run";
    das_sendmessage("INTERRUPT");
    EXPECT_EQ(das_sendmessage("INTERRUPT"), FNK_ERROR_REFUSED);
    TakeTrace();

    das_startcommand("test_starter", nullptr);
    EXPECT_EQ(TakeTrace(), "{ start:test_pick { <test_point> ") << "the starter waits for what it started";
    das_sendmessage("typed");
    EXPECT_EQ(TakeTrace(), "typed1 picked2 } after1 } ");

    for (const auto& [command, wanted] : {std::pair{"test_itself", "{ start:test_itself } "},
                                          std::pair{"test_suicide", "{ <INTERRUPT> } interrupted "}, std::pair{"test_circle", "{ } "}}) {
        EXPECT_EQ(das_startcommand(command, nullptr), 0);
        EXPECT_EQ(TakeTrace(), wanted) << command;
    }
}

TEST_F(Kit, StatesMayPromptInPlaceOfTheirInput) {
    Describe(R"(
input test_prompt PROMPT Pick { on tick CALLBACK countUp }
command test_prompts { state a INPUT test_prompt; state b INPUT test_prompt PROMPT More; state c INPUT test_prompt PROMPT "" }
)");
    daf_displayhostedmdiframe("main_frame");
    das_startcommand("test_prompts", nullptr);
    for (const char* wanted : {"Pick", "More", "More"}) {
        EXPECT_STREQ(daf_getstatusbartext("main_frame", "status_text_1"), wanted);
        das_sendmessage("tick");
    }
}

TEST_F(Kit, TenThousandEventsTakeNoSecond) {
    Describe("input test_count { on tick CALLBACK countUp }\ncommand test_ticks { state a INPUT test_count NEXT a }");
    das_startcommand("test_ticks", nullptr);
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 10000; ++i) ASSERT_EQ(das_sendmessage("tick"), 0);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
}

TEST_F(Kit, ActionsAreStartedByUsersAndCode) {
    Describe(R"(
command test_run { state a CALLBACK noteState CALLBACKPARAMETER $parameter }
action TestRun "&Run" COMMAND test_run COMMANDPARAMETER fast ACCELERATOR "Ctrl+R"
action TestNote "Note/it" CALLBACK noteParameter ACCELERATOR "#"
action TestMethod METHOD TestKit.Listen METHODPARAMETER text
group test_actions ITEMS TestRun TestNote TYPE ACTIONGROUP
menu test_menu { mainoption "Do" { suboption TestRun ACTION TestRun; suboption n ACTION TestNote; checkoption test_bell "Bell" START TRUE CALLBACK noteThird CALLBACKPARAMETER ring } }
popupmenu test_popup { suboption first "First" ACTION TestNote; separator }
)");
    EXPECT_TRUE(drive::ChooseMenu("test_menu", "Do/Run"));
    EXPECT_TRUE(drive::ChooseMenu("test_menu", "Do/Note/it"));
    int last = 0;
    EXPECT_EQ(dao_getattributes(dao_findobject(1, "globals", nullptr, 0), {{"LASTACTIONID", &last}}), 0);
    EXPECT_EQ(last, dao_findobject(1, "action", "TestNote", 0));
    EXPECT_TRUE(drive::Key(17, true) && drive::Key('R', true) && drive::Key('R', false) && drive::Key(17, false));
    EXPECT_EQ(TakeTrace(), "fast1 action:null fast1 ");
    EXPECT_TRUE(drive::Key(16, true) && drive::Key(fenestra::SignKeys + '#', true) && drive::Key(16, false))
        << "some keyboards have it on Shift+3";
    EXPECT_EQ(TakeTrace(), "action:null ");

    EXPECT_EQ(dam_disableaction("test_actions"), 0);
    EXPECT_FALSE(drive::RunAction("TestRun"));
    EXPECT_EQ(das_startaction("TestRun"), 0) << "greyed for the user, not for the code";
    EXPECT_EQ(dam_enableaction("test_actions"), 0);
    EXPECT_EQ(dam_isactionenabled("test_actions"), 1);

    int bell = 0;
    EXPECT_EQ(dam_getcheckvalue("test_bell", &bell), 0);
    EXPECT_EQ(bell, 1);
    EXPECT_TRUE(drive::ChooseMenu("test_menu", "Do/Bell"));
    dam_getcheckvalue("test_bell", &bell);
    EXPECT_EQ(bell, 0);
    EXPECT_EQ(dam_setcheckvalue("test_unknown", 1), FNK_ERROR_REFUSED);
    EXPECT_EQ(TakeTrace(), "fast1 third:ring ");

    const int place[] = {0, 0, 200, 100};
    daw_createworkarea("Test view", nullptr, place, "test_world", "");
    daw_displayworkarea("Test view", nullptr);
    dam_attachpopupmenu("test_world", "test_popup");
    EXPECT_EQ(drive::OpenPopup("Test view", ""), std::vector<std::string>{"first"});
    EXPECT_TRUE(drive::ChoosePopup("First"));
    EXPECT_FALSE(drive::ChoosePopup("First")) << "it has closed";
    EXPECT_EQ(TakeTrace(), "action:null ");
    dam_detachpopupmenu("test_world");
    EXPECT_EQ(das_startaction("TestMethod"), FNK_ERROR_REFUSED) << "nobody answers the method";
}
