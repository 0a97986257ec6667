/*
 * Tests the calls that pass between the model and its component applications. The Dispatch tests
 * hand packed messages straight to the dispatcher and look at the bytes or errors that come back.
 * The Rpc tests go through a connection, whose other side is a thread that may answer wrongly on
 * purpose, or a real process that is stopped and killed. A call can lead to further calls in the
 * other direction before its own return comes, and several tests rest on that nesting.
 */
#include <gtest/gtest.h>
#include <signal.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <set>

#include "base/model_library.h"
#include "base/options/opt_options.h"
#include "components/commands/plate_commands.h"
#include "components/played_application.h"
#include "components/rpc/client_calls.h"
#include "components/rpc/dispatch.h"
#include "components/rpc/launch.h"
#include "fundora/directory.h"
#include "fundora/file.h"
#include "fundora/process.h"
#include "os/environment.h"
#include "os/process.h"
#include "support/system.h"

using namespace component;

namespace {

// Packs one item per entry, with its whole size filled with the same byte, so that an item can be
// recognised in the payload or left without a terminating zero.
RpcMessage_s callOf(std::string_view name, std::initializer_list<Item_s> items, int fill = 0) {
    RpcMessage_s message;
    rpc_BeginCall(message, name);
    for (const Item_s item : items) rpc_PackItem(message, {item, std::vector<char>(item.size, fill).data()});
    return message;
}

// Packs names just for counts from 1 to 10; other counts stand in the message with no names behind
// them, so the receiver has to judge the number itself.
RpcMessage_s valuesCall(int count) {
    int id = 99;
    RpcMessage_s message = callOf("ucmd_get_object_values", {});
    rpc_PackItem(message, AsValue(id));
    rpc_PackItem(message, AsValue(count));
    for (std::array<char, 80> name{"NAME"}; count > 0 && count <= 10; --count) rpc_PackItem(message, AsArray(name));
    return message;
}

std::string hex(const std::vector<std::byte>& bytes) {
    std::string text;
    for (const std::byte one : bytes) text += {"0123456789abcdef"[int(one) >> 4], "0123456789abcdef"[int(one) & 15]};
    return text;
}

std::string askName() {
    std::array<char, 128> name{}, copyright{};
    std::array<char, 64> version{};
    std::array<char, 32> date{};
    mcmdDeveloperAboutInfo(name, version, date, copyright);
    return name.data();
}

// The callback runs when a new process is needed; while the old connection lives, the handle stays
// as the caller passed it.
int connectBasicJoints(ShellHandle_t& process) {
    return rpc_Connect("basic_joints",
                       [&](const std::string&) { return LaunchComponentApplication("basic", "basic_joints.exe", &process); });
}

}  // namespace

TEST(Dispatch, AnswersWithTheItemsOfTheCallAndAResult) {
    std::set<std::string_view> names;
    for (const RpcCommand_s& command : RpcCommandTable()) names.insert(command.name);
    EXPECT_EQ(names.size(), 288u);

    RpcMessage_s message = callOf("ucmd_xc_update_net_id", {{Value, 4}, {Array, 20}}, 7);
    ASSERT_TRUE(RpcDispatchCommand(message));
    EXPECT_EQ(message.type, 32u);
    // Each item is a little-endian word, with the size in the low bytes and the kind in the top
    // one, followed by its data. Thus 14000002 is 20 bytes of kind 2, and the result comes last as
    // 8 bytes of kind 4.
    EXPECT_EQ(hex(message.payload),
              "04000001"
              "07070707"
              "14000002"
              "0707070707070707070707070707070707070707"
              "08000004"
              "0000000000000000");

    // A name must match whole and in its case. For an unknown one the dispatcher still returns
    // true, but leaves the message a call instead of making it an answer.
    for (const char* unknown : {"UCMD_CREATE_BEAM", "ucmd_create_bea", "ucmd_create_beams"}) {
        message = callOf(unknown, {{Value, 4}});
        EXPECT_TRUE(RpcDispatchCommand(message) && message.type == MESSAGE_CALL) << unknown;
    }
}

