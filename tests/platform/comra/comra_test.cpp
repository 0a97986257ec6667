/*
 * Drives the object server from outside, as another program would: a table with one class is
 * registered in-process, and socket clients create its objects and call their methods with JSON
 * requests. The steps build on each other: the server starts, the table is registered, the class
 * is offered, and only then does a create request succeed. The counter raised and lowered by the
 * table's functions shows when the server lets objects go. A method call ends the server near the
 * end, after which the registration of a program is tested without it.
 */
#include "comra/comra.h"

#include <gtest/gtest.h>

#include "os/environment.h"
#include "support/folders.h"
#include "support/socket_client.h"

namespace {

// Its address also serves as the object pointer handed to the server, as none of the methods reads
// its first argument.
int objects = 0;

std::vector<cmrClass_s> makeTables() {
    const auto number = [](const cmrValue_t& value) { return std::get<int32_t>(value); };
    const cmrMethod_s open{"OpenModel", {{"FileName", 3, false, 0}}, [](void*, std::span<cmrValue_t> v) {
                               return std::get<std::string>(v[0]) == "/a.db1" ? 0 : 4;
                           }};
    // A negative last number names the parameter that holds the list's length, counted from one:
    // -2 ties Objects to nObjects, -4 ties Copies to nCopies.
    const cmrMethod_s copy{"Copy",
                           {{"Distance", 2, false, 0},
                            {"nObjects", 0, false, 0},
                            {"Objects", 0, false, -2},
                            {"nCopies", 0, true, 0},
                            {"Copies", 0, true, -4},
                            {"Name", 3, true, 0}},
                           [=](void*, std::span<cmrValue_t> v) {
                               EXPECT_EQ(number(v[1]), 2) << "the count comes from the list";
                               v[4] = std::vector<int32_t>{7, 8, 9};
                               // to_string turns 2.5 into "2.500000"; the first three characters
                               // give the "2.5" expected in the reply.
                               v[5] = std::to_string(std::get<double>(v[0])).substr(0, 3);
                               return 0;
                           }};
    const cmrMethod_s exit{"ExitProgram", {}, [](void*, std::span<cmrValue_t>) {
                               cmr_com_uninit();
                               cmr_unregister("com");
                               return 0;
                           }};
    return {{"TestingApi",
             {{"TestingApi", {open, copy, exit}}},
             [] {
                 objects++;
                 return static_cast<void*>(&objects);
             },
             [](void*) { objects--; }}};
}

}  // namespace

