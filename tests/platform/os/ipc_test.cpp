/*
 * Tests shared memory and events between this program and a partner, which is the disabled test
 * below started as a process of its own. Both open the same names; one side signals a request, the
 * other changes the memory and signals an answer. Further tests kill the partner at awkward
 * moments and look for stale signals and leftover files. The fixture gives the tests a runtime
 * folder of their own, so that these files can be counted.
 */
#include "os/ipc.h"

#include <gtest/gtest.h>
#include <signal.h>

#include <thread>

#include "os/environment.h"
#include "steps.h"
#include "support/folders.h"

namespace {

// Two programs that build this with the same name share one block of memory and two events, one
// for each direction.
struct Channel_s {  // as a component application has it
    std::optional<os::SharedMemory_c> memory;
    std::optional<os::Event_c> request, answer;
    explicit Channel_s(const std::string& name)
        : memory(os::SharedMemory_c::Open(name, 4096)),
          request(os::Event_c::Open(name + " request")),
          answer(os::Event_c::Open(name + " answer")) {}
    // Needs memory that could be opened; the optional is not checked here.
    unsigned char& Byte() { return *reinterpret_cast<unsigned char*>(memory->Data()); }
};

class Ipc : public testing::Test {
protected:
    // Has to happen before a channel is opened or a partner started, since both sides must find
    // their files in the same folder.
    Ipc() { setenv("XDG_RUNTIME_DIR", folder.path().c_str(), 1); }
    ~Ipc() override { unsetenv("XDG_RUNTIME_DIR"); }
    // The iterator throws if the directory doesn't exist, so a channel must have been opened
    // before.
    size_t FilesLeft() {  // the guard's lock file stays
        size_t count = 0;
        for ([[maybe_unused]] const auto& entry : std::filesystem::directory_iterator(folder / "vorskgirdex")) ++count;
        return count - 1;
    }
    TemporaryFolder folder;
};

}  // namespace

TEST(IpcStep, DISABLED_Partner) {
    Channel_s channel("test");
    const std::string step = getenv("IPC_STEP");
    if (step == "wait") {
        // Tells the test that the partner is up; it then gets a moment to enter the endless wait
        // below.
        channel.answer->Set();
        channel.request->Wait(-1);  // killed while it waits
    }
    if (step == "set") {  // killed with a signal of its own under way
        channel.request->Set();
        channel.answer->Set();
        for (;;) pause();
    }
    // Runs until the other side has closed its end. The wait is short so that this condition is
    // looked at again even when no request comes.
    while (!channel.request->IsAlone()) {
        if (!channel.request->Wait(20)) continue;
        // The byte changes before the answer is signalled, so the test never reads the old value
        // after its wait.
        ++channel.Byte();
        channel.answer->Set();
    }
}

TEST_F(Ipc, ProgramsTalkThroughMemoryAndEvents) {
    std::optional<os::Process_c> partner;
    {
        // The inner block closes this side at its end, which is what lets the partner leave its
        // loop.
        Channel_s channel("test");
        ASSERT_TRUE(channel.memory && channel.request && channel.answer);
        EXPECT_EQ(channel.Byte(), 0);
        EXPECT_TRUE(channel.request->IsAlone());
        partner = startStep("IpcStep.*", {{"IPC_STEP", "talk"}});
        // Requests and answers alternate strictly, so after round i the byte is exactly i. A lost
        // or doubled signal would show at once; 100 rounds stay below the byte's limit of 255.
        for (int i = 1; i <= 100; ++i) {
            channel.request->Set();
            ASSERT_TRUE(channel.answer->Wait(10'000));
            ASSERT_EQ(channel.Byte(), i);
        }
        EXPECT_FALSE(channel.request->IsAlone());
        EXPECT_FALSE(os::SharedMemory_c::Open("test", 8192)) << "another size";
    }
    EXPECT_EQ(partner->Wait(10'000), 0) << "finds itself alone and ends";
    EXPECT_EQ(FilesLeft(), 0u);
}

TEST_F(Ipc, APartnerThatDiesBlocksNobody) {
    for (const char* step : {"wait", "set"}) {
        Channel_s channel("test");
        auto partner = startStep("IpcStep.*", {{"IPC_STEP", step}});
        ASSERT_TRUE(channel.answer->Wait(10'000));
        std::this_thread::sleep_for(std::chrono::milliseconds(20));  // until it waits
        kill(partner->Id(), SIGKILL);
        EXPECT_EQ(partner->Wait(), 128 + SIGKILL);
        EXPECT_TRUE(channel.request->IsAlone()) << step;
        channel.request->Set();
        // In the case "set" the partner had signalled the request itself before it died. Together
        // with the signal from here, that still releases just one wait.
        EXPECT_TRUE(channel.request->Wait(0)) << step;
        EXPECT_FALSE(channel.request->Wait(0));
    }
    EXPECT_EQ(FilesLeft(), 0u);

    // What nobody closed is started afresh.
    auto partner = startStep("IpcStep.*", {{"IPC_STEP", "set"}});
    while (FilesLeft() < 3) std::this_thread::sleep_for(std::chrono::milliseconds(2));
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    kill(partner->Id(), SIGKILL);
    partner->Wait();
    // The memory and the two events are left, as the killed partner couldn't remove them.
    EXPECT_EQ(FilesLeft(), 3u);
    Channel_s channel("test");
    // The dead partner had set both events; a new channel must not inherit these signals.
    EXPECT_FALSE(channel.request->Wait(0));
    EXPECT_FALSE(channel.answer->Wait(0));
}

TEST_F(Ipc, ASignalReleasesOneWaiterOrAll) {
    for (const bool manualReset : {false, true}) {
        auto event = os::Event_c::Open("event", manualReset);
        event->Set();
        event->Set();
        EXPECT_TRUE(event->Wait(0));
        // An automatic event is used up by the first wait, a manual one stays set until Reset.
        EXPECT_EQ(event->Wait(0), manualReset) << "two signals count once";
        event->Reset();

        std::atomic<int> released = 0;
        std::vector<std::jthread> waiters;
        // With a manual event all three are released, so they may wait long. With an automatic one
        // two of them must time out, so the limit is short.
        for (int i = 0; i < 3; ++i) waiters.emplace_back([&] { released += event->Wait(manualReset ? 10'000 : 100); });
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        event->Set();
        // Clearing the vector joins the threads, so the count is final when it is compared.
        waiters.clear();
        EXPECT_EQ(released, manualReset ? 3 : 1);
    }
}
