/*
 * Checks how a path such as "Tool.Test" finds its handler, what Invoke answers when there is none
 * or it fails, and how files of a model return to their state before a session. Invoke answers 0
 * for success and 8 for most failures, whatever the handler itself gave. Handlers and the list of
 * calls outlive a single test, so guards and TakeCalls keep the tests apart.
 */
#include "dotnet/hosting.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <stdexcept>

#include "support/folders.h"

using namespace dotnet;

TEST(DotNet, TheMostSpecialHandlerAnswers) {
    RegisterAssembly("TestTools, Version=21.0.0.0, Culture=neutral");
    std::string who;
    const auto as = [&](const char* name, int answer = 0) {
        // Copies name and answer, as the handler outlives this call, but refers to who, which must
        // live longer than the guards.
        return [=, &who](const Call_s& call) {
            who = name + call.assembly;
            return answer;
        };
    };
    const HandlerGuard byMethod("Test", as("method "));
    EXPECT_EQ(Invoke("Tool.Test", nullptr), 0);
    EXPECT_EQ(who, "method ");
    {
        // A handler with assembly goes before one with class, and that before one with the method
        // alone.
        const HandlerGuard byClass("Tool.Test", as("class ", 5)), byAssembly("TestTools/Tool.Test", as("assembly "));
        EXPECT_EQ(Invoke("Tool.Test", "x"), 0);
        EXPECT_EQ(who, "assembly TestTools");
        // Clears the nearest handler, so the call falls to the class handler, whose 5 comes out as
        // 8.
        SetHandler("TestTools/Tool.Test", {});
        EXPECT_EQ(Invoke("Tool.Test", "x"), 8) << "a failure of the method";
        EXPECT_EQ(who, "class ");
    }
    Invoke("Tool.Test", "");
    EXPECT_EQ(who, "method ") << "the guards put back what was there";

    const HandlerGuard throwing("Throw", [](const Call_s&) -> int { throw std::runtime_error("no"); });
    EXPECT_EQ(Invoke("Throw", ""), 8);
    int depth = 0;
    // The handler calls itself through Invoke. It runs 32 times, the next call is refused with 8,
    // and this failure passes back through all levels.
    const HandlerGuard deep("Deep", [&](const Call_s&) {
        ++depth;
        return Invoke("Deep", "");
    });
    EXPECT_EQ(Invoke("Deep", ""), 8);
    EXPECT_EQ(depth, 32);
}

TEST(DotNet, WithoutAHostTheProgramGoesOn) {
    // Drops the calls that earlier tests left, so that the count below holds only these.
    TakeCalls();
    struct Case {
        const char* path;
        int answer;
    };
    for (const auto& [path, answer] :
         {Case{"OnModelLoad", 0}, Case{"RunDotNetModelProxy", 0}, Case{"StartPlugin", 8}, Case{"SharingUI.ReadIn", 8}, Case{"Unknown", 8},
          Case{"A.B.C", 8}, Case{".A", 8}, Case{"A.", 8}, Case{"", 8}})
        EXPECT_EQ(Invoke(path, "p"), answer) << path;
    // Nine paths are tried; the four with an empty name or two dots are not recorded.
    const auto calls = TakeCalls();
    ASSERT_EQ(calls.size(), 5u) << "malformed paths reach nobody";
    EXPECT_EQ(calls[0].assembly + '/' + calls[3].assembly + '.' + calls[3].cls + '.' + calls[3].method,
              "Vorsk.Girdex.Model/SharingUI.SharingUI.ReadIn");
    EXPECT_EQ(RegisterAssembly(nullptr) + RegisterAssembly(""), 16);
}

TEST(SessionFiles, ComeBackAfterASessionWithoutASave) {
    const TemporaryFolder outer;
    const std::string model = outer / "model";
    writeFile(model + "/attributes/a.txt", "saved");
    writeFile(outer / "other.txt", "other");
    const auto call = [](const char* method, const std::string& parameter) {
        return Invoke((std::string("SessionFileRestore.") + method).c_str(), parameter.c_str());
    };

    EXPECT_EQ(call("Initialize", model), 0);
    EXPECT_EQ(call("AddItem", model + "/attributes/a.txt"), 0);
    // This file does not exist yet; noting it lets Rollback delete it later.
    EXPECT_EQ(call("AddItem", model + "/new.txt"), 0);
    EXPECT_EQ(call("AddItem", outer / "other.txt"), 8) << "only files of the model";
    // The path starts with the model folder but leaves it, so comparing the beginning is not
    // enough.
    EXPECT_EQ(call("AddItem", model + "/../other.txt"), 8);
    writeFile(model + "/attributes/a.txt", "changed");
    EXPECT_EQ(call("AddItem", model + "/attributes/a.txt"), 0) << "the first state counts";
    writeFile(model + "/attributes/a.txt", "changed again");
    writeFile(model + "/new.txt", "new");
    call("Disconnect", "");  // leaves without a save

    EXPECT_EQ(call("Rollback", model), 0);
    EXPECT_EQ(readFile(model + "/attributes/a.txt"), "saved");
    EXPECT_FALSE(std::filesystem::exists(model + "/new.txt"));
    EXPECT_FALSE(std::filesystem::exists(model + "/.session"));

    call("AddItem", model + "/new.txt");
    writeFile(model + "/new.txt", "stored by its user");
    // Makes the present content the one to come back to, instead of the absence noted before.
    EXPECT_EQ(call("RenewItem", model + "/new.txt"), 0);
    writeFile(model + "/new.txt", "changed");
    EXPECT_EQ(call("Rollback", model), 0);
    EXPECT_EQ(readFile(model + "/new.txt"), "stored by its user");

    call("AddItem", model + "/attributes/a.txt");
    writeFile(model + "/attributes/a.txt", "kept");
    // Forgets the noted states, so the Rollback after it has nothing to restore and still answers
    // 0.
    EXPECT_EQ(call("ClearAll", ""), 0);  // saved
    EXPECT_EQ(call("Rollback", model), 0);
    EXPECT_EQ(readFile(model + "/attributes/a.txt"), "kept");

    for (const char* path : {"../other.txt", "attributes/../../other.txt"}) {
        writeFile(model + "/.session/items.json", std::string("[{\"path\": \"") + path + "\", \"copy\": \"\"}]");
        EXPECT_EQ(call("Rollback", model), 0);
        EXPECT_EQ(readFile(outer / "other.txt"), "other") << "a list from outside reaches no other file";
    }
    // An entry of the wrong form makes Rollback report a failure.
    writeFile(model + "/.session/items.json", "[1]");
    EXPECT_NE(call("Rollback", model), 0);
}