TEST(Comra, OtherProgramsUseObjects) {
    const TemporaryFolder folder;
    // Both must be set before the server starts; the file check at the end looks in this folder.
    os::SetEnv("XDG_RUNTIME_DIR", folder.path().string());
    os::SetEnv("XDG_DATA_HOME", folder.path().string());
    ASSERT_TRUE(cmr_com_init([] {}));
    ASSERT_TRUE(cmr_register("com", makeTables()));
    EXPECT_FALSE(cmr_register("com", {}));
    auto client = std::make_unique<SocketClient>();
    ASSERT_TRUE(client->isConnected);
    EXPECT_NE(client->Result("create", R"({"class":"TestingApi"})").find("error"), std::string::npos) << "not offered yet";
    const int cookie = cmr_com_registerclassobject(cmr_com_getclassobject("TestingApi"));
    EXPECT_GT(cookie, 0);
    EXPECT_EQ(cmr_com_registerclassobject(cmr_com_getclassobject("Unknown")), 0);

    // Numbers run on over all clients and aren't given again: later ones get 2 and 3, though 2 has
    // gone by then.
    EXPECT_EQ(client->Result("create", R"({"class":"TestingApi"})"), "1");
    EXPECT_EQ(client->Result("call", R"({"object":1,"method":"OpenModel","arguments":["/a.db1"]})"), R"({"out":[],"status":0})");
    EXPECT_EQ(client->Result("call", R"({"object":1,"method":"OpenModel","arguments":{"FileName":"/a.db1"}})"), R"({"out":[],"status":0})");
    // Neither count is part of the exchange: the caller sends just the distance and the list, and
    // gets back the copies and the name.
    EXPECT_EQ(client->Result("call", R"({"object":1,"method":"Copy","arguments":[2.5,[101,102]]})"),
              R"({"out":[[7,8,9],"2.5"],"status":0})");
    EXPECT_NE(client->Result("describe", "{}").find(R"({"name":"Objects","out":false,"type":"integers"})"), std::string::npos);
    // In turn: unknown object, unknown method, missing argument, wrong type, one argument too
    // many, a number beyond 32 bits, parameters that are no object, and an object number given as
    // text.
    for (const char* wrong :
         {R"({"object":2,"method":"OpenModel"})", R"({"object":1,"method":"Nothing"})", R"({"object":1,"method":"OpenModel"})",
          R"({"object":1,"method":"OpenModel","arguments":[5]})", R"({"object":1,"method":"OpenModel","arguments":["a","b"]})",
          R"({"object":1,"method":"Copy","arguments":[1,[5000000000]]})", R"([1])", R"({"object":"1"})"})
        EXPECT_NE(client->Result("call", wrong).find("error"), std::string::npos) << wrong;
    for (const char* none : {"{", R"({"id":1e999})"}) EXPECT_NE(client->Ask(none).find("-32700"), std::string::npos) << none;

    const std::string open = R"({"id":1,"method":"call","params":{"object":1,"method":"OpenModel","arguments":["/late.db1"]}})";
    // Sent without waiting for the answer, so the request is still open when the server declines;
    // the reply must then be there at once, as the read doesn't wait.
    ASSERT_EQ(::send(client->socket, (open + '\n').data(), open.size() + 1, 0), ssize_t(open.size()) + 1);
    cmr_com_decline();
    char reply[999] = "";
    EXPECT_GT(::recv(client->socket, reply, sizeof reply - 1, MSG_DONTWAIT), 0);
    EXPECT_NE(std::string(reply).find("-32000"), std::string::npos) << reply;

    {
        // Leaves with its request unanswered. Had the server run that ExitProgram, the connection
        // tried next would fail.
        SocketClient hasty;
        EXPECT_EQ(hasty.Result("create", R"({"class":"TestingApi"})"), "2");
        const std::string late = R"({"id":1,"method":"call","params":{"object":2,"method":"ExitProgram"}})";
        ::send(hasty.socket, (late + '\n').data(), late.size() + 1, 0);
    }
    cmr_com_idle();
    EXPECT_TRUE(SocketClient().isConnected) << "nobody waits for that answer any more";
    {
        SocketClient other;
        EXPECT_NE(other.Result("call", R"({"object":1,"method":"OpenModel","arguments":["/a.db1"]})").find("error"), std::string::npos)
            << "another one's object";
        EXPECT_EQ(other.Result("create", R"({"class":"TestingApi"})"), "3");
    }
    cmr_com_idle();
    EXPECT_EQ(objects, 1) << "who leaves loses the objects";
    EXPECT_EQ(client->Result("call", R"({"object":1,"method":"ExitProgram"})"), R"({"out":[],"status":0})")
        << "answered although it ends the server";
    EXPECT_EQ(objects, 0);
    EXPECT_FALSE(SocketClient().isConnected);

    EXPECT_TRUE(cmr_com_register("com_api", {"TestingApi"}));
    EXPECT_TRUE(cmr_com_registerserver("com_api"));
    EXPECT_NE(readFile(folder / "vorskgirdex/com_api.json").find("-Embedding"), std::string::npos);
    EXPECT_TRUE(cmr_com_unregisterserver("com_api"));
    EXPECT_TRUE(cmr_com_unregister("com_api"));
    EXPECT_FALSE(cmr_com_registerserver("com_api"));
}