TEST(Dispatch, AnApplicationLearnsWhyNothingWasMade) {
    System system;
    system.NewModel();
    RpcMessage_s message = callOf("ucmd_create_beam", {{Reference, 8560}, {Reference, 24}, {Reference, 24}, {Reference, 24}, {Value, 4}});
    ASSERT_TRUE(RpcDispatchCommand(message));
    message = callOf("ucmd_get_refusal", {{Array, 256}});
    ASSERT_TRUE(RpcDispatchCommand(message));
    const std::string answer(reinterpret_cast<const char*>(message.payload.data()), message.payload.size());
    EXPECT_NE(answer.find("the catalog has no profile \"\""), answer.npos);
}

TEST(Dispatch, RunsNoMalformedCall) {
    RpcMessage_s cut = callOf("ucmd_xc_select_bar", {{Value, 4}, {Reference, 168}});
    cut.payload.pop_back();
    // The words in the reports are item headers: 3000004 is a reference of 4 bytes where 1000004,
    // a value of 4, belongs. A surplus value counts 8 bytes, its header and its data.
    const std::pair<RpcMessage_s, const char*> cases[] = {
        {callOf("ucmd_xc_set_bar_color", {{Value, 4}, {Reference, 4}}), "wrong attributes: expecting 1000004, seeing 3000004"},
        {callOf("ucmd_xc_set_bar_color", {{Value, 4}, {Value, 8}}), "wrong attributes: expecting 1000004, seeing 1000008"},
        {callOf("ucmd_xc_set_bar_color", {{Value, 4}}), "packet too short: expecting 4, seeing 0 bytes"},
        {cut, "packet too short: expecting 168, seeing 167 bytes"},
        {callOf("ucmd_xc_start_new_reinf", {{Value, 4}, {Value, 4}}), "incorrect packet size: 8 extra bytes"},
        {callOf("ucmd_add_info_text", {{Array, 256}}, 'x'), "text without end in ucmd_add_info_text"}};
    for (auto [message, report] : cases) {
        testing::internal::CaptureStderr();
        EXPECT_FALSE(RpcDispatchCommand(message)) << report;
        EXPECT_EQ(testing::internal::GetCapturedStderr(), "RPC: " + std::string(report) + "\n");
    }
}

TEST(Rpc, ValuesComeAsManyAsAskedForAndTooManyAreRefused) {
    System system;
    system.NewModel();
    std::vector<size_t> lengths;
    {
        // Works the channel by hand, to send counts that arrive without their names. While the
        // outer call waits for its return, it serves the calls sent here.
        const PlayedApplication played("values", [&] {
            auto channel = Channel_c::Open("values", Channel_c::ApplicationSide);
            RpcMessage_s call, reply;
            channel->Wait(-1);
            channel->Receive(call);
            // 945 values make 945 * 108 + 12 = 102,072 bytes, which fit into the longest payload
            // of 102,123; 946 would make 102,180. A refused count leaves the 12 bytes of the
            // result alone.
            for (const int count : {-1, 0, 10, 11, 945, 946, 2'000'000'000}) {
                channel->Send(valuesCall(count));
                channel->Wait(-1);
                channel->Receive(reply);
                lengths.push_back(reply.payload.size());
            }
            call.type = MESSAGE_RETURN;
            rpc_PackResult(call, 7);
            channel->Send(call);
        });
        EXPECT_EQ(mcmd_inquire_object_info(1, 3), 7);
    }
    EXPECT_EQ(lengths, (std::vector<size_t>{12, 12, 10 * 108 + 12, 11 * 108 + 12, 945 * 108 + 12, 12, 12}));
}

TEST(Rpc, AnUnsoundAnswerIsZeroAndChangesNothing) {
    const auto returned = [](RpcMessage_s message) {
        message.type = MESSAGE_RETURN;
        rpc_PackResult(message, 1);
        return message;
    };
    const auto ofType = [](uint32_t type) { return RpcMessage_s{type, "mcmd_run_macro", {}}; };
    // The first answer is sound; the others differ from it in name, number of items, item size or
    // message type. The items are filled with ones, so the macro's first byte shows whether an
    // answer was copied out.
    const std::pair<RpcMessage_s, int> answers[] = {{returned(callOf("mcmd_run_macro", {{Reference, 448}}, 1)), 1},
                                                    {returned(callOf("mcmd_run_micro", {{Reference, 448}}, 1)), 0},
                                                    {returned(callOf("mcmd_run_macro", {{Reference, 448}, {Value, 4}}, 1)), 0},
                                                    {returned(callOf("mcmd_run_macro", {{Reference, 444}}, 1)), 0},
                                                    {callOf("ucmd_create_beam", {{Value, 4}}), 0},
                                                    {ofType(MESSAGE_EXIT), 0},
                                                    {ofType(17), 0}};
    for (const auto& [answer, result] : answers) {
        const PlayedApplication played("odd", [&] {
            auto channel = Channel_c::Open("odd", Channel_c::ApplicationSide);
            channel->Wait(-1);
            channel->Send(answer);
        });
        qz_macro_t macro;
        EXPECT_EQ(mcmd_run_macro(macro), result) << answer.name << answer.payload.size();
        EXPECT_EQ(macro.bytes[0], result);
    }

    // Lengths just outside the range, below zero and one above the longest payload, are written
    // straight into the shared block, and the event then wakes the caller.
    for (const int length : {-1, 102'124}) {
        const PlayedApplication played("odd", [&] {
            auto channel = Channel_c::Open("odd", Channel_c::ApplicationSide);
            const int32_t header[] = {32, length};
            channel->Wait(-1);
            std::memcpy(os::SharedMemory_c::Open(os::FamilyName("qz_mapping_object"), 102'400)->Data(), header, sizeof header);
            os::Event_c::Open(os::FamilyName("odd_receive"))->Set();
        });
        RpcMessage_s call = callOf("any", {});
        EXPECT_EQ(rpc_CallSend(call), -1) << length;
    }
}

TEST(Rpc, WhatAnApplicationSwitchedIsPutBackWhenItEndsMidway) {
    System system;
    system.NewModel();
    const PlayedApplication played("brief", "mcmd_inquire_object_info", [](Application_c& application, Arguments_c&) -> int {
        application.Call("ucmdSetInnerContoursExcluded", 1);
        application.Call("ucmdEnablePolygonOrientation");
        EXPECT_EQ(application.Call("ucmdIsPolygonOrientationEnabled"), 1);
        throw Closed_s();
    });
    // Off before the call, so a 0 afterwards shows that the application's switch was taken back.
    ucmdDisablePolygonOrientation();
    EXPECT_EQ(mcmd_inquire_object_info(1, 3), 0);
    EXPECT_FALSE(models().AreInnerContoursExcluded());
    EXPECT_EQ(ucmdIsPolygonOrientationEnabled(), 0);
}

TEST(Rpc, AConnectionThatIsHandedOnInACircleComesToAnEnd) {
    System system;
    system.NewModel();
    // Answers by asking for the same detail again, which leads back to this application. Each
    // level adds 1 to what the next one returns, so the circle's depth can be read from the
    // result.
    const PlayedApplication played("basic_joints", "scmd_detail_in_other_application", [](Application_c& application, Arguments_c&) {
        qz_joint_t joint;
        return 1 + application.Call("ucmd_detail_in_other_application", Vector_c{}, Vector_c{}, Vector_c{}, AsReference(joint),
                                    qz_number_pair_t{0, 1101}, qz_joint_parameters_t{}, qz_screw_parameters_t{}, qz_weld_parameters_t{});
    });
    qz_joint_t joint;
    // The second run must reach the same depth, so the count of nested calls has to be wound back
    // after the first.
    for (int run = 0; run < 2; ++run) EXPECT_EQ(scmd_detail_in_other_application({}, {}, {}, joint, {0, 1101}, {}, {}, {}), 32);
}

TEST(Rpc, TheBlockTakesItsLongestPayloadAndNoMore) {
    // The application makes a call of its own before it returns, and the long message must come
    // through that unharmed.
    const PlayedApplication played("long", "any", [](Application_c& application, Arguments_c&) { return application.Call("no_such", 1); });
    RpcMessage_s call = callOf("any", {{Array, 102'124 - 4}});
    EXPECT_EQ(rpc_CallSend(call), -1);
    call = callOf("any", {{Array, 102'123 - 4 - 12}});  // the result comes on top
    EXPECT_EQ(rpc_CallSend(call), 0);
    EXPECT_EQ(call.payload.size(), 102'123u);
}

TEST(Rpc, AKilledApplicationIsNoticedAndStartedAnew) {
    System system;
    ShellHandle_t first, second;
    rpc_CloseAllConnections();
    ASSERT_EQ(connectBasicJoints(first), 0);
    EXPECT_EQ(askName(), "Basic joints");

    ASSERT_EQ(connectBasicJoints(second), 0);
    EXPECT_FALSE(second.started) << "it runs on";

    // Stopped first, so that the call below is left waiting until the kill comes 50 milliseconds
    // later; the wait must notice the death and return.
    kill(first.process->Id(), SIGSTOP);
    const std::jthread killer([id = first.process->Id()] {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        kill(id, SIGKILL);
    });
    EXPECT_EQ(askName(), "");
    ASSERT_EQ(connectBasicJoints(second), 0);
    EXPECT_EQ(askName(), "Basic joints");
    EXPECT_EQ(rpc_CloseAllConnections(), 0);
    EXPECT_EQ(second.process->Wait(0), 0) << "it ends by itself";

    EXPECT_EQ(LaunchComponentApplication("basic", "missing.exe"), 0);
    EXPECT_EQ(LaunchComponentApplication("", "/bin/false"), 0);
    const std::string log = system.TakeLog();
    EXPECT_NE(log.find("Couldn't find application"), std::string::npos);
    EXPECT_NE(log.find("Failed to start RPC to '/bin/false'"), std::string::npos);
}

TEST(Rpc, ASilentApplicationIsEndedAfterItsTime) {
    // This style starts the test binary anew for the statement, so the wait time set there is read
    // for the first time.
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // the time is read once a process
    const auto isEnded = [] {
        os::SetEnv("RPC_WAIT_TIME", "100");
        ShellHandle_t silent;
        rpc_Connect("basic_joints", [&](const std::string& name) {
            silent = tools::start_panora_process(runFolder() + "/environments/common/applications/basic/basic_joints", "");
            return rpc_OpenConnection(name, silent.process) == 0;
        });
        kill(silent.process->Id(), SIGSTOP);
        const auto begin = std::chrono::steady_clock::now();
        const bool isSilent = askName().empty();
        const bool isSoon = std::chrono::steady_clock::now() - begin < std::chrono::seconds(2);  // where no user could press a button
        // A process ended by a signal reports 128 plus its number, so 137 shows that it was killed
        // and did not leave by itself.
        return isSilent && isSoon && silent.process->Wait(0) == 128 + SIGKILL;
    };
    EXPECT_EXIT(std::exit(!isEnded()), testing::ExitedWithCode(0), "");
}

TEST(Editors, GetTheirWordsAndTheTemplateEditorItsFolder) {
    System system;
    system.NewModel();
    const std::string folder = system / "editors", said = folder + "/said";
    std::filesystem::create_directory(folder);
    // This script plays the editor and writes down its arguments, split by bars. The rename makes
    // the file appear whole, so the loop below cannot read it half written.
    std::ofstream(folder + "/Patrona") << "#!/bin/sh\nprintf '%s|' \"$@\" \"$APPL_ERROR_LOG\" > new && mv new said\n";
    std::filesystem::permissions(folder + "/Patrona", std::filesystem::perms::owner_all);
    for (const char* option : {"QZ_PATRONA_DIRECTORY", "QZ_PATRONA_INI"}) optOptions_c::Get().SetString(option, folder);

    LaunchTemplateEditor("./a \"b\".rpt", "/work");
    for (int i = 0; i < 2000 && !std::filesystem::exists(said); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(tools::LoadFile(said),
              "-L|enu|-i|" + folder + "/Patrona.ini|-w|/work|" + db_get_project_directory_name() + "./a \"b\".rpt||");
}
